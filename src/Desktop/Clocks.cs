using System.Diagnostics;
using SDL;
using StageEngine;

namespace Desktop;

/// <summary>Steps by a sixtieth of a second each time it is told to, however long that took.</summary>
sealed class MadeClock : IClock
{
    long frames;
    public double Now => frames / 60.0;
    public void Step() => frames++;
}

/// <summary>Real time, and the beat of 60 frames a second whatever the display does.</summary>
sealed class RealClock : IClock
{
    const double Beat = 1 / 60.0;
    readonly long start = Stopwatch.GetTimestamp();
    double next;

    public double Now => Stopwatch.GetElapsedTime(start).TotalSeconds;

    /// <summary>Until shortly before the next beat: showing the picture waits for the display itself.</summary>
    public void WaitForBeat()
    {
        next += Beat;
        double left = next - Now;
        if (left < -0.1) next = Now;
        else if (left > 0.001) SDL3.SDL_DelayNS((ulong)((left - 0.001) * 1e9));
    }
}
