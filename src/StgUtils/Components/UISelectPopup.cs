using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A button that shows one of several options and drops their list when it is tapped.</summary>
public sealed class UISelectPopup
{
    public CButton btn;
    public string[] o_selects;
    public int o_currentIndex;
    /// <summary>Told when the list closes on another option than it opened with.</summary>
    public Action<int> d_selectCallback;

    /// <summary>Wraps round at both ends, and calls nobody.</summary>
    public void S_Select(int index)
    {
        int count = o_selects.Length;
        if (index == o_currentIndex || count == 0) return;
        o_currentIndex = (index % count + count) % count;
        btn.m_text.Value = o_selects[o_currentIndex];
    }

    public UISelectPopup SetColor(Color back, Color text)
    {
        btn.m_btnImg.Color = back;
        btn.m_text.Color = text;
        return this;
    }
}

public static class UIComponent_dsdsd
{
    public static UISelectPopup S_new_SelectPopup(
        Transform parent, string name, Rect rect, string[] selects, bool isAddTitle = true, int fontSize = -1)
    {
        float titleWidth = isAddTitle ? UIComponentEx.TitleShare * rect.width : 0;
        var place = new Rect(rect.x + titleWidth, rect.y - 2, rect.width - titleWidth, rect.height - 4);
        var popup = new UISelectPopup { o_selects = selects, btn = UIComponentEx.GetNewBtn(parent, name, place, fontSize) };
        popup.btn.onClickEvent = () => UISelectPopupBox.S_Open(popup);
        popup.btn.m_text.Value = selects.FirstOrDefault() ?? "";
        if (isAddTitle)
            UIComponentEx.GetNewText(parent, name, rect with { width = titleWidth }).Transform.SetParent(popup.btn.rootRt, true);
        return popup;
    }
}
