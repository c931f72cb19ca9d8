/*
 * Polls the engine each frame until it reports a latency above zero, then keeps the figures and
 * stops asking.
 */
using com.quorble.Audio;

namespace AppScripts;

/// <summary>Begins at twice the latency that the engine tells, as soon as it tells one.</summary>
public sealed class IOSAudioDelayTest : AudioDelayOverlay
{
    float audioLatency, bufferLatency, setAudioLatencyValue;
    bool gotValue;

    protected override float Delay
    {
        get => setAudioLatencyValue;
        set => AudioProcess.setAudioLatency(setAudioLatencyValue = value);
    }

    protected override float DefaultDelay => 2 * AudioProcess.AudioLatency;
    protected override string Figures =>
        $"当前audioLatency={audioLatency} bufferLatency={bufferLatency} setAudioLatency={setAudioLatencyValue}";

    protected override void OnFrame()
    {
        if (gotValue) return;
        (audioLatency, bufferLatency) = (AudioProcess.AudioLatency, AudioProcess.BufferLatency);
        gotValue = audioLatency > 0;
        // Sets the field and not Delay, so AudioProcess is told nothing until a button is pressed.
        // A latency of 0.02 s shows a start of 0.04 s.
        if (gotValue) setAudioLatencyValue = DefaultDelay;
    }
}
