/*
 * Measures drawing in a hidden window, by 10,000 moving sprites and by a screen of text that
 * doesn't change. Measure sets up the clock, the loop, the window, Drawing and a camera, and both
 * parts work with them until Drawing.Stop. MeasureSprites calls Drawing.RenderFrame itself, then
 * lets a Swarm draw the same picture without scene objects and a second process draw as many
 * sprites, so that the times can be compared. MeasureText goes through the frame loop instead.
 */
using System.Diagnostics;
using System.Globalization;
using Desktop;
using StageEngine;

namespace Bench;

sealed class DrawingFigures : IFigures
{
    /// <summary>
    /// Frames are numbered from -200 to 399; those below 0 are run but not counted.
    /// </summary>
    const int Sprites = 10_000, WarmUp = 200, Frames = 400;
    const string SpriteRow = "10,000 moving tinted sprites: processor time outside the driver",
        TextRow = "unchanged screen of 2,000 glyphs";

    sealed class Clock : IClock { public double Now { get; set; } }

    public void Measure(Table table)
    {
        // Asked before anything is set up, so that no window is made when neither row is wanted.
        if (!table.Wants(SpriteRow) && !table.Wants(TextRow)) return;
        Clock clock = new();
        FrameLoop loop = new(clock);
        using GlWindow window = GlWindow.Hidden(64, 64);
        // Graphics functions can be looked up only once there is a context, so the window has to
        // come first.
        Drawing.Start(GlWindow.Address);
        Camera camera = new SceneObject("Camera").Add<Camera>();
        // Half of 750: with its centre at y = 375 the camera sees heights from 0 to 750, the range
        // in which the sprites move.
        camera.HalfHeight = 375;
        camera.Transform.Position = new(667, 375, -500);
        if (table.Wants(SpriteRow)) MeasureSprites(table, window);
        if (table.Wants(TextRow)) MeasureText(table, () =>
        {
            clock.Now += 1 / 60.0;
            loop.RunFrame();
        });
        Drawing.Stop();
    }

    static void MeasureSprites(Table table, GlWindow window)
    {
        Texture atlas = new(512, 512);
        atlas.Fill(Color.white);
        // Cuts the texture into 8 x 8 tiles of 64 pixels; picture 10 begins at x = 128, y = 64.
        // They share one texture, so a change of picture needs no change of texture.
        Sprite[] pictures = [.. Enumerable.Range(0, 64)
            .Select(i => new Sprite(atlas, new Rect(i % 8 * 64, i / 8 * 64, 64, 64), new Vector2(0.5f, 0.5f)))];
        SceneObject root = new("sprites");
        Transform[] all = new Transform[Sprites];
        for (int i = 0; i < Sprites; i++)
        {
            SpriteRenderer sprite = new SceneObject("sprite").Add<SpriteRenderer>();
            sprite.Sprite = pictures[i % 64];
            // The casts keep the lowest eight bits: sprite 300 gets 44, 100 and 42.
            sprite.Color = new Color32((byte)i, (byte)(i / 3), (byte)(i / 7), 200);
            all[i] = sprite.Transform;
            all[i].SetParent(root.Transform, false);
            all[i].LocalScale = new(12, 12, 1);
        }

        // Made before the counting begins, so that these arrays don't show up among the allocated
        // bytes.
        double[] whole = new double[Frames], ours = new double[Frames];
        long bytes = 0;
        for (int frame = -WarmUp; frame < Frames; frame++)
        {
            if (frame == 0) bytes = GC.GetAllocatedBytesForCurrentThread();
            double start = ProcessorTime.Now;
            // Adding WarmUp lets the movement begin at 0, which keeps the remainders from being
            // negative. Sprite 1 stands at (13, 7) in the first frame and at (14, 9) in the
            // second.
            for (int i = 0; i < Sprites; i++)
                all[i].LocalPosition = new((i * 13 + frame + WarmUp) % 1334, (i * 7 + (frame + WarmUp) * 2) % 750);
            Drawing.RenderFrame();
            // Read before Present, so that showing the picture isn't counted. The whole time
            // includes moving the sprites; the other is only what Drawing reports for building the
            // frame.
            if (frame >= 0) (whole[frame], ours[frame]) = (ProcessorTime.Now - start, Drawing.LastFrame.BuildMilliseconds);
            window.Present();
        }
        bytes = GC.GetAllocatedBytesForCurrentThread() - bytes;
        table.Add(SpriteRow, At(0.5, ours), "ms", "below 2");
        table.Add("  draw calls", Drawing.LastFrame.DrawCalls, "", "at most 5");
        // A whole-number division: fewer than 400 bytes over all the frames give 0.
        table.Add("  allocated each frame", bytes / Frames, "bytes", "0");
        table.Add("  whole frame, with the driver (fastest tenth)", At(0.1, whole), "ms");
        // The scene's sprites must be gone before MeasureBatch, or its frames would draw them as
        // well.
        EngineObject.DestroyNow(root);
        table.Add("  through the batch alone, with the driver (fastest tenth)", MeasureBatch(pictures, window), "ms");
        table.Add("  the same by MonoGame.Framework.DesktopGL (fastest tenth)", Peer(), "ms", "not below ours");
    }

    /// <summary>Without a scene: what the other sprite batch does too.</summary>
    static double MeasureBatch(Sprite[] pictures, GlWindow window)
    {
        Swarm swarm = new() { Pictures = pictures };
        // Registered by hand, as no scene object stands behind it, and removed after the loop so
        // that the text row doesn't draw it too.
        SortedItems.Add(swarm);
        double[] times = new double[Frames];
        for (int frame = -WarmUp; frame < Frames; frame++)
        {
            double start = ProcessorTime.Now;
            swarm.Frame = frame + WarmUp;
            Drawing.RenderFrame();
            if (frame >= 0) times[frame] = ProcessorTime.Now - start;
            window.Present();
        }
        SortedItems.Remove(swarm);
        return At(0.1, times);
    }

    /// <summary>
    /// Paints the places, tints and pictures of the scene's sprites from the frame number alone,
    /// which MeasureBatch sets before each RenderFrame.
    /// </summary>
    sealed class Swarm : ISorted
    {
        public Sprite[] Pictures;
        public int Frame;
        public int SortingLayer => 0;
        public int Order => 0;
        public Camera OnlyCamera => null;

        public void Paint(Painter painter)
        {
            // One matrix serves all the sprites: the scale stays, and only the shift in M41 and
            // M42 is written anew for each.
            System.Numerics.Matrix4x4 place = System.Numerics.Matrix4x4.CreateScale(12, 12, 1);
            for (int i = 0; i < Sprites; i++)
            {
                Sprite picture = Pictures[i % 64];
                (place.M41, place.M42) = ((i * 13 + Frame) % 1334, (i * 7 + Frame * 2) % 750);
                painter.DrawQuad(picture.Texture, picture.LocalRect, picture.Uv, place, null,
                    new Color32((byte)i, (byte)(i / 3), (byte)(i / 7), 200));
            }
        }
    }

    /// <summary>
    /// 0.5 is the median. Two programs are compared by their undisturbed frames: the
    /// rest tells more about what else the machine does.
    /// </summary>
    static double At(double part, double[] times)
    {
        // Sorts the caller's array in place, so the order of the frames is lost. Of 400 times, 0.5
        // takes index 200 and 0.1 takes index 40; the part must stay below 1.
        Array.Sort(times);
        return times[(int)(times.Length * part)];
    }

    /// <summary>In a process of its own; not a number where it can't run.</summary>
    static double Peer()
    {
        string program = Path.GetFullPath(
            Path.Combine(AppContext.BaseDirectory, "../../../SpriteBatch/bin/Release/net10.0/SpriteBatch.dll"));
        // The other program is told how many sprites and frames to draw, warm-up included, and is
        // expected to print one time a line for each frame.
        ProcessStartInfo start = new("dotnet", [program, $"{Sprites}", $"{WarmUp + Frames}"]) { RedirectStandardOutput = true };
        if (OperatingSystem.IsLinux()) start.Environment["SDL_VIDEODRIVER"] = "offscreen";
        using Process peer = Process.Start(start);
        // Read to the end before waiting: a process whose output pipe is full stands still and
        // would never exit.
        string[] lines = peer.StandardOutput.ReadToEnd().Split('\n', StringSplitOptions.RemoveEmptyEntries);
        peer.WaitForExit();
        // A failed run or one with too few lines gives no figure. Otherwise the first 200 lines
        // are skipped as warm-up, like our own.
        if (peer.ExitCode != 0 || lines.Length < WarmUp + Frames) return double.NaN;
        return At(0.1, [.. lines.Skip(WarmUp).Select(line => double.Parse(line, CultureInfo.InvariantCulture))]);
    }

    /// <summary>
    /// The frame to run is handed in, because the clock and the loop belong to Measure.
    /// </summary>
    static void MeasureText(Table table, Action runFrame)
    {
        Canvas canvas = new SceneObject("Canvas", typeof(Canvas)).Get<Canvas>();
        canvas.Mode = CanvasMode.Camera;
        const string verse = "小星星亮晶晶满天都是小星星挂在天空放光明好像千万小眼睛一闪一闪亮晶晶满天都是小";
        for (int i = 0; i < 50; i++)
        {
            Text line = new SceneObject("Line", typeof(UiRect), typeof(Text)).Get<Text>();
            line.Transform.SetParent(canvas.Transform, false);
            line.Rect.AnchoredPosition = new(0, i * 14 - 350);
            line.Rect.SizeDelta = new(1300, 30);
            (line.Value, line.Size, line.Color) = (verse, 20, Color.black);
        }
        // The first frame lays the texts out. The count is taken after it, so that the row below
        // shows only what is built again although nothing has changed.
        runFrame();
        int built = TextLayout.BuildCount;
        table.Time(TextRow, runFrame);
        table.Add("  texts built for it", TextLayout.BuildCount - built, "", "0");
        table.Add("  draw calls", Drawing.LastFrame.DrawCalls, "");
        EngineObject.DestroyNow(canvas.Object);
    }
}
