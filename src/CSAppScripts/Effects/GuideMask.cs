/*
 * Draws a frame of four bands around a rectangular hole and lets touches through only there. Init
 * must run first, since it finds the child that marks the hole; Play then lays that child over a
 * widget, and Close hides the whole mask. FindHole turns the child's corners into local points, at
 * once in Play and again every late frame, and requests a new mesh only when they moved. BuildMesh
 * draws from those stored corners, while HitFilter asks the child's rect directly.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Covers its rect but for a hole over one widget, which alone can be touched. Its child "TargetArea" is that hole.</summary>
public sealed class GuideMask : Graphic
{
    /// <summary>
    /// Indices into the eight points of BuildMesh, two triangles per band: bottom, right, top,
    /// left. No triangle covers the hole 1, 2, 4, 6, so the order of the points and this table must
    /// change together.
    /// </summary>
    static readonly int[] Triangles = [0, 1, 2, 2, 3, 0, 3, 2, 4, 4, 5, 3, 6, 7, 5, 5, 4, 6, 7, 6, 1, 1, 0, 7];

    /// <summary>The one that was set up last.</summary>
    public static GuideMask Self;

    UiRect _target, _targetArea;
    Vector2 _targetMin, _targetMax;

    public void Init()
    {
        _targetArea = (UiRect)Transform.Find("TargetArea");
        Self = this;
        Close();
    }

    public void Close() => Object.Active = false;

    public void Play(UiRect target)
    {
        Object.Active = true;
        // The widget may sit under another canvas and camera, so its position travels through
        // screen space: out with its own camera, in with the mask's.
        Vector2 onScreen = UiSpace.WorldToScreen(CameraOf(target), target.Position);
        if (!UiSpace.ScreenToLocal(Rect, onScreen, CameraOf(Rect), out Vector2 local))
        {
            Close();
            return;
        }
        // The real size, since anchors that stretch would mean something else under the mask.
        (_targetArea.AnchorMin, _targetArea.AnchorMax, _targetArea.Pivot) = (target.AnchorMin, target.AnchorMax, target.Pivot);
        _targetArea.SetSize(target.Size);
        // LocalPosition places the pivot, so this fits only because the widget's pivot was copied
        // above.
        _targetArea.LocalPosition = local;
        // The hole follows the child, not the widget. If the widget moves later, Play has to be
        // called again.
        _target = _targetArea;
        FindHole();
    }

    /// <summary>
    /// The camera for screen conversions: that of the root canvas in Camera mode, null for its
    /// other modes, and the main camera for a rect outside a canvas.
    /// </summary>
    static Camera CameraOf(UiRect rect)
    {
        Canvas canvas = rect.Object.GetInParents<Canvas>();
        if (canvas == null) return Camera.Main;
        return canvas.RootCanvas.Mode == CanvasMode.Camera ? canvas.RootCanvas.Camera : null;
    }

    protected override void OnLateFrame() => FindHole();

    void FindHole()
    {
        // Without an active target both corners stay at zero, the hole shrinks to a point and the
        // bands cover everything.
        Vector2 min = Vector2.zero, max = Vector2.zero;
        if (_target != null && _target.Object.Active)
        {
            Span<Vector3> corners = stackalloc Vector3[4];
            _target.WorldCorners(corners);
            (min, max) = (Rect.ToLocalPoint(corners[0]), Rect.ToLocalPoint(corners[2]));
        }
        // Squared lengths: 1e-10 means a move of 0.00001 units. Smaller moves of both corners are
        // ignored, so a resting hole does not rebuild the mesh every frame.
        if ((min - _targetMin).LengthSquared < 1e-10f && (max - _targetMax).LengthSquared < 1e-10f) return;
        (_targetMin, _targetMax) = (min, max);
        MarkDirty();
    }

    protected override void BuildMesh(MeshBuilder mesh)
    {
        Rect all = Rect.LocalRect;
        ReadOnlySpan<Vector2> points =
        [
            new(all.xMin, all.yMin), _targetMin, new(_targetMax.x, _targetMin.y), new(all.xMax, all.yMin),
            _targetMax, new(all.xMax, all.yMax), new(_targetMin.x, _targetMax.y), new(all.xMin, all.yMax),
        ];
        mesh.Use(Texture.White);
        foreach (Vector2 point in points) mesh.Add(point, Vector2.zero, Color.white);
        mesh.Triangles.AddRange(Triangles);
    }

    /// <summary>
    /// True outside the hole, where the mask takes the touch; false inside, where it passes to what
    /// lies below. Before Init there is no hole and every touch is taken.
    /// </summary>
    public override bool HitFilter(Vector2 screenPoint, Camera camera) =>
        _targetArea == null || !UiSpace.ScreenToLocal(_targetArea, screenPoint, camera, out Vector2 at)
            || !_targetArea.LocalRect.Contains(at);
}
