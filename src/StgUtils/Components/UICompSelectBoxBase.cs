/*
 * Shows string ids as a grid whose rows of pooled cards are reused while scrolling. Either the
 * three-argument Init builds a plain view and template, or the owner fills parameter, including
 * the pool's way to create cards, and calls Init with a direction. Refresh then returns the old
 * cards to the pool, splits the ids into rows and takes cards for the first of them; Update lets
 * the recycler rebind rows through BindRow. Init must precede Refresh, which relies on the sizes
 * it stores.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A grid of pooled cards for ids, on a scroll view and a card that come from a template.</summary>
public class UICompSelectBoxBase : UICompBase
{
    /// <summary>
    /// Refresh reads this: e01 puts one id in each row, the others as many as fit; e02 lets the
    /// content grow in width, the others in height.
    /// </summary>
    public enum EExtendType { e00_俩方向向下, e01_只能向下, e02_只能向右 }

    public sealed class CParameter
    {
        /// <summary>The owner installs how a card is made.</summary>
        public readonly CObjectPool<int, CSelectCard112> o_pool = new();
        public ScrollView m_scrollRect;
        public UiRect m_bottom;
        public int e_cardWidth = 50, e_cardHeight = 60, e_cardInterval;
        public Color e_defEdgeColor = Color.white, e_selectEdgeColor = new(1, 0.92f, 0.016f);

        /// <summary>Sets the card size too, with the interval that holds now.</summary>
        public UiRect m_cardPrefab
        {
            get;
            set
            {
                field = value;
                // This is the step from card to card, not the bare size: a template 100 wide with
                // an interval of 10 gives 110.
                e_cardWidth = (int)value.Size.x + e_cardInterval;
                e_cardHeight = (int)value.Size.y + e_cardInterval;
            }
        }
    }

    const int CardKey = 1;

    public readonly CParameter parameter = new();
    public EExtendType o_extendType;
    public string[] dataIds = [];
    readonly RowRecycler<CSelectCard112[]> recycler;
    Vector2 o_bottomDefHight;
    string[][] o_dataIdList = [];

    public UICompSelectBoxBase() => recycler = new(BindRow);

    public CSelectCard112 o_最高点Card => recycler.Rows.FirstOrDefault()?[0];
    public CSelectCard112 o_最低点Card => recycler.Rows.LastOrDefault()?[0];

    protected override void _Open(Dictionary<string, object> paraDic) { }
    protected override void _Update() => Update();

    /// <summary>Without a template: a plain scroll view with plain cards.</summary>
    public override void Init(UiRect parent, string name, Rect rect)
    {
        UIScrollRect view = UIComponentEx.NewScrollColumn(parent, "selectBox_" + name, rect, rect.height);
        view.m_rootImage.Color = UICconst.color_view;
        m_rootRt = view.m_root;
        UiRect card = StgUI_NewUtils.GetNewUI<Image>(view.m_bottom, "card").Rect.SetRect(EAnchorType.e01_左上, 100, 100);
        (parameter.m_scrollRect, parameter.m_bottom, parameter.e_cardInterval) = (view.m_scrollRect, view.m_bottom, 10);
        // After the interval, which the setter adds to the card size.
        parameter.m_cardPrefab = card;
        // Drops cards made for an earlier view, so that the pool makes new ones under this one.
        parameter.o_pool.o_poolDic.Clear();
        parameter.o_pool.onObjCreateEvent = _ => new CSelectCard(EngineObject.Copy(card.Object, view.m_bottom).Rect);
        recycler.Clear();
        Init(EExtendType.e00_俩方向向下);
    }

    public void Init(EExtendType extendType)
    {
        o_extendType = extendType;
        parameter.m_cardPrefab.Object.Active = false;
        // The viewport is measured here once; Refresh counts its rows and columns by this size
        // until the next Init.
        Remember(null, "", parameter.m_scrollRect.Rect.LocalRect);
        // The least content size: Refresh never goes below it along the axis it sets.
        o_bottomDefHight = parameter.m_bottom.SizeDelta;
    }

    public void Refresh(string[] ids)
    {
        // First, so that the cards of the old rows are in the pool before TakeCard asks for them.
        ReleaseCards();
        dataIds = ids;
        bool isOneRow = o_extendType == EExtendType.e02_只能向右;
        // In a view 360 by 300 with a line height of 30 and steps of 110, e00 fits 3 columns and 2
        // rows, so up to 4 rows get cards. 20 ids make 7 rows and a content height of 800. An
        // empty array leaves no rows and the least size.
        int fittingColumns = Math.Max(1, (int)(m_rect.width - UICconst.cLineHgit) / parameter.e_cardWidth);
        int fittingRows = isOneRow ? 1 : (int)m_rect.height / parameter.e_cardHeight;
        o_dataIdList = [.. ids.Chunk(o_extendType == EExtendType.e01_只能向下 ? 1 : fittingColumns)];
        foreach (string[] rowIds in o_dataIdList.Take(fittingRows + 2))
        {
            CSelectCard112[] row = Array.ConvertAll(rowIds, _ => TakeCard());
            BindRow(row, recycler.Rows.Count);
            recycler.Rows.Add(row);
        }

        Vector2 size = parameter.m_bottom.SizeDelta;
        int firstRowLength = o_dataIdList.FirstOrDefault()?.Length ?? 0;
        if (isOneRow) size.x = Math.Max(o_bottomDefHight.x, firstRowLength * parameter.e_cardWidth + 30);
        else size.y = Math.Max(o_bottomDefHight.y, o_dataIdList.Length * parameter.e_cardHeight + 30);
        parameter.m_bottom.SizeDelta = size;
    }

    CSelectCard112 TakeCard()
    {
        CSelectCard112 card = parameter.o_pool.GetObj(CardKey);
        // Needed for new cards as well as reused ones, since a copy of the hidden template may
        // start hidden too.
        card.m_root.Object.Active = true;
        return card;
    }

    void ReleaseCards()
    {
        // The owner need not say how a card is destroyed, so the pool keeps them all.
        parameter.o_pool.SetInfo(CardKey, int.MaxValue, float.MaxValue);
        foreach (CSelectCard112 card in recycler.Rows.SelectMany(row => row))
        {
            card.m_root.Object.Active = false;
            // currentSelect is shared beyond this box, so it is cleared only if it is one of the
            // cards given back; a selection elsewhere stays.
            if (card == CSelectCard.currentSelect) CSelectCard.currentSelect = null;
            parameter.o_pool.SetToDeathList(CardKey, card);
        }
        recycler.Clear();
    }

    void BindRow(CSelectCard112[] row, int number)
    {
        string[] ids = o_dataIdList[number];
        for (int column = 0; column < Math.Min(row.Length, ids.Length); column++)
            row[column].RefreshShow(this, ids[column], column, number);
    }

    /// <summary>To be called every frame.</summary>
    public void Update() => recycler.Step(parameter.m_bottom, parameter.e_cardHeight, o_dataIdList.Length);
}
