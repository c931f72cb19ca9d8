namespace DravikMusical;

/// <summary>The box within which a dragged part may move.</summary>
public struct TranslateClamp
{
    public bool isClamp;
    /// <summary>0: the box stands in the world. 1: in the space of the part's parent.</summary>
    public int relativity;
    /// <summary>Its size and its centre.</summary>
    public Vector3 Bounds, BoundsOffset;

    public readonly Vector3 _minForearmPos => BoundsOffset - Bounds / 2;
    public readonly Vector3 _maxForearmPos => BoundsOffset + Bounds / 2;

    public readonly void Move(Transform part, Vector3 offset)
    {
        if (!isClamp) part.Position += offset;
        else if (relativity == 1) part.LocalPosition = Hold(part.LocalPosition + offset);
        else part.Position = Hold(part.Position + offset);
    }

    readonly Vector3 Hold(Vector3 at)
    {
        Vector3 low = _minForearmPos, high = _maxForearmPos;
        return new Vector3(Math.Clamp(at.x, low.x, high.x), Math.Clamp(at.y, low.y, high.y), Math.Clamp(at.z, low.z, high.z));
    }
}
