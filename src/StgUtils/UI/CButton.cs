/*
 * Binds a scene button to its picture and label and passes its clicks to onClickEvent. The
 * callback is looked up at each click, so it may be set or changed after Init.
 */
using StageEngine;

namespace StgUtils;

/// <summary>A button with its picture and label.</summary>
public sealed class CButton : IUI
{
    public Button m_btn;
    public UiRect rootRt;
    public Image m_btnImg;
    public Text m_text;
    public Action onClickEvent;

    public static CButton GetObj(Component component)
    {
        if (component == null) return null;
        var button = new CButton();
        button.Init(component.Rect);
        return button;
    }

    public void Init(UiRect root)
    {
        rootRt = root;
        Transform label = root.Find("Text");
        // Without a child named "Text" the first child is tried; with no children the label stays
        // null.
        if (label == null && root.ChildCount > 0) label = root.Child(0);
        Init(root.Get<Button>(), label == null ? null : label.Get<Text>());
    }

    public void Init(Button button, Text label)
    {
        m_btn = button;
        m_text = label;
        m_btnImg = button.Get<Image>();
        // The button's object must carry an Image: its rect becomes the root that SetActive shows
        // and hides.
        rootRt = m_btnImg.Rect;
        button.Clicked.Add(() => onClickEvent?.Invoke());
    }

    public void SetActive(bool isShow) => rootRt.Object.Active = isShow;
}
