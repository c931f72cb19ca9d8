namespace CSGames;

public abstract partial class LessonPlayer
{
    /// <summary>The whole lesson, in milliseconds.</summary>
    protected virtual float getDuration() => isCombineMode ? playerDataArr.Sum(item => item.duration) : _mediaPlayer.DurationMs;
    protected virtual float getCurrentPosition() => subTime2AllTime(0, currentItemIndex) + _mediaPlayer.CurrentTimeMs;

    /// <summary>What the clock beside the slider shows at a time of the lesson.</summary>
    protected virtual int ClockAt(int time) => time;

    protected void ShowDuration() => allTimeText.Value = "/" + TimeUtil.TimeUtil.millisSecToStr((int)getDuration());

    /// <summary>From where the slider stands. The lesson stays paused when it would leave out a practice.</summary>
    public virtual void Play(bool setControlAnimation)
    {
        Hide(helpButtonObj, reStartButtonObj, _speedSlider == null ? null : _speedSlider.Object);
        _curPlayTime = PlaceOf((int)MathF.Round(_videoSeekSlider.Value * getDuration()), out _);
        if (!_checkPractivePassStatus(true, currentItemIndex)) return;
        PlayNeedToPlayObjects(_curPlayTime);
        _mediaPlayer.Pause();
        SetRunning(true, setControlAnimation);
        _mediaPlayer.Play();
        CLog.i(_tag, "=========== BIT Play at CurrentTimeMs=" + _curPlayTime);
    }

    public virtual void Pause(bool setControlAnimation)
    {
        CLog.i(_tag, "=========== BIT Pause at CurrentTimeMs=" + _curPlayTime);
        bool isTunerShowing = curBranchType == ResourceType.ResourceType_Tuner && stage.Shown != LessonPart.Film
            || branchTimelineLayer.isTunerShowing;
        if (helpButtonObj != null) helpButtonObj.Active = showGetHelp && !isTunerShowing;
        OfferRestart(false);
        _mediaPlayer.Pause();
        PauseAllObjects();
        // A video that is still being opened does not know where it will stand.
        if (readyToPlay == null) _curPlayTime = (int)_mediaPlayer.CurrentTimeMs;
        if (stage is { IsInPractice: true, IsRunning: true }) BranchPause(true);
        else SetRunning(false, setControlAnimation);
    }

    protected void PauseAllObjects()
    {
        foreach (IBITResourceObject view in _bitResourceObjects.Values) view.BITPause(null, true);
    }

    /// <summary>An event is about one score, sound or film, and its view may show another by now.</summary>
    static bool IsPerformed(in BITEvent e, IBITResourceObject view) => view.GetBITResource()?.id == e.resourceId;

    /// <summary>What played when the lesson was paused goes on at the same moment.</summary>
    protected void PlayNeedToPlayObjects(int time)
    {
        foreach (BITEvent e in _resetNeedToPlaybackData.Values)
            if (Find(e, out _, out IBITResourceObject view) && IsPerformed(e, view)) view.PlaybackData(e, time, true);
        foreach (BITEvent e in _resetNeedToPlayEvent.Values)
            if (Find(e, out _, out IBITResourceObject view) && IsPerformed(e, view)) view.BITPlay(e, time, true, _bitPlaySpeed);
        // So does a score or a row of chords that the lesson was scrolling.
        foreach (BITEvent e in _bitEvents.Take(_curEventIndex))
            if (e.obj is BITEvent_Scroll { children: { } moves } && e.absoluteTime + moves.Sum(move => move.time) > time
                && Find(e, out _, out IBITResourceObject view) && IsPerformed(e, view)) view.Move(e, time, true);
    }

    /// <summary>A film or sound that was still loading at its Play event, as after a seek, joins the lesson where that is now.</summary>
    void CatchUp(IBITResourceObject view)
    {
        BITResource shown = view.GetBITResource();
        if (shown == null || !_resetNeedToPlayEvent.TryGetValue(shown.type, out BITEvent play) || play.resourceId != shown.id) return;
        bool isShownAnew = _bitEvents.Any(e => e.type == BITEventType.BITEventType_Show && e.resourceId == shown.id
            && e.absoluteTime > play.absoluteTime && e.absoluteTime <= _curPlayTime);
        if (!isShownAnew) view.BITPlay(play, _curPlayTime, stage.IsFilmRunning, _bitPlaySpeed);
    }

    /// <summary>Whatever stands still.</summary>
    public void doPlay()
    {
        if (stage.IsRunning) return;
        if (stage.IsInPractice) BranchPlay(true);
        else Play(true);
    }

    /// <summary>Whatever runs.</summary>
    public void doPause()
    {
        if (!stage.IsRunning) return;
        if (stage.IsInPractice) BranchPause(true);
        else Pause(true);
    }

    public void OnMediaPause() => Pause(true);
}
