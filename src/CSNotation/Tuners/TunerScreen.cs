using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace com.quorble.Tuner;

/// <summary>
/// What the screens of the tuners share:
/// the microphone, the choice of a tuning, and ZAZE, who says in words what the tuner says by chimes.
/// </summary>
public abstract class TunerScreen : Component
{
    const float MoodTime = 1.8f;
    /// <summary>Decibels of a quiet room, and from there to a string close by.</summary>
    const float Quiet = -100, Loud = 35;

    [TemplateField] protected Dropdown dropdown;
    [TemplateField] Text words;
    [TemplateField] Image zaze, level;
    [TemplateField] Sprite waiting, glad, wondering;
    [TemplateField] VoiceMeter microphone;

    bool isSetUp;

    protected abstract TunerView Tuner { get; }
    protected abstract string PageName { get; }
    protected abstract string InstrumentName { get; }
    /// <summary>No screen below this one listens already.</summary>
    protected abstract bool IsAlone { get; }

    protected abstract void SetUp();
    protected abstract void Choose(int value);
    /// <summary>Null for what needs no words.</summary>
    protected abstract string Saying(string name);
    protected abstract void Leave();

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(false);
        Tuner.OnSaid = Say;
        dropdown.Changed.Add(onValueChanged);
    }

    protected override void OnEnabled()
    {
        GA.PageBegin(PageName);
        if (isSetUp) Listen();
    }

    protected override void OnDisabled() => GA.PageEnd(PageName);

    protected override void OnFirstFrame()
    {
        BLEHelper.instance.TurnAllLight(false);
        Tuner.setInTunerScene(true);
        SetUp();
        isSetUp = true;
        Listen();
    }

    /// <summary>Also after another screen, which may have been a tuner too.</summary>
    void Listen()
    {
        microphone.Listen();
        Tuner.startTune();
    }

    protected override void OnFrame() => level.FillAmount = Math.Clamp((microphone.Level - Quiet) / Loud, 0, 1);
    protected override void OnDestroyed() => Tuner.stopTune();

    protected override void OnAppPause(bool paused)
    {
        CLog.i(GetType().Name, "APP_________________________OnApplicationPause " + paused);
        if (!IsAlone || !PlatformUtil.isAndroid()) return;
        if (paused) AudioProcess.pause();
        else AudioProcess.start();
    }

    void onValueChanged(int value)
    {
        if (UserHelper.Instance.isLogin)
        {
            CLog.i(GetType().Name, "DropDown_________" + value);
            Choose(value);
            return;
        }
        dropdown.SetSilently(0);
        // In lessons the tuner lies above the notes, so the question has to as well.
        if (PanelManager.ShowPanel("LoginPanel", Transform.Parent) is { } panel) UtilTools.ShowOnAlertCanvas(panel, 2);
    }

    protected void Say(string name)
    {
        if (Saying(name) is not { } saying) return;
        words.Value = saying;
        bool isGlad = name is "confirm" or "correct" or "ok";
        zaze.Sprite = isGlad ? glad : name is "high" or "low" ? wondering : waiting;
        Tween.Kill(zaze.Transform);
        zaze.Transform.LocalScale = Vector3.one;
        if (isGlad) Tween.PunchScale(zaze.Transform, new Vector3(-0.06f, 0.14f), 0.5f, 8);
        Tween.Delay(MoodTime, () => zaze.Sprite = waiting, zaze.Transform);
    }

    public void onBackClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Close);
        BLEHelper.instance.TurnAllLight(false);
        Leave();
    }

    public void onTipsClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        NativeBridgeHelper.OpenURL(ApplicationData.tunerHelpUrl + InstrumentName);
    }
}
