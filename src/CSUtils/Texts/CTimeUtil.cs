namespace CSUtils;

/// <summary>Seconds since 1601, and since this class was first used.</summary>
public static class CTimeUtil
{
    // The factor is the single-precision 1e-7, which peers use too.
    const double secondsPerTick = 1e-7f;
    static readonly double startupTime = GetTime();

    public static double GetTime() => DateTime.UtcNow.ToFileTimeUtc() * secondsPerTick;
    public static float GetCurrTime() => (float)(GetTime() - startupTime);
}
