using CSUtils;

namespace CSAppScripts;

/// <summary>For how many seconds around its time a stroke can be answered.</summary>
/// <param name="Share">But for no more than so much of the way to the strokes beside it:
/// half for who plays along, all of it for who answers what has come.</param>
public readonly record struct StrokeWindow(float Early, float Late, float Share = 0.5f)
{
    /// <summary>For games that nobody gave numbers: a tap midway between two slow notes is wrong.</summary>
    public static readonly StrokeWindow Usual = new(0.2f, 0.2f, 0.25f);

    /// <summary>However quick the notes are, nobody plays more exactly than this.</summary>
    const float Least = 0.06f;

    public static StrokeWindow Around(float seconds) => new(seconds, seconds);

    public float EarlySide(float gap) => Side(Early, gap);
    public float LateSide(float gap) => Side(Late, gap);

    float Side(float seconds, float gap) => MathF.Min(seconds, MathF.Max(Least, Share * gap));
}

/// <summary>
/// Tells which stroke a tap, a key or a sound means, and how far off it was: the nearest one that is open and within its window, from the
/// first on. Each stroke is answered once, or missed.
/// </summary>
/// <param name="times">Seconds of the score, rising. Several that are equal, as of two lanes, are strokes of their own.</param>
public sealed class StrokeJudge(float[] times, StrokeWindow window)
{
    /// <summary>Seconds: a tap in vain was never meant for a stroke that is further away.</summary>
    const float Farthest = 0.5f;

    readonly bool[] isDone = new bool[times.Length];
    /// <summary>All strokes before this one are done.</summary>
    int firstOpen;

    public StrokeJudge(IEnumerable<Stroke> strokes, StrokeWindow window) : this([.. strokes.Select(stroke => stroke.Time)], window) { }

    public bool IsOpen(int stroke) => !isDone[stroke];
    /// <summary>The first stroke that is neither answered nor missed; -1 after the last.</summary>
    public int NextOpen => Array.IndexOf(isDone, false, firstOpen);

    /// <summary>Opens the strokes from a moment on, and closes those before.</summary>
    public void Begin(float now = 0)
    {
        for (int i = 0; i < times.Length; i++) isDone[i] = times[i] < now;
        firstOpen = 0;
    }

    /// <summary>The stroke that somebody who plays now means; -1 when there is none. It stays open.</summary>
    /// <param name="fits">Which strokes the key, the lane or the sound can mean; all without it.</param>
    public int Meant(float now, Func<int, bool> fits = null) => BeatMeant(
        times, now, MathF.Max(window.Early, window.Late), i => !isDone[i] && IsInTime(i, now) && (fits == null || fits(i)));

    /// <summary>The nearest open one, the earlier of two that are equally near. -1 when none is near enough.</summary>
    /// <param name="reach">Seconds before and after a stroke.</param>
    static int BeatMeant(float[] times, float now, float reach, Func<int, bool> isOpen)
    {
        int best = -1;
        float nearest = reach;
        for (int i = RowSearch.IndexAt(times, now - reach); i < times.Length && times[i] - now <= nearest; i++)
        {
            float distance = MathF.Abs(times[i] - now);
            if (distance > nearest || best >= 0 && distance == nearest || !isOpen(i)) continue;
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
    /// For games in which a tap in vain loses the stroke beside it. False when there is none, or when that one is done already.
    /// </summary>
    public bool TrySpoil(float now, out int stroke)
    {
        stroke = BeatMeant(times, now, Farthest, _ => true);
        if (stroke < 0 || isDone[stroke]) return false;
        return isDone[stroke] = true;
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
        now < times[stroke] ? times[stroke] - now <= window.EarlySide(GapBefore(stroke)) : now - times[stroke] <= LateSide(stroke);

    float LateSide(int stroke) => window.LateSide(GapAfter(stroke));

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
