using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Desktop;

/// <summary>How busy the machine is at this moment. Any thread may ask.</summary>
static class MachineLoad
{
    static readonly TimeSpan ShortestSpan = TimeSpan.FromSeconds(0.25);
    static readonly Lock door = new();
    static long measuredAt = Stopwatch.GetTimestamp();
    static TimeSpan worked = Environment.CpuUsage.TotalTime;
    static float use;

    public static long TotalMemory => GC.GetGCMemoryInfo().TotalAvailableMemoryBytes;

    /// <summary>Bytes that programs could still take.</summary>
    public static long FreeMemory()
    {
        if (OperatingSystem.IsWindows())
        {
            // Eight numbers of eight bytes: the record's size and the load, all memory, free memory, and five more.
            long[] status = [64, 0, 0, 0, 0, 0, 0, 0];
            return GlobalMemoryStatusEx(status) ? status[2] : TotalMemory;
        }
        if (OperatingSystem.IsMacOS())
        {
            nint size = sizeof(int);
            return sysctlbyname("kern.memorystatus_level", out int percent, ref size, 0, 0) == 0
                ? TotalMemory / 100 * percent
                : TotalMemory;
        }
        string line = File.ReadLines("/proc/meminfo").First(each => each.StartsWith("MemAvailable:"));
        long kilobytes = long.Parse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[1]);
        // In a container the program may have less than the machine.
        return Math.Min(kilobytes * 1024, TotalMemory);
    }

    /// <summary>Percent of one processor that this program has used since it was last asked.</summary>
    public static float ProcessorUse()
    {
        lock (door)
        {
            TimeSpan passed = Stopwatch.GetElapsedTime(measuredAt), total = Environment.CpuUsage.TotalTime;
            if (passed < ShortestSpan) return use;
            use = (float)((total - worked) / passed * 100);
            (measuredAt, worked) = (Stopwatch.GetTimestamp(), total);
            return use;
        }
    }

    [DllImport("kernel32")] static extern bool GlobalMemoryStatusEx([In, Out] long[] status);
    [DllImport("libc")] static extern int sysctlbyname(string name, out int value, ref nint size, nint newValue, nint newSize);
}
