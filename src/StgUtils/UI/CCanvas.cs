/*
 * Turns the design size and the device size into the UI size in canvas units, the ratios between
 * them and the settings of canvas scalers. The static constructor reads the configured design and
 * SetScreenSize replaces it; both lead to CalcWidthHeight, which refreshes the sizes and ratios
 * together. SetScreenMatchMode only stores the mode, so a calculation has to follow before the
 * sizes reflect it. Reading m_canvas builds the main canvas, its camera and a pointer dispatcher
 * where they are missing.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// The design space of all screens and how it meets the device: reference size, match rule, and the UI screen
/// size in canvas units that layout code reads everywhere. Owns the main canvas.
/// </summary>
public static class CCanvas
{
    const string tag = "CCanvas";
    const float PlaneDistance = 500;
    /// <summary>
    /// Notes and other sprites that stand on the canvas of a scene: the main canvas,
    /// whose units are larger, does not show them a second time.
    /// </summary>
    public const int SceneSpriteLayer = 8;

    static int _screenMin = 1080;
    static int _screenMax = 1920;
    static ScaleMode _screenMatchMode = ScaleMode.Expand;
    static Canvas _canvas;
    /// <summary>
    /// Serves as a set: only the keys are looked at, and the values stay empty.
    /// </summary>
    static readonly Dictionary<CanvasScaling, string> cs_fixedCanvasDic = [];

    /// <summary>
    /// Read from the platform once, in the static constructor. CalcWidthHeight works from these
    /// two, while m_resolution asks the platform afresh.
    /// </summary>
    public static int realScreenWidth { get; private set; }
    public static int realScreenHeight { get; private set; }

    /// <summary>UI units, and design pixels, per device pixel.</summary>
    public static Vector3 uiScreenRatio = Vector3.one;
    /// <summary>
    /// Design size over device size, whatever the match mode. CalcRealScreenRatio bases
    /// uiScreenRatio on the calculated UI size instead.
    /// </summary>
    public static Vector3 uiScreenRatio0 = Vector3.one;
    public static Vector2 m_currUIScreenSize;
    public static Vector2Int m_currUIScreenSizeInt;
    public static Vector2Int uiReferResolution;
    public static float m_matchWidthOrHeight = 0.5f;
    public static bool canvasIsDontDestroy = true;
    public static CanvasScaling o_canvasScaler { get; set; }

    public static Vector2 uiScreenSize => m_currUIScreenSize;
    public static Vector2Int uiScreenSizeInt => m_currUIScreenSizeInt;
    public static int m_screenMin => _screenMin;
    public static int m_screenMax => _screenMax;
    public static bool IsEditor => false;

    public static class CParameter
    {
        public static Action<LogKind, string> onLuaLog;
    }

    static CCanvas()
    {
        realScreenWidth = Platform.ScreenWidth;
        realScreenHeight = Platform.ScreenHeight;
        // Expects shorter side, longer side and a portrait flag, as in "1080-1920-1". With fewer
        // parts or sides that are not numbers the defaults stay and nothing is calculated, so the
        // UI size remains zero until CalcWidthHeight runs.
        string[] parts = CSConfig.GetStr("ScreenSetting").Split('-');
        if (parts.Length >= 3 && int.TryParse(parts[0], out int min) && int.TryParse(parts[1], out int max))
        {
            _screenMin = min;
            _screenMax = max;
            CalcWidthHeight(parts[2] == "1");
        }
    }

    public static void SetScreenSize(int screenWidth, int screenHeight, bool isPortrait)
    {
        // The two sides may come in either order; only isPortrait decides which one becomes the
        // width.
        _screenMin = Math.Min(screenWidth, screenHeight);
        _screenMax = Math.Max(screenWidth, screenHeight);
        CalcWidthHeight(isPortrait);
    }

    public static void SetScreenMatchMode(ScaleMode mode) => _screenMatchMode = mode;

    public static void CalcWidthHeight(bool isPortrait)
    {
        // The order matters: SizeFor needs the turned design size, and the ratios are taken from
        // the UI size stored just before.
        var device = new Vector2Int(realScreenWidth, realScreenHeight);
        uiReferResolution = Turned(new Vector2Int(_screenMin, _screenMax), isPortrait);
        m_currUIScreenSize = SizeFor(device, uiReferResolution, isPortrait, _screenMatchMode);
        m_currUIScreenSizeInt = new Vector2Int((int)MathF.Floor(m_currUIScreenSize.x), (int)MathF.Floor(m_currUIScreenSize.y));
        CalcRealScreenRatio(Math.Min(device.x, device.y), Math.Max(device.x, device.y));

        string text =
            $"当前界面真实UI像素.{(int)_screenMatchMode}...isPortrait={isPortrait}..."
                + $"(({uiReferResolution.x}x{uiReferResolution.y})).....currSceneSize={m_currUIScreenSize}";
        CLog.i(tag, text, false);
        CParameter.onLuaLog?.Invoke(LogKind.Log, text);
    }

    static Vector2Int Turned(Vector2Int size, bool isPortrait)
    {
        // Sorts the sides first, so the result does not depend on how the size was held: 1920x1080
        // as portrait gives 1080x1920.
        int shorter = Math.Min(size.x, size.y), longer = Math.Max(size.x, size.y);
        return isPortrait ? new Vector2Int(shorter, longer) : new Vector2Int(longer, shorter);
    }

    /// <summary>The UI screen in canvas units: one side as designed, the other one as the device's shape asks.</summary>
    public static Vector2 SizeFor(Vector2Int device, Vector2Int design, bool isPortrait, ScaleMode mode)
    {
        Vector2Int screen = Turned(device, isPortrait), reference = Turned(design, isPortrait);
        float aspect = screen.x / (float)screen.y;
        // Each is the length one side gets when the other keeps its design length. For a 2400x1080
        // device and a 1920x1080 design in landscape they are 2400 and 864, so Expand gives
        // 2400x1080 and Shrink 1920x864.
        float widthAtRefHeight = aspect * reference.y, heightAtRefWidth = reference.x / aspect;
        return mode switch
        {
            ScaleMode.Shrink => new Vector2(Math.Min(widthAtRefHeight, reference.x), Math.Min(heightAtRefWidth, reference.y)),
            ScaleMode.Expand => new Vector2(Math.Max(widthAtRefHeight, reference.x), Math.Max(heightAtRefWidth, reference.y)),
            _ => Blend(new Vector2(widthAtRefHeight, heightAtRefWidth), new Vector2(reference.x, reference.y), aspect),
        };
    }

    static Vector2 Blend(Vector2 a, Vector2 b, float aspect)
    {
        var min = new Vector2(Math.Min(a.x, b.x), Math.Min(a.y, b.y));
        var max = new Vector2(Math.Max(a.x, b.x), Math.Max(a.y, b.y));
        // A weight of 0 gives the smaller size and 1 the larger. Both have the device's shape, so
        // any weight between keeps it: 1920x864 and 2400x1080 at 0.5 give 2160x972.
        Vector2 size = min + (max - min) * Math.Clamp(m_matchWidthOrHeight, 0, 1);
        CLog.i(tag, $"min={min}...max={max}...aspect={aspect}...size={size}", false);
        return size;
    }

    static void CalcRealScreenRatio(float shorter, float longer)
    {
        float uw = m_currUIScreenSize.x, uh = m_currUIScreenSize.y;
        // The UI size decides which device side is the width; equal sides count as upright. With a
        // 2400x1080 device, a 1920x1080 design and Expand, uiScreenRatio is (1, 1) and
        // uiScreenRatio0 is (0.8, 1).
        bool wide = uw > uh;
        float width = wide ? longer : shorter, height = wide ? shorter : longer;
        uiScreenRatio = new Vector3(uw / width, uh / height, 1);
        uiScreenRatio0 = new Vector3((wide ? _screenMax : _screenMin) / width, (wide ? _screenMin : _screenMax) / height, 1);
    }

    /// <summary>Applies the rule to one scaler, unless it keeps its own settings.</summary>
    public static void SetCanvasScaler(CanvasScaling scaler)
    {
        if (cs_fixedCanvasDic.ContainsKey(scaler) || scaler.Object.Tag == "fixedCanvas")
        {
            CLog.i(tag, "固定画布不设置..." + scaler.GetHashCode(), false);
            return;
        }
        scaler.Mode = _screenMatchMode;
        if (_screenMatchMode == ScaleMode.Match) scaler.Match = m_matchWidthOrHeight;
        // If no size has been calculated yet it is done here, as landscape, so that the scaler
        // does not get a reference size of zero.
        if (uiReferResolution == Vector2Int.zero) CalcWidthHeight(false);
        scaler.ReferenceSize = new Vector2(uiReferResolution.x, uiReferResolution.y);
    }

    public static void SetFixedCanvas(CanvasScaling scaler)
    {
        if (scaler != null) cs_fixedCanvasDic[scaler] = "";
    }

    /// <summary>"Canvas_no", made on first use and again whenever it is gone.</summary>
    public static Canvas m_canvas
    {
        get
        {
            if (_canvas == null) MakeCanvas();
            return _canvas;
        }
        set => _canvas = value;
    }

    static void MakeCanvas()
    {
        CLog.i(tag, "创建画布..." + m_currUIScreenSize, false);
        // An object of this name already in the scene is taken over. It must carry a Canvas and a
        // CanvasScaling, since they are only fetched below, not added.
        SceneObject found = SceneObject.Find("Canvas_no");
        if (found == null)
            found = new SceneObject(
                "Canvas_no", typeof(UiRect), typeof(Canvas), typeof(CanvasScaling),
                typeof(PointerCaster))
            { Layer = StgUI_NewUtils.UiLayer };
        _canvas = found.Get<Canvas>();
        // A canvas that already has a camera keeps it; plane distance and mode are set in either
        // case.
        if (_canvas.Camera == null) _canvas.Camera = MakeCamera();
        _canvas.PlaneDistance = PlaneDistance;
        _canvas.Mode = CanvasMode.Camera;
        o_canvasScaler = found.Get<CanvasScaling>();
        SetCanvasScaler(o_canvasScaler);

        // Made only when there is no current dispatcher, so a scene that brings its own keeps it.
        if (PointerDispatcher.Current == null)
        {
            var dispatcher = new SceneObject("EventSystem", typeof(PointerDispatcher));
            if (canvasIsDontDestroy) EngineObject.KeepAcrossScenes(dispatcher);
        }
        if (canvasIsDontDestroy) EngineObject.KeepAcrossScenes(found);
    }

    static Camera MakeCamera()
    {
        Camera camera = new SceneObject("Canvas_cam").Add<Camera>();
        // Leaves the colours already drawn in place, so the scene stays visible behind the UI.
        camera.ClearsColor = false;
        camera.Depth = 1000;
        // Shows every layer except the scene sprites and the space layer: each shift makes the bit
        // of one layer, and the complement clears both.
        camera.LayerMask = ~(1 << SceneSpriteLayer | 1 << Camera.SpaceLayer);
        if (canvasIsDontDestroy) EngineObject.KeepAcrossScenes(camera.Object);
        return camera;
    }

    /// <summary>One world unit becomes one UI unit, with (0, 0) at the lower left.</summary>
    public static void CanvasSizeFix_ScreenSpaceCamera(Canvas canvas)
    {
        if (canvas.Camera == null) canvas.Camera = Camera.Main;
        canvas.Mode = CanvasMode.Camera;
        Camera camera = canvas.Camera;
        camera.Orthographic = true;
        // Half the height, because an orthographic camera measures from its centre: a UI 1080 high
        // needs 540. In Match mode the design height is used instead of the calculated one.
        camera.HalfHeight = (_screenMatchMode != ScaleMode.Match ? m_currUIScreenSize.y : uiReferResolution.y) / 2;
        camera.Far = 3000;
        // Centred on the UI, so a 2400x1080 screen puts the camera at (1200, 540) and the lower
        // left corner at (0, 0). Standing back by the plane distance brings the canvas plane to z
        // = 0.
        camera.Transform.Position = new Vector3(m_currUIScreenSize.x / 2, m_currUIScreenSize.y / 2, -canvas.PlaneDistance);
    }

    internal static void Refit()
    {
        // Checks the field and not m_canvas, whose getter would create a canvas just to refit it.
        if (_canvas != null) CanvasSizeFix_ScreenSpaceCamera(_canvas);
    }

    /// <summary>The design size arranged for the device's present shape.</summary>
    public static Vector3 m_resolution
    {
        get
        {
            bool wide = Platform.ScreenWidth > Platform.ScreenHeight;
            var size = new Vector3(wide ? _screenMax : _screenMin, wide ? _screenMin : _screenMax, 0);
            // Reading this property also overwrites uiScreenRatio, using the platform's present
            // size and ignoring the match mode.
            uiScreenRatio = new Vector3(size.x / Platform.ScreenWidth, size.y / Platform.ScreenHeight, 0);
            return size;
        }
    }

    public static Vector3 ScreenOffectFix(Vector3 offset)
    {
        Vector3 size = m_resolution;
        return new Vector3(size.x / Platform.ScreenWidth, size.y / Platform.ScreenHeight, size.z);
    }

    /// <summary>
    /// The first touch wins; the pointer counts only while no finger is down.
    /// </summary>
    public static Vector3 mousePosition => Touches.Count > 0 ? Touches.At(0).Position : Touches.PointerPosition;
}
