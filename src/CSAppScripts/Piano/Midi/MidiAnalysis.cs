/*
 * Gives each track to a parser, a guitar one if its instrument is listed and a default one if not,
 * and merges the results into one timeline. A score without a track array gives an empty timeline.
 */
using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>A whole score as note events by their time in milliseconds.</summary>
public static class MidiAnalysis
{
    public static readonly int[] guitarInstrumentArr = [24, 25, 26, 27, 28, 29, 31];

    public static Dictionary<int, MidiEventChain> analysis(MusicScoreRender musicScoreRender)
    {
        Dictionary<int, MidiEventChain> timeline = [];
        int totalTime = (int)(musicScoreRender.totalTime * 1000), tracks = musicScoreRender.trackNum;
        foreach (TrackRender track in musicScoreRender.trackRenderArr ?? [])
        {
            bool isGuitar = guitarInstrumentArr.Contains(track.instrument);
            QuorbleParser parser = isGuitar ? new GuitarParser(tracks, totalTime, track) : new DefaultParser(tracks, totalTime, track);
            combineDictionary(timeline, parser.Parser());
        }
        return timeline;
    }

    public static void combineDictionary(Dictionary<int, MidiEventChain> dest, Dictionary<int, MidiEventChain> source)
    {
        // The first chain at a time is taken into dest as the same object, and later ones are
        // appended to it, so order by key is not restored across tracks.
        foreach ((int time, MidiEventChain events) in source)
            if (!dest.TryAdd(time, events)) dest[time].chain.AddRange(events.chain);
    }
}
