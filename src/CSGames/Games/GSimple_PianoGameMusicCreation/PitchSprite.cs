namespace CSGames;

/// <summary>One place on the written sheet.</summary>
public sealed class PitchSprite
{
    public const int Rest = -1, BarLine = -2;

    /// <summary>None where nothing is drawn.</summary>
    public Sprite beatNoteSprite;
    /// <summary>0 until the sheet gives it the tone that the child has found.</summary>
    public int pitch;
    public int noteType = 6;
}
