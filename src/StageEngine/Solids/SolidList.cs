namespace StageEngine;

/// <summary>The solids that one camera sees: the opaque ones, then the others from far to near.</summary>
sealed class SolidList
{
    public readonly record struct Entry(Solid Solid, TexturePlace Picture, bool IsOutlined, float Order);

    readonly List<Entry> entries = [];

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

            TexturePlace picture = solid.Picture == null ? null : Gpu.Resolve(solid.Picture.Texture);
            float order = solid.Color.a >= 1 ? float.MinValue : -Vector3.Distance(eye, solid.Transform.Position);
            int place = entries.Count;
            while (place > 0 && entries[place - 1].Order > order) place--;
            entries.Insert(place, new Entry(solid, picture, isOutlined, order));
            Vertices += solid.Mesh.Vertices.Length;
        }
    }
}
