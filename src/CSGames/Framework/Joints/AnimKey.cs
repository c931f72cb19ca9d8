namespace CSGames;

/// <summary>A place that a keyed movement passes.</summary>
public sealed class AnimKey(float timePoint, Vector3 pos, float weight)
{
    public Vector3 pos = pos;
    public float weight = weight;
    /// <summary>As a share of the movement's time.</summary>
    public float timePoint = timePoint;
    /// <summary>Samples of the stretch that ends here; the movement works it out.</summary>
    public int _unitCount;

    public override string ToString() => FormattableString.Invariant($"({pos.x:0.0000}, {pos.y:0.0000}, {pos.z:0.0000})");
}
