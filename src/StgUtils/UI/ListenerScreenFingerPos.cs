/*
 * Records the corners a pressed finger passes and hands the path to the registered handlers.
 * OnFrame starts a path when the first touch begins, adds each new corner while the press lasts,
 * and calls PressEnd when the touch ends. PressEnd reports paths of three or more corners and
 * empties the list. Init must run first, since it sets the corner limits and subscribes to changes
 * of the screen size and to the app's background event.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// Recognises a finger that wanders from corner to corner: 1 lower left, 2 lower right, 3 upper right, 4 upper left. It first rests
/// in the first of them, or a child who rubs over piano keys would draw such a path.
/// </summary>
public sealed class ListenerScreenFingerPos : StgSingleton<ListenerScreenFingerPos>
{
    /// <summary>The corners: lower left, lower right, upper right, upper left.</summary>
    public enum ScreenPos { key01 = 1, key02, key03, key04 }

    const string tag = "ListenerScreenFingerPos手势";
    /// <summary>Seconds in the first corner.</summary>
    const float Rest = 2;
    static readonly List<Action<int[], string>> onFingerPosTypeList = [];

    readonly List<ScreenPos> path = [];
    /// <summary>
    /// isPress turns false early when the first corner is left too soon; the rest of that touch is
    /// then ignored.
    /// </summary>
    bool isPress, screenFingerPos_isRealtimeShowLog;
    float xMin, xMax, yMin, yMax;
    double reachedAt;
    int width, height;

    /// <summary>
    /// The handlers are static, so they have to be added again after each Beginning.
    /// </summary>
    static ListenerScreenFingerPos() => FrameLoop.Beginning += onFingerPosTypeList.Clear;

    public static void _Init() => Instance.Init();

    public void Init()
    {
        ScreenCalc(Platform.ScreenWidth, Platform.ScreenHeight);
        screenFingerPos_isRealtimeShowLog = AppConfig.GetBool("screenFingerPos_isRealtimeShowLog");
        // Ends the path on this event too, whatever its argument says.
        CMonoMonitor.RegisterAppIsBackRunEvent(tag, _ => PressEnd());
        ScreenResolution.onChangeCall += (_, _, _, _) => ScreenCalc(Platform.ScreenWidth, Platform.ScreenHeight);
    }

    public static void AddEvent(string eventName, Action<int[], string> callback)
    {
        CLog.E(tag, "添加手势触摸事件................" + eventName, false);
        onFingerPosTypeList.Add(callback);
    }

    public void PressStart()
    {
        isPress = true;
        path.Clear();
    }

    /// <summary>
    /// Each corner takes a quarter of the width and height: at 1920 x 1080 left is below 480, right
    /// above 1440, low below 270 and high above 810.
    /// </summary>
    public void ScreenCalc(int screenWidth, int screenHeight)
    {
        (width, height) = (screenWidth, screenHeight);
        (xMin, xMax) = (0.25f * width, 0.75f * width);
        (yMin, yMax) = (0.25f * height, 0.75f * height);
        CLog.i(tag, "计算屏幕比例........" + Zones, false);
    }

    string Zones => $"{xMin}/{xMax}/{width}/{Platform.ScreenWidth}...{yMin}/{yMax}/{height}/{Platform.ScreenHeight}";

    protected override void OnFrame()
    {
        if (Touches.Count > 0)
        {
            TouchPhase phase = Touches.At(0).Phase;
            if (phase == TouchPhase.Began) PressStart();
            else if (phase == TouchPhase.Ended) PressEnd();
        }
        if (!isPress) return;

        if (width != Platform.ScreenWidth || height != Platform.ScreenHeight) ScreenCalc(Platform.ScreenWidth, Platform.ScreenHeight);
        ScreenPos corner = CornerAt(Touches.PointerPosition);
        if (screenFingerPos_isRealtimeShowLog)
            CLog.i(tag, $"手势路径....按下位置.......{Touches.PointerPosition}...{(int)corner}......{Zones}", false);
        // Staying in a corner adds nothing, nor does a trip to the middle and back; a return by
        // way of another corner does, as in 1, 2, 1.
        if (path.Count > 0 && path[^1] == corner) return;
        // Also towards the middle: a slow slide takes longer than that to the next corner.
        if (path.Count == 1 && Time.RealNow - reachedAt < Rest)
        {
            // If the first corner was reached at 10.0 seconds, leaving it at 11.5 ends the attempt
            // and leaving it at 12.0 goes on. The single corner left in the path is too short to
            // be reported.
            isPress = false;
            return;
        }
        if (corner == 0) return;
        // Only the first corner is timed; the later ones need no rest.
        if (path.Count == 0) reachedAt = Time.RealNow;
        path.Add(corner);
        CLog.i(tag, "手势路径测试...新位置......." + corner, false);
    }

    ScreenPos CornerAt(Vector2 p)
    {
        // The comparisons are strict, so a point exactly on a limit lies in no corner and gives 0.
        bool left = p.x < xMin, right = p.x > xMax, low = p.y < yMin, high = p.y > yMax;
        if (low) return left ? ScreenPos.key01 : right ? ScreenPos.key02 : 0;
        return !high ? 0 : right ? ScreenPos.key03 : left ? ScreenPos.key04 : 0;
    }

    public void PressEnd()
    {
        isPress = false;
        // Text and numbers are taken before the path is emptied; handlers get, for example,
        // "key01->key02->key03" with 1, 2, 3.
        string text = string.Join("->", path);
        int[] corners = [.. path.Select(corner => (int)corner)];
        path.Clear();
        CLog.i(tag, "手指绘制路径点......" + text, false);
        if (corners.Length < 3) return;

        foreach (Action<int[], string> handler in onFingerPosTypeList)
        {
            try { handler(corners, text); }
            catch (Exception e) { CLog.Ex(tag, e); }
        }
    }
}
