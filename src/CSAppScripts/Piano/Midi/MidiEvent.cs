namespace CSAppScripts;

/// <summary>A note begins or ends, so many milliseconds after the start of the score. Ordered by key.</summary>
/// <param name="isNeedStop">The note sounds until it is stopped.</param>
public sealed class MidiEvent(int type, int trackIndex, int key, int dynamic, int times, bool isNeedStop, int beatRenderIndex) : IComparable
{
    public const int Off = 0, On = 1;

    public readonly int type = type, trackIndex = trackIndex, key = key, dynamic = dynamic,
        times = times, beatRenderIndex = beatRenderIndex;
    public readonly bool isNeedStop = isNeedStop;

    public int CompareTo(object obj) =>
        obj is MidiEvent other ? key.CompareTo(other.key) : throw new ArgumentException("obj is not a MidiEvent");

    public override string ToString() =>
        $"type: {type}, trackIndex: {trackIndex}, key: {key}, dynamic: {dynamic}, times: {times}, isNeedStop: {isNeedStop}";
}

/// <summary>The events of one moment.</summary>
public sealed class MidiEventChain
{
    public List<MidiEvent> chain { get; } = [];
    public int Length => chain.Count;

    /// <summary>Behind those of the same key, so that a repeated note ends before it begins again.</summary>
    public void Add(MidiEvent added) => chain.Insert(chain.FindLastIndex(known => known.CompareTo(added) <= 0) + 1, added);
}
