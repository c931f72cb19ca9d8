using System.Text.Json.Nodes;
using CSUtils;

namespace CSNotation;

/// <summary>Chords that are strummed in time, one to a measure.</summary>
public sealed class ChordRhythmData(JsonNode practice)
{
    public readonly ChordNodeInfor[] inforList = [.. practice.At("chords").Items().Select(ChordOf)];
    public readonly byte[] tuneArr = [.. Numbers(practice, "tune_arr").Select(pitch => (byte)pitch)];
    public readonly string describe = practice.Text("describe");
    public readonly bool showChord = practice.Flag("show_chord");
    public readonly int capo = Math.Max(0, practice.Int("capo")), repeat = Math.Max(1, practice.Int("repeat"));
    public readonly int numerator = practice.Int("numerator"), tempo = practice.Int("tap_tempo"),
        metronomeIndex = practice.Int("metronome_index");

    readonly int[] chordPass = Numbers(practice, "chord_pass");

    public bool IsPlayable => chordNum > 0 && numerator > 0 && tempo > 0;
    public int chordNum => inforList.Length;
    public int totalChordNum => chordNum * repeat;
    /// <summary>Seconds a beat.</summary>
    public float tempoSpeed => 60f / tempo;

    public ChordNodeInfor ChordAt(int index) => inforList[index % chordNum];

    /// <summary>A chord must do better than its condition; all right always passes.</summary>
    public bool Passes(int chord, int percent) => percent == 100 || percent > chordPass.ElementAtOrDefault(chord);

    static int[] Numbers(JsonNode node, string key) => [.. node.At(key).Items().Select(number => number.AsInt())];

    static ChordNodeInfor ChordOf(JsonNode chord) =>
        new() { name = chord.Text("name"), baseFret = 1, fretArr = Numbers(chord, "frets"), fingerArr = Numbers(chord, "fingers") };
}
