/*
 * Sends fingers and keys through a UiWorld to real widgets and checks what they report: input
 * fields, buttons, a slider, toggles, a scroll view, a dropdown and the developer GUI. Listeners
 * mostly add words to the world's log, and Take joins and empties it, so a later check sees just
 * what came since the one before. Input counts once the stage has stepped, which Finger does
 * itself and the key tests do by hand. Points are measured from the lower left of the canvas.
 * Field and Hear set up what several tests share.
 */
using System.Globalization;
using StageEngine;
using Xunit;

namespace UI;

[Collection("stage")]
public class WidgetTests
{
    /// <summary>
    /// In the first case the draft "xing" leaves nothing in the value; Left puts the mark between
    /// the two characters, Backspace removes 小 and 大 takes its place. 𝄞 is two chars in a string,
    /// yet one Backspace must remove both. In the Integer case with Ctrl+A the refused x must not
    /// delete the selected 90, and Right then drops the selection at its end.
    /// </summary>
    [Theory]
    // Keys in brackets, a draft of the input method in braces, the rest is typed. The mark is shown as |.
    [InlineData("小{xing}星[Left][Backspace]大", InputContent.Any, 0, "大|星")]
    [InlineData("12a-3.4.5", InputContent.Decimal, 0, "123.45|")]
    [InlineData("-5x7", InputContent.Integer, 0, "-57|")]
    [InlineData("abcdef", InputContent.Any, 4, "abcd|")]
    [InlineData("ab𝄞[Backspace]c", InputContent.Any, 0, "abc|")]
    [InlineData("old[+Left Ctrl][A][-Left Ctrl]new", InputContent.Any, 0, "new|")]
    [InlineData("90[+Left Ctrl][A][-Left Ctrl]x[Right]", InputContent.Integer, 0, "90|")]
    [InlineData("ab[Home][+Left Shift][Right][-Left Shift]x", InputContent.Any, 0, "x|b")]
    public void Typing(string strokes, InputContent content, int most, string result)
    {
        using UiWorld world = new();
        InputField field = Field(world);
        (field.Content, field.MaxLength) = (content, most);
        world.Finger(new Vector2(150, 20));
        Assert.True(Keys.TextWanted);

        // The capturing group makes Split keep the bracketed parts. It also yields empty strings
        // between neighbouring ones, and part[0] would throw on those.
        foreach (string part in System.Text.RegularExpressions.Regex.Split(strokes, @"(\[.*?\]|\{.*?\})").Where(s => s != ""))
        {
            // The signed forms are tested before the plain bracket, so that "[+Left Ctrl]" holds
            // the key down until "[-Left Ctrl]" instead of tapping a key named "+Left Ctrl".
            if (part[0] == '{') Keys.FeedComposition(part[1..^1], 1);
            else if (part.StartsWith("[+")) Keys.Feed(part[2..^1], true);
            else if (part.StartsWith("[-")) Keys.Feed(part[2..^1], false);
            else if (part[0] != '[') Keys.FeedText(part);
            else
            {
                Keys.Feed(part[1..^1], true);
                Keys.Feed(part[1..^1], false);
            }
            world.Stage.Step();
        }
        // The mark is where the next letter goes.
        string before = field.Value;
        // Both limits are lifted before the mark is typed: a number field would refuse "|", and so
        // would the field already full with "abcd". The value was read beforehand, to prove that
        // the mark alone was added.
        field.MaxLength = 0;
        field.Content = InputContent.Any;
        Keys.FeedText("|");
        world.Stage.Step();
        Assert.Equal((result, result.Replace("|", "")), (field.Value, before));
    }

    [Fact]
    public void A_field_in_use_silences_the_games_keys_and_tells_when_it_is_left()
    {
        using UiWorld world = new();
        InputField field = Field(world);
        field.Changed.Add(text => world.Log.Add("changed:" + text));
        field.EditEnded.Add(text => world.Log.Add("ended:" + text));
        // Setting the value from code reports a change too, hence "changed:a" at the head of the
        // log.
        field.Value = "a";
        world.Finger(new Vector2(150, 20));
        Keys.Feed("B", true);
        Keys.FeedText("b");
        world.Stage.Step();
        Assert.False(Keys.WentDown("B"));
        // This point lies outside the 300 x 40 field and ends the edit. B has not been released,
        // so it counts as held once the field is left, though its press was kept from the game.
        world.Finger(new Vector2(900, 600));
        Assert.Equal("changed:a changed:ab ended:ab", world.Take());
        Assert.True(Keys.IsHeld("B"));
    }

    [Fact]
    public void Return_submits_a_line_and_tab_goes_to_the_next_field()
    {
        using UiWorld world = new();
        InputField first = Field(world), second = Field(world);
        // Field puts both at the same place; moving the second up leaves the first alone under the
        // finger.
        second.Object.Rect.AnchoredPosition = new(0, 100);
        first.Submitted.Add(text => world.Log.Add("first:" + text));
        second.Submitted.Add(text => world.Log.Add("second:" + text));
        world.Finger(new Vector2(150, 20));
        foreach (string key in (string[])["Tab", "Return"])
        {
            // The key's name is typed as plain text before the key is pressed. "Tab" thus lands in
            // the first field, and "Return" in the second, which shows that Tab moved on without
            // submitting.
            Keys.FeedText(key);
            world.Stage.Step();
            Keys.Feed(key, true);
            Keys.Feed(key, false);
            world.Stage.Step();
        }
        Assert.Equal(("Tab", "second:Return"), (first.Value, world.Take()));
    }

    /// <summary>
    /// The columns are the type that is clicked, the object its click destroys, and who hears the
    /// taps. With a Button, losing the panel or screen around it swallows the second tap, while
    /// losing the button alone lets it through to "below". Ground is a mere sibling of the clicked
    /// object, so that object outlives it and a plain Button hears both taps.
    /// </summary>
    [Theory]
    [InlineData(typeof(Button), "Panel", "above")]
    [InlineData(typeof(Button), "Above", "above below")]
    [InlineData(typeof(Button), "Ground", "above above")]
    [InlineData(typeof(SwitchButton), "Ground", "above")]
    [InlineData(typeof(EventTrigger), "Screen", "above")]
    [InlineData(typeof(EventTrigger), "Panel", "above below")]
    public void The_second_half_of_a_double_click_does_not_reach_what_lay_below_a_panel_or_screen(Type clicked, string gone, string heard)
    {
        using UiWorld world = new();
        world.Picture("Below", 0, 0, 100, 100, null, typeof(Button)).Get<Button>().Clicked.Add(() => world.Log.Add("below"));
        var screen = new SceneObject("Screen", typeof(UiRect), typeof(Canvas), typeof(PointerCaster));
        (screen.Get<Canvas>().Mode, screen.Get<Canvas>().Order) = (CanvasMode.Overlay, 1);
        // Ground exists in two cases, but holds the clicked object just in the "Panel" one; in the
        // "Ground" case both are children of the screen.
        SceneObject ground = gone is "Panel" or "Ground" ? world.Picture(gone, 0, 0, 100, 100, screen) : null;
        SceneObject above = world.Picture("Above", 0, 0, 100, 100, gone == "Panel" ? ground : screen, clicked);
        void Click()
        {
            world.Log.Add("above");
            EngineObject.Destroy(gone switch { "Screen" => screen, "Above" => above, _ => ground });
        }
        Hear(above, Click);
        Vector2 point = new(50, 50);
        world.Finger(point);
        world.Finger(point);
        // Where the second tap is swallowed, three more must be lost as well, though 12 steps pass
        // before each. The other cases skip this, as further taps would add words.
        for (int i = 0; i < 3 && heard == "above"; i++)
        {
            for (int j = 0; j < 12; j++) world.Stage.Step();
            world.Finger(point);
        }
        Assert.Equal(heard, world.Take());
        // After 30 steps without a finger the hold must be over, and a tap is heard again by
        // whatever lies there.
        for (int i = 0; i < 30; i++) world.Stage.Step();
        world.Finger(point);
        Assert.NotEqual("", world.Take());
    }

    /// <summary>
    /// Lets the tests treat both kinds of clickable alike. An object without a Button must carry an
    /// EventTrigger, or the second branch has nothing to add to.
    /// </summary>
    static void Hear(SceneObject clicked, Action click)
    {
        if (clicked.Get<Button>() is { } button) button.Clicked.Add(click);
        else clicked.Get<EventTrigger>().Entries.Add((EventTrigger.Kind.Click, _ => click()));
    }

    [Theory]
    [InlineData(typeof(Button), true, true, "first")]
    [InlineData(typeof(Button), true, false, "first")]
    [InlineData(typeof(Button), false, true, "first")]
    [InlineData(typeof(Button), false, false, "first next")]
    [InlineData(typeof(EventTrigger), true, true, "first")]
    [InlineData(typeof(EventTrigger), false, true, "first next")]
    public void The_second_half_of_a_double_click_does_not_press_what_has_come_up_over_the_first(
        Type clicked, bool isOnPanel, bool firstStays, string heard)
    {
        using UiWorld world = new();
        SceneObject ground = world.Picture("Ground", 0, 0, 100, 100);
        SceneObject first = world.Picture("First", 0, 0, 100, 100, ground, clicked);
        // Next is built inside the first click, so the second tap finds it on top. It sits on a
        // new panel or beside First on the same ground, and must stay silent unless First is a
        // Button that vanished without a new panel, or an EventTrigger with no new panel.
        Hear(first, () =>
        {
            world.Log.Add("first");
            first.Active = firstStays;
            SceneObject panel = isOnPanel ? world.Picture("Panel", 0, 0, 100, 100) : ground;
            Hear(world.Picture("Next", 0, 0, 100, 100, panel, typeof(Button)), () => world.Log.Add("next"));
        });
        world.Finger(new Vector2(50, 50));
        world.Finger(new Vector2(50, 50));
        Assert.Equal(heard, world.Take());
        for (int i = 0; i < 30; i++) world.Stage.Step();
        world.Finger(new Vector2(50, 50));
        Assert.Equal("next", world.Take());
    }

    [Theory, InlineData(false), InlineData(true)]
    public void Quick_presses_on_two_neighbours_that_overlap_both_count(bool isOnPanel)
    {
        using UiWorld world = new();
        SceneObject ground = world.Picture("Ground", 0, 0, 100, 100);
        Hear(world.Picture("White", 0, 0, 100, 100, ground, typeof(Button)), () => world.Log.Add("white"));
        SceneObject above = isOnPanel ? world.Picture("Panel", 50, 0, 50, 100) : ground;
        // A child is placed from its parent's corner, so 0 on the panel at 50 and 50 on the ground
        // are the same spot. White spans 0 to 100 and Black covers its right half: 48 hits White,
        // 52 hits Black.
        Hear(world.Picture("Black", isOnPanel ? 0 : 50, 0, 50, 100, above, typeof(Button)), () => world.Log.Add("black"));
        foreach (int x in (int[])[48, 52, 48]) world.Finger(new Vector2(x, 50));
        Assert.Equal("white black white", world.Take());
    }

    static InputField Field(UiWorld world)
    {
        SceneObject o = world.Picture("Field", 0, 0, 300, 40, null, typeof(InputField));
        o.Get<InputField>().TextPart = world.Box("Text", 0, 0, 300, 40, o, typeof(Text)).Get<Text>();
        return o.Get<InputField>();
    }

    [Theory]
    [InlineData(BarDirection.LeftToRight, 50, 10, 25)]
    [InlineData(BarDirection.RightToLeft, 50, 10, 75)]
    [InlineData(BarDirection.LeftToRight, 500, 10, 100)]
    public void A_slider_follows_the_finger_without_a_threshold(BarDirection direction, float x, float y, float value)
    {
        using UiWorld world = new();
        SceneObject o = world.Picture("Slider", 0, 0, 200, 20, null, typeof(Slider));
        Slider slider = o.Get<Slider>();
        (slider.Max, slider.Direction, slider.HandleRect) = (100, direction, world.Box("Handle", 0, 0, 0, 20, o).Rect);
        slider.Changed.Add(v => world.Log.Add(v.ToString(CultureInfo.InvariantCulture)));
        // The finger moves a single unit, from 51 to 50. If a drag had to pass a threshold first,
        // the slider would stay at 25.5 instead of reaching 25. The point at 500 lies beyond the
        // 200 wide slider and must give the maximum.
        world.Finger(new Vector2(51, 10), new(x, y));
        Assert.Equal(value, slider.Value);
        Assert.EndsWith(value.ToString(CultureInfo.InvariantCulture), world.Take());
    }

    [Fact]
    public void Of_a_group_of_toggles_one_is_on()
    {
        using UiWorld world = new();
        ToggleGroup group = world.Box("Group", 0, 0, 0, 0, null, typeof(ToggleGroup)).Get<ToggleGroup>();
        Toggle[] toggles = [.. Enumerable.Range(0, 3).Select(i =>
        {
            Toggle toggle = world.Picture("Toggle", i * 100, 0, 100, 100, null, typeof(Toggle)).Get<Toggle>();
            toggle.Group = group;
            toggle.Changed.Add(on => world.Log.Add((on ? "+" : "-") + i));
            return toggle;
        })];
        world.Finger(new Vector2(50, 50));
        world.Finger(new Vector2(150, 50));
        // Tapping the toggle that is on adds no word while the group does not allow off.
        world.Finger(new Vector2(150, 50));
        group.AllowOff = true;
        // The pause separates the next tap from the ones before. That tap gives "-1"; the quick
        // one after it must not switch the toggle on again.
        world.Stage.Run(0.5f);
        world.Finger(new Vector2(150, 50));
        world.Finger(new Vector2(150, 50));
        toggles[2].Interactable = false;
        world.Finger(new Vector2(250, 50));
        Assert.Equal("+0 -0 +1 -1", world.Take());
    }

    [Fact]
    public void A_flung_list_of_ten_thousand_rows_comes_to_rest_inside_and_lands_where_it_is_sent()
    {
        using UiWorld world = new();
        SceneObject window = world.Picture("List", 0, 0, 200, 700, null, typeof(ScrollView));
        ScrollView list = window.Get<ScrollView>();
        list.Content = world.Box("Content", 0, 0, 200, 880_000, window).Rect;
        // With pivot and anchors at the top left, y is 0 at the top of the list and grows as it
        // scrolls down. Its greatest value is 880,000 - 700 = 879,300. Box had set the lower left,
        // so the position is zeroed anew.
        list.Content.Pivot = list.Content.AnchorMin = list.Content.AnchorMax = new(0, 1);
        list.Content.AnchoredPosition = Vector2.zero;

        world.Finger(new(100, 100), new(100, 200), new(100, 350), new(100, 500));
        float released = list.Content.AnchoredPosition.y;
        world.Stage.Run(8);
        // The list must coast at least 200 units past the point of release, yet stop within its
        // end.
        Assert.InRange(list.Content.AnchoredPosition.y, released + 200, 879_300);
        Assert.Equal(Vector2.zero, list.Velocity);

        world.Finger(new(100, 600), new(100, 300), new(100, 10), new(100, 10));
        list.NormalizedPosition = new(0, 1);
        world.Finger(new(100, 600), new(100, 300), new(100, 10));
        // A pull of 590 units at the top moves the list beyond its edge, but by less than the
        // finger went; a second later it is back at 0.
        Assert.InRange(list.Content.AnchoredPosition.y, -400, -50);
        world.Stage.Run(1);
        Assert.Equal(0, list.Content.AnchoredPosition.y, 3);

        list.NormalizedPosition = new(0, 0);
        Assert.Equal(879_300, list.Content.AnchoredPosition.y);
        // The row at this place is row 5000 to the unit.
        list.Content.AnchoredPosition = new(0, 5000 * 88);
        world.Stage.Run(1);
        Assert.Equal(5000 * 88, list.Content.AnchoredPosition.y);
    }

    [Fact]
    public void A_choice_is_taken_from_the_open_list()
    {
        using UiWorld world = new();
        Dropdown choice = world.Picture("Choice", 100, 600, 200, 50, null, typeof(Dropdown)).Get<Dropdown>();
        choice.Options.AddRange(["钢琴", "吉他", "架子鼓"]);
        choice.Changed.Add(i => world.Log.Add(choice.Options[i]));
        world.Finger(new Vector2(150, 620));
        // This comes to 463: the last two terms skip two options of 50 and go halfway into the
        // third.
        world.Finger(new Vector2(150, 600 - 4 - 8 - 2 * 50 - 25));
        Assert.Equal("架子鼓", world.Take());
        world.Stage.Step();
        Assert.Null(SceneObject.Find("Dropdown list"));
    }

    [Fact]
    public void Developer_buttons_act_when_released_and_keep_the_tap_from_what_is_below()
    {
        using UiWorld world = new();
        world.Picture("Below", 0, 0, 1334, 750, null, typeof(ClickWitness)).Get<ClickWitness>().Log = world.Log;
        string name = "a";
        DevGui.Pass += () =>
        {
            DevGui.Space(50);
            DevGui.BeginRow();
            if (DevGui.Button("One", 100, 50)) world.Log.Add("one");
            if (DevGui.Button("Two", 100, 50)) world.Log.Add("two");
            DevGui.EndRow();
            name = DevGui.TextField(name, 200, 50);
        };
        // One pass has to run before the first touch, so that the buttons have their places.
        world.Stage.Step();
        // The GUI counts from the top: after the space of 50 the row covers 50 to 100, so 80 down
        // and 150 across is "Two".
        world.Finger(new Vector2(150, 750 - 80));
        // Pressed on "Two" but lifted over "One", the finger triggers neither, and the picture
        // below must not hear it either.
        world.Finger(new(150, 750 - 80), new(50, 750 - 80));
        world.Finger(new Vector2(100, 750 - 130));
        Keys.FeedText("b");
        world.Stage.Step();
        // Outside the GUI the tap reaches the picture below, whose four words are its first in the
        // log.
        world.Finger(new Vector2(500, 400));
        Assert.Equal(("two down up click exit", "ab"), (world.Take(), name));
    }
}
