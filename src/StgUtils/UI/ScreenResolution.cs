using CSUtils;
using StageEngine;
using UI00;

namespace StgUtils;

/// <summary>Turns the device between upright and lying, and tells the size of the screen in canvas units.</summary>
public static class ScreenResolution
{
    const string tag = "ScreenResolution";
    static int _currOrientation;

    public static bool isPortrait { get; set; }
    public static bool isUseOriginalResolution;
    public static bool isAllScreen;
    public static int originalWidth, originalHeight;
    public static float originalDpi = 100;

    /// <summary>Upright, orientation, width and height, after every turn.</summary>
    public static Action<bool, int, int, int> onChangeCall;
    /// <summary>Step 1 before and step 2 after the device turns.</summary>
    public static Action<int, bool> onSetScreenOrientationEvent;

    public static int width { get => CCanvas.m_currUIScreenSizeInt.x; set { } }
    public static int height { get => CCanvas.m_currUIScreenSizeInt.y; set { } }
    public static float realWidth { get => width; set { } }
    public static float realHeight { get => height; set { } }
    public static Vector2 m_currUIScreenSize => CCanvas.m_currUIScreenSize;
    public static Vector2Int m_currUIScreenSizeInt => CCanvas.m_currUIScreenSizeInt;

    /// <summary>1 upright, 3 and 4 the two landscape sides.</summary>
    public static int currOrientation
    {
        get => isPortrait ? 1 : _currOrientation == 4 ? 4 : 3;
        set => _currOrientation = value;
    }

    public static void init()
    {
        originalWidth = Platform.ScreenWidth;
        originalHeight = Platform.ScreenHeight;
        originalDpi = Platform.Dpi;
        CCanvas.CalcWidthHeight(isPortrait);
        _ = UIBase.uiLayer0_back;
    }

    public static void SetAppropriateResolution(bool isSetCamera = false) => Apply();
    public static void SetRealAppropriateResolution() => Apply();

    public static void resetDesignRatio() => Reapply("ScreenResolution..设置屏幕.分辨率---------------");
    public static void resetRealRatio() => Reapply("ScreenResolution..设置屏幕.分辨率.全面屏---------------");

    static void Reapply(string text)
    {
        CLog.E(tag, $"{text}{Platform.Orientation}.");
        if (Platform.Code == PlatformCode.Android) Apply();
    }

    public static void setOrientation(int orientation, bool isSetCamera = false) => setOrientation(orientation is 1 or 2, false);

    public static void setOrientation(bool portrait, bool isSetCamera = false)
    {
        isPortrait = portrait;
        Apply();
        CheckSettled();
        onChangeCall?.Invoke(isPortrait, currOrientation, width, height);
    }

    static void Force()
    {
        onSetScreenOrientationEvent?.Invoke(1, isPortrait);
        (Platform.AutoRotatesToPortrait, Platform.AutoRotatesToLandscape) = (isPortrait, !isPortrait);
        _currOrientation = isPortrait ? 1 : 3;
        Platform.Orientation = currOrientation;
        onSetScreenOrientationEvent?.Invoke(2, isPortrait);
    }

    static void Apply()
    {
        Force();
        CCanvas.CalcWidthHeight(isPortrait);
        // A screen that waits below another must fit, too, when it comes back.
        foreach (CanvasScaling scaler in SceneObject.FindComponents<CanvasScaling>(inactive: true)) CCanvas.SetCanvasScaler(scaler);
        CCanvas.Refit();
        CLog.i(tag,
            $"ScreenResolution.设置分辨率...isPortrait={isPortrait}...(({width}x{height}))...{currOrientation}/{Platform.Orientation}",
            false);
    }

    /// <summary>A device may turn a moment later than asked; it is asked again for up to five frames.</summary>
    static void CheckSettled()
    {
        int count = 0;
        CDelay check = CDelay.DelayFrame(1, 5, "__LoopCheckSet");
        check.onDelayCallback = delay =>
        {
            count++;
            if (Platform.Orientation is 1 or 2 != isPortrait)
            {
                CLog.i(tag, $"刷新屏幕宽高2.........Count={count}....{currOrientation}/{Platform.Orientation}...(({width}x{height})).", false);
                Force();
                return;
            }
            CLog.i(tag, $"刷新屏幕宽高1........Count={count}...(({width}x{height}))....", false);
            delay.isStopDelay = true;
            CCanvas.CalcWidthHeight(isPortrait);
            BangsDeviceUtils.Instance.Init();
            BangsDeviceUtils.Instance.SetScreenOrientation(Platform.Orientation);
        };
    }

    public static bool CheckOrientation() => isPortrait ? Platform.Orientation == 1 : Platform.Orientation is 3 or 4;

    /// <summary>Centres the object and makes it as large as fits the screen with its own shape.</summary>
    public static Vector2 UIFullScreenAdapter(SceneObject uiObject)
    {
        if (uiObject == null || uiObject.Rect == null) return m_currUIScreenSize;
        return CImage.UIFullScreenAdapter(uiObject.Rect, false, true);
    }

    /// <summary>The host tells that the system's configuration changed.</summary>
    public static void SystemOrientationCallback(int orientation)
    {
        CLog.i(tag, "SystemOrientationCallback..." + orientation, false);
        bool opposite = isPortrait ? orientation is 3 or 4 : orientation is 1 or 2;
        if (orientation == 5 || opposite) setOrientation(!isPortrait);
    }
}
