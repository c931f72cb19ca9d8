using StageEngine;

namespace CSAppScripts;

/// <summary>Hears from the host of each camera picture and of the end of a recording. The host keeps the newest listener only.</summary>
public sealed class OnFrameAvailableCallback
{
    public delegate void VoidDelegate();

    VoidDelegate setOnFrameAvaliableDelegate;

    /// <summary>Hears on the main thread whether the film that ends under this listener is there.</summary>
    internal Action<bool> Finished { get; init; }

    public void setOnFrameAvaliableCallback(VoidDelegate callback)
    {
        setOnFrameAvaliableDelegate = callback;
        NativeBridgeHelper.setFrameCallback(this);
    }

    public void onFrameAvailable() => setOnFrameAvaliableDelegate?.Invoke();

    public void onRecordFinish(bool isSuccess)
    {
        Platform.Log(LogKind.Log, "onRecordFinish " + isSuccess);
        NativeBridgeHelper bridge = NativeBridgeHelper.Instance;
        if (bridge.onAndroidRecordFinish != null) FrameLoop.Post(() => bridge.onAndroidRecordFinish?.Invoke(isSuccess ? "1" : "0"));
        if (Finished != null) FrameLoop.Post(() => Finished(isSuccess));
    }
}
