namespace StageEngine;

/// <summary>
/// Fetches pictures of the screen for a film: asked for in one frame and taken in
/// a later one, so that nobody waits for the card.
/// </summary>
public sealed class ScreenReader(int width, int height) : IDisposable
{
    readonly RenderTarget scaled = new(width, height) { IsSmooth = false };
    uint buffer;

    /// <summary>After the frame was drawn.</summary>
    public void Ask()
    {
        if (!Gpu.IsReady) return;
        Drawing.CatchUp();
        Gpu.Copy(Drawing.Screen, scaled, 0, 0, width, height);
        Gpu.BeginRead(scaled, ref buffer);
    }

    /// <summary>From the lower left.</summary>
    public void Take(Span<Color32> pixels)
    {
        if (Gpu.IsReady && buffer != 0) Gpu.EndRead(buffer, pixels);
    }

    public void Dispose()
    {
        if (Gpu.IsReady) Gpu.DeleteBuffer(buffer);
        buffer = 0;
        EngineObject.DestroyNow(scaled);
    }
}
