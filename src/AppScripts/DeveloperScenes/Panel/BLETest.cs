/*
 * Connects the panel's switches to app-wide settings and opens the test scenes and overlays. What
 * is needed once, such as the fret grid and the code-made listeners, is set up on the first frame.
 * What may have changed while the panel was hidden is read again on each enable: the link, its
 * caption and three of the toggles. The device's events are listened to only between enable and
 * disable. Most switches write straight to static or shared state, so their effect outlasts the
 * panel.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace AppScripts;

/// <summary>The developers' panel: switches, overlays, ways to the test scenes, and the lights of the ukulele.</summary>
public sealed partial class BLETest : Component
{
    const string tag = "BLETest";

    [TemplateField] Text linkButtonText, debugText;
    [TemplateField] Toggle debugEnableToggle, nsTestModeToggle, drumTestModeToggle, bitDragModeTG, loginVerificationCodeToggle;
    [TemplateField] Button liveModelBtn;

    /// <summary>
    /// Set on each enable and kept, so that OnDisabled removes the handlers from the same object
    /// that got them.
    /// </summary>
    BLEHelper link;

    protected override void OnFirstFrame()
    {
        Platform.LogsPlainLines = true;
        ScreenResolution.setOrientation(false);
        CLog.E(tag, "liveModel " + Preferences.GetInt("liveModel"));
        MakeFretButtons();
        // Shown before the listener is added, so displaying the current state does not write it
        // back.
        bitDragModeTG.SetSilently(ApplicationData.isCanDragLesson);
        bitDragModeTG.Changed.Add(isOn => ApplicationData.isCanDragLesson = isOn);
        // Only a stored 1 counts as on.
        loginVerificationCodeToggle.SetSilently(Preferences.GetInt("loginVerificationCode") == 1);
        loginVerificationCodeToggle.Changed.Add(isOn => Preferences.Set("loginVerificationCode", isOn ? 1 : 0));
        liveModelBtn.Clicked.Add(() => OpenTestScene("ReplayKitDemo"));
    }

    protected override void OnEnabled()
    {
        link = BLEHelper.instance;
        linkButtonText.Value = link.isConnected ? "已连接" : "连接蓝牙";
        link.onDevicePlayButtonPressed += TellButton;
        link.onGetDeviceMessage += ShowMessage;
        // These three go through SetSilently because the values are only being shown here; the
        // public change methods below write them.
        debugEnableToggle.SetSilently(Platform.LogEnabled);
        nsTestModeToggle.SetSilently(ApplicationData.Instance.nsTestModeEnable);
        drumTestModeToggle.SetSilently(ApplicationData.Instance.drumTestModeEnable);
    }

    protected override void OnDisabled()
    {
        link.onDevicePlayButtonPressed -= TellButton;
        link.onGetDeviceMessage -= ShowMessage;
    }

    void Tip(string text) => Tipsmanager.ShowTips(TipType.TipType_none, Object, text);
    void TellButton() => Tip("收到按钮事件");
    /// <summary>
    /// The newest message goes on top.
    /// </summary>
    void ShowMessage(string message) => debugText.Value = message + "\n" + debugText.Value;

    public void OnBackButtonClick() => CSceneManager.BackScene();
    public void onLinkClick() => NativeBridgeHelper.ShowAlert("测试", "测试内容", "确定了", "取消吧", answer => Tip("收到按钮事件=" + answer));

    public void onDebugEnableToggleChange(bool on) => Platform.LogEnabled = on;
    public void onNSTestModeEnableChange(bool on) => ApplicationData.Instance.nsTestModeEnable = on;
    public void onDrumTestModeEnableChange(bool on) => ApplicationData.Instance.drumTestModeEnable = on;

    /// <summary>For this run only. The login goes along over https or on this machine, nowhere else.</summary>
    public void ChangeIp(string address)
    {
        // An address switches the test server on. Null or empty switches it off and leaves the
        // last address in testUrl0, where it has no say while isUseTestUrl is false.
        bool isGiven = !string.IsNullOrEmpty(address);
        if (isGiven) APIRequest.testUrl0 = address;
        APIRequest.isUseTestUrl = isGiven;
        PanelManager.ShowToast(1, isGiven ? "ip已修改为：" + address : "ip已恢复");
    }

    public void onPassCourse() => OpenTestScene("testg");
    public void onEnterMusicPlayerTest() => OpenTestScene("TestMusicPlayer");

    void OpenTestScene(string name)
    {
        // A scene that is not there gives a tip instead of an attempt to open it.
        if (Scenes.Has(name)) CSceneManager.Open(name);
        else Tip("没有这个场景：" + name);
    }

    public void OpenAudioDelayTest()
    {
        // The overlay keeps this holder across scenes, so it stays after the panel is left.
        SceneObject holder = new("AudioDelayTest");
        if (PlatformUtil.isAndroid()) holder.Add<AndroidAudioDelayTest>();
        else holder.Add<IOSAudioDelayTest>();
    }

    /// <summary>Lights nothing: this button is the switch of the device overlay.</summary>
    public void TurnChordAm() => TurnOnOffDeviceTest();

    public static void TurnOnOffDeviceTest()
    {
        // The overlay is found by its object's name, so the name given at creation must stay the
        // same as the one searched for. No reference is kept, which lets the switch work from any
        // scene.
        SceneObject overlay = SceneObject.Find(nameof(DeviceInfoTest));
        if (overlay != null) Destroy(overlay);
        else new SceneObject(nameof(DeviceInfoTest), typeof(UiRect)).Add<DeviceInfoTest>();
    }
}
