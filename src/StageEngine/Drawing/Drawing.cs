namespace StageEngine;

/// <summary>The picture as a whole.</summary>
public static class Drawing
{
    /// <summary>Real pixels for each pixel of the device: the window may show it larger or smaller.</summary>
    public static float Density { get; internal set; } = 1;
}
