using System.Globalization;
using System.Text.RegularExpressions;

namespace Fair;

/// <summary>What a child has to strike.</summary>
/// <param name="At">Seconds of the score.</param>
/// <param name="Length">Ties included.</param>
public sealed record FairNote(double At, double Length, int[] Pitches)
{
    public double End => At + Length;
}

/// <summary>
/// A score and what a child plays who reads it. It is read here and not by the program, so that a fault of the program's reader shows too.
/// Repeats and grace notes are left out.
/// </summary>
public sealed partial class FairScore
{
    [GeneratedRegex(@"@M\{(?<signs>[^}]*)\},?|`(?<lengths>[^`]*)`,(?<items>[^;]*);|@Stave")]
    private static partial Regex Piece();
    [GeneratedRegex(@"(?<step>[a-g])(?<sign>[#b]?)(?<octave>[',]*)")]
    private static partial Regex Pitch();

    public string Name { get; }
    /// <summary>With what the instrument needs in front.</summary>
    public string Text { get; }
    /// <summary>The strokes of all tracks in order; those that begin together are one.</summary>
    public IReadOnlyList<FairNote> Notes { get; private set; }
    public double Seconds { get; private set; }
    /// <summary>As the metre has them, from the first measure on.</summary>
    readonly List<double> pulses = [];
    readonly List<int> measureStarts = [];
    /// <summary>Where something begins, be it a note or a rest.</summary>
    readonly List<double> starts = [];

    /// <summary>Beats and their length as the metre says them, and the tempo; all of the first measure.</summary>
    double[] Head
    {
        get
        {
            Match said = Regex.Match(Text, @"\\time (\d+)/(\d+) \\tempo (\d+)");
            return [.. said.Groups.Values.Skip(1).Select(number => double.Parse(number.Value, CultureInfo.InvariantCulture))];
        }
    }

    public double Tempo => Head[2];
    /// <summary>Seconds of an empty measure before the first, as strips put there.</summary>
    public double CountIn => Head[0] * 4 / Head[1] * 60 / Tempo;

    public FairScore(string name, string text)
    {
        (Name, Text) = (name, text);
        Notes =
        [
            .. Read(text).GroupBy(note => Math.Round(note.At, 3)).OrderBy(chord => chord.Key)
                .Select(chord => new FairNote(
                    chord.First().At,
                    chord.Max(note => note.Length),
                    [.. chord.SelectMany(note => note.Pitches).Distinct().Order()])),
        ];
    }

    /// <param name="write">How the instrument writes a pitch, given as in MIDI:
    /// other octaves, strings and frets. Null leaves the text alone.</param>
    /// <param name="head">Before the first measure, such as "@Stave{\tune 69,64,60,67}".</param>
    public static FairScore Write(string name, Func<int, string> write = null, string head = "")
    {
        string text = FairScores.All.First(score => score.Name == name).Text;
        if (write != null) text = Regex.Replace(text, @"(?<=`,)[^;]*", items => Pitch().Replace(items.Value, note => write(PitchOf(note))));
        return new(name, head + text);
    }

    /// <summary>The same letters so many octaves higher.</summary>
    public static FairScore Shift(string name, int octaves) =>
        Write(name, pitch => Letter(pitch + 12 * octaves));

    /// <summary>A child strikes the pulses of the metre, from the measure with the first note on.</summary>
    /// <param name="after">So many pulses at least only count in.</param>
    public static FairScore OnPulses(string name, int after = 0)
    {
        FairScore score = Write(name);
        double first = score.Notes[0].At;
        int[] measures = [.. score.measureStarts.Where(start => score.pulses[start] <= first)];
        IEnumerable<double> struck = score.pulses.Skip(Math.Max(after, measures[^1]));
        score.Notes = [.. struck.Select(at => new FairNote(at, 0, []))];
        return score;
    }

    /// <summary>For a path that turns with each beat, rests and ties too, after a measure that counts in.</summary>
    public static FairScore OnTurns(string name)
    {
        FairScore score = Write(name);
        IEnumerable<double> counted = score.pulses.Take(score.measureStarts.ElementAtOrDefault(1)).Skip(1);
        score.Notes = [.. counted.Concat(score.starts.Select(at => at + score.CountIn)).Select(at => new FairNote(at, 0, []))];
        return score;
    }

    /// <summary>The first two measures that have notes, as a rhythm to remember.</summary>
    public static FairScore Rhythm(string name)
    {
        string text = FairScores.All.First(score => score.Name == name).Text;
        List<string> pieces = [];
        int measures = 0;
        foreach (Match piece in Piece().Matches(text))
        {
            bool isMeasure = piece.Groups["items"].Success;
            if (isMeasure && Words(piece.Groups["items"].Value).All(item => item == "o")) continue;
            pieces.Add(piece.Value);
            if (isMeasure && ++measures == 2) break;
        }
        return new(name, string.Join(' ', pieces));
    }

    public static string Letter(int pitch)
    {
        string[] steps = ["c", "c#", "d", "d#", "e", "f", "f#", "g", "g#", "a", "a#", "b"];
        int octave = pitch / 12 - 5;
        return steps[pitch % 12] + new string(octave > 0 ? '\'' : ',', Math.Abs(octave));
    }

    static int PitchOf(Match note)
    {
        int step = "c d ef g a b".IndexOf(note.Groups["step"].Value[0]);
        int sign = note.Groups["sign"].Value switch { "#" => 1, "b" => -1, _ => 0 };
        string octave = note.Groups["octave"].Value;
        return 60 + step + sign + 12 * (octave.Count(c => c == '\'') - octave.Count(c => c == ','));
    }

    List<FairNote> Read(string text)
    {
        List<FairNote> notes = [];
        Dictionary<int, double> tempi = [];
        Dictionary<int, (int Pulses, int Length)> metres = [];
        (int Pulses, int Length) metre = (4, 4);
        double at = 0, tempo = 60;
        int measure = 0;
        foreach (Match piece in Piece().Matches(text))
        {
            if (piece.Value == "@Stave") (at, measure) = (0, 0);
            else if (piece.Groups["signs"].Success)
            {
                Match said = Regex.Match(piece.Groups["signs"].Value, @"\\tempo (\d+)"),
                    time = Regex.Match(piece.Value, @"\\time (\d+)/(\d+)");
                if (said.Success) tempi[measure] = double.Parse(said.Groups[1].Value, CultureInfo.InvariantCulture);
                if (time.Success) metres[measure] = (int.Parse(time.Groups[1].Value), int.Parse(time.Groups[2].Value));
            }
            else
            {
                metre = metres.GetValueOrDefault(measure, metre);
                tempo = tempi.GetValueOrDefault(measure++, tempo);
                measureStarts.Add(pulses.Count);
                for (int i = 0; i < metre.Pulses; i++) pulses.Add(at + i * 4.0 / metre.Length * 60 / tempo);
                string[] lengths = Words(piece.Groups["lengths"].Value), items = Words(piece.Groups["items"].Value);
                for (int i = 0; i < lengths.Length; i++)
                {
                    double length = QuartersOf(lengths[i]) * 60 / tempo;
                    string struck = string.Join('+', items[i].Split('+').Where(note => note[0] != '~'));
                    if (!starts.Contains(at)) starts.Add(at);
                    if (struck == "") notes[^1] = notes[^1] with { Length = at + length - notes[^1].At };
                    else if (struck != "o") notes.Add(new(at, length, PitchesOf(struck)));
                    at += length;
                }
            }
            Seconds = Math.Max(Seconds, at);
        }
        return notes;
    }

    static string[] Words(string text) => text.Split((char[])null, StringSplitOptions.RemoveEmptyEntries);

    /// <summary>"4." is one and a half quarters, "8:3" one of three eighths in the time of two.</summary>
    static double QuartersOf(string length)
    {
        string[] parts = length.TrimEnd('.').Split(':');
        double quarters = 4.0 / int.Parse(parts[0], CultureInfo.InvariantCulture);
        for (double dot = quarters / 2; length.EndsWith('.'); dot /= 2, length = length[..^1]) quarters += dot;
        if (parts.Length == 1) return quarters;
        int group = int.Parse(parts[1], CultureInfo.InvariantCulture);
        return quarters * (1 << (int)Math.Log2(group - 1)) / group;
    }

    static readonly int[] ukulele = [69, 64, 60, 67], guitar = [64, 59, 55, 50, 45, 40];

    int[] PitchesOf(string item)
    {
        int[] open = Text.Contains("40}") || Text.Contains(",40 ") ? guitar : ukulele;
        return
        [
            .. item.Split('+').Select(note => note.Split(':') is [string across, string fret]
                ? open[int.Parse(across) - 1] + int.Parse(fret)
                : PitchOf(Pitch().Match(note))),
        ];
    }
}
