using com.quorble.BGT.structs;

namespace CSNotation;

/// <summary>The widths of the pieces that a score is practised in. Ends beyond the score count as its end.</summary>
public static class StripSegments
{
    /// <summary>The last segment reaches this far past its last beat, or ends this far before the last bar line.</summary>
    public const float PastLastBeat = 71, BeforeEnd = 10;

    /// <param name="ends">For each segment the beat that follows its last one.</param>
    public static float[] ByBeats(in TrackRender track, int firstBeat, int[] ends)
    {
        (float[] offsets, float total) = (track.beatWidthOffsetArr, track.totalWidth);
        float OffsetOf(int beat) => beat < offsets.Length ? offsets[Math.Max(0, beat)] : total;

        var widths = new float[ends.Length];
        float start = OffsetOf(firstBeat);
        for (int i = 0; i < ends.Length; i++)
        {
            float end = i > 0 && i == ends.Length - 1 ? OffsetOf(ends[i] - 1) + PastLastBeat : OffsetOf(ends[i]);
            widths[i] = MathF.Max(0, MathF.Min(end, total - BeforeEnd) - start);
            start += widths[i];
        }
        return widths;
    }

    /// <param name="splitOf">Where the bar line stands before a measure's first note.</param>
    public static float[] ByMeasures(in TrackRender track, int firstMeasure, int[] counts, Func<int, float> splitOf)
    {
        var widths = new float[counts.Length];
        for (int i = 0, measure = firstMeasure; i < counts.Length; i++)
        {
            float start = BarLine(track, measure, splitOf);
            measure += Math.Max(0, counts[i]);
            widths[i] = BarLine(track, measure, splitOf) - start;
        }
        return widths;
    }

    public static float BarLine(in TrackRender track, int measure, Func<int, float> splitOf) => measure < track.measureRenderLength
        ? track.measureWidthOffsetArr[measure] - MathF.Abs(splitOf(measure))
        : track.totalWidth - BeforeEnd;

    /// <summary>Where each segment begins, and after them where the last one ends.</summary>
    public static float[] Starts(float first, float[] widths)
    {
        var starts = new float[widths.Length + 1];
        starts[0] = first;
        for (int i = 0; i < widths.Length; i++) starts[i + 1] = starts[i] + widths[i];
        return starts;
    }
}
