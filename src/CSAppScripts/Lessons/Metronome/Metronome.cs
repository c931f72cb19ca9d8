using System.Collections;
using MusicEngine.Audio;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>Where a metronome stands: on a screen of its own with or without a way back, in the lesson editor, in a lesson.</summary>
public enum MetronomeMode { Default, Alone, BITEditor, BITPlayer }

/// <summary>The metronome: a screen of its own that remembers its settings, or a small view that a lesson starts and stops.</summary>
public sealed partial class Metronome : ResourceView, IBITResourcePlayObject, IInterruptible
{
    const string tag = "Metronome";
    const float LessonScale = 0.4f, LessonHeight = 230;
    const int MIN_TEMPO = 20, MAX_TEMPO = 360, MIN_NUM = 1, MAX_NUM = 16, MIN_DEN = 1, MAX_DEN = 32;

    public static readonly string[] nameArr =
    [
        "Africa", "Congas1", "Congas2", "drum", "Latino", "Samba", "dd", "ee", "ff", "gg", "hh", "ii", "jj", "kk", "aa",
        "bb", "cc"
    ];
    /// <summary>What each of them sounds like.</summary>
    static readonly string[] toneWords =
    [
        "手鼓", "康加鼓", "邦戈鼓", "架子鼓", "牛铃", "响棒", "电子音", "木鱼", "三角铁", "木琴", "马林巴", "拇指琴", "钟琴", "小军鼓", "天巴鼓",
        "铃鼓", "拨弦"
    ];

    readonly Click[][] audioListArr = [.. nameArr.Select(name => Enumerable.Range(1, 3).Select(n => ClickOf(name + n)).ToArray())];

    MetronomeMode currentMode = MetronomeMode.BITPlayer;
    int tempo = 90, numerator = 4, denominator = 4, tone = 5, blinking, syncopationMode;
    int[] tempoRuleArr = [3, 1, 1];
    bool isPlaying, isQuarterNoteMode, needOpenFlashLight;
    ClickGuard syncClicks;
    ClickTrack track;
    onPlayCallBack playCallback;
    onPauseCallBack pauseCallback;

    protected override ResourceType BarKind => ResourceType.ResourceType_Metronome;

    public static Metronome Create() => Make<Metronome>("Prefabs/Metronome/Metronome");

    static Click ClickOf(string name) =>
        MainAssetsManager.Load<AudioClip>("Audios/Metronome/" + name) is AudioClip clip && clip != null
            ? new(clip.Samples, clip.Channels, clip.SampleRate)
            : null;

    protected override void OnCreated() => Wire();

    protected override void OnDestroyed()
    {
        stopPlay();
        if (needOpenFlashLight) UtilTools.releaseAndroidCamera();
    }

    /// <summary>On a screen of its own, with the settings of the last time.</summary>
    public void Open(MetronomeMode mode, Transform parent)
    {
        tone = Stored("last_tone", 5, 0, nameArr.Length - 1);
        tempo = Stored("last_tempo", 90, MIN_TEMPO, MAX_TEMPO);
        numerator = Stored("last_numerator", 4, MIN_NUM, MAX_NUM);
        denominator = DenominatorOr4(Preferences.GetInt("last_denominator", 4));
        blinking = Stored("blinking_mode", 0, 0, 1);
        isQuarterNoteMode = Preferences.GetInt("base_quarternote") == 1;
        Transform.SetParent(parent, false);
        Begin(mode);
    }

    static int Stored(string key, int usual, int least, int most) => Math.Clamp(Preferences.GetInt(key, usual), least, most);
    static int DenominatorOr4(int value) => value <= MAX_DEN && UtilTools.checkDen(value) ? value : 4;

    void saveCfg()
    {
        Preferences.Set("last_tone", tone);
        Preferences.Set("last_tempo", tempo);
        Preferences.Set("last_numerator", numerator);
        Preferences.Set("last_denominator", denominator);
        Preferences.Set("blinking_mode", blinking);
        Preferences.Set("base_quarternote", isQuarterNoteMode ? 1 : 0);
    }

    void Begin(MetronomeMode mode)
    {
        currentMode = mode;
        initViews();
        setUpView(tempo, numerator, denominator);
        initSettingUI();
        ApplyMode();
        Object.Active = true;
    }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        if (bitResource?.data is MetronomeData data)
        {
            // A lesson that leaves something out means the usual.
            tempo = data.tempo == 0 ? 90 : Math.Clamp(data.tempo, MIN_TEMPO, MAX_TEMPO);
            numerator = data.numerator == 0 ? 4 : Math.Clamp(data.numerator, MIN_NUM, MAX_NUM);
            denominator = DenominatorOr4(data.denominator);
            tone = Math.Clamp(data.tone, 0, nameArr.Length - 1);
        }
        (blinking, isQuarterNoteMode) = (0, false);
        base.Show(parent, bitResource, mode);
        Begin(mode == BITShowMode.BITShowMode_Editor ? MetronomeMode.BITEditor : MetronomeMode.BITPlayer);
    }

    public override void Hidden()
    {
        stop();
        base.Hidden();
    }

    public override void BITPause(BITEvent? bitEvent, bool userPaused) => stop();

    public override void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed) { if (IsRunning && isPlay) play(); }

    public override void registerOpreateCallback(
        SceneObject oprateObj, ItemOperate itemOperate, onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    {
        base.registerOpreateCallback(oprateObj, itemOperate, callback, callback1);
        // The view is small in the editor, its buttons are not.
        if (itemOperate != null && oprateObj != null) oprateObj.setScale(2);
    }

    protected override void onPlayClick() => onPlay();

    /// <summary>By the editor's bar, which is told.</summary>
    public void onPlay()
    {
        switchPlayingStatus();
        if (curItemOperate != null) curItemOperate.setPlayStatus(isPlaying ? 1 : 0);
        if (isPlaying) playCallback?.Invoke(this, 1, 0, 0, 0);
        else pauseCallback?.Invoke(this, 0);
    }

    public void registerPlayCallback(onPlayCallBack callback) => playCallback = callback;
    public void registerPauseCallback(onPauseCallBack callback) => pauseCallback = callback;
    public void registerScrollCallback(onScrollCallBack callback) { }
    public void registerEndCallback(onEndCallBack callback) { }

    // Playing

    public void play() { if (!isPlaying) switchPlayingStatus(); }
    public void stop() { if (isPlaying) switchPlayingStatus(); }

    public void switchPlayingStatus()
    {
        isPlaying = !isPlaying;
        playImgObj.Active = settingplayImgObj.Active = !isPlaying;
        pauseImgObj.Active = settingpauseImgObj.Active = isPlaying;
        if (isPlaying) startPlay();
        else stopPlay();
    }

    /// <summary>The tempo counts beats, or quarter notes whatever a beat is.</summary>
    double BeatSeconds => 60.0 / tempo * (isQuarterNoteMode ? 4.0 / denominator : 1);

    ClickBar Bar => new(getSyncopationRule([.. tempoRuleArr], syncopationMode, out int size), size);

    void startPlay()
    {
        track = new ClickTrack(Bar, audioListArr[tone], BeatSeconds);
        AudioSystem.Mixer.Add(track);
    }

    void stopPlay()
    {
        track?.Stop();
        track = null;
    }

    void restartPlay()
    {
        if (!isPlaying) return;
        stopPlay();
        startPlay();
    }

    /// <summary>What was changed is heard from the next step on, other beats from the next bar on.</summary>
    void Retune()
    {
        if (track == null) return;
        track.BeatSeconds = BeatSeconds;
        track.Clicks = audioListArr[tone];
        track.Bar = Bar;
    }

    /// <summary>The marks follow the clicks that are heard, so they never drift apart.</summary>
    protected override void OnFrame()
    {
        while (track != null && track.TakeHeard(AudioSystem.OutputLatency, out ClickTrack.Step step))
        {
            (int beat, int part) = Math.DivRem(step.Index, step.Bar.StepsPerBeat);
            if (needOpenFlashLight) StartRoutine(flash((float)BeatSeconds / step.Bar.StepsPerBeat));
            if (part != 0) continue;
            for (int j = 0; j < step.Bar.Steps.Length / step.Bar.StepsPerBeat; j++)
                itemList[j].showHighLight(j == beat, (float)BeatSeconds, blinking);
            Sway(beat);
        }
    }

    static IEnumerator flash(float period)
    {
        UtilTools.startFlash();
        yield return Wait.Seconds(period / 2);
        UtilTools.stopFlash();
    }

    void Sway(int beat)
    {
        Tween.Kill(dancer);
        Tween.Rotate(dancer, new Vector3(0, 0, beat % 2 == 0 ? -9 : 9), MathF.Min(0.25f, (float)BeatSeconds * 0.8f)).SetEase(Ease.OutBack);
    }

    /// <summary>Silent while another window or screen is in front; then the bar begins anew.</summary>
    public void Follow(bool isInFront)
    {
        if (!isPlaying) return;
        stopPlay();
        if (isInFront) startPlay();
    }

    void IInterruptible.Cover(bool isCovered) => Follow(!isCovered);

    void IInterruptible.Interrupt() => stop();
}
