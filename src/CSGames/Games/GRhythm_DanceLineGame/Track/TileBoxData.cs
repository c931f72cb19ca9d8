namespace DanceLineGame;

/// <param name="tune">1 to 7.</param>
/// <param name="length">In units of the path.</param>
public sealed record BeatData(int tune, float length);

/// <summary>The piece of path that lasts one beat.</summary>
public sealed class TileBoxData
{
    public int id, tune;
    public float length;
    public Vector3 direct, pos, scale;

    /// <summary>How far along the path it begins: the path only ever runs along x and z.</summary>
    public float Distance => pos.x + pos.z;
}
