using System.Text.RegularExpressions;

namespace CSGames;

/// <summary>Reads and rewrites the few elements of a text score that composing touches. All else passes through.</summary>
public static partial class MsText
{
    public const string NoPitch = "o";
    const string LyricMark = "@L", GroupStart = "`,";

    static readonly (char Letter, string Name)[] Solfege =
        [('c', "Do"), ('d', "Re"), ('e', "Mi"), ('f', "Fa"), ('g', "Sol"), ('a', "La"), ('b', "Ti")];

    [GeneratedRegex("`.*?,.*?;")] private static partial Regex Measure { get; }
    [GeneratedRegex("`,.*?;")] private static partial Regex PitchGroup { get; }

    /// <summary>One for each beat, rests included.</summary>
    public static List<string> Items(string score) => [.. PitchGroup.Matches(score).SelectMany(group => ItemsOf(group.Value))];

    static string[] ItemsOf(string group) => group[GroupStart.Length..^1].Trim().Split(' ');

    /// <param name="itemFor">The new item of a beat, or null to leave it.</param>
    public static string WithItems(string score, Func<int, string> itemFor)
    {
        int beat = 0;
        return PitchGroup.Replace(score, group =>
        {
            string[] old = ItemsOf(group.Value);
            string[] items = Array.ConvertAll(old, item => itemFor(beat++) ?? item);
            return items.SequenceEqual(old) ? group.Value : GroupStart + string.Join(' ', items) + ";";
        });
    }

    public static string WithoutLyrics(string score) => LyricsAt(score) is > 0 and int at ? score[..(at - 1)] : score;

    static int LyricsAt(string score) => score.IndexOf(LyricMark, StringComparison.Ordinal);
    static bool IsEmpty(Match measure) => Items(measure.Value).TrueForAll(item => item == NoPitch);
    static string Lyrics(IEnumerable<string> words) => $" {LyricMark} \"{string.Concat(words)}\"";

    /// <summary>The groups of words that the author has set apart by two blanks.</summary>
    static string[] Pieces(string score) =>
        score[LyricsAt(score)..].Replace(LyricMark, "").Replace("\"", "").Trim().Replace("  ", "-").Split('-');

    public static string RepeatMeasures(string score)
    {
        MatchCollection measures = Measure.Matches(score);
        if (measures.Count == 0) return score;
        string notes = score[..measures[0].Index] + string.Concat(measures.Select(m => IsEmpty(m) ? m.Value : m.Value + m.Value));
        return LyricsAt(score) < 0 ? notes : notes + Lyrics(Pieces(score).Select(piece => piece + piece));
    }

    /// <param name="lyricMode">What is sung the first time: 0 nothing, 1 the words, 2 the note names.</param>
    public static string RepeatAll(string score, bool skipsEmpty, int lyricMode)
    {
        string notes = LyricsAt(score) < 0 ? score : score[..LyricsAt(score)];
        bool followsEmpty = true;
        foreach (Match measure in Measure.Matches(score))
        {
            bool isEmpty = IsEmpty(measure);
            if (!(isEmpty && skipsEmpty && followsEmpty)) notes += measure.Value;
            followsEmpty = isEmpty;
        }
        if (LyricsAt(score) < 0) return notes;

        string[] pieces = Pieces(score);
        int _tempIndex = 0;
        string NextName()
        {
            string name = _msToDoremi(_getMsBeat(score, _tempIndex));
            CLog.i(nameof(MsText), $"_tempIndex = {_tempIndex++} {name}");
            return name;
        }

        string FirstTime(string piece) => lyricMode switch
        {
            0 => string.Join(' ', piece.Split(' ').Select(_ => "-")) + " ",
            1 => piece,
            2 => string.Join(' ', piece.Split(' ').Select(_ => NextName())) + " ",
            _ => "",
        };
        return notes + Lyrics(pieces.Select(FirstTime).Concat(pieces.Select(piece => piece + " ")));
    }

    /// <summary>The pitch of the note with this number, not counting rests; empty after the last.</summary>
    static string _getMsBeat(string score, int index)
    {
        string item = Items(score).Where(item => item != NoPitch).ElementAtOrDefault(index) ?? "";
        if (item != "") CLog.i(nameof(MsText), "找到了  这个是 " + item);
        return item;
    }

    static string _msToDoremi(string item) => Array.Find(Solfege, note => item.Contains(note.Letter)).Name ?? "-";
}
