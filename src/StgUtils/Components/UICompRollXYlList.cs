/*
 * Lays cells out in rows and leaves the scrolling to an inner UICompRollList, for which each row
 * is one item. The owner fills paramer, calls Init, then SetAddData, and UpdateCard as the content
 * moves. When the inner list binds a row, CardList takes cells from the grid's own pool and places
 * them side by side; when the row is hidden, it gives them back. Rows and cells are thus pooled
 * separately, and a row view holds cells only while it is bound.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A grid: a <see cref="UICompRollList"/> whose items are rows of pooled cells.</summary>
public sealed class UICompRollXYlList
{
    public sealed class CParamer : UICompRollList.CParamer
    {
        /// <summary>Its x is where a row's first cell stands.</summary>
        public Vector2 rowStartOffect = new(10, 10);
        public float rowCardInterval = 10;
    }

    public abstract class CardData(int index, float width, float height)
    {
        public readonly int index = index;
        public readonly float width = width, height = height;
        public Card _m_card;

        public abstract Card OnCreateCard(string prefabName);
    }

    public abstract class Card
    {
        public UiRect m_rootRt;
        public CardData _cardData;
        /// <summary>Cleared at every binding, and free for the subclass.</summary>
        public bool isInitData;

        public void InitBase(UiRect root) => m_rootRt = root;
        public abstract void _ResetInitData(CardData cardData);
        public abstract void _Discard();
    }

    /// <summary>
    /// One key for all cells: a free cell may be bound to any item next, so the cells of one grid
    /// must be interchangeable.
    /// </summary>
    const string CellKey = "cPrefabTag";

    public readonly CParamer paramer = new();
    public readonly UICompRollList uiCompRollList = new();
    readonly CObjectPool<string, Card> m_pool = new();

    public void Init()
    {
        // A free cell leaves its row, which may be destroyed.
        m_pool.onObjDeathEvent = (_, cell) => Park(cell);
        m_pool.onObjDestroyEvent = (_, cell) => CObject.DestroyImmediate(cell.m_rootRt.Object);
        // The inner list gets copies of these three, so they must be set before Init; the row
        // offset and interval are read at each use.
        UICompRollList.CParamer inner = uiCompRollList.paramer;
        (inner.m_bottom, inner.m_optionBox, inner.isHorizontal) = (paramer.m_bottom, paramer.m_optionBox, paramer.isHorizontal);
        uiCompRollList.Init();
    }

    /// <summary>Replaces all cells. The first one's size decides how many share a row, and how high the rows are.</summary>
    public void SetAddData(CardData[] cardDataArr, Vector2 startOffect, float cardInterval, bool isSetBottonSize)
    {
        // SetDataArr only adds, so the old rows go first, and their cells return to the pool for
        // the new ones.
        uiCompRollList.RemoveAllData(true);
        float across = paramer.isHorizontal ? paramer.m_optionBox.Size.y : paramer.m_optionBox.Size.x;
        float pitch = (cardDataArr.FirstOrDefault()?.width ?? 0) + paramer.rowCardInterval;
        // Across 320 with cells 90 wide, an interval of 10 and a first x of 10, 310 / 100 gives 3
        // cells. The last cell's interval counts too: across 300 gives 2, though a third would end
        // exactly at 300.
        int perRow = Math.Max(1, (int)((across - paramer.rowStartOffect.x) / pitch));
        // An empty array yields no chunks, so its first element is not read here.
        CardListData[] rows = [.. cardDataArr.Chunk(perRow).Select(cells => new CardListData(this, cells, across, cardDataArr[0].height))];
        uiCompRollList.SetDataArr(rows, startOffect, cardInterval, isSetBottonSize);
    }

    public void UpdateCard() => uiCompRollList.UpdateCard();

    /// <summary>
    /// Serves new and freed cells alike; null passes through, so a failed creation reaches CardList
    /// as null.
    /// </summary>
    Card Park(Card cell)
    {
        if (cell == null) return null;
        cell.m_rootRt.Object.Active = false;
        cell.m_rootRt.SetParent(paramer.m_bottom, false);
        return cell;
    }

    sealed class CardListData(UICompRollXYlList emplayer, CardData[] cells, float wide, float high)
        : UICompRollList.CardData(emplayer.uiCompRollList, "CardListData", wide, high)
    {
        public readonly CardData[] cardDataArr = cells;

        /// <summary>
        /// Makes only an empty frame; the inner list sizes and places it, and _ResetInitData fills
        /// it.
        /// </summary>
        public override UICompRollList.Card OnCreateCard(string prefabName) => new CardList(emplayer)
        {
            m_rootRt = StgUI_NewUtils.GetNewUI(emplayer.paramer.m_bottom, "CardList").SetAnchor(EAnchorType.e01_左上),
        };
    }

    sealed class CardList(UICompRollXYlList grid) : UICompRollList.Card
    {
        readonly List<Card> cardArr = [];

        public override void _ResetInitData(UICompRollList.CardData cardData)
        {
            float x = grid.paramer.rowStartOffect.x;
            foreach (UICompRollXYlList.CardData data in ((CardListData)cardData).cardDataArr)
            {
                grid.m_pool.onObjCreateEvent = name => grid.Park(data.OnCreateCard(name));
                // Without a cell the rest of the row stays empty until the row is bound again.
                if (grid.m_pool.GetObj(CellKey) is not { } cell) return;
                (cell._cardData, cell.isInitData, data._m_card) = (data, false, cell);
                cell.m_rootRt.SetParent(m_rootRt, false);
                cell.m_rootRt.SetRect(EAnchorType.e01_左上, new Rect(x, 0, data.width, data.height));
                cell.m_rootRt.Object.Active = true;
                cardArr.Add(cell);
                cell._ResetInitData(data);
                x += data.width + grid.paramer.rowCardInterval;
            }
        }

        public override void _Discard()
        {
            foreach (Card cell in cardArr)
            {
                // The cell is discarded while still linked to its item and standing in the row;
                // only then is it unlinked and pooled, which parks it under the content.
                cell._Discard();
                cell._cardData._m_card = null;
                grid.m_pool.SetToDeathList(CellKey, cell);
            }
            cardArr.Clear();
        }
    }
}
