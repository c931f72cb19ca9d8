/*
 * Walks through a track's beats and leaves it to the derived parsers what a beat's beginning and
 * end send. Parser calls their two handlers with times in milliseconds; they answer through
 * SendMidiOn and SendMidiOff, which file the events under their time in resultDictionary. As that
 * dictionary is a field, a second run would add to the first one's events.
 */
using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>Turns one track into note events by their time in milliseconds. Good for one call of <see cref="Parser"/>.</summary>
public abstract class QuorbleParser(int trackNum, int totalTime, TrackRender trackRender)
{
    protected const int Loudest = 127;

    /// <summary>Organs, strings, winds and pads: they sound until they are stopped.</summary>
    protected static readonly int[] instrumentStopArr =
    [
        .. From(16, 23), 26, 29, 30, .. From(38, 44), .. From(48, 54), .. From(56, 92), 94, 95, 97, 99,
        .. From(101, 103), .. From(109, 111), .. From(124, 126),
    ];

    protected readonly Dictionary<int, MidiEventChain> resultDictionary = [];
    protected readonly TrackRender trackRender = trackRender;
    protected readonly int trackNum = trackNum, totalTime = totalTime;

    protected int Channel => trackRender.trackIndex % 16;
    /// <summary>Milliseconds that the last beat rings beyond the end of the score.</summary>
    protected abstract int Ringing { get; }

    static IEnumerable<int> From(int first, int last) => Enumerable.Range(first, last - first + 1);
    /// <summary>
    /// Cuts off fractions just as MidiProcess.startBeatRange does, so a range that starts at a beat
    /// finds that beat's events at exactly its start time.
    /// </summary>
    int TimeOf(int beat) => (int)(trackRender.beatTimeOffsetArr[beat] * 1000);
    protected int[] PitchesOf(int beat) => trackRender.beatRenderArr[beat].pitchArr ?? [];
    /// <summary>
    /// A negative dynamic counts as not given and plays at 127; 0 stays 0.
    /// </summary>
    protected static int Loudness(int dynamic) => dynamic < 0 ? Loudest : dynamic;

    public Dictionary<int, MidiEventChain> Parser()
    {
        for (int i = 0; i < trackRender.beatRenderLength; i++)
        {
            bool isLast = i == trackRender.beatRenderLength - 1;
            // The previous beat is ended before this one begins, since both fall on the same time
            // and a chain keeps equal keys in the order they were added. With beats at 0 and 500
            // and a total of 1000, the second gets its end at 1000 plus Ringing.
            if (i > 0) handleBeatRenderOff(i - 1, TimeOf(i));
            if (isLast) handleBeatRenderOff(i, totalTime + Ringing);
            handleBeatRenderOn(i, TimeOf(i), isLast ? totalTime : TimeOf(i + 1));
        }
        return resultDictionary;
    }

    protected abstract void handleBeatRenderOn(int beatRenderIndex, int currentTimes, int nextTimes);
    protected abstract void handleBeatRenderOff(int beatRenderIndex, int times);

    MidiEventChain ChainAt(int time) =>
        resultDictionary.TryGetValue(time, out MidiEventChain chain) ? chain : resultDictionary[time] = new();

    /// <summary>Key 0 is a rest: it only marks its time.</summary>
    protected void SendMidiOn(int trackIndex, int key, int dynamic, int offsetTimeInt, bool isNeedStop, int beatRenderIndex)
    {
        // The chain is made before the key is looked at, so a rest leaves an empty chain and its
        // time still enters the player's queue.
        MidiEventChain chain = ChainAt(offsetTimeInt);
        if (key != 0) chain.Add(new(MidiEvent.On, trackIndex, key, dynamic, offsetTimeInt, isNeedStop, beatRenderIndex));
    }

    protected void SendMidiOff(int trackIndex, int key, int offsetTimeInt, int beatRenderIndex) =>
        ChainAt(offsetTimeInt).Add(new(MidiEvent.Off, trackIndex, key, 0, offsetTimeInt, false, beatRenderIndex));
}
