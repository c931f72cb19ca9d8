using System.Numerics;
using System.Runtime.InteropServices;
using MusicEngine.Analysis;
using Tests.Music;

namespace Bench;

/// <summary>Where a child plays: walls that answer, perhaps noise, and the ear.</summary>
sealed class Room(bool isNoisy)
{
    const int Rate = Analyser.Rate, Hop = 256;

    public static float Hertz(double pitch) => (float)(440 * Math.Pow(2, (pitch - 69) / 12));

    /// <summary>The sound at the microphone: reflections that die away in 0.4 s, and pink noise 10 dB below the playing.</summary>
    public float[] Carry(float[] sound, Random random)
    {
        float[] heard = (float[])sound.Clone();
        for (int reflection = 0; reflection < 40; reflection++)
        {
            double delay = 0.004 + 0.3 * random.NextDouble();
            float strength = (float)((random.Next(2) * 2 - 1) * 0.2 * Math.Pow(1000, -delay / 0.4));
            Span<Vector<float>> into = MemoryMarshal.Cast<float, Vector<float>>(heard.AsSpan((int)(delay * Rate)));
            Span<Vector<float>> from = MemoryMarshal.Cast<float, Vector<float>>(sound.AsSpan());
            for (int i = 0; i < into.Length; i++) into[i] += from[i] * strength;
        }
        float[] sounding = Array.FindAll(heard, sample => Math.Abs(sample) > 1e-4f);
        double playing = sounding.Length == 0 ? 0 : MadeSounds.Rms(sounding);
        float[] noise = MadeSounds.Noise(heard.Length, playing * (isNoisy ? 0.316 : 0.005), random.Next(), isRoom: true);
        for (int i = 0; i < heard.Length; i++) heard[i] += noise[i];
        return heard;
    }

    /// <summary>For each event the seconds until it was answered as heard; NaN when it was not.</summary>
    public static double[] Judge(float[] sound, Recognition recognition, IReadOnlyList<ExpectedEvent> events, float[] played = null)
    {
        double[] waits = [.. events.Select(_ => double.NaN)];
        double now = 0;
        int next = 0;
        float[] given = played == null ? null : ToMixer(played);
        Analyser ear = new() { JudgesEvents = true, OwnSound = played == null ? null : new PlayedSound() };
        ear.Recognition = recognition;
        ear.EventJudged = answer => waits[answer.Beat] = answer.Heard ? now - events[answer.Beat].Time : double.NaN;
        Listen(ear, sound, end =>
        {
            if (played != null) ear.OwnSound.Hear(given.AsSpan(((int)Math.Round(end * Rate) - Hop) * 3, Hop * 3));
            for (now = end; next < events.Count && events[next].Time < now; next++)
            {
                events[next].Beat = next;
                ear.Expect(events[next]);
            }
        });
        return waits;
    }

    /// <summary>As the mixer would give it: three stereo frames for two samples.</summary>
    static float[] ToMixer(float[] sound)
    {
        float[] stereo = new float[sound.Length * 3];
        for (int frame = 0; frame < stereo.Length / 2; frame++)
            stereo[2 * frame] = stereo[2 * frame + 1] = Resampling.At(sound, frame * 2 / 3.0);
        return stereo;
    }

    /// <param name="before">Called before each 8 ms with the time of their end.</param>
    public static void Listen(Analyser ear, float[] sound, Action<double> before = null)
    {
        for (int i = 0; i + Hop <= sound.Length; i += Hop)
        {
            before?.Invoke((double)(i + Hop) / Rate);
            ear.Hear(sound.AsSpan(i, Hop), (double)i / Rate);
            ear.Deliver();
        }
    }
}
