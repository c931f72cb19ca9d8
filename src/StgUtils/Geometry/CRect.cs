/*
 * Returns the x and y of a rect as a vector, without its size.
 */
using StageEngine;

namespace StgUtils;

public static class CRect
{
    public static Vector2 Offect(Rect rect) => new(rect.x, rect.y);
}
