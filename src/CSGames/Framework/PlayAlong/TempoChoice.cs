namespace CSGames;

/// <summary>Which speed and backing track go with a score's tempo and the one that a part asks for.</summary>
public delegate TempoChoice TempoTable(int written, int asked);

/// <param name="Speed">Of the staff; 1 is the score's own.</param>
/// <param name="IsSlowTrack">The part's own backing track is heard in place of the material's.</param>
public readonly record struct TempoChoice(float Speed, bool IsSlowTrack)
{
    /// <summary>Also for what a table has no row for.</summary>
    public static readonly TempoChoice AsWritten = new(1, false);

    static TempoChoice Slow(int written, int asked) => new((float)asked / written, true);
    static TempoChoice Normal(int written, int asked) => new((float)asked / written, false);

    public static TempoChoice Piano(int written, int asked) => (written, asked) switch
    {
        ( <= 0, _) or (_, <= 0) => AsWritten,
        ( <= 60 or 70, 60) or ( > 70, _) => Slow(written, asked),
        ( <= 60, 70) => Normal(written, asked),
        ( < 60, < 60) => asked < written ? Slow(written, asked) : Normal(written, asked),
        _ => AsWritten,
    };

    public static TempoChoice Keyboard(int written, int asked) =>
        written is > 0 and < 60 && asked == 55 ? Slow(written, asked) : Piano(written, asked);

    public static TempoChoice GrandStaff(int written, int asked) =>
        written > 70 && asked is < 70 and not 60 ? AsWritten : Piano(written, asked);

    /// <summary>The material's own track can be heard with a part that asks for this tempo.</summary>
    public static bool SuitsOwnTrack(int written, int asked) =>
        asked <= 0 || (written, asked) is ( > 0 and <= 60 or 70, 70) || written is > 0 and < 60 && asked < 60 && asked > written;

    /// <summary>A slow score keeps its speed when none is asked for, and still has the part's own track.</summary>
    public static TempoChoice MouthOrgan(int written, int asked) =>
        written <= 0 || asked <= 0 ? new(1, written is > 0 and <= 70) : Slow(written, asked);
}
