namespace CSGames;

public abstract partial class LessonPlayer
{
    /// <summary>The whole lesson, in milliseconds.</summary>
    protected virtual float getDuration() => _mediaPlayer.DurationMs;
    protected virtual float getCurrentPosition() => _mediaPlayer.CurrentTimeMs;

    /// <summary>From where the slider stands. The lesson stays paused when it would leave out a practice.</summary>
    public void Play(bool setControlAnimation)
    {
        Hide(helpButtonObj, reStartButtonObj, _speedSlider == null ? null : _speedSlider.Object);
        _curPlayTime = (int)MathF.Round(_videoSeekSlider.Value * getDuration());
        if (!_checkPractivePassStatus(true, 0))
        {
            // Where the practice can be reached again.
            ShowPosition(_curPlayTime);
            _mediaPlayer.SeekMs(_curPlayTime);
            return;
        }
        PlayNeedToPlayObjects(_curPlayTime);
        _mediaPlayer.Pause();
        _masterTimeLinePlaying = true;
        _mediaPlayer.Play();
        CLog.i(_tag, "=========== BIT Play at CurrentTimeMs=" + _curPlayTime);
        setPlayControlStatus(true, setControlAnimation);
    }

    public void Pause(bool setControlAnimation)
    {
        CLog.i(_tag, "=========== BIT Pause at CurrentTimeMs=" + _curPlayTime);
        bool isTunerShowing = curBranchType == ResourceType.ResourceType_Tuner && _inShowBranchTimeLine;
        if (helpButtonObj != null) helpButtonObj.Active = showGetHelp && !isTunerShowing;
        Hide(reStartButtonObj);
        _masterTimeLinePlaying = false;
        _mediaPlayer.Pause();
        PauseAllObjects();
        _curPlayTime = (int)_mediaPlayer.CurrentTimeMs;
        setPlayControlStatus(false, setControlAnimation);
        if (_inBranchTimeLine && _branchTimeLinePlaying) BranchPause(true);
    }

    void PauseAllObjects()
    {
        foreach (IBITResourceObject view in _bitResourceObjects.Values) view.BITPause(null, true);
    }

    /// <summary>What played when the lesson was paused goes on at the same moment.</summary>
    void PlayNeedToPlayObjects(int time)
    {
        foreach (BITEvent e in _resetNeedToPlaybackData.Values)
            if (Find(e, out _, out IBITResourceObject view)) view.PlaybackData(e, time, true);
        foreach (BITEvent e in _resetNeedToPlayEvent.Values)
            if (Find(e, out _, out IBITResourceObject view)) view.BITPlay(e, time, true, _bitPlaySpeed);
    }

    /// <summary>Whatever runs.</summary>
    public void doPause()
    {
        if (_inBranchTimeLine)
        {
            if (_branchTimeLinePlaying) BranchPause(true);
        }
        else if (_masterTimeLinePlaying) Pause(true);
    }

    public void OnMediaPause() => Pause(true);
}
