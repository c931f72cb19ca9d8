/*
 * Times the reading and layout of a long score, the mixing of many voices and tracks, and the
 * handling of damaged scores. The score functions work on state kept in BGTParse: a score must be
 * parsed before it is rendered, and Measure frees it after the timings. MeasureSound renders
 * blocks by hand through a manual audio device and compares the time spent with the length of the
 * sound. ReadDamagedScores feeds randomly altered text through parsing, layout and events until
 * its time is up, and stops the program at any exception that is not an I/O error.
 */
using System.Diagnostics;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using MusicEngine.Audio;
using MusicEngine.Scores;
using MusicEngine.Synth;

namespace Bench;

sealed class PlayingFigures : IFigures
{
    static readonly string piece = """@Stave{\title "Bench" \part 1} @M{\time 4/4 \tempo 100 \key D}"""
        + string.Concat(Enumerable.Repeat("`8 8 16 16 16 16 8:3 8:3 8:3 4 `,d e f# g a b c' d' b a+d'+f#';", 200))
        + """ @L "春 眠 不 觉 晓" @Stave{\clef 2 \part 1}""" + string.Concat(Enumerable.Repeat("`8 8 8 8 4 4 `,d, a, d a, f#,+a, e,+g,;", 200));

    public void Measure(Table table)
    {
        var paper = new RenderInfor { spaceHeight = 15, baseNoteWidth = 40, type = 1 };
        table.Time("score: read 200 measures for two hands", () => BGTParse.parseStr(piece), "", 50);
        // The layouts below need a parsed score, whatever the timing above has left behind.
        BGTParse.parseStr(piece);
        table.Time("score: lay them out and copy the records", () => BGTParse.render(paper, [0, 1]), "below 50", 50);
        table.Time("score: lay them out in lines of 1200", () => BGTParse.render(paper, [0, 1], null, 1200), "below 50", 50);
        BGTParse.bgt_free();

        if (table.Wants("sound: 64 voices and 8 backing tracks")) MeasureSound(table);
        if (table.Wants("damaged scores")) ReadDamagedScores(table);
    }

    static void MeasureSound(Table table)
    {
        string folder = Directory.CreateTempSubdirectory().FullName;
        string root = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(root, "classroom.slnx"))) root = Path.GetDirectoryName(root);
        foreach (double speed in new[] { 1, 0.8 })
        {
            // A new device for each speed, set before the players are made. No sound card drives
            // it; the loop below asks for the blocks itself.
            AudioSystem.Use(new ManualAudioDevice());
            var notes = new NotePlayer(Instruments.Load(Path.Combine(root, "content/packaged/MIDI/default.sf2")));
            notes.AddTrack(0, 48);
            notes.AddTrack(0, 0);
            // Keys 36 to 99, shared in turn between the two tracks.
            for (byte i = 0; i < 64; i++) notes.Play(i % 2, [(byte)(36 + i)], [100], 0, 0);

            using var tracks = new BackingTracks();
            for (int i = 0; i < BackingCount; i++)
            {
                tracks.Add([Noise(Path.Combine(folder, $"{i}.wav"))], null, null);
                tracks.SetSpeed(i, speed);
                tracks.Play(i);
            }
            while (!tracks.IsLoaded) Thread.Yield();
            // Enabled only once all files are loaded, so that the measured blocks contain every
            // track and no waiting.
            tracks.Enable(true);

            var block = new float[Mixer.BlockSize * 2];
            const int Blocks = 500;
            double spent = 0;
            for (int round = 0; round < 3; round++)
            {
                long start = Stopwatch.GetTimestamp();
                for (int i = 0; i < Blocks; i++) AudioSystem.Mixer.Render(block);
                // Overwritten in each round, so only the third counts and the first two serve as a
                // warm-up.
                spent = Stopwatch.GetElapsedTime(start).TotalSeconds;
            }
            table.Add(
                $"sound: 64 voices and 8 backing tracks at speed {speed}",
                spent / (Blocks * Mixer.BlockSize / (double)Mixer.Rate) * 100,
                "% of a core",
                "below 10");
        }
        AudioSystem.Use(null);
        Directory.Delete(folder, true);
    }

    /// <summary>
    /// The names in the table spell this number out, so they must change with it.
    /// </summary>
    const int BackingCount = 8;

    /// <summary>
    /// Writes a stereo WAV file of 16 bits: 20 s of 4 bytes a frame are 3528000 bytes of samples,
    /// and the first size field holds 36 more for the header. The casts to short matter, as they
    /// decide how many bytes a field takes. The fixed seed makes all files alike.
    /// </summary>
    static string Noise(string path)
    {
        const int Seconds = 20, Rate = 44100;
        using var writer = new BinaryWriter(File.Create(path));
        writer.Write("RIFF"u8);
        writer.Write(36 + Seconds * Rate * 4);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)2);
        writer.Write(Rate);
        writer.Write(Rate * 4);
        writer.Write((short)4);
        writer.Write((short)16);
        writer.Write("data"u8);
        writer.Write(Seconds * Rate * 4);
        var random = new Random(1);
        for (int i = 0; i < Seconds * Rate * 2; i++) writer.Write((short)random.Next(-3000, 3000));
        return path;
    }

    /// <summary>
    /// Files with holes, changes and repetitions, for a minute when asked for by name.
    /// Each must be read or refused with an I/O error, and soon.
    /// </summary>
    static void ReadDamagedScores(Table table)
    {
        // The seed differs from run to run, so a failure cannot be repeated by starting again;
        // this is why the failing text is saved below.
        var random = new Random(Environment.TickCount);
        string[] sources =
        [
            piece[..3000],
            ScoreJson.Write(ScoreFile.Parse(
                """@Stave{\tune 69,64,60,67}@M{\time 2/4 \key Bb}|:`4 8 8 `,1:3+2:0 ~1:3+2:1 3:2v;`2 `,o;:|@L "a b c"@C "C:0,0,0,3" """))
        ];
        int read = 0, refused = 0;
        double slowest = 0;
        var whole = Stopwatch.StartNew();
        // An empty name is wanted only when no filter was given, so a full run spends 3 s here.
        int seconds = table.Wants("") ? 3 : 60;
        while (whole.Elapsed.TotalSeconds < seconds)
        {
            string text = Damage(sources[random.Next(sources.Length)], random);
            long start = Stopwatch.GetTimestamp();
            try
            {
                BGTParse.parseStr(text, new(random.Next(3)));
                BGTParse.render(new RenderInfor { spaceHeight = 15, baseNoteWidth = 40 }, [0, 1], null, random.Next(-1, 900));
                ScoreEvents.Of(ScoreEngine.Find(BGTParse.currentMSRenderPtr()));
                read++;
            }
            catch (IOException) { refused++; }
            catch (Exception e)
            {
                File.WriteAllText(Path.Combine(Path.GetTempPath(), "damaged.bgt"), text);
                throw new InvalidDataException(
                    "A damaged score (kept as damaged.bgt in the temporary folder) ended in " + e.GetType().Name, e);
            }
            // Refused scores are timed as well as those that were read.
            slowest = Math.Max(slowest, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        table.Add("damaged scores: read all the same", read, "scores");
        table.Add("damaged scores: refused with a message", refused, "scores");
        table.Add("damaged scores: the slowest", slowest, "ms", "below 1000");
    }

    const string signs = "0123456789-.,;:'`\"{}[]@\\abo+~ \n";

    static string Damage(string text, Random random)
    {
        var letters = text.ToList();
        for (int i = random.Next(1, 6); i > 0; i--)
        {
            // The piece is cut at the end of the text, so RemoveRange and GetRange stay within it:
            // at place 95 of 100 letters, at most 5 are taken.
            int at = random.Next(letters.Count), length = Math.Min(random.Next(1, 60), letters.Count - at);
            switch (random.Next(4))
            {
                case 0: letters.RemoveRange(at, length); break;
                case 1: letters.InsertRange(random.Next(letters.Count), letters.GetRange(at, length)); break;
                case 2: letters[at] = signs[random.Next(signs.Length)]; break;
                // Long numbers, up to ten digits, strike wherever a small one is expected; a few
                // are negative.
                case 3: letters.InsertRange(at, random.Next(-1000, int.MaxValue).ToString()); break;
            }
            // After everything is removed there is no letter left for another change to pick.
            if (letters.Count == 0) break;
        }
        return string.Concat(letters);
    }
}
