/*
 * Answers calls that come by method name with an array of arguments. AddTo puts the handlers into
 * a host's dictionary; they work on the one shared Instance, or ask the sound card and HostDevices
 * anew at each call. Volume and brightness are kept as fields here and take effect as gain on the
 * SDL device and as a black veil over the picture. News goes back through AndroidCallbackHelper:
 * volume only while a receiver is registered, the headset by a repeated look that registering
 * starts.
 */
using com.quorble.Audio;
using CSAppScripts;
using MusicEngine.Audio;
using SDL;
using StageEngine;
using StgUtils;

namespace Desktop;

/// <summary>The switches of a phone. Volume and brightness are those of this program alone: the system's belong to the user.</summary>
public sealed class DesktopControls : StgSingleton<DesktopControls>
{
    const int FullVolume = 100, VolumeStep = 10, LocationPermission = 2, MicrophonePermission = 4;
    const float Darkest = 0.3f, SecondsBetweenLooks = 1;

    int volume = FullVolume;
    float brightness = 1;
    Image veil;
    bool reportsVolume, hadHeadset;

    /// <summary>
    /// Null while the sound device is of another kind. Then no headset is reported, recording
    /// counts as allowed, and a volume change moves only the number.
    /// </summary>
    static SdlAudioDevice Card => AudioSystem.Device as SdlAudioDevice;
    static bool HasHeadset => Card is { IsHeadset: true };
    static bool MayRecord => Card is not { IsMicrophoneRefused: true };

    public static void AddTo(Dictionary<string, Func<object[], object>> host)
    {
        // Add throws on a name that the host already has, so names must stay unique across both.
        foreach ((string name, var method) in Methods()) host.Add(name, method);
    }

    static Dictionary<string, Func<object[], object>> Methods() => new()
    {
        ["getCurrentVolume"] = _ => Instance.volume,
        ["getMaxVolume"] = _ => FullVolume,
        ["updateVolume"] = a => Instance.ChangeVolume((bool)a[0]),
        ["updateBrightness"] = a => Instance.ChangeBrightness((float)a[0]),
        ["registerVolumeChangeReceiver"] = _ => Instance.reportsVolume = true,
        ["unregisterVolumeChangeReceiver"] = _ => Instance.reportsVolume = false,
        ["getHeadsetStatus"] = _ => HasHeadset ? 1 : 0,
        ["registerHeadsetStatusReceiver"] = Doing(() => Instance.WatchHeadset(true)),
        ["unregisterHeadsetStatusReceiver"] = Doing(() => Instance.WatchHeadset(false)),
        ["isBlueToothEnable"] = _ => HostDevices.Radio is { IsOn: true },
        ["enableBluetooth"] = Doing(() => HostDevices.Radio?.SwitchOn()),
        ["getRecordPermisson"] = _ => MayRecord,
        ["requestPermission"] = a => IsAllowed((int)a[0]),
        ["gotoPermissionSetting"] = Doing(OpenPrivacySettings),
        ["OpenDelayCal"] = Doing(() => PanelManager.ShowPanel("TestAudioDelayPanel")),
    };

    static Func<object[], object> Doing(Action action) => _ =>
    {
        action();
        return null;
    };

    /// <summary>A desktop asks the user itself, on first use; here is told only what it is known to refuse.</summary>
    static bool IsAllowed(int mode) => mode switch
    {
        LocationPermission => HostDevices.Location is { IsEnabledByUser: true },
        MicrophonePermission => MayRecord,
        _ => true,
    };

    static void OpenPrivacySettings()
    {
        if (OperatingSystem.IsWindows()) SDL3.SDL_OpenURL("ms-settings:privacy");
        else if (OperatingSystem.IsMacOS()) SDL3.SDL_OpenURL("x-apple.systempreferences:com.apple.preference.security?Privacy");
        else SystemTipsUI.Toast("请在系统设置里允许使用麦克风和摄像头");
    }

    int ChangeVolume(bool isUp)
    {
        // One step down from 60 gives 50, and so a gain of 0.25. At either end the number stays,
        // but is still reported.
        volume = Math.Clamp(volume + (isUp ? VolumeStep : -VolumeStep), 0, FullVolume);
        // The ear hears steps of the square as even ones.
        Card?.SetGain(MathF.Pow((float)volume / FullVolume, 2));
        // Made before posting, so a later change can't alter this report.
        string report = $"{volume}";
        if (reportsVolume) FrameLoop.Post(() => AndroidCallbackHelper.instance.volumeChangeFromJava(report));
        return volume;
    }

    /// <summary>By a part of the whole range; answers in percent.</summary>
    int ChangeBrightness(float by)
    {
        brightness = Math.Clamp(brightness + by, Darkest, 1);
        if (veil == null) MakeVeil();
        // At 0.3, the darkest, the veil is 0.7 opaque and the answer is 30. At 1 it is switched
        // off.
        veil.Color = new Color(0, 0, 0, 1 - brightness);
        veil.Object.Active = brightness < 1;
        return (int)MathF.Round(brightness * 100);
    }

    void MakeVeil()
    {
        SceneObject node = new("Brightness", typeof(UiRect));
        KeepAcrossScenes(node);
        Canvas canvas = node.Add<Canvas>();
        (canvas.Mode, canvas.Order) = (CanvasMode.Overlay, short.MaxValue);
        veil = node.Add<Image>();
        // It lies over the whole screen and would otherwise take the touches meant for what is
        // below.
        veil.CatchesPointer = false;
    }

    void WatchHeadset(bool isWatched)
    {
        // Ends earlier looks, so registering twice doesn't report twice.
        DropWaits();
        // Only changes from this state on are reported.
        hadHeadset = HasHeadset;
        if (isWatched) Every(SecondsBetweenLooks, LookForHeadset);
    }

    void LookForHeadset()
    {
        if (hadHeadset == HasHeadset) return;
        // The two differ, so flipping gives the new state without asking the card again.
        hadHeadset = !hadHeadset;
        AndroidCallbackHelper.instance.headsetStatusCallFromJava(hadHeadset ? "1" : "0");
    }
}
