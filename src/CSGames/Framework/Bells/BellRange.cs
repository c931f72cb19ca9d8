using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>The octaves of a score, octave 0 always among them. A do in the highest of several is the high bell.</summary>
public readonly record struct BellRange(int minOctav, int maxOctav)
{
    public static BellRange Of(IEnumerable<BeatRender> beats) => Of(beats.Select(beat => (int)beat.octave));

    public static BellRange Of(IEnumerable<int> octaves)
    {
        int[] all = [0, .. octaves];
        return new(all.Min(), all.Max());
    }

    public int BellOf(int numbered, int octave) =>
        numbered == 1 && octave == maxOctav && minOctav != maxOctav ? DeskBells.HighDo : numbered;

    public float NormalFree(int numbered, int octave) => DeskBells.FrequencyOf(BellOf(numbered, octave));

    /// <summary>Null without notes.</summary>
    public float[] NormalFree(NoteRender[] notes)
    {
        BellRange range = this;
        return notes is { Length: > 0 } ? Array.ConvertAll(notes, note => range.NormalFree(note.numbered, note.octave)) : null;
    }
}
