/*
 * Times the user interface in four cases: a parent of many images that moves, a pointer test,
 * running tweens, and a long list that scrolls. They share one canvas, loop and clock and run in
 * this order, each clearing away what would weigh on the next. Frame moves the clock on by 1/60
 * second and runs the loop once.
 */
using Desktop;
using StageEngine;

namespace Bench;

sealed class UiFigures : IFigures
{
    sealed class Clock : IClock { public double Now { get; set; } }

    public void Measure(Table table)
    {
        Clock clock = new();
        FrameLoop loop = new(clock);
        using GlWindow window = GlWindow.Hidden(Platform.ScreenWidth, Platform.ScreenHeight);
        Drawing.Start(GlWindow.Address);
        void Frame()
        {
            clock.Now += 1 / 60.0;
            loop.RunFrame();
        }

        Camera camera = new SceneObject("Camera").Add<Camera>();
        Canvas canvas = new SceneObject("Canvas", typeof(Canvas), typeof(PointerCaster)).Get<Canvas>();
        canvas.Mode = CanvasMode.Camera;
        new SceneObject("Events", typeof(PointerDispatcher));

        UiRect strip = Add<CanvasGroup>(canvas.Rect, 0, 0, 1300, 700).Rect;
        // Fills the strip with 50 columns and 20 rows: image 123 stands in column 23 of row 2, at
        // (598, 70).
        for (int i = 0; i < 1000; i++) Add<Image>(strip, i % 50 * 26, i / 50 * 35, 20, 30);
        // The first frame builds the meshes, so it has to pass before the count is taken.
        Frame();
        int built = Graphic.BuildCount;
        table.Time("frame that moves the parent of 1,000 images", () =>
        {
            strip.AnchoredPosition = new(clock.Now % 1 > 0.5 ? 1 : 0, 0);
            Frame();
        });
        // Counts over the warm-up and all runs together, not for one frame.
        table.Add("  meshes built for it", Graphic.BuildCount - built, "", "0");

        List<PointerHit> hits = [];
        table.Time("pointer test among 1,000 images", () =>
        {
            hits.Clear();
            PointerDispatcher.Current.CastAll(new(600, 300), hits);
        }, "none allocated");
        strip.Object.Active = false;

        for (int i = 0; i < 200; i++)
        {
            Image image = strip.Child(i).Object.Get<Image>();
            // Endless loops keep all 200 tweens alive; single ones of a second would be over after
            // 60 of the 600 frames.
            Tween.MoveAnchored(image.Rect, new(0, 0), 1).Loops(-1, LoopKind.ThereAndBack);
        }
        table.Time("frame with 200 running tweens", Frame, "none allocated");
        // Endless tweens would otherwise go on during the list's frames.
        Tween.KillAll();

        UiRect frame = Add<RectMask>(canvas.Rect, 0, 0, 400, 700).Rect;
        ScrollView list = frame.Object.Add<ScrollView>();
        list.Content = Add<LineLayout>(frame, 0, 0, 400, 10_000 * 80).Rect;
        list.Content.Object.Get<LineLayout>().Axis = LayoutAxis.Vertical;
        for (int i = 0; i < 10_000; i++)
        {
            UiRect row = Add<Image>(list.Content, 0, 0, 400, 80).Rect;
            Add<Text>(row, 100, 0, 300, 80).Value = "Row " + i;
        }
        Frame();
        float at = 0;
        table.Time("frame that scrolls a list of 10,000 rows", () =>
        {
            // The content is 800,000 high and the window 700, so a step of 0.0001 moves it by
            // about 80, one row a frame. The remainder takes it back to the start after the end.
            list.NormalizedPosition = new(0, 1 - (at += 0.0001f) % 1);
            Frame();
        }, "below 8");
        Drawing.Stop();
    }

    static T Add<T>(UiRect parent, float x, float y, float width, float height) where T : Component
    {
        SceneObject part = new(typeof(T).Name, typeof(UiRect), typeof(T));
        part.Transform.SetParent(parent, false);
        // With both anchors and the pivot in one point, SizeDelta is the size itself and the
        // position is measured from that corner of the parent.
        part.Rect.AnchorMin = part.Rect.AnchorMax = part.Rect.Pivot = Vector2.zero;
        part.Rect.SizeDelta = new(width, height);
        part.Rect.AnchoredPosition = new(x, y);
        return part.Get<T>();
    }
}
