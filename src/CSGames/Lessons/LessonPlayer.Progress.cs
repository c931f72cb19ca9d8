using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSGames;

/// <summary>A practice of the lesson and its dot on the slider.</summary>
public sealed class PracticeMark
{
    public int EventIndex;
    /// <summary>From 1, among those that count for the progress.</summary>
    public int Ordinal;
    /// <summary>It must be passed before the lesson goes on.</summary>
    public bool IsGate;
    public bool IsPassed;
    public SceneObject Dot;
}

// The slider over the whole lesson, with a dot for each practice, and the offer to go on where the last visit ended.
public abstract partial class LessonPlayer
{
    const float ResumeSeconds = 5, ResumeWay = 345;
    protected static readonly Color redColor = Color.Parse("#F37759"), greenColor = Color.Parse("#2ECC71");

    SceneObject sliderEventNodeContent;
    protected readonly List<PracticeMark> practices = [];
    /// <summary>How many practices count for the progress.</summary>
    protected int practiceCount;
    /// <summary>The player itself moves the slider there; every other value comes from a finger.</summary>
    float _setVideoSeekSliderValue;
    protected string lastPlayedTimeKey = "";
    int lastPlayedTime;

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
            ResourceType_Quiz or ResourceType_ChordNew or ResourceType_DrumGamePractice or ResourceType_MusicalBasisGame => (true, true, true),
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
    protected void _dealEventsForSlider()
    {
        practices.Clear();
        practiceCount = 0;
        var kinds = new Dictionary<int, (bool Counts, bool HasColour, bool IsGate)>();
        for (int i = 0; i < _bitEvents.Length; i++)
        {
            if (_bitEvents[i].type != BITEventType_BranchTimeline
                || _checkBitEventIsBranchRecognize(_bitEvents[i])
                || ResourceOf(_bitEvents[i]) is not { } resource)
                continue;
            kinds[i] = KindOf(resource.type, _bitEvents[i].Branch);
            practices.Add(new() { EventIndex = i, IsGate = kinds[i].IsGate, Ordinal = kinds[i].Counts ? ++practiceCount : 0 });
        }

        int passed = ReadProgress(), coloured = 0, gates = 0;
        foreach (PracticeMark mark in practices)
        {
            SceneObject dot = mark.Dot = AddMark("SublineDotNode", _bitEvents[mark.EventIndex].absoluteTime);
            dot.Name = PracticeResults.Text(mark.EventIndex);
            dot.getChildByName("BigNode/eventText").setText(PracticeResults.Text(practices.IndexOf(mark) + 1));
            ClickListener.Get(dot).onClick = _ => onSliderEventItemClick(mark);
            mark.IsPassed = mark.IsGate && gates++ < passed;
            if (!kinds[mark.EventIndex].HasColour) continue;
            bool isGreen = LessonData.Instance.completed || coloured < passed;
            coloured++;
            // A game that was left unfinished shows it.
            if (ResourceOf(_bitEvents[mark.EventIndex]).type == ResourceType_MusicalBasisGame && !LessonData.Instance.completed)
                isGreen &= Preferences.GetInt(StatusKey(mark.Ordinal)) == 0;
            _setDotColor(dot, isGreen ? greenColor : redColor);
        }
        foreach (BITEvent e in _bitEvents)
            if (ResourceOf(e) != null && (e.type == BITEventType_Show || _checkBitEventIsBranchRecognize(e)))
                AddMark("DotNode", e.absoluteTime).Transform.SetFirst();
        _showAllBranchDot(false, true);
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
    void _showAllBranchDot(bool isShow, bool doAnimation)
    {
        foreach (PracticeMark mark in practices)
        {
            Transform number = mark.Dot.getChildByName("BigNode").Transform;
            Tween.Kill(number);
            if (doAnimation) Tween.Scale(number, isShow ? 1 : 0, 0.2f);
            else number.LocalScale = isShow ? Vector3.one : Vector3.zero;
        }
    }

    // Moving the lesson

    public void OnSliderValueChange(float value)
    {
        if (value == _setVideoSeekSliderValue) return;
        _curPlayTime = (int)MathF.Round(value * getDuration());
        _masterTimeLinePlaying = false;
        _mediaPlayer.Pause();
        if (!_checkPractivePassStatus(false, 0)) return;
        // The very end would be over at once.
        if (getDuration() - _curPlayTime < 300) _curPlayTime = Math.Max(0, _curPlayTime - 500);
        seekTo(_curPlayTime, false);
    }

    void OnSliderPointerDown()
    {
        CLog.i(_tag, "OnSliderPointerDown_______________________" + _inBranchTimeLine);
        if (_inBranchTimeLine) branchTimelineLayer.OnBackButtonClick(true, 0);
        Hide(expandButtonObj, videoBuutonObj);
        _inBranchTimeLine = false;
        Pause(true);
    }

    /// <summary>Goes right to the practice.</summary>
    void onSliderEventItemClick(PracticeMark mark)
    {
        UtilTools.PrintCoursePath("课程路径 -> bitplayer", $"{logCoursePath} > 互动点 > {mark.Dot.Name}");
        if (_inBranchTimeLine) branchTimelineLayer.OnBackButtonClick(true, 0);
        Pause(false);
        int time = _bitEvents[mark.EventIndex].absoluteTime;
        _curPlayTime = time;
        ShowPosition(time);
        if (!_checkPractivePassStatus(false, 0)) return;
        resetObjectsStatus(Math.Max(0, time - StepBack));
        _mediaPlayer.SeekMs(time);
        (_curEventIndex, _eventsEnd) = (mark.EventIndex, false);
        Play(false);
    }

    // Going on where the last visit ended

    protected void _dealLastTimeView()
    {
        if (LessonData.Instance.completed) return;
        lastPlayedTimeKey = $"lastPlayedTimeKey-{UserHelper.Instance.UID}-{LessonData.Instance.lessonId}";
        if (!Preferences.Has(lastPlayedTimeKey)) return;
        lastPlayedTime = Preferences.GetInt(lastPlayedTimeKey);
        if (lastPlayedTime <= 0) return;
        lastTimeView.Active = true;
        float place = lastTimeView.Rect.AnchoredPosition.x;
        lastTimeView.setPositionX(place - ResumeWay);
        Tween.MoveAnchoredX(lastTimeView.Rect, place, 0.6f).SetEase(Ease.Linear);
        CallLater(hiddenLastPlayTimeView, ResumeSeconds);
    }

    void hiddenLastPlayTimeView() => lastTimeView.Active = false;

    public void goLastPlayTime()
    {
        hiddenLastPlayTimeView();
        Pause(true);
        _videoSeekSlider.Value = lastPlayedTime / getDuration();
    }
}
