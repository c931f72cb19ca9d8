namespace MusicEngine.Audio;

/// <summary>Plays samples in memory, once or in a loop. Its settings may change from any thread while it sounds.</summary>
public sealed class SamplePlayer(float[] samples, int channels, int rate) : ISampleSource
{
    readonly int frames = samples.Length / channels;
    double position;
    float current;
    bool hasRested = true;
    volatile float volume = 1, pitch = 1, seek = -1;
    volatile bool loop, isPaused, isStopped, isOver;

    public float Volume { get => volume; set => volume = value; }
    public float Pitch { get => pitch; set => pitch = value; }
    public bool Loop { get => loop; set => loop = value; }
    public bool IsPaused { get => isPaused; set => isPaused = value; }
    public bool IsPlaying => !isOver && !isStopped;

    /// <summary>Seconds into the samples.</summary>
    public float Time
    {
        get => seek >= 0 ? seek : (float)(Volatile.Read(ref position) / rate);
        set => seek = Math.Max(0, value);
    }

    public void Stop() => isStopped = true;

    public bool Mix(Span<float> left, Span<float> right)
    {
        if (seek is >= 0 and var to) (position, seek) = (to * rate, -1);
        // What is not heard runs on, so that loops stay together.
        bool rests = isPaused || isStopped;
        if (rests && hasRested) return !isStopped;
        float target = rests ? 0 : volume;
        // Volumes glide over a block, so that pauses and stops do not click. The first stroke must not be dulled by that.
        if (hasRested && position == 0) current = target;
        float step = (target - current) / left.Length;
        hasRested = rests;

        double advance = pitch * rate / (double)Mixer.Rate, at = position;
        for (int i = 0; i < left.Length; i++)
        {
            if (at >= frames || at < 0)
            {
                if (!loop || frames == 0) { isOver = true; return false; }
                at = ((at % frames) + frames) % frames;
            }
            current += step;
            int frame = (int)at;
            float between = (float)(at - frame);
            left[i] += Sample(frame, 0, between) * current;
            right[i] += Sample(frame, channels - 1, between) * current;
            at += advance;
        }
        current = target;
        Volatile.Write(ref position, at);
        return !isStopped;
    }

    float Sample(int frame, int channel, float between)
    {
        int next = frame + 1 < frames ? frame + 1 : loop ? 0 : frame;
        float here = samples[frame * channels + channel];
        return here + (samples[next * channels + channel] - here) * between;
    }
}
