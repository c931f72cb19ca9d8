using StageEngine;

namespace CSAppScripts;

/// <summary>Lets a script hear that the calibration panel has closed.</summary>
public sealed class AudioDelayTestCallback
{
    static AudioDelayTestCallback made;

    static AudioDelayTestCallback() => FrameLoop.Beginning += () => made = null;

    public static AudioDelayTestCallback instance => made ??= new();

    /// <summary>Both numbers are 0; the result is in <see cref="ApplicationData"/>.</summary>
    public Action<float, float> delayTimeCallback;
}
