namespace CSAppScripts;

/// <summary>Finds a moment or a place among those of a score, which only rise.</summary>
public static class StripSearch
{
    /// <summary>The last entry that is not beyond x; 0 before the first.</summary>
    public static int IndexAt(float[] offsets, float x)
    {
        int low = 0, high = offsets.Length;
        while (high - low > 1)
        {
            int middle = (low + high) / 2;
            if (offsets[middle] <= x) low = middle;
            else high = middle;
        }
        return low;
    }

    /// <summary>The entry nearest to x; the earlier of two that are equally near.</summary>
    public static int NearestTo(float[] offsets, float x)
    {
        int i = IndexAt(offsets, x);
        return i + 1 < offsets.Length && offsets[i + 1] - x < x - offsets[i] ? i + 1 : i;
    }

    /// <summary>The beat that a stroke means: the nearest open one, the earlier of two that are equally near. -1 when none is near enough.</summary>
    /// <param name="window">Seconds before and after a beat.</param>
    public static int BeatMeant(float[] times, float now, float window, Func<int, bool> isOpen)
    {
        int best = -1;
        float nearest = window;
        int from = IndexAt(times, now - window);
        for (int i = from; i < times.Length && times[i] - now <= nearest; i++)
        {
            float distance = MathF.Abs(times[i] - now);
            if (distance > nearest || best >= 0 && distance == nearest || !isOpen(i)) continue;
            (best, nearest) = (i, distance);
        }
        return best;
    }
}
