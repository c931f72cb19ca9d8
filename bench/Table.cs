using System.Diagnostics;

namespace Bench;

/// <summary>The figures of one area. Each stands in a file of its own and is found by itself.</summary>
public interface IFigures { void Measure(Table table); }

public sealed class Table(string filter)
{
    /// <summary>False when the caller asked for other figures: skip the preparations too.</summary>
    public bool Wants(string name) => name.Contains(filter, StringComparison.OrdinalIgnoreCase);
    /// <summary>For what takes too long to stand among all the others.</summary>
    public bool WantsExpressly(string name) => filter != "" && Wants(name);

    public void Add(string name, double value, string unit, string goal = "") =>
        Console.WriteLine(FormattableString.Invariant($"{name,-62} {value,12:0.####} {unit,-16} {goal}"));

    /// <summary>Processor time of one run in milliseconds: the median of many, after a warm-up.</summary>
    public double Time(string name, Action run, string goal = "", int runs = 500)
    {
        if (!Wants(name)) return 0;
        for (int i = 0; i < Math.Max(60, runs / 5); i++) run();
        // The compiler improves busy code on a thread of its own.
        Thread.Sleep(200);
        double[] times = new double[runs];
        long bytes = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < runs; i++)
        {
            long start = Stopwatch.GetTimestamp();
            run();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
        bytes = GC.GetAllocatedBytesForCurrentThread() - bytes;
        Array.Sort(times);
        Add(name, times[runs / 2], "ms", goal);
        Add("  allocated each time", bytes / runs, "bytes");
        return times[runs / 2];
    }
}
