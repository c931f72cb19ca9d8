/*
 * Shows a long list with only as many cards as its window needs. After paramer is filled, Init
 * connects the pool and SetCurrDataArr takes the card type of each item and sizes the content.
 * UpdateCard then reads the content's position, works out the visible indexes, returns cards that
 * left them to the pool and binds cards to those that entered. Bound cards are kept by item index,
 * and a card is filled only while its isInitData is false.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A list of cards of a few kinds with fixed sizes, centred across it. Only the indexes in the window have cards.</summary>
public sealed partial class UIComp_List
{
    public readonly CParamer paramer = new();
    readonly CObjectPool<string, Card> o_pool = new();
    readonly Dictionary<int, Card> currIndex_cardDic = [];
    _CardTypeInfo[] currDataArr = [];
    float[] starts = [];
    bool isInitEnd;

    public int cardStartIndex { get; private set; }
    /// <summary>The first one beyond the window.</summary>
    public int cardEndIndex { get; private set; }

    public void Init()
    {
        // A second call does nothing, so paramer has to be complete before the first.
        if (isInitEnd) return;
        isInitEnd = true;
        paramer.Init_CheckDataIsError();
        o_pool.onObjCreateEvent = NewCard;
        CardPool.ParkAndDestroy(o_pool, card => card.m_root, type => type + "_死亡");
    }

    Card NewCard(string type)
    {
        Card card = paramer.onNewCardEvent(type);
        card.m_root.Object.Active = false;
        return card;
    }

    /// <returns>The length of the list.</returns>
    /// <exception cref="KeyNotFoundException">A type is not registered; the list stays as it was.</exception>
    public float SetCurrDataArr(string[] types, bool isResetBottomPos)
    {
        paramer.RefreshCardData();
        // Looks up all types before any field is replaced, so an unknown type throws with the old
        // list intact.
        currDataArr = Array.ConvertAll(types, paramer.InfoOf);
        starts = new float[types.Length];
        // Cards of the old items go back to the pool even where the index still exists, since the
        // item there may be of another type. New ones appear only at the next UpdateCard.
        foreach (int index in currIndex_cardDic.Keys.ToArray()) Release(index);
        float total = _CalcAllCardPos(0), length = Math.Max(total, paramer.scrollRectShowLength);
        Vector2 size = paramer._bottomBoxDefSize;
        paramer.m_bottom.SizeDelta = paramer.isHorizontal ? size with { x = length } : size with { y = length };
        if (isResetBottomPos) paramer.m_bottom.AnchoredPosition = Vector2.zero;
        // The content may be longer than this, as it is at least the shown length. With the
        // default spacing an empty list returns 20 - 10 = 10.
        return total;
    }

    /// <summary>Places all items and finds the window at this offset.</summary>
    float _CalcAllCardPos(float offset)
    {
        float along = paramer.startOffect;
        for (int i = 0; i < starts.Length; i++)
        {
            // With the default spacing, three cards 100 high start at 20, 130 and 240. The gap
            // after the last is taken off again, which gives a length of 340.
            starts[i] = along;
            along += (paramer.isHorizontal ? currDataArr[i].wide : currDataArr[i].high) + paramer.cardInterval;
        }
        cardStartIndex = RowSearch.IndexAt(starts, offset);
        cardEndIndex = Math.Min(RowSearch.IndexAt(starts, offset + paramer.scrollRectShowLength) + 1, starts.Length);
        return along - paramer.cardInterval;
    }

    /// <summary>To be called every frame, or whenever the content has moved.</summary>
    public void UpdateCard()
    {
        Vector2 moved = paramer.m_bottom.AnchoredPosition;
        // Scrolling on moves the content left or up, so x is negated and y is not: x = -250 or y =
        // 250 both mean an offset of 250.
        _CalcAllCardPos(paramer.isHorizontal ? -moved.x : moved.y);
        // Releasing comes first so that the loop below can reuse the freed cards. Removing keys
        // does not break a running enumeration in current .NET, but adding them would, so Bind
        // must stay out of this loop.
        foreach (int index in currIndex_cardDic.Keys)
            if (index < cardStartIndex || index >= cardEndIndex) Release(index);
        for (int index = cardStartIndex; index < cardEndIndex; index++)
        {
            Card card = currIndex_cardDic.GetValueOrDefault(index) ?? Bind(index);
            card.startPos = starts[index];
            float margin = card._cardTypeInfo._bothSides;
            card.m_root.AnchoredPosition = paramer.isHorizontal ? new Vector2(card.startPos, -margin) : new Vector2(margin, -card.startPos);
            if (card.isInitData) continue;
            card.isInitData = true;
            card._ResetInitData();
        }
    }

    Card Bind(int index)
    {
        _CardTypeInfo info = currDataArr[index];
        Card card = o_pool.GetObj(info.cardType);
        (card.isInitData, card.dataIndex, card._cardTypeInfo) = (false, index, info);
        card.m_root.SetRect(EAnchorType.e01_左上, info.wide, info.high);
        card.m_root.Name = $"{info.cardType}_{index}";
        card.m_root.Object.Active = true;
        return currIndex_cardDic[index] = card;
    }

    void Release(int index)
    {
        currIndex_cardDic.Remove(index, out Card card);
        card._Discard();
        // The key comes from the card's own record, not from currDataArr, which may already hold
        // the new items.
        o_pool.SetToDeathList(card._cardTypeInfo.cardType, card);
    }

    public void SetIndexPos(int indexPos)
    {
        // An index outside the list is ignored, which also covers an empty list.
        if (indexPos < 0 || indexPos >= currDataArr.Length) return;
        float start = starts[indexPos];
        Vector2 to = paramer.isHorizontal ? new Vector2(paramer.startOffect - start, 0) : new Vector2(0, start + paramer.startOffect);
        Tween.MoveAnchored(paramer.m_bottom, to, 0.5f);
    }
}
