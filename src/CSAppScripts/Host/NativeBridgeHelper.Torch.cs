namespace CSAppScripts;

// The device's own camera and window, as far as the torch and the status bar need them.
public sealed partial class NativeBridgeHelper
{
    /// <summary>Does nothing when it is open already.</summary>
    internal static void OpenTorchCamera() => Tell("Camera.open");
    internal static void ReleaseTorchCamera() => Tell("Camera.release");
    /// <summary>Null while the camera is not open.</summary>
    internal static string GetFlashMode() => Ask<string>(null, "Camera.getFlashMode");
    internal static void SetFlashMode(string mode) => Tell("Camera.setFlashMode", mode);
    internal static void AddWindowFlags(int flags) => Tell("Window.addFlags", flags);
    internal static void ClearWindowFlags(int flags) => Tell("Window.clearFlags", flags);
}
