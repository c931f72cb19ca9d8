namespace DanceLineGame;

public sealed class TileMountain : VDComponent
{
    /// <summary>Beside the path and below it, on alternate sides; a tile always gets the same distance.</summary>
    public void SetPos(int direct, int seed)
    {
        root.Active = true;
        int aside = new Random(seed).Next(4, 16) * (direct % 4 == 1 ? 1 : -1);
        transRoot.LocalPosition = new(aside, -2, -aside);
        transRoot.LocalEulerAngles = Vector3.zero;
    }
}
