namespace CSUtils;

/// <summary>
/// Finds a moment or a place among those of a score or a list, which only rise. What shows of a row runs from the entry at
/// its near edge to the one at its far edge.
/// </summary>
public static class RowSearch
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
}
