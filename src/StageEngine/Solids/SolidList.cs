/*
 * Picks what a camera has to draw and puts it in drawing order. Collect empties the list, passes
 * over solids that are on other layers, without a mesh or invisible, and hands each remaining look
 * to Add, which inserts it by its order.
 */
namespace StageEngine;

/// <summary>The solids that one camera sees: the opaque ones, then the others from far to near.</summary>
sealed class SolidList
{
    public readonly record struct Entry(Solid Solid, Surface Surface, TexturePlace Picture, bool IsOutlined, float Order);

    readonly List<Entry> entries = [];

    /// <summary>
    /// A view of the list's own storage, so it must not be kept across the next Collect.
    /// </summary>
    public ReadOnlySpan<Entry> All => System.Runtime.InteropServices.CollectionsMarshal.AsSpan(entries);
    public int Vertices { get; private set; }

    public void Collect(Camera camera)
    {
        entries.Clear();
        Vertices = 0;
        if (camera.SolidLayers == 0) return;

        Vector3 eye = camera.Transform.Position;
        foreach (Solid solid in Solid.Running)
        {
            if ((camera.SolidLayers >> solid.Object.Layer & 1) == 0 || solid.Mesh == null) continue;
            bool isOutlined = camera.OutlineColor.a > 0 && SolidOutline.Covers(solid);
            if (solid.Color.a <= 0 && !isOutlined) continue;

            float distance = Vector3.Distance(eye, solid.Transform.Position);
            if (solid.Surfaces.Length == 0)
                Add(solid, new(0, solid.Mesh.Triangles.Length, solid.Material, solid.Picture, solid.Finish), isOutlined, distance);
            foreach (Surface surface in solid.Surfaces) Add(solid, surface, isOutlined, distance);
            // Counted once for each solid, however many surfaces share its mesh.
            Vertices += solid.Mesh.Vertices.Length;
        }
    }

    void Add(Solid solid, Surface surface, bool isOutlined, float distance)
    {
        // The card would read past the mesh.
        if (surface.First < 0 || surface.Count <= 0 || surface.Count > solid.Mesh.Triangles.Length - surface.First) return;
        Sprite shown = surface.ShownPicture;
        TexturePlace picture = shown == null ? null : Gpu.Resolve(shown.Texture);
        // Opaque entries share the lowest order and stay in the order they came. Sheer ones at
        // distances 9 and 4 get -9 and -4, so the farther is drawn first.
        float order = surface.IsSheer ? -distance : float.MinValue;
        int place = entries.Count;
        while (place > 0 && entries[place - 1].Order > order) place--;
        entries.Insert(place, new Entry(solid, surface, picture, isOutlined, order));
    }
}
