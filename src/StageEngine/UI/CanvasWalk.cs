/*
 * Paints each rect's own graphic, then its children in order, so later ones lie on top. Alpha is
 * passed down as an argument, while clip is a field narrowed and put back around each clipped
 * subtree.
 */
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>Goes through one canvas in drawing order, depth first, and paints it.</summary>
struct CanvasWalk(Canvas canvas, Painter painter)
{
    Area clip = canvas.Sight;

    public void Paint(Transform node, float alpha)
    {
        if (node is not UiRect rect) { PaintChildren(node, alpha); return; }
        // A nested canvas that sorts on its own is painted by its own walk; here it would appear
        // twice.
        if (rect.canvas is { OverrideSorting: true } own && !ReferenceEquals(own, canvas)) return;
        if (rect.group is { } group) alpha = group.IgnoreParents ? group.Alpha : alpha * group.Alpha;

        Graphic graphic = rect.graphic;
        bool masks = rect.shape is not null && graphic is not null;
        if (graphic is not null && (!masks || rect.shape.ShowGraphic)) graphic.Paint(painter, alpha, clip);
        if (rect.ChildCount == 0) return;

        // Pushed after the graphic itself is painted, so the mask applies only to the children.
        if (masks) painter.PushMask(graphic.Mesh, rect.ToWorld);
        if (rect.clip is null) PaintChildren(rect, alpha);
        else
        {
            Area before = clip;
            Matrix4x4 toWorld = rect.ToWorld;
            clip = clip.And(Area.Of(rect.LocalRect).Through(toWorld));
            painter.PushClip(rect.LocalRect, toWorld);
            if (!clip.IsEmpty) PaintChildren(rect, alpha);
            painter.PopClip();
            // Siblings that follow must see the wider area again.
            clip = before;
        }
        if (masks) painter.PopMask();
    }

    void PaintChildren(Transform node, float alpha)
    {
        int count = node.ChildCount;
        if (count == 0) return;
        // Reach.InParent answers in this node's space, so the clip is brought there once for all
        // children. Under a turned node it becomes everything, and no child is left out.
        Area seen = clip.Into(node.ToWorld);
        for (int i = 0; i < count; i++)
        {
            Transform child = node.Child(i);
            if (child.Object.Active && !seen.Misses(Reach.InParent(child))) Paint(child, alpha);
        }
    }
}
