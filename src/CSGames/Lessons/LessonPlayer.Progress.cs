using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSGames;

// The slider over the whole lesson, with a dot for each practice, and the offer to go on where the last visit ended.
public abstract partial class LessonPlayer
{
    const float ResumeSeconds = 5, ResumeWay = 345;
    protected static readonly Color redColor = Color.Parse("#F37759"), greenColor = Color.Parse("#2ECC71");

    protected SceneObject sliderEventNodeContent;
    protected readonly List<PracticeMark> practices = [];
    /// <summary>How many practices count for the progress.</summary>
    protected int practiceCount;
    /// <summary>The player itself moves the slider there; every other value comes from a finger.</summary>
    protected float _setVideoSeekSliderValue;
    protected string lastPlayedTimeKey = "";
    /// <summary>
    /// Where the last visit ended. It is kept until this one gets further or the learner chooses another place: then it is 0.
    /// </summary>
    protected int lastPlayedTime;

    /// <summary>Moves the slider without moving the lesson.</summary>
    protected void ShowPosition(float ms)
    {
        float duration = getDuration();
        if (duration <= 0 || ms > duration) return;
        _setVideoSeekSliderValue = ms / duration;
        _videoSeekSlider.Value = _setVideoSeekSliderValue;
    }

    // Dots

    /// <summary>Which practices count, which hold the learner.</summary>
    static (bool Counts, bool HasColour, bool IsGate) KindOf(ResourceType type, in BITEvent_BranchTimeline branch)
    {
        bool isPlay = branch.subType == BITEventType_Play;
        return type switch
        {
            ResourceType_Quiz or ResourceType_ChordNew or ResourceType_DrumGamePractice
                or ResourceType_MusicalBasisGame => (true, true, true),
            ResourceType_Chord => (true, true, branch.HasRule),
            ResourceType_Tuner or ResourceType_KalimbaTuner => (true, true, branch.limitTime == 1),
            ResourceType_Stave or ResourceType_VideoStaveInternal or ResourceType_VideoStaveExternal
                or ResourceType_VideoStaveExternalGuitar or ResourceType_AIGamePractice
                or ResourceType_NumberedScoreVideo or ResourceType_DrumStavePractice or ResourceType_MusicalNotationVideo =>
                    (isPlay, isPlay, isPlay && branch.HasRule),
            ResourceType_StaveGame => (isPlay, false, false),
            _ => default,
        };
    }

    /// <summary>Once the length of the lesson is known.</summary>
    protected virtual void _dealEventsForSlider()
    {
        if (IsORGTeacher) OnSetContentVisible(true);
        BITEvent[] events = getAllEventArr();
        Dictionary<int, BITResource> resources = getAllResMap();
        int passed = CountPractices(events, resources);
        for (int i = 0; i < events.Length; i++)
        {
            if (!resources.TryGetValue(events[i].resourceId, out BITResource resource)) continue;
            int time = events[i].absoluteTime;
            if (practices.Find(p => p.EventIndex == i) is { } mark)
                AddDot(mark, resource, time, passed, KindOf(resource.type, events[i].Branch).HasColour);
            else if (_checkBitEventIsBranchRecognize(events[i])) AddMarker(time).setColor(Color.white);
            else if (events[i].type == BITEventType_Show)
            {
                AddMarker(time);
                addEventItemToScroll(resource, i, time, EventNodeScroll.Upcoming);
            }
        }
        DealEventItemCount();
        _showAllBranchDot(false, true);
    }

    /// <summary>Lists the practices and answers how many of those that count were passed before.</summary>
    int CountPractices(BITEvent[] events, Dictionary<int, BITResource> resources)
    {
        practices.Clear();
        practiceCount = 0;
        int inFinishedItems = 0;
        for (int i = 0; i < events.Length; i++)
        {
            if (events[i].type != BITEventType_BranchTimeline || _checkBitEventIsBranchRecognize(events[i])) continue;
            if (!resources.TryGetValue(events[i].resourceId, out BITResource resource)) continue;
            (bool counts, _, bool isGate) = KindOf(resource.type, events[i].Branch);
            practices.Add(new() { EventIndex = i, IsGate = isGate, Ordinal = counts ? ++practiceCount : 0 });
            if (isCombineMode && playerDataArr[ItemOf(practices[^1])].isFinished) inFinishedItems = practiceCount;
        }
        return Math.Max(ReadProgress(), inFinishedItems);
    }

    protected void AddDot(PracticeMark mark, BITResource resource, int time, int passed, bool hasColour)
    {
        SceneObject dot = mark.Dot = AddMark("SublineDotNode", time);
        dot.Name = PracticeResults.Text(mark.EventIndex);
        dot.getChildByName("BigNode/eventText").setText(PracticeResults.Text(practices.IndexOf(mark) + 1));
        ClickListener.Get(dot).onClick = _ => onSliderEventItemClick(dot, time, mark.EventIndex);
        mark.IsPassed = mark.Ordinal > 0 && mark.Ordinal <= passed;
        // A game that was left unfinished shows it.
        bool wasLost = resource.type == ResourceType_MusicalBasisGame && !LessonData.Instance.completed
            && Preferences.GetInt(StatusKey(mark.Ordinal)) != 0;
        bool isGreen = hasColour && mark.IsPassed && !wasLost;
        if (hasColour) _setDotColor(dot, isGreen ? greenColor : redColor);
        addEventItemToScroll(resource, mark.EventIndex, time, isGreen ? EventNodeScroll.Passed : EventNodeScroll.Upcoming);
    }

    SceneObject AddMarker(int time)
    {
        SceneObject marker = AddMark("DotNode", time);
        marker.Transform.SetFirst();
        return marker;
    }

    SceneObject AddMark(string template, int time)
    {
        SceneObject mark = Copy(sliderEventNodeContent.getChildByName(template), sliderEventNodeContent.Transform);
        mark.setPositionX(sliderEventNodeContent.Rect.Size.x * time / getDuration());
        mark.Active = true;
        return mark;
    }

    protected static void _setDotColor(SceneObject dot, Color color)
    {
        dot.getChildByName("BigNode/colorBgNode").setColor(color);
        dot.getChildByName("DotNode").setColor(color);
    }

    /// <summary>The numbers over the dots, which would be in the way while the lesson plays.</summary>
    protected void _showAllBranchDot(bool isShow, bool doAnimation)
    {
        foreach (SceneObject dot in practices.Select(mark => mark.Dot).Concat(itemDots))
        {
            Transform number = dot.getChildByName("BigNode").Transform;
            Tween.Kill(number);
            if (doAnimation) Tween.Scale(number, isShow ? 1 : 0, 0.2f);
            else number.LocalScale = isShow ? Vector3.one : Vector3.zero;
        }
    }

    // Moving the lesson

    public virtual void OnSliderValueChange(float value)
    {
        if (value == _setVideoSeekSliderValue) return;
        lastPlayedTime = 0;
        int time = (int)MathF.Round(value * getDuration());
        if (!MayMoveTo(time)) return;
        // The very end would be over at once.
        if (!isCombineMode && getDuration() - time < 300) time = Math.Max(0, time - 500);
        seekTo(time, false, false);
    }

    /// <summary>Asks both gates. One that refuses has put the slider where it belongs.</summary>
    bool MayMoveTo(int time)
    {
        int now = readyToPlay == null ? (int)getCurrentPosition() : subTime2AllTime(_curPlayTime, currentItemIndex);
        // A video that runs longer than its item was said to must not count as the next one.
        if (isCombineMode) now = Math.Min(now, subTime2AllTime(curPlayerData.duration, currentItemIndex));
        if (!checkKnowlagePointPassStatus(now, time))
        {
            ShowPosition(now);
            return false;
        }
        _curPlayTime = PlaceOf(time, out int item);
        SetRunning(false, true);
        _mediaPlayer.Pause();
        return _checkPractivePassStatus(false, item);
    }

    void OnSliderPointerDown()
    {
        CLog.i(_tag, $"OnSliderPointerDown_______________________{stage.IsInPractice}   {(int)_branchTimeLineType}");
        ClosePractice();
        Hide(expandButtonObj, videoBuutonObj);
        Pause(true);
    }

    /// <summary>Goes right to a practice, or with event -1 to the end of an item.</summary>
    protected virtual void onSliderEventItemClick(SceneObject dot, int time, int eventIndex)
    {
        UtilTools.PrintCoursePath("课程路径 -> bitplayer", $"{logCoursePath} > 互动点 > {dot.Name}");
        if (!MoveJustBefore(time)) return;
        if (!isCombineMode) (_curEventIndex, _eventsEnd) = (eventIndex, false);
        PlayWhenReady();
    }

    /// <summary>So that what happens at that time happens again. False when a gate refuses.</summary>
    bool MoveJustBefore(int time)
    {
        lastPlayedTime = 0;
        ClosePractice();
        Pause(true);
        if (!MayMoveTo(time)) return false;
        seekTo(Math.Max(0, time - StepBack), false, false);
        if (isCombineMode) return true;
        ShowPosition(time);
        _mediaPlayer.SeekMs(_curPlayTime = time);
        return true;
    }

    protected virtual void PlayWhenReady()
    {
        if (readyToPlay != null) readyToPlay += PlayInFront;
        else PlayInFront();
    }

    /// <summary>Behind another window the lesson waits for the child.</summary>
    void PlayInFront()
    {
        if (!CMonoMonitor.isBackRun) Play(false);
    }

    // Going on where the last visit ended

    protected void _dealLastTimeView()
    {
        if (LessonData.Instance.completed) return;
        lastPlayedTimeKey = LessonCatalog.PlaceKey(LessonData.Instance.lessonId);
        if (!Preferences.Has(lastPlayedTimeKey)) return;
        lastPlayedTime = Preferences.GetInt(lastPlayedTimeKey);
        if (CSceneManager.GetStrParams("resume") != "1") _showLastTimeView();
        else if (readyToPlay != null) readyToPlay += goLastPlayTime;
        else goLastPlayTime();
    }

    void KeepPlace()
    {
        // A finished lesson, or one that never came, has no place to go back to.
        if (!string.IsNullOrEmpty(lastPlayedTimeKey))
        {
            int now = subTime2AllTime(_curPlayTime, currentItemIndex);
            Preferences.Set(lastPlayedTimeKey, Math.Max(lastPlayedTime, Math.Max(now - 500, EarliestPlace(now))));
        }
        Preferences.Save();
    }

    /// <summary>A little earlier is better, but not before a practice that was passed: it would have to be played again.</summary>
    protected virtual int EarliestPlace(int now)
    {
        BITEvent[] events = getAllEventArr();
        return practices.Where(practice => practice.IsPassed).Select(practice => events[HoldOf(practice, events)].absoluteTime)
            .Where(time => time <= now).DefaultIfEmpty().Max();
    }

    void _showLastTimeView()
    {
        lastTimeView.Active = true;
        float place = lastTimeView.Rect.AnchoredPosition.x;
        lastTimeView.setPositionX(place - ResumeWay);
        Tween.MoveAnchoredX(lastTimeView.Rect, place, 0.6f).SetEase(Ease.Linear);
        After(ResumeSeconds, hiddenLastPlayTimeView);
    }

    void hiddenLastPlayTimeView() => lastTimeView.Active = false;

    public void goLastPlayTime()
    {
        hiddenLastPlayTimeView();
        Pause(true);
        int place = lastPlayedTime;
        _videoSeekSlider.Value = place / getDuration();
        lastPlayedTime = place;
        // What announces the lesson starts it when it goes.
        if (!transferPanel.Object.Active) PlayWhenReady();
    }
}
