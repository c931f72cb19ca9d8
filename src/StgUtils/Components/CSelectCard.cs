/*
 * Places cards in a grid and keeps one selected across boxes. RefreshShow binds a card to its box
 * and cell, and must run before a tap, because the tap colours come from the box's parameter. A
 * tap goes through Choose, which clears the old card and then marks the new one.
 */
using StageEngine;

namespace UI00;

/// <summary>A card of a <see cref="UICompSelectBoxBase"/> that knows its place in the grid.</summary>
public class CSelectCard112(UiRect root)
{
    public UiRect m_root = root;
    public int o_xx, o_yy;
    public UICompSelectBoxBase parent;

    public virtual void RefreshShow(UICompSelectBoxBase box, string dataId, int xx, int yy)
    {
        (parent, o_xx, o_yy) = (box, xx, yy);
        UICompSelectBoxBase.CParameter grid = box.parameter;
        // Rows grow downwards, hence the minus: with cells 100 by 50, column 2 of row 1 lies at
        // (200, -50) from the prefab's position.
        m_root.LocalPosition = grid.m_cardPrefab.LocalPosition + new Vector3(grid.e_cardWidth * xx, -grid.e_cardHeight * yy);
    }
}

/// <summary>A card that is selected by a tap. One is selected among the cards of all boxes.</summary>
public class CSelectCard : CSelectCard112
{
    public static CSelectCard currentSelect;
    public Button m_button;

    static CSelectCard() => FrameLoop.Beginning += () => currentSelect = null;

    public CSelectCard(UiRect root) : base(root)
    {
        m_button = root.Object.GetOrAdd<Button>();
        m_button.Clicked.Add(Choose);
    }

    void Choose()
    {
        if (currentSelect == this) return;
        // An earlier card whose root is gone is skipped and gets no Click(false).
        if (currentSelect != null && currentSelect.m_root != null) currentSelect.S_0Click(false);
        currentSelect = this;
        S_0Click(true);
    }

    public override void RefreshShow(UICompSelectBoxBase box, string dataId, int xx, int yy)
    {
        m_button.Get<Image>().Color = box.parameter.e_defEdgeColor;
        // A rebound card shows other data, so its selection is dropped, without a Click(false).
        if (currentSelect == this) currentSelect = null;
        base.RefreshShow(box, dataId, xx, yy);
    }

    public void S_0Click(bool isSelect)
    {
        m_button.Get<Image>().Color = isSelect ? parent.parameter.e_selectEdgeColor : parent.parameter.e_defEdgeColor;
        Click(isSelect);
    }

    public virtual void Click(bool isSelect) { }
}
