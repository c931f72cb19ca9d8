using com.quorble.Audio;

namespace AppScripts;

/// <summary>Keeps its value to itself, so that the calibrated delay stays as it is.</summary>
public sealed class AndroidAudioDelayTest : AudioDelayOverlay
{
    public float audioEventDelay;

    protected override float Delay { get => audioEventDelay; set => audioEventDelay = value; }
    protected override float DefaultDelay => AudioProcess.AndroidAudioDelayTime;
}
