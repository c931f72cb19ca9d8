using MusicEngine.Audio;

namespace MusicEngine.Analysis;

/// <summary>Plays a sound and waits for it in the microphone, to learn how late the player hears and is heard.</summary>
public sealed class LatencyTest : IDisposable
{
    const int Rate = 4000;
    const double Longest = 1.5;

    readonly float[] sound;
    readonly int channels, soundRate;
    readonly float[] pattern;
    readonly float[] heard;
    int heardCount;
    double heardFrom = double.NaN;
    Source source;
    volatile bool isOver;

    /// <exception cref="IOException">The sound is missing.</exception>
    public LatencyTest(string path)
    {
        var pcm = SoundFile.Decode(path);
        (channels, soundRate) = (pcm.Channels, pcm.Rate);
        sound = new float[Math.Min(pcm.Ready, soundRate * 5) * channels];
        for (int i = 0; i < sound.Length; i++) sound[i] = pcm.Samples[i] / 32768f;
        var mono = new float[sound.Length / channels];
        for (int i = 0; i < mono.Length; i++)
            for (int c = 0; c < channels; c++) mono[i] += sound[i * channels + c];
        pattern = Thin(mono, soundRate);
        heard = new float[(int)((mono.Length / (double)soundRate + Longest + 0.5) * Analyser.Rate)];
    }

    /// <summary>Seconds from play to hear, once, on the main thread. Stays silent when the sound was not clearly found.</summary>
    public Action<float> Measured { get; set; }

    /// <summary>Notes the moment at which the sound card took the first sample.</summary>
    sealed class Source(SamplePlayer clip) : ISampleSource
    {
        long began = -1;
        public double Began => Volatile.Read(ref began) / 1e6;
        public bool HasBegun => Volatile.Read(ref began) >= 0;

        public bool Mix(Span<float> left, Span<float> right)
        {
            if (began < 0) Volatile.Write(ref began, AudioSystem.Micros);
            return clip.Mix(left, right);
        }
    }

    public void Start()
    {
        heardCount = 0;
        heardFrom = double.NaN;
        AudioSystem.Listen(Hear);
        source = new Source(new SamplePlayer(sound, channels, soundRate));
        AudioSystem.Mixer.Add(source);
    }

    void Hear(ReadOnlySpan<float> samples, long micros)
    {
        if (heardCount == heard.Length || isOver) return;
        if (heardCount == 0) heardFrom = micros / 1e6;
        int count = Math.Min(samples.Length, heard.Length - heardCount);
        samples[..count].CopyTo(heard.AsSpan(heardCount));
        heardCount += count;
        if (heardCount == heard.Length) Task.Run(Compare);
    }

    void Compare()
    {
        double? late = Find(pattern, Thin(heard, Analyser.Rate));
        if (late is not { } seconds || isOver || !source.HasBegun) return;
        float latency = (float)(seconds + heardFrom - source.Began);
        if (latency is > 0 and < (float)Longest) AudioSystem.Post(() => { if (!isOver) Measured?.Invoke(latency); });
    }

    /// <summary>Where the pattern lies in a sound, in seconds; null when no place stands out.</summary>
    static double? Find(float[] pattern, float[] sound)
    {
        int places = sound.Length - pattern.Length;
        if (places <= 0) return null;
        var fits = new double[places];
        double power = 1e-12;
        foreach (float p in pattern) power += p * (double)p;
        for (int at = 0; at < places; at++)
        {
            double sum = 0, here = 1e-12;
            for (int i = 0; i < pattern.Length; i++)
            {
                float s = sound[at + i];
                sum += s * pattern[i];
                here += s * s;
            }
            fits[at] = Math.Abs(sum) / Math.Sqrt(power * here);
        }
        int best = Array.IndexOf(fits, fits.Max());
        double next = 0;
        for (int at = 0; at < places; at++) if (Math.Abs(at - best) > Rate / 50) next = Math.Max(next, fits[at]);
        return fits[best] > 0.15 && fits[best] > 1.3 * next ? best / (double)Rate : null;
    }

    /// <summary>Fewer samples of the same sound, without its deepest rumble.</summary>
    static float[] Thin(float[] samples, int rate)
    {
        var thin = new float[(int)((long)samples.Length * Rate / rate)];
        double step = rate / (double)Rate;
        float last = 0;
        for (int i = 0; i < thin.Length; i++)
        {
            int from = (int)(i * step), to = Math.Min(samples.Length, (int)((i + 1) * step));
            float sum = 0;
            for (int s = from; s < to; s++) sum += samples[s];
            sum /= Math.Max(1, to - from);
            thin[i] = sum - 0.9f * last;
            last = sum;
        }
        return thin;
    }

    public void Dispose()
    {
        isOver = true;
        AudioSystem.StopListening();
        if (source != null) AudioSystem.Mixer.Remove(source);
    }
}
