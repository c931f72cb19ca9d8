using com.quorble.BGT;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>A djembe score with its countdown, points and video: on a lesson's timeline, as a branch of one, or in a scene.</summary>
public sealed partial class DrumDjembePractice : DrumPractice, INotationView
{
    public const int COUNTDOWN_TIME = 4;

    public DrumDjembeLayer drumDjembeLayer;

    /// <summary>Called when a demonstration has ended.</summary>
    [NotCopied] public Action _playNextCallback;
    [NotCopied] public Action onGameOver, onGamePlayAgain;
    [NotCopied] public Action<float> onSetSliderCallBack;

    [TemplateField] SceneObject scoreNode, countdownContentNode;
    [TemplateField] Text scoreText, countdownText;

    StripCountdown countdown;
    OnBranchBackCallBack onBranchBackCallBack;

    protected override string _tag => nameof(DrumDjembePractice);
    protected override Text ScoreLabel => scoreText;
    protected override ref string LastVideoPath => ref ApplicationData.Instance.drumDjembePracticeVideoPath;
    protected override HandingIn HandingIn { get; } = new() { TakesCoupons = true, SendsStepUnasked = true, ForgetsFilm = true };

    /// <summary>Only setting it to false has an effect: it ends the countdown.</summary>
    [NotCopied]
    public bool IsCountingDown
    {
        get => countdown is { IsCounting: true };
        set
        {
            if (!value) CountdownStop();
        }
    }

    public static DrumDjembePractice Create() => Make<DrumDjembePractice>("Prefabs/Stave/DrumDjembePractice");

    protected override void OnCreated()
    {
        countdown = new StripCountdown(this, countdownContentNode, countdownText)
        {
            Counted = second => CLog.i(_tag, "DisplayGameStartCountDown countdownText.text=" + second),
        };
        lessonId = CSceneManager.GetStrParams("lessonId");
        ReadRecordingFlags();
        drumDjembeLayer.onGameScoreUpdate.Add(OnGameScoreChanged);
        drumDjembeLayer.onGameOver.Add(OnGameOverEvent);
        drumDjembeLayer.setIndexCallback = (_, index, beatIndex) => Item.setIndexCallback?.Invoke(this, index, beatIndex);
        drumDjembeLayer.scrollCallback = (_, x, y) => Item.scrollCallback?.Invoke(this, x, y);
        drumDjembeLayer.onScrolled = x => onSetSliderCallBack?.Invoke(x);
    }

    public void InitMusic(bool isMusic) => this.isMusic = isMusic;
    public void initAudioWarp() => drumDjembeLayer.initAudioProcess();
    public void _turnMetronomeOn(bool flag) => drumDjembeLayer._turnMetronomeOn(flag);
    public void setBGTSpeed(float speed) => drumDjembeLayer.setBGTSpeed(speed);
    public void setMidiSpeed(float speed) => drumDjembeLayer._setMidiSpeed(speed);
    public void setAudioSpeed(float speed) => drumDjembeLayer.setAudioSpeed(speed);
    public void setBackAudioEnable(bool enable) => drumDjembeLayer.setBackAudioEnable(enable);
    public void playBG() => drumDjembeLayer._playBG();
    public void stopBG() => drumDjembeLayer.StopBG();

    // Playing

    public override void BranchPlay()
    {
        IsBranchPlaying = true;
        Play();
        PlayOrPauseAction(true);
    }

    public override void Play()
    {
        if (Item.isGameOver) Reset();
        if (IsBranchPlaying) CountdonwStart(COUNTDOWN_TIME);
    }

    /// <summary>A second call takes the first one back.</summary>
    public void CountdonwStart(int countTime)
    {
        CLog.i(_tag, $"CountdonwStart countTime={countTime}  isCountingDown={IsCountingDown}  isActiveAndEnabled={IsRunning}");
        if (IsCountingDown) CountdownStop();
        else if (IsRunning) countdown.Start(countTime, StartWithVideo);
    }

    public void CountdownStop() => countdown.Stop();

    void StartWithVideo()
    {
        StartRun();
        if (!hasVideo) return;
        _videoPlayer.Play();
        if (drumDjembeLayer.hasBackAudioFile) _videoPlayer.setMuteAudio(true);
    }

    public override void BranchPause()
    {
        CountdownStop();
        PlayOrPauseAction(false);
        Pause();
        _videoPlayer.Pause();
        replay.Stop();
        IsBranchPlaying = false;
    }

    public void Pause() => drumDjembeLayer.Pause();

    public void Restart()
    {
        if (bInTransfer)
        {
            retryPractice?.Invoke();
            return;
        }
        onGamePlayAgain?.Invoke();
        Reset();
        Play();
    }

    public override void Reset()
    {
        Item.isGameOver = false;
        if (hasVideo) _videoPlayer.Seek(videoOffsetTime);
        drumDjembeLayer.Reset();
        scoreText.Value = "0";
    }

    protected override void PlayAnew()
    {
        onGamePlayAgain?.Invoke();
        CountdownStop();
        Reset();
        BranchPlay();
    }

    public void Back()
    {
        Pause();
        Object.Active = false;
        if (onBranchBackCallBack != null) onBranchBackCallBack(Held.lockMode > 0, Held.practicePassed, false, 0);
        else CSceneManager.BackScene();
    }

    // The end

    public void OnGameOverEvent(GameScore gameScore)
    {
        Item.isGameOver = true;
        _videoPlayer.Pause();
        onGameOver?.Invoke();
        Item.endCallback?.Invoke(this);
        if (isTeacherPlayMode)
        {
            Held.practicePassed = true;
            _playNextCallback?.Invoke();
        }
        // On the lesson's own timeline nobody has played either.
        if (drumDjembeLayer.isTeacherPlayMode || Evaluate(gameScore) is not { } record) return;
        (record.game_music_on, record.game_speed) = (drumDjembeLayer.enableBackAudioPlay, 1);
    }

    public override void OnGameResultPlayNextClick()
    {
        ClosePanel();
        ReleaseRecorders();
        if (bInTransfer && goNextPractice != null)
        {
            goNextPractice();
            return;
        }
        if (!Held.MayGoOn) UploadChain.Toast("你还没有过关！！");
        Back();
    }

    public override void OnGameResultCloseClick()
    {
        if (bInTransfer) goNextPractice?.Invoke();
    }
}
