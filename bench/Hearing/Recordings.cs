/*
 * Finds the repository, turns sound files into samples for the analyser and prints the pitches
 * heard in them. Read feeds a file in blocks to an Analyser, whose callback gathers similar
 * readings in a list; Show prints that list and empties it for the next stretch. NoteBank takes
 * its samples from here too, and HearingFigures the root folder.
 */
using MusicEngine.Analysis;
using MusicEngine.Audio;

namespace Bench;

static class Recordings
{
    /// <summary>The folder of the repository.</summary>
    public static string Root
    {
        get
        {
            string root = AppContext.BaseDirectory;
            while (!File.Exists(Path.Combine(root, "classroom.slnx"))) root = Path.GetDirectoryName(root);
            return root;
        }
    }

    /// <summary>Prints the pitch that is heard in recordings: each steady stretch with its note and how far it lies beside it.</summary>
    public static void Read(string[] files)
    {
        foreach (string file in files)
        {
            Console.WriteLine(file);
            float[] sound = Samples(file);
            var stretch = new List<float>();
            double start = 0, now = 0;
            var ear = new Analyser { ReadsPitch = true };
            ear.PitchRead = (hertz, _) =>
            {
                // A stretch ends in silence or at a jump of more than half a semitone, such as
                // from 440 to 453 Hz. It is measured from the last reading, so a slow slide stays
                // together.
                if (stretch.Count > 0 && (hertz == 0 || Math.Abs(12 * Math.Log2(hertz / stretch[^1])) > 0.5)) Show(start, now, stretch);
                if (hertz == 0) return;
                if (stretch.Count == 0) start = now;
                stretch.Add(hertz);
            };
            for (int i = 0; i + 320 <= sound.Length; i += 320)
            {
                // Set before the ear hears the block, because the callback takes the bounds of a
                // stretch from it.
                now = i / (double)Analyser.Rate;
                ear.Hear(sound.AsSpan(i, 320), now);
                ear.Deliver();
            }
            // No further reading ends the last stretch, so it is shown here.
            Show(start, now, stretch);
        }
    }

    static void Show(double from, double to, List<float> stretch)
    {
        // One or two readings are too few to print, but they are cleared all the same.
        if (stretch.Count > 2)
        {
            // The median keeps single stray readings out. 445 Hz gives 69.2, so the nearest key is
            // 69, printed as A4 with +20 cents.
            float hertz = stretch.Order().ElementAt(stretch.Count / 2);
            double pitch = 69 + 12 * Math.Log2(hertz / 440), nearest = Math.Round(pitch);
            string[] names = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"];
            Console.WriteLine(
                $"  {from,7:0.00} to {to,6:0.00} s  {hertz,7:0.0} Hz  {names[(int)nearest % 12]}{(int)nearest / 12 - 1} "
                    + $"{(pitch - nearest) * 100:+0;-0;+0} cents");
        }
        stretch.Clear();
    }

    /// <summary>
    /// Mixes the channels to one, at the analyser's rate and between -1 and 1.
    /// </summary>
    public static float[] Samples(string file)
    {
        var pcm = SoundFile.Decode(file);
        var sound = new float[(int)(pcm.Seconds * Analyser.Rate)];
        double step = pcm.Rate / (double)Analyser.Rate;
        for (int i = 0; i < sound.Length; i++)
        {
            // Position 2.25 takes three quarters of frame 2 and one quarter of frame 3. At the
            // end, the last frame stands in for its missing neighbour.
            int from = (int)(i * step), to = Math.Min(pcm.Ready - 1, from + 1);
            float between = (float)(i * step - from);
            for (int c = 0; c < pcm.Channels; c++)
                sound[i] +=
                    (pcm.Samples[from * pcm.Channels + c] * (1 - between) + pcm.Samples[to * pcm.Channels + c] * between)
                    / 32768
                    / pcm.Channels;
        }
        return sound;
    }
}
