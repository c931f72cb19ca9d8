/*
 * Switches the torch and the status bar through NativeBridgeHelper. The torch methods act only on
 * Android; startFlash and stopFlash share SetFlash, which compares the current state with the
 * wanted one before touching the camera. AdjustUI ties orientation, status bar and resolution
 * together.
 */
using StageEngine;
using StgUtils;

namespace CSAppScripts;

// The torch and the status bar, which the host switches.
public static partial class UtilTools
{
    const string TorchOn = "torch", TorchOff = "off", Rule = "_______________________________";
    /// <summary>The window flag that forbids the full screen.</summary>
    const int NotFullScreen = 2048;

    static bool IsAndroid => Platform.Code == PlatformCode.Android;

    /// <summary>Opens the camera, whose lamp the torch is, and tells whether it shines.</summary>
    public static bool initFlashLight()
    {
        if (IsAndroid) NativeBridgeHelper.OpenTorchCamera();
        return isFlashLightOn();
    }

    /// <summary>
    /// IsAndroid is tested first, so other platforms answer false without a native call. Any flash
    /// mode other than "torch" counts as off.
    /// </summary>
    public static bool isFlashLightOn() => IsAndroid && NativeBridgeHelper.GetFlashMode() == TorchOn;

    public static void startFlash() => SetFlash(TorchOn, "startFlash" + Rule, "AllReadyOn");
    public static void stopFlash() => SetFlash(TorchOff, "stopFlash" + Rule, "AllReadyOFF");

    static void SetFlash(string mode, string logText, string already)
    {
        try
        {
            if (!IsAndroid) Platform.Log(LogKind.Log, logText);
            else if (isFlashLightOn() == (mode == TorchOn)) Platform.Log(LogKind.Log, logText + already);
            else
            {
                // Opens the camera before the mode is set, so startFlash also works without an
                // earlier initFlashLight.
                NativeBridgeHelper.OpenTorchCamera();
                NativeBridgeHelper.SetFlashMode(mode);
            }
        }
        catch (Exception e)
        {
            // The failure ends here: callers get no result and must ask isFlashLightOn whether the
            // switch worked.
            Platform.Log(LogKind.Error, e.StackTrace, e);
        }
    }

    public static void releaseAndroidCamera()
    {
        if (IsAndroid) NativeBridgeHelper.ReleaseTorchCamera();
    }

    public static void ShowStatusBar()
    {
        // The flag forbids the full screen, so adding it shows the bar and clearing it hides the
        // bar.
        NativeBridgeHelper.AddWindowFlags(NotFullScreen);
        Platform.Log(LogKind.Log, "show status bar");
    }

    public static void HideStatusBar()
    {
        NativeBridgeHelper.ClearWindowFlags(NotFullScreen);
        Platform.Log(LogKind.Log, "hide status bar");
    }

    /// <summary>Upright with the status bar, or lying without it.</summary>
    public static void AdjustUI(bool isPortrait)
    {
        ScreenResolution.setOrientation(isPortrait);
        if (isPortrait) ShowStatusBar();
        else HideStatusBar();
        ScreenResolution.SetAppropriateResolution(true);
    }
}
