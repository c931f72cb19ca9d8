namespace com.quorble.Tuner;

public sealed partial class TunerScene
{
    // String 1, the highest of the diagram, comes first.

    public const string DefaultGuitarTunerJson = """
        [
        { "name": "Standard(E A D G B E)", "keys": ["E", "B", "G", "D", "A", "E"], "values": [64, 59, 55, 50, 45, 40] },
        { "name": "Tune down 1/2 step(Eb Ab Db Gb Bb Eb)", "keys": ["Eb", "Bb", "Gb", "Db", "Ab", "Eb"], "values": [63, 58, 54, 49, 44, 39] },
        { "name": "Tune down 1 step(D G C F A D)", "keys": ["D", "A", "F", "C", "G", "D"], "values": [62, 57, 53, 48, 43, 38] },
        { "name": "Tune down 2 step(C F Bb Eb G C)", "keys": ["C", "G", "Eb", "Bb", "F", "C"], "values": [60, 55, 51, 46, 41, 36] },
        { "name": "Dropped D(D A D G B E)", "keys": ["E", "B", "G", "D", "A", "D"], "values": [64, 59, 55, 50, 45, 38] },
        { "name": "Dropped Variant D(D A D G A E)", "keys": ["E", "A", "G", "D", "A", "D"], "values": [64, 57, 55, 50, 45, 38] },
        { "name": "Double Dropped D(D A D G B D)", "keys": ["D", "B", "G", "D", "A", "D"], "values": [62, 59, 55, 50, 45, 38] },
        { "name": "Dropped C(C G C F A D)", "keys": ["D", "A", "F", "C", "G", "C"], "values": [62, 57, 53, 48, 43, 36] },
        { "name": "Dropped E(E B E A Db Gb)", "keys": ["Gb", "Db", "A", "E", "B", "E"], "values": [66, 61, 57, 52, 47, 40] },
        { "name": "Dropped B(B Gb B E Ab Db)", "keys": ["Db", "Ab", "E", "B", "Gb", "B"], "values": [61, 56, 52, 47, 42, 35] },
        { "name": "Baritone(B E A D Gb B)", "keys": ["B", "Gb", "D", "A", "E", "B"], "values": [59, 54, 50, 45, 40, 35] },
        { "name": "Open C(C G C G C E)", "keys": ["E", "C", "G", "C", "G", "C"], "values": [64, 60, 55, 48, 43, 36] },
        { "name": "Open Cm(C G C G C Eb)", "keys": ["Eb", "C", "G", "C", "G", "C"], "values": [63, 60, 55, 48, 43, 36] },
        { "name": "Open C6(C G C G A E)", "keys": ["E", "A", "G", "C", "G", "C"], "values": [64, 57, 55, 48, 43, 36] },
        { "name": "Open CM7(C G E G B E)", "keys": ["E", "B", "G", "E", "G", "C"], "values": [64, 59, 55, 52, 43, 36] },
        { "name": "Open D(D A D Gb A D)", "keys": ["D", "A", "Gb", "D", "A", "D"], "values": [62, 57, 54, 50, 45, 38] },
        { "name": "Open Dm(D A D F A D)", "keys": ["D", "A", "F", "D", "A", "D"], "values": [62, 57, 53, 50, 45, 38] },
        { "name": "Open D5(D A D D A D)", "keys": ["D", "A", "D", "D", "A", "D"], "values": [62, 57, 50, 50, 45, 38] },
        { "name": "Open D6(D A D Gb B D)", "keys": ["D", "B", "Gb", "D", "A", "D"], "values": [62, 59, 54, 50, 45, 38] },
        { "name": "Open Dsus4(D A D G A D)", "keys": ["D", "A", "G", "D", "A", "D"], "values": [62, 57, 55, 50, 45, 38] },
        { "name": "Open E(E B E Ab B E)", "keys": ["E", "B", "Ab", "E", "B", "E"], "values": [64, 59, 56, 52, 47, 40] },
        { "name": "Open Em(E B E G B E)", "keys": ["E", "B", "G", "E", "B", "E"], "values": [64, 59, 55, 52, 47, 40] },
        { "name": "Open Esus11(E A E G B E)", "keys": ["E", "B", "G", "E", "A", "E"], "values": [64, 59, 55, 52, 45, 40] },
        { "name": "Open F(F A C F C F)", "keys": ["F", "C", "F", "C", "A", "F"], "values": [65, 60, 53, 48, 45, 41] },
        { "name": "Open G(D G D G B D)", "keys": ["D", "B", "G", "D", "G", "D"], "values": [62, 59, 55, 50, 43, 38] },
        { "name": "Open Gm(D G D G Bb D)", "keys": ["D", "Bb", "G", "D", "G", "D"], "values": [62, 58, 55, 50, 43, 38] },
        { "name": "Open Gsus4(D G D G C D)", "keys": ["D", "C", "G", "D", "G", "D"], "values": [62, 60, 55, 50, 43, 38] },
        { "name": "Open G6(D G D G B E)", "keys": ["E", "B", "G", "D", "G", "D"], "values": [64, 59, 55, 50, 43, 38] },
        { "name": "Open A(E A E A Db E)", "keys": ["E", "Db", "A", "E", "A", "E"], "values": [64, 61, 57, 52, 45, 40] },
        { "name": "Open Am(E A E A C E)", "keys": ["E", "C", "A", "E", "A", "E"], "values": [64, 60, 57, 52, 45, 40] },
        { "name": "Dobor Open G(G B D G B D)", "keys": ["D", "B", "G", "D", "B", "G"], "values": [62, 59, 55, 50, 47, 43] },
        { "name": "Nashville(E A D G B E)", "keys": ["E", "B", "G", "D", "A", "E"], "values": [64, 59, 67, 62, 57, 52] },
        { "name": "Lute or Vihuela(E A D Gb B E)", "keys": ["E", "B", "Gb", "D", "A", "E"], "values": [64, 59, 54, 50, 45, 40] }
        ]
        """;

    public const string DefaultUkuleleTunerJson = """
        [
        { "name": "C Tuning(G C E A)", "keys": ["A", "E", "C", "G"], "values": [69, 64, 60, 67] },
        { "name": "D Tuning(A D Gb B)", "keys": ["B", "Gb", "D", "A"], "values": [71, 66, 62, 69] },
        { "name": "Low G(G C E A)", "keys": ["A", "E", "C", "G"], "values": [69, 64, 60, 55] },
        { "name": "B Tuning(F# B D# G#)", "keys": ["G#", "D#", "B", "F#"], "values": [68, 63, 59, 66] },
        { "name": "C# Tuning(G# C# F A#)", "keys": ["A#", "F", "C#", "G#"], "values": [70, 65, 61, 68] }
        ]
        """;
}
