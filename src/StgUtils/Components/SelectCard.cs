/*
 * Shows a list option as a full-size button with indented text and marks the selected one by
 * colour. The last selected card is static, so lists of these cards share one mark.
 */
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>One option in the list of a pop-up selector.</summary>
public sealed class SelectCard : UICompListCard
{
    const int Indent = 50;
    static SelectCard lastSelect;

    public CButton btn;

    public override UICompListCard GetNewObj() => new SelectCard();

    public override void Init(UICompList parent, float width, float height)
    {
        base.Init(parent, width, height);
        btn = UIComponentEx.GetNewBtn(m_root, "newButton", new Rect(0, 0, width, height));
        btn.m_text.SetRect(EAnchorType.e01_左上, new Rect(Indent, 0, width - Indent, height));
        btn.m_text.Align = TextAlign.MiddleLeft;
    }

    public void S_Select(bool on)
    {
        // The previous card loses its colour even when on is false; lastSelect then keeps its
        // value.
        if (lastSelect != null && lastSelect != this && lastSelect.m_root != null) lastSelect.Paint(false);
        Paint(on);
        if (on) lastSelect = this;
    }

    void Paint(bool on) => btn.m_btnImg.Color = on ? new Color(0.5f, 0.8f, 0.5f, 0.3f) : new Color(0, 0, 0, 0.01f);
}
