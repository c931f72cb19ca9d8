/*
 * Writes a ScoreDocument in the JSON form that ScoreJson.Parse reads. Writer goes from the score
 * down through measures, tracks, bars, beats and notes, and sends everything to one
 * Utf8JsonWriter, so the order of calls is the order in the text. A value is left out when the
 * reader would fill in the same one, which ties the defaults here to those in the Read methods.
 * Time, tempo, key and clef are compared with the measure or bar before instead.
 */
using System.Text.Encodings.Web;
using System.Text.Json;

namespace MusicEngine.Scores;

public static partial class ScoreJson
{
    public static string Write(ScoreDocument score)
    {
        using var stream = new MemoryStream();
        // The relaxed encoder keeps accented and other non-Latin letters readable instead of
        // escaping them.
        using (var json = new Utf8JsonWriter(stream, new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping }))
            new Writer(json).Score(score);
        // The writer buffers, and only its disposal above has flushed the end of the text into the
        // stream.
        return System.Text.Encoding.UTF8.GetString(stream.ToArray());
    }

    /// <summary>Leaves out what is usual, so that files stay short.</summary>
    sealed class Writer(Utf8JsonWriter json)
    {
        /// <summary>
        /// The usual value must equal the fallback that the reader passes for the same name. With
        /// 100 here and 90 there, a volume of 100 would come back as 90.
        /// </summary>
        void Put(string name, int value, int usual) { if (value != usual) json.WriteNumber(name, value); }
        /// <summary>
        /// Null and empty are both left out, so an empty lyric is read back as null and an empty
        /// title as empty.
        /// </summary>
        void Put(string name, string value) { if (!string.IsNullOrEmpty(value)) json.WriteString(name, value); }
        void Put(string name, bool value) { if (value) json.WriteNumber(name, 1); }
        /// <summary>
        /// Null leaves the name out, while an empty array is written as [] and stays distinct from
        /// null when read.
        /// </summary>
        void Put(string name, int[] values) { if (values != null) List(name, values, json.WriteNumberValue); }

        void List<T>(string name, IEnumerable<T> items, Action<T> write)
        {
            json.WriteStartArray(name);
            foreach (T item in items) write(item);
            json.WriteEndArray();
        }

        void Object(Action content) { json.WriteStartObject(); content(); json.WriteEndObject(); }

        public void Score(ScoreDocument score) => Object(() =>
        {
            json.WriteString("format", "score");
            json.WriteNumber("version", 1);
            Put("title", score.Title); Put("subtitle", score.Subtitle); Put("interpreter", score.Interpreter); Put("album", score.Album);
            Put("author", score.Author); Put("copyright", score.Copyright); Put("tabAuthor", score.TabAuthor); Put("info", score.Info);
            Put("lyricsTrack", score.LyricsTrack, -1);
            // The reader starts from a new Measure too, so the first measure writes just what
            // differs from that.
            Measure before = new();
            List("measures", score.Measures, m => { Measure(m, before); before = m; });
            List("tracks", score.Tracks, Track);
            if (score.Ranges.Count > 0) List("ranges", score.Ranges, Range);
        });

        void Measure(Measure m, Measure before) => Object(() =>
        {
            // Both numbers are written even if one changed, because the reader takes only a pair.
            // After 4/4, a 3/4 measure writes [3, 4] and the next 3/4 measure writes nothing.
            if ((m.Numerator, m.Denominator) != (before.Numerator, before.Denominator)) Put("time", [m.Numerator, m.Denominator]);
            Put("tempo", m.Tempo, before.Tempo); Put("key", m.Key, before.Key);
            // From here on nothing is inherited: the reader resets these for each measure, so they
            // are compared with fixed values.
            Put("repeatStart", m.RepeatStart);
            Put("repeatEnd", m.RepeatEnd, 0);
            Put("voltas", m.Voltas);
            Put("jumpStarts", m.JumpStarts);
            Put("jumpEnds", m.JumpEnds);
        });

        void Track(Track track) => Object(() =>
        {
            Put("name", track.Name); Put("program", track.Program, 0); Put("bank", track.Bank, 0); Put("volume", track.Volume, 100);
            Put("tune", track.Tuning); Put("capo", track.Capo, 0); Put("part", track.Part, 0);
            // 0 is no valid clef, so a track that names its clef writes it in the first bar, and
            // the reader sets NamesClef from that. Clefs 1, 1, 2 then write 1, nothing, 2.
            int clef = track.NamesClef ? 0 : track.UsualClef;
            List("bars", track.Bars, bar => Object(() =>
            {
                Put("clef", bar.Clef, clef);
                clef = bar.Clef;
                List("beats", bar.Beats, Beat);
                // This leaves only the inner function; Object still closes the brace of the bar.
                if (bar.Voices.Count == 0) return;
                json.WriteStartArray("voices");
                // Voices are arrays without a name, which List can't write.
                foreach (var voice in bar.Voices) { json.WriteStartArray(); voice.ForEach(Beat); json.WriteEndArray(); }
                json.WriteEndArray();
            }));
        });

        void Beat(Beat beat) => Object(() =>
        {
            Put("d", beat.Duration, 4); Put("dot", beat.Dots, 0); Put("tup", beat.Tuplet, 0);
            // Three notes in the time of 2 write only "tup"; three in the time of 4 also write
            // "span".
            if (beat.Tuplet > 0) Put("span", beat.TupletSpan, UsualSpan(beat.Tuplet));
            if (beat.Notes.Count > 0) List("n", beat.Notes, Note);
            Put("ly", beat.Lyric);
            Put("text", beat.Text);
            Put("up", beat.UpStroke, 0);
            Put("down", beat.DownStroke, 0);
            Put("arpeggio", beat.Arpeggio, 0);
            Put("fermata", beat.Fermata);
            Put("tenuto", beat.Tenuto);
            Put("breath", beat.Breath);
            Put("tapping", beat.Tapping);
            Put("rasgueado", beat.Rasgueado);
            Put("pedalStart", beat.PedalStart); Put("pedalStop", beat.PedalStop);
            if (beat.Chord is { } chord)
            {
                json.WritePropertyName("chord");
                Object(() =>
                {
                    Put("name", chord.Name);
                    Put("base", chord.BaseFret, 1);
                    Put("frets", chord.Frets);
                    Put("fingers", chord.Fingers);
                });
            }
            if (beat.Grace is { } grace)
            {
                json.WritePropertyName("grace");
                // A grace note defaults to an eighth, unlike a beat, which defaults to a quarter.
                Object(() => { Put("d", grace.Duration, 8); Put("end", grace.AtEnd); List("n", grace.Notes, Note); });
            }
        });

        void Note(Note n) => Object(() =>
        {
            Put("p", n.Pitch, 0);
            Put("s", n.String, 0);
            Put("f", n.Fret, 0);
            Put("a", n.Accidental, 0);
            Put("v", n.Dynamic, 5);
            Put("tie", n.Tied);
            // Finger 0 is a value to keep, so -1 is the one left out.
            Put("finger", n.Finger, -1);
            Put("staccato", n.Staccato);
            Put("accent", n.Accent);
            Put("heavy", n.HeavyAccent);
            Put("ghost", n.Ghost);
            Put("dead", n.Dead);
            Put("palm", n.PalmMute);
            Put("hammer", n.Hammer);
            Put("ring", n.LetRing);
            Put("slide", n.Slide, 0);
            Put("harmonic", n.Harmonic, 0);
            Put("bend", n.Bend, 0);
            Put("tremolo", n.Tremolo, 0);
        });

        void Range(BeatRange range) => Object(() =>
        {
            Put("track", range.Track, 0);
            // LetRing becomes letRing; the reader ignores case when it looks the name up.
            json.WriteString("kind", char.ToLowerInvariant(range.Kind.ToString()[0]) + range.Kind.ToString()[1..]);
            Put("value", range.Value, 1);
            // Both ends are written even at [0, 0], since the reader demands them.
            Put("from", [range.FromBar, range.FromBeat]); Put("to", [range.ToBar, range.ToBeat]);
        });
    }
}
