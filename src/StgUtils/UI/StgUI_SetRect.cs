/*
 * Turns a preset into anchors and pivot by a table lookup, then fits the size to the axes that
 * stretch and applies the offset. The SetRect overloads, for rectangles and components alike, end
 * in the one that takes a UiRect, width, height and offset; they return what they were called on,
 * so calls can be chained. SetAnchor can be used alone and leaves the size delta as it is, except
 * for the full stretch, which sets it to zero.
 */
using StageEngine;

namespace StgUtils;

/// <summary>
/// 1 to 4 are corners, 8 to 10 stretch across the width, 11 to 13 stretch over the height, and 15
/// does both. A new value needs an entry in Presets, and a place in the size rules of SetRect if it
/// stretches.
/// </summary>
public enum EAnchorType
{
    e00_center = 0,
    e01_左上 = 1,
    e02_右上 = 2,
    e03_右下 = 3,
    e04_左下 = 4,
    e08_横向 = 8,
    e09_横向上 = 9,
    e10_横向下 = 10,
    e11_竖向 = 11,
    e12_竖向左 = 12,
    e13_竖向右 = 13,
    e15_全部拉满 = 15,
}

/// <summary>Places a rectangle by a preset of anchors.</summary>
public static class StgUI_SetRect
{
    /// <summary>
    /// Min and Max are equal on an axis that keeps its own size and run from 0 to 1 on one that
    /// stretches. The offset moves the pivot, which for 12 is the upper left corner and for 13 the
    /// lower right one.
    /// </summary>
    static readonly Dictionary<EAnchorType, (Vector2 Min, Vector2 Max, Vector2 Pivot)> Presets = new()
    {
        [EAnchorType.e00_center] = (new(0.5f, 0.5f), new(0.5f, 0.5f), new(0.5f, 0.5f)),
        [EAnchorType.e01_左上] = (new(0, 1), new(0, 1), new(0, 1)),
        [EAnchorType.e02_右上] = (new(1, 1), new(1, 1), new(1, 1)),
        [EAnchorType.e03_右下] = (new(1, 0), new(1, 0), new(1, 0)),
        [EAnchorType.e04_左下] = (new(0, 0), new(0, 0), new(0, 0)),
        [EAnchorType.e08_横向] = (new(0, 0.5f), new(1, 0.5f), new(0.5f, 0.5f)),
        [EAnchorType.e09_横向上] = (new(0, 1), new(1, 1), new(0.5f, 1)),
        [EAnchorType.e10_横向下] = (new(0, 0), new(1, 0), new(0.5f, 0)),
        [EAnchorType.e11_竖向] = (new(0.5f, 0), new(0.5f, 1), new(0.5f, 0.5f)),
        [EAnchorType.e12_竖向左] = (new(0, 0), new(0, 1), new(0, 1)),
        [EAnchorType.e13_竖向右] = (new(1, 0), new(1, 1), new(1, 0)),
        [EAnchorType.e15_全部拉满] = (new(0, 0), new(1, 1), new(0.5f, 0.5f)),
    };

    public static UiRect SetRect(this UiRect rect, EAnchorType preset, float width, float height, Vector2 offset)
    {
        // A null rectangle is passed through, so a chain of calls on UiRect goes on without
        // effect.
        if (rect == null) return rect;

        rect.SizeDelta = new Vector2(width, height);
        rect.SetAnchor(preset);
        // The size delta is added to the span of the anchors, so zero on a stretched axis means
        // exactly the parent's extent. The size given for that axis is ignored: 200 by 20 across
        // the width becomes 0, 20.
        if (preset is EAnchorType.e08_横向 or EAnchorType.e09_横向上 or EAnchorType.e10_横向下) rect.SizeDelta = new Vector2(0, height);
        else if (preset is EAnchorType.e11_竖向 or EAnchorType.e12_竖向左 or EAnchorType.e13_竖向右) rect.SizeDelta = new Vector2(width, 0);
        else if (preset == EAnchorType.e15_全部拉满) rect.SizeDelta = FullSize(rect, width, height);
        rect.AnchoredPosition = offset;
        return rect;
    }

    /// <summary>
    /// Gives the size delta that makes a fully stretched rectangle come out at the wanted size now:
    /// 780 by 580 in a parent of 800 by 600 gives -20, -20. If either size is below 0.1, or the
    /// parent is no UiRect, the result is zero and the parent is filled on both axes. Since a
    /// difference is stored, a parent resized later keeps the margin, not the size.
    /// </summary>
    static Vector2 FullSize(UiRect rect, float width, float height)
    {
        if (Math.Abs(width) < 0.1f || Math.Abs(height) < 0.1f || rect.Parent is not UiRect parent) return Vector2.zero;
        return new Vector2(width, height) - parent.Size;
    }

    public static UiRect SetRect(this UiRect rect, EAnchorType preset, Rect r) =>
        rect.SetRect(preset, r.width, r.height, new Vector2(r.x, r.y));
    public static UiRect SetRect(this UiRect rect, EAnchorType preset, float width, float height) =>
        rect.SetRect(preset, width, height, Vector2.zero);
    public static UiRect SetRectParentFull(this UiRect rect, float width = 0, float height = 0) =>
        rect.SetRect(EAnchorType.e15_全部拉满, width, height, Vector2.zero);

    public static T SetRect<T>(this T component, EAnchorType preset, float width, float height, Vector2 offset) where T : Component
    {
        component.Rect.SetRect(preset, width, height, offset);
        return component;
    }

    public static T SetRect<T>(this T component, EAnchorType preset, Rect r) where T : Component =>
        component.SetRect(preset, r.width, r.height, new Vector2(r.x, r.y));
    public static T SetRect<T>(this T component, EAnchorType preset, float width, float height) where T : Component =>
        component.SetRect(preset, width, height, Vector2.zero);
    public static T SetRectParentFull<T>(this T component, float width = 0, float height = 0) where T : Component =>
        component.SetRect(EAnchorType.e15_全部拉满, width, height, Vector2.zero);

    public static UiRect SetAnchor(this UiRect rect, EAnchorType preset)
    {
        // A preset without a table entry leaves anchors and pivot as they were.
        if (rect == null || !Presets.TryGetValue(preset, out var p)) return rect;

        rect.AnchorMin = p.Min;
        rect.AnchorMax = p.Max;
        rect.Pivot = p.Pivot;
        if (preset == EAnchorType.e15_全部拉满) rect.SizeDelta = Vector2.zero;
        return rect;
    }

    public static T SetAnchor<T>(this T component, EAnchorType preset) where T : Component
    {
        component.Rect.SetAnchor(preset);
        return component;
    }

    /// <summary>
    /// Does the same as SetAnchor, so the anchors change along with the pivot.
    /// </summary>
    public static UiRect SetPivot(this UiRect rect, EAnchorType preset) => rect.SetAnchor(preset);
}
