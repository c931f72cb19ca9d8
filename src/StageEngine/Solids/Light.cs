namespace StageEngine;

/// <summary>
/// Sunlight along the object's forward axis. The first three count; without any, solids are lit from above the camera's left shoulder.
/// </summary>
public sealed class Light : Component
{
    static readonly Color Daylight = new(0.56f, 0.56f, 0.6f);
    internal static readonly List<Light> Running = [];

    static Light() => FrameLoop.Beginning += () =>
    {
        Running.Clear();
        Ambient = Daylight;
    };

    /// <summary>What reaches every side. Whoever changes it puts it back.</summary>
    public static Color Ambient { get; set; } = Daylight;

    public Color Color { get; set; } = Color.white;
    public float Intensity { get; set; } = 0.55f;

    protected override void OnEnabled() => Running.Add(this);
    protected override void OnDisabled() => Running.Remove(this);
}
