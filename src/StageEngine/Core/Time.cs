namespace StageEngine;

/// <summary>The clocks of the running frame. They stand still within it.</summary>
public static class Time
{
    /// <summary>Sums of frame times miss their round goal by a hair; due times allow for that.</summary>
    internal const double Slack = 1e-5;
    /// <summary>A frame never counts for more: after a hang the game goes on where it was.</summary>
    const double LongestFrame = 1 / 3.0;

    /// <summary>Game seconds since the start, scaled.</summary>
    public static double Now { get; private set; }
    public static double RealNow { get; private set; }
    /// <summary>Scaled seconds of this frame; inside a fixed step, the length of that step.</summary>
    public static float Delta { get; internal set; }
    public static float RealDelta { get; private set; }
    public static float FixedDelta => 0.02f;
    public static float Scale { get; set; } = 1;
    /// <summary>1 in the first frame.</summary>
    public static int Frame { get; private set; }
    public static int TargetFrameRate { get; set; } = 60;

    internal static void Advance(double realSeconds)
    {
        Frame++;
        RealNow += realSeconds;
        RealDelta = (float)realSeconds;
        double scaled = Math.Min(realSeconds, LongestFrame) * Math.Max(0, Scale);
        Now += scaled;
        Delta = (float)scaled;
    }

    internal static void Clear()
    {
        Now = RealNow = 0;
        Delta = RealDelta = 0;
        Scale = 1;
        Frame = 0;
        TargetFrameRate = 60;
    }
}
