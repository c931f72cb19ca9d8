/*
 * Replaces many renderers by a few merged solids, grouped by region and then by texture. MeshAdd
 * files a renderer under the region of its position and hides it; MeshRemove undoes both. Neither
 * touches merged objects: MargeRigion must be called afterwards, and has each region rebuild its
 * own through Marge. The static dictionaries hold the regions, the region of each registered
 * renderer and the sprite meshes, until FrameLoop.Beginning empties them.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Merges a large scene region by region, into one solid for each texture. Parts are hidden while they are registered.</summary>
public static class CMeshMerge2
{
    /// <summary>
    /// A region stays here after its last renderer is removed, so that the next Marge still clears
    /// away its old merged objects.
    /// </summary>
    static readonly OrderedDictionary<Vector3Int, MargeData> regionId_dataDic = [];
    /// <summary>
    /// Remembers where a renderer was filed, so MeshRemove finds the right region even if the
    /// renderer has moved since.
    /// </summary>
    static readonly Dictionary<Component, MargeData> tranf_dataDic = [];
    static readonly Dictionary<Sprite, Mesh> spriteId_spriteMeshDic = [];

    static CMeshMerge2() => FrameLoop.Beginning += () =>
    {
        regionId_dataDic.Clear();
        tranf_dataDic.Clear();
        spriteId_spriteMeshDic.Clear();
    };

    /// <summary>
    /// Choose the size before the first add: an id is computed with the value at that moment, and
    /// regions already filed keep their ids and positions.
    /// </summary>
    public static class CParameter
    {
        /// <summary>Its size is that of a region.</summary>
        public static Bounds bounds = new(Vector3.zero, Vector3.one * 50);
    }

    public static void SetIsAdd(Transform transform, bool _isMerge)
    {
        if (_isMerge) CMesh.RenderersIn(transform.Object).ForEach(MeshAdd);
        else transform.Object.GetAllInChildren<Component>(true).ForEach(MeshRemove);
    }

    public static void MeshAdd(Component renderer)
    {
        if (renderer == null) return;
        // Keeps a renderer in one region at most: adding it again files it anew under its present
        // position instead of merging it twice.
        MeshRemove(renderer);
        Vector3Int id = CVector3Region.Vector3ToRegionBoxId(renderer.Transform.Position, CParameter.bounds);
        if (!regionId_dataDic.TryGetValue(id, out MargeData region)) regionId_dataDic[id] = region = new(id);
        region.AddGo(renderer);
        tranf_dataDic[renderer] = region;
        renderer.Object.Active = false;
    }

    public static void MeshRemove(Component renderer)
    {
        if (renderer == null || !tranf_dataDic.Remove(renderer, out MargeData region)) return;
        region.Renderers.Remove(renderer);
        renderer.Object.Active = true;
    }

    public static void MargeRigion()
    {
        foreach (MargeData region in regionId_dataDic.Values) region.Marge();
    }

    public sealed class MargeData(Vector3Int regionId)
    {
        internal readonly List<Component> Renderers = [];
        SceneObject[] _subGoArr = [];

        public Vector3Int regionId { get; } = regionId;
        public Vector3 regionPos { get; } = CVector3Region.RegionBoxIdToVector3(regionId, CParameter.bounds);
        public Transform root { get; private set; }

        public void AddGo(Component renderer) => Renderers.Add(renderer);
        public override string ToString() => regionId.ToString();

        /// <summary>
        /// Can be repeated: the root is made once, while the merged objects below it are replaced.
        /// Renderers destroyed in the meantime are passed over. Textures A, A, B and none give
        /// three objects, and a solid with several looks can have a share in more than one.
        /// </summary>
        public void Marge()
        {
            if (root == null) root = new SceneObject(ToString()).Transform;
            foreach (SceneObject old in _subGoArr) EngineObject.Destroy(old);
            var shown = Renderers.Where(renderer => renderer != null).SelectMany(PartsOf, (renderer, part) => (renderer, part));
            _subGoArr = [.. shown.GroupBy(each => TextureOf(each.part)).Select(group => Merged(group.Key, [.. group]))];
        }

        static Texture TextureOf(MeshPart part) => part.Picture == null ? null : part.Picture.Texture;

        static MeshPart[] PartsOf(Component renderer) => renderer switch
        {
            Solid solid when solid.Mesh != null => MeshPart.Of(solid),
            SpriteRenderer flat when flat.Sprite != null => [new(GetSpriteMesh2(flat.Sprite), flat.Color, flat.Sprite, flat.Transform)],
            _ => [],
        };

        SceneObject Merged(Texture texture, (Component From, MeshPart Part)[] shown)
        {
            // The first renderer of the group, in order of registration, decides for the whole: if
            // it is a solid, its finish is used and sprites get alpha 0; if not, colours stay and
            // the finish is Sheer.
            var first = shown[0].From as Solid;
            // Among solids a flat picture is cut out.
            MeshPart[] parts = Array.ConvertAll(shown, each =>
                first == null || each.From is Solid ? each.Part : each.Part with { Color = each.Part.Color.WithAlpha(0) });
            var merged = new SceneObject(texture == null ? "Plain" : texture.Name) { Layer = shown[0].From.Object.Layer };
            merged.Transform.SetParent(root, true);
            // Must be settled before Join, which converts the corners into this object's space.
            // Parts at x = 0 and x = 10 put it at 5, and their corners are then counted from
            // there.
            merged.Transform.Position = parts.Aggregate(Vector3.zero, (sum, part) => sum + part.Place.Position) / parts.Length;
            Solid whole = merged.Add<Solid>();
            // No atlas is needed, as the group shares a texture already: each part is squeezed
            // into its picture's own area. With an area of (0.5, 0, 1, 0.5), the corner (1, 1)
            // lands on (1, 0.5).
            whole.Mesh = MeshPart.Join(parts, part => texture == null ? Vector4.zero : part.Picture.Uv, merged.Transform);
            whole.Picture = texture == null ? null : new Sprite(texture);
            whole.Finish = first == null ? Finish.Sheer : first.Finish;
            return merged;
        }

        public static Mesh GetSpriteMesh2(Sprite sprite)
        {
            if (spriteId_spriteMeshDic.TryGetValue(sprite, out Mesh known)) return known;
            Rect rect = sprite.LocalRect;
            // Negating the rectangle's corner gives the holding point: one that starts at (-1,
            // -0.5) is held at (1, 0.5), which puts the lower left corner back at (-1, -0.5). The
            // mesh is shared by later calls, so it must not be changed.
            return spriteId_spriteMeshDic[sprite] = GetSpriteMesh(rect.Size, new(-rect.x, -rect.y));
        }

        /// <summary>A rectangle of this size, held at a point counted from its lower left corner.</summary>
        public static Mesh GetSpriteMesh(Vector3 scale, Vector3 _corePos)
        {
            SolidVertex Corner(float x, float y) => new(new Vector3(x * scale.x, y * scale.y) - _corePos, -Vector3.forward, new(x, y));
            return new([Corner(0, 0), Corner(1, 0), Corner(1, 1), Corner(0, 1)], [0, 2, 1, 0, 3, 2]);
        }
    }
}
