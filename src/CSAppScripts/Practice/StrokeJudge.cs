using CSUtils;

namespace CSAppScripts;

/// <summary>For how many seconds around its time a stroke can be answered. Each game has numbers of its own.</summary>
/// <param name="Share">But for no more than so much of the way to the strokes beside it.</param>
public readonly record struct StrokeWindow(float Early, float Late, float Share = StrokeWindow.Tapped)
{
    /// <summary>A tap midway between two strokes means neither.</summary>
    const float Tapped = 0.4f;
    /// <summary>For a key or a bell, which must fit its stroke, and for the microphone, which tells the time in steps of 32 ms.</summary>
    public const float HalfWay = 0.5f;

    /// <summary>However quick the notes are, nobody plays more exactly than this.</summary>
    const float Least = 0.06f;

    public static StrokeWindow Around(float seconds, float share = Tapped) => new(seconds, seconds, share);

    public float EarlySide(float gap) => Side(Early, gap);
    public float LateSide(float gap) => Side(Late, gap);

    float Side(float seconds, float gap) => MathF.Min(seconds, MathF.Max(Least, Share * gap));
}

/// <summary>
/// Tells which stroke a tap, a key or a sound means, and how far off it was: the nearest one that is open and within its window, from the
/// first on. Each stroke is answered once, or missed.
/// </summary>
/// <param name="times">Seconds of the score, rising. Several that are equal, as of two lanes, are strokes of their own.</param>
/// <param name="windows">One for each of them.</param>
public sealed class StrokeJudge(float[] times, StrokeWindow[] windows)
{
    readonly float widest = windows.Length == 0 ? 0 : windows.Max(window => MathF.Max(window.Early, window.Late));
    readonly bool[] isDone = new bool[times.Length];
    /// <summary>Lost by a tap in vain.</summary>
    readonly bool[] isSpoilt = new bool[times.Length];
    /// <summary>All strokes before this one are done.</summary>
    int firstOpen;

    public StrokeJudge(float[] times, StrokeWindow window) : this(times, [.. times.Select(_ => window)]) { }
    public StrokeJudge(IEnumerable<Stroke> strokes, StrokeWindow window) : this([.. strokes.Select(stroke => stroke.Time)], window) { }

    public bool IsOpen(int stroke) => !isDone[stroke];
    /// <summary>The first stroke that is neither answered nor missed; -1 after the last.</summary>
    public int NextOpen => Array.IndexOf(isDone, false, firstOpen);

    /// <summary>Opens the strokes from a moment on, and closes those before.</summary>
    public void Begin(float now = 0)
    {
        for (int i = 0; i < times.Length; i++) (isDone[i], isSpoilt[i]) = (times[i] < now, false);
        firstOpen = 0;
    }

    /// <summary>The stroke that somebody who plays now means; -1 when there is none. It stays open.</summary>
    /// <param name="fits">Which strokes the key, the lane or the sound can mean; all without it.</param>
    public int Meant(float now, Func<int, bool> fits = null) =>
        Nearest(now, widest, i => !isDone[i] && IsInTime(i, now) && (fits == null || fits(i)));

    /// <summary>The earlier of two that are equally near. -1 when none is near enough.</summary>
    int Nearest(float now, float reach, Func<int, bool> counts)
    {
        int best = -1;
        float nearest = reach;
        for (int i = RowSearch.IndexAt(times, now - reach); i < times.Length && times[i] - now <= nearest; i++)
        {
            float distance = MathF.Abs(times[i] - now);
            if (distance > nearest || best >= 0 && distance == nearest || !counts(i)) continue;
            (best, nearest) = (i, distance);
        }
        return best;
    }

    /// <summary>Answers the stroke that is meant. False when there is none: the tap was in vain.</summary>
    /// <param name="late">Seconds after its time; negative when it was early.</param>
    public bool TryStrike(float now, out int stroke, out float late, Func<int, bool> fits = null)
    {
        stroke = Meant(now, fits);
        late = stroke < 0 ? 0 : now - times[stroke];
        if (stroke >= 0) isDone[stroke] = true;
        return stroke >= 0;
    }

    /// <summary>
    /// For games in which a tap in vain loses a stroke: the next one, or the one before when nobody has answered that and it is nearer.
    /// A tap at the time of a stroke that was lost like that costs nothing more, or a slip among quick notes would lose all that follow.
    /// </summary>
    /// <param name="ahead">Seconds: a stroke that is further away was not meant.</param>
    public bool TrySpoil(float now, float ahead, out int stroke)
    {
        stroke = Nearest(now, ahead, IsOpen);
        if (stroke < 0 || Nearest(now, widest, i => isSpoilt[i] && IsInTime(i, now)) >= 0) return false;
        return isDone[stroke] = isSpoilt[stroke] = true;
    }

    /// <summary>
    /// The next stroke that nobody has answered and nobody can answer any more. To be asked in each frame until it is false.
    /// </summary>
    public bool TryMiss(float now, out int stroke)
    {
        for (; firstOpen < times.Length; firstOpen++)
        {
            stroke = firstOpen;
            if (isDone[stroke]) continue;
            if (now <= times[stroke] + LateSide(stroke)) return false;
            return isDone[stroke] = true;
        }
        stroke = -1;
        return false;
    }

    bool IsInTime(int stroke, float now) =>
        now < times[stroke] ? times[stroke] - now <= windows[stroke].EarlySide(GapBefore(stroke)) : now - times[stroke] <= LateSide(stroke);

    float LateSide(int stroke) => windows[stroke].LateSide(GapAfter(stroke));

    float GapBefore(int stroke)
    {
        int other = stroke;
        while (other >= 0 && times[other] == times[stroke]) other--;
        return other < 0 ? float.MaxValue : times[stroke] - times[other];
    }

    float GapAfter(int stroke)
    {
        int other = stroke;
        while (other < times.Length && times[other] == times[stroke]) other++;
        return other == times.Length ? float.MaxValue : times[other] - times[stroke];
    }
}
