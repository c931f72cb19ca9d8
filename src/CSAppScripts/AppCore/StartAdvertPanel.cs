using StageEngine;

namespace CSAppScripts;

/// <summary>Keeps the requests for the advert of the start more than five seconds apart. Coming back from a web page asks for none.</summary>
public static class StartAdvertPanel
{
    const int SecondsBetween = 5;

    /// <summary>Unix seconds of the last request.</summary>
    public static long lastTime;
    public static bool canOpen = true;

    static StartAdvertPanel() => FrameLoop.Beginning += () => (lastTime, canOpen) = (0, true);

    static long Now => DateTimeOffset.UtcNow.ToUnixTimeSeconds();

    public static void CheckStartAdverTime() => lastTime = Now;
    public static void CloseOpenState(bool state) => canOpen = state;

    /// <summary>Whether a request may go out now; then it counts as sent.</summary>
    public static bool MayAsk()
    {
        long now = Now;
        bool isRefused = !canOpen || now - lastTime <= SecondsBetween;
        canOpen = true;
        if (!isRefused) lastTime = now;
        return !isRefused;
    }
}
