namespace StageEngine;

/// <summary>
/// Shows what a camera sees in its raw image, as sharp as the window and with smooth edges.
/// The camera's screen points are then those of the device, so that a finger's place can be handed to it as it is.
/// </summary>
[Requires(typeof(RawImage))]
public sealed class SolidView : Component
{
    const int LargestSide = 4096;
    RenderTarget target;

    public Camera Camera { get; set; }

    protected override void OnEnabled() => Fit();
    protected override void OnLateFrame() => Fit();
    protected override void OnDisabled() => DropTarget();

    /// <summary>Runs by itself every frame; for those who need the camera's screen points at once.</summary>
    public void Fit()
    {
        RawImage image = Get<RawImage>();
        image.Enabled = Camera != null && Camera.IsRunning;
        if (!image.Enabled) return;

        Rect local = Rect.LocalRect;
        Vector2 low = ToScreen(local.xMin, local.yMin), size = ToScreen(local.xMax, local.yMax) - low;
        Camera.ScreenArea = new Rect(low.x, low.y, size.x, size.y);
        int width = Pixels(size.x), height = Pixels(size.y);
        if (target == null || target.Width != width || target.Height != height)
        {
            DropTarget();
            target = new RenderTarget(width, height) { IsSmooth = true };
        }
        image.Texture = Camera.Target = target;
    }

    Vector2 ToScreen(float x, float y) =>
        UiSpace.WorldToScreen(Object.GetInParents<Canvas>() is ISorted canvas ? canvas.OnlyCamera : null,
            Transform.ToWorldPoint(new(x, y)));

    static int Pixels(float length) => Math.Clamp((int)MathF.Round(length * Drawing.Density), 1, LargestSide);

    void DropTarget()
    {
        if (target != null) DestroyNow(target);
        target = null;
    }
}
