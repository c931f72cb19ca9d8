using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSGames;

// Events can't be undone. To move the lesson, all of them up to the new time are gone through in memory,
// and the views take what is left of them.
public abstract partial class LessonPlayer
{
    /// <summary>What the events up to some time leave of one kind of view.</summary>
    protected sealed class Remains
    {
        /// <summary>Null when nothing of it is to be seen.</summary>
        public BITResource Shown;
        public BITEvent Show;
        public BITEvent? Play, Pause, Move, SetIndex, Recognize, Playback;
    }

    /// <summary>Kinds that may share one view: of each row, only one is shown.</summary>
    static readonly ResourceType[][] families =
    [
        [ResourceType_Stave, ResourceType_VideoStaveInternal, ResourceType_VideoStaveExternal, ResourceType_VideoStaveExternalGuitar],
        [ResourceType_NumberedScore, ResourceType_NumberedScoreVideo],
        [ResourceType_DrumStave, ResourceType_DrumStavePractice],
        [ResourceType_MusicalNotation, ResourceType_MusicalNotationVideo],
    ];

    /// <summary>A score practice has the view of the lesson's score, which must not play on in it when the video does.</summary>
    void ForgetPlaying(ResourceType practised)
    {
        foreach (ResourceType type in families.FirstOrDefault(family => family.Contains(practised)) ?? [])
        {
            _resetNeedToPlayEvent.Remove(type);
            _resetNeedToPlaybackData.Remove(type);
        }
    }

    static ResourceType[] FamilyOf(ResourceType type) => families.FirstOrDefault(family => family.Contains(type)) ?? [type];

    /// <summary>Puts the lesson at a time of the whole.</summary>
    /// <param name="showTransferLoading">Another item is announced by the transfer panel, which then starts it.</param>
    public void seekTo(int ms, bool needPlay, bool showTransferLoading)
    {
        int subMs = _curPlayTime = PlaceOf(ms, out int item);
        playTimeText.Value = TimeUtil.TimeUtil.millisSecToStr(ms);
        ShowPosition(ms);
        if (item != currentItemIndex) ChangeItem(item, needPlay, showTransferLoading);
        resetObjectsStatus(subMs);
        void Arrive()
        {
            _mediaPlayer.Pause();
            _mediaPlayer.SeekMs(subMs);
            if (needPlay || stage.IsFilmRunning) Play(false);
        }
        if (readyToPlay != null) readyToPlay += Arrive;
        else Arrive();
    }

    void ChangeItem(int index, bool needPlay, bool showTransferLoading)
    {
        SetRunning(false, false);
        switchToItem(index);
        (string tips, string name) = (curPlayerData.lessonTips, curPlayerData.lessonName);
        if (showTransferLoading) transferPanel.showLoadingOnly(Instrument, tips != "" ? tips : "正在加载" + name, 3, onTransferLoaded);
        else Tip(needPlay || name == "" ? "正在加载" : "正在加载:" + name);
        readyToPlay = Tipsmanager.HideTips;
        OpenItemVideo();
    }

    /// <summary>Shows everything as it is at that time of the item; what plays stands still there.</summary>
    protected virtual void resetObjectsStatus(int playTime)
    {
        var all = new Dictionary<ResourceType, Remains>();
        BITEvent? practice = Gather(playTime, all);
        // First of all, since a practice takes its view along, and the lesson may show that again by itself.
        HidePractices();
        ShowRemains(all, playTime);
        if (practice is { } bitEvent && ResourceOf(bitEvent) is { } resource) ReopenPractice(bitEvent, resource);
    }

    protected void ShowRemains(Dictionary<ResourceType, Remains> all, int playTime)
    {
        _resetNeedToPlayEvent.Clear();
        _resetNeedToPlaybackData.Clear();
        var shown = all.Where(pair => pair.Value.Shown != null).Select(pair => _bitResourceObjects[pair.Key]).ToHashSet();
        foreach ((ResourceType type, IBITResourceObject view) in _bitResourceObjects)
        {
            Finish(view);
            // Also what stays: shown anew, it begins as it did when the lesson first came there.
            if (!shown.Contains(view)) resetVideoDisplayUI(false, type, view);
            view.Hidden();
        }
        foreach ((ResourceType type, Remains rest) in all) Restore(type, rest, playTime);
    }

    /// <summary>A practice takes along the view in which the lesson still shows a score.</summary>
    void ShowAgain(ResourceType practised)
    {
        var all = new Dictionary<ResourceType, Remains>();
        foreach (BITEvent e in _bitEvents.Take(_currentPracticeIndex))
            if (e.type != BITEventType_BranchTimeline) Remember(e, all);
        foreach (ResourceType type in FamilyOf(practised))
        {
            if (!all.TryGetValue(type, out Remains rest) || rest.Shown == null || _bitResourceObjects[type].isShowing()) continue;
            Restore(type, rest, _curPlayTime);
        }
    }

    /// <summary>It stands still while the video introduces it.</summary>
    void ReopenPractice(BITEvent bitEvent, BITResource resource)
    {
        CLog.i(_tag, "BITPlayer.隐藏.3..videoContent.Node");
        ShowPractice(bitEvent, resource, _bitResourceObjects.GetValueOrDefault(resource.type));
        _currentPracticeIndex = _curEventIndex - 1;
        stage = stage with { Shown = LessonPart.Introduction };
        if (_branchTimeLineType != BranchKind.Stave) branchTimelineLayer.setBranchRecognizeEnable(false);
    }

    protected void HidePractices()
    {
        if (stavePratice.Object.Active) stavePratice.Hidden();
        branchTimelineLayer.Hidden();
        videoContentNode.Active = true;
        LeavePractice();
    }

    /// <summary>Answers the practice that stands on the screen while the video introduces it, if there is one at that time.</summary>
    BITEvent? Gather(int playTime, Dictionary<ResourceType, Remains> all)
    {
        BITEvent? practice = null;
        for (int i = 0; i < _bitEvents.Length; i++)
        {
            BITEvent e = _bitEvents[i];
            (_curEventIndex, _eventsEnd) = (i, false);
            if (playTime < e.absoluteTime) return practice;
            _eventsEnd = i == _bitEvents.Length - 1;
            CheckEventScrollItemNeedPaurse(e, i, false);
            if (e.type != BITEventType_BranchTimeline) Remember(e, all);
            else if (e.Branch.subType is BITEventType_Show or BITEventType_Play) practice = IsIntroduced(_bitEvents, i) ? e : null;
            else if (e.Branch.subType == BITEventType_Recognize) practice = null;
        }
        return practice;
    }

    protected void Remember(in BITEvent e, Dictionary<ResourceType, Remains> all)
    {
        if (!Find(e, out BITResource resource, out _)) return;
        if (!all.TryGetValue(resource.type, out Remains rest)) all[resource.type] = rest = new();
        switch (e.type)
        {
            case BITEventType_Show:
                HideFamily(resource.type, all);
                (rest.Shown, rest.Show) = (StaysOnShow(resource.type) ? resource : null, e);
                break;
            case BITEventType_Hidden:
                (curBranchType, curBranchSubType) = (ResourceType_Null, BITEventType_Hidden);
                HideFamily(resource.type, all);
                (rest.Recognize, rest.Play) = (null, null);
                // Shown again, a score begins anew; a row of chords stays where it was scrolled to.
                if (resource.type is not (ResourceType_Chord or ResourceType_ChordNew)) (rest.Pause, rest.Move) = (null, null);
                break;
            case BITEventType_Play: (rest.Play, rest.Pause, rest.Move) = (e, null, null); break;
            case BITEventType_Pause: (rest.Play, rest.Pause) = (null, e); break;
            case BITEventType_Scroll or BITEventType_Drag: rest.Move = e; break;
            case BITEventType_SetIndex: rest.SetIndex = e; break;
            case BITEventType_Recognize: rest.Recognize = e; break;
            case BITEventType_TunerData or BITEventType_ChordData or BITEventType_StaveData: rest.Playback = e; break;
        }
    }

    static void HideFamily(ResourceType type, Dictionary<ResourceType, Remains> all)
    {
        foreach (ResourceType member in FamilyOf(type))
            if (all.TryGetValue(member, out Remains rest)) rest.Shown = null;
    }

    void Restore(ResourceType type, Remains rest, int playTime)
    {
        IBITResourceObject view = _bitResourceObjects[type];
        if (rest.Shown != null)
        {
            view.ShowEvent(objectContentNode, rest.Shown, BITShowMode.BITShowMode_Master, rest.Show);
            SetCurrentEventItemByResId(rest.Shown.id, EventNodeScroll.Current, false);
            resetVideoDisplayUI(true, type, view);
        }
        if (rest.SetIndex is { } setIndex && IsPerformed(setIndex, view)) view.DoEvent(setIndex, playTime);
        if (rest.Recognize is { } recognize) view.DoEvent(recognize, playTime);
        if (rest.Play is { } play && IsPerformed(play, view))
        {
            view.BITPlay(play, playTime, false, 1);
            _resetNeedToPlayEvent[type] = play;
        }
        if (rest.Pause is { } pause && IsPerformed(pause, view)) view.BITPause(pause, false);
        if (rest.Move is { } move && IsPerformed(move, view)) view.Move(move, playTime, false);
        if (rest.Playback is { } playback && IsPerformed(playback, view))
        {
            view.PlaybackData(playback, playTime, false);
            _resetNeedToPlaybackData[type] = playback;
        }
    }
}
