/*
 * Runs the sound calibration panel. OnFirstFrame takes over from an earlier panel, prepares the
 * device test and starts listening to volume and headset; OnClick starts the measurement if the
 * volume is high enough. Then either audioDelayCallBack delivers a delay, which is stored and
 * closes the panel after a second, or Waves gives up and lets the user try again. The static
 * instance names the panel that owns the test and the host callbacks, and LetGo gives them back
 * once, whichever way the panel goes.
 */
using System.Collections;
using com.quorble.Audio;
using CSUtils;
using MusicEngine.Analysis;
using MusicEngine.Audio;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Measures how late the microphone hears what the loudspeaker plays, and stores it.</summary>
public sealed class AudioDelayTest : Component
{
    const string tag = "AudioDelayTest.声音校准", PanelName = "TestAudioDelayPanel", SoundFile = "/audio3.mp3";
    const string delay_text_normal = "为了提高您的使用体验，使用该功能前需要进行声音校准";
    const string delay_text_headset = "请先取下耳机以便校准声音,您可以在校准完成后重新连接耳机。";
    const string delay_text_volume = "音量太小，请先把媒体音量调大一些";
    const string delay_text_ing = "正在校准,请稍等片刻...";
    const string delay_text_finish = "声音已校准";
    const string delay_text_noMicrophone = "没有找到麦克风，请插好以后再校准";
    const string delay_text_deaf = "麦克风一点声音也没有，请看看是不是关着";
    const string delay_text_notHeard = "麦克风没有听清楚，请把音量调大一些，再试一次";
    const float LeastVolume = 0.7f, LongestDelay = 2, SlowTabletDelay = 0.3f;
    /// <summary>Seconds; by then the sound was played for the last time.</summary>
    const float LongestTest = 40;
    const int MostRetries = 2;

    enum Mode { Ready, TooQuiet, Measuring }

    /// <summary>Seconds; the latest of this run.</summary>
    public static float audioDelayTime;
    /// <summary>
    /// Counts results above LongestDelay since the last Beginning; a good result does not reset it.
    /// </summary>
    public static int testFailCount;
    static AudioDelayTest instance;

    [TemplateField] Text contentText;
    [TemplateField] SceneObject correctObj, buttonObj, iconObj, leftImgObj, leftImg1Obj, rightImgObj, rightImg1Obj;

    CanvasGroup _corCanvasGroup;
    int _maxVolume;
    Mode mode;
    bool hasResult, hasTest;

    static AudioDelayTest() => FrameLoop.Beginning += () => (audioDelayTime, testFailCount, instance) = (0, 0, null);

    protected override void OnFirstFrame()
    {
        // Done before registering below, since LetGo clears the same receivers and callbacks.
        if (instance != null) instance.LetGo();
        instance = this;
        CLog.E(tag, "Start()..界面打开........");
        AIAudioPlayer.Stop();
        AIAudioPlayer.Free();
        if (PlatformUtil.isAndroid()) MakeTest();

        _corCanvasGroup = correctObj.Get<CanvasGroup>();
        _corCanvasGroup.Alpha = 0;
        correctObj.Active = iconObj.Active = true;
        ShowWaves(true, true);

        NativeBridgeHelper.registerVolumeChangeReceiver();
        NativeBridgeHelper.registerHeadsetStatusReceiver();
        ReadVolume();
        AndroidCallbackHelper.instance.onVolumeChange = VolumeChanged;
        AndroidCallbackHelper.instance.onHeadStatusCallback = HeadsetChanged;
        // The host reports changes only.
        if (NativeBridgeHelper.getHeadsetStatus()) HeadsetChanged(1);
    }

    void MakeTest()
    {
        string path = Platform.DataFolder + SoundFile;
        if (!File.Exists(path)) CopySound(path);
        AudioProcess.createDeviceAudioDelayTest(path);
        AudioProcess.audioCallBackWith((AudioDelayCallbackDelegate)audioDelayCallBack, APCallbackType.APCallbackType_AudioDelay);
        hasTest = true;
    }

    static void CopySound(string path)
    {
        try
        {
            File.Copy(Platform.PackagedFolder + SoundFile, path);
            CLog.i(tag, "move bgt to " + path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { CLog.E(tag, "www.error:" + e.Message); }
    }

    void Say(string text, bool mayStart)
    {
        contentText.Value = text;
        buttonObj.Active = mayStart;
    }

    void SayMode() => Say(mode == Mode.Ready ? delay_text_normal : delay_text_volume, mode == Mode.Ready);

    void ReadVolume()
    {
        // The maximum has to be read first, because VolumeChanged compares against it.
        _maxVolume = NativeBridgeHelper.getMaxVolume();
        VolumeChanged(NativeBridgeHelper.getCurrentVolume());
    }

    void VolumeChanged(int volume)
    {
        // The mode stays Measuring after a result too, so a late volume or headset change can't
        // replace the closing text.
        if (mode == Mode.Measuring) return;
        // With a maximum of 15 the limit is 10.5, so 10 is too quiet and 11 will do.
        mode = volume < LeastVolume * _maxVolume ? Mode.TooQuiet : Mode.Ready;
        SayMode();
    }

    void HeadsetChanged(int status)
    {
        if (mode == Mode.Measuring) return;
        // A headset changes the text and the button but not the mode, so taking it off brings back
        // what the volume allows. Other numbers do nothing.
        if (status == 1) Say(delay_text_headset, false);
        else if (status == 0) SayMode();
    }

    public void OnClick()
    {
        // Read anew, and before the mode becomes Measuring, since VolumeChanged ignores it from
        // then on. If it is too quiet the text is already set.
        ReadVolume();
        if (mode != Mode.Ready) return;
        // An unknown device (null) passes; one without a microphone stops here, with the button
        // left on for another try.
        if (AudioSystem.Device is { HasMicrophone: false })
        {
            Say(delay_text_noMicrophone, true);
            return;
        }
        AudioProcess.startDeviceAudioDelayTest();
        StartRoutine(Waves());
        mode = Mode.Measuring;
        Say(delay_text_ing, false);
    }

    /// <summary>
    /// Moves the picture and also limits the time. It ends after 40 seconds or when the test has
    /// failed; with no DelayTest the time alone counts.
    /// </summary>
    IEnumerator Waves()
    {
        double end = Time.Now + LongestTest;
        LatencyTest test = AudioProcess.DelayTest;
        for (uint icount = 1; Time.Now < end && test is not { HasFailed: true }; icount++)
        {
            // Steps of 0.6 seconds in threes: inner waves, then both, then none.
            ShowWaves(icount % 3 != 0, icount % 3 == 2);
            if (test is { Tries: > 1 }) contentText.Value = $"{delay_text_ing}\n第 {test.Tries} 次，最多 {LatencyTest.MostTries} 次";
            yield return Wait.Seconds(0.6f);
        }
        // Reached without a result, since ShowResult stops this routine. Ready allows another
        // click.
        mode = Mode.Ready;
        Say(test is { IsDeaf: true } ? delay_text_deaf : delay_text_notHeard, true);
    }

    void ShowWaves(bool inner, bool outer)
    {
        leftImgObj.Active = rightImgObj.Active = inner;
        leftImg1Obj.Active = rightImg1Obj.Active = outer;
    }

    /// <summary>From any thread, in seconds.</summary>
    public static void audioDelayCallBack(float audioDelay) => FrameLoop.Post(() =>
    {
        try
        {
            // Keeps the measured value even where 0.3 is stored instead, so OnBackButtonClick
            // judges the measurement.
            audioDelayTime = audioDelay;
            ApplicationData.Instance.saveAudioDelayTime(NativeBridgeHelper.Instance.isSEEWOTC02A() ? SlowTabletDelay : audioDelay);
            // The panel may be gone by now; the delay is stored all the same.
            if (instance != null) instance.ShowResult();
        }
        catch (Exception e) { CLog.Ee("", "c回调.程序处理出错", e); }
    });

    void ShowResult()
    {
        hasResult = true;
        EndTest();
        contentText.Value = delay_text_finish;
        // Otherwise Waves would go on and in the end replace the text with a failure.
        StopAllRoutines();
        iconObj.Active = false;
        ShowWaves(false, false);
        Tween.Fade(_corCanvasGroup, 1, 0.8f);
        After(1, OnBackButtonClick);
    }

    public void OnBackButtonClick()
    {
        DropWaits();
        CLog.E(tag, $"back().1........{audioDelayTime}.........{testFailCount}");
        LetGo();
        PanelManager.PopPanel(PanelName);
        CLog.E(tag, $"back().2........{audioDelayTime}.........{testFailCount}");
        // Leaving without a measurement does not count the one before again.
        if (hasResult && audioDelayTime > LongestDelay) OfferRetry();
        AudioDelayTestCallback.instance.delayTimeCallback?.Invoke(0, 0);
    }

    static void OfferRetry()
    {
        // Counted first: the first and second result above 2 seconds offer another test, the third
        // says that recognition may be inexact.
        if (++testFailCount > MostRetries) SystemTipsUI.TipsView2("无法修复", "音频识别 可能不是很准确", _ => { });
        else SystemTipsUI.TipsView2($"检查声音延迟为 {audioDelayTime}秒", "设备声音延迟过高\n需要重新校准", isAgain =>
        {
            if (isAgain) PanelManager.ShowPanel(PanelName);
        });
    }

    void EndTest()
    {
        // ShowResult and LetGo both come here; hasTest lets the test be destroyed once.
        if (hasTest) AudioProcess.destroyDeviceAudioDelayTest();
        hasTest = false;
    }

    void LetGo()
    {
        // Runs on leaving, on destruction and when a newer panel starts. A panel that no longer
        // owns anything must return here, or it would take the newer one's callbacks away.
        if (!ReferenceEquals(instance, this)) return;
        instance = null;
        EndTest();
        NativeBridgeHelper.unregisterVolumeChangeReceiver();
        NativeBridgeHelper.unregisterHeadsetStatusReceiver();
        AndroidCallbackHelper.instance.onVolumeChange = null;
        AndroidCallbackHelper.instance.onHeadStatusCallback = null;
    }

    /// <summary>The scripts may close the panel too.</summary>
    protected override void OnDestroyed() => LetGo();
}
