using com.quorble.Audio;
using com.quorble.common;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// The microphone of games that are steered by the voice, and of tuners: how loud and
/// how high it is. Tells what to do when nothing can be heard.
/// </summary>
public sealed class VoiceMeter : Component
{
    /// <summary>The level of a microphone that is switched off.</summary>
    public const float Silence = -160;
    /// <summary>Seconds of perfect silence after which the microphone is missing, and after which a pitch has ended.</summary>
    const float Patience = 2.5f, PitchHolds = 0.2f;
    /// <summary>Seconds between two looks at the microphone of a screen without a meter.</summary>
    const float WatchTime = 10;
    /// <summary>For so long the ear still hears the end of a sound from the loudspeaker.</summary>
    const float EchoTime = 0.25f;
    /// <summary>Seconds in which the picture follows the level.</summary>
    const float FillTime = 0.1f;

    static VoiceMeter listening;
    static VoiceMeter() => FrameLoop.Beginning += () => (listening, hasHeardNothing, hasHeard) = (null, false, false);

    /// <summary>Since the run began there was a sound; else, when the game last stopped listening, it had waited for one in vain.</summary>
    static bool hasHeard, hasHeardNothing;
    /// <summary>
    /// For a child that has failed because the game or practice on show has heard nothing, or too little: what it thinks of the child is
    /// the microphone's fault. Else null.
    /// </summary>
    public static string Help => hasHeardNothing || AudioProcess.isDeaf() ? "我听不到声音……看看麦克风接好了吗？"
        : AudioProcess.isFaint() ? "声音太小，我听不清……离麦克风近一点吧！"
        : null;

    /// <summary>What was not heard before counts in no later game or practice.</summary>
    public static void BeginRun()
    {
        hasHeardNothing = hasHeard = false;
        AudioProcess.beginRun();
    }

    /// <summary>Every so often, while a sound is waited for, the screen says that the microphone is dead.</summary>
    public static void Watch(Component screen, Func<bool> isWaiting) =>
        // Some screens drop their own waits with each chord.
        screen.Transform.Every(WatchTime, () =>
        {
            if (isWaiting() && AudioProcess.isDeaf()) Tipsmanager.ShowTips(TipType.TipType_none, screen.Object, Help);
        });

    [TemplateField] SceneObject missing;
    public bool hearsPitch;

    /// <summary>Decibels; talking lies above -100.</summary>
    [NotCopied] public float Level { get; private set; } = Silence;
    /// <summary>Hertz, 0 for none.</summary>
    [NotCopied] public float Pitch { get; private set; }
    /// <summary>Told every level as it comes.</summary>
    [NotCopied] public Action<float> LevelHeard;
    /// <summary>Told every pitch as it comes.</summary>
    [NotCopied] public Action<float> PitchHeard;
    /// <summary>Told every sample with its amplitude, also those without a pitch.</summary>
    [NotCopied] public Action<float, float> SampleHeard;
    /// <summary>For a game that has a source of its own.</summary>
    [NotCopied] public Func<bool> IsOtherSoundOn;

    /// <summary>The game speaks or plays an example, or a panel's fanfare rings on: a pitch may be its own and not the child's.</summary>
    public bool HearsGame => IsSounding || Time.Now < echoUntil;
    bool IsSounding => AudioManager.Instance.isPlaying || ScriptApi.Sounds.isPlaying() || IsOtherSoundOn?.Invoke() == true;

    float silentFor, sincePitch;
    double echoUntil;
    Image picture;
    /// <summary>It listens again when the screen that covers it has gone.</summary>
    bool isInterrupted;

    public void Listen()
    {
        if (listening == this)
        {
            // A tuner that was still sliding out of the lesson has switched the pitches off since.
            if (hearsPitch) AudioProcess.enableTuneCal(1);
            return;
        }
        listening = this;
        hasHeardNothing = false;
        Forget();
        SharedEngine.OpenEar(this, APMode.APMode_Tune | APMode.APMode_RecordVolume);
        AudioProcess.audioInit();
        AudioProcess.start();
        AudioProcess.setRecordVolumeCallback(recordVolumeCallback);
        AudioProcess.startRecordVolume();
        if (hearsPitch)
        {
            AudioProcess.audioCallBackWith((TuneCallBackDelegate)tuneCallBack, APCallbackType.APCallbackType_Tune);
            AudioProcess.startTune();
            AudioProcess.enableTuneCal(1);
        }
        AudioProcess.enableCal(1);
    }

    public void Stop()
    {
        isInterrupted = false;
        if (listening != this) return;
        hasHeardNothing = missing.Active && !hasHeard;
        listening = null;
        Forget();
        AudioProcess.enableRecordVolumeCal(0);
        if (hearsPitch) AudioProcess.enableTuneCal(0);
    }

    /// <summary>The microphone's picture fills with the level, a little in each frame.</summary>
    public void ShowLevel()
    {
        if (picture == null) picture = Object.getChildByName("Image").Get<Image>();
        float loudness = Math.Clamp(1 - (-90 - Level) / 50, 0, 1);
        picture.FillAmount += (loudness - picture.FillAmount) * MathF.Min(1, Time.Delta / FillTime);
    }

    void Forget()
    {
        (Level, Pitch, silentFor) = (Silence, 0, 0);
        missing.Active = false;
    }

    /// <summary>Takes a level for the game that listens, from the engine or from a host that hears for itself.</summary>
    public static void recordVolumeCallback(float level)
    {
        if (listening == null) return;
        listening.Level = PlatformUtil.isAndroid() ? level + ApplicationData.Instance.androidVolumeOffset : level;
        hasHeard |= listening.Level > Silence;
        listening.LevelHeard?.Invoke(listening.Level);
    }

    /// <summary>The same for a pitch.</summary>
    public static void tuneCallBack(float hertz, float amplitude)
    {
        if (listening != null) listening.SampleHeard?.Invoke(hertz, amplitude);
        if (listening == null || hertz <= 0) return;
        (listening.Pitch, listening.sincePitch) = (hertz, 0);
        listening.PitchHeard?.Invoke(hertz);
    }

    protected override void OnFrame()
    {
        // Also what has ended just before the listening begins is still heard.
        if (IsSounding) echoUntil = Time.Now + EchoTime;
        if (listening != this) return;
        if ((sincePitch += Time.Delta) > PitchHolds) Pitch = 0;
        // A room is never as silent as a missing microphone.
        silentFor = Level <= Silence ? silentFor + Time.Delta : 0;
        missing.Active = silentFor > Patience;
    }

    /// <summary>After a round nobody but this begins to listen again, and the next question needs it.</summary>
    protected override void OnEnabled()
    {
        if (isInterrupted) Listen();
    }

    protected override void OnDisabled()
    {
        bool wasListening = listening == this;
        Stop();
        isInterrupted = wasListening;
    }

    protected override void OnLeft() => isInterrupted = false;
    protected override void OnDestroyed()
    {
        hasHeardNothing = false;
        SharedEngine.Ear.Release(this);
    }
}
