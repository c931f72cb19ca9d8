using StageEngine;

namespace CSNotation;

/// <summary>A place on a neck.</summary>
public sealed class Point : Component
{
    public const int StringEnd = -2;

    /// <summary>x is the fret from 0, or <see cref="StringEnd"/>; y is the string from 1.</summary>
    public Vector2 point;
}
