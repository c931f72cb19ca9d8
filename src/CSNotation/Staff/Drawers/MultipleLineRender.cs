namespace com.quorble.MusicalNotation;

/// <summary>What one line of a page holds. The arrays have an entry for the upper and one for the lower staff.</summary>
public sealed class MultipleLineRender
{
    public int index;
    /// <summary>The line's own height, and that of the lines above it.</summary>
    public float lineHeight, lineOffsetHeight;
    public int measureStartIndex, measureEndIndex;
    public int[] beatStartIndexArr = new int[2], beatEndIndexArr = new int[2];
    public List<BeatMark>[] octaveABRenderListArr = [[], []], crescendoRenderListArr = [[], []], letRingRenderListArr = [[], []];
    public List<BeatMark>[] vibratoRenderListArr = [[], []], trillRenderListArr = [[], []], torusRenderListArr = [[], []];

    /// <summary>In the order of <see cref="BeatMark.Kinds"/>.</summary>
    public List<BeatMark>[][] Marks =>
        [octaveABRenderListArr, crescendoRenderListArr, letRingRenderListArr, vibratoRenderListArr, trillRenderListArr, torusRenderListArr];
}
