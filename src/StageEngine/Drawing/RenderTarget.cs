namespace StageEngine;

/// <summary>A texture that cameras draw into. Its pixels are read back from the graphics card.</summary>
public sealed class RenderTarget : Texture
{
    public RenderTarget(int width, int height) : base(width, height) => Changed = false;

    /// <summary>Edges are drawn smoothly.</summary>
    public bool IsSmooth { get; init; } = Gpu.IsCard;

    public override Color32[] GetPixels()
    {
        if (!Gpu.IsReady) return base.GetPixels();
        Drawing.CatchUp();
        return Gpu.Read(this);
    }
    public override void SetPixels(ReadOnlySpan<Color32> source) =>
        throw new NotSupportedException("Cameras draw into a render target; pixels can only be read.");
}
