using System.Diagnostics;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>What the last frame cost.</summary>
public record struct DrawingFigures(int DrawCalls, int Vertices, double BuildMilliseconds, double DriverMilliseconds);

/// <summary>The picture as a whole: every camera draws into the screen, which the window then shows.</summary>
public static partial class Drawing
{
    static readonly BatchPainter painter = new();
    static readonly DrawList list = new();
    static readonly SolidList solids = new();
    static readonly Color around = Color.Parse("EAF7FF");
    static RenderTarget screen;
    static Vector2Int window;

    static Drawing() => FrameLoop.Beginning += () => (Density, OnDemand, isOwed, PaintsChangesOnly) = (1, false, false, false);

    /// <summary>Hangs animation, overlaps and cameras into the frame.</summary>
    internal static void Attach(FrameLoop loop)
    {
        loop.Input += WebCamTexture.StepAll;
        loop.Tweens += ClipPlayer.StepAll;
        loop.LateUi += Body2D.StepAll;
        loop.LateUi += OverlapShape.StepAll;
        loop.Physics += Body3D.StepAll;
        loop.Physics += Collider.StepAll;
        loop.Draw += RenderFrame;
    }

    /// <summary>Real pixels for each pixel of the device: the window may show it larger or smaller.</summary>
    public static float Density { get; private set; } = 1;
    public static DrawingFigures LastFrame { get; private set; }
    /// <summary>Nobody watches: a frame is only drawn when someone asks for its picture.</summary>
    public static bool OnDemand { get; set; }
    static bool isOwed;
    /// <summary>There is a context to draw with.</summary>
    public static bool IsReady => Gpu.IsReady;
    internal static int FrameNumber { get; private set; }

    /// <summary>Where the picture lies in the window, in its real pixels from the lower left.</summary>
    public static Rect Area { get; private set; }

    /// <summary>With a context of OpenGL 3.3 core or OpenGL ES 3.0 current on the main thread; the function finds its entry points.</summary>
    public static void Start(Func<string, nint> address) => Gpu.Start(address);

    /// <summary>Before the context goes away. Drawing may start again with another one.</summary>
    public static void Stop()
    {
        if (screen != null) EngineObject.DestroyNow(screen);
        Gpu.Stop();
    }

    /// <summary>The device's picture as large as the window allows, in its middle. To be called when either changes its size.</summary>
    public static void Fit(int windowWidth, int windowHeight)
    {
        HasNewPicture |= (window.x, window.y) != (windowWidth, windowHeight);
        (window.x, window.y) = (windowWidth, windowHeight);
        float scale = MathF.Min((float)windowWidth / Platform.ScreenWidth, (float)windowHeight / Platform.ScreenHeight);
        int width = Math.Max(1, (int)MathF.Round(Platform.ScreenWidth * scale)),
            height = Math.Max(1, (int)MathF.Round(Platform.ScreenHeight * scale));
        Area = new Rect((windowWidth - width) / 2, (windowHeight - height) / 2, width, height);
        SetDensity(scale);
    }

    /// <summary>Texts are made anew for the real size of the window.</summary>
    static void SetDensity(float density)
    {
        density = Math.Clamp(density, 0.25f, 4);
        if (MathF.Abs(density - Density) < 0.001f) return;
        Density = density;
        TextLayout.Generation++;
    }

    /// <summary>The screen in real pixels.</summary>
    internal static RenderTarget Screen
    {
        get
        {
            int width = (int)MathF.Round(Platform.ScreenWidth * Density), height = (int)MathF.Round(Platform.ScreenHeight * Density);
            if (screen == null || screen.Width != width || screen.Height != height)
            {
                if (screen != null) EngineObject.DestroyNow(screen);
                screen = new RenderTarget(width, height) { Name = "screen" };
            }
            return screen;
        }
    }

    /// <summary>Draws all cameras, from the lowest to the highest, then the overlay.</summary>
    public static void RenderFrame()
    {
        if (!Gpu.IsReady) return;
        FrameNumber++;
        isOwed = true;
        if (!OnDemand) CatchUp();
    }

    /// <summary>Draws the present frame unless that is done.</summary>
    internal static void CatchUp()
    {
        if (!isOwed) return;
        isOwed = false;
        Gpu.Tidy();
        LastFrame = default;
        SortCameras();
        if (!PaintsChangesOnly || !RenderChanges(Camera.Running)) RenderAll();
        if (GlyphStore.IsFull) GlyphStore.Clear();
    }

    /// <summary>Pictures that nobody has seen for a while leave the graphics card, and come back when they are drawn.</summary>
    public static void GiveBackMemory()
    {
        if (Gpu.IsReady) Gpu.DropUnseen();
    }

    static void SortCameras()
    {
        List<Camera> cameras = Camera.Running;
        // Few and nearly always in order.
        for (int i = 1; i < cameras.Count; i++)
            for (int k = i; k > 0 && cameras[k - 1].Depth > cameras[k].Depth; k--)
                (cameras[k - 1], cameras[k]) = (cameras[k], cameras[k - 1]);
    }

    static void RenderAll()
    {
        List<Camera> cameras = Camera.Running;
        damage.Forget();
        HasNewPicture = true;
        bool cleared = false;
        for (int i = 0; i < cameras.Count; i++)
        {
            // Without a camera that clears, last frame's picture must not shine through.
            if (cameras[i].Target == null && !cameras[i].WaitsForTarget && !cleared)
            {
                cleared = true;
                if (!cameras[i].ClearsColor) Gpu.Begin(Screen, Color.black, true);
            }
            if (!cameras[i].WaitsForTarget) Render(cameras[i]);
        }
        if (!cleared) Gpu.Begin(Screen, Color.black, true);
        RenderOverlay();
    }

    internal static void Render(Camera camera)
    {
        if (!Gpu.IsReady) return;
        RenderTarget target = camera.Target == null ? Screen : camera.Target;
        long start = Stopwatch.GetTimestamp();
        solids.Collect(camera);
        list.Collect(camera);
        Paint(painter, camera, camera.ToClip, target);
        long built = Stopwatch.GetTimestamp();
        Gpu.Begin(target, camera.Background, camera.ClearsColor);
        Gpu.DrawSolids(solids.All, camera);
        painter.End(!solids.All.IsEmpty);
        LastFrame = LastFrame with { DrawCalls = LastFrame.DrawCalls + solids.All.Length, Vertices = LastFrame.Vertices + solids.Vertices };
        Count(start, built);
    }

    static void RenderOverlay()
    {
        long start = Stopwatch.GetTimestamp();
        list.CollectOverlay();
        if (list.Count == 0) return;
        Paint(painter, null, OverlayToClip, Screen);
        long built = Stopwatch.GetTimestamp();
        Gpu.Begin(Screen, default, false);
        painter.End();
        Count(start, built);
    }

    static Matrix4x4 OverlayToClip =>
        Matrix4x4.CreateScale(2f / Platform.ScreenWidth, 2f / Platform.ScreenHeight, 0) * Matrix4x4.CreateTranslation(-1, -1, 0);

    static void Paint(BatchPainter painter, Camera camera, in Matrix4x4 toClip, RenderTarget target)
    {
        painter.Begin(camera, toClip, target.Width, target.Height);
        for (int i = 0; i < list.Count; i++)
        {
            ISorted item = list[i];
            try { item.Paint(painter); }
            catch (Exception e)
            {
                // It stays out until it is switched on again; the rest of the picture is drawn.
                SortedItems.Remove(item);
                painter.Unwind();
                Platform.Log(
                    LogKind.Exception,
                    $"{item.GetType().Name} on '{(item as Component)?.Name}' could not be drawn: {e.GetType().Name}: {e.Message}",
                    e);
            }
        }
    }

    static void Count(long start, long built)
    {
        DrawingFigures f = LastFrame;
        LastFrame = new DrawingFigures(f.DrawCalls + painter.Commands, f.Vertices + painter.Vertices,
            f.BuildMilliseconds + Stopwatch.GetElapsedTime(start, built).TotalMilliseconds,
            f.DriverMilliseconds + Stopwatch.GetElapsedTime(built).TotalMilliseconds);
    }

    /// <summary>Puts the finished picture into the window, a calm colour around it.</summary>
    public static void Show()
    {
        if (!Gpu.IsReady) return;
        CatchUp();
        HasNewPicture = false;
        int width = (int)Area.width, height = (int)Area.height, right = window.x - width, above = window.y - height;
        // A single line is left by rounding. The picture's own edge fills it.
        ClipBox line = new(right * width, above * height, window.x - right * width, window.y - above * height);
        if (right + above == 1) Gpu.Copy(Screen, null, right, above, width, height, line);
        else if (right + above > 0) Gpu.ClearWindow(window.x, window.y, around);
        Gpu.Copy(Screen, null, (int)Area.x, (int)Area.y, width, height);
    }

    /// <summary>The finished picture in pixels of the device, whatever the window's size.</summary>
    public static Texture TakePicture()
    {
        int width = Platform.ScreenWidth, height = Platform.ScreenHeight;
        if (!Gpu.IsReady) return new Texture(width, height);
        CatchUp();
        RenderTarget from = Screen;
        if (from.Width == width && from.Height == height) return new Texture(width, height, Gpu.Read(from));
        var scaled = new RenderTarget(width, height) { IsSmooth = false };
        Gpu.Copy(from, scaled, 0, 0, width, height);
        var picture = new Texture(width, height, Gpu.Read(scaled));
        EngineObject.DestroyNow(scaled);
        return picture;
    }

    /// <summary>The same drawn once more with smooth edges, as a graphics card shows it; for the eye, after the frame.</summary>
    public static Texture TakeFinePicture()
    {
        if (!Gpu.IsReady || Gpu.IsCard) return TakePicture();
        CatchUp();
        RenderTarget plain = Screen;
        screen = new RenderTarget(plain.Width, plain.Height) { IsSmooth = true };
        RenderAll();
        Texture picture = TakePicture();
        EngineObject.DestroyNow(screen);
        screen = plain;
        return picture;
    }
}
