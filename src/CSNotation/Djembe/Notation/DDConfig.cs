namespace CSNotation;

/// <summary>The fixed measures of djembe notation.</summary>
public static class DDConfig
{
    public const int headMeasureNum = 1;
    public const float spaceHeight = 20, baseNoteWidth = 55.583332f, globalScale = 0.53f;
    /// <summary>Of a bar line.</summary>
    public const float measureHeight = spaceHeight * 4;
    /// <summary>Where stems end and the first beam lies.</summary>
    public const float beatEndY = spaceHeight * 3.5f;
}
