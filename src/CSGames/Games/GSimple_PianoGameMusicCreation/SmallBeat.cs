namespace CSGames;

/// <summary>The lengths of one beat's notes in seconds, 0 where none stands; or the types of a measure's beats.</summary>
public sealed class SmallBeat
{
    public int curSmallBeat;
    public readonly List<float> smallOneList = [];
}
