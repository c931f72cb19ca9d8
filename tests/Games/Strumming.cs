using System.Collections.Concurrent;
using MusicEngine.Audio;
using Tests.Music;

namespace Games;

/// <summary>Lets a child play a guitar or a ukulele into the made microphone. The sound begins at once and rings until the next.</summary>
static class Strumming
{
    const double Ringing = 1.5, BetweenStrings = 0.008;
    static readonly int[] guitar = [64, 59, 55, 50, 45, 40], ukulele = [69, 64, 60, 67];
    static readonly ConcurrentDictionary<string, float[]> made = [];

    /// <param name="frets">From the first string on, "x" for a silent one: six for a guitar ("0 1 0 2 3 x"), four for a ukulele.</param>
    public static void Strum(this Child child, string frets, int capo = 0) =>
        child.Strum([.. frets.Split(' ').Select(fret => fret == "x" ? -1 : int.Parse(fret))], capo);

    public static void Strum(this Child child, int[] frets, int capo = 0)
    {
        int[] open = frets.Length == 6 ? guitar : ukulele;
        int[] pitches = [.. Enumerable.Range(0, frets.Length).Where(s => frets[s] >= 0).Select(s => open[s] + frets[s] + capo).Reverse()];
        child.Pluck(frets.Length == 6 ? Instrument.Guitar : Instrument.Ukulele, pitches);
    }

    /// <summary>One pitch, or several in one quick stroke.</summary>
    public static void Pluck(this Child child, Instrument instrument, params int[] pitches)
    {
        float[] sound = made.GetOrAdd($"{instrument} {string.Join(' ', pitches)}", _ => Stroke(instrument, pitches));
        double? began = null;
        ((ManualAudioDevice)AudioSystem.Device).Microphone = time =>
        {
            began ??= time;
            double at = (time - began.Value) * MadeSounds.Rate;
            int i = (int)at;
            return i < 0 || i + 1 >= sound.Length ? 0 : float.Lerp(sound[i], sound[i + 1], (float)(at - i));
        };
    }

    static float[] Stroke(Instrument instrument, int[] pitches)
    {
        int step = (int)(BetweenStrings * MadeSounds.Rate);
        var sound = new float[(int)(Ringing * MadeSounds.Rate) + step * pitches.Length];
        for (int s = 0; s < pitches.Length; s++)
        {
            float[] note = MadeSounds.Note(instrument, 440 * Math.Pow(2, (pitches[s] - 69) / 12.0), Ringing, s + 1).Samples;
            for (int i = 0; i < note.Length; i++) sound[step * s + i] += note[i] / MathF.Sqrt(pitches.Length + 1);
        }
        return sound;
    }
}
