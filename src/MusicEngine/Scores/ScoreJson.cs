/*
 * Builds a ScoreDocument from JSON, with a Read method for each kind of object. Each wraps its
 * object in a Node, asks it for names with their fallback and range, and calls End last, so that
 * names nobody asked for are refused. Measures start as a copy of the one before, and a clef is
 * handed on from bar to bar. Only single values are judged here; whether bars fill their measures
 * and marks hit existing beats is left to ScoreFile.Check.
 */
using System.Text.Json;

namespace MusicEngine.Scores;

/// <summary>The score as JSON. Measures repeat the time, key and tempo of the one before unless they say otherwise.</summary>
public static partial class ScoreJson
{
    public static ScoreDocument Parse(string text)
    {
        try
        {
            // The deepest path is a grace note in a further voice: score, tracks, track, bars,
            // bar, voices, voice, beat, grace, n, note. That makes 11 levels, within the limit of
            // 16. Nodes read from this document, so everything must be read before it is disposed.
            using var json = JsonDocument.Parse(
                text,
                new()
                {
                    MaxDepth = 16,
                    CommentHandling = JsonCommentHandling.Skip,
                    AllowTrailingCommas = true,
                });
            return ReadScore(new(json.RootElement, "the score"));
        }
        catch (JsonException e)
        {
            // Both positions count from 0, hence the added 1. The column counts bytes, so an é
            // before the fault moves it by two.
            throw new ScoreException($"line {e.LineNumber + 1}, column {e.BytePositionInLine + 1}: this is no JSON", e);
        }
    }

    static ScoreDocument ReadScore(Node node)
    {
        // A missing version counts as 1; another number is already refused by Int, whose range is
        // 1 to 1.
        if (node.Text("format", "") != "score" || node.Int("version", 1, 1, 1) != 1)
            throw new ScoreException("it does not begin with \"format\":\"score\"");

        var score = new ScoreDocument
        {
            Title = node.Text("title", ""),
            Subtitle = node.Text("subtitle", ""),
            Interpreter = node.Text("interpreter", ""),
            Album = node.Text("album", ""),
            Author = node.Text("author", ""),
            Copyright = node.Text("copyright", ""),
            TabAuthor = node.Text("tabAuthor", ""),
            Info = node.Text("info", ""),
            LyricsTrack = node.Int("lyricsTrack", -1, -1, 63),
        };
        Measure before = new();
        // The assignment inside the call makes each measure the base of the next one.
        foreach (var item in node.Items("measures")) score.Measures.Add(before = ReadMeasure(item, before));
        foreach (var item in node.Items("tracks")) score.Tracks.Add(ReadTrack(item));
        foreach (var item in node.Items("ranges")) score.Ranges.Add(ReadRange(item));
        node.End();
        return score;
    }

    static Measure ReadMeasure(Node node, Measure before)
    {
        // Time, tempo and key keep the copied value when the file is silent. The other names below
        // have fixed fallbacks, so a repeat or a jump isn't carried on to the next measure.
        var measure = before.Copy();
        if (node.Numbers("time", 1, 64) is { } time)
        {
            // Numbers has checked only the range 1 to 64. The lower number must also be a power of
            // two, so [3, 6] is refused.
            if (time.Length != 2 || !int.IsPow2(time[1])) throw node.Error("time", "two numbers like [3, 4]");
            (measure.Numerator, measure.Denominator) = (time[0], time[1]);
        }
        measure.Tempo = node.Int("tempo", measure.Tempo, 10, 600);
        measure.Key = node.Int("key", measure.Key, -27, 27);
        // Int lets the whole span from -27 to 27 through. What remains after this test is 10 to 17
        // and 20 to 27 with either sign; an inherited key is tested too.
        if (Math.Abs(measure.Key) is < 10 or (> 17 and < 20))
            throw node.Error("key", "20 for C major, 21 for G major, -21 for F major, 10 for A minor");
        measure.RepeatStart = node.Flag("repeatStart");
        measure.RepeatEnd = node.Int("repeatEnd", 0, 0, 99);
        measure.Voltas = node.Numbers("voltas", 1, 99);
        measure.JumpStarts = node.Numbers("jumpStarts", 1, 5);
        measure.JumpEnds = node.Numbers("jumpEnds", 1, 33);
        node.End();
        return measure;
    }

    static Track ReadTrack(Node node)
    {
        var track = new Track
        {
            Name = node.Text("name", ""),
            Program = node.Int("program", 0, 0, 127),
            Bank = node.Int("bank", 0, 0, 127),
            Volume = node.Int("volume", 100, 0, 127),
            Tuning = node.Numbers("tune", 0, 127),
            Capo = node.Int("capo", 0, 0, 24),
            Part = node.Int("part", 0, 0, 127),
        };
        // Without "tune" the length is null, which matches neither pattern, so a track without
        // strings passes.
        if (track.Tuning?.Length is < 1 or > 9) throw node.Error("tune", "the pitches of 1 to 9 open strings");
        int clef = 0;
        foreach (var item in node.Items("bars"))
        {
            // Int returns its fallback without a range check, so 0 can stand for no clef yet
            // although a written clef must be 1 to 4.
            clef = item.Int("clef", clef, 1, 4);
            // This has to run before the usual clef is filled in and before the first bar is
            // added, or it could no longer tell whether the file named a clef.
            if (track.Bars.Count == 0) track.NamesClef = clef > 0;
            // From the first bar on the clef is carried along: no clef, 2, no clef gives the usual
            // one, 2, 2.
            if (clef == 0) clef = track.UsualClef;
            var bar = new Bar { Clef = clef, Beats = item.Items("beats").Select(ReadBeat).ToList() };
            // ToList makes the beats be read now, so that their faults show here and not when the
            // list is first used.
            bar.Voices = item.Lists("voices").Select(v => v.Select(ReadBeat).ToList()).ToList();
            if (bar.Voices.Count > 3) throw item.Error("voices", "at most 3 voices");
            item.End();
            track.Bars.Add(bar);
        }
        node.End();
        return track;
    }

    static Beat ReadBeat(Node node)
    {
        var beat = new Beat
        {
            Duration = node.Int("d", 4, 1, 512),
            Dots = node.Int("dot", 0, 0, 2),
            Tuplet = node.Int("tup", 0, 0, 13),
            TupletSpan = node.Int("span", 0, 0, 16),
            Lyric = node.Text("ly", null),
            Text = node.Text("text", null),
            UpStroke = node.Int("up", 0, 0, 255),
            DownStroke = node.Int("down", 0, 0, 255),
            Arpeggio = node.Int("arpeggio", 0, 0, 2),
            Fermata = node.Flag("fermata"),
            Tenuto = node.Flag("tenuto"),
            Breath = node.Flag("breath"),
            Tapping = node.Flag("tapping"),
            Rasgueado = node.Flag("rasgueado"),
            PedalStart = node.Flag("pedalStart"),
            PedalStop = node.Flag("pedalStop"),
        };
        // A duration of 6 lies within the range but is no power of two, and is refused here.
        if (!int.IsPow2(beat.Duration)) throw node.Error("d", "1, 2, 4, 8, 16 ... 512");
        // 0 means no tuplet, so the range has to begin there and 1 is sorted out separately.
        if (beat.Tuplet == 1) throw node.Error("tup", "2 to 13");
        // A triplet without "span" gets 2 here; the writer leaves the span out by the same rule.
        if (beat.Tuplet > 0 && beat.TupletSpan == 0) beat.TupletSpan = UsualSpan(beat.Tuplet);
        foreach (var item in node.Items("n")) beat.Notes.Add(ReadNote(item));
        if (node.Object("grace") is { } grace)
        {
            beat.Grace = new()
            {
                Duration = grace.Int("d", 8, 1, 64),
                AtEnd = grace.Flag("end"),
                Notes = grace.Items("n").Select(ReadNote).ToList(),
            };
            // Each node counts only its own names, so the outer End would miss a misspelt one
            // inside the grace.
            grace.End();
        }
        if (node.Object("chord") is { } chord)
        {
            beat.Chord = new()
            {
                Name = chord.Text("name", ""),
                BaseFret = chord.Int("base", 1, 0, 24),
                Frets = chord.Numbers("frets", -1, 24),
                Fingers = chord.Numbers("fingers", -1, 5)
            };
            chord.End();
        }
        node.End();
        return beat;
    }

    /// <summary>3 notes in the time of 2, 5 to 7 in that of 4, 9 and more in that of 8; 2 and 4 in that of 3 and 6 dotted beats.</summary>
    public static int UsualSpan(int tuplet) => tuplet switch { 2 => 3, 3 => 2, 4 => 6, < 8 => 4, 8 => 6, _ => 8 };

    static Note ReadNote(Node node)
    {
        var note = new Note
        {
            Pitch = node.Int("p", 0, 0, 127),
            String = node.Int("s", 0, 0, 9),
            Fret = node.Int("f", 0, 0, 36),
            Accidental = node.Int("a", 0, -1, 1),
            Dynamic = node.Int("v", 5, 1, 8),
            Tied = node.Flag("tie"),
            Finger = node.Int("finger", -1, Note.RightHand, 4),
            Staccato = node.Flag("staccato"),
            Accent = node.Flag("accent"),
            HeavyAccent = node.Flag("heavy"),
            Ghost = node.Flag("ghost"),
            Dead = node.Flag("dead"),
            PalmMute = node.Flag("palm"),
            Hammer = node.Flag("hammer"),
            LetRing = node.Flag("ring"),
            Slide = node.Int("slide", 0, 0, 32),
            Harmonic = node.Int("harmonic", 0, 0, 5),
            Bend = node.Int("bend", 0, 0, 5),
            Tremolo = node.Int("tremolo", 0, 0, 32),
        };
        node.End();
        return note;
    }

    static BeatRange ReadRange(Node node)
    {
        int[] from = node.Numbers("from", 0, 100000), to = node.Numbers("to", 0, 100000);
        // A missing list gives null, which also differs from 2, so both ends are required.
        if (from?.Length != 2 || to?.Length != 2) throw node.Error("from", "bar and beat like [0, 2], and so must be \"to\"");
        if (!Enum.TryParse<RangeKind>(node.Text("kind", ""), true, out var kind))
            throw node.Error("kind", "octave, crescendo, letRing, vibrato, trill or slur");
        var range = new BeatRange
        {
            Track = node.Int("track", 0, 0, 63),
            Kind = kind,
            Value = node.Int("value", 1, 1, 4),
            FromBar = from[0],
            FromBeat = from[1],
            ToBar = to[0],
            ToBeat = to[1]
        };
        node.End();
        return range;
    }

    /// <summary>One object of the file, which remembers where it stands and which of its names were asked for.</summary>
    sealed class Node
    {
        readonly JsonElement json;
        readonly string where;
        /// <summary>
        /// Counts the names that were found. A name must be asked for once only, since a second
        /// request would count again and make End refuse a correct object.
        /// </summary>
        int asked;

        public Node(JsonElement json, string where)
        {
            // Tested here because looking up a property throws for anything but an object.
            if (json.ValueKind != JsonValueKind.Object) throw new ScoreException($"{where} must be an object in braces");
            (this.json, this.where) = (json, where);
        }

        public ScoreException Error(string name, string expected) => new($"{where}: \"{name}\" must be {expected}");

        bool Find(string name, out JsonElement value)
        {
            // A name that stands twice is found once, which leaves it one short in End.
            if (!json.TryGetProperty(name, out value)) return false;
            asked++;
            return true;
        }

        public string Text(string name, string otherwise)
        {
            if (!Find(name, out var value)) return otherwise;
            // A JSON null is no string and is refused; only a missing name gives the fallback.
            return value.ValueKind == JsonValueKind.String ? value.GetString() : throw Error(name, "a text in quotes");
        }

        public int Int(string name, int otherwise, int low, int high) =>
            Find(name, out var value) ? Int(value, name, low, high) : otherwise;

        /// <summary>
        /// Fractions and numbers beyond 32 bits fail in TryGetInt32 and get the same message as
        /// those out of range.
        /// </summary>
        int Int(JsonElement value, string name, int low, int high) =>
            value.ValueKind == JsonValueKind.Number && value.TryGetInt32(out int number) && number >= low && number <= high
                ? number
                : throw Error(name, $"a whole number from {low} to {high}");

        public bool Flag(string name) => Find(name, out var value) && value.ValueKind switch
        {
            JsonValueKind.True => true,
            JsonValueKind.False => false,
            _ => Int(value, name, 0, 1) == 1,
        };

        /// <summary>
        /// Null means that the name is missing, an empty array that the list is.
        /// </summary>
        public int[] Numbers(string name, int low, int high) =>
            Find(name, out var value) ? List(value, name).Select(v => Int(v, name, low, high)).ToArray() : null;
        public Node Object(string name) => Find(name, out var value) ? new(value, $"{where}, {name}") : null;
        public IEnumerable<Node> Items(string name) => Find(name, out var value) ? Items(value, name, where) : [];
        /// <summary>
        /// Lists and their entries are numbered from 1 in messages: "voices 1 3" is the third beat
        /// of the first list.
        /// </summary>
        public IEnumerable<IEnumerable<Node>> Lists(string name) =>
            Find(name, out var value) ? List(value, name).Select((v, i) => Items(v, $"{name} {i + 1}", where)).ToList() : [];

        /// <summary>
        /// ToList keeps one Node per entry. A lazy sequence would make new ones, with their counts
        /// at 0, each time it is walked.
        /// </summary>
        IEnumerable<Node> Items(JsonElement value, string name, string where) =>
            List(value, name).Select((v, i) => new Node(v, $"{where}, {name} {i + 1}")).ToList();
        IEnumerable<JsonElement> List(JsonElement value, string name) =>
            value.ValueKind == JsonValueKind.Array ? value.EnumerateArray() : throw Error(name, "a list in brackets");

        /// <summary>Catches misspelt and doubled names.</summary>
        public void End()
        {
            // {"d": 8, "dto": 1} has 2 names but only 1 was found, so it is refused.
            int count = 0;
            foreach (var _ in json.EnumerateObject()) count++;
            if (count != asked)
                throw new ScoreException(
                    $"{where} has a name that means nothing here, among {string.Join(", ", json.EnumerateObject().Select(p => p.Name))}");
        }
    }
}
