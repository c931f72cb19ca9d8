namespace StageEngine;

/// <summary>Something drawn in the common order: sorting layer, order, depth, tree. Canvases and world renderers.</summary>
public interface ISorted
{
    int SortingLayer { get; }
    int Order { get; }
    /// <summary>The camera that alone shows it, or null for each that sees its layer.</summary>
    Camera OnlyCamera { get; }
    /// <summary>Drawn after all cameras, in pixels of the device.</summary>
    bool IsOverlay => false;
    void Paint(Painter painter);
}

public static class SortingLayers
{
    /// <summary>Back to front: "default", "MNSprite", "Alert", "SafeEyeCanvas".</summary>
    public static int Get(string name) => Math.Max(0, Array.IndexOf(Names, name));
    static readonly string[] Names = ["default", "MNSprite", "Alert", "SafeEyeCanvas"];
}

/// <summary>Everything that is drawn now: each adds itself while it is enabled.</summary>
public static class SortedItems
{
    /// <summary>With its kinds worked out once, as thousands are looked at each frame.</summary>
    internal readonly record struct Entry(ISorted Item, Component Component, WorldRenderer Renderer);

    static readonly List<Entry> all = [];
    static readonly Dictionary<ISorted, int> places = new(ReferenceEqualityComparer.Instance);

    static SortedItems() => FrameLoop.Beginning += () =>
    {
        all.Clear();
        places.Clear();
    };

    internal static ReadOnlySpan<Entry> All => System.Runtime.InteropServices.CollectionsMarshal.AsSpan(all);

    /// <summary>Above zero when the first is drawn after the second, and so lies in front of it.</summary>
    public static int Compare(ISorted a, ISorted b) => DrawList.Compare(a, b);

    public static void Add(ISorted item)
    {
        if (places.TryAdd(item, all.Count)) all.Add(new Entry(item, item as Component, item as WorldRenderer));
    }

    public static void Remove(ISorted item)
    {
        if (!places.Remove(item, out int place)) return;
        Entry last = all[^1];
        all.RemoveAt(all.Count - 1);
        if (ReferenceEquals(last.Item, item)) return;
        all[place] = last;
        places[last.Item] = place;
    }
}
