namespace CSGames;

/// <summary>A passage of a piece that can be played by itself. With the defaults it is the whole piece.</summary>
public sealed record segmentData
{
    public int segmentIndex { get; init; } = -1;
    public string segmentName { get; init; } = "默认";
    public int segmentMeasureStartIndex { get; init; }
    public int segmentMeasureEndIndex { get; init; } = -1;
    public float segmentVideoStartTime { get; init; }
    public float segmentVideoEndTime { get; init; } = -1;
    /// <summary>Places on the strip.</summary>
    public float segmentOffsetStart { get; init; }
    public float segmentOffsetEnd { get; init; } = -1;

    public static segmentData Creat() => new();
}
