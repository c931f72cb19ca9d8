using System.Globalization;

namespace CSUtils;

/// <summary>Minutes and seconds as the games' clocks show them.</summary>
public static class ClockText
{
    /// <summary>65.9 gives "01:05", less than nothing "00:00".</summary>
    public static string Of(float seconds)
    {
        int whole = Math.Max(0, (int)seconds);
        return string.Create(CultureInfo.InvariantCulture, $"{whole / 60:D2}:{whole % 60:D2}");
    }
}
