/*
 * Checks solid shapes by their pixels, and colliders, rays and turns by their numbers. The drawing
 * tests use a Picture and must set SolidLayers on its camera, for until then solids are not drawn;
 * they then read colours at chosen points. The collider tests need only a StageFixture, and the
 * test of turns needs neither. Block and Row build the solids, unlit, so that a pixel has exactly
 * the colour that was given.
 */
using StageEngine;
using StgUtils;
using Xunit;

[Collection("stage")]
public class SolidTests
{
    /// <summary>
    /// A cube of 20 units round (x, 50), so at x = 50 it covers 40 to 60 and reaches 10 units to
    /// either side of its z.
    /// </summary>
    static BoxShape Block(Color color, float x, float z)
    {
        var block = new SceneObject("Block").Add<BoxShape>();
        (block.Size, block.Round, block.Color, block.Finish) = (Vector3.one * 20, 2, color, Finish.Unlit);
        block.Transform.Position = new Vector3(x, 50, z);
        return block;
    }

    [Fact]
    public void Near_solids_hide_far_ones_and_sprites_and_an_outline_lies_around_its_part()
    {
        using var picture = new Picture();
        BoxShape near = Block(Color.red, 50, 0);
        Block(Color.green, 60, 40);
        Picture.Box(Color.blue, 45, 50, z: 20);
        Assert.Equal(Color.white, picture.At(65, 50));

        // All bits set: every layer counts as one with solids.
        picture.Camera.SolidLayers = -1;
        // Red covers 40 to 60, green 50 to 70 behind it, and the blue sprite 35 to 55 between them
        // in depth. So 37 is blue beside the red cube, 45 and 57 are red before blue and green,
        // and 62 is green where red has ended.
        Assert.Equal([Color.blue, Color.red, Color.red, Color.green], new[] { 37, 45, 57, 62 }.Select(x => picture.At(x, 50)));

        picture.Camera.OutlineColor = Color.black;
        near.Object.Add<SolidOutline>();
        // The outline lies just outside the red edge at 60, so 61 turns black and 67 stays green.
        // The outlined part itself is toned down as well, which the range for its red checks.
        Assert.Equal([Color.black, Color.green], new[] { 61, 67 }.Select(x => picture.At(x, 50)));
        Assert.InRange(picture.At(50, 50).r, 0.6f, 0.8f);

        // A sheet behind the solids covers a picture before them only beside them.
        Picture.Box(Color.blue, 35, 50, z: -20);
        // By its order the sheet lies over the blue picture, so 30 is green. At 43 the red cube
        // hides the sheet, which is at z = 60, but not the blue picture at z = -20, so blue
        // remains there. Depth against solids and order among sprites are thus both at work.
        Picture.Box(Color.green, 100, 50, z: 60, size: 300).Order = 1;
        Assert.Equal([Color.green, Color.blue], new[] { 30, 43 }.Select(x => picture.At(x, 50)));
    }

    [Fact]
    public void Whoever_collects_materials_changes_how_these_solids_and_no_others_look()
    {
        using var picture = new Picture();
        picture.Camera.SolidLayers = -1;
        // Copied before any material was asked for, so left and right begin with the same look;
        // the test then changes only the right one.
        BoxShape left = Block(Color.red, 30, 0), right = EngineObject.Copy(left);
        right.Transform.Position = new Vector3(70, 50, 0);
        BoxShape halved = Block(Color.red, 50, 0);
        int corners = halved.Mesh.Triangles.Length;
        // One surface over all corners of the mesh with a material of its own, which decides the
        // colour in place of the block's red. The copy is made afterwards, to see whether the two
        // can still be coloured apart.
        halved.Surfaces = [new(0, corners, new Material { Color = Color.green }, null, Finish.Unlit)];
        BoxShape copied = EngineObject.Copy(halved);
        copied.Transform.Position = new Vector3(50, 80, 0);

        List<Material> found = [];
        StgTools.FindAddMat<Solid>(right.Object, found);
        Assert.Single(found).Color = Color.blue;
        StgTools.FindAddMat<Solid>(copied.Object, found);
        // The list is added to and not emptied, so the newest material is the last one.
        found[^1].Color = Color.black;
        Assert.Equal([Color.red, Color.green, Color.blue], new[] { 30, 50, 70 }.Select(x => picture.At(x, 50)));
        Assert.Equal(Color.black, picture.At(50, 80));

        found[0].Texture = Texture.White;
        // With a texture set, the blue given before no longer shows: the white texture appears as
        // white.
        Assert.Equal(Color.white, picture.At(70, 50));
        StgTools.FindAddMat<Solid>(null, found);
        // With null in place of an object the solids of the whole scene are collected: four blocks
        // with one material each, added to the two already in the list.
        Assert.Equal(2 + 4, found.Count);
    }

    [Fact]
    public void A_skin_follows_its_bone()
    {
        using var picture = new Picture();
        picture.Camera.SolidLayers = -1;
        // Inactive while it is being set up, so the skin is not enabled before it has its limbs.
        var arm = new SceneObject("Arm") { Active = false };
        Transform bone = new SceneObject("Bone").Transform;
        bone.Position = new Vector3(50, 50, 0);
        var skin = arm.Add<FleshShape>();
        (skin.Grain, skin.Color, skin.Finish) = (2, Color.red, Finish.Unlit);
        skin.Limbs = [new Limb { Bone = bone, ToShift = new(40, 0, 0), Radii = new(6, 6) }];
        arm.Active = true;
        // The limb runs from the bone at (50, 50) to 40 units along the bone's own x, with a
        // radius of 6, so it covers (85, 50). After a quarter turn about z it points upwards and
        // covers (50, 85) instead.
        Assert.Equal((Color.red, Color.white), (picture.At(85, 50), picture.At(50, 85)));

        bone.EulerAngles = new Vector3(0, 0, 90);
        Assert.Equal((Color.white, Color.red), (picture.At(85, 50), picture.At(50, 85)));
    }

    [Fact]
    public void Six_skins_with_120_bones_look_the_same_as_one()
    {
        using var picture = new Picture();
        picture.Camera.SolidLayers = -1;
        Transform role = new SceneObject("Role").Transform;
        SkinnedSolid[] skins = [.. Enumerable.Range(0, 6).Select(row => Row(role, row))];
        Color32[] apart = picture.Take();
        // Six rows of twenty colours, all without red, while the white ground has a red of 255.
        // The count makes sure that every square is seen before pictures are compared.
        Assert.Equal(120, apart.Distinct().Count(color => color.r == 0));

        // Kept apart as surfaces at first, the second time with such a skin among them; then on one picture.
        Transform[] bones = [.. skins.SelectMany(skin => skin.Bones)];
        // The second call takes the skin that the first one put on the role together with the
        // other three, so bones already joined have to keep their numbers when more are added.
        CMeshMerge.CombineSkinnedMeshRender(role, skins[..3], false);
        CMeshMerge.CombineSkinnedMeshRender(role, [role.Object.Get<SkinnedSolid>(), .. skins[3..]], false);
        Assert.Equal(apart, picture.Take());
        // The bones hang on the role and not on the skins, so they remain when the skins are
        // destroyed.
        foreach (SkinnedSolid skin in skins) EngineObject.DestroyNow(skin.Object);
        CMeshMerge.RoleMeshCombine(role);
        Assert.Equal(apart, picture.Take());
        SkinnedSolid whole = Assert.Single(SceneObject.FindComponents<SkinnedSolid>());
        Assert.Equal(bones, whole.Bones);
        // Bone 119 is the last of the top row, at (195, 55). Moved up by 25, its square must leave
        // white behind and appear at (195, 80), which shows that the last bone number still leads
        // to the right bone.
        whole.Bones[119].Position += new Vector3(0, 25, 0);
        Assert.Equal((Color.white, (Color)apart[55 * Picture.Width + 195]), (picture.At(195, 55), picture.At(195, 80)));
    }

    /// <summary>Twenty squares, each in a colour and on a bone of its own.</summary>
    static SkinnedSolid Row(Transform role, int row)
    {
        SkinnedSolid skin = new SceneObject("Skin" + row).Add<SkinnedSolid>();
        skin.Transform.SetParent(role, false);
        (skin.Finish, skin.Color) = (Finish.Unlit, new Color(1, 1, row / 5f));
        skin.Bones = [.. Enumerable.Range(0, 20).Select(column => new SceneObject($"Bone{row}_{column}").Transform)];
        var maker = new MeshMaker();
        for (ushort i = 0; i < skin.Bones.Length; i++)
        {
            skin.Bones[i].SetParent(role, false);
            // Ten units apart with squares of 8, so the ground shows between neighbours and no two
            // squares touch.
            skin.Bones[i].Position = new Vector3(10 * i + 5, 10 * row + 5, 0);
            // The function passed below would otherwise share the single loop variable with all
            // the others and could see a later number.
            ushort bone = i;
            maker.AddNet(2, 2, (up, across) => new SolidVertex(new(8 * across - 4, 8 * up - 4, 0), -Vector3.forward)
            {
                Color = new Color32(0, (byte)(100 + 5 * bone), 200),
                Bones = new(bone),
                Weights = new Color32(255, 0, 0, 0),
            });
        }
        skin.Mesh = maker.ToMesh();
        // With identity as bind pose the corners count from the bone itself, so each square lies
        // round its bone from -4 to 4. The full weight of 255 on one bone lets no other pull at
        // it.
        skin.Mesh.BindPoses = [.. skin.Bones.Select(_ => System.Numerics.Matrix4x4.Identity)];
        return skin;
    }

    /// <summary>
    /// The ray starts at z = -5. A box has its face at -0.5, hence 4.5. A sphere of radius 0.5 met
    /// at height 0.3 is 0.4 deep there, hence 4.6. The capsule's upper end is a half sphere round
    /// height 0.5, so 0.8 gives 4.6 too, and it ends at 1. A distance of -1 stands for a miss.
    /// </summary>
    [Theory]
    [InlineData(typeof(BoxCollider), 0.49f, 4.5f)]
    [InlineData(typeof(BoxCollider), 0.51f, -1)]
    [InlineData(typeof(SphereCollider), 0.3f, 4.6f)]
    [InlineData(typeof(SphereCollider), 0.51f, -1)]
    [InlineData(typeof(CapsuleCollider), 0.8f, 4.6f)]
    [InlineData(typeof(CapsuleCollider), 1.01f, -1)]
    public void A_ray_hits_a_collider_at_its_surface_on_its_layer_and_within_reach(Type kind, float height, float distance)
    {
        using var stage = new StageFixture();
        new SceneObject("Body", kind).Layer = 3;
        var ray = new Ray(new Vector3(0, height, -5), Vector3.forward);
        // The mask 8 is the bit of layer 3; the mask 1 below is that of layer 0 and must miss. A
        // reach of 4.4 ends before the nearest surface at 4.5.
        Assert.Equal(distance, ray.Cast(out RayHit hit, 100, 8) ? hit.Distance : -1, 0.002f);
        Assert.False(ray.Cast(out _, 100, 1));
        Assert.False(ray.Cast(out _, 4.4f));
        // A ray 0.1 thick also meets the shapes that the thin one misses by 0.01.
        Assert.Single(ray.CastAll(radius: 0.1f));
    }

    [Fact]
    public void A_collider_tells_when_another_arrives_stays_and_leaves()
    {
        using var stage = new StageFixture();
        var ball = new SceneObject("Ball").Add<SphereCollider>();
        List<(Collider, ContactPhase)> told = [];
        new SceneObject("Box").Add<BoxCollider>().Contact += (other, phase) => told.Add((other, phase));
        // Ball and box each reach 0.5 from their middle, so they touch below a distance of 1:
        // apart at 1.1, together at 0.9, apart again.
        foreach (float x in (float[])[1.1f, 0.9f, 1.1f])
        {
            ball.Transform.Position = new Vector3(x, 0, 0);
            stage.Run(0.1f);
        }
        Assert.Equal((ball, ContactPhase.Began), told[0]);
        // Between the first and the last message there must be at least one, and all of them the
        // same.
        Assert.Equal((ball, ContactPhase.Stays), Assert.Single(told[1..^1].Distinct()));
        Assert.Equal((ball, ContactPhase.Ended), told[^1]);
    }

    /// <summary>
    /// Besides an ordinary turn, the two special cases: straight backwards, where no single axis is
    /// given, and the same direction, where nothing turns. The lengths 2 and 3 must not matter, so
    /// the result is compared with the direction at length 1.
    /// </summary>
    [Theory]
    [InlineData(1, 1, 0)]
    [InlineData(-2, 0, 0)]
    [InlineData(3, 0, 0)]
    public void A_turn_leads_from_one_direction_to_another(float x, float y, float z)
    {
        var to = new Vector3(x, y, z);
        Assert.InRange(Vector3.Distance(Quaternion.FromToRotation(Vector3.right, to) * Vector3.right, to.Normalized), 0, 1e-5f);
    }
}
