/*
 * Checks anchor presets, click recognition and screen rotation against a live stage. Each test
 * opens its own UiWorld or StageFixture and disposes it at its end, and the "stage" collection
 * keeps the tests from running in parallel on the engine's static state.
 */
using StageEngine;
using StgUtils;
using UI;
using Xunit;

[Collection("stage")]
public class KitTests
{
    // In a parent of 400 x 300: where the lower left corner of a 100 x 60 box lies, and how large it is.
    public static TheoryData<EAnchorType, float, float, float, float> Presets => new()
    {
        { EAnchorType.e00_center, 150, 120, 100, 60 },
        { EAnchorType.e01_左上, 0, 240, 100, 60 },
        { EAnchorType.e02_右上, 300, 240, 100, 60 },
        { EAnchorType.e03_右下, 300, 0, 100, 60 },
        { EAnchorType.e04_左下, 0, 0, 100, 60 },
        { EAnchorType.e08_横向, 0, 120, 400, 60 },
        { EAnchorType.e09_横向上, 0, 240, 400, 60 },
        { EAnchorType.e10_横向下, 0, 0, 400, 60 },
        { EAnchorType.e11_竖向, 150, 0, 100, 300 },
        { EAnchorType.e12_竖向左, 0, 0, 100, 300 },
        { EAnchorType.e13_竖向右, 300, 0, 100, 300 },
        { EAnchorType.e15_全部拉满, 150, 120, 100, 60 },
    };

    [Theory]
    [MemberData(nameof(Presets))]
    public void An_anchor_preset_puts_the_box_where_its_name_says(EAnchorType preset, float x, float y, float width, float height)
    {
        using UiWorld world = new();
        SceneObject parent = world.Box("parent", 0, 0, 400, 300);
        UiRect box = StgUI_NewUtils.GetNewUI(parent.Transform, "box").SetRect(preset, 100, 60);

        Vector3[] corners = new Vector3[4];
        box.WorldCorners(corners);
        Assert.Equal(new Vector2(x, y), (Vector2)parent.Transform.ToLocalPoint(corners[0]));
        Assert.Equal(new Vector2(width, height), box.Size);
    }

    [Theory]
    [InlineData("tap", "click once")]
    [InlineData("tap tap", "click click double")]
    [InlineData("tap wait tap", "click once click once")]
    [InlineData("hold", "long click once")]
    [InlineData("slide", "slide:90")]
    public void One_listener_tells_click_double_click_long_press_and_slide_apart(string gestures, string heard)
    {
        using UiWorld world = new();
        SceneObject button = world.Picture("button", 100, 100, 100, 100);
        ClickListener listener = ClickListener.Get(button);
        listener.onClick = _ => world.Log.Add("click");
        // These two handlers are set only in the rows that need them, so the tap rows also cover a
        // listener that has none.
        if (gestures == "hold") listener.onLongPress = _ => world.Log.Add("long");
        if (gestures == "slide") listener.onSlider = (_, way) => world.Log.Add("slide:" + way.x);
        listener.OnDoubleClick(_ => world.Log.Add("double"), _ => world.Log.Add("once"));

        foreach (string gesture in gestures.Split(' '))
        {
            var at = new Vector2(130, 150);
            if (gesture == "tap") world.Finger(at, at);
            else if (gesture == "hold") world.Finger([.. Enumerable.Repeat(at, 100)]);
            else if (gesture == "slide") world.Finger(at, new Vector2(220, 150));
            else world.Stage.Run(0.6f);
        }
        // A single click is confirmed only after the time for a second tap has run out; without
        // this wait "once" would be missing from the log.
        world.Stage.Run(0.6f);
        Assert.Equal(heard, world.Take());
    }

    [Fact]
    public void Turning_the_device_lays_out_every_canvas_anew_at_once()
    {
        using StageFixture stage = new();
        (int width, int height) = (Platform.ScreenWidth, Platform.ScreenHeight);
        CCanvas.SetScreenSize(750, 1334, false);
        var scene = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(CanvasScaling));
        // Reading the shared canvas before the turn makes sure that it is among those the turn has
        // to lay out.
        _ = CCanvas.m_canvas;
        ScreenResolution.setOrientation(true);

        // No frame is run between the turn and these checks, so the layout must be finished when
        // setOrientation returns.
        foreach (Canvas canvas in new[] { scene.Get<Canvas>(), CCanvas.m_canvas })
        {
            Assert.Equal(ScreenResolution.width, canvas.Rect.Size.x, 1f);
            Assert.Equal(ScreenResolution.height, canvas.Rect.Size.y, 1f);
        }
        Assert.True(ScreenResolution.height > ScreenResolution.width);
        ScreenResolution.setOrientation(false);
        Assert.Equal((width, height), (Platform.ScreenWidth, Platform.ScreenHeight));
    }
}
