namespace CSGames;

// A combined lesson plays several items on one bar. Times and event numbers are those of the whole lesson ("all") or of one item ("sub").
public abstract partial class LessonPlayer
{
    protected static readonly Color blueColor = Color.Parse("#1296DB");

    /// <summary>Empty unless the lesson is combined.</summary>
    protected BITPlayerData[] playerDataArr = [];
    protected int currentItemIndex;
    /// <summary>What waits for the video that is being opened. Null once it is ready.</summary>
    protected Action readyToPlay;
    BITEvent[] allEventArr = [];
    Dictionary<int, BITResource> allResMap = [], allPracticeResMap = [];
    readonly List<SceneObject> itemDots = [];

    protected bool isCombineMode => playerDataArr.Length > 0;
    BITPlayerData curPlayerData => playerDataArr[currentItemIndex];
    bool IsLastItem => currentItemIndex == playerDataArr.Length - 1;

    /// <summary>Of the item that plays.</summary>
    public BITEvent[] getCurrentEventArr() => _bitEvents;
    public Dictionary<int, BITResource> getCurrentResMap() => _bitResources;
    public BITEvent[] getAllEventArr() => isCombineMode ? allEventArr : getCurrentEventArr();
    public Dictionary<int, BITResource> getAllResMap() => isCombineMode ? allResMap : getCurrentResMap();

    /// <summary>Takes the items and stands at the first.</summary>
    protected void UseItems(BITPlayerData[] items)
    {
        playerDataArr = items;
        allEventArr = mergeEvent();
        allResMap = mergeResourceMap(items.Select(item => item.bitResMap));
        allPracticeResMap = mergeResourceMap(items.Select(item => item.practiceResMap));
        LessonData.Instance.type = 1;
        switchToItem(0);
    }

    BITEvent[] mergeEvent() =>
        [.. playerDataArr.SelectMany((item, i) => item.eventArr.Select(e => e with { absoluteTime = subTime2AllTime(e.absoluteTime, i) }))];

    /// <summary>Of two resources with one id the first stays.</summary>
    static Dictionary<int, BITResource> mergeResourceMap(IEnumerable<Dictionary<int, BITResource>> maps) =>
        maps.SelectMany(map => map).DistinctBy(pair => pair.Key).ToDictionary();

    void switchToItem(int index)
    {
        currentItemIndex = index;
        (_bitEvents, _bitResources, _curEventIndex, _eventsEnd) = (curPlayerData.eventArr, curPlayerData.bitResMap, 0, false);
        LessonData.Instance.currentLessonId = curPlayerData.lessonId;
    }

    protected void OpenItemVideo()
    {
        string captions = curPlayerData.subtitle;
        _mediaPlayer.OpenMedia(curPlayerData.videoPath, false);
        _mediaPlayer.EnableSubtitles(captions == "" ? "" : LessonUtil.URLtoLessonPath(captions, curPlayerData.lessonId, false));
        resetVideoSubtitlesText();
    }

    // Between the whole and an item. In a lesson without items a time is the same in both.

    /// <summary>0 when there is no such item.</summary>
    public int subTime2AllTime(int ms, int index)
    {
        if (!isCombineMode) return ms;
        return IsItem(index) ? playerDataArr[..index].Sum(item => item.duration) + ms : 0;
    }

    /// <summary>The moment at which two items meet is the end of the first. Past the lesson the item is -1 and the time 0.</summary>
    public int allTime2SubTime(int ms, out int index)
    {
        index = 0;
        if (!isCombineMode) return ms;
        for (; IsItem(index); ms -= playerDataArr[index++].duration)
            if (ms <= playerDataArr[index].duration) return ms;
        index = -1;
        return 0;
    }

    /// <summary>-1 when there is no such item.</summary>
    public int subIndex2AllIndex(int itemIndex, int index) =>
        IsItem(itemIndex) ? playerDataArr[..itemIndex].Sum(item => item.eventArr.Length) + index : -1;

    /// <summary>The first event of the first item when there is none of that number.</summary>
    public int allIndex2SubIndex(int index, out int itemIndex)
    {
        itemIndex = 0;
        if (!isCombineMode) return index;
        for (; IsItem(itemIndex); index -= playerDataArr[itemIndex++].eventArr.Length)
            if (index < playerDataArr[itemIndex].eventArr.Length) return index;
        itemIndex = 0;
        return 0;
    }

    bool IsItem(int index) => index >= 0 && index < playerDataArr.Length;

    /// <summary>Where a time of the whole lies; one past the lesson is its end.</summary>
    protected int PlaceOf(int ms, out int item) => allTime2SubTime(isCombineMode ? Math.Min(ms, (int)getDuration()) : ms, out item);

    /// <summary>The number in the whole lesson of an event of the item that plays.</summary>
    protected int NumberOf(int index) => isCombineMode ? subIndex2AllIndex(currentItemIndex, index) : index;

    /// <summary>False when the way leads over an item whose practice is still to be done.</summary>
    bool checkKnowlagePointPassStatus(int oldMs, int newMs)
    {
        if (oldMs >= newMs || !isCombineMode) return true;
        PlaceOf(oldMs, out int from);
        PlaceOf(newMs, out int to);
        if (!playerDataArr[from..to].Any(item => item.hasPractice && !item.isFinished && !item.isWaived)) return true;
        Tip("你还未完成中间内容的学习，暂时无法查看后面的内容！");
        return false;
    }

    // The end of an item

    protected void onItemLessonEnd(bool isFromPractice)
    {
        BITPlayerData item = curPlayerData;
        if (item.hasPractice && !isFromPractice && allPracticeResMap.TryGetValue(item.curPracticeMaterialId, out BITResource practice))
        {
            item.isWaived = false;
            transferPanel.showResouce(Instrument, practice, item.isFinished);
            return;
        }
        if (!item.isWaived && !practices.Any(p => IsLeftOut(p) && ItemOf(p) == currentItemIndex))
        {
            if (!item.isFinished && !IsLastItem) ReportItem(item.lessonId);
            item.isFinished = true;
        }
        else item.isWaived = true;
        updateCombineItemLessonForSlider();
        if (IsLastItem)
        {
            CLog.i(_tag, "LessonPlayEnd00~~~~~~");
            LessonPlayEnd();
        }
        else seekTo(subTime2AllTime(1, currentItemIndex + 1), false, true);
    }

    int ItemOf(PracticeMark practice)
    {
        allIndex2SubIndex(practice.EventIndex, out int item);
        return item;
    }

    void ReportItem(string itemId)
    {
        Dictionary<string, string> fields = new() { ["intercection_id"] = LessonData.Instance.lessonId };
        GameDataUnUploadManager.Post("students/complete_lesson/" + itemId, fields, (_, isSuccess, text) =>
        {
            if (this != null) onDataCallback(APIRequest.AnswerOf(isSuccess, text));
        }, EditionMethod, isAwaited: false);
    }

    void onDataCallback(JsonNode answer)
    {
        if (!APIRequest.IsAgreed(answer)) return;
        foreach (BITPlayerData item in playerDataArr) item.isFinished |= item.lessonId == answer.At("data").Text("lesson_id");
        updateCombineItemLessonForSlider();
    }

    // The practices between items, which the transfer panel leads through

    void WireTransferPanel()
    {
        transferPanel.setStaveObj(stavePratice);
        transferPanel.setBranchObj(branchTimelineLayer);
        transferPanel.setPracticeStaveCallback(showStavePractice);
        transferPanel.setPracticeBranchCallback(showBranchPractice);
        transferPanel.setUpdateRes(updateCurrentPracticeRes);
        transferPanel.NextOf = practice =>
            curPlayerData.practiceResMap.Values.SkipWhile(each => each.id != practice.id).ElementAtOrDefault(1);
        transferPanel.regsiterCallback(onPracticeBack, onPracticeFinish, onTransferLoaded);
    }

    void showBranchPractice(BITResource res)
    {
        branchTimelineLayer.ShowPractice(objectContentNode, ViewFor(res), res, OnItemPracticeBack, 1);
        TakeScreen(res.type, BITEventType.BITEventType_Play, LayerTypeOf(res.type));
        (stage, _currentPracticeIndex) = (new(LessonPart.Practice, true), -1);
        DropWaits(BeginShownPractice);
        After(1, BeginShownPractice);
    }

    void showStavePractice(BITResource res)
    {
        stavePratice.ShowAsBranchTimeline(objectContentNode, StaveOf(ViewFor(res)), res,
            OnItemPracticeBack, LessonData.Instance.getCurrentLessonId());
        CLog.i(_tag, "BITPlayer.隐藏.2..videoContent.Node");
        videoContentNode.Active = false;
        TakeScreen(res.type, BITEventType.BITEventType_Play, BranchKind.Stave);
        videoBuutonObj.Active = true;
        (stage, _currentPracticeIndex) = (new(LessonPart.Practice, true), -1);
        BranchPlay(false);
    }

    /// <summary>The item's video is over, so a practice that closes by itself has nothing to go back to.</summary>
    void OnItemPracticeBack(bool needPass, bool passed, bool timelineClick, int passStatus)
    {
        if (timelineClick || isOnDestroy) onBranchBackCallBack(needPass, passed, true, passStatus);
        else if (!passed) onPracticeBack();
        else
        {
            curPlayerData.isWaived |= passStatus == BITBranchTimelineLayer.NotOpened;
            GiveScreenBack();
            transferPanel.OnPracticeClosed();
        }
    }

    public void updateCurrentPracticeRes(int practiceMid, int index)
    {
        BITPlayerData item = index >= 0 ? playerDataArr.ElementAtOrDefault(index) : playerDataArr.FirstOrDefault(each => !each.isFinished);
        if (practiceMid >= 0 && item != null) item.curPracticeMaterialId = practiceMid;
    }

    void onPracticeFinish()
    {
        GiveScreenBack();
        Pause(false);
        onItemLessonEnd(true);
    }

    /// <summary>The item once more.</summary>
    void onPracticeBack()
    {
        CLog.i(_tag, "onPracticeBack____________________");
        GiveScreenBack();
        seekTo(subTime2AllTime(1, currentItemIndex), true, false);
    }

    protected void onTransferLoaded()
    {
        CLog.i(_tag, "onTransferLoaded____________________");
        if (!guide.IsShowing) PlayWhenReady();
    }

    // A dot at the end of each item

    protected void dealCombineItemLessonForSlider()
    {
        foreach (int index in Enumerable.Range(0, playerDataArr.Length))
        {
            int end = subTime2AllTime(playerDataArr[index].duration, index);
            SceneObject dot = AddMark("SublineDotNode", end);
            dot.Name = "p" + index;
            ClickListener.Get(dot).onClick = _ => onSliderEventItemClick(dot, end, -1);
            itemDots.Add(dot);
        }
        updateCombineItemLessonForSlider();
    }

    void updateCombineItemLessonForSlider()
    {
        foreach ((SceneObject dot, BITPlayerData item) in itemDots.Zip(playerDataArr))
        {
            dot.getChildByName("BigNode/eventText").setText(!item.hasPractice ? "N" : item.isFinished ? "P" : "L");
            _setDotColor(dot, item.isFinished ? greenColor : item.hasPractice ? redColor : blueColor);
        }
    }
}
