/*
 * Builds a small scene in code, its pictures drawn from discs whose pixels are computed. Open
 * makes the camera, the pointer dispatcher and a canvas, and adds a Playground to that canvas;
 * OnCreated then hangs the hills, shadows, balls and title below it. From there each Ball moves
 * itself frame by frame, and a tap only changes how high it hops.
 */
using StageEngine;

namespace Desktop;

/// <summary>A meadow with hopping balls to tap: shows that picture, clock and pointer work before any content is built.</summary>
sealed class Playground : Component
{
    /// <summary>
    /// One ball for each. At steps of 220 the five stand from 227 to 1107, the middle one at 667,
    /// half of 1334; another colour would upset that.
    /// </summary>
    static readonly Color[] colors =
        [Color.Parse("#FF9F43"), Color.Parse("#3DC98A"), Color.Parse("#FFC93C"), Color.Parse("#4DA3FF"), Color.Parse("#FF6B6B")];
    /// <summary>
    /// Picture uses the disc that is set at the moment of its call, so OnCreated sets it first and
    /// changes it between hills and balls.
    /// </summary>
    Sprite disc;

    public static void Open()
    {
        Camera camera = new SceneObject("Main Camera") { Tag = "MainCamera" }.Add<Camera>();
        camera.Background = Color.Parse("#BFE6FF");
        new SceneObject("Events", typeof(PointerDispatcher));
        Canvas canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(PointerCaster)).Get<Canvas>();
        canvas.Mode = CanvasMode.Camera;
        canvas.Object.Add<Playground>();
    }

    protected override void OnCreated()
    {
        disc = Disc(1024);
        Picture("Hill", 260, -480, 1500, "#A9D96F");
        Picture("Meadow", 900, -620, 1900, "#BFE58A");
        disc = Disc(256);
        for (int i = 0; i < colors.Length; i++)
        {
            // Flattened to a quarter, 110 wide and 27.5 high. It is no child of the ball and so
            // stays on the ground.
            Picture("Shadow", 227 + i * 220, 190, 110, "#33415C", 0.12f).Transform.LocalScale = new Vector3(1, 0.25f, 1);
            Image ball = Picture($"Ball {i}", 227 + i * 220, 250, 120, "#FFFFFF");
            ball.Color = colors[i];
            // Fifths of the one-second beat, so the five hop in turn.
            ball.Object.Add<Ball>().Delay = i * 0.2f;
            ball.Object.Add<Button>();
        }
        Text title = new SceneObject("Title", typeof(UiRect), typeof(Text)).Get<Text>();
        title.Transform.SetParent(Transform, false);
        title.Rect.AnchoredPosition = new Vector2(0, 230);
        title.Rect.SizeDelta = new Vector2(1000, 100);
        title.Font = Font.Get("ZCOOL KuaiLe");
        title.Size = 64;
        title.Align = TextAlign.MiddleCenter;
        title.Color = Color.Parse("#33415C");
        title.Value = "音乐教室";
    }

    Image Picture(string name, float x, float y, float size, string color, float alpha = 1)
    {
        Image image = new SceneObject(name, typeof(UiRect), typeof(Image)).Get<Image>();
        image.Transform.SetParent(Transform, false);
        // With both anchors in one corner, x and y count from there.
        image.Rect.AnchorMin = image.Rect.AnchorMax = Vector2.zero;
        image.Rect.AnchoredPosition = new Vector2(x, y);
        image.Rect.SizeDelta = new Vector2(size, size);
        image.Sprite = disc;
        image.Color = Color.Parse(color).WithAlpha(alpha);
        return image;
    }

    /// <summary>
    /// White, so that an Image's Color alone decides the tint.
    /// </summary>
    static Sprite Disc(int size)
    {
        Color32[] pixels = new Color32[size * size];
        for (int i = 0; i < pixels.Length; i++)
        {
            // Measured from the pixel's middle to the disc's: for size 256 the first pixel gives
            // -127.5 both ways.
            float dx = i % size + 0.5f - size / 2f, dy = i / size + 0.5f - size / 2f;
            // Gives a soft rim one pixel wide. For size 256, distance 126.5 gives alpha 0.5;
            // further in it passes 1 and outside it falls below 0, so this counts on being limited
            // to 0..1 on the way to Color32.
            pixels[i] = Color.white.WithAlpha(size / 2f - 1 - MathF.Sqrt(dx * dx + dy * dy));
        }
        Texture texture = new(size, size);
        texture.SetPixels(pixels);
        return new Sprite(texture, new Rect(0, 0, size, size), new Vector2(0.5f, 0.5f));
    }

    sealed class Ball : Component
    {
        public float Delay;
        float high = 90;
        /// <summary>
        /// OnCreated adds the Button after the Ball, so it is looked up only now.
        /// </summary>
        protected override void OnFirstFrame() => Object.Get<Button>().Clicked.Add(() => high = 260);
        protected override void OnFrame()
        {
            // A parabola over each second: 0 at both ends, 1 at beat 0.5.
            float beat = (float)((Time.Now + Delay) % 1), hop = 4 * beat * (1 - beat);
            // Sinks by 60 a second, so a tap's 260 takes about 2.8 seconds to return to 90.
            high = MathF.Max(90, high - 60 * Time.Delta);
            Rect.AnchoredPosition = new Vector2(Rect.AnchoredPosition.x, 250 + hop * high);
            // Only near the ground: at hop 0 it is 0.18, a ball 1.18 wide and 0.82 high; from hop
            // 0.12 on it is 0.
            float squash = MathF.Max(0, 0.12f - hop) * 1.5f;
            Transform.LocalScale = new Vector3(1 + squash, 1 - squash, 1);
        }
    }
}
