using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSGames;

// Events can't be undone. To move the lesson, all of them up to the new time are gone through in memory, and the views take what is left of them.
public abstract partial class LessonPlayer
{
    /// <summary>What the events up to some time leave of one kind of view.</summary>
    sealed class Remains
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

    static ResourceType[] FamilyOf(ResourceType type) => families.FirstOrDefault(family => family.Contains(type)) ?? [type];

    /// <summary>Puts the lesson at a time, paused.</summary>
    public void seekTo(int ms, bool needPlay)
    {
        _curPlayTime = ms;
        playTimeText.Value = TimeUtil.TimeUtil.millisSecToStr(ms);
        resetObjectsStatus(ms);
        _mediaPlayer.Pause();
        _mediaPlayer.SeekMs(ms);
        if (needPlay) Play(false);
    }

    /// <summary>Shows everything as it is at that time; what plays stands still there.</summary>
    protected void resetObjectsStatus(int playTime)
    {
        var all = new Dictionary<ResourceType, Remains>();
        BITEvent? practice = Gather(playTime, all);
        _resetNeedToPlayEvent.Clear();
        _resetNeedToPlaybackData.Clear();

        var shown = all.Where(pair => pair.Value.Shown != null).Select(pair => _bitResourceObjects[pair.Key]).ToHashSet();
        foreach (IBITResourceObject view in _bitResourceObjects.Values)
        {
            Finish(view);
            if (!shown.Contains(view)) view.Hidden();
        }
        foreach ((ResourceType type, Remains rest) in all) Restore(type, rest, playTime);

        if (practice is { } bitEvent && Find(bitEvent, out BITResource resource, out IBITResourceObject practiceView))
        {
            videoContentNode.Active = false;
            ShowPractice(bitEvent, resource, practiceView);
            branchTimelineLayer.setBranchRecognizeEnable(false);
            return;
        }
        if (branchTimelineLayer.Object.Active) branchTimelineLayer.Hidden();
        videoContentNode.Active = true;
        _branchTimeLinePlaying = false;
        gameCtrl.Hide();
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
            if (!Find(e, out BITResource resource, out _)) continue;
            if (!all.TryGetValue(resource.type, out Remains rest)) all[resource.type] = rest = new();
            switch (e.type)
            {
                case BITEventType_Show:
                    HideFamily(resource.type, all);
                    (rest.Shown, rest.Show) = (resource, e);
                    break;
                case BITEventType_Hidden:
                    (curBranchType, curBranchSubType) = (ResourceType_Null, BITEventType_Hidden);
                    HideFamily(resource.type, all);
                    rest.Recognize = null;
                    break;
                case BITEventType_Play: (rest.Play, rest.Pause) = (e, null); break;
                case BITEventType_Pause: (rest.Play, rest.Pause) = (null, e); break;
                case BITEventType_Scroll or BITEventType_Drag: rest.Move = e; break;
                case BITEventType_SetIndex: rest.SetIndex = e; break;
                case BITEventType_Recognize: rest.Recognize = e; break;
                case BITEventType_TunerData or BITEventType_ChordData or BITEventType_StaveData: rest.Playback = e; break;
                case BITEventType_BranchTimeline when e.Branch.subType is BITEventType_Show or BITEventType_Play:
                    practice = _checkEventHasBranchRecognize(i) ? e : null;
                    break;
                case BITEventType_BranchTimeline when e.Branch.subType == BITEventType_Recognize: practice = null; break;
            }
        }
        return practice;
    }

    static void HideFamily(ResourceType type, Dictionary<ResourceType, Remains> all)
    {
        foreach (ResourceType member in FamilyOf(type))
            if (all.TryGetValue(member, out Remains rest)) rest.Shown = null;
    }

    void Restore(ResourceType type, Remains rest, int playTime)
    {
        IBITResourceObject view = _bitResourceObjects[type];
        if (rest.Shown != null) view.ShowEvent(objectContentNode, rest.Shown, BITShowMode.BITShowMode_Master, rest.Show);
        if (rest.SetIndex is { } setIndex) view.DoEvent(setIndex, playTime);
        if (rest.Recognize is { } recognize) view.DoEvent(recognize, playTime);
        if (rest.Play is { } play)
        {
            view.BITPlay(play, playTime, false, 1);
            _resetNeedToPlayEvent[type] = play;
        }
        if (rest.Pause is { } pause) view.BITPause(pause, false);
        if (rest.Move is { } move) view.Move(move, playTime, false);
        if (rest.Playback is { } playback)
        {
            view.PlaybackData(playback, playTime, false);
            _resetNeedToPlaybackData[type] = playback;
        }
    }
}
