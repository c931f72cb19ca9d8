/*
 * Gathers what one camera or the overlay has to paint and hands it out by index, lowest key first.
 * Collect and CollectOverlay each start from an empty list, filter SortedItems.All, give each kept
 * item a 64-bit key and sort, so a result stands only until the next of these calls on the same
 * list. Keys and items are parallel arrays and must move together. The last part of a key is the
 * tree number, which NumberTree writes into the transforms. Compare builds the same keys for two
 * items without touching a list.
 */
namespace StageEngine;

/// <summary>
/// What one camera sees, in the common order: sorting layer, order, far before near, canvases before world renderers, then the tree.
/// All of it is packed into one number each, so that thousands are sorted in no time, and not at all while the order stands.
/// </summary>
sealed class DrawList
{
    /// <summary>In a world unit. Smaller differences are rounding, not depth.</summary>
    const float DepthSteps = 1000;
    const int DepthBits = 24, TreeBits = 20, MiddleDepth = 1 << (DepthBits - 1);

    ulong[] keys = new ulong[256], spareKeys = new ulong[256];
    ISorted[] items = new ISorted[256], spareItems = new ISorted[256];
    static int numberedTree = -1;

    public int Count { get; private set; }
    public ISorted this[int index] => items[index];

    public void Collect(Camera camera)
    {
        Count = 0;
        NumberTree();
        Vector3 eye = camera.Transform.Position, ahead = camera.Transform.Forward;
        int layers = camera.LayerMask;
        foreach (ref readonly SortedItems.Entry entry in SortedItems.All)
        {
            if (entry.Renderer is { } renderer)
            {
                if ((layers >> renderer.Object.Layer & 1) == 0) continue;
                Transform t = renderer.Object.Transform;
                ref readonly System.Numerics.Matrix4x4 m = ref t.World;
                float depth = (m.M41 - eye.x) * ahead.x + (m.M42 - eye.y) * ahead.y + (m.M43 - eye.z) * ahead.z;
                Add(renderer, Key(renderer.SortingLayer, renderer.Order, depth, true, t.treeOrder));
                continue;
            }
            ISorted item = entry.Item;
            // An item without an OnlyCamera is seen by all cameras; one that has it is kept for
            // that camera alone.
            if (item.IsOverlay || item.OnlyCamera is { } only && !ReferenceEquals(only, camera)) continue;
            // With no component there is no layer to test and no place in the tree, so the count
            // so far stands in for the tree number.
            if (entry.Component is not { } component) Add(item, Key(item, 0, Count));
            else if ((layers >> component.Object.Layer & 1) != 0)
                Add(item, Key(item, Vector3.Dot(component.Transform.Position - eye, ahead), component.Transform.treeOrder));
        }
        Sort();
    }

    public void CollectOverlay()
    {
        Count = 0;
        foreach (ref readonly SortedItems.Entry entry in SortedItems.All)
            if (entry.Item.IsOverlay) Add(entry.Item, Key(entry.Item, 0, entry.Component?.Transform.treeOrder ?? Count));
        Sort();
    }

    void Add(ISorted item, ulong key)
    {
        if (Count == keys.Length) Grow();
        keys[Count] = key;
        items[Count++] = item;
    }

    static ulong Key(ISorted item, float depth, int tree) => Key(item.SortingLayer, item.Order, depth, item is WorldRenderer, tree);

    /// <summary>
    /// From the top bit down: 3 bits of layer, 16 of order, 24 of depth, 1 for renderers, 20 of
    /// tree, 64 in all. Widening one field must narrow another.
    /// </summary>
    static ulong Key(int layer, int order, float depth, bool isRenderer, int tree)
    {
        // Far things need small numbers: depth 5 gives 8388607 - 5000 = 8383607 and depth 2.5
        // gives 8386107, so the farther one comes first. Beyond about 8388 units either way depths
        // are equal.
        int far = Math.Clamp((int)MathF.Round(depth * DepthSteps), -MiddleDepth, MiddleDepth - 1);
        // Shifting by 32768 lets negative orders sort as unsigned: -1 becomes 32767, 0 becomes
        // 32768.
        ulong key = (ulong)Math.Clamp(layer, 0, 7) << 16 | (uint)(Math.Clamp(order, short.MinValue, short.MaxValue) - short.MinValue);
        key = key << DepthBits | (uint)(MiddleDepth - 1 - far);
        key = key << 1 | (isRenderer ? 1u : 0);
        return key << TreeBits | (uint)Math.Min(tree, (1 << TreeBits) - 1);
    }

    /// <summary>The same order for two alone: overlay last, then by the depth of the camera.</summary>
    public static int Compare(ISorted a, ISorted b)
    {
        if (a.IsOverlay != b.IsOverlay) return a.IsOverlay ? 1 : -1;
        NumberTree();
        Camera main = Camera.Main,
            cameraA = a.OnlyCamera == null ? main : a.OnlyCamera,
            cameraB = b.OnlyCamera == null ? main : b.OnlyCamera;
        // Differing camera depths decide alone; otherwise each item's key is measured from its own
        // camera.
        if (!ReferenceEquals(cameraA, cameraB) && cameraA != null && cameraB != null && cameraA.Depth != cameraB.Depth)
            return cameraA.Depth.CompareTo(cameraB.Depth);
        return Key(a, cameraA).CompareTo(Key(b, cameraB));
    }

    static ulong Key(ISorted item, Camera camera)
    {
        if (item is not Component component) return Key(item, 0, 0);
        bool hasDepth = camera != null && !item.IsOverlay;
        return Key(
            item,
            hasDepth ? Vector3.Dot(component.Transform.Position - camera.Transform.Position, camera.Transform.Forward) : 0,
            component.Transform.treeOrder);
    }

    /// <summary>
    /// The spares are only scratch space for Sort, so they are not copied, but Sort swaps them in
    /// and needs equal lengths.
    /// </summary>
    void Grow()
    {
        int size = keys.Length * 2;
        Array.Resize(ref keys, size);
        Array.Resize(ref items, size);
        spareKeys = new ulong[size];
        spareItems = new ISorted[size];
    }

    void Sort()
    {
        ulong differing = 0;
        bool inOrder = true;
        for (int i = 1; i < Count; i++)
        {
            // Collects the bits in which any key differs from the first.
            differing |= keys[i] ^ keys[0];
            inOrder &= keys[i - 1] <= keys[i];
        }
        if (inOrder) return;

        Span<int> starts = stackalloc int[256];
        for (int shift = 0; shift < 64; shift += 8)
        {
            // A byte shared by all keys would move nothing.
            if ((differing >> shift & 0xFF) == 0) continue;
            starts.Clear();
            for (int i = 0; i < Count; i++) starts[(int)(keys[i] >> shift & 0xFF)]++;
            int sum = 0;
            // Turns counts into first positions: 2, 0, 3 become 0, 2, 2.
            for (int i = 0; i < 256; i++) (starts[i], sum) = (sum, sum + starts[i]);
            for (int i = 0; i < Count; i++)
            {
                // Walking forward keeps ties in their order, which preserves the work of the lower
                // bytes.
                int to = starts[(int)(keys[i] >> shift & 0xFF)]++;
                spareKeys[to] = keys[i];
                spareItems[to] = items[i];
            }
            (keys, spareKeys) = (spareKeys, keys);
            (items, spareItems) = (spareItems, items);
        }
    }

    /// <summary>Numbers the active objects as a reader of the tree meets them.</summary>
    static void NumberTree()
    {
        // The numbers live in the transforms, so one version serves all lists.
        if (numberedTree == Transform.TreeVersion) return;
        numberedTree = Transform.TreeVersion;
        int next = 0;
        foreach (SceneState scene in SceneState.Open) next = Number(scene, next);
        Number(SceneState.Kept, next);
    }

    static int Number(SceneState scene, int next)
    {
        foreach (SceneObject root in scene.Roots)
            if (root.ActiveInScene) next = Number(root.Transform, next);
        return next;
    }

    /// <summary>
    /// A parent comes before its children, and a child's whole branch before the next child.
    /// Returns the next free number.
    /// </summary>
    static int Number(Transform t, int next)
    {
        t.treeOrder = next++;
        for (int i = 0; i < t.ChildCount; i++)
            if (t.Child(i).Object.ActiveInScene) next = Number(t.Child(i), next);
        return next;
    }
}
