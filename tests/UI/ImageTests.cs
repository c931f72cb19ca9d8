/*
 * Checks the meshes an Image builds for its filled, sliced, tiled and mirrored types. Each test
 * puts an OpenImage into a fresh UiWorld, sets its properties, calls Build and examines the
 * vertices. Filled shapes are compared by area: Covered probes eight points and asks Holds whether
 * a triangle contains them, so the way a shape is cut into triangles does not matter.
 */
using StageEngine;
using Xunit;

namespace UI;

[Collection("stage")]
public class ImageTests
{
    /// <summary>
    /// Deriving from Image gives access to its protected BuildMesh, so a mesh can be had without a
    /// canvas or painter.
    /// </summary>
    class OpenImage : Image
    {
        public MeshBuilder Build()
        {
            MeshBuilder mesh = new();
            BuildMesh(mesh);
            return mesh;
        }
    }

    /// <summary>Eight spots around the middle, clockwise from just right of the top. Letters tell which are covered.</summary>
    static string Covered(MeshBuilder mesh, Rect box)
    {
        string covered = "";
        for (int i = 0; i < 8; i++)
        {
            // The half step of 22.5 degrees keeps the spots off the axes and diagonals, where the
            // tested fills end. The factor 0.4 keeps them inside the box, whose edge is at 0.5. In
            // a box of 200 x 100, spot A lies about 31 right of and 37 above the middle.
            float angle = (22.5f + i * 45) * MathF.PI / 180;
            Vector2 spot = box.Center + new Vector2(MathF.Sin(angle) * box.width, MathF.Cos(angle) * box.height) * 0.4f;
            for (int t = 0; t < mesh.Triangles.Count; t += 3)
                if (Holds(
                    mesh.Vertices[mesh.Triangles[t]].Position,
                    mesh.Vertices[mesh.Triangles[t + 1]].Position,
                    mesh.Vertices[mesh.Triangles[t + 2]].Position,
                    spot))
                {
                    covered += (char)('A' + i);
                    break;
                }
        }
        return covered;
    }

    /// <summary>
    /// Accepts both windings, since the three sides need only agree in sign; a point on an edge
    /// counts as inside.
    /// </summary>
    static bool Holds(Vector2 a, Vector2 b, Vector2 c, Vector2 p)
    {
        float x = Side(a, b, p), y = Side(b, c, p), z = Side(c, a, p);
        return x <= 0 && y <= 0 && z <= 0 || x >= 0 && y >= 0 && z >= 0;
    }
    /// <summary>
    /// Cross product, positive if p lies left of the way from a to b: for (0,0), (1,0) and (0,1) it
    /// is 1.
    /// </summary>
    static float Side(Vector2 a, Vector2 b, Vector2 p) => (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x);

    [Theory]
    [InlineData(FillMethod.Horizontal, 0, true, 0.5f, "EFGH")]
    [InlineData(FillMethod.Horizontal, 1, true, 0.5f, "ABCD")]
    [InlineData(FillMethod.Vertical, 0, true, 0.5f, "CDEF")]
    [InlineData(FillMethod.Vertical, 1, true, 0.5f, "ABGH")]
    [InlineData(FillMethod.Radial360, 2, true, 0.25f, "AB")]
    [InlineData(FillMethod.Radial360, 2, false, 0.25f, "GH")]
    [InlineData(FillMethod.Radial360, 0, true, 0.75f, "ABEFGH")]
    [InlineData(FillMethod.Radial360, 1, true, 0.125f, "C")]
    [InlineData(FillMethod.Radial180, 0, true, 0.5f, "EFGH")]
    [InlineData(FillMethod.Radial180, 1, false, 0.5f, "CDEF")]
    [InlineData(FillMethod.Radial90, 0, true, 0.5f, "FGHA")]
    [InlineData(FillMethod.Radial90, 2, false, 0.5f, "FGHA")]
    public void Filling_covers_its_part(FillMethod method, int origin, bool clockwise, float amount, string covered)
    {
        using UiWorld world = new();
        OpenImage image = world.Box("Ring", 0, 0, 200, 100, null, typeof(OpenImage)).Get<OpenImage>();
        (image.Type, image.FillMethod, image.FillOrigin, image.FillClockwise, image.FillAmount) =
            (ImageType.Filled, method, origin, clockwise, amount);
        // Covered collects letters in ascending order, so a row written along the sweep, such as
        // "FGHA", is sorted first.
        Assert.Equal(string.Concat(covered.Order()), Covered(image.Build(), image.Rect.LocalRect));
    }

    [Fact]
    public void A_sliced_picture_keeps_its_corners_and_tiles_are_cut_at_the_edge()
    {
        using UiWorld world = new();
        OpenImage image = world.Box("Panel", 0, 0, 200, 100, null, typeof(OpenImage)).Get<OpenImage>();
        // The border of 10 on each side cuts the 30 x 30 sprite into thirds.
        image.Sprite = new Sprite(new Texture(30, 30), new Rect(0, 0, 30, 30), new Vector2(0.5f, 0.5f), 100, new Vector4(10, 10, 10, 10));

        image.Type = ImageType.Sliced;
        MeshBuilder mesh = image.Build();
        Assert.Equal(9 * 4, mesh.Vertices.Count);
        // The third vertex is the upper right corner of the lower left piece, where the border
        // ends: 10 of 30 pixels, so u is 1/3.
        Vertex inner = mesh.Vertices[2];
        Assert.Equal((10f, 10f, 1 / 3f),
            (inner.Position.x, inner.Position.y, MathF.Round(inner.Uv.x, 6) == MathF.Round(1 / 3f, 6) ? 1 / 3f : inner.Uv.x));

        image.Type = ImageType.Tiled;
        mesh = image.Build();
        // 200 / 30 and 100 / 30 round up to 7 columns and 4 rows.
        Assert.Equal(7 * 4 * 4, mesh.Vertices.Count);
        Assert.Equal(new Vector3(200, 100), mesh.Vertices[^2].Position);
        // Six whole tiles take 180, so the last one shows 20 of its 30 pixels.
        Assert.Equal(2 / 3f, mesh.Vertices[^2].Uv.x, 4);

        image.SetNativeSize();
        Assert.Equal(new Vector2(30, 30), image.Rect.Size);
    }

    /// <summary>
    /// At a height of 750 the picture is 1334 wide. A screen of 1624 leaves 145 free on either
    /// side, hence three quads.
    /// </summary>
    [Theory]
    [InlineData(1334, 750, 1)]
    [InlineData(1334, 1000, 1)]
    [InlineData(1624, 750, 3)]
    public void A_mirrored_ground_keeps_its_height_and_covers_a_long_screen(float width, float height, int pictures)
    {
        using UiWorld world = new();
        SceneObject screen = world.Box("Screen", 0, 0, width, height);
        OpenImage ground = new SceneObject("Ground", typeof(UiRect), typeof(OpenImage), typeof(AspectFitter)).Get<OpenImage>();
        ground.Transform.SetParent(screen.Transform, false);
        (ground.Get<AspectFitter>().Mode, ground.Get<AspectFitter>().Ratio, ground.Type) =
            (AspectMode.FillParent, 1334f / 750, ImageType.Mirrored);
        // No step of the stage comes before this, so the fitter's result must be there when the
        // mesh is built.
        MeshBuilder mesh = ground.Build();
        Assert.Equal(pictures * 4, mesh.Vertices.Count);
        Assert.Equal(height, mesh.Vertices.Max(corner => corner.Position.y) - mesh.Vertices.Min(corner => corner.Position.y), 1);
        Assert.True(mesh.Vertices.Min(corner => corner.Position.x) <= -width / 2
            && mesh.Vertices.Max(corner => corner.Position.x) >= width / 2);
    }
}
