/*
 * Shows nodes as a grid in which a limited set of cards is moved from row to row while scrolling.
 * Init builds the title and scroll view and ends in ReSetData, which splits the nodes into data
 * rows and binds the first of them to cards. From then on UpdateCrad lets the recycler call
 * BindRow with a row of cards and the number of the data row it shall show. The selection belongs
 * to a card, not to a node, and is dropped when that card gets other nodes.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A titled, scrolling grid of cards of which one is selected. Only the rows in view have cards.</summary>
public partial class UICompSelectBox : UICompBase
{
    public sealed class CParameter
    {
        static int? width, height;

        /// <summary>
        /// Both sizes are worked out afresh after FrameLoop.Beginning. Set them before cards are
        /// made: a card takes its size when built, but its place from the value at binding.
        /// </summary>
        static CParameter() => FrameLoop.Beginning += () => width = height = null;

        /// <summary>For all boxes; follows from the line height at its first use unless it is set.</summary>
        public static int e_cardWidth { get => width ??= (int)(UICconst.cLineHgit * 1.3f); set => width = value; }
        public static int e_cardHeight { get => height ??= (int)(UICconst.cLineHgit * 1.5f); set => height = value; }
        public static Color e_defEdgeColor { get; } = Color.Parse("bbbbbb");
        public static Color e_selectEdgeColor { get; } = Color.Parse("77ff77");

        /// <summary>Its class makes the cards.</summary>
        public CCard m_cardObj;
        public float animtionTime = 0.3f;
    }

    public readonly CParameter parameter = new();
    public Image m_rootImg;
    public Text m_title;
    public UiRect m_selectBox, m_bottom;
    public ScrollBar scrollbar;
    public UINodeData[] dataArr = [];
    readonly List<CCard> cards = [];
    readonly RowRecycler<CCard[]> recycler;
    UIScrollRect view;
    UINodeData[][] xy_dataList = [];

    public UICompSelectBox() => recycler = new(BindRow);

    public CCard m_currCard { get; private set; }
    public CCard o_最高点Card => recycler.Rows.FirstOrDefault()?[0];
    public CCard o_最低点Card => recycler.Rows.LastOrDefault()?[0];

    protected override void _Open(Dictionary<string, object> paraDic) { }
    protected override void _Update() => UpdateCrad();

    public override void Init(UiRect parent, string name, Rect rect) => Init(parent, name, rect, null);

    public void Init(UiRect parent, string name, Rect rect, UINodeData[] nodes)
    {
        if (m_rootRt != null)
        {
            CLog.E("UIComp_SelectBox", "不能重复初始化......UIComp_SelectBox....");
            return;
        }
        Remember(parent, name, rect);
        int line = UICconst.cLineHgit;
        m_rootImg = StgUI_NewUtils.GetNewUI<Image>(parent, "selectBox_" + name).SetRect(EAnchorType.e01_左上, rect);
        m_rootRt = m_rootImg.Rect;
        m_title = UIComponentEx.NewLabel(m_rootRt, "m_title", TextAlign.LowerLeft);
        m_title.Rect.SetRect(EAnchorType.e01_左上, rect.width, line);
        m_title.Value = name;
        view = UIComponentEx.NewScrollColumn(m_rootRt, "selectBox", new Rect(0, -line, rect.width, rect.height - line), rect.height);
        (m_selectBox, m_bottom, scrollbar) = (view.m_root, view.m_bottom, view.m_verticalScrollbar);
        cards.Clear();
        m_currCard = null;
        // Comes last, because it makes cards under m_bottom and sets the height through view.
        ReSetData(nodes ?? []);
    }

    public void ReSetData(UINodeData[] nodes)
    {
        dataArr = nodes;
        // A box 300 by 200 with a line height of 30 and cards of 39 by 45 gives 270 / 39 = 6
        // columns and 4 fitting rows. With two rows to spare that is at most 36 cards; 100 nodes
        // make 17 data rows and a content height of 795.
        int columns = Math.Max(1, (int)(m_rect.width - UICconst.cLineHgit) / CParameter.e_cardWidth);
        int fittingRows = (int)m_rect.height / CParameter.e_cardHeight;
        xy_dataList = [.. nodes.Chunk(columns)];
        Unselect();

        int shown = Math.Min(nodes.Length, (fittingRows + 2) * columns);
        while (cards.Count < shown) cards.Add(NewCard());
        // Cards are kept for a later, longer list and only hidden.
        foreach (CCard spare in cards.Skip(shown)) spare.SetDataRefreshPos(null, 0, 0);
        recycler.Clear();
        // A short last row of cards arises only when every node has its own card; otherwise all
        // rows are full.
        foreach (CCard[] row in cards.Take(shown).Chunk(columns))
        {
            // Bound before it is added, so that Rows.Count is still this row's own number.
            BindRow(row, recycler.Rows.Count);
            recycler.Rows.Add(row);
        }
        view.SetBottomHigh(xy_dataList.Length * CParameter.e_cardHeight + 30);
    }

    CCard NewCard()
    {
        CCard card = (parameter.m_cardObj ??= new CCard()).GetNewObj();
        card.emploer = this;
        card.Init(m_bottom);
        return card;
    }

    void BindRow(CCard[] row, int number)
    {
        // Its new nodes are still to be chosen.
        if (row.Contains(m_currCard)) Unselect();
        for (int column = 0; column < row.Length; column++)
            row[column].SetDataRefreshPos(xy_dataList[number].ElementAtOrDefault(column), column, number);
    }

    void Unselect()
    {
        m_currCard?.SetSelect(false);
        m_currCard = null;
    }

    /// <summary>To be called every frame.</summary>
    public void UpdateCrad() => recycler.Step(m_bottom, CParameter.e_cardHeight, xy_dataList.Length);

    void Choose(CCard card)
    {
        // A second click on the selected card raises no event. Otherwise the new selection is in
        // place before the node's handler runs, so the handler can read m_currCard or replace the
        // nodes.
        if (card == m_currCard) return;
        m_currCard?.SetSelect(false);
        m_currCard = card;
        card.SetSelect(true);
        card.o_data?.onClickEvent?.Invoke(card.o_data);
    }
}
