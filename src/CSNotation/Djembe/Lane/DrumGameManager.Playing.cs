using com.quorble.BGT;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

// Countdown, run, pause, restart and seeking.
public sealed partial class DrumGameManager
{
    const int Stopped = 1, Playing = 2, CountFrom = 3;

    public Sprite spPlay, spPause;

    /// <summary>1 stopped or paused, 2 counting down or playing.</summary>
    [NotCopied] public int controllerValue = Stopped;
    /// <summary>1 during the countdown.</summary>
    [NotCopied] public int isTimer;
    /// <summary>The next beat to reach the cursor.</summary>
    [NotCopied] public int collisionIndex;
    /// <summary>The countdown is over; the host sets <see cref="isRun"/> when it is ready.</summary>
    [NotCopied] public onPlayCallBack playAfterCountdownCallback;
    [NotCopied] public Action<GameScore> onAIGameOverEvent;
    /// <summary>The lane's own button has started or paused it.</summary>
    [NotCopied] public Action<bool> PlayOrPauseAction;
    /// <summary>Whether that button may start it.</summary>
    [NotCopied] public Func<bool> MayBegin = () => true;

    [TemplateField] SceneObject controllerObj, restartObj, topContentObj, collisionPoint;
    [TemplateField] Image playControllImg;
    [TemplateField] Slider slider;
    [TemplateField] BITVideoPlayer _videoPlay;

    SceneObject showTime;
    bool _isRun;
    int curTime = CountFrom;
    /// <summary>Seconds towards the countdown's next digit.</summary>
    float currentTime;

    /// <summary>Seconds of the score under the cursor.</summary>
    public float curPlayTime => clock.Time;
    /// <summary>A run ends when the last beat has left the screen.</summary>
    float Length => cursorOffset + musicScoreRender.totalTime * speed;

    /// <summary>The lane scrolls, and its accompaniment plays.</summary>
    [NotCopied]
    public bool isRun
    {
        get => _isRun;
        set
        {
            CLog.E(_tag, $"设置状态.........._isRun={value}");
            bool starts = value && !_isRun;
            _isRun = value;
            slider.Interactable = !value;
            if (starts) _playBG();
            if (!value) sound.StopBacking();
        }
    }

    protected override void OnFrame()
    {
        if (!bInited) return;
        if (isRun) MoveOn();
        Timer();
    }

    void MoveOn()
    {
        clock.Advance(Time.Delta);
        if (displacement > Length)
        {
            isRun = false;
            ShowStopped(true);
            onAIGameOverEvent?.Invoke(score.Current);
            Restart();
            return;
        }
        slider.SetSilently(displacement / Length);
        PlaceLane();
        if (collisionIndex < Track.beatRenderLength && clock.Time >= Track.beatTimeOffsetArr[collisionIndex]) Reach(collisionIndex++);
        sound.Step();
    }

    void Reach(int beat)
    {
        CLog.i(_tag, beat + "开始碰撞");
        if (!IsStruck(beat)) return;
        _dispatchGameBeatRender(Track.beatRenderArr[beat]);
        Tween.Kill(effectObj);
        Tween.Fade(effectObj, 1, 0.1f).SetEase(Ease.OutBack).OnEnd(() => Tween.Fade(effectObj, 0, 0.2f));
    }

    // The countdown

    void ShowCountdown(bool isCounting)
    {
        (isTimer, curTime, currentTime) = (isCounting ? 1 : 0, CountFrom, 0);
        showTime.Active = isCounting;
        ShowDigit();
    }

    void ShowDigit() => showTime.getChildByName("ShowTime").Get<Text>().Value = PracticeResults.Text(curTime);

    void Timer()
    {
        if (isTimer != 1 || (currentTime += Time.Delta) < 1) return;
        (curTime, currentTime) = (curTime - 1, 0);
        ShowDigit();
        if (curTime > 0) return;
        ShowCountdown(false);
        CLog.E(_tag, "DrumGameManager.......开始播放");
        playAfterCountdownCallback?.Invoke(null, 1, 1, 1, 1);
    }

    // Start and stop

    /// <summary>In a lesson the player's own controls serve.</summary>
    void ShowStopped(bool isStopped)
    {
        controllerValue = isStopped ? Stopped : Playing;
        playControllImg.Sprite = isStopped ? spPlay : spPause;
        topContentObj.Active = controllerObj.Active = restartObj.Active = isStopped && isAlone;
    }

    public void Play()
    {
        if (!bInited || isRun) return;
        panelManager = this;
        score.Resume();
        // Other views of a lesson may have had the ear since.
        if (enableAudioProcess && !isTeacherPlayMode) DrumEar.Listen(audioCallBack);
        ShowCountdown(true);
        ShowStopped(false);
    }

    public void Pause()
    {
        if (isTimer > 0) ShowCountdown(false);
        if (isRun) isRun = false;
    }

    /// <summary>A lesson pauses its lane itself.</summary>
    void IInterruptible.Interrupt()
    {
        if (isAlone && controllerValue == Playing) PauseOrStart();
    }

    public void PauseOrStart()
    {
        if (!bInited) return;
        bool starts = controllerValue == Stopped;
        if (starts && !MayBegin()) return;
        if (starts) Play();
        else
        {
            if (_videoPlay != null) _videoPlay.Pause();
            Pause();
            ShowStopped(true);
        }
        PlayOrPauseAction?.Invoke(starts);
    }

    /// <summary>Back to the beginning, without points. A countdown goes on.</summary>
    public void Restart()
    {
        if (!bInited) return;
        if (isRun) isRun = false;
        clock.Time = 0;
        ResetIndex();
        ear.BeginRun(marksFirst: false);
        slider.SetSilently(0);
        ClearLane();
        PlaceLane();
        _resetGameScore();
    }

    /// <summary>The first beat comes next.</summary>
    public void ResetIndex() => collisionIndex = 0;

    // Seeking

    public void SliderController(float value)
    {
        if (!bInited || isRun) return;
        if (value <= 0)
        {
            Restart();
            return;
        }
        displacement = Length * value;
        PlaceLane();
        _updateCurBeatIndex();
    }

    /// <summary>The last beat that begins left of the collision point comes next.</summary>
    void _updateCurBeatIndex() => collisionIndex = RowSearch.IndexAt(beats.Offsets, displacement + collisionPoint.getPosition().x);

    /// <summary>Beats that were played or missed look new again, since they may come once more.</summary>
    public void SliderOnclick()
    {
        if (!bInited || isRun) return;
        for (int i = beats.First; i <= collisionIndex && i < Track.beatRenderLength; i++) RepaintBars(i);
        beats.Clear();
        PlaceLane();
    }
}
