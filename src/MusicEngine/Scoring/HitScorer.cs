namespace MusicEngine.Scoring;

/// <summary>Adds up the points of judged hits; a run of hits earns more for each.</summary>
public sealed class HitScorer(float[] statuses)
{
    /// <summary>From this many hits in a row on, each status earns its points here instead of its plain value.</summary>
    sealed record Run(int Priority, int Length, float[] Points);
    readonly List<Run> runs = [];
    int inARow;

    public float[] Statuses { get; } = statuses;
    /// <summary>How often each status came.</summary>
    public int[] Counts { get; } = new int[statuses.Length];
    public int Updates { get; private set; }
    public float Status { get; private set; }
    /// <summary>Place of the last status in <see cref="Statuses"/>, -1 for a miss.</summary>
    public int StatusIndex { get; private set; } = -1;
    /// <summary>Hits in a hundred.</summary>
    public float Share { get; private set; }
    public float Total { get; private set; }
    public int Priority { get; private set; }
    public float[] RunLengths => [.. runs.Select(r => (float)r.Length)];
    public int[] RunCounts { get; private set; } = [];

    /// <summary>Rows of (1, length of the run, points for each status). Replaces rows of the same priority.</summary>
    public void AddRule(float[][] rows, int priority)
    {
        runs.RemoveAll(r => r.Priority == priority);
        foreach (float[] row in rows)
            if (row.Length >= 2 + Statuses.Length) runs.Add(new Run(priority, (int)row[1], row[2..(2 + Statuses.Length)]));
        runs.Sort((a, b) => a.Length.CompareTo(b.Length));
        Priority = priority;
        RunCounts = new int[runs.Count];
    }

    /// <summary>Takes one judged value and returns the points so far. A value that is no status is a miss and ends the run.</summary>
    public float Update(float status)
    {
        Updates++;
        Status = status;
        StatusIndex = Array.IndexOf(Statuses, status);
        if (StatusIndex < 0) inARow = 0;
        else Total += PointsOfHit(status);
        Share = 100f * Counts.Sum() / Updates;
        return Total;
    }

    float PointsOfHit(float status)
    {
        inARow++;
        Counts[StatusIndex]++;
        int reached = runs.FindLastIndex(r => inARow >= r.Length);
        if (reached < 0) return status;
        RunCounts[reached]++;
        return runs[reached].Points[StatusIndex];
    }

    /// <summary>Starts counting anew; the rules stay.</summary>
    public void Reset()
    {
        Array.Clear(Counts);
        Array.Clear(RunCounts);
        inARow = Updates = Priority = 0;
        Status = Share = Total = 0;
        StatusIndex = -1;
    }
}
