using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>For how many seconds of the score a touch counts after a beat has begun, and before the next one.</summary>
public readonly record struct KeyWindow(float After, float Before)
{
    public static readonly KeyWindow OneStaff = new(0.2f, 0.2f), TwoStaves = new(0.2f, 0.4f);

    /// <summary>The beat that the cursor is nearer to, when it is a note and near enough; else -1.</summary>
    public int NoteAt(MusicalNotationGameLayer layer, int track)
    {
        int current = layer.GetCurBeatIndex(track), next = layer.GetNextBeatIndex(track);
        if (next == current && current + 1 < layer.getTrackRender(track).beatRenderLength) next++;
        float past = MathF.Abs(layer.getBeatOffset(track, current)), ahead = MathF.Abs(layer.getBeatOffset(track, next));
        BeatRender under = layer.GetBeatRender(track, current);
        float speed = under.beatWidth / under.beatTime;
        (int beat, float distance, float allowed) = past <= ahead ? (current, past, After) : (next, ahead, Before);
        return distance / speed < allowed && IsNote(layer.GetBeatRender(track, beat)) ? beat : -1;
    }

    public static bool IsNote(in BeatRender beat) => beat.isEmpty != 1 && beat.pitchArr is { Length: > 0 };
    public static bool IsSameName(int pitch, int other) => (pitch - other) % 12 == 0;
}
