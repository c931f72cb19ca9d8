/*
 * Keeps a single drop-down list and lends it to whichever selector was tapped. S_Open builds it on
 * first use, and S_Open0 fills the rows, marks the current option and places the list. A chosen
 * row changes the selector at once, but its callback waits for S_Close0, which compares the option
 * with the one at opening. Rows are kept between openings and given new labels and click actions
 * each time.
 */
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>The one list that all selectors share. A choice or a tap beside it closes it.</summary>
public sealed class UISelectPopupBox
{
    const int Width = 250, RowsInView = 10;
    static UISelectPopupBox m_SelectPopupBox;

    readonly Button m_backage;
    readonly UICompList uIComp_List = new();
    readonly Image m_isSelect;
    UISelectPopup selectPopup;
    int initSelectIndex;

    static int Line => UICconst.cLineHgit;
    /// <summary>
    /// False makes S_Open build a new box, and S_Close do nothing.
    /// </summary>
    static bool Exists => m_SelectPopupBox != null && m_SelectPopupBox.m_backage != null;

    UISelectPopupBox()
    {
        // Covers its whole parent behind the list, so a tap beside the list lands here and closes
        // it.
        m_backage = StgUI_NewUtils.GetNewUIEnd<Image, Button>(UIBase.uiLayer3_ui, "UI_SelectPopup-背景").SetRectParentFull();
        m_backage.Get<Image>().Color = new Color(0, 0, 0, 0.01f);
        m_backage.Clicked.Add(S_Close0);
        uIComp_List.Init(m_backage.Rect, "选择框", new Rect(0, 0, Width, RowsInView * Line), new SelectCard(), Line);
        // A child of the content, so the mark scrolls along with its row.
        m_isSelect = StgUI_NewUtils.GetNewUI<Image>(uIComp_List.m_ScrollRect.m_bottom, "isSelect");
        m_isSelect.Rect.SizeDelta = new Vector2(20, 20);
        m_isSelect.Sprite = Cconst_mmm._Knob;
        m_isSelect.Color = new Color(0, 1, 0);
    }

    public static void S_Open(UISelectPopup selector)
    {
        if (!Exists) m_SelectPopupBox = new UISelectPopupBox();
        m_SelectPopupBox.S_Open0(selector, selector.btn.rootRt.Position);
    }

    public static void S_Close()
    {
        if (Exists) m_SelectPopupBox.S_Close0();
    }

    public void S_Open0(UISelectPopup selector, Vector3 position)
    {
        (selectPopup, initSelectIndex) = (selector, selector.o_currentIndex);
        m_backage.Object.Active = true;
        m_backage.Transform.SetLast();
        string[] options = selector.o_selects;
        while (uIComp_List.CardsInUse.Count < options.Length) uIComp_List.GetCard();
        List<SelectCard> rows = [.. uIComp_List.CardsInUse.Cast<SelectCard>()];
        foreach ((int index, SelectCard row) in rows.Index())
        {
            row.m_root.Object.Active = index < options.Length;
            if (index >= options.Length) continue;
            row.btn.m_text.Value = options[index];
            row.btn.onClickEvent = () => S_Select(index, rows, false);
            row.S_Select(false);
        }

        float height = RowsInView * Line;
        UiRect content = uIComp_List.m_ScrollRect.m_bottom;
        content.SizeDelta = content.SizeDelta with { y = Math.Max(height, options.Length * uIComp_List.cardHeight) };
        m_isSelect.Object.Active = options.Length > 0;
        // Passes the option that is already set, so the selector does not change and only the mark
        // and the row are refreshed.
        if (options.Length > 0) S_Select(initSelectIndex, rows, true);
        // Raised where it would hang over the lower edge, since options there could not be reached.
        float top = Math.Max(position.y, height) - CCanvas.m_currUIScreenSize.y;
        uIComp_List.RefreshWinSize(new Rect(position.x, top, Width, height));
    }

    public void S_Select(int index, List<SelectCard> rows, bool isInitRefresh)
    {
        selectPopup.S_Select(index);
        if (!isInitRefresh)
        {
            S_Close0();
            return;
        }
        // In the middle of the indent, clear of the label.
        m_isSelect.Transform.LocalPosition = new Vector3(Line / 2f, -(index + 0.5f) * Line);
        rows[index].S_Select(true);
    }

    public void S_Close0()
    {
        // A second close must not call the callback again.
        if (!m_backage.Object.Active) return;
        // Hidden before the callback runs, so the callback can open the list again without it
        // being closed afterwards.
        m_backage.Object.Active = false;
        if (selectPopup.o_currentIndex != initSelectIndex) selectPopup.d_selectCallback?.Invoke(selectPopup.o_currentIndex);
    }
}
