/*
 * Works out overlaps and bounds of pixel rectangles as plain values, leaving both inputs as they
 * were.
 */
namespace StageEngine;

/// <summary>A rectangle of whole pixels, from the lower left.</summary>
record struct ClipBox(int X, int Y, int Width, int Height)
{
    public readonly int Area => Width * Height;

    public readonly ClipBox Within(ClipBox other)
    {
        int x = Math.Max(X, other.X), y = Math.Max(Y, other.Y);
        int right = Math.Min(X + Width, other.X + other.Width), top = Math.Min(Y + Height, other.Y + other.Height);
        // Boxes that do not meet give zero, not a negative size: 0 to 2 within 5 to 7 has width 0.
        return new(x, y, Math.Max(0, right - x), Math.Max(0, top - y));
    }

    public readonly ClipBox Around(ClipBox other)
    {
        int x = Math.Min(X, other.X), y = Math.Min(Y, other.Y);
        return new(x, y, Math.Max(X + Width, other.X + other.Width) - x, Math.Max(Y + Height, other.Y + other.Height) - y);
    }
}
