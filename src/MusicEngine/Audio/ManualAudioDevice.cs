namespace MusicEngine.Audio;

/// <summary>
/// A device without a sound card that makes its own time: <see cref="Advance"/> plays and listens on the calling thread, as fast as it can.
/// </summary>
public sealed class ManualAudioDevice : IAudioDevice
{
    const int Block = Mixer.BlockSize;
    readonly float[] output = new float[Block * 2];
    /// <summary>What was played lately, as one channel.</summary>
    readonly float[] inRoom = new float[1 << 14];
    float[] input = [];
    AudioRender render;
    AudioCapture capture;
    int outputRate = Mixer.Rate, inputRate;
    long frames, captured;

    /// <summary>Everything that was played, left and right in turn; null keeps nothing.</summary>
    public List<float> Heard { get; set; } = [];
    /// <summary>What the microphone hears at a time in seconds. Silence when there is none.</summary>
    public Func<double, float> Microphone { get; set; }
    public bool HasMicrophone { get; set; } = true;
    /// <summary>The microphone stands before the loudspeaker and hears what is played in that moment.</summary>
    public bool HearsItself { get; set; }
    /// <summary>
    /// Or so many seconds later, up to a quarter: real devices need 20 to 80 ms,
    /// and no echo can be taken out before it was played.
    /// </summary>
    public double EchoDelay { get; set; }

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
        for (int i = 0; i < count; i++) inRoom[frames++ % inRoom.Length] = (played[i * 2] + played[i * 2 + 1]) / 2;
        if (capture == null) return;

        int n = 0;
        for (; (captured + n) * outputRate < frames * inputRate; n++)
        {
            double time = (captured + n) / (double)inputRate;
            float sample = Microphone?.Invoke(time) ?? 0;
            if (HearsItself) sample += PlayedAt(time - EchoDelay);
            input[n] = sample;
        }
        captured += n;
        capture(input.AsSpan(0, n));
    }

    /// <summary>As real microphones do, it leaves out what is too high for its rate, which would come back as a lower sound.</summary>
    float PlayedAt(double time)
    {
        const int Reach = 16;
        double passing = Math.Min(1, 0.93 * inputRate / outputRate), at = Math.Max(0, time * outputRate - Reach), sum = 0;
        for (long frame = Math.Max(0, (long)at - Reach + 1); frame <= (long)at + Reach && frame < frames; frame++)
        {
            double away = frame - at, turn = Math.PI * passing * away, fade = Math.Cos(Math.PI * away / (2 * Reach));
            sum += inRoom[frame % inRoom.Length] * fade * fade * (Math.Abs(turn) < 1e-9 ? passing : passing * Math.Sin(turn) / turn);
        }
        return (float)sum;
    }
}
