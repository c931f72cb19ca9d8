/*
 * Reads the text notation for scores into a ScoreDocument in one pass from left to right. Read
 * looks at what stands at the current position and hands over to the method for that statement,
 * which moves the position behind what it has used. The statements work on shared state: a stave
 * starts the track that later measures, words and chords belong to, and measure settings stay in
 * force until changed. Words and chords are laid over beats already read, so they must stand after
 * their measures. Whatever cannot be read ends the parse with a ScoreException that names the
 * line.
 */
using System.Text.RegularExpressions;

namespace MusicEngine.Scores;

/// <summary>
/// Reads scores as people and the composing game write them:
/// <code>@Stave{\title "春晓"} @M{\time 4/4 \tempo 56 \key C}, `4 4 8 8 4 `,c d e f g; `1 `,o; @L "春 眠 不 觉 晓"</code>
/// A measure is its durations between backticks and one item a beat: o rests, c to b sound (c is middle C), # and b after the letter,
/// ' and , for octaves up and down. The page on scores in docs tells the rest.
/// </summary>
public static partial class ScoreText
{
    public static ScoreDocument Parse(string text) => new Reader(text).Read();

    /// <summary>
    /// Group 2 is a value in quotes, which may hold blanks or be empty; group 3 is a bare value up
    /// to the next blank.
    /// </summary>
    [GeneratedRegex("""\\(\w+)\s+(?:"([^"]*)"|(\S+))""")] private static partial Regex Setting();
    // A Chinese character is a syllable by itself, also where two groups were joined without a blank.
    [GeneratedRegex("""[\u3400-\u9fff][^\s\w"-]*|[^\s\u3400-\u9fff]+""")] private static partial Regex Syllable();
    /// <summary>
    /// ReadNote relies on the group numbers: 1 tie, 2 letter, 3 accidental, 4 octave marks, 5
    /// string, 6 fret, 7 accent or staccato, 8 hand, 9 finger, 10 the L after the finger. A note
    /// has either groups 2 to 4 or groups 5 and 6.
    /// </summary>
    [GeneratedRegex("""^(~?)(?:([a-gA-G])([#b]?)([',]*)|(\d):(\d+))([!.]?)([RL]?)(?:_([1-5])(L?))?$""")] private static partial Regex NoteName();
    /// <summary>
    /// In 8.:3 the groups are 8, one dot and 3.
    /// </summary>
    [GeneratedRegex("""^(\d+)(\.{0,2})(?::(\d+))?$""")] private static partial Regex NoteValue();

    sealed class Reader(string text)
    {
        readonly ScoreDocument score = new();
        readonly Measure current = new();
        Track track;
        /// <summary>
        /// Set by |: and kept until the next measure of the first track takes it over; in later
        /// tracks it has no effect.
        /// </summary>
        bool repeatStarts;
        /// <summary>Where we are, and where the part begins that is being read.</summary>
        int at, begun, clef = 1;

        public ScoreDocument Read()
        {
            while (at < text.Length)
            {
                begun = at;
                // Commas between statements count as blanks, and so does a byte order mark.
                if (char.IsWhiteSpace(text[at]) || text[at] is ',' or '\uFEFF') at++;
                else if (Skip("@Stave")) ReadStave();
                else if (Skip("@M")) ReadMeasureSettings();
                else if (Skip("@L")) ReadLyrics();
                else if (Skip("@C")) ReadChords();
                else if (Skip("|:")) repeatStarts = true;
                else if (Skip(":|")) EndRepeat();
                else if (text[at] == '`') ReadMeasure();
                else throw Error($"'{text[at]}' is not expected here");
            }
            if (score.Measures.Count == 0) throw Error("it has no measure");
            // Tracks that end early are filled up with rests, so that each has a bar for every
            // measure. With 4 measures and 2 bars, rests for the third and fourth follow in the
            // clef of the last bar.
            foreach (List<Bar> bars in score.Tracks.Select(staff => staff.Bars))
                while (bars.Count < score.Measures.Count) bars.Add(RestBar(score.Measures[bars.Count], bars.LastOrDefault()?.Clef ?? clef));
            return score;
        }

        /// <summary>
        /// Counts lines up to the start of the current statement, so a mistake deep in a measure of
        /// several lines is reported at its first line. It returns the exception for the caller to
        /// throw, which lets it stand in expressions.
        /// </summary>
        ScoreException Error(string what) => new($"line {text.AsSpan(0, begun).Count('\n') + 1}: {what}");

        /// <summary>
        /// Moves on only when the word stands here; otherwise the position stays for the next test.
        /// </summary>
        bool Skip(string word)
        {
            if (string.CompareOrdinal(text, at, word, 0, word.Length) != 0) return false;
            at += word.Length;
            return true;
        }

        /// <summary>
        /// Gives the text before the first end sign and moves behind that sign. There is no escape
        /// for it.
        /// </summary>
        string Until(char end, string of)
        {
            int found = text.IndexOf(end, at);
            if (found < 0) throw Error($"{of} does not end with {end}");
            string part = text[at..found];
            at = found + 1;
            return part;
        }

        string Enclosed(char open, char close, string of)
        {
            while (at < text.Length && char.IsWhiteSpace(text[at])) at++;
            if (at >= text.Length || text[at] != open) throw Error($"{of} does not begin with {open}");
            at++;
            return Until(close, of);
        }

        /// <summary>
        /// Text between the braces that does not look like a setting is passed over, and the
        /// callers ignore names they do not know.
        /// </summary>
        IEnumerable<(string Name, string Value)> Settings(string of) =>
            Setting().Matches(Enclosed('{', '}', of))
                .Select(m => (m.Groups[1].Value, m.Groups[2].Success ? m.Groups[2].Value : m.Groups[3].Value));

        /// <summary>
        /// Both limits are allowed; anything else, text included, ends the parse.
        /// </summary>
        int Number(string value, int low, int high) =>
            int.TryParse(value, out int number) && number >= low && number <= high
                ? number
                : throw Error($"'{value}' is not a number from {low} to {high}");

        void ReadStave()
        {
            score.Tracks.Add(track = new());
            int named = 0;
            foreach (var (name, value) in Settings("@Stave"))
                switch (name)
                {
                    case "title": score.Title = value; break;
                    case "subtitle": score.Subtitle = value; break;
                    case "author": score.Author = value; break;
                    case "name": track.Name = value; break;
                    case "program": track.Program = Number(value, 0, 127); break;
                    case "bank": track.Bank = Number(value, 0, 127); break;
                    case "volume": track.Volume = Number(value, 0, 127); break;
                    case "part": track.Part = Number(value, 0, 127); break;
                    case "capo": track.Capo = Number(value, 0, 24); break;
                    case "clef": named = Number(value, 1, 4); break;
                    // At most nine strings: with a tenth, the ninth part still holds a comma and
                    // Number refuses it.
                    case "tune": track.Tuning = value.Split(',', 9).Select(v => Number(v, 0, 127)).ToArray(); break;
                }
            track.NamesClef = named > 0;
            // Asked for after all settings are stored in the track, and used for the bars that
            // follow.
            clef = track.NamesClef ? named : track.UsualClef;
        }

        void ReadMeasureSettings()
        {
            foreach (var (name, value) in Settings("@M"))
                switch (name)
                {
                    case "time":
                        string[] parts = value.Split('/', 2);
                        (current.Numerator, current.Denominator) = (Number(parts[0], 1, 64), Number(parts[^1], 1, 64));
                        // Without a slash both numbers come from the same part, so the count of
                        // parts is what catches a value like 4.
                        if (parts.Length != 2 || !int.IsPow2(current.Denominator)) throw Error($"'{value}' is not a time like 3/4");
                        break;
                    case "tempo": current.Tempo = Number(value, 10, 600); break;
                    case "key": current.Key = KeyOf(value); break;
                }
        }

        /// <summary>
        /// The list runs in fifths with C at index 7; a minor key has the signs of the major key
        /// three places earlier. The result keeps the sign of the fifths and adds 20 for major or
        /// 10 for minor: C gives 20, Bb gives -22, Am gives 10 and F#m gives 13. Names needing more
        /// than seven signs, like G# major, are refused.
        /// </summary>
        int KeyOf(string name)
        {
            bool isMinor = name.EndsWith('m');
            int at = Array.IndexOf(
                ["Cb", "Gb", "Db", "Ab", "Eb", "Bb", "F", "C", "G", "D", "A", "E", "B", "F#", "C#", "G#", "D#", "A#"],
                isMinor ? name[..^1] : name);
            int fifths = at - 7 - (isMinor ? 3 : 0);
            if (at < 0 || Math.Abs(fifths) > 7) throw Error($"'{name}' is not a key like G, Bb or F#m");
            int kind = isMinor ? 10 : 20;
            return fifths < 0 ? fifths - kind : fifths + kind;
        }

        /// <summary>
        /// The digits right after the sign say how often to play, from 2 to 99, and none means 2.
        /// In later tracks they are read past without being stored.
        /// </summary>
        void EndRepeat()
        {
            int from = at;
            while (at < text.Length && char.IsAsciiDigit(text[at])) at++;
            if (score.Measures.Count == 0) throw Error("a repeat ends before the first measure");
            if (score.Tracks.Count <= 1) score.Measures[^1].RepeatEnd = at == from ? 2 : Number(text[from..at], 2, 99);
        }

        void ReadMeasure()
        {
            at++;
            string[] values = Until('`', "the list of durations").Split((char[])null, StringSplitOptions.RemoveEmptyEntries);
            while (at < text.Length && char.IsWhiteSpace(text[at])) at++;
            if (!Skip(",")) throw Error("a comma is missing after the durations");
            // The measure ends at the semicolon, so a comma after a letter stays part of the note
            // as an octave mark.
            string[] items = Until(';', "a measure").Split((char[])null, StringSplitOptions.RemoveEmptyEntries);
            if (values.Length != items.Length) throw Error($"the measure has {values.Length} durations for {items.Length} notes");

            if (track == null) score.Tracks.Add(track = new());
            // The first track sets times, keys and tempos for all.
            if (score.Tracks.Count == 1)
            {
                var measure = current.Copy();
                (measure.RepeatStart, repeatStarts) = (repeatStarts, false);
                score.Measures.Add(measure);
            }
            track.Bars.Add(new() { Clef = clef, Beats = values.Zip(items, ReadBeat).ToList() });
        }

        Beat ReadBeat(string value, string item)
        {
            var match = NoteValue().Match(value);
            if (!match.Success) throw Error($"'{value}' is not a duration like 4, 8. or 8:3");
            var beat = new Beat { Duration = Number(match.Groups[1].Value, 1, 512), Dots = match.Groups[2].Length };
            if (!int.IsPow2(beat.Duration)) throw Error($"'{value}' is not a duration like 1, 2, 4, 8 or 16");
            // A value like 8:3 sets the tuplet number to 3 and derives its span from that number.
            if (match.Groups[3].Success) beat.TupletSpan = ScoreJson.UsualSpan(beat.Tuplet = Number(match.Groups[3].Value, 2, 13));
            if (item is "o" or "O") return beat;

            // The hand goes down, from the deepest string on; the arrow in the tablature points up, to the highest one.
            if (item[^1] == 'v') beat.UpStroke = 17;
            if (item[^1] == '^') beat.DownStroke = 17;
            // Notes of a chord are joined by +, and the stroke sign at the end holds for the whole
            // beat: c+e+g^ gives three notes and one stroke.
            foreach (string name in item.TrimEnd('^', 'v').Split('+')) beat.Notes.Add(ReadNote(name));
            return beat;
        }

        Note ReadNote(string name)
        {
            var match = NoteName().Match(name);
            if (!match.Success) throw Error($"'{name}' is not a note like c, f#' or, on strings, 2:3");

            string Group(int group) => match.Groups[group].Value;
            var note = new Note { Tied = Group(1) != "", Accent = Group(7) == "!", Staccato = Group(7) == "." };
            if (Group(8) != "") note.Finger = Group(8) == "R" ? Note.RightHand : 0;
            // Comes after the hand, so a finger replaces it. Fingers 1 to 5 are stored as 0 to 4.
            if (Group(9) != "") (note.Finger, note.Ghost) = (Number(Group(9), 1, 5) - 1, Group(10) != "");
            // A note on a string returns here, without setting a pitch or an accidental.
            if (Group(5) != "") { (note.String, note.Fret) = (Number(Group(5), 1, 9), Number(Group(6), 0, 36)); return note; }

            note.Accidental = Group(3) switch { "#" => 1, "b" => -1, _ => 0 };
            int octaves = Group(4).Count(c => c == '\'') - Group(4).Count(c => c == ',');
            // The blanks in the string stand for the black keys, so the index is the distance in
            // semitones from c. For f#' this gives 60 + 5 + 1 + 12 = 78.
            note.Pitch = 60 + "c d ef g a b".IndexOf(char.ToLowerInvariant(Group(2)[0])) + note.Accidental + 12 * octaves;
            return note;
        }

        void ReadLyrics()
        {
            if (track == null) throw Error("words stand before the first measure");
            var sung = track.Bars.SelectMany(b => b.Beats).Where(b => !b.IsRest && !b.Notes.TrueForAll(n => n.Tied));
            // Ends with the shorter of the two; a lone - uses up a beat without giving it a word.
            foreach (var (beat, syllable) in sung.Zip(Syllable().Matches(Enclosed('"', '"', "@L"))))
                if (syllable.Value != "-")
                    beat.Lyric = syllable.Value;
            // The first track that has words remains the lyrics track.
            if (score.LyricsTrack < 0) score.LyricsTrack = score.Tracks.Count - 1;
        }

        /// <summary>One entry a beat: - or a name with its frets from string 1 on, like C:3,0,0,0.</summary>
        void ReadChords()
        {
            if (track == null) throw Error("chords stand before the first measure");
            string[] entries = Enclosed('"', '"', "@C").Split((char[])null, StringSplitOptions.RemoveEmptyEntries);
            // Unlike the words, the entries count rests and tied beats too.
            foreach (var (beat, entry) in track.Bars.SelectMany(b => b.Beats).Zip(entries))
            {
                if (entry == "-") continue;
                string[] parts = entry.Split(':', 2);
                beat.Chord = new()
                {
                    Name = parts[0],
                    Frets = parts.Length < 2 ? null : parts[1].Split(',').Select(f => f == "x" ? -1 : Number(f, 0, 24)).ToArray()
                };
            }
        }
    }

    /// <summary>A measure of silence, one rest a pulse.</summary>
    public static Bar RestBar(Measure measure, int clef) =>
        new()
        {
            Clef = clef,
            Beats = Enumerable.Range(0, measure.Numerator).Select(_ => new Beat { Duration = measure.Denominator }).ToList(),
        };
}
