using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Bench;

/// <summary>
/// What the calling thread has worked, in milliseconds: other programs on the machine do
/// not count. Elsewhere than on Linux it is the clock on the wall.
/// </summary>
static unsafe class ProcessorTime
{
    const int ThisThread = 3;

    [DllImport("libc")] static extern int clock_gettime(int clock, long* time);

    public static double Now
    {
        get
        {
            if (!OperatingSystem.IsLinux()) return Stopwatch.GetTimestamp() * 1000.0 / Stopwatch.Frequency;
            long* time = stackalloc long[2];
            clock_gettime(ThisThread, time);
            return time[0] * 1000.0 + time[1] / 1e6;
        }
    }
}
