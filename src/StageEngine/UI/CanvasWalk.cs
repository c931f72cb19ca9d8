using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>Goes through one canvas in drawing order, depth first, and paints it.</summary>
struct CanvasWalk(Canvas canvas, Painter painter)
{
    Area clip = Area.Everything;

    public void Paint(Transform node, float alpha)
    {
        if (node is not UiRect rect) { PaintChildren(node, alpha); return; }
        if (rect.canvas is { OverrideSorting: true } own && !ReferenceEquals(own, canvas)) return;
        if (rect.group is { } group) alpha = group.IgnoreParents ? group.Alpha : alpha * group.Alpha;

        Graphic graphic = rect.graphic;
        bool masks = rect.shape is not null && graphic is not null;
        if (graphic is not null && (!masks || rect.shape.ShowGraphic)) graphic.Paint(painter, alpha, clip);
        if (rect.ChildCount == 0) return;

        if (masks) painter.PushMask(graphic.Mesh, rect.ToWorld);
        if (rect.clip is null) PaintChildren(rect, alpha);
        else
        {
            Area before = clip;
            Matrix4x4 toWorld = rect.ToWorld;
            clip = clip.And(Area.Of(rect.LocalRect, toWorld));
            painter.PushClip(rect.LocalRect, toWorld);
            if (!clip.IsEmpty) PaintChildren(rect, alpha);
            painter.PopClip();
            clip = before;
        }
        if (masks) painter.PopMask();
    }

    void PaintChildren(Transform node, float alpha)
    {
        int count = node.ChildCount;
        for (int i = 0; i < count; i++)
        {
            Transform child = node.Child(i);
            if (child.Object.Active) Paint(child, alpha);
        }
    }
}

/// <summary>Bounds in the world's x and y, for leaving out what no clip lets through.</summary>
readonly record struct Area(float Left, float Bottom, float Right, float Top)
{
    public static Area Everything => new(float.MinValue, float.MinValue, float.MaxValue, float.MaxValue);
    public bool IsEmpty => Right <= Left || Top <= Bottom;
    public bool Misses(in Area o) => o.Right < Left || o.Left > Right || o.Top < Bottom || o.Bottom > Top;
    public Area And(in Area o) => new(MathF.Max(Left, o.Left), MathF.Max(Bottom, o.Bottom), MathF.Min(Right, o.Right), MathF.Min(Top, o.Top));

    public static Area Of(Rect local, in Matrix4x4 m)
    {
        float hw = local.width / 2, hh = local.height / 2, cx = local.x + hw, cy = local.y + hh;
        float x = cx * m.M11 + cy * m.M21 + m.M41, y = cx * m.M12 + cy * m.M22 + m.M42;
        float w = MathF.Abs(hw * m.M11) + MathF.Abs(hh * m.M21), h = MathF.Abs(hw * m.M12) + MathF.Abs(hh * m.M22);
        return new(x - w, y - h, x + w, y + h);
    }
}
