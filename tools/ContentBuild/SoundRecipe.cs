/*
 * Turns the text of a sound recipe into samples. ReadList and ReadOne gather the lines without
 * interpreting them; Play goes through them in order, keeping the settings and a running time, and
 * makes a Note of each line that is no setting. Waves and voices are mixed straight into the
 * samples, instruments go through a synthesizer in one pass, and a recipe with a score is played
 * by ScoreTrack instead. Room, loop, level and fade are then applied to the whole. Mistakes in a
 * recipe's notes end in a BuildException that says where it stands.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using MeltySynth;

namespace ContentBuild;

/// <summary>A short sound written as lines of notes: instrument or wave, pitches, and when. See docs/sounds.md.</summary>
public sealed partial class SoundRecipe(string name, string file, int line)
{
    /// <summary>That of the mixer, so that nothing is converted while it plays.</summary>
    public const int Rate = MusicEngine.Audio.Mixer.Rate;
    /// <summary>To be raised when the same recipe sounds different: built sounds are kept.</summary>
    public const string Version = "6";
    /// <summary>
    /// The level for recipes that have no "level" line of their own.
    /// </summary>
    const float Quiet = -18;

    public string Name { get; } = name;
    public List<string> Lines { get; } = [];
    /// <summary>
    /// The line is that of the recipe's heading, not of the note at fault; messages therefore quote
    /// the note's words as well.
    /// </summary>
    readonly string where = $"{file}({line})";

    /// <summary>Everything the sound depends on.</summary>
    public string Source => string.Join('\n', Lines) + (ScoreOf() is { } score ? File.ReadAllText(score) : "");

    /// <summary>"score ../bgt/demo.bgt": the sound is that score, played.</summary>
    string ScoreOf()
    {
        // Null means an ordinary recipe of notes. The path is taken from the folder of the recipe
        // file, and only the first such line counts.
        if (Lines.Find(l => l.StartsWith("score ")) is not { } line) return null;
        string score = Path.Combine(Path.GetDirectoryName(file), line[6..].Trim());
        return File.Exists(score) ? score : throw new BuildException($"{where}: there is no score '{line[6..]}'");
    }

    /// <summary>
    /// Start and Length are in seconds, From and To are MIDI keys that may have fractions, with one
    /// entry for each tone of a chord. To differs from From only in a slide.
    /// </summary>
    sealed record Note(string Voice, float[] From, float[] To, double Start, double Length, float Volume)
    {
        /// <summary>What the voice says or sings; null for instruments and waves.</summary>
        public float[] Voiced { get; init; }
        /// <summary>Seconds of it that belong before the start.</summary>
        public double Lead { get; init; }
        public bool IsInstrument => Voiced == null && !Waves.IsWave(Voice);
    }

    /// <summary>A # inside a word is a sharp.</summary>
    static string WithoutComment(string line) => (" " + line).Split(" #", 2)[0].Trim();

    /// <summary>Recipes of a list file: "[name]" opens one, "[name{55..60}]" a series whose lines may use {n}.</summary>
    public static List<SoundRecipe> ReadList(string file)
    {
        var recipes = new List<SoundRecipe>();
        var open = new List<(SoundRecipe Recipe, string Number)>();
        int at = 0;
        foreach (string raw in File.ReadLines(file))
        {
            at++;
            string line = WithoutComment(raw);
            if (line == "") continue;
            if (line[0] == '[')
            {
                // A heading replaces the open recipes, so the lines below it go to each recipe of
                // its series. With "[step{55..57}]" open, the line "piano {n+12}" becomes "piano
                // 67" in step55 and "piano 68" in step56.
                open = [.. Spread(line.Trim('[', ']')).Select(s => (new SoundRecipe(s.Name, file, at), s.Number))];
                recipes.AddRange(open.Select(o => o.Recipe));
            }
            else if (open.Count == 0) throw new BuildException($"{file}({at}): a note before the first [name]");
            else foreach (var (recipe, number) in open)
                recipe.Lines.Add(Count()
                    .Replace(line, m => (int.Parse(number) + (m.Groups[1].Success ? int.Parse(m.Groups[1].Value) : 0)).ToString()));
        }
        return recipes;
    }

    /// <summary>
    /// The whole file is one recipe named after it; headings and {n} have no meaning here.
    /// </summary>
    public static SoundRecipe ReadOne(string file)
    {
        var recipe = new SoundRecipe(Path.GetFileNameWithoutExtension(file), file, 1);
        recipe.Lines.AddRange(File.ReadLines(file).Select(WithoutComment).Where(l => l != ""));
        return recipe;
    }

    [GeneratedRegex(@"\{n([+-]\d+)?\}")]
    private static partial Regex Count();

    static IEnumerable<(string Name, string Number)> Spread(string name)
    {
        var series = Regex.Match(name, @"\{([^}]*)\}");
        // A single recipe counts as number 0, so {n} in its lines becomes 0.
        if (!series.Success) return [(name, "0")];
        // Parts divided by commas are single numbers or ranges with both ends included:
        // "{55..57,60}" gives 55, 56, 57 and 60.
        var numbers = series.Groups[1].Value.Split(',')
            .SelectMany(p => p.Split("..") is [var a, var b]
                ? Enumerable.Range(int.Parse(a), int.Parse(b) - int.Parse(a) + 1)
                : [int.Parse(p)]);
        return numbers.Select(n => (name.Replace(series.Value, n.ToString()), n.ToString()));
    }

    public float[] Play(Workshop shop)
    {
        string score = ScoreOf();
        // A score gets no added room unless it asks for it.
        float level = Quiet, room = score == null ? 0.12f : 0, fade = 0.02f;
        bool isLoop = false;
        var notes = new List<Note>();
        double next = 0;
        // Settings such as level and loop are used only after this loop, so they may stand
        // anywhere and the last one wins. Rest and times depend on their place, as they work with
        // the time and notes so far.
        foreach (string line in Lines)
        {
            string[] words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            float Value() => float.Parse(words[1], CultureInfo.InvariantCulture);
            switch (words[0])
            {
                case "level": level = Value(); continue;
                case "room": room = Value(); continue;
                case "fade": fade = Value(); continue;
                case "loop": isLoop = true; continue;
                case "score": continue;
                case "rest": next += Value(); continue;
                case "times":
                    // Repeats all notes so far, each round shifted by the time reached, rests
                    // included. With next at 0.5, "times 3" starts the rounds at 0, 0.5 and 1. The
                    // new list is complete before it replaces the one it is read from.
                    notes =
                    [
                        .. Enumerable.Range(0, (int)Value()).SelectMany(i => notes.Select(n => n with { Start = n.Start + i * next }))
                    ];
                    continue;
            }
            var note = ReadNote(words, next, shop.Voice);
            notes.Add(note);
            // The next line starts where this note ends, unless it has an "at" of its own.
            next = note.Start + note.Length;
        }
        if (notes.Count == 0 && score == null) throw new BuildException($"{where}: '{Name}' has no notes");

        // Without notes DefaultIfEmpty supplies 0, where Max alone would throw. For a score the
        // next line sets end anew.
        double end = notes.Select(n => n.Start + n.Length).DefaultIfEmpty().Max();
        float[] samples = score == null ? PlayNotes(notes, end, shop.SoundFont) : ScoreTrack.Play(score, shop.SoundFontFile, out end);
        // The order matters: the room is added before the loop is closed, so that its echo is part
        // of what is closed, and the level is set on the finished mixture. A loop isn't faded, as
        // that would leave a dip at each return.
        if (room > 0) Waves.AddRoom(samples, room);
        if (isLoop) samples = Waves.Close(samples, (int)Math.Round(end * Rate));
        Waves.Level(samples, level);
        if (!isLoop) Waves.Fade(samples, (int)(fade * Rate));
        return samples;
    }

    float[] PlayNotes(List<Note> notes, double end, SoundFont font)
    {
        // Instruments ring on after their release, so they get half a second at the end; waves and
        // voices need only a moment.
        float[] samples = new float[(int)((end + (notes.Any(n => n.IsInstrument) ? 0.5 : 0.05)) * Rate)];
        foreach (var note in notes)
        {
            // A sung consonant comes before the beat, so that the vowel falls on it: start 1 and
            // lead 0.1 begin at 0.9. Nothing can begin before 0.
            int start = (int)(Math.Max(0, note.Start - note.Lead) * Rate);
            if (note.Voiced != null) Waves.Mix(samples, note.Voiced, start, note.Volume);
            else if (!note.IsInstrument) Waves.Add(samples, note.Voice, note.From, note.To, start, (int)(note.Length * Rate), note.Volume);
        }
        PlayInstruments(samples, font, [.. notes.Where(n => n.IsInstrument)]);
        return samples;
    }

    /// <summary>
    /// Reads "voice pitches" followed by pairs such as "for 0.5". The voice is used only by say and
    /// sing.
    /// </summary>
    Note ReadNote(string[] words, double next, Voice voice)
    {
        try
        {
            if (words[0] == "say")
            {
                float[] said = voice.Say(string.Join(' ', words[1..]).TrimEnd('.', '!', '?'));
                // Speech lasts as long as it was spoken, so the following line waits for its end.
                return new("say", [], [], next, said.Length / (double)Rate, 0.8f) { Voiced = said };
            }
            if (words[0] == "sing")
            {
                // What follows "sing" has the form of a note, with the syllable in place of the
                // instrument, and is read as one. Only the first pitch is sung. An error in it
                // arrives here as a BuildException, which the catch below lets through unchanged.
                Note sung = ReadNote(words[1..], next, null);
                return sung with { Voiced = voice.Sing(sung.Voice, sung.From[0], sung.Length, out double lead), Lead = lead };
            }
            double start = next, length = 0.3;
            float volume = 0.8f;
            for (int i = 2; i + 1 < words.Length; i += 2)
            {
                double value = double.Parse(words[i + 1], CultureInfo.InvariantCulture);
                switch (words[i])
                {
                    case "at": start = value; break;
                    case "for": length = value; break;
                    case "volume": volume = (float)value; break;
                    default: throw new FormatException($"'{words[i]}' is none of at, for, volume");
                }
            }
            // "C4>G4" slides from one to the other. PlayInstruments uses only the first side.
            string[] ends = words[1].Split('>');
            float[] from = Pitches(words[0], ends[0]), to = ends.Length > 1 ? Pitches(words[0], ends[1]) : from;
            return new(words[0], from, to, start, length, volume);
        }
        catch (Exception e) when (e is FormatException or IndexOutOfRangeException)
        {
            throw new BuildException($"{where}: '{string.Join(' ', words)}': {e.Message}");
        }
    }

    /// <summary>"C5", "60", "C4+E4+G4"; numbers above 127 are hertz. Drums by name.</summary>
    static float[] Pitches(string voice, string text) => [.. text.Split('+').Select(p =>
    {
        // The list starts at key 35: "kick" has index 1 and becomes 36.
        if (voice == "drum")
            return Array.IndexOf(Instruments.Drums, p) is >= 0 and var drum
                ? drum + 35
                : throw new FormatException($"there is no drum '{p}'");
        // 880 hertz is one octave above 440, so 69 + 12 = 81.
        if (float.TryParse(p, CultureInfo.InvariantCulture, out float number))
            return number > 127 ? 69 + 12 * MathF.Log2(number / 440) : number;
        // The place of a letter in this string is its number of semitones above C: E is 4, F 5, B
        // 11.
        int step = "C D EF G A B".IndexOf(char.ToUpperInvariant(p[0]));
        // A flat is looked for after the first letter, or the note B would count as its own flat.
        int sharp = p.Contains('#') ? 1 : p[1..].Contains('b') ? -1 : 0;
        // The last character is the octave, with C4 as 60: "Bb3" is 12 * 4 + 11 - 1 = 58.
        return step >= 0 ? 12 * (int.Parse(p[^1..]) + 1) + step + sharp : throw new FormatException($"'{p}' is no pitch");
    })];

    void PlayInstruments(float[] samples, SoundFont font, List<Note> notes)
    {
        if (notes.Count == 0) return;
        if (font == null) throw new BuildException($"{where}: '{Name}' needs the SoundFont, which is missing");

        // The synthesizer's own reverb stays off because Play adds the room to the whole sound.
        var synthesizer = new Synthesizer(font, new SynthesizerSettings(Rate) { EnableReverbAndChorus = false });
        var voices = notes.Select(n => n.Voice).Where(v => v != "drum").Distinct().ToList();
        // Each instrument gets the channel of its index in voices, and Channel finds it there
        // again. Drums need no program: they go to channel 9, the percussion channel when counted
        // from 0.
        for (int i = 0; i < voices.Count; i++)
        {
            int program = Array.IndexOf(Instruments.Names, voices[i]);
            if (program < 0) throw new BuildException($"{where}: there is no instrument or wave '{voices[i]}'");
            synthesizer.ProcessMidiMessage(i, 0xC0, program, 0);
        }
        int Channel(Note n) => n.Voice == "drum" ? 9 : voices.IndexOf(n.Voice);
        // Each tone of a chord gets its own start and end. False sorts before true, so at the same
        // moment ends come before starts; otherwise a key struck again at once would be released
        // straight away.
        var events = notes.SelectMany(n =>
                n.From.SelectMany(p => new[] { (n.Start, On: true, n, p), (Start: n.Start + n.Length, On: false, n, p) }))
            .OrderBy(e => e.Start).ThenBy(e => e.On);
        int at = 0;
        float[] left = new float[samples.Length], right = new float[samples.Length];
        // Renders from the last position up to end with the notes that sound now, so it must run
        // before each change of notes. It never goes back or past the buffer.
        void Until(int end)
        {
            end = Math.Min(end, samples.Length);
            if (end > at) synthesizer.Render(left.AsSpan(at, end - at), right.AsSpan(at, end - at));
            at = Math.Max(at, end);
        }
        foreach (var (start, on, note, pitch) in events)
        {
            Until((int)(start * Rate));
            if (on)
                synthesizer.NoteOn(Channel(note), (int)pitch, (int)(note.Volume * 127));
            else
                synthesizer.NoteOff(Channel(note), (int)pitch);
        }
        Until(samples.Length);
        // Added, not assigned, because waves and voices are already in the samples.
        for (int i = 0; i < samples.Length; i++) samples[i] += (left[i] + right[i]) / 2;
    }
}
