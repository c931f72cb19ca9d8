/*
 * Builds a scene in code: camera, pointer dispatcher, canvas and four panels with a long list,
 * controls, texts and pictures. Build first makes the two round sprites and the message label,
 * since the panels are drawn with the sprites and their widgets report through Tell. The helpers
 * at the end create and place the parts, and Drag carries cards from the grid to the basket.
 */
using System.Globalization;
using StageEngine;

namespace AppScripts;

/// <summary>One of each widget, to be tried by hand.</summary>
static class WidgetScene
{
    const int Rows = 10_000;
    static readonly Color Ink = Color.Parse("#33415C"), Orange = Color.Parse("#FF9F43"), Green = Color.Parse("#3DC98A"),
        Blue = Color.Parse("#4DA3FF"), Yellow = Color.Parse("#FFC93C"), Pale = Color.Parse("#E3EDF7"), Sky = Color.Parse("#DDF2FF");

    /// <summary>
    /// Set by Build and read by the drawing helpers, so Build has to fill them before any helper
    /// runs.
    /// </summary>
    static Sprite round, disc;
    static Text told;

    public static void Build()
    {
        round = RoundSprite(24);
        disc = RoundSprite(48);
        // The layout is drawn for a field of 1334 by 750; 3.75 is half that height divided by 100.
        Canvas canvas = MakeCanvas(halfHeight: 3.75f);
        UiRect root = canvas.Rect;
        // Added first, so it lies behind all that follows.
        Image sky = Part<Image>("Sky", root, 0, 0, 1334, 750);
        sky.Color = Sky;
        sky.CatchesPointer = false;

        told = Label(root, 430, 700, 864, 36, "点一点，拖一拖", 24);
        BuildList(Panel(root, 40, 40, 350, 670));
        BuildControls(Panel(root, 420, 360, 430, 330));
        BuildTexts(Panel(root, 420, 40, 430, 300));
        BuildPictures(Panel(root, 880, 40, 414, 650));
    }

    internal static Canvas MakeCanvas(float halfHeight)
    {
        Camera camera = new SceneObject("Main Camera") { Tag = "MainCamera" }.Add<Camera>();
        camera.HalfHeight = halfHeight;
        new SceneObject("Events", typeof(PointerDispatcher));
        Canvas canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(CanvasScaling),
            typeof(PointerCaster)).Get<Canvas>();
        canvas.Get<CanvasScaling>().Mode = ScaleMode.Expand;
        canvas.Mode = CanvasMode.Camera;
        canvas.Camera = camera;
        return canvas;
    }

    static void Tell(string text) => told.Value = text;

    // A very long list

    static void BuildList(UiRect panel)
    {
        Image window = Part<Image>("List", panel, 12, 12, 306, 646);
        window.Color = Color.clear;
        window.Object.Add<RectMask>();
        ScrollView list = window.Object.Add<ScrollView>();
        list.Horizontal = false;
        // A row takes 80 and the gap 8, so 10,000 rows need 880,000. A change to the row height or
        // the spacing has to be made here too.
        list.Content = Part<LineLayout>("Content", window.Rect, 0, 0, 306, Rows * 88).Rect;
        // Hung from the top left corner, with the position given by Part set back to zero, so the
        // list opens at its first row.
        list.Content.AnchorMin = list.Content.AnchorMax = list.Content.Pivot = new(0, 1);
        list.Content.AnchoredPosition = Vector2.zero;
        LineLayout column = list.Content.Object.Get<LineLayout>();
        (column.Axis, column.Spacing) = (LayoutAxis.Vertical, 8);
        // No row is reused: all 10,000 are made up front, each with its own button.
        for (int i = 0; i < Rows; i++) AddRow(list.Content, i);
        // The bar belongs to the panel, as the window's mask ends at x = 318 and would cut it off.
        // Handle size 0 asks for the stretched handle.
        list.VerticalBar = Bar<ScrollBar>(panel, 326, 20, 12, 630, BarDirection.BottomToTop, 0);
    }

    static void AddRow(UiRect content, int index)
    {
        Image row = Rounded("Row " + index, content, 0, 0, 306, 80, index % 2 == 0 ? Pale : Sky);
        // Counted from 1 for the reader, while the index starts at 0. Each call has its own title,
        // so each row's click names that row.
        string title = $"第 {index + 1} 课";
        row.Object.Add<Button>().Clicked.Add(() => Tell("打开 " + title));
        // The colours repeat every four rows: index 5 gives 1, which is green.
        Part<Image>("Colour", row.Rect, 16, 16, 48, 48).Color = (index % 4) switch { 0 => Orange, 1 => Green, 2 => Blue, _ => Yellow };
        Label(row.Rect, 80, 20, 200, 40, title, 24);
    }

    // What is pressed, pushed and chosen

    static void BuildControls(UiRect panel)
    {
        Button ok = MakeButton(panel, 24, 226, 180, 80, "开始", Orange);
        ok.Clicked.Add(() =>
        {
            Tell("点了“开始”");
            // Ends a punch that is still running, so quick clicks do not start the next one from a
            // distorted size.
            Tween.Complete(ok.Transform);
            Tween.PunchScale(ok.Transform, new(0.1f, 0.1f), 0.3f, 8);
        });
        Button off = MakeButton(panel, 224, 226, 180, 80, "不能点", Blue);
        off.Interactable = false;

        // Has no size, as it only ties the three toggles together.
        ToggleGroup group = Part<ToggleGroup>("Hands", panel, 0, 0, 0, 0);
        string[] hands = ["左手", "右手", "双手"];
        // The toggles stand 130 apart, at 24, 154 and 284; the first starts switched on.
        for (int i = 0; i < hands.Length; i++) AddToggle(panel, group, 24 + i * 130, hands[i], i == 0);

        Text value = Label(panel, 330, 84, 80, 36, "40", 24);
        Slider slider = Bar<Slider>(panel, 24, 96, 280, 12, BarDirection.LeftToRight, 44);
        // Set before the value, so that 40 already lies within the range.
        slider.Max = 100;
        slider.Changed.Add(v => value.Value = v.ToString("0.##", CultureInfo.InvariantCulture));
        slider.Value = 40;

        Image progress = Rounded("Progress", panel, 24, 32, 380, 24, Pale);
        Image filled = Rounded("Filled", progress.Rect, 0, 0, 380, 24, Green);
        // With the anchors at the track's corners and no size of its own, the fill's width follows
        // AnchorMax alone.
        Stretch(filled.Rect);
        // Even at 0 the fill keeps 6 percent of the track, about 23 of 380, which leaves room for
        // its round ends; 100 gives 0.06 + 0.94 = 1.
        slider.Changed.Add(v => filled.Rect.AnchorMax = new(0.06f + v / 100 * 0.94f, 1));
        // The slider got its 40 before the handler above was added, so the first width is worked
        // out by hand: 0.06 + 0.4 * 0.94 = 0.436.
        filled.Rect.AnchorMax = new(0.06f + 0.4f * 0.94f, 1);
    }

    static void AddToggle(UiRect panel, ToggleGroup group, float x, string name, bool on)
    {
        Image hit = Part<Image>(name, panel, x, 140, 124, 64);
        // Unseen, but it is the touch area for the whole choice: box, mark and name let the
        // pointer through to it.
        hit.Color = Color.clear;
        Image box = Disc("Box", hit.Rect, 0, 12, 40, Pale);
        Image mark = Disc("Mark", box.Rect, 8, 8, 24, Green);
        box.CatchesPointer = mark.CatchesPointer = false;
        Label(hit.Rect, 50, 12, 74, 40, name, 24);
        Toggle toggle = hit.Object.Add<Toggle>();
        (toggle.TargetGraphic, toggle.Mark, toggle.Group) = (box, mark, group);
        // Set before the handler is added, so building the scene reports no choice.
        toggle.SetSilently(on);
        // A new choice changes two toggles, the old one to off; only the one switched on reports.
        toggle.Changed.Add(isOn => { if (isOn) Tell("选了" + name); });
    }

    // What is written and chosen from a list

    static void BuildTexts(UiRect panel)
    {
        Image field = Rounded("Field", panel, 24, 208, 380, 68, Pale);
        InputField input = field.Object.Add<InputField>();
        input.TextPart = Label(field.Rect, 20, 10, 340, 48, "", 28);
        // Has the same place and size as the typed text, so the hint stands where the writing will
        // begin.
        Text hint = Label(field.Rect, 20, 10, 340, 48, "你叫什么名字？", 28);
        hint.Color = Ink.WithAlpha(0.4f);
        input.Placeholder = hint;
        input.Changed.Add(text => Tell("写了：" + text));

        Image box = Rounded("Choice", panel, 24, 116, 380, 68, Pale);
        Dropdown choice = box.Object.Add<Dropdown>();
        choice.Caption = Label(box.Rect, 20, 10, 300, 48, "", 28);
        choice.Options.AddRange(["钢琴", "吉他", "尤克里里", "架子鼓", "小提琴", "唱歌", "五线谱", "听音"]);
        choice.Changed.Add(i => Tell("选了" + choice.Options[i]));

        Text rich = Label(
            panel, 24, 20, 380, 80,
            "<color=#FF9F43>一闪一闪</color>亮晶晶，<size=32>满天</size>都是<color=#4DA3FF>小星星</color>。Twinkle, twinkle, little star!",
            22);
        // Label switches wrapping off, but this text is too long for one line. Its colour and size
        // tags need RichText as well.
        rich.Wrap = true;
        rich.RichText = true;
    }

    // Pictures, masks, fading, several fingers

    static void BuildPictures(UiRect panel)
    {
        Image ring = Disc("Ring", panel, 24, 514, 112, Orange);
        (ring.Type, ring.FillMethod, ring.FillOrigin) = (ImageType.Filled, FillMethod.Radial360, 2);
        // Runs there and back without end, so the ring fills and empties with no jump at the turn.
        Tween.Value(() => ring.FillAmount, v => ring.FillAmount = v, 0, 3, ring).SetEase(Ease.Linear).Loops(-1, LoopKind.ThereAndBack);

        Image tiles = Part<Image>("Tiles", panel, 160, 514, 230, 112);
        (tiles.Sprite, tiles.Type, tiles.Color) = (disc, ImageType.Tiled, Blue);

        Image mask = Disc("Avatar", panel, 24, 370, 112, Color.white);
        // The disc gives the mask its shape; the four stripes, 4 * 28 = 112, cover it fully and
        // show only inside the circle.
        mask.Object.Add<ShapeMask>();
        for (int i = 0; i < 4; i++)
            Part<Image>("Stripe", mask.Rect, 0, i * 28, 112, 28).Color = i switch
            {
                0 => Orange,
                1 => Yellow,
                2 => Green,
                _ => Blue,
            };

        // The cards overlap between 80 and 150; the group fades them together, so one tween is
        // enough.
        CanvasGroup group = Part<CanvasGroup>("Fading", panel, 160, 370, 230, 112);
        Rounded("Card", group.Rect, 0, 0, 150, 112, Green);
        Rounded("Card", group.Rect, 80, 0, 150, 112, Yellow);
        Tween.Fade(group, 0.15f, 1.2f).Loops(-1, LoopKind.ThereAndBack);

        // Four cells and three gaps make 4 * 84 + 3 * 10 = 366, two rows and one gap 2 * 69 + 12 =
        // 150, so the eight cards just fill the grid.
        GridLayout grid = Part<GridLayout>("Grid", panel, 24, 196, 366, 150);
        (grid.CellSize, grid.Spacing) = (new(84, 69), new(10, 12));
        Color[] colors = [Orange, Green, Blue, Yellow, Blue, Orange, Yellow, Green];
        foreach (Color color in colors) Drag.Put(Rounded("Card", grid.Rect, 0, 0, 84, 69, color), panel);

        Label(panel, 24, 150, 366, 36, "把卡片拖到这里", 22);
        // OnEndDrag knows the basket by this name, so both have to change together.
        Rounded("Basket", panel, 24, 24, 366, 120, Pale);
    }

    /// <summary>A card that follows its finger, over the others, and says where it was put down.</summary>
    sealed class Drag : Component, IBeginDrag, IDrag, IEndDrag
    {
        Image card;
        /// <summary>
        /// The panel is the card's parent while it is dragged; home is the grid that it goes back
        /// to.
        /// </summary>
        UiRect panel, home;
        Vector3 grip;

        public static void Put(Image card, UiRect panel)
        {
            // The card must already hang in its grid, because its present parent is remembered as
            // home.
            Drag drag = card.Object.Add<Drag>();
            (drag.card, drag.panel, drag.home) = (card, panel, (UiRect)card.Transform.Parent);
        }

        public void OnBeginDrag(PointerEvent e)
        {
            // Takes the card out of the grid, which would otherwise go on placing it, and puts it
            // over the panel's other children without moving it on screen.
            Transform.SetParent(panel, true);
            // The card lies under the finger itself and would hide the basket from the test in
            // OnEndDrag.
            card.CatchesPointer = false;
            UiSpace.ScreenToWorld(panel, e.Position, e.PressCamera, out Vector3 at);
            // Keeps the gap between finger and card, so the card does not jump: card at x = 5 and
            // finger at x = 4 give 1, and a finger at 6 then puts the card at 7.
            grip = Transform.Position - at;
            Tween.Scale(Transform, 1.15f, 0.15f).SetEase(Ease.OutBack);
        }

        public void OnDrag(PointerEvent e)
        {
            // If the pointer cannot be projected onto the panel, the card stays where it is.
            if (UiSpace.ScreenToWorld(panel, e.Position, e.PressCamera, out Vector3 at)) Transform.Position = at + grip;
        }

        public void OnEndDrag(PointerEvent e)
        {
            card.CatchesPointer = true;
            Tween.Scale(Transform, 1, 0.15f);
            // Letting go over nothing counts as outside.
            bool isIn = e.Under != null && e.Under.Name == "Basket";
            Tell(isIn ? "放进去了" : "放回去了");
            // In the basket the card stays a child of the panel where it was dropped; elsewhere it
            // rejoins the grid, which places it again.
            if (!isIn) Transform.SetParent(home, true);
        }
    }

    // Parts

    static T Part<T>(string name, UiRect parent, float x, float y, float width, float height) where T : Component
    {
        SceneObject part = new(name, typeof(UiRect), typeof(T)) { Layer = 5 };
        UiRect rect = part.Rect;
        rect.SetParent(parent, false);
        rect.AnchorMin = rect.AnchorMax = Vector2.zero;
        rect.SizeDelta = new(width, height);
        // x and y name the part's lower left corner, measured from the parent's, but the position
        // is that of its centre, so half the size is added: x = 24 with width 180 gives 114.
        rect.AnchoredPosition = new(x + width / 2, y + height / 2);
        return part.Get<T>();
    }

    static void Stretch(UiRect rect)
    {
        (rect.AnchorMin, rect.AnchorMax) = (Vector2.zero, Vector2.one);
        rect.SizeDelta = rect.AnchoredPosition = Vector2.zero;
    }

    static UiRect Panel(UiRect root, float x, float y, float width, float height)
    {
        // Made before the panel so that it lies behind it, and 6 lower so that its edge shows
        // below.
        Rounded("Shadow", root, x, y - 6, width, height, Ink.WithAlpha(0.15f)).CatchesPointer = false;
        return Rounded("Panel", root, x, y, width, height, Color.white.WithAlpha(0.96f)).Rect;
    }

    static Image Rounded(string name, UiRect parent, float x, float y, float width, float height, Color color)
    {
        Image image = Part<Image>(name, parent, x, y, width, height);
        (image.Sprite, image.Type, image.Color) = (round, ImageType.Sliced, color);
        return image;
    }

    static Image Disc(string name, UiRect parent, float x, float y, float size, Color color)
    {
        Image image = Part<Image>(name, parent, x, y, size, size);
        (image.Sprite, image.Color) = (disc, color);
        return image;
    }

    static Text Label(UiRect parent, float x, float y, float width, float height, string value, int size)
    {
        // Labels let the pointer through, so that what lies beneath them gets the click.
        Text text = Part<Text>("Text", parent, x, y, width, height);
        (text.Value, text.Size, text.Color, text.Align, text.Wrap, text.CatchesPointer) = (value, size, Ink, TextAlign.MiddleLeft,
            false, false);
        return text;
    }

    static Button MakeButton(UiRect parent, float x, float y, float width, float height, string label, Color color)
    {
        // Uses the larger disc where Rounded uses the smaller sprite, which gives buttons rounder
        // ends than panels.
        Image image = Part<Image>(label, parent, x, y, width, height);
        (image.Sprite, image.Type, image.Color) = (disc, ImageType.Sliced, color);
        Text text = Label(image.Rect, 0, 0, width, height, label, 32);
        (text.Color, text.Align, text.Font) = (Color.white, TextAlign.MiddleCenter, Font.Get("ZCOOL KuaiLe"));
        return image.Object.Add<Button>();
    }

    /// <summary>A track with a handle; the handle of a slider is a disc, that of a scroll bar as long as what is seen.</summary>
    static T Bar<T>(UiRect parent, float x, float y, float width, float height, BarDirection direction, float handle) where T : Bar
    {
        Image track = Rounded(typeof(T).Name, parent, x, y, width, height, Pale);
        T bar = track.Object.Add<T>();
        Image knob = handle > 0 ? Disc("Handle", track.Rect, 0, 0, handle, Blue) : Rounded("Handle", track.Rect, 0, 0, 0, 0, Blue);
        // A disc is anchored to the middle of the track's height instead of Part's lower corner,
        // so a handle of 44 sits centred on a track of 12.
        if (handle == 0) Stretch(knob.Rect);
        else (knob.Rect.AnchorMin, knob.Rect.AnchorMax, knob.Rect.AnchoredPosition) = (new(0, 0.5f), new(0, 0.5f), Vector2.zero);
        (bar.Direction, bar.HandleRect, bar.TargetGraphic) = (direction, knob.Rect, knob);
        return bar;
    }

    /// <summary>A white disc in double density that stretches in its middle.</summary>
    static Sprite RoundSprite(int radius)
    {
        int r = radius * 2, size = r * 2;
        Texture texture = new(size, size) { Name = "round" };
        Color32[] pixels = new Color32[size * size];
        // The opacity falls from 1 to 0 across one pixel at the rim, which smooths the edge: a
        // pixel centre at distance r gets 0.5, one at r - 0.5 or nearer 1, one at r + 0.5 or
        // farther 0.
        for (int y = 0; y < size; y++)
            for (int x = 0; x < size; x++)
                pixels[y * size + x] = Color.white.WithAlpha(Math.Clamp(r - new Vector2(x + 0.5f - r, y + 0.5f - r).Length + 0.5f, 0, 1));
        texture.SetPixels(pixels);
        // The borders leave two pixels in the middle to stretch, so the corners keep their curve:
        // radius 24 gives r = 48 and 47 + 2 + 47 = 96 pixels.
        return new Sprite(texture, new Rect(0, 0, size, size), new Vector2(0.5f, 0.5f), 200, new Vector4(r - 1, r - 1, r - 1, r - 1));
    }
}
