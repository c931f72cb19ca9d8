namespace StageEngine;

public enum CanvasMode { Overlay, Camera }

/// <summary>
/// Draws the graphics below it, parents before children. An outermost canvas takes the size of its camera's
/// picture and lies in front of that camera; one further down only matters when it sorts on its own.
/// </summary>
[Requires(typeof(UiRect))]
public sealed class Canvas : Component, ISorted
{
    static readonly List<Canvas> all = [];
    internal static List<Canvas> All => all;

    CanvasMode mode;
    Camera camera;
    float planeDistance = 100;
    internal CanvasScaling scaling;

    public CanvasMode Mode { get => mode; set { mode = value; Fit(); } }
    public Camera Camera { get => camera; set { camera = value; Fit(); } }
    public float PlaneDistance { get => planeDistance; set { planeDistance = value; Fit(); } }
    public bool OverrideSorting { get; set; }
    public int SortingLayer { get; set; }
    public int Order { get; set; }
    /// <summary>Device pixels per UI unit.</summary>
    public float ScaleFactor => RootCanvas is { } root && !ReferenceEquals(root, this) ? root.ScaleFactor : factor;
    float factor = 1;

    public Canvas RootCanvas
    {
        get
        {
            Canvas top = this;
            for (Transform t = Transform; t is not null; t = t.Parent) if (t is UiRect { canvas: { } found }) top = found;
            return top;
        }
    }

    bool IsRoot => ReferenceEquals(RootCanvas, this);
    /// <summary>When a screen comes up, what a creation step adds is enabled before the canvas around it.</summary>
    bool IsBelowNewCanvas
    {
        get
        {
            for (Transform t = Transform.Parent; t is not null; t = t.Parent) if (t.Get<Canvas>() is { IsRunning: true }) return true;
            return false;
        }
    }
    internal bool DrawsAlone => OverrideSorting || IsRoot;

    /// <summary>The camera that shows this canvas; without one it lies on the screen, a unit to a pixel.</summary>
    internal Camera Viewer
    {
        get
        {
            Canvas root = RootCanvas;
            if (root.mode == CanvasMode.Overlay) return null;
            return root.camera != null ? root.camera : Camera.Main;
        }
    }
    Camera ISorted.OnlyCamera => Viewer;
    bool ISorted.IsOverlay => Viewer is null;

    /// <summary>What its camera can show of it, in the world.</summary>
    internal Area Sight
    {
        get
        {
            Camera viewer = Viewer;
            if (viewer is not null && (!viewer.Orthographic || viewer.Transform.Rotation != Quaternion.identity)) return Area.Everything;
            UiRect screen = RootCanvas.Rect;
            return Area.Of(screen.LocalRect).Through(screen.ToWorld);
        }
    }

    internal static Canvas Above(Transform t)
    {
        for (; t is not null; t = t.Parent) if (t is UiRect { canvas: { } found }) return found;
        return null;
    }

    protected override void OnEnabled()
    {
        Rect.canvas = this;
        all.Add(this);
        SortedItems.Add(this);
        Fit();
    }

    protected override void OnDisabled()
    {
        if (ReferenceEquals(Rect.canvas, this)) Rect.canvas = null;
        all.Remove(this);
        SortedItems.Remove(this);
    }

    internal static void Reset() => all.Clear();
    internal static void FitAll() { for (int i = 0; i < all.Count; i++) all[i].Fit(); }

    /// <summary>Takes over the size of the picture and the place in front of the camera.</summary>
    internal void Fit()
    {
        if (!IsRunning || !IsRoot || IsBelowNewCanvas) return;
        Camera viewer = Viewer;
        Vector2 pixels = viewer != null ? new(viewer.PixelWidth, viewer.PixelHeight) : new(Platform.ScreenWidth, Platform.ScreenHeight);
        if (pixels.x <= 0 || pixels.y <= 0) return;
        factor = scaling is { IsRunning: true } ? scaling.Factor(pixels) : 1;

        UiRect rect = Rect;
        Vector2 size = pixels / factor, middle = new(0.5f, 0.5f);
        if (rect.Pivot != middle) rect.Pivot = middle;
        if (rect.Size != size) rect.SetSize(size);
        if (viewer == null)
        {
            Put(rect, pixels / 2, Quaternion.identity, factor);
            return;
        }
        float viewHeight = 2 * (viewer.Orthographic ? viewer.HalfHeight : planeDistance * MathF.Tan(viewer.FieldOfView * MathF.PI / 360));
        Put(rect, viewer.Transform.Position + viewer.Transform.Forward * planeDistance, viewer.Transform.Rotation, viewHeight / size.y);
    }

    static void Put(UiRect rect, Vector3 position, Quaternion rotation, float worldScale)
    {
        if (rect.Parent is { } parent) worldScale /= parent.WorldScale.y;
        Vector3 scale = new(worldScale, worldScale, worldScale);
        if (rect.LocalScale != scale) rect.LocalScale = scale;
        if (rect.Rotation != rotation) rect.Rotation = rotation;
        if (rect.Position != position) rect.Position = position;
    }

    void ISorted.Paint(Painter painter)
    {
        if (!DrawsAlone) return;
        new CanvasWalk(this, painter).Paint(Rect, CanvasGroup.AlphaAbove(Rect));
    }
}
