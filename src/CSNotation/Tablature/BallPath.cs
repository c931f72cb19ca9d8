using com.quorble.BGT.structs;

/// <summary>The hops of the ball over a tablature: in each beat one parabola from its first note to that of the next.</summary>
public sealed class BallPath
{
    /// <summary>For each beat: how much higher the next note lies, and how far the hop rises above the higher of the two.</summary>
    public readonly float[] beatParallaxArr, beatParallaxDetArr;
    /// <summary>For each beat: seconds and width of the way up (1) and of the way down (2).</summary>
    public readonly float[] beatTimeSlicedArr1, beatTimeSlicedArr2, beatWidthSlicedArr1, beatWidthSlicedArr2;

    readonly BeatRender[] beats;
    readonly float spaceHeight, radius;
    readonly int stringNum;

    public BallPath(BeatRender[] beats, float spaceHeight, int stringNum, float radius)
    {
        (this.beats, this.spaceHeight, this.stringNum, this.radius) = (beats, spaceHeight, stringNum, radius);
        int count = beats.Length;
        (beatParallaxArr, beatParallaxDetArr) = (new float[count], new float[count]);
        (beatTimeSlicedArr1, beatTimeSlicedArr2) = (new float[count], new float[count]);
        (beatWidthSlicedArr1, beatWidthSlicedArr2) = (new float[count], new float[count]);
        for (int i = 0; i < count; i++)
        {
            int stringsUp = i + 1 < count ? StringOf(i) - StringOf(i + 1) : 0;
            beatParallaxArr[i] = spaceHeight * stringsUp;
            beatParallaxDetArr[i] = spaceHeight * _calBeatRenderArrParallaxDet(beats[i].duration, Math.Abs(stringsUp));
            _calBeatRenderArrSlice(i);
        }
    }

    /// <summary>Heights along each beat, for drawing the path.</summary>
    public float[][] beatBallYArr => field ??= [.. Enumerable.Range(0, beats.Length).Select(_calBeatBallYArr)];

    int StringOf(int beat) => beats[beat] is { isEmpty: 0, noteRenderArr: [var first, ..] } ? first.index : 0;

    /// <summary>In string distances. A short note has no time for an arc when the way is long.</summary>
    static float _calBeatRenderArrParallaxDet(int duration, int strings)
    {
        if ((strings > 2 && duration > 7) || (strings > 0 && duration > 31)) return 0;
        return duration switch { 1 or 2 => 2, 4 or 8 or 16 or 32 or 64 => 4f / duration, _ => 0 };
    }

    void _calBeatRenderArrSlice(int i)
    {
        (float climb, float arc) = (beatParallaxArr[i], beatParallaxDetArr[i]);
        float up = MathF.Sqrt(arc + MathF.Max(climb, 0)), down = MathF.Sqrt(arc + MathF.Max(-climb, 0));
        float rising = climb == 0 ? 0.5f : up / (up + down);
        (beatTimeSlicedArr1[i], beatTimeSlicedArr2[i]) = (beats[i].beatTime * rising, beats[i].beatTime * (1 - rising));
        (beatWidthSlicedArr1[i], beatWidthSlicedArr2[i]) = (beats[i].beatWidth * rising, beats[i].beatWidth * (1 - rising));
    }

    float _calAccelerate(int i)
    {
        (float up, float down) = (beatTimeSlicedArr1[i], beatTimeSlicedArr2[i]);
        return (MathF.Abs(beatParallaxArr[i]) + 2 * beatParallaxDetArr[i]) * 2 / (up * up + down * down);
    }

    /// <summary>The height at a place of the score, looked for from a beat on; outside the score that of its start.</summary>
    public float _calBallYTT(float x, int fromBeat, out int beat)
    {
        beat = Math.Max(0, fromBeat);
        while (beat < beats.Length && (x < beats[beat].beatOffsetWidth || x >= beats[beat].beatOffsetWidth + beats[beat].beatWidth)) beat++;
        if (beat >= beats.Length) (beat, x) = (0, beats[0].beatOffsetWidth);

        float seconds = (x - beats[beat].beatOffsetWidth) * beats[beat].beatTime / beats[beat].beatWidth;
        float fromTop = seconds - beatTimeSlicedArr1[beat];
        float top = beatParallaxDetArr[beat] + MathF.Max(beatParallaxArr[beat], 0);
        float start = beats[beat].isEmpty != 0 ? spaceHeight * (stringNum - 0.5f) : spaceHeight * (stringNum - StringOf(beat)) - radius;
        return start + top - _calAccelerate(beat) * fromTop * fromTop / 2;
    }

    float[] _calBeatBallYArr(int beat)
    {
        int step = CCBeatNode.BeatBallPathWidth;
        return [.. Enumerable.Range(0, (int)(beats[beat].beatWidth / step))
            .Select(j => _calBallYTT(beats[beat].beatOffsetWidth + step * j, beat, out _))];
    }
}
