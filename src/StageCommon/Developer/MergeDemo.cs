/*
 * Builds a test scene once, on the first frame, in which loose and merged versions of the same
 * shapes stand side by side for comparison. The art row waits for its art set to be updated; the
 * skins, the scattered squares and the flight are built at once. After that the only work per
 * frame is updating the line that marks the flyer's way.
 */
using StageEngine;
using StgUtils;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StgComm;

/// <summary>
/// For the scene Merges. From the top: sprites of an art set, loose and merged;
/// skins, loose and merged both ways; scattered squares.
/// </summary>
public sealed class MergeDemo : Component
{
    const int AmongSolids = 30;

    public Sprite picture;
    CModeLine line;

    protected override void OnFirstFrame()
    {
        // The callback may come after this component has gone, hence the test of this. If the
        // update fails, the top row stays empty.
        MainAssetsManager.SubArtUpdate([CArt.art02], 0, null, null, (isSuccess, _) =>
        {
            if (isSuccess && this != null) ShowArt(MainAssetsManager.GetSpriteAtlas("Art02/garden"));
        });
        Skins(-4.5f);
        // The group at -4.5 stays loose as the reference; those at -0.5 and 3.5 each go through a
        // different merge.
        CMeshMerge.RoleMeshCombine(Skins(-0.5f));
        Transform apart = Skins(3.5f);
        CMeshMerge.CombineSkinnedMeshRender(apart, [.. apart.Object.GetAllInChildren<SkinnedSolid>()], false);
        Scatter();
        Fly([new(-5, -1.2f, 0), new(0, -0.8f, 0), new(5, -1.2f, 0)]);
    }

    /// <summary>
    /// line is null until Fly has made it.
    /// </summary>
    protected override void OnFrame() => line?.IUpdate();

    static void ShowArt(CSpriteAtlas atlas)
    {
        for (int i = 0; i < 4; i++)
        {
            // Four sprites from two pictures, at x = -3, -1, 1 and 3. The first two stay loose,
            // the last two show the same pictures merged, so the atlas needs at least two sprites.
            SpriteRenderer flat = new SceneObject("Art") { Layer = AmongSolids }.Add<SpriteRenderer>();
            (flat.Sprite, flat.Transform.Position) = (atlas.spriteArr[i % 2], new(2 * i - 3, 2.8f, 0));
            if (i < 2) continue;
            flat.Object.Layer = 0;
            CMeshMerge2.MeshAdd(flat);
        }
        // Called after the loop, when both sprites have been handed to MeshAdd.
        CMeshMerge2.MargeRigion();
    }

    /// <summary>Two squares, each on a bone of its own; the second bone is turned.</summary>
    Transform Skins(float x)
    {
        Transform role = new SceneObject("Role").Transform;
        for (int i = 0; i < 2; i++)
        {
            SkinnedSolid skin = new SceneObject("Bone" + i).Add<SkinnedSolid>();
            skin.Transform.SetParent(role, false);
            (skin.Transform.Position, skin.Transform.EulerAngles) = (new(x + 1.3f * i, 0.6f, 0), new(0, 0, 30 * i));
            skin.Mesh = CMeshMerge2.MargeData.GetSpriteMesh(Vector3.one, Vector3.one / 2);
            // The full weight of 255 goes to the first bone, the only one each skin has. The ref
            // writes into the mesh's own array.
            foreach (ref SolidVertex vertex in skin.Mesh.Vertices.AsSpan()) vertex.Weights = new(255, 0, 0, 0);
            (skin.Bones, skin.Mesh.BindPoses) = ([skin.Transform], [Matrix4x4.Identity]);
            (skin.Color, skin.Picture) = i == 0 ? (Color.Parse("#4DA3FF"), picture) : (Color.Parse("#FF6B6B"), null);
        }
        return role;
    }

    static void Scatter()
    {
        BoxShape ground = CVector3_Test.Mark("Ground", new(0, -3, 0), new(11, 0.2f, 4));
        ground.Color = Color.Parse("#FFF3D6");
        // The collider takes the drawn box's size, so what is seen and what is hit agree.
        CTransform.AddBoxCollider(ground.Transform, false).Size = ground.Size;
        CMeshRandom.Update2(new() { bounds = new(new(0, -3, 0), new(7, 2, 0.5f)), number = 4 }).Color = Color.Parse("#3DC98A");
    }

    void Fly(Vector3[] points)
    {
        CPathAnimation flight = Object.Add<CPathAnimation>();
        flight.m_flyGo = CVector3_Test.Mark("Flyer", points[0], Vector3.one * 0.3f).Object;
        // The flight and the drawn line both take their points from these markers, so they follow
        // the same way.
        flight.m_targetArr = Array.ConvertAll(points, point => CVector3_Test.Mark("Waypoint", point, Vector3.one * 0.1f).Object);
        LineRenderer drawn = new SceneObject("Way") { Layer = AmongSolids }.Add<LineRenderer>();
        drawn.Width = 0.08f;
        line = new CModeLine(drawn.Object).Init("", Stripes());
        line.SetPositions(CPathAnimation.GenPathPosArr(flight.m_targetArr));
    }

    static Texture Stripes()
    {
        const int Width = 64;
        Color32 orange = new(255, 159, 67, 255), cream = new(255, 243, 214, 255);
        var stripes = new Texture(Width, 1);
        // Ten orange pixels and six cream ones make a stripe of 16. The width of 64 holds exactly
        // four, so the pattern joins without a seam when repeated.
        stripes.SetPixels([.. Enumerable.Range(0, Width).Select(x => x % 16 < 10 ? orange : cream)]);
        return stripes;
    }
}
