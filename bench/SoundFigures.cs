/*
 * Checks finished sound files against limits of pitch and loudness and prints a table row for each
 * check. FarthestOf listens to mp3 files and gives the result of the worst key; the loudness rows
 * and Accent take their samples from two asset bundles through Clip. Measure does nothing without
 * the content folder, and it builds the frame loop before it opens a bundle, with itself as a
 * clock that stands still.
 */
using MusicEngine.Analysis;
using MusicEngine.Audio;
using StageEngine;

namespace Bench;

/// <summary>Built sounds as a child hears them: in tune where they are sung after, and none much louder than the others.</summary>
sealed class SoundFigures : IFigures, IClock
{
    static readonly string content = Path.Combine(Recordings.Root, "out", "content");

    public double Now => 0;

    public void Measure(Table table)
    {
        if (!table.Wants("sounds") || !Directory.Exists(content)) return;
        // The names of the lowest notes are heard an octave higher.
        int[] sung = [.. Enumerable.Range(43, 42)], toCopy = [48, 50, 52, 53, 55, 57, 60, 62, 64, 67, 72];
        table.Add("sounds, sung note names: farthest from their pitch", FarthestOf("mp3/Voice/voice", sung), "cents", "at most 5");
        foreach (string singer in (string[])["note", "penguin"])
            table.Add($"sounds, the {singer}s to be placed: farthest from their pitch",
                FarthestOf("samples/GAnswer_PutPitchGame/" + singer, toCopy), "cents", "at most 5");

        _ = new FrameLoop(this);
        var art = Bundle.Open(Path.Combine(content, "AssetBundles", "art.ab"));
        // The same sound on two loudspeakers has twice the power, and 10 * log10(2) is about 3 dB.
        foreach (string name in (string[])["bird-too-high", "count", "go", "win", "lose", "wrong"])
            table.Add($"sounds, {name}: from both loudspeakers", Loudness.Of(Clip(art, name)) + 3, "LUFS", "-18 to -12");
        art.Unload(true);

        var main = Bundle.Open(Path.Combine(content, "AssetBundles", "main.ab"));
        string[] sets = [.. "Africa Congas1 Congas2 drum Latino Samba aa bb cc dd ee ff gg hh ii jj kk".Split(' ')];
        table.Add("sounds, the metronome's first beat over the others", sets.Min(set => Accent(main, set, _ => _)), "dB, at least", "3");
        table.Add("  on small loudspeakers", sets.Min(set => Accent(main, set, WithoutBass)), "dB, at least", "3");
        main.Unload(true);
    }

    static float[] Clip(Bundle bundle, string name) => ((AudioClip)bundle.Get(name, typeof(AudioClip))).Samples;

    /// <summary>
    /// The click numbered 3 is the first beat. If it measures -14 and the others -18 and -17, the
    /// louder of those two counts and the result is 3 dB.
    /// </summary>
    static double Accent(Bundle main, string set, Func<float[], float[]> loudspeaker)
    {
        double LoudnessOf(int click) => Loudness.Of(loudspeaker(Clip(main, $"Audios/Metronome/{set}{click}")));
        return LoudnessOf(3) - Math.Max(LoudnessOf(1), LoudnessOf(2));
    }

    /// <summary>What lies above 300 Hz.</summary>
    static float[] WithoutBass(float[] sound)
    {
        const float Passing = 1 - 2 * MathF.PI * 300 / Mixer.Rate;
        // Each round takes off 6 dB for every octave below the limit, so two take off 12. A new
        // array each time leaves the clip's own samples as they are.
        for (int round = 0; round < 2; round++)
        {
            float[] high = new float[sound.Length];
            for (int i = 1; i < sound.Length; i++) high[i] = Passing * (high[i - 1] + sound[i] - sound[i - 1]);
            sound = high;
        }
        return sound;
    }

    /// <summary>In cents; a sound without a pitch is an octave off.</summary>
    static double FarthestOf(string name, int[] keys) => keys.Max(key =>
    {
        float[] sound = Recordings.Samples(Path.Combine(content, $"{name}{key}.mp3"));
        List<double> heard = [];
        // 440 Hz is key 69 and 220 Hz is key 57. Readings of 0 or less are left out, as they have
        // no logarithm.
        var ear = new Analyser { ReadsPitch = true, PitchRead = (hertz, _) => { if (hertz > 0) heard.Add(69 + 12 * Math.Log2(hertz / 440)); } };
        for (int i = 0; i + 320 <= sound.Length; i += 320)
        {
            ear.Hear(sound.AsSpan(i, 320), i / (double)Analyser.Rate);
            ear.Deliver();
        }
        // The middle reading keeps a few stray ones from deciding. A median of 60.04 for key 60
        // gives 4 cents.
        return heard.Count < 5 ? 1200 : Math.Abs(heard.Order().ElementAt(heard.Count / 2) - key) * 100;
    });
}
