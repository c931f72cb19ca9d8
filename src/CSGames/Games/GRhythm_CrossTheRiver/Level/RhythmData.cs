using com.quorble.BGT.structs;

namespace CrossTheRiver;

/// <summary>The beats of one rhythm box. Boxes with the same rhythm are equal.</summary>
public sealed record RhythmData
{
    public BeatRender[] beatRenderArr;
    /// <summary>The beats' keys, such as "1004_8".</summary>
    public string rhythmKey;
    public int[] durationArr;
    /// <summary>In quarter notes.</summary>
    public int boxLength;

    public bool Equals(RhythmData other) => rhythmKey == other?.rhythmKey;
    public override int GetHashCode() => rhythmKey.GetHashCode();
    public override string ToString() => rhythmKey;
}
