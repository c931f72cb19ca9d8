using System.Numerics;

namespace StageEngine;

public sealed class Camera : Component
{
    /// <summary>The layer of sprites and labels that stand among solids; usual cameras leave it out.</summary>
    public const int SpaceLayer = 30;

    static readonly List<Camera> running = [];

    static Camera() => FrameLoop.Beginning += running.Clear;

    /// <summary>The one tagged "MainCamera", else the first that draws to the screen.</summary>
    public static Camera Main =>
        running.Find(c => c.Object.Tag == "MainCamera") is { } tagged ? tagged : running.Find(c => c.Target is null && !c.WaitsForTarget);

    internal static List<Camera> Running => running;

    public bool Orthographic { get; set; } = true;
    /// <summary>Half the height of the view in world units.</summary>
    public float HalfHeight { get; set; } = 5;
    /// <summary>Vertical, in degrees.</summary>
    public float FieldOfView { get; set; } = 60;
    public float Near { get; set; } = 0.3f;
    public float Far { get; set; } = 1000;
    /// <summary>Cameras draw from the lowest to the highest.</summary>
    public float Depth { get; set; }
    public Color Background { get; set; } = Color.black;
    public bool ClearsColor { get; set; } = true;
    /// <summary>A bit for each object layer that it sees.</summary>
    public int LayerMask { get; set; } = ~(1 << SpaceLayer);
    /// <summary>A bit for each layer whose solids it sees.</summary>
    public int SolidLayers { get; set; }
    /// <summary>Of every <see cref="SolidOutline"/> that it sees; clear for none.</summary>
    public Color OutlineColor { get; set; }
    /// <summary>Solids fade into it between the two distances; clear for no fog. Needs perspective.</summary>
    public Color FogColor { get; set; }
    public float FogStart { get; set; }
    public float FogEnd { get; set; } = 100;
    /// <summary>Without a target it draws nothing, rather than to the screen.</summary>
    public bool NeedsTarget { get; set; }
    internal bool WaitsForTarget => NeedsTarget && Target == null;
    /// <summary>Where on the device's screen its target is shown, if screen points are to be counted from there.</summary>
    [NotCopied] public Rect? ScreenArea { get; set; }
    internal Rect ShownArea => ScreenArea ?? new Rect(0, 0, PixelWidth, PixelHeight);
    /// <summary>Null for the screen.</summary>
    public RenderTarget Target { get; set; }

    public int PixelWidth => Target == null ? Platform.ScreenWidth : Target.Width;
    public int PixelHeight => Target == null ? Platform.ScreenHeight : Target.Height;
    float Aspect => (float)PixelWidth / PixelHeight;
    /// <summary>Half the height of what is seen at this distance.</summary>
    internal float HalfHeightAt(float distance) => Orthographic ? HalfHeight : distance * MathF.Tan(FieldOfView * MathF.PI / 360);

    protected override void OnEnabled() => running.Add(this);
    protected override void OnDisabled() => running.Remove(this);

    /// <summary>Scale and parents' scale do not count: a camera has a place and a direction.</summary>
    Matrix4x4 ToView
    {
        get
        {
            Vector3 p = Transform.Position;
            return Matrix4x4.CreateTranslation(-p.x, -p.y, -p.z) * Matrix4x4.CreateFromQuaternion(Quaternion.Inverse(Transform.Rotation));
        }
    }

    internal Matrix4x4 ToClip
    {
        get
        {
            float height = HalfHeightAt(1), width = height * Aspect, span = Far - Near;
            Matrix4x4 lens = default;
            lens.M11 = 1 / width;
            lens.M22 = 1 / height;
            if (Orthographic)
            {
                lens.M33 = 2 / span;
                lens.M43 = -(Far + Near) / span;
                lens.M44 = 1;
            }
            else
            {
                lens.M33 = (Far + Near) / span;
                lens.M34 = 1;
                lens.M43 = -2 * Far * Near / span;
            }
            return ToView * lens;
        }
    }

    Vector3 ToViewPoint(Vector3 world) => Quaternion.Inverse(Transform.Rotation) * (world - Transform.Position);

    /// <summary>0 to 1 from the lower left; z is the distance from the camera.</summary>
    public Vector3 WorldToViewport(Vector3 world)
    {
        Vector3 p = ToViewPoint(world);
        float height = HalfHeightAt(p.z);
        if (height == 0) return new Vector3(0.5f, 0.5f, p.z);
        return new Vector3(0.5f + p.x / (2 * height * Aspect), 0.5f + p.y / (2 * height), p.z);
    }

    /// <summary>Pixels from the lower left; z is the distance from the camera.</summary>
    public Vector3 WorldToScreen(Vector3 world)
    {
        Vector3 p = WorldToViewport(world);
        Rect area = ShownArea;
        return new Vector3(area.x + p.x * area.width, area.y + p.y * area.height, p.z);
    }

    public Vector3 ScreenToWorld(Vector3 screen)
    {
        float height = HalfHeightAt(screen.z);
        Rect area = ShownArea;
        float across = (screen.x - area.x) / area.width * 2 - 1, up = (screen.y - area.y) / area.height * 2 - 1;
        var view = new Vector3(across * height * Aspect, up * height, screen.z);
        return Transform.Position + Transform.Rotation * view;
    }

    /// <summary>Into the scene through a point of the screen.</summary>
    public Ray RayThrough(Vector2 screen)
    {
        Vector3 near = ScreenToWorld(new Vector3(screen.x, screen.y, Near));
        return new Ray(near, ScreenToWorld(new Vector3(screen.x, screen.y, Near + 100)) - near);
    }

    /// <summary>Draws what it sees at once, into its target or over the screen.</summary>
    public void RenderNow() => Drawing.Render(this);
}
