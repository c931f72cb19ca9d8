namespace StageEngine;

/// <summary>
/// A rectangle placed by anchors in its parent. Size and place are settled at once when anything they
/// depend on changes, so they can be read in the same call.
/// </summary>
public class UiRect : Transform
{
    Vector2 anchorMin = new(0.5f, 0.5f), anchorMax = new(0.5f, 0.5f), pivot = new(0.5f, 0.5f);
    Vector2 anchoredPosition, sizeDelta = new(100, 100), size = new(100, 100), wishedSize = new(100, 100);

    // What the frame's walks ask of this object, entered by the components themselves.
    internal Graphic graphic;
    internal Canvas canvas;
    internal CanvasGroup group;
    internal RectMask clip;
    internal ShapeMask shape;
    internal LayoutGroup layout;
    internal LayoutItem item;
    internal SizeFitter fitter;
    internal AspectFitter aspect;
    internal bool layoutQueued;

    public Vector2 AnchorMin { get => anchorMin; set { anchorMin = value; Settle(); } }
    public Vector2 AnchorMax { get => anchorMax; set { anchorMax = value; Settle(); } }
    public Vector2 Pivot
    {
        get => pivot;
        set
        {
            if (pivot == value) return;
            pivot = value;
            Settle(true);
        }
    }
    public Vector2 AnchoredPosition { get => anchoredPosition; set { anchoredPosition = value; Settle(); } }
    public Vector3 AnchoredPosition3D
    {
        get => new(anchoredPosition.x, anchoredPosition.y, LocalPosition.z);
        set
        {
            if (LocalPosition.z != value.z) PlaceLocal(LocalPosition with { z = value.z });
            AnchoredPosition = value;
        }
    }
    /// <summary>Size beyond what the anchors span: the size itself while they lie together.</summary>
    public Vector2 SizeDelta { get => sizeDelta; set { sizeDelta = wishedSize = value; Settle(); } }
    /// <summary>The size that was asked for, whatever a layout has made of it.</summary>
    internal Vector2 WishedSize => wishedSize;
    /// <summary>From the lower left anchor to the lower left corner.</summary>
    public Vector2 OffsetMin
    {
        get => anchoredPosition - sizeDelta * pivot;
        set
        {
            Vector2 by = value - OffsetMin;
            sizeDelta = wishedSize = sizeDelta - by;
            anchoredPosition += by * (Vector2.one - pivot);
            Settle();
        }
    }
    /// <summary>From the upper right anchor to the upper right corner.</summary>
    public Vector2 OffsetMax
    {
        get => anchoredPosition + sizeDelta * (Vector2.one - pivot);
        set
        {
            Vector2 by = value - OffsetMax;
            sizeDelta = wishedSize = sizeDelta + by;
            anchoredPosition += by * pivot;
            Settle();
        }
    }
    /// <summary>In local space, from the pivot.</summary>
    public Rect LocalRect => new(-pivot.x * size.x, -pivot.y * size.y, size.x, size.y);
    public Vector2 Size => size;

    /// <summary>Lower left, upper left, upper right, lower right.</summary>
    public void WorldCorners(Span<Vector3> into)
    {
        Rect r = LocalRect;
        into[0] = ToWorldPoint(new Vector3(r.xMin, r.yMin));
        into[1] = ToWorldPoint(new Vector3(r.xMin, r.yMax));
        into[2] = ToWorldPoint(new Vector3(r.xMax, r.yMax));
        into[3] = ToWorldPoint(new Vector3(r.xMax, r.yMin));
    }

    /// <summary>Gives the rect this real size whatever its anchors span.</summary>
    public void SetSize(Vector2 wanted) => SizeDelta = sizeDelta + wanted - size;

    /// <summary>Anchors to a point of the parent and sets place and size in one step.</summary>
    internal void Place(Vector2 anchor, Vector2 position, Vector2 newSize)
    {
        if (anchorMin == anchor && anchorMax == anchor && anchoredPosition == position && sizeDelta == newSize) return;
        anchorMin = anchorMax = anchor;
        anchoredPosition = position;
        sizeDelta = newSize;
        Settle();
    }

    Vector2 ParentSize => Parent is UiRect parent ? parent.size : Vector2.zero;

    Vector2 AnchorReference(Vector2 parentSize)
    {
        Vector2 parentPivot = Parent is UiRect parent ? parent.pivot : Vector2.zero;
        return parentSize * (anchorMin + (anchorMax - anchorMin) * pivot - parentPivot);
    }

    void Settle(bool pivotMoved = false)
    {
        Vector2 parentSize = ParentSize;
        Vector2 place = AnchorReference(parentSize) + anchoredPosition;
        Vector3 local = LocalPosition;
        if (local.x != place.x || local.y != place.y) PlaceLocal(new Vector3(place.x, place.y, local.z));

        Vector2 newSize = (anchorMax - anchorMin) * parentSize + sizeDelta;
        bool resized = newSize != size;
        if (!resized && !pivotMoved) return;
        size = newSize;
        ForgetReach();
        if (graphic is not null) graphic.MarkDirty();
        for (int i = 0; i < ChildCount; i++) if (Child(i) is UiRect child) child.Settle();
        if (resized) Layout.Changed(this);
    }

    protected override void LocalPositionWritten()
    {
        Vector3 local = LocalPosition;
        anchoredPosition = new Vector2(local.x, local.y) - AnchorReference(ParentSize);
    }

    protected override void ParentChanged()
    {
        Settle();
        Layout.Changed(this);
    }

    protected override void ChildrenChanged()
    {
        base.ChildrenChanged();
        Layout.Changed(this);
    }

    protected override void CopyPlace(Transform from)
    {
        base.CopyPlace(from);
        if (from is not UiRect other) return;
        (anchorMin, anchorMax, pivot) = (other.anchorMin, other.anchorMax, other.pivot);
        (anchoredPosition, sizeDelta, size, wishedSize) = (other.anchoredPosition, other.sizeDelta, other.size, other.wishedSize);
    }
}
