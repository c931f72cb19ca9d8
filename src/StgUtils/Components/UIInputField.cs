using StageEngine;

namespace UI00;

/// <summary>An input field that hands drags on, so that a list full of fields still scrolls.</summary>
public sealed class UIInputField : InputField, IBeginDrag, IEndDrag
{
    public Text m_title;
    public UiRect m_rectTransform;
    public IBeginDrag o_IBeginDragHandler;
    public IDrag o_IDragHandler;
    public IEndDrag o_IEndDragHandler;
    public ScrollView root;

    /// <summary>Its components get the drags as messages.</summary>
    public Transform m_dragRoot { get; set; }

    public void SetDragRoot(ScrollView scrollView)
    {
        root = scrollView;
        (o_IBeginDragHandler, o_IDragHandler, o_IEndDragHandler) = (scrollView, scrollView, scrollView);
    }

    public UIInputField SetColor(Color background, Color text)
    {
        Get<Image>().Color = background;
        TextPart.Color = text;
        Placeholder.Color = new Color(0.5f, 0.5f, 0.5f);
        return this;
    }

    public void OnBeginDrag(PointerEvent e)
    {
        Tell(nameof(OnBeginDrag), e);
        o_IBeginDragHandler?.OnBeginDrag(e);
    }

    public override void OnDrag(PointerEvent e)
    {
        // With nobody to hand it to, a drag selects text.
        if (m_dragRoot == null && o_IDragHandler == null) base.OnDrag(e);
        Tell(nameof(OnDrag), e);
        o_IDragHandler?.OnDrag(e);
    }

    public void OnEndDrag(PointerEvent e)
    {
        Tell(nameof(OnEndDrag), e);
        o_IEndDragHandler?.OnEndDrag(e);
    }

    void Tell(string message, PointerEvent e)
    {
        if (m_dragRoot != null) m_dragRoot.Object.Deliver(message, e);
    }
}
