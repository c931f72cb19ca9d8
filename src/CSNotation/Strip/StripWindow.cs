using CSUtils;

namespace CSNotation;

/// <summary>Elements of one kind along a score. Only those near the visible part exist; the others come and go as it moves.</summary>
public abstract class StripWindow
{
    /// <summary>Where each element stands; null while there are none to show.</summary>
    public float[] Offsets;
    /// <summary>One more than the eye sees, so that the next one is there in time.</summary>
    public bool HasSpare;
    /// <summary>Told of each element that leaves, or of all at once with -1.</summary>
    public Action<int> Leaving;

    public int First { get; private set; }
    /// <summary>Below <see cref="First"/> while nothing is shown.</summary>
    public int Last { get; private set; } = -1;

    protected abstract void Add(int index);
    protected abstract void Remove(int index);

    public void Show(float from, float size)
    {
        if (Offsets == null || Offsets.Length == 0) return;
        int first = RowSearch.IndexAt(Offsets, from), last = RowSearch.IndexAt(Offsets, from + size);
        if (HasSpare && last + 1 < Offsets.Length) last++;
        if (first != First || last != Last) Exchange(First, Last, first, last);
    }

    /// <summary>Shows one range in place of another; what lies in both stays.</summary>
    public void Exchange(int oldFirst, int oldLast, int first, int last)
    {
        (First, Last) = (first, last);
        if (oldLast < first || last < oldFirst)
        {
            if (oldLast >= oldFirst) Leaving?.Invoke(-1);
            for (int i = oldFirst; i <= oldLast; i++) Remove(i);
            for (int i = first; i <= last; i++) Add(i);
            return;
        }
        for (int i = oldFirst; i <= oldLast; i++)
        {
            if (i >= first && i <= last) continue;
            Leaving?.Invoke(i);
            Remove(i);
        }
        for (int i = oldLast + 1; i <= last; i++) Add(i);
        for (int i = oldFirst - 1; i >= first; i--) Add(i);
    }

    /// <summary>Takes all elements away; the next <see cref="Show"/> makes its window anew.</summary>
    public void Clear()
    {
        for (int i = First; i <= Last; i++) Remove(i);
        (First, Last) = (0, -1);
    }
}
