using MusicEngine.Audio;

namespace MusicEngine.Analysis;

/// <summary>Plays a sound and waits for it in the microphone, to learn how late the player hears and is heard.</summary>
public sealed class LatencyTest : IDisposable
{
    const int Rate = 4000;
    const double Longest = 1.5;
    public const int MostTries = 10;

    readonly float[] sound;
    readonly int channels, soundRate;
    readonly float[] pattern;
    readonly float[] heard;
    int heardCount, tries;
    double heardFrom = double.NaN;
    Source source;
    volatile bool isOver;

    /// <summary>How often the sound was played.</summary>
    public int Tries => tries;
    /// <summary>Nothing is measured any more until the next start.</summary>
    public bool HasFailed { get; private set; }
    /// <summary>It failed because the microphone gave no sound at all.</summary>
    public bool IsDeaf { get; private set; }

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

    /// <summary>Seconds from play to hear, once, on the main thread.</summary>
    public Action<float> Measured { get; set; }

    /// <summary>Notes the moment at which the sound card took the first sample.</summary>
    sealed class Source(SamplePlayer clip) : ISampleSource
    {
        long began = -1;
        public double Began => Volatile.Read(ref began) / 1e6;

        public bool Mix(Span<float> left, Span<float> right)
        {
            if (began < 0) Volatile.Write(ref began, AudioSystem.Micros);
            return clip.Mix(left, right);
        }
    }

    /// <summary>Plays the sound, and again while it was not clearly heard.</summary>
    public void Start()
    {
        tries = 0;
        HasFailed = IsDeaf = false;
        Play();
    }

    void Play()
    {
        tries++;
        if (source != null) AudioSystem.Mixer.Remove(source);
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
        double late = Find(pattern, Thin(heard, Analyser.Rate)) + heardFrom - source.Began ?? -1;
        bool isSilent = heard.All(sample => Math.Abs(sample) < Analyser.Silence);
        AudioSystem.Post(() =>
        {
            if (isOver) return;
            if (late is > 0 and < Longest) Measured?.Invoke((float)late);
            else if (tries < MostTries && !isSilent) Play();
            else (HasFailed, IsDeaf) = (true, isSilent);
        });
    }

    /// <summary>Where the pattern lies in a sound, in seconds; null when no place stands out.</summary>
    static double? Find(float[] pattern, float[] sound)
    {
        var fft = new Fft((int)System.Numerics.BitOperations.RoundUpToPowerOf2((uint)(sound.Length + pattern.Length)));
        int size = fft.Size;
        var (soundRe, soundIm) = Spectrum(fft, sound);
        var (patternRe, patternIm) = Spectrum(fft, pattern);

        // All tones count nearly alike, whatever room and loudspeaker make of them: so held notes fit in one place only.
        for (int k = 0; k <= size / 2; k++)
        {
            float re = soundRe[k] * patternRe[k] + soundIm[k] * patternIm[k], im = soundIm[k] * patternRe[k] - soundRe[k] * patternIm[k];
            float even = MathF.Pow(re * re + im * im + 1e-20f, -0.4f);
            (soundRe[k], soundIm[k]) = (re * even, im * even);
        }
        var fits = new float[size];
        fft.Restore(soundRe, soundIm, fits);

        int places = sound.Length, best = 0;
        double power = 0;
        for (int i = 0; i < places; i++)
        {
            power += fits[i] * (double)fits[i];
            if (Math.Abs(fits[i]) > Math.Abs(fits[best])) best = i;
        }
        double usual = Math.Sqrt(power / places), next = 0;
        for (int i = 0; i < places; i++) if (Math.Abs(i - best) > Rate / 100) next = Math.Max(next, Math.Abs(fits[i]));
        double peak = Math.Abs(fits[best]);
        return peak > 8 * usual && peak > 1.5 * next ? best / (double)Rate : null;
    }

    static (float[] Real, float[] Imaginary) Spectrum(Fft fft, float[] samples)
    {
        var padded = new float[fft.Size];
        samples.CopyTo(padded, 0);
        var (real, imaginary) = (new float[fft.Size / 2 + 1], new float[fft.Size / 2 + 1]);
        fft.Transform(padded, real, imaginary);
        return (real, imaginary);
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
