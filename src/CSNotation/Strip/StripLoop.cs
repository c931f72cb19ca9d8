using com.quorble.BGT.structs;

namespace CSNotation;

/// <summary>Measures that are played again and again.</summary>
public sealed class StripLoop
{
    public bool IsOn { get; private set; }
    public int FromMeasure { get; private set; }
    public int ToMeasure { get; private set; }

    public float Start(in TrackRender track) => track.measureWidthOffsetArr[FromMeasure];
    public float End(in TrackRender track) => track.measureWidthOffsetArr[ToMeasure] + track.measureWidthArr[ToMeasure];

    /// <summary>Returns the measure that should come into view, because its end of the loop has moved; -1 when neither has.</summary>
    public int Set(int fromMeasure, int toMeasure)
    {
        int moved = toMeasure != ToMeasure ? toMeasure : fromMeasure != FromMeasure ? fromMeasure : -1;
        (IsOn, FromMeasure, ToMeasure) = (true, fromMeasure, toMeasure);
        return moved;
    }

    public void Clear() => IsOn = false;
}
