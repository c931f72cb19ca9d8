namespace MusicEngine.Audio;

/// <summary>A short sound in memory.</summary>
public sealed record Click(float[] Samples, int Channels, int Rate);

/// <summary>What a bar sounds like: the click of each step counted from 1, 0 for silence.</summary>
public sealed record ClickBar(int[] Steps, int StepsPerBeat);

/// <summary>
/// Clicks at even distances. They are counted in samples where they are mixed, so they stay in time for hours whatever the frames do.
/// Speed and sounds may change from any thread at any time, a new bar begins when the old one is over.
/// </summary>
public sealed class ClickTrack : ISampleSource
{
    /// <summary>A click that the next one cuts off fades this many samples.</summary>
    const int FadeLength = 96;

    /// <summary>A step that has been mixed; Frame counts from the start of the track.</summary>
    public readonly record struct Step(int Index, ClickBar Bar, long Frame);

    struct Voice
    {
        Click click;
        double at;
        int fade;

        public readonly bool IsSilent => click == null;
        public void Begin(Click next) => (click, at, fade) = (next, 0, FadeLength);

        public void Mix(Span<float> left, Span<float> right, float volume, bool isFading)
        {
            if (click == null) return;
            double advance = click.Rate / (double)Mixer.Rate;
            int frames = click.Samples.Length / click.Channels;
            for (int i = 0; i < left.Length; i++, at += advance)
            {
                if (at >= frames || isFading && --fade <= 0) { click = null; return; }
                int frame = (int)at, next = Math.Min(frame + 1, frames - 1);
                float between = (float)(at - frame), gain = volume * fade / FadeLength;
                left[i] += Sample(frame, next, 0, between) * gain;
                right[i] += Sample(frame, next, click.Channels - 1, between) * gain;
            }
        }

        readonly float Sample(int frame, int next, int channel, float between)
        {
            float here = click.Samples[frame * click.Channels + channel];
            return here + (click.Samples[next * click.Channels + channel] - here) * between;
        }
    }

    readonly CommandQueue<Step> mixed = new(256);
    Step? waiting;
    volatile ClickBar bar;
    volatile Click[] clicks;
    volatile float volume = 1;
    volatile bool isStopped;
    double beatSeconds, nextStep;
    long frame;
    // Of the sound thread.
    ClickBar current;
    int index;
    Voice sounding, fading;

    public ClickTrack(ClickBar bar, Click[] clicks, double beatSeconds)
    {
        (this.bar, this.clicks) = (bar, clicks);
        BeatSeconds = beatSeconds;
    }

    public ClickBar Bar { set => bar = value; }
    public Click[] Clicks { set => clicks = value; }
    public float Volume { set => volume = value; }
    public double BeatSeconds { get => Volatile.Read(ref beatSeconds); set => Volatile.Write(ref beatSeconds, Math.Max(0.01, value)); }

    public void Stop() => isStopped = true;

    /// <summary>The next step that has reached the ear, in order; for the pictures that go with it.</summary>
    public bool TakeHeard(double outputLatency, out Step step)
    {
        if (waiting == null && mixed.Take(out Step next)) waiting = next;
        step = waiting.GetValueOrDefault();
        if (waiting == null || step.Frame + outputLatency * Mixer.Rate > Volatile.Read(ref frame)) return false;
        waiting = null;
        return true;
    }

    public bool Mix(Span<float> left, Span<float> right)
    {
        if (isStopped)
        {
            fading.Mix(left, right, volume, true);
            sounding.Mix(left, right, volume, true);
            return !sounding.IsSilent || !fading.IsSilent;
        }
        long now = frame;
        for (int at = 0; at < left.Length;)
        {
            long wait = (long)Math.Round(nextStep) - now;
            if (wait <= 0) { Begin(now); continue; }
            int count = (int)Math.Min(wait, left.Length - at);
            fading.Mix(left.Slice(at, count), right.Slice(at, count), volume, true);
            sounding.Mix(left.Slice(at, count), right.Slice(at, count), volume, false);
            at += count;
            now += count;
        }
        Volatile.Write(ref frame, now);
        return true;
    }

    void Begin(long now)
    {
        if (current == null || index >= current.Steps.Length) (current, index) = (bar, 0);
        int click = current.Steps[index];
        if (click > 0 && click <= clicks.Length && clicks[click - 1] != null)
        {
            fading = sounding;
            sounding.Begin(clicks[click - 1]);
        }
        mixed.Add(new Step(index++, current, now));
        nextStep += BeatSeconds / current.StepsPerBeat * Mixer.Rate;
    }
}
