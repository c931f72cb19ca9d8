/*
 * Checks where layouts, size fitters and canvas scaling put things and how large they make them.
 * Most cases are rows of Layouts: Places looks a row up by name, lets it arrange a group of 300 x
 * 200, steps the stage once and writes the active children's places as text to compare. Two
 * further tests cover a canvas added while its screen returns, and the size and scale factor a
 * canvas gets from its reference size.
 */
using System.Globalization;
using StageEngine;
using Xunit;

namespace UI;

[Collection("stage")]
public class LayoutTests
{
    /// <summary>
    /// The key names the test case, Arrange fills the group, and Places is the expected text in
    /// child order, joined by " | ".
    /// </summary>
    static readonly Dictionary<string, (Action<UiWorld, SceneObject> Arrange, string Places)> Layouts = new()
    {
        // Each child as "left,top widthxheight".
        ["a grid as wide as fits"] = ((world, group) =>
        {
            // Padding leaves 280 of the width: three cells with two gaps take 260, a fourth would
            // need 350. The second row starts at 20 + 40 + 5 = 65.
            GridLayout grid = group.Add<GridLayout>();
            (grid.CellSize, grid.Spacing, grid.Padding) = (new(80, 40), new(10, 5), new(10, 0, 10, 20));
            Children(world, group, 4);
        }, "10,20 80x40 | 100,20 80x40 | 190,20 80x40 | 10,65 80x40"),
        ["a grid filled downwards in two columns, in the middle"] = ((world, group) =>
        {
            // Three cells in two columns make two rows, a block of 200 x 100, which leaves 50 on
            // each side of the group.
            GridLayout grid = group.Add<GridLayout>();
            (grid.CellSize, grid.StartAxis, grid.Columns, grid.Align) = (new(100, 50), LayoutAxis.Vertical, 2, TextAlign.MiddleCenter);
            Children(world, group, 3);
        }, "50,50 100x50 | 50,100 100x50 | 150,50 100x50"),
        ["a row that keeps sizes, passes over hidden and ignored ones, at the right"] = ((world, group) =>
        {
            LineLayout row = group.Add<LineLayout>();
            (row.Spacing, row.Align) = (10, TextAlign.MiddleRight);
            Children(world, group, 4);
            // The hidden child drops out of the text, while the ignored one stays listed at its
            // old place. The other two take 30 + 10 + 30 = 70, so the row starts at 230.
            group.Transform.Child(1).Object.Active = false;
            group.Transform.Child(2).Object.Add<LayoutItem>().Ignore = true;
        }, "230,80 30x40 | 0,0 30x40 | 270,80 30x40"),
        ["a row that shrinks"] = ((world, group) =>
        {
            (group.Add<LineLayout>().Spacing, group.Get<LineLayout>().Shrinks) = (160, true);
            // Four children and three gaps need 4 * 30 + 3 * 160 = 600, twice the width, so all is
            // halved and the step becomes 95.
            Children(world, group, 4);
        }, "0,0 15x20 | 95,0 15x20 | 190,0 15x20 | 285,0 15x20"),
        ["a grid that shrinks, in the columns that keep it largest"] = ((world, group) =>
        {
            (group.Add<GridLayout>().CellSize, group.Get<GridLayout>().Shrinks) = (new(100, 100), true);
            // Four columns need 400 x 200 and a scale of 0.75. Three would need 300 in height
            // (0.67), five 500 in width (0.6).
            Children(world, group, 8);
        }, "0,0 75x75 | 75,0 75x75 | 150,0 75x75 | 225,0 75x75 | 0,75 75x75 | 75,75 75x75 | 150,75 75x75 | 225,75 75x75"),
        ["a column that shares its room"] = ((world, group) =>
        {
            LineLayout column = group.Add<LineLayout>();
            (column.Axis, column.ControlsSize, column.Expands, column.Padding) = (LayoutAxis.Vertical, true, true, new(5, 5, 5, 5));
            Children(world, group, 2);
            // The preferred 90 and the other child's own 40 leave 60 of the inner 190. Each gets
            // half of that: 120 and 70.
            group.Transform.Child(0).Object.Add<LayoutItem>().Preferred = new(0, 90);
        }, "5,5 290x120 | 5,125 290x70"),
        ["a group that fits itself round its text"] = ((world, group) =>
        {
            group.Add<LineLayout>().Padding = new(10, 10, 10, 10);
            group.Get<LineLayout>().ControlsSize = true;
            (group.Add<SizeFitter>().Width, group.Get<SizeFitter>().Height) = (true, false);
            // The box starts without any size, so the 60 x 180 must come from the layout: three
            // characters of 20, and the group's height less its padding.
            Text text = world.Box("Text", 0, 0, 0, 0, group, typeof(Text)).Get<Text>();
            text.Size = 20;
            text.Value = "小星星";
        }, "10,10 60x180"),
    };

    /// <summary>
    /// A lower edge at 160 and a height of 40 put each child at the top left of the group, so a
    /// child no layout has touched reads "0,0 30x40".
    /// </summary>
    static void Children(UiWorld world, SceneObject group, int count)
    {
        for (int i = 0; i < count; i++) world.Box("Child", 0, 160, 30, 40, group);
    }

    sealed class LiesInFront : Component
    {
        protected override void OnCreated() => Object.Add<Canvas>();
    }

    [Fact]
    public void What_becomes_a_canvas_of_its_own_while_its_screen_comes_back_keeps_its_place()
    {
        using var world = new UiWorld();
        world.Canvas.Object.Suspend();
        SceneObject box = world.Box("Box", 10, 20, 30, 40);
        // Must stay between Suspend and the return to Active, as the case is about a canvas that
        // is added while the screen comes back.
        box.Add<LiesInFront>();
        world.Canvas.Object.Active = true;
        Assert.Equal((new Vector2(10, 20), new Vector2(30, 40)), (box.Rect.AnchoredPosition, box.Rect.Size));
    }

    public static IEnumerable<object[]> Names => Layouts.Keys.Select(name => new object[] { name });

    [Theory, MemberData(nameof(Names))]
    public void Places(string name)
    {
        using UiWorld world = new();
        SceneObject group = world.Box("Group", 0, 0, 300, 200);
        Layouts[name].Arrange(world, group);
        world.Stage.Step();

        List<string> places = [];
        Vector2 corner = new(group.Rect.LocalRect.xMin, group.Rect.LocalRect.yMax);
        for (int i = 0; i < group.Transform.ChildCount; i++)
        {
            UiRect child = (UiRect)group.Transform.Child(i);
            if (!child.Object.Active) continue;
            // Upper left corner of the child, measured from that of the group, with y still
            // pointing up.
            Vector2 at = (Vector2)child.LocalPosition + new Vector2(child.LocalRect.xMin, child.LocalRect.yMax) - corner;
            // A shrinking layout scales the group and leaves its children's own sizes alone, so
            // size and place are multiplied by that scale: 30 x 40 at 0.5 reads 15x20.
            Vector2 size = child.Size * group.Transform.LocalScale.x;
            at *= group.Transform.LocalScale.x;
            // Subtracting from 0 turns y downwards and, unlike a minus sign, yields no negative
            // zero.
            places.Add(string.Create(CultureInfo.InvariantCulture, $"{at.x:0.#},{0 - at.y:0.#} {size.x:0.#}x{size.y:0.#}"));
        }
        Assert.Equal(Layouts[name].Places, string.Join(" | ", places));
    }

    /// <summary>
    /// Expand takes the smaller of the two screen ratios, Shrink the larger: 2668 / 1334 = 2 and
    /// 1500 / 1000 = 1.5 give 1778.67 x 1000 or 1334 x 750. Match goes from width (0) to height (1)
    /// by the geometric mean: 4 and 1 at 0.5 give 2, not 2.5.
    /// </summary>
    [Theory]
    [InlineData(ScaleMode.Expand, 0, 1334, 1000, 2668, 1500, 1778.67, 1000)]
    [InlineData(ScaleMode.Shrink, 0, 1334, 1000, 2668, 1500, 1334, 750)]
    [InlineData(ScaleMode.Match, 0, 1920, 1080, 960, 600, 1920, 1200)]
    [InlineData(ScaleMode.Match, 1, 1920, 1080, 960, 600, 1728, 1080)]
    [InlineData(ScaleMode.Match, 0.5, 1000, 1000, 4000, 1000, 2000, 500)]
    public void A_canvas_keeps_the_measures_of_its_design(
        ScaleMode mode, float match, float width, float height, int screenWidth, int screenHeight, float wide, float high)
    {
        using UiWorld world = new();
        CanvasScaling scaling = world.Canvas.Object.Add<CanvasScaling>();
        (scaling.Mode, scaling.Match, scaling.ReferenceSize) = (mode, match, new(width, height));
        // The size is read right after this without a step, so the canvas has to follow the screen
        // at once.
        Platform.SetScreen(screenWidth, screenHeight);
        Assert.Equal((wide, high), (MathF.Round(world.Canvas.Rect.Size.x, 2), MathF.Round(world.Canvas.Rect.Size.y, 2)));
        Assert.Equal(screenWidth / wide, world.Canvas.ScaleFactor, 3);
    }
}
