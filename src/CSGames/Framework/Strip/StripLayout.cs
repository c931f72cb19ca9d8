namespace CSGames;

/// <summary>How a game wants its staff strip; lengths are layout units.</summary>
public sealed record StripLayout(float NoteWidth, float CursorOffset)
{
    public float LineSpace { get; init; } = 20;
    public float TrackSpace { get; init; } = 150;
    public int HeadMeasures { get; init; }
    public bool ShowsWords { get; init; }
    /// <summary>How much higher the words stand than under a staff.</summary>
    public float WordsRise { get; init; }
    public bool ShowsNotes { get; init; }
    public bool ShowsLines { get; init; }
    /// <summary>What stands on a beat goes by its pitch.</summary>
    public bool NamesThings { get; init; }
    /// <summary>The strip tells the ear of each beat that reaches the cursor.</summary>
    public bool Listens { get; init; }
}
