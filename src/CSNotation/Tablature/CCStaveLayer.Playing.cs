using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

// Running, counting down, looping, and choosing a beat.
public sealed partial class CCStaveLayer
{
    public static int COUNTDOWN_TIME = 4;
    static readonly Color LoopColor = Color.Parse("#26D994").WithAlpha(0.2f);

    /// <summary>The user may push the score while it stands.</summary>
    public bool enableScroll;
    /// <summary>The child's wish; a game mode may switch the metronome itself otherwise.</summary>
    [NotCopied] public bool isMetronomeOn;
    [NotCopied] public readonly OnStaveGameOverEvent onStaveGameOverEvent = new();

    [NotCopied] readonly TabAudio audio;
    [NotCopied] readonly StripLoop loop = new();
    StripCountdown countdown;
    SceneObject cycleSelectedNode;
    /// <summary>The chosen measures are played once, as if they were the whole score.</summary>
    bool isExcerpt;
    onPlayCallBack playAfterCountdownCallback;

    public bool isCountingDown => countdown.IsCounting;
    public bool cyclePlayEnable => loop.IsOn;
    public int curBeatIndex => curBeatIndexArr[curTrackIndex];
    public int nextBeatIndex => nextBeatIndexArr[curTrackIndex];

    /// <summary>-1 keeps the place or the speed.</summary>
    public void Play(bool countdownFlag, float xPercent, float speed)
    {
        if (!IsLoaded) return;
        if (xPercent != -1) setPlayProgress(xPercent);
        if (speed != -1) setSpeed(speed);
        if (countdownFlag) CountdonwStart(COUNTDOWN_TIME);
        else StartRun();
    }

    public void Pause()
    {
        isWaiting = false;
        if (isCountingDown) CountdownStop();
        else StopRun();
        replay.Stop();
    }

    public override void StartRun()
    {
        if (!IsLoaded) return;
        CLog.i(tag, "_startGameat at " + getPlayProgress());
        isWaiting = false;
        if (enableAudioProcess)
        {
            TakeEar();
            // A tuner leaves the ear hearing the accompaniment as if the child played it.
            StripSound.TellEar(sound.IsBackingOn, sound.IsBackingOn);
            AudioProcess.enableCal(1);
        }
        if (sound.TakeBacking()) audio.reseuAudioTrackSlient(curGameMode == GameMode.GameMode_Listen);
        // A recording is silent at any other speed, and a listener must hear something.
        if (curGameMode == GameMode.GameMode_Listen) sound.TurnAllTracks(!sound.IsBackingOn || speedValue != 1);
        // Who practises gets clicks in its place; in the film of a lesson, which has no such callback, nothing may click.
        if (curGameMode == GameMode.GameMode_Practice && playAfterCountdownCallback != null)
            sound.TurnMetronome(isMetronomeOn || sound.IsBackingOn && speedValue != 1);
        base.StartRun();
        _setScrollEnable(false);
    }

    public override void StopRun()
    {
        if (isRun == 1) CLog.i(tag, "_stopGame  at " + getPlayProgress());
        base.StopRun();
        _setScrollEnable(enableScroll);
    }

    public void Reset()
    {
        if (!IsLoaded) return;
        Pause();
        beatResultDict.Clear();
        practiceWillStop = false;
        ear.BeginRun();
        if (loop.IsOn && !isExcerpt) _resetToCycleStartPosition();
        else
        {
            JumpTo(isExcerpt ? loop.Start(Main) : 0);
            clearBeatNodeStatus();
            score.Reset();
            onGameScoreChanged.Raise(score.Current);
        }
        PlayData.Instance.resetPlayInfo();
    }

    public void SetScrollEnable(bool enable)
    {
        enableScroll = enable;
        _setScrollEnable(enable);
    }

    public override void _turnMetronomeOn(bool isOn) => sound.TurnMetronome(isMetronomeOn = isOn);
    public void TurnOffAllTrack() => sound.TurnAllTracks(false);
    public void clearAllTracks() => audio.clearAllTracks();
    public void addAudioTrackName(string audioPath, TrackAudioType trackAudioType) => audio.addAudioTrackName(audioPath, trackAudioType);

    protected override void OnFrame()
    {
        if (isRun == 0)
        {
            replay.Step();
            return;
        }
        if (MoveOn() || isExcerpt && -ContentX >= loop.End(Main) - radius) End();
        else if (loop.IsOn) KeepInLoop();
        if (isRun == 0) return;
        sound.Step();
        _collision();
    }

    void End()
    {
        CLog.i(tag, "GameOver");
        Item.isGameOver = true;
        StopRun();
        if (inLiveFlag) Item.ReportLiveEnd();
        Item.endCallback?.Invoke(this);
        onStaveGameOverEvent.Raise(score.Current);
        BLEHelper.instance.TurnOffAllLight();
    }

    /// <summary>The scroll view reports each move of the content, whoever made it.</summary>
    public void OnScrollChange(Vector2 position)
    {
        if (!IsLoaded) return;
        float progress = getPlayProgress();
        scrollSlider.SetSilently(progress);
        FollowContent();
        _updateBallPosition();
        if (isRun == 1)
        {
            if (inLiveFlag) Item.scrollCallback?.Invoke(this, progress, position.y);
            return;
        }
        if (inLiveFlag) showBeatNodeStatus();
        if (!inBITTeacher || Item.FollowsStudent) return;
        Item.isGameOver = progress > NotationItem.Through;
        Item.scrollCallback?.Invoke(this, progress, position.y);
    }

    void _updateBallPosition() => ballNode.setPosition(cursorOffsetWidth, ballPath._calBallYTT(-ContentX, curBeatIndex - 1, out _));

    public void OnStartClick()
    {
        if (isRun == 1)
        {
            StopRun();
            Item.pauseCallback?.Invoke(this, getPlayProgress());
            return;
        }
        Item.playCallback?.Invoke(this, speedValue, 1, getPlayProgress(), COUNTDOWN_TIME);
        if (inLiveFlag) Item.onClearDataEventCallback?.Invoke(this);
        CountdonwStart(COUNTDOWN_TIME);
    }

    // The countdown

    /// <summary>A second call takes the first one back.</summary>
    public void CountdonwStart(int seconds)
    {
        if (isCountingDown) CountdownStop();
        else CountdontWithTime(seconds);
    }

    public void CountdontWithTime(float seconds)
    {
        CLog.i(tag, "CountdontWithTime:" + seconds);
        _setScrollEnable(false);
        countdown.Start(seconds, StartWithHost);
    }

    /// <summary>The host's film starts with the strip.</summary>
    void StartWithHost()
    {
        // An answer to the last note of a loop comes after its end.
        if (loop.IsOn && -ContentX <= loop.Start(Main) + 1) clearBeatNodeStatus();
        playAfterCountdownCallback?.Invoke(this, speedValue, -1, getPlayProgress(), 0);
        StartRun();
    }

    public void CountdownStop()
    {
        countdown.Stop();
        _setScrollEnable(enableScroll);
    }

    // The loop

    public void setCycleSelectFromTo(int fromMeasure, int toMeasure)
    {
        if (!IsLoaded) return;
        int last = getMeasureCount() - 1;
        int moved = loop.Set(Math.Clamp(fromMeasure, 0, last), Math.Clamp(toMeasure, 0, last));
        ShowLoop();
        if (moved >= 0) JumpTo(Main.measureWidthOffsetArr[moved]);
    }

    /// <summary>A run begins and ends with these measures. The count-in is measure 0.</summary>
    public void SetExcerpt(int fromMeasure, int toMeasure)
    {
        setCycleSelectFromTo(fromMeasure, toMeasure);
        isExcerpt = loop.IsOn;
        Reset();
    }

    public void clearCycleSelect()
    {
        isExcerpt = false;
        loop.Clear();
        ShowLoop();
    }

    void ShowLoop()
    {
        if (cycleSelectedNode != null) DestroyNow(cycleSelectedNode);
        if (!loop.IsOn) return;
        float start = loop.Start(Main), width = loop.End(Main) - start;
        cycleSelectedNode = NewBox(width, StringsHeight, LoopColor);
        cycleSelectedNode.Name = nameof(cycleSelectedNode);
        selectContentNode.addChild(cycleSelectedNode);
        cycleSelectedNode.setPosition(start + cursorOffsetWidth + width / 2, StringsHeight / 2);
    }

    void KeepInLoop()
    {
        if (-ContentX < loop.Start(Main) - 1)
        {
            // The sound must come along.
            StopRun();
            JumpTo(loop.Start(Main));
            StartRun();
        }
        if (-ContentX < loop.End(Main) - radius) return;
        StopRun();
        beatResultDict.Clear();
        _resetToCycleStartPosition();
        Play(true, -1, -1);
    }

    void _resetToCycleStartPosition()
    {
        JumpTo(loop.Start(Main));
        clearBeatNodeStatus();
        Item.scrollCallback?.Invoke(this, getPlayProgress(), 0);
    }

    // Choosing a beat

    protected override float MarkerHeight => StringsHeight;

    protected override void onScrollClick(SceneObject tapped, PointerEvent pointer)
    {
        if (!FingerAt(pointer, out Vector2 at) || at.x >= totalWidth || MathF.Abs(at.y) >= StringsHeight / 2) return;
        setSelectedBeatIndex(NearestBeat(0, at.x - radius));
    }

    /// <summary>-1 takes the marker away, and so does choosing its beat again.</summary>
    public void setSelectedBeatIndex(int beatIndex)
    {
        if (!IsLoaded || beatIndex < 0 || beatIndex >= beatCount)
        {
            marker.Remove();
            return;
        }
        selectedBeatIndex = beatIndex;
        CLog.i(tag, "selectedBeatIndex=" + beatIndex);
        bool isChosen = marker.Toggle(selectContentNode,
            Main.beatWidthOffsetArr[beatIndex] + cursorOffsetWidth + radius, StringsHeight / 2);
        Item.setIndexCallback?.Invoke(this, -1, isChosen ? beatIndex : -1);
        if (isChosen) FretLights.turnLightBeatIndex(Main, beatIndex);
        else BLEHelper.instance.TurnOffAllLight();
    }
}
