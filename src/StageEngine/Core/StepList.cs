using System.Runtime.CompilerServices;

namespace StageEngine;

/// <summary>Where a component stands in each <see cref="StepList"/>.</summary>
[InlineArray(4)]
struct StepPlaces { int place; }

/// <summary>The running components that override one per-frame step, in the order in which they were enabled.</summary>
sealed class StepList(Steps step, int slot)
{
    readonly Steps step = step;
    readonly int slot = slot;

    public static readonly StepList FirstFrame = new(Steps.FirstFrame, 0), FixedStep = new(Steps.FixedStep, 1),
        Frame = new(Steps.Frame, 2), LateFrame = new(Steps.LateFrame, 3);
    static readonly StepList[] All = [FirstFrame, FixedStep, Frame, LateFrame];

    // Places of components that left are empty until the next run closes the gaps.
    Component[] items = new Component[256];
    int count;

    public static void Enter(Component c)
    {
        foreach (StepList list in All)
            if (c.type.Has(list.step) && !(list == FirstFrame && c.started)) list.Add(c);
    }

    public static void Leave(Component c)
    {
        foreach (StepList list in All)
        {
            if (!c.type.Has(list.step)) continue;
            int place = c.places[list.slot];
            if (place < list.count && ReferenceEquals(list.items[place], c)) list.items[place] = null;
        }
    }

    public static void Clear()
    {
        foreach (StepList list in All)
        {
            Array.Clear(list.items);
            list.count = 0;
        }
    }

    void Add(Component c)
    {
        if (count == items.Length) Array.Resize(ref items, count * 2);
        c.places[slot] = count;
        items[count++] = c;
    }

    /// <summary>Those that are enabled during the run join the next one; those that are disabled are skipped at once.</summary>
    public void Run()
    {
        int end = count, next = 0, kept = 0;
        Component c = null;
        while (next < end)
        {
            try
            {
                while (next < end)
                {
                    c = items[next];
                    if (c is null) { next++; continue; }
                    if (kept != next) Move(next, kept);
                    kept++;
                    next++;
                    // Enabled after this frame's first-frame steps: it begins with the next frame.
                    if (!c.started) continue;
                    if (slot == 2) c.RunFrame();
                    else if (slot == 3) c.RunLateFrame();
                    else c.RunFixedStep();
                }
            }
            catch (Exception e) { c.Report(step, e); }
        }
        for (; next < count; next++)
            if (items[next] is not null)
            {
                if (kept != next) Move(next, kept);
                kept++;
            }
        count = kept;
    }

    /// <summary>Goes on until nobody is waiting, newcomers included.</summary>
    public void RunFirstFrames()
    {
        for (int i = 0; i < count; i++)
        {
            Component c = items[i];
            if (c is null) continue;
            items[i] = null;
            c.started = true;
            c.Run(step);
        }
        count = 0;
    }

    void Move(int from, int to)
    {
        Component c = items[from];
        items[to] = c;
        items[from] = null;
        c.places[slot] = to;
    }
}
