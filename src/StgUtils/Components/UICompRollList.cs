/*
 * Shows a long run of items by binding pooled views only to those that touch the window. The owner
 * fills paramer, calls Init, adds items through SetDataArr or SetAddData, and then calls
 * UpdateCard as the content moves. Adding files an item's span under regions; UpdateCard turns the
 * content's position into a window, hides what has left it and looks up the window's regions for
 * what to show. Init must come before adding, because it sets the region size by which items are
 * filed.
 */
using CSUtils;
using StageEngine;

namespace UI00;

/// <summary>
/// A long list of items of any size with views only for those in the window. Items are filed under regions of half a
/// viewport, so an update looks at a few of them whatever their number.
/// </summary>
public sealed partial class UICompRollList
{
    public readonly CParamer paramer = new();
    readonly CObjectPool<string, Card> m_pool = new();
    readonly Dictionary<int, List<CardData>> regionIndex_cardDataDic = [];
    /// <summary>
    /// shown holds the items that Bind gave a view and that have not been hidden or removed since;
    /// updataShowList is scratch space, refilled by each UpdateCard.
    /// </summary>
    readonly List<CardData> shown = [], updataShowList = [];
    bool isInitEnd;
    int uiShowRegionRadius = 1, cardTotal;

    public float uiShowRegionLen { get; private set; }
    public float currListTotal { get; private set; }

    string _tag => $"UICompRollList.Hash={GetHashCode()}";
    /// <summary>
    /// The content moves against the window: vertical content pulled up to y = 300 is negated to
    /// -300, which Along turns into a start of 300.
    /// </summary>
    float WindowStart => Along(-paramer.m_bottom.AnchoredPosition);

    /// <summary>How far a point lies along the list: to the right, or downwards.</summary>
    float Along(Vector2 point) => paramer.isHorizontal ? point.x : -point.y;
    float LengthOf(CardData data) => paramer.isHorizontal ? data.wide : data.high;

    public void Init()
    {
        if (isInitEnd) return;
        isInitEnd = true;
        CardPool.ParkAndDestroy(m_pool, card => card.m_rootRt, key => key + "_死亡");
        if (!paramer.Check()) return;
        uiShowRegionLen = paramer.isHorizontal ? paramer._bottomBoxDefSize.x : paramer._bottomBoxDefSize.y;
        // A viewport of 600 gives regions of 300. The minimum of 1 keeps GetRegionIndex from
        // dividing by zero.
        uiShowRegionRadius = Math.Max(1, (int)(uiShowRegionLen * 0.5f));
    }

    /// <summary>
    /// Changes only the window's length; the regions keep their size, so items already filed are
    /// still found.
    /// </summary>
    public void SetUIShowRegionLen(float len) => uiShowRegionLen = len;

    /// <summary>
    /// Rounds down, not towards zero: with regions of 300, -10 falls in region -1 instead of
    /// sharing region 0 with 10.
    /// </summary>
    public int GetRegionIndex(float pos) => (int)MathF.Floor(pos / uiShowRegionRadius);

    /// <summary>Lays the items out one after another from the offset on, whatever was added before.</summary>
    public float SetDataArr(CardData[] currDataArr, Vector2 startOffect, float cardInterval, bool isSetBottonSize)
    {
        CLog.E(_tag, $"添加卡片Arr..cardTotal={cardTotal}.....{currDataArr.Length}....startOffect={startOffect}/cardInterval={cardInterval}");
        float along = Along(startOffect);
        foreach ((int index, CardData data) in currDataArr.Index())
        {
            Vector3 place = paramer.isHorizontal
                ? new Vector3(along - data.cardRect.x, startOffect.y)
                : new Vector3(startOffect.x, data.cardRect.y - along) + data.m_startLPosOffect;
            Add(data, place, along, index);
            // Two items 100 high with an interval of 10 and no offset span 0 to 100 and 110 to
            // 210. That leaves along at 220, so the last interval is taken off again below, for a
            // total of 210.
            along = data.endPos + cardInterval;
        }
        CheckSetBottonSize(along - cardInterval, isSetBottonSize);
        return currListTotal;
    }

    public float SetAddData(CardData currData, Vector3 startLPos, int index, bool isSetBottonSize)
    {
        CLog.E(_tag, $"添加卡片...{currData.GetHashCode()}...{startLPos}..({currData.wide}X{currData.high})"
            + $".....index={index}。。。isSetBottonSize={isSetBottonSize}");
        Add(currData, startLPos, Along(startLPos), index);
        // The content is made to end at this item, not at the furthest one, so the order of adding
        // matters.
        CheckSetBottonSize(currData.endPos, isSetBottonSize);
        return currListTotal;
    }

    void Add(CardData data, Vector3 place, float start, int index)
    {
        cardTotal++;
        (data.__index, data.m_startLPos, data.startPos, data.endPos) = (index, place, start, start + LengthOf(data));
        // With regions of 300, an item from 250 to 650 is filed under 0, 1 and 2, and is found
        // whichever of them the window reaches.
        for (int region = GetRegionIndex(data.startPos); region <= GetRegionIndex(data.endPos); region++)
        {
            if (!regionIndex_cardDataDic.TryGetValue(region, out List<CardData> items)) regionIndex_cardDataDic[region] = items = [];
            items.Add(data);
        }
    }

    public void CheckSetBottonSize(float totalLen, bool isSetBottonSize)
    {
        if (!isSetBottonSize) return;
        Vector2 least = paramer._bottomBoxDefSize;
        Vector2 size = paramer.isHorizontal
            ? least with { x = Math.Max(totalLen, least.x) }
            : least with { y = Math.Max(totalLen, least.y) };
        paramer.m_bottom.SizeDelta = size;
        CLog.E(_tag, $"设置滚动框底部大小.......totalLen={totalLen}/currListTotal={currListTotal}"
            + $".....sizeDelta={size}/defSize={least}/cardTotal={cardTotal}");
        currListTotal = totalLen;
    }

    /// <summary>To be called every frame, or whenever the content has moved.</summary>
    public void UpdateCard()
    {
        if (paramer.m_bottom == null)
        {
            CLog.E(_tag, "UICompRollList.paramer.m_bottom==null..没初始化不要调用 Update() 刷新.....");
            return;
        }
        float start = WindowStart, end = start + uiShowRegionLen;
        // Backwards, since Hide takes the item out of shown. Hiding comes first, so freed views
        // are back in the pool before new ones are asked for.
        for (int i = shown.Count - 1; i >= 0; i--)
            if (!shown[i].Touches(start, end)) Hide(shown[i]);

        // Gathered first: a view may add or remove items while it is filled.
        updataShowList.Clear();
        for (int region = GetRegionIndex(start); region <= GetRegionIndex(end); region++)
            if (regionIndex_cardDataDic.TryGetValue(region, out List<CardData> items)) updataShowList.AddRange(items);
        foreach (CardData data in updataShowList)
            if (data.Touches(start, end)) Show(data);
    }

    void Show(CardData data)
    {
        // An item filed under several regions can come here more than once in an update; the frame
        // stamp lets _IUpdate run only once.
        if (data._cardObj is not { } card) Bind(data);
        else if (card.__lastUpdateFrame != Time.Frame)
        {
            card.__lastUpdateFrame = Time.Frame;
            card._IUpdate();
        }
    }

    void Bind(CardData data)
    {
        // Set anew for each item, because the pool passes only a name and the view must come from
        // this item's OnCreateCard.
        m_pool.onObjCreateEvent = name =>
        {
            Card made = data.OnCreateCard(name);
            if (made != null) made.m_rootRt.Object.Active = false;
            return made;
        };
        // Without a view the item stays unbound, and is tried again at the next update that finds
        // it in the window.
        if (m_pool.GetObj(data.prefabName, 2) is not { } card) return;
        (card._cardData, card.__isInitData, card.__lastUpdateFrame, data._cardObj) = (data, false, Time.Frame, card);
        UiRect root = card.m_rootRt;
        root.Name = $"{data.prefabName}.({data.__index})";
        root.LocalScale = Vector3.one;
        root.SizeDelta = data.cardRect.Size;
        root.LocalPosition = data.m_startLPos;
        root.Object.Active = true;
        shown.Add(data);
        card._ResetInitData(data);
    }

    void Hide(CardData data)
    {
        shown.Remove(data);
        if (data._cardObj is not { } card) return;
        // Unlinked before _Discard, so that a removal from inside it finds no view and cannot pool
        // the same one twice.
        data._cardObj = null;
        card.m_rootRt.Object.Active = false;
        card._Discard();
        card.m_rootRt.Position = new Vector3(0, -2000);
        m_pool.SetToDeathList(data.prefabName, card);
    }

    /// <param name="cardIsDiscard">False leaves the views standing, for the owner to deal with.</param>
    public void RemoveAllData(bool cardIsDiscard)
    {
        CLog.E(_tag, $"RemoveAllData..移除全部数据.....cardIsDiscard={cardIsDiscard}"
            + $"...regionCount={regionIndex_cardDataDic.Count}/cardTotal={cardTotal}");
        while (cardIsDiscard && shown.Count > 0) Hide(shown[^1]);
        shown.Clear();
        regionIndex_cardDataDic.Clear();
    }

    public void RemoveData(CardData data, bool cardIsDiscard)
    {
        if (cardIsDiscard) Hide(data);
        shown.Remove(data);
        foreach (List<CardData> items in regionIndex_cardDataDic.Values) items.Remove(data);
    }

    public void SetIndexPos(float start, float end) => SetCurrShowPos(start, end);

    /// <summary>Brings a span to the window's start, unless it begins inside the window or covers it.</summary>
    public void SetCurrShowPos(float currShowStartPos, float currShowEndPos)
    {
        float start = WindowStart, end = start + uiShowRegionLen;
        // With a window from 300 to 900, spans of 200 to 400 and 950 to 1000 are brought to its
        // start; 200 to 1000 covers it and 400 to 1000 begins inside, so both stay.
        bool beginsBefore = currShowStartPos < start && currShowEndPos < end;
        if (!beginsBefore && currShowStartPos <= end) return;
        Vector2 to = paramer.isHorizontal ? new Vector2(-currShowStartPos, 0) : new Vector2(0, currShowStartPos);
        Tween.MoveAnchored(paramer.m_bottom, to, 0.2f);
    }
}
