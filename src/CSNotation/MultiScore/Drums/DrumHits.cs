namespace MultiScore;

/// <summary>Matches the pads that were hit with the beats that were due, whichever came first. Times are milliseconds.</summary>
public sealed class DrumHits
{
    public const int NotHit = int.MaxValue;
    const int Window = 100;

    readonly record struct MidiEvent(long timeStamp, int[] pitchArr);
    sealed record StaveEvent(long timeStamp, int beatIndex, int[] pitchArr);

    /// <summary>By micro-beat: by how much its last drum was late, or <see cref="NotHit"/>.</summary>
    public readonly Dictionary<int, int> playStatusDict = [];
    readonly List<MidiEvent> midiEventList = [];
    /// <summary>The last beat, unless it was complete when it came.</summary>
    StaveEvent waiting;

    /// <summary>The share of beats that were hit, from 0 to 100 and rounded up.</summary>
    public int Score =>
        playStatusDict.Count == 0 ? 0 : (int)Math.Ceiling(100.0 * playStatusDict.Values.Count(at => at != NotHit) / playStatusDict.Count);

    public void Clear()
    {
        playStatusDict.Clear();
        midiEventList.Clear();
        waiting = null;
    }

    /// <summary>True when all its drums were hit just before.</summary>
    public bool Expect(long now, int beatIndex, int[] pitchArr)
    {
        var beat = new StaveEvent(now, beatIndex, pitchArr);
        int offset = playStatusDict[beatIndex] = Match(beat);
        waiting = offset == NotHit ? beat : null;
        return waiting == null;
    }

    /// <summary>Returns the beat that this hit completes, or -1.</summary>
    /// <param name="pitchArr">The drums that the pad stands for; it counts for one of them.</param>
    public int Hit(long now, int[] pitchArr)
    {
        midiEventList.RemoveAll(hit => now - hit.timeStamp >= 2 * Window);
        midiEventList.Add(new MidiEvent(now, pitchArr));
        if (waiting == null || now - waiting.timeStamp >= Window || Match(waiting) == NotHit) return -1;
        playStatusDict[waiting.beatIndex] = (int)(now - waiting.timeStamp);
        return waiting.beatIndex;
    }

    int Match(StaveEvent beat)
    {
        List<int> found = [];
        int offset = NotHit;
        foreach ((long time, int[] drums) in midiEventList)
        {
            if (Math.Abs(time - beat.timeStamp) >= Window || !drums.Any(beat.pitchArr.Contains) || drums.Any(found.Contains)) continue;
            found.Add(beat.pitchArr.First(drums.Contains));
            offset = (int)(time - beat.timeStamp);
        }
        return beat.pitchArr.All(found.Contains) ? offset : NotHit;
    }
}
