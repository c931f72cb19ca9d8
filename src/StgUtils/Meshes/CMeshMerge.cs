/*
 * Replaces several solids or skins by a single one. Combining cuts unskinned solids into parts,
 * packs their pictures with PartAtlas, joins the parts in the object's own space and then destroys
 * the sources. CombineSkinnedMeshRender also strings the bones and bind poses of its skins
 * together, and destroys or hides each skin as soon as it has been read.
 */
using StageEngine;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StgUtils;

/// <summary>Makes one solid with one picture of the many below an object. Their meshes, which others may share, stay as they are.</summary>
public static class CMeshMerge
{
    public const int const_texLen = 1024;

    public static void Combining(SceneObject go)
    {
        go.Active = true;
        // Collected before the merged solid is added, so that the loop at the end doesn't destroy
        // the result along with its sources.
        List<Solid> solids = go.GetAllInChildren<Solid>().FindAll(solid => solid is not SkinnedSolid && solid.Mesh != null);
        if (solids.Count == 0) return;
        MeshPart[] parts = [.. solids.SelectMany(MeshPart.Of)];
        var atlas = new PartAtlas(parts);
        Solid whole = go.Add<Solid>();
        (whole.Mesh, whole.Picture, whole.Finish) = (MeshPart.Join(parts, atlas.UvOf, go.Transform), atlas.Picture, solids[0].Finish);
        foreach (Solid solid in solids) EngineObject.DestroyNow(solid);
    }

    public static void RoleMeshCombine(Transform role) =>
        CombineSkinnedMeshRender(role, [.. role.Object.GetAllInChildren<SkinnedSolid>(true)], true);

    /// <summary>Puts skins on the bones of the same names below the instance.</summary>
    /// <param name="isCombine">With one picture for all; otherwise each is a surface of the one skin, in its own look.</param>
    public static void CombineSkinnedMeshRender(Transform instance, SkinnedSolid[] skinnedMeshRenderers, bool isCombine)
    {
        if (instance == null || skinnedMeshRenderers is not { Length: > 0 } skins) return;
        List<Transform> joints = instance.Object.GetAllInChildren<Transform>(true);
        Transform Namesake(Transform bone) => bone != null && joints.Find(joint => joint.Name == bone.Name) is { } found ? found : bone;
        List<Transform> bones = [];
        List<Matrix4x4> poses = [];
        PartAtlas atlas = isCombine ? new(skins.SelectMany(MeshPart.Of)) : null;
        List<Surface> surfaces = [];
        var maker = new MeshMaker();
        foreach (SkinnedSolid skin in skins)
        {
            foreach (Surface look in MeshPart.LooksOf(skin))
            {
                MeshPart part = MeshPart.Of(skin, look);
                Mesh mesh = isCombine ? part.Painted(atlas.UvOf(part)) : part.Mesh;
                // This skin's bones are appended after its looks are done, so bones.Count is still
                // the number from earlier skins: after one with 20 bones, bone 3 becomes 23. The
                // vertex array is a fresh one from Cut or Painted, not that of the skin's mesh.
                foreach (ref SolidVertex vertex in mesh.Vertices.AsSpan()) vertex.Bones = vertex.Bones.After(bones.Count);
                maker.Add(mesh, Matrix4x4.Identity);
                if (!isCombine) surfaces.Add(look with { First = surfaces.Sum(each => each.Count) });
            }
            // Bones and poses belong together by index, so both lists must grow by the same count;
            // with 22 bones and 20 poses, 20 of each are taken.
            int count = Math.Min(skin.Bones.Length, skin.Mesh.BindPoses.Length);
            bones.AddRange(skin.Bones.Take(count).Select(Namesake));
            poses.AddRange(skin.Mesh.BindPoses.Take(count));
            // The merged skin goes on the instance itself, so switching that object off would hide
            // the result too.
            if (skin.Transform == instance) EngineObject.DestroyNow(skin);
            else skin.Object.Active = false;
        }
        SkinnedSolid whole = instance.Object.Add<SkinnedSolid>();
        (whole.Mesh, whole.Picture, whole.Finish) = (maker.ToMesh(), atlas?.Picture, skins[0].Finish);
        whole.Surfaces = [.. surfaces];
        (whole.Bones, whole.Mesh.BindPoses) = ([.. bones], [.. poses]);
        whole.Mesh.Name = instance.Name;
    }
}
