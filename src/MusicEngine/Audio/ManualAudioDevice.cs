namespace MusicEngine.Audio;

/// <summary>
/// A device without a sound card that makes its own time: <see cref="Advance"/> plays and listens on the calling thread, as fast as it can.
/// </summary>
public sealed class ManualAudioDevice : IAudioDevice
{
    const int Block = Mixer.BlockSize;
    readonly float[] output = new float[Block * 2];
    float[] input = [];
    AudioRender render;
    AudioCapture capture;
    int outputRate = Mixer.Rate, inputRate;
    long frames, captured;

    /// <summary>Everything that was played, left and right in turn; null keeps nothing.</summary>
    public List<float> Heard { get; set; } = [];
    /// <summary>What the microphone hears at a time in seconds. Silence when there is none.</summary>
    public Func<double, float> Microphone { get; set; }
    /// <summary>The microphone stands before the loudspeaker and hears what is played in that moment.</summary>
    public bool HearsItself { get; set; }

    public double OutputLatency { get; set; }
    public double InputLatency { get; set; }
    public double Seconds => frames / (double)outputRate;

    /// <summary>Makes this the device of the whole program, with its clock.</summary>
    public static ManualAudioDevice Install()
    {
        var device = new ManualAudioDevice();
        AudioSystem.Use(device, () => (long)(device.Seconds * 1e6));
        return device;
    }

    public void OpenOutput(int rate, AudioRender render) => (outputRate, this.render) = (rate, render);

    public void OpenInput(int rate, AudioCapture capture)
    {
        (inputRate, this.capture) = (rate, capture);
        input = new float[Block * rate / outputRate + 2];
        captured = (long)(Seconds * rate);
    }

    public void CloseInput() => capture = null;
    public void Dispose() => (render, capture) = (null, null);

    public void Advance(double seconds)
    {
        for (long end = frames + (long)Math.Round(seconds * outputRate); frames < end;)
        {
            int count = (int)Math.Min(Block, end - frames);
            var block = output.AsSpan(0, count * 2);
            block.Clear();
            render?.Invoke(block);
            Heard?.AddRange(block);
            Capture(block, count);
            AudioSystem.Pump();
        }
    }

    void Capture(ReadOnlySpan<float> played, int count)
    {
        long from = frames;
        frames += count;
        if (capture == null) return;

        int n = 0;
        for (; (captured + n) * outputRate < frames * inputRate; n++)
        {
            double time = (captured + n) / (double)inputRate;
            float sample = Microphone?.Invoke(time) ?? 0;
            if (HearsItself)
            {
                double at = Math.Clamp(time * outputRate - from, 0, count - 1);
                int i = (int)at, next = Math.Min(i + 1, count - 1);
                float here = played[i * 2] + played[i * 2 + 1], there = played[next * 2] + played[next * 2 + 1];
                sample += (float)(here + (there - here) * (at - i)) / 2;
            }
            input[n] = sample;
        }
        captured += n;
        capture(input.AsSpan(0, n));
    }
}
