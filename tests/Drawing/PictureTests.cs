/*
 * Renders small scenes in a hidden GL window and compares the pixels, from sorting, clipping and
 * masks to texture memory and photo decoding. Most tests build a Picture, which starts the drawing
 * on the shared window and sets up a camera, then add boxes or a Panel and read colours through At
 * or Take. Both run one step of the stage first, so a change made in a test shows in the next
 * picture. The window is static and outlives each test, while the stage and the drawing are
 * stopped in Dispose. Two memory tests need no picture and work with weak references instead.
 */
using com.quorble.MusicalNotation;
using StageEngine;
using Xunit;

/// <summary>A world of 200 x 100 pixels, one unit each, and what the eye finds in its picture.</summary>
sealed class Picture : IDisposable
{
    public const int Width = 200, Height = 100;
    public readonly StageFixture Stage = new();
    public readonly Camera Camera;
    /// <summary>
    /// Shared without a lock; the classes that use it stand in one xUnit collection, whose tests do
    /// not run side by side.
    /// </summary>
    static Desktop.GlWindow window;

    public Picture()
    {
        // One for all tests: to open it takes longer than to take a picture.
        window ??= Desktop.GlWindow.Hidden(Width, Height);
        // Drawing.Start gets its GL functions from the window, and GL calls need a current
        // context, so the window comes first. The screen size is set before the camera is made, so
        // that the picture measures 200 x 100 from the start.
        window.MakeCurrent();
        Drawing.Start(Desktop.GlWindow.Address);
        Platform.SetScreen(Width, Height);
        Camera = NewCamera();
    }

    /// <summary>
    /// Half the height is 50 and the camera looks at (100, 50), so world x runs from 0 to 200 and y
    /// from 0 to 100: a world position is also a pixel. It stands at z = -100, which makes a
    /// smaller z nearer.
    /// </summary>
    public static Camera NewCamera()
    {
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.HalfHeight = Height / 2;
        camera.Transform.Position = new Vector3(Width / 2, Height / 2, -100);
        camera.Background = Color.white;
        return camera;
    }

    /// <summary>
    /// Position and size count in pixels of the picture, with x and y at the middle of the box. The
    /// factor 25 turns size 20 into a scale of 500; a box at x = 100 then covers 90 to 110. The
    /// parent is set before the local values, so these are meant relative to it.
    /// </summary>
    public static SpriteRenderer Box(Color color, float x, float y, float z = 0, float size = 20, Transform parent = null)
    {
        var box = new SceneObject("Box").Add<SpriteRenderer>();
        box.Sprite = new Sprite(Texture.White);
        box.Color = color;
        box.Transform.SetParent(parent, false);
        box.Transform.LocalPosition = new Vector3(x, y, z);
        box.Transform.LocalScale = new Vector3(size * 25, size * 25, 1);
        return box;
    }

    /// <summary>
    /// The step comes first, so that whatever the test has just changed is in the picture. Rows run
    /// from the bottom up: pixel (20, 80) is element 80 * 200 + 20 = 16020.
    /// </summary>
    public Color32[] Take()
    {
        Stage.Step();
        return Drawing.TakePicture().GetPixels();
    }

    /// <summary>
    /// Each call steps the stage and takes a whole new picture. To look at many points of one and
    /// the same picture, call Take once and index the result.
    /// </summary>
    public Color At(int x, int y) => Take()[y * Width + x];

    /// <summary>
    /// The stage goes while the drawing still runs, and the drawing stops before the window is let
    /// go. The window itself stays in its static field for the next test.
    /// </summary>
    public void Dispose()
    {
        Stage.Dispose();
        Drawing.Stop();
        window.LetGo();
    }
}

/// <summary>
/// The other test classes that use the stage carry the same collection name, which keeps xUnit from
/// running them at the same time on shared static state.
/// </summary>
[Collection("stage")]
public class PictureTests
{
    /// <summary>Stands for a canvas: one entry that paints by itself.</summary>
    sealed class Panel : Component, ISorted
    {
        public Color Color;
        public int SortingLayer { get; set; }
        public int Order { get; set; }
        public Camera OnlyCamera { get; set; }
        public Action<Painter> Content;
        /// <summary>
        /// The panel is listed for painting only while it is enabled, so to switch it off or
        /// destroy its object must also take it from the list.
        /// </summary>
        protected override void OnEnabled() => SortedItems.Add(this);
        protected override void OnDisabled() => SortedItems.Remove(this);
        /// <summary>
        /// Content replaces the plain fill altogether; a test that sets it has to paint everything
        /// it wants to see.
        /// </summary>
        public void Paint(Painter painter)
        {
            if (Content != null) Content(painter);
            else Fill(painter, new Rect(0, 0, Picture.Width, Picture.Height), Color);
        }
        public void Fill(Painter painter, Rect at, Color color) =>
            painter.DrawQuad(Texture.White, at, new Vector4(0, 0, 1, 1), Transform.ToWorld, null, color);
    }

    [Fact]
    public void A_destroyed_picture_gives_its_pixels_back_though_somebody_holds_it()
    {
        var video = new Texture(4, 4);
        // The array is made in a function of its own, so that no local variable of the test still
        // holds it when the collector runs. Only the texture can then keep it alive, which the
        // first assertion proves.
        WeakReference Show()
        {
            var pixels = new Color32[16];
            video.Exchange(pixels);
            return new(pixels);
        }
        WeakReference shown = Show();
        GC.Collect();
        Assert.True(shown.IsAlive);
        EngineObject.DestroyNow(video);
        GC.Collect();
        Assert.False(shown.IsAlive);
        // Holds the texture object to the end. Without this the collector could take the texture
        // together with its pixels, and the test would pass even if DestroyNow released nothing.
        GC.KeepAlive(video);
    }

    /// <summary>
    /// Device and stream in one: Open hands back the same object, so the test can see which array
    /// the texture offers for the next picture.
    /// </summary>
    sealed class Lens : ICameraDevice, ICameraStream
    {
        public WeakReference Free;
        public IReadOnlyList<CameraFacts> Cameras => [new("", true, [])];
        public ICameraStream Open(string name, CameraMode mode) => this;
        /// <summary>
        /// Notes the offered array only weakly, so the lens does not keep it alive, and returns
        /// null in place of a picture.
        /// </summary>
        public Color32[] Next(Color32[] free)
        {
            Free = new(free);
            return null;
        }
        public void Dispose() { }
    }

    [Fact]
    public void A_camera_that_was_stopped_keeps_no_room_for_its_next_picture()
    {
        using var stage = new StageFixture();
        var lens = new Lens();
        WebCamTexture.Use(lens);
        var camera = new WebCamTexture(null, 4, 4, 30);
        camera.Play();
        stage.Step();
        // Proves that an array was offered at all: with null, the weak reference would be dead
        // from the start and the last assertion would say nothing.
        Assert.True(lens.Free.IsAlive);
        camera.Stop();
        GC.Collect();
        Assert.False(lens.Free.IsAlive);
        GC.KeepAlive(camera);
    }

    /// <summary>
    /// Each step gives the picture behind a stronger reason to be in front than the one that
    /// decided before. Green wins as the later in the tree, red once green is moved first, green by
    /// z = -1, red by order 1 in spite of that depth, and green by its layer in spite of that
    /// order.
    /// </summary>
    [Fact]
    public void Layer_then_order_then_depth_then_canvas_then_tree_decide_who_is_in_front()
    {
        using var picture = new Picture();
        var panel = new SceneObject("Panel").Add<Panel>();
        panel.Color = Color.blue;
        SpriteRenderer first = Picture.Box(Color.red, 100, 50), second = Picture.Box(Color.green, 100, 50);

        // Notes lie over the panel on which they stand, though the panel comes later in the tree.
        panel.Transform.SetLast();
        Assert.Equal(Color.green, picture.At(100, 50));
        second.Transform.SetFirst();
        Assert.Equal(Color.red, picture.At(100, 50));
        second.Transform.Position = new Vector3(100, 50, -1);
        Assert.Equal(Color.green, picture.At(100, 50));
        first.Order = 1;
        Assert.Equal(Color.red, picture.At(100, 50));
        second.SortingLayer = SortingLayers.Get("MNSprite");
        Assert.Equal(Color.green, picture.At(100, 50));
        // Green returns to layer 0, where its order of -2 puts it behind the panel's 0 although it
        // is still nearer at z = -1. Red is switched off, so blue can only come from the panel.
        second.Order = -2;
        second.SortingLayer = 0;
        first.Object.Active = false;
        Assert.Equal(Color.blue, picture.At(100, 50)); // strip parts of order -2 lie behind the panel
    }

    /// <summary>
    /// The box turns about its own middle, which is the pixel looked at, so a turn cannot move it
    /// away from there. Half turns and a negative scale show its back or reverse its corners, and
    /// it must still be painted; at 90 degrees about y it has no width left.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 0, 1, true)]
    [InlineData(180, 0, 0, 1, true)]
    [InlineData(0, 180, 0, 1, true)]
    [InlineData(0, 0, 45, -1, true)]
    [InlineData(0, 90, 0, 1, false)] // a card seen from its edge
    public void Turned_and_mirrored_pictures_are_seen(float x, float y, float z, float mirror, bool seen)
    {
        using var picture = new Picture();
        SpriteRenderer box = Picture.Box(Color.red, 100, 50);
        box.Transform.LocalEulerAngles = new Vector3(x, y, z);
        Vector3 s = box.Transform.LocalScale;
        box.Transform.LocalScale = new Vector3(s.x * mirror, s.y, 0); // code likes to set a depth of zero
        Assert.Equal(seen ? Color.red : Color.white, picture.At(100, 50));
    }

    [Fact]
    public void Neighbours_in_a_page_never_shine_through_at_an_edge()
    {
        using var picture = new Picture();
        // Green between red ones, drawn at a third and at three times its size, off the pixel grid.
        var textures = new Texture[3];
        for (int i = 0; i < 3; i++)
        {
            textures[i] = new Texture(21, 21);
            textures[i].Fill(i == 1 ? Color.green : Color.red);
            // These boxes lie outside the picture and serve only to bring all three textures into
            // use, red before and after green.
            Picture.Box(Color.white, -200, -200).Sprite = new Sprite(textures[i]);
        }
        var big = Picture.Box(Color.white, 50.3f, 50.4f);
        var small = Picture.Box(Color.white, 150.3f, 50.4f);
        big.Sprite = small.Sprite = new Sprite(textures[1]);
        // A texture of 21 pixels is 0.21 units wide at scale 1, so 300 makes it 63 units and 33
        // makes it 6.93.
        big.Transform.LocalScale = new Vector3(300, 300, 1);
        small.Transform.LocalScale = new Vector3(33, 33, 1);
        // Green softened into the white ground keeps g at 255 and r equal to b, as in (128, 255,
        // 128). Half red and half green would be (128, 128, 0) and fail, so one test finds a red
        // trace at any edge.
        Assert.All(picture.Take(), c => Assert.True(c is { g: 255 } && c.r == c.b, c.ToString()));
    }

    [Fact]
    public void Clips_cut_each_other_and_turned_ones_cut_too()
    {
        using var picture = new Picture();
        var panel = new SceneObject("Panel").Add<Panel>();
        var everything = new Rect(0, 0, Picture.Width, Picture.Height);
        panel.Content = painter =>
        {
            // The two squares share only 40 to 60 in both directions. The fill covers the whole
            // picture, so what is seen of it shows the clips: (50, 50) lies in both, (39, 50) only
            // in the first, (61, 50) only in the second.
            painter.PushClip(new Rect(10, 10, 50, 50), panel.Transform.ToWorld);
            painter.PushClip(new Rect(40, 40, 50, 50), panel.Transform.ToWorld);
            panel.Fill(painter, everything, Color.red);
            painter.PopClip();
            painter.PopClip();
            // A square on its corner round (150, 50).
            var turned = System.Numerics.Matrix4x4.CreateRotationZ(MathF.PI / 4) * System.Numerics.Matrix4x4.CreateTranslation(150, 50, 0);
            // Turned first and then moved, the square reaches 20 * 1.414 = 28.3 from (150, 50)
            // along the axes. So (175, 50) is inside, though an unturned square would end at 170,
            // and (170, 70) is outside. The next clip takes away the left half, and with it (148,
            // 50).
            painter.PushClip(new Rect(-20, -20, 40, 40), turned);
            painter.PushClip(new Rect(150, 0, 50, 100), panel.Transform.ToWorld);
            panel.Fill(painter, everything, Color.green);
            painter.PopClip();
            painter.PopClip();
            // A mask as large as the picture covers nothing itself.
            MeshBuilder whole = new();
            whole.AddQuad(everything, new Vector4(0, 0, 1, 1), Color.white);
            painter.PushMask(whole, panel.Transform.ToWorld);
            panel.Fill(painter, new Rect(0, 0, 5, 5), Color.blue);
            painter.PopMask();
        };
        // One picture for all nine points, so they are judged from the same frame.
        Color32[] p = picture.Take();
        var seen = new[]
        {
            (50, 50), (39, 50), (61, 50), (50, 39), (152, 50), (148, 50), (170, 70), (175, 50), (2, 2)
        }.Select(at => p[at.Item2 * Picture.Width + at.Item1]);
        Color32 red = Color.red, green = Color.green, blue = Color.blue, none = Color.white;
        Assert.Equal([red, none, none, none, green, none, none, green, blue], seen);
    }

    [Fact]
    public void A_camera_draws_only_its_own_canvases_into_a_picture_that_stands_upright()
    {
        using var picture = new Picture();
        Camera other = Picture.NewCamera();
        other.Target = new RenderTarget(Picture.Width, Picture.Height);
        other.Background = Color.clear;
        // Switched off, this camera draws only when RenderNow is called, and it takes no part in
        // the main picture.
        other.Enabled = false;
        var foreign = new SceneObject("Panel").Add<Panel>();
        foreign.Color = Color.blue;
        foreign.OnlyCamera = picture.Camera;
        Picture.Box(new Color(1, 0, 0, 0.5f), 20, 80);
        other.RenderNow();

        Texture copy = Texture.Decode(other.Target.ToPng());
        Color32[] p = copy.GetPixels();
        // The box is half transparent on a clear ground: its alpha of 0.5 becomes 128 while the
        // red stays at 255, not darkened by the alpha. It is found in row 80; an upside-down
        // picture would have it in row 20, which must be empty.
        Assert.Equal(new Color32(255, 0, 0, 128), p[80 * Picture.Width + 20]);
        Assert.Equal(0, p[20 * Picture.Width + 20].a);
        Assert.NotNull(other.Target);
        // The panel is missing from the other camera's picture because it belongs to this one, and
        // here it has to appear.
        Assert.Equal(Color.blue, picture.At(100, 20));
    }

    [Fact]
    public void A_window_of_another_shape_shows_the_picture_whole_and_texts_are_drawn_for_it()
    {
        using var picture = new Picture();
        Picture.Box(Color.red, 100, 50);
        int generation = TextLayout.Generation;
        Drawing.Fit(500, 500);
        // The picture is twice as wide as high. In a window of 500 x 500 it is enlarged 2.5 times
        // to 500 x 250, which leaves (500 - 250) / 2 = 125 free below and above.
        Assert.Equal(new Rect(0, 125, 500, 250), Drawing.Area);
        // A new generation tells that texts laid out for the former size have to be made again.
        Assert.NotEqual(generation, TextLayout.Generation);
        // Pictures are still read in their own 200 x 100 pixels, whatever the window measures.
        Assert.Equal(Color.red, picture.At(100, 50));
        Drawing.Show();
    }

    [Fact]
    public void A_window_smaller_than_the_device_shows_all_lines_of_a_staff()
    {
        using var picture = new Picture();
        Drawing.Fit(170, 85);
        StgUtils.ScreenResolution.setOrientation(portrait: false);
        // Pixels of the picture for one unit of the screen width that StripStaff works with. The
        // orientation is set before, since the width is read here.
        float unit = (float)Picture.Width / StgUtils.ScreenResolution.width;
        SceneObject staff = new("Staff");
        for (int line = 0; line < 5; line++)
        {
            (float place, float height) = StripStaff.LineAt(staff, 10 * line / unit, 1);
            Picture.Box(Color.black, 100, 80 - place * unit).Transform.LocalScale = new Vector3(500, 25 * height * unit, 1);
        }
        Color32[] shown = picture.Take();
        // Graphics cards draw the lines softly, half dark.
        bool IsDark(int row) => shown[row * Picture.Width + Picture.Width / 2].r < 150;
        // Counts the rows where darkness begins, so a line two rows thick counts once, and two
        // lines that run together count as one and fail. The range starts at 1 because each row is
        // compared with the one below.
        Assert.Equal(5, Enumerable.Range(1, Picture.Height - 1).Count(row => IsDark(row) && !IsDark(row - 1)));
    }

    [Fact]
    public void Painting_only_the_changes_gives_the_same_picture_and_nothing_for_a_still_one()
    {
        using var picture = new Picture();
        var paint = new Texture(4, 4);
        // The colours are translucent, so a place painted again without being cleared first would
        // differ from a full painting.
        SpriteRenderer[] boxes = [.. Enumerable.Range(0, 9).Select(i => Picture.Box(new Color(i / 9f, 0.5f, 0.2f, 0.6f), 20 * i, 11 * i))];
        boxes[0].Sprite = new Sprite(paint);
        SpriteRenderer sheet = Picture.Box(Color.green, 100, 50, size: 0);
        Drawing.PaintsChangesOnly = true;
        // The changes add up, each starting from the scene that the last one left. The sheet
        // begins with size 0 and grows to 5000 / 25 = 200 by 2500 / 25 = 100, the whole picture;
        // box 3 then changes beneath it, and the sheet becomes translucent and goes away.
        Action[] changes =
        [
            () => boxes[3].Transform.LocalPosition += new Vector3(0.6f, 31, 0),
            () => boxes[5].Object.Active = false,
            () => boxes[7].Color = Color.blue,
            () => boxes[2].Transform.LocalPosition += new Vector3(0, 0, -5),
            () => paint.Fill(Color.green),
            () => Array.ForEach(boxes, box => box.Transform.LocalScale *= 0.4f),
            () => sheet.Transform.LocalScale = new Vector3(5000, 2500, 1), // covers all
            () => boxes[3].Color = Color.red,
            () => sheet.Color = new Color(0, 1, 0, 0.5f),
            () => sheet.Object.Active = false,
            () => picture.Camera.Background = Color.black,
            () => picture.Camera.Transform.Position += new Vector3(7, 0, 0),
        ];
        foreach (Action change in changes)
        {
            // Taken, shown and taken again with nothing changed in between: only then must
            // HasNewPicture be false. Without Show the first picture would still count as new.
            picture.Take();
            Drawing.Show();
            picture.Take();
            Assert.False(Drawing.HasNewPicture);
            change();
            Color32[] patched = picture.Take();
            Drawing.PaintsChangesOnly = false;
            // The same scene painted in full is the measure for the patched picture, so the switch
            // goes off for one picture and on again for the next round.
            Assert.Equal(picture.Take(), patched);
            Drawing.PaintsChangesOnly = true;
        }
    }

    [Fact]
    public void A_dense_picture_keeps_its_size_and_gives_plain_pixels()
    {
        var stored = new Texture(4, 2);
        Color32 red = new(255, 0, 0), clear = default;
        stored.SetPixels([red, red, clear, red, red, red, clear, clear]);
        Texture dense = Texture.Decode(stored.ToPng(), "dense", density: 2);
        Assert.Equal((2, 1), (dense.Width, dense.Height));
        // Each block of 2 x 2 stored pixels becomes one. The left block is all red. The right one
        // has a single red pixel among four, so alpha is 255 / 4, rounded to 64, and the colour
        // stays full red because clear pixels give it no share.
        Assert.Equal([red, new Color32(255, 0, 0, 64)], dense.GetPixels());
    }

    /// <param name="held">As the camera notes it.</param>
    /// <param name="x1">With y1 the corner, from the lower left one, to which the upper left corner of the file belongs; x2 and y2 that of the upper right.</param>
    [Theory]
    [InlineData(1, 0, 1, 1, 1)]
    [InlineData(2, 1, 1, 0, 1)]
    [InlineData(3, 1, 0, 0, 0)]
    [InlineData(4, 0, 0, 1, 0)]
    [InlineData(5, 0, 1, 0, 0)]
    [InlineData(6, 1, 1, 1, 0)]
    [InlineData(7, 1, 0, 1, 1)]
    [InlineData(8, 0, 0, 0, 1)]
    public void A_photo_stands_upright_however_the_telephone_was_held(byte held, int x1, int y1, int x2, int y2)
    {
        const int Width = 64, Height = 32;
        var stored = new Texture(Width, Height);
        // Rows start at the bottom: the lower half is white, the upper left quarter red and the
        // upper right one blue. Two marked corners are enough to tell all eight turns and
        // mirrorings apart.
        stored.SetPixels([.. Enumerable.Range(0, Width * Height).Select(i =>
            i < Width * Height / 2 ? new Color32(255, 255, 255) : i % Width < Width / 2 ? new Color32(255, 0, 0) : new Color32(0, 0, 255))]);
        using var image = SkiaSharp.SKImage.FromEncodedData(stored.ToPng());
        byte[] jpeg = image.Encode(SkiaSharp.SKEncodedImageFormat.Jpeg, 100).ToArray();
        // The 34 is the length of this segment without its first two bytes: 2 for the length
        // itself, 10 for the text and 22 for the rest. It has to change with the number of bytes.
        byte[] note = [0xFF, 0xE1, 0, 34, .. "Exif\0\0II*\0"u8, 8, 0, 0, 0, 1, 0, 0x12, 1, 3, 0, 1, 0, 0, 0, held, 0, 0, 0, 0, 0, 0, 0];

        // The note goes in straight after the two bytes that begin a JPEG. The pixels are the same
        // in all eight cases, so only the note can turn the photo.
        Texture photo = Texture.Decode([.. jpeg[..2], .. note, .. jpeg[2..]]);

        Assert.Equal(held > 4 ? (Height, Width) : (Width, Height), (photo.Width, photo.Height));
        // Looks 4 pixels inside the corner, away from the border: in a width of 64, x = 0 gives
        // column 4 and x = 1 gives column 60. JPEG does not keep colours exactly, hence the wide
        // limits in the next assertion.
        Color32 At(int x, int y) => photo.GetPixels()[(4 + y * (photo.Height - 8)) * photo.Width + 4 + x * (photo.Width - 8)];
        Assert.True(At(x1, y1) is { r: > 200, b: < 50 } && At(x2, y2) is { r: < 50, b: > 200 });
    }

    [Fact]
    public void Large_pictures_that_nobody_sees_leave_the_card_and_come_back_the_same()
    {
        using var picture = new Picture();
        var card = Silk.NET.OpenGL.GL.GetApi(Desktop.GlWindow.Address);
        // Asks GL about the names 1 to 1000, so it counts whatever textures the context holds, not
        // just those of this test. That is why only differences from an earlier count are used.
        int OnCard() => Enumerable.Range(1, 1000).Count(i => card.IsTexture((uint)i));
        SpriteRenderer box = Picture.Box(Color.white, 100, 50);
        var painted = new Texture(2048, 2048);
        painted.Fill(Color.red);
        byte[] file = painted.ToPng();
        // Painted over after the file was made: the first sprite is blue and the eight decoded
        // ones are red. Its blue exists in no file, so it can only come back from pixels kept
        // outside the card.
        painted.Fill(Color.blue);
        Sprite[] large = [.. Enumerable.Range(0, 9).Select(i => new Sprite(i == 0 ? painted : Texture.Decode(file)))];

        int most = 0, before = OnCard();
        // After all nine, the first two are shown once more, when they have long been out of
        // sight: one painted, one decoded.
        foreach (Sprite one in (Sprite[])[.. large, large[0], large[1]])
        {
            box.Sprite = one;
            Assert.Equal(one == large[0] ? Color.blue : Color.red, picture.At(100, 50));
            most = Math.Max(most, OnCard() - before);
            Drawing.OnDemand = true;
            picture.Stage.Steps(600);
            Drawing.OnDemand = false;
        }
        // Nine were shown in all, so at most 8 at once means that some have left. At least 1
        // proves that the count sees them arrive.
        Assert.InRange(most, 1, 8);
    }

    [Fact]
    public void Small_pictures_of_earlier_screens_give_the_card_back_and_texts_among_them_stay()
    {
        using var picture = new Picture();
        var card = Silk.NET.OpenGL.GL.GetApi(Desktop.GlWindow.Address);
        int OnCard() => Enumerable.Range(1, 1000).Count(i => card.IsTexture((uint)i));
        var text = new SceneObject("Text").Add<TextMesh>();
        text.Transform.Position = new Vector3(10, 90, -1);
        text.Color = Color.black;
        SpriteRenderer box = Picture.Box(Color.white, 100, 50);
        Sprite[] small = [.. Enumerable.Range(0, 40).Select(_ => new Sprite(new Texture(600, 600)))];
        picture.Take();
        int before = OnCard();
        for (int i = 0; i < small.Length; i++)
        {
            // A new letter in each round brings new glyphs in between the pictures, so the text
            // has to outlast the release of what lies around it.
            text.Value += (char)('A' + i);
            small[i].Texture.Fill(Color.green);
            box.Sprite = small[i];
            picture.Take();
        }
        Color32[] seen = picture.Take();
        // Forty pictures add only 4 to 6 textures, so many of them share one.
        Assert.InRange(OnCard() - before, 4, 6);

        Drawing.OnDemand = true;
        picture.Stage.Steps(600);
        Drawing.OnDemand = false;
        Drawing.GiveBackMemory();
        // The last picture and all forty letters must look as before, although nearly everything
        // added since the first count has left the card.
        Assert.Equal(seen, picture.Take());
        Assert.InRange(OnCard() - before, 0, 1);
    }

    [Fact]
    public void Screen_and_world_points_lead_back_to_each_other()
    {
        using var picture = new Picture();
        // Checked without and with perspective. The camera is turned about all three axes, so a
        // mix-up of axes or signs cannot cancel out. The 12 is a depth that must survive the way
        // back, and row 77 of 100 gives 0.77 in the viewport.
        foreach (bool flat in new[] { true, false })
        {
            picture.Camera.Orthographic = flat;
            picture.Camera.Transform.LocalEulerAngles = new Vector3(10, 20, 30);
            Vector3 world = picture.Camera.ScreenToWorld(new Vector3(31, 77, 12));
            Assert.True(Vector3.Distance(new Vector3(31, 77, 12), picture.Camera.WorldToScreen(world)) < 0.01f);
            Assert.Equal(0.77f, picture.Camera.WorldToViewport(world).y, 0.001f);
        }
    }

    [Fact]
    public void One_faulty_painter_leaves_the_rest_of_the_picture()
    {
        using var picture = new Picture();
        picture.Stage.ExpectsErrors = true;
        new SceneObject("Panel").Add<Panel>().Content = p =>
        {
            // An empty clip is left open when the exception comes. If it stayed in force, the red
            // box painted afterwards would be cut away entirely.
            p.PushClip(default, System.Numerics.Matrix4x4.Identity);
            throw new InvalidOperationException("on purpose");
        };
        Picture.Box(Color.red, 100, 50);
        Assert.Equal(Color.red, picture.At(100, 50));
        picture.Stage.Steps(5);
        // The painter fails in every one of these steps, yet the error may be told only once.
        Assert.Single(picture.Stage.Errors);
    }
}
