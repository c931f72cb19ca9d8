/*
 * Checks what a Canvas passes to a Painter: which graphics are drawn, at which place and tint, and
 * whether meshes are built again. Witness stands in for a real painter and records the calls;
 * Paint runs a canvas through a new Witness, makes sure that clips and masks were closed, and
 * returns the draws in order. The other tests cover culling under a mask, the fitting of text to
 * its box, and the way between screen, canvas and world for a canvas with a camera.
 */
using StageEngine;
using Xunit;

namespace UI;

/// <summary>What canvases hand to the painter, and where that lies in the world.</summary>
[Collection("stage")]
public class PaintTests
{
    /// <summary>Writes down what it is told, as "name" of the texture or the tint's alpha.</summary>
    sealed class Witness : Painter
    {
        /// <summary>
        /// At is the translation of the matrix, the point where the mesh's own origin lands, and
        /// not the middle of the picture.
        /// </summary>
        public readonly List<(Vector2 At, Color Tint)> Drawn = [];
        /// <summary>
        /// Clips and masks opened but not yet closed; it must be back at 0 when a canvas is done.
        /// </summary>
        public int Clips;
        /// <summary>Of the letters drawn last.</summary>
        public int Rows;
        public override Camera Camera => null;
        public override float PixelsPerUnit(Vector3 at) => 1;
        public override void Draw(MeshBuilder mesh, in System.Numerics.Matrix4x4 m, Material material, Color tint)
        {
            Drawn.Add((new Vector2(m.M41, m.M42), tint));
            // Takes four vertices as one letter and keeps the x of the first. A letter that starts
            // left of the one before it opens a new row: 0, 10, 20, 0, 10 makes two.
            float[] lefts = [.. mesh.Vertices.Chunk(4).Select(letter => letter[0].Position.x)];
            Rows = 1 + lefts.Zip(lefts.Skip(1)).Count(pair => pair.Second < pair.First);
        }
        public override void DrawQuad(Texture texture, Rect at, Vector4 uv,
            in System.Numerics.Matrix4x4 m, Material material, Color tint)
        { }
        public override void PushClip(Rect local, in System.Numerics.Matrix4x4 m) => Clips++;
        public override void PopClip() => Clips--;
        public override void PushMask(MeshBuilder mesh, in System.Numerics.Matrix4x4 m) => Clips++;
        public override void PopMask() => Clips--;
    }

    /// <summary>
    /// Its mesh is 1000 long whatever the rect, so culling by the rect alone would lose it.
    /// </summary>
    sealed class Beam : Image
    {
        protected override void BuildMesh(MeshBuilder mesh) => mesh.AddQuad(new Rect(0, 0, 1000, 10), default, Color.white);
    }

    static List<(Vector2 At, Color Tint)> Paint(Canvas canvas)
    {
        Witness witness = new();
        ((ISorted)canvas).Paint(witness);
        Assert.Equal(0, witness.Clips);
        return witness.Drawn;
    }

    [Fact]
    public void Moving_fading_and_recolouring_the_parent_of_a_thousand_pictures_builds_no_mesh()
    {
        using UiWorld world = new();
        SceneObject parent = world.Box("Parent", 0, 0, 1000, 500, null, typeof(CanvasGroup));
        // A hundred columns 10 apart in ten rows 40 apart; note 30 thus lies at (300, 0).
        for (int i = 0; i < 1000; i++) world.Picture("Note", i % 100 * 10, i / 100 * 40, 8, 30, parent);
        Assert.Equal(1000, Paint(world.Canvas).Count);

        // Taken after the first painting, which has to build the meshes. The counter is static, so
        // it relies on the "stage" collection, whose tests xUnit runs one after another.
        int built = Graphic.BuildCount;
        for (int i = 1; i <= 30; i++)
        {
            parent.Rect.AnchoredPosition = new(i, 0);
            parent.Rect.LocalScale = new(1, 1 - i * 0.01f, 1);
            parent.Get<CanvasGroup>().Alpha = 1 - i * 0.01f;
            parent.Transform.Child(i).Object.Get<Image>().Color = Color.red;
            Paint(world.Canvas);
        }
        Assert.Equal(built, Graphic.BuildCount);
        // After the last round the parent stands at 30 with an alpha of 0.7, so note 30 is at 300
        // + 30 and carries that alpha in its tint.
        var (at, tint) = Paint(world.Canvas)[30];
        Assert.Equal((new Vector2(330, 0), 0.7f), (at, MathF.Round(tint.a, 3)));
    }

    [Fact]
    public void Only_what_can_be_seen_is_drawn_and_nothing_of_it_is_forgotten()
    {
        using UiWorld world = new();
        SceneObject window = world.Box("Window", 100, 100, 200, 200, null, typeof(RectMask));
        // Neither has a size worth the name: their children stand far outside of them.
        SceneObject strip = world.Box("Strip", 0, 0, 0, 0, window), bar = world.Box("Bar", 5000, 0, 0, 0, strip);
        SceneObject note = world.Picture("Note", 0, 50, 20, 20, bar);
        Assert.Empty(Paint(world.Canvas));
        // The offsets add up: -4900 + 5000 puts the note at 100 in a window 200 wide.
        strip.Rect.AnchoredPosition = new(-4900, 0);
        Assert.Single(Paint(world.Canvas));
        note.Rect.AnchoredPosition = new(500, 50);
        Assert.Empty(Paint(world.Canvas));
        // The scale works on the note's offset too: 500 becomes 50, and 100 + 50 is inside again.
        bar.Rect.LocalScale = new(0.1f, 1, 1);
        Assert.Single(Paint(world.Canvas));
        note.Active = false;
        Assert.Empty(Paint(world.Canvas));
        world.Picture("Other", 10, 10, 20, 20, bar);
        Assert.Single(Paint(world.Canvas));
        strip.Rect.AnchoredPosition = new(-4900, 100);
        // Half a turn about the bar's origin sends the picture below and left of it. It stays
        // visible only because the strip was raised by 100 just before.
        bar.Rect.LocalEulerAngles = new(0, 0, 180);
        Assert.Single(Paint(world.Canvas));
        // A derived picture and a long line reach far beyond their rects.
        strip.Active = false;
        // The rect ends at -890, but the mesh reaches 100, which is inside the window.
        world.Box("Beam", -900, 0, 10, 10, window, typeof(Beam));
        Text line = world.Box("Line", -900, 0, 10, 10, window, typeof(Text)).Get<Text>();
        (line.Wrap, line.Value) = (false, new string('长', 50));
        Assert.Equal(2, Paint(world.Canvas).Count);
    }

    [Theory]
    [InlineData("WebCamTexture", 1)]
    [InlineData("do re mi fa so la", 2)]
    [InlineData("WebCamTextureWebCamTextureWebCamTexture", 3)] // too long at any size
    public void A_text_shrinks_before_a_word_is_parted(string words, int lines)
    {
        using UiWorld world = new();
        Text label = world.Box("Label", 0, 0, 180, 110, null, typeof(Text)).Get<Text>();
        (label.Value, label.BestFit, label.MinSize, label.MaxSize) = (words, true, 20, 38);
        // Painted directly and not through Paint, because Rows is needed and Paint returns only
        // the draws.
        Witness witness = new();
        ((ISorted)world.Canvas).Paint(witness);
        Assert.Equal(lines, witness.Rows);
    }

    [Theory]
    // The main canvas has a camera of its own and one unit to a world unit; a scene's canvas has a hundred.
    [InlineData(667, 375, -500, 375, 500, 1, 0, 0)]
    [InlineData(0, 0, -10, 3.75, 10, 0.01, -6.67, -3.75)]
    public void A_canvas_lies_before_its_camera_in_that_cameras_scale(
        float x, float y, float z, float halfHeight, float distance, float scale, float left, float bottom)
    {
        using UiWorld world = new();
        Camera camera = new SceneObject("Camera").Add<Camera>();
        camera.Transform.Position = new(x, y, z);
        camera.HalfHeight = halfHeight;
        // On a screen of 1334 x 750 a half height of 375 gives one world unit per pixel, and 3.75
        // gives 0.01. In the second row the left edge is therefore -667 * 0.01 = -6.67.
        world.Canvas.Object.Add<CanvasScaling>();
        (world.Canvas.Mode, world.Canvas.Camera, world.Canvas.PlaneDistance) = (CanvasMode.Camera, camera, distance);

        SceneObject box = world.Picture("Box", 0, 0, 100, 50);
        Span<Vector3> corners = stackalloc Vector3[4];
        box.Rect.WorldCorners(corners);
        // Compared as text, which rounds to two decimals and so absorbs float error.
        Assert.Equal(new Vector3(left, bottom, z + distance).ToString(), corners[0].ToString());
        Assert.Equal(100 * scale, corners[2].x - corners[0].x, 4);

        Assert.True(UiSpace.ScreenToLocal(box.Rect, new(40, 20), camera, out Vector2 local));
        Assert.Equal("(40.00, 20.00)", local.ToString());
        Assert.True(UiSpace.ScreenToWorld(box.Rect, new(1334, 750), camera, out Vector3 corner));
        Assert.Equal("(1334.00, 750.00)", UiSpace.WorldToScreen(camera, corner).ToString());
        box.Add<ClickWitness>().Log = world.Log;
        world.Finger(new Vector2(99, 49));
        // Just beyond the right edge at 100, so it must add nothing to the log.
        world.Finger(new Vector2(101, 49));
        Assert.Equal("down up click exit", world.Take());
    }
}
