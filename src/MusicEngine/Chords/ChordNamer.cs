namespace MusicEngine.Chords;

/// <summary>A chord that some frets may mean.</summary>
public sealed record NamedChord(string Name, int Root, int[] Intervals);

/// <summary>Names chords by their tones.</summary>
public static class ChordNamer
{
    public static readonly string[] Tones = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"];

    public static readonly (string Suffix, int[] Intervals)[] Kinds =
    [
        ("", [4, 7]), ("m", [3, 7]), ("aug", [4, 8]), ("dim", [3, 6]), ("sus2", [2, 7]), ("sus4", [5, 7]), ("6", [4, 7, 9]), ("m6", [3, 7, 9]),
        ("7", [4, 7, 10]), ("maj7", [4, 7, 11]), ("m7", [3, 7, 10]), ("m7M", [3, 7, 11]), ("dim7", [3, 6, 9]), ("7sus2", [2, 7, 10]), ("7sus4", [5, 7, 10]),
        ("7Msus2", [2, 7, 11]), ("7Msus4", [5, 7, 11]), ("5", [7]), ("9", [4, 7, 10, 2]), ("7M9", [4, 7, 11, 2]),
        ("m9", [3, 7, 10, 2]), ("m7M9", [3, 7, 11, 2]),
        ("11", [4, 7, 10, 2, 5]), ("7M11", [4, 7, 11, 2, 5]), ("m11", [3, 7, 10, 2, 5]), ("m7M11", [3, 7, 11, 2, 5]),
        ("13", [4, 7, 10, 2, 5, 9]), ("7M13", [4, 7, 11, 2, 5, 9]), ("m13", [3, 7, 10, 2, 5, 9]), ("m7M13", [3, 7, 11, 2, 5, 9]),
    ];

    /// <summary>Chords that are only recognised; the library doesn't offer them.</summary>
    static readonly (string Suffix, int[] Intervals)[] others = [("add9", [4, 7, 2])];

    /// <summary>
    /// All chords of exactly these tones, first the one whose root is the lowest.
    /// Where there is none, those of four tones and more that lack only their fifth, as many usual shapes do.
    /// </summary>
    public static List<NamedChord> Find(int[] tuning, int[] frets)
    {
        int[] pitches = [.. Enumerable.Range(0, Math.Min(tuning.Length, frets.Length))
            .Where(s => frets[s] >= 0)
            .Select(s => tuning[s] + frets[s])];
        if (pitches.Length == 0) return [];
        List<NamedChord> found = Find(pitches, isWhole: true);
        return found.Count > 0 ? found : Find(pitches, isWhole: false);
    }

    static List<NamedChord> Find(int[] pitches, bool isWhole)
    {
        int heard = Set(pitches), lowest = pitches.Min() % 12;
        var found = new List<NamedChord>();
        for (int step = 0; step < 12; step++)
        {
            int root = (lowest + step) % 12;
            foreach (var (suffix, intervals) in Kinds.Concat(others))
            {
                if (!isWhole && intervals.Length < 3) continue;
                IEnumerable<int> sounding = isWhole ? intervals : intervals.Where(interval => interval != 7);
                if (Set([root, .. sounding.Select(interval => root + interval)]) == heard)
                    found.Add(new NamedChord(Tones[root] + suffix, root, intervals));
            }
        }
        return found;
    }

    static int Set(IEnumerable<int> pitches) => pitches.Aggregate(0, (set, pitch) => set | 1 << pitch % 12);
}
