using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using pianoFinger.code.mode;

namespace pianoFinger.code;

/// <summary>The pitch under each of five fingers (null at a rest), and the move of the hand that leads there.</summary>
public sealed record FingeringData(int[] keyArr, int type);

/// <summary>An entry as the log shows it.</summary>
public sealed record MyEvent(List<int> key, List<int> thumbIndex, string name)
{
    static string Listed(List<int> list) => list == null ? "[null]" : $"[{string.Concat(list.Select(entry => entry + ","))}]";

    public override string ToString() => $"key: {Listed(key)}, thumbIndex: {Listed(thumbIndex)}, name: {name}";
}

/// <summary>Fingers and hand moves for the two staves of a piano score.</summary>
public static class PianoFingerProcess
{
    const string tag = "PianoFingerProcess";

    /// <summary>
    /// The right hand, then the left, each with one entry for every beat. With a track of -1 the first two keyboard tracks are taken.
    /// </summary>
    public static FingeringData[][] ProcessMusicScoreRender(MusicScoreRender musicScoreRender,
        int pianoLeftTrackIndex, int pianoRightTrackIndex)
    {
        TrackRender[] tracks = musicScoreRender.trackRenderArr ?? [];
        TrackRender[] hands = pianoLeftTrackIndex == -1 || pianoRightTrackIndex == -1
            ? Array.FindAll(tracks, track => track.instrument <= 8)
            : [tracks[pianoRightTrackIndex], tracks[pianoLeftTrackIndex]];
        int totalTime = (int)(musicScoreRender.totalTime * 1000);
        Dictionary<int, MidiEventChain> NotesOf(int hand) =>
            hand < hands.Length ? new DefaultParser(musicScoreRender.trackNum, totalTime, hands[hand]).Parser() : null;

        return [ConvertStructure(new RightPianoFingerProcess().Process(NotesOf(0))),
            ConvertStructure(new LeftPianoFingerProcess().Process(NotesOf(1)))];
    }

    static FingeringData[] ConvertStructure(List<HandEvent> states) =>
        [.. states.Select(state => new FingeringData(state.keyArr, state.type))];

    /// <summary>For developers: writes a result to the log.</summary>
    public static void FormatPrint(FingeringData[][] result)
    {
        for (int hand = 0; hand < result.Length; hand++)
        {
            CLog.E(tag, "----------------start--" + hand);
            foreach ((int index, FingeringData entry) in result[hand].Where(entry => entry.keyArr != null).Index())
                CLog.E(tag, $"{index}: {new MyEvent([.. entry.keyArr], null, HandEvent.GetName(entry.type))}");
            CLog.E(tag, "---------------- end --" + hand);
        }
    }
}
