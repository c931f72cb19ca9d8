/*
 * Covers chords from their construction to the screens that show and play them. The first tests
 * call ChordChoice, ChordShapes and ChordUtil directly and compare names, intervals, frets and
 * pitches. The others drive a Child through the chord library and the fingerboard simulator with
 * taps, drags and touches, waiting for the scene between steps, and compare layout, results and
 * the lights of a connected instrument. These share the child field, which must be set after
 * room.Enter() and before the helpers at the end are called. The order of steps matters inside
 * each long test, because every step starts from the screen the last one left.
 */
using com.quorble.Chord;
using CSAppScripts;
using CSNotation;
using Games;
using MusicEngine.Audio;
using StageEngine;
using Xunit;

namespace Tests.Chords;

/// <summary>Chords are found by name and by frets, seen and heard.</summary>
[Collection("stage")]
public sealed class ChordLibraryTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// Set by the tests that use the screen; EdgesOf and Press read it and fail on null without
    /// that.
    /// </summary>
    Child child;

    /// <summary>
    /// Steps are separated by spaces: "add" toggles adding, and a number with a sign toggles that
    /// degree raised or lowered. The seventh row starts from 4 7 10; "5-" turns the 7 into 6 and
    /// "11+" adds another 6, giving 4 6 10 6. The last two rows show steps that leave the chord as
    /// it was.
    /// </summary>
    [Theory]
    [InlineData("M", "", "C", "4 7")]
    [InlineData("5", "5-", "C5(b5)", "6")]
    [InlineData("9", "9+", "C9(#9)", "4 7 10 3")]
    [InlineData("9", "add 9-", "Caddb9", "4 7 1")]
    [InlineData("13", "add", "Cadd13", "4 7 9")]
    [InlineData("7", "add 11+", "C7add#11", "4 7 10 6")]
    [InlineData("7", "add 11+ 5-", "C7(b5)add#11", "4 6 10 6")]
    [InlineData("6", "add 9+ 11-", "C6addb11", "4 7 9 4")]
    [InlineData("dim7", "add 5-", "Cdim7", "3 6 9")]
    [InlineData("m", "9+", "Cm", "3 7")]
    public void Chords_are_put_together(string rule, string steps, string name, string intervals)
    {
        var choice = new ChordChoice();
        // Choose takes a place in the table of rules, so the name is looked up first; a name that
        // is not there would pass -1.
        choice.Choose(Array.FindIndex(ChordUtil.Instance.chordRuleBuildInArr, r => r.ruleName == rule));
        // An empty text gives no steps at all. In "11+" the last character is the sign and the
        // rest the degree, so it calls ToggleAltered(11, 1).
        foreach (string step in steps.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            if (step == "add") choice.ToggleAdd();
            else choice.ToggleAltered(int.Parse(step[..^1]), step[^1] == '+' ? 1 : -1);
        Assert.Equal(name, choice.Name);
        Assert.Equal(intervals, string.Join(' ', choice.Intervals));
    }

    /// <summary>
    /// The root counts semitones from C and the intervals count from the root, so 9 with "3 7" is A
    /// minor. Frets start with the highest string; -1 is a silent one.
    /// </summary>
    [Theory]
    [InlineData(6, 9, "3 7", "0 1 2 2 0 0")]
    [InlineData(6, 0, "4 7 10", "0 1 3 2 3 -1")]
    [InlineData(6, 4, "3 7", "0 0 0 2 2 0")]
    [InlineData(4, 5, "4 7", "0 1 0 2")]
    public void The_shape_that_everybody_learns_comes_first(int strings, int root, string intervals, string frets)
    {
        room.Enter();
        ChordFretboard.create();
        var shapes = new ChordShapes("", strings, root, [.. intervals.Split(' ').Select(int.Parse)]);
        // The shape has to lead at least one of the four difficulties, not a particular one. Empty
        // difficulties are filtered out, since taking their first shape would throw.
        Assert.Contains(frets, Enumerable.Range(0, 4).Where(i => shapes.Of(i).Count > 0)
            .Select(i => string.Join(' ', shapes.Of(i)[0].fretArr)));
    }

    [Fact]
    public void Shapes_go_up_the_neck_and_the_usual_one_takes_the_second_place_on_its_way_to_the_top()
    {
        room.Enter();
        ChordFretboard.create();
        var shapes = new ChordShapes("C7", 6, 0, [4, 7, 10]);
        foreach (IReadOnlyList<ChordNodeInfor> difficulty in Enumerable.Range(0, 4).Select(shapes.Of).Where(list => list.Count > 0))
        {
            // The usual shape leads every difficulty that has shapes at all, whatever its place on
            // the neck, which is why the order is checked only from the second shape on.
            Assert.Equal([0, 1, 3, 2, 3, -1], difficulty[0].fretArr);
            // A shape's place is its lowest pressed fret. Open strings (0) and silent ones (-1)
            // are left out, so [0, 1, 3, 2, 3, -1] stands at 1.
            int[] places = [.. difficulty.Skip(1).Select(shape => shape.fretArr.Where(fret => fret > 0).Min())];
            Assert.Equal(places.Order(), places);
            Assert.Equal("0 - C7", difficulty[0].name);
        }
    }

    /// <summary>
    /// Pitches run from low to high, the reverse of fretArr. The silent lowest string adds nothing;
    /// the next one is open at 45, so fret 3 gives 48, and the open highest string gives 64.
    /// </summary>
    [Fact]
    public void Silent_strings_are_not_strummed() =>
        Assert.Equal([48, 52, 55, 60, 64], ChordUtil.Pitches(new ChordNodeInfor { fretArr = [0, 1, 0, 2, 3, -1] }));

    sealed class Loudness : ISampleTap
    {
        public float Peak { get; set; }
        /// <summary>
        /// Keeps the largest absolute sample of both channels. It never falls again, so one tap
        /// measures one stretch of sound.
        /// </summary>
        public void Hear(ReadOnlySpan<float> stereo) { foreach (float x in stereo) Peak = Math.Max(Peak, Math.Abs(x)); }
    }

    [Fact]
    public void A_child_looks_a_chord_up_and_finds_its_name_by_frets()
    {
        room.Enter();
        child = room.Child;
        room.TapTool("吉他和弦");
        // The scene opens with C already chosen; its name on the screen is the sign that it is
        // ready.
        child.WaitUntil(() => child.Sees("ChordName") && child.Read("ChordName") == "C", "chord");
        child.Wait(0.5f);
        room.TakePicture("chords guide");
        child.Tap("Guide");
        room.TakePicture("chords 0");
        AssertEdges("HandPlace", 225, 40, 800, 232.6f);
        AssertTops(title: 232.6f, grid: 272.6f, side: 40);
        // One chord type is as high as one of the twelve roots, so the two lists line up.
        Assert.Equal(child.Find("RootList").Rect.Size.y / 12, child.Find("List/m").Rect.Size.y, 0.01f);
        // Picking moves the title from 232.6 to 200 and the side panel from 40 to 200; the grid
        // stays 40 below the title. A second tap must bring back the first layout exactly.
        child.Tap("Simulator");
        child.Wait(0.6f);
        room.TakePicture("chords 0 picking");
        AssertEdges("HandPlace", 225, 40, 800, 232.6f);
        AssertTops(title: 200, grid: 240, side: 200);
        child.Tap("Simulator");
        child.Wait(0.6f);
        AssertTops(title: 232.6f, grid: 272.6f, side: 40);
        var show = child.Find("Show").Get<Dropdown>();
        show.Value = ChordLibraryHandCtr.FullScreen;
        child.Wait(1);
        AssertEdges("HandPlace", -105, 40, 800, 449.8f);
        room.TakePicture("chords full");
        child.Tap("Simulator");
        child.Wait(0.6f);
        // Chords can be added while the hand is shown and picking is on; hiding the hand, just
        // below, ends that as well.
        Assert.True(child.Sees("HandPlace/Hand") && SimulateFingerboardData.Instance.canAddChordInfor);
        room.TakePicture("chords full picking");
        show.Value = ChordLibraryHandCtr.Hidden;
        Assert.False(SimulateFingerboardData.Instance.canAddChordInfor);
        var hand = SceneObject.FindComponent<ChordLibraryHandCtr>();
        // The first click brings the hidden hand back, and the second is made from there.
        hand.OnShowClick();
        Assert.True(child.Sees("HandPlace/Hand"));
        hand.OnShowClick();
        child.Wait(0.6f);
        child.Tap("Roots/A");
        child.Tap("List/m");
        Assert.Equal("Am", child.Read("ChordName"));
        // Anything still ringing from earlier taps would count towards the peak, so three seconds
        // pass before the tap is added.
        child.Wait(3);
        var sound = new Loudness();
        AudioSystem.Mixer.AddTap(sound);
        child.Tap("01➜Shape(Clone)");
        child.Wait(0.5f);
        AudioSystem.Mixer.RemoveTap(sound);
        // The threshold only tells sound from silence; it says nothing about the right notes,
        // which the test for Pitches covers.
        Assert.True(sound.Peak > 0.03f, $"The chord sounds at {sound.Peak}.");
        Assert.False(child.Sees("Hand"));
        room.TakePicture("chords 1 am");
        AssertTops(title: 40, grid: 80, side: 40);
        child.Tap("Difficulties/4");
        room.TakePicture("chords 2 hard");
        // The key must go down and up again to count as one press. It clears both the name and the
        // shapes.
        Keys.Feed("A", true);
        Keys.Feed("A", false);
        child.Wait(0.2f);
        Assert.Equal("", child.Read("ChordName"));
        Assert.False(child.Sees("01➜Shape(Clone)"));
        room.TakePicture("chords 2 cleared");
        // Clearing leaves the root in place: choosing only the type 7 gives A7, not C7.
        child.Tap("List/7");
        Assert.Equal("A7", child.Read("ChordName"));

        child.Tap("Switch");
        child.Wait(0.3f);
        room.TakePicture("chords 3 frets");
        // Strings start open. A tap at fret 0 silences an open string, which is why the lowest one
        // reads -1 in the frets told further down.
        Assert.Equal("O", child.Read("Plate/Marks"));
        // C: the second string from the bottom at 3, then 2, open, 1, open.
        Press(0, 0);
        Press(1, 3);
        Press(2, 2);
        Press(4, 1);
        // The name is now found from the frets alone: silent, 3, 2, open, 1, open from the lowest
        // string up.
        Assert.Equal("C", child.Read("ChordName"));
        room.TakePicture("chords 4 found");
        AssertEdges("ChordPanel", 0, 40, 475, 449.8f);
        show.Value = ChordLibraryHandCtr.FullScreen;
        child.Wait(1);
        room.TakePicture("chords 5 full");
        AssertEdges("HandPlace", 0, 40, 800, 449.8f);
        show.Value = ChordLibraryHandCtr.Split;
        child.Wait(1);
        room.TakePicture("chords 6 split");
        child.Tap("Simulator");
        child.Wait(0.6f);
        room.TakePicture("chords 7 picking");
        AssertEdges("EggingPanel", 475, 200, 800, 449.8f);
        child.Tap("Simulator");
        child.Wait(0.6f);
        // No hand reaches from the first fret to the sixth; the tap is told all the same.
        string told = null;
        // The handler receives the frets from the lowest string up, the reverse of fretArr, and
        // the tapped point with strings counted from 1.
        child.Find("Plate").Get<DrawGuitarPlate>().onClickCall += (frets, point) =>
            told = $"{string.Join(' ', frets)} at {point.x} {point.y}";
        // Press counts strings from 0, so 3 here is told as 4. The frets still read 0 for that
        // string, which shows that the tap was refused.
        Press(3, 6);
        Assert.Equal("-1 3 2 0 1 0 at 4 6", told);
        child.Tap("Clear");
        Assert.Equal("", child.Read("ChordName"));

        child.Tap("BackButton");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Three chords are picked, put in another order by dragging and then played twice, once
    /// without a beat and once against it. The instrument type must be set before the tool opens.
    /// </summary>
    [Fact]
    public void Picked_chords_are_sorted_and_pressed_on_the_simulator_freely_and_in_time()
    {
        room.Enter();
        child = room.Child;
        ApplicationData.Instance.instrumentType = InstrumentType.ukulele;
        room.TapTool("模拟指板");
        child.Find("PickTip");
        foreach (string root in new[] { "C", "D", "F" })
        {
            child.Tap("Roots/" + root);
            child.Wait(0.6f);
            child.Tap("00➜Shape(Clone)");
        }
        Vector2 from = Child.PlaceOf(child.Find("Picked0"));
        Touches.Feed(0, from, TouchPhase.Began);
        // The finger rests before it moves, so that the touch is taken as picking the chord up and
        // not as a plain swipe.
        child.Wait(0.4f);
        // The finger reaches the middle of the view at step 16 and goes on to 21/16 of the way,
        // past it. The last step lifts the finger there, which drops the chord at the end.
        for (int i = 1; i <= 21; i++)
        {
            Touches.Feed(0, from + (Child.PlaceOf(child.Find("PickedView")) - from) * (i / 16f),
                i < 21 ? TouchPhase.Moved : TouchPhase.Ended);
            child.Wait(0.02f);
        }
        child.Wait(0.5f);
        room.TakePicture("simulator 0 picked");
        child.Tap("Picked0/close");
        child.Wait(0.5f);
        // Dragging the first chord turns C, D, F into D, F, C; closing the new first one then
        // leaves F and C.
        Assert.Equal(["F", "C"], SimulateFingerboardData.Instance.selectChordNodeList.Select(chord => chord.name));

        child.Tap("Entrance/Go");
        child.Tap("freedom");
        room.TakePicture("simulator 1 mode");
        child.Tap("ok");
        child.Tap("Point2");
        child.Wait(3);
        child.Drag(child.Find("Strum"), Child.PlaceOf(child.Find("Strum")) + new Vector2(0, 250));
        room.TakePicture("simulator 2 free");
        child.Tap("Point4");
        child.Find("Point1");
        child.Tap("Settings");
        child.Wait(0.6f);
        child.Tap("SetPanel/Quit");

        child.Tap("fixation");
        child.Tap("ok");
        child.Tap("Play");
        var scene = SceneObject.FindComponent<SimulateFingerboardScene>();
        // F early, C on the beat, the last C late; the other three pass by.
        foreach ((int at, string points) in new[] { (200, "2 4"), (725, "1"), (2220, "1") })
        {
            // The positions are scroll distances and not times, so each tap meets the chord at the
            // same place however fast the frames come.
            child.WaitUntil(() => scene.Scrolled > at, "the chord");
            foreach (string point in points.Split(' ')) child.Tap("Point" + point);
        }
        room.TakePicture("simulator 3 timed");
        child.Wait(6);
        room.TakePicture("simulator 4 result");
        SimulateFingerboardData data = SimulateFingerboardData.Instance;
        Assert.Equal(150, data.resultScores);
        Assert.Same(ResourceManager.getSprite("Result/F"), child.Find("Level").Get<Image>().Sprite);
        // The shares count pressed chords only: one F and two C make 1/3 and 2/3, and the three
        // that passed by are left out.
        Assert.Equal([new("F", 1 / 3f), new("C", 2 / 3f)], data.resultDicList);

        // A longer one that was read to its end begins with its first row the next time.
        data.resultDicList = [.. Enumerable.Repeat(data.resultDicList[0], 12)];
        var result = SceneObject.FindComponent<SimulateResultPanel>();
        UIWarpContent rows = result.Object.GetInChildren<UIWarpContent>();
        // The first round scrolls to the bottom and the second checks that Show goes back to the
        // top. One round alone would start at the top anyway.
        for (int i = 0; i < 2; i++)
        {
            result.Show();
            child.Wait(0.1f);
            Assert.Equal(0, rows.content.AnchoredPosition.y);
            rows.scrollRect.NormalizedPosition = Vector2.zero;
            child.Wait(0.1f);
        }
        child.Tap("Card/Close");
        child.Wait(0.5f);
        child.Tap("Play");
        child.Wait(4);
        // The earlier round scrolled past 2220, so a value below 400 shows that the track began
        // again.
        Assert.True(!child.Sees("ResultQuit") && scene.Scrolled < 400);
        child.Tap("Settings");
        child.Wait(0.6f);
        child.Tap("SetPanel/Quit");
        child.Tap("ModePanel/Panel/close");
        child.Tap("BackButton");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void On_a_touch_screen_a_guitar_chord_needs_all_its_fingers_at_once()
    {
        room.Enter();
        child = room.Child;
        ApplicationData.Instance.instrumentType = InstrumentType.guitar;
        room.TapTool("模拟指板");
        child.Find("PickTip");
        var data = SimulateFingerboardData.Instance;
        // The chord goes straight into the data, without the picking screen. Its two pressed
        // strings are the fourth and the fifth, hence Point4 and Point5 below.
        data.AddChordNodeInfor(new ChordNodeInfor
        {
            name = "Em",
            baseFret = 1,
            fretArr = [0, 0, 0, 2, 2, 0],
            fingerArr = [0, 0, 0, 3, 2, 0],
        });
        child.Wait(0.6f);
        child.Tap("Entrance/Go");
        child.Tap("fixation");
        child.Tap("ok");
        child.Tap("Settings");
        child.Wait(0.6f);
        child.Find("Speed").Get<Slider>().Value = 1;
        room.TakePicture("simulator 5 guitar");
        child.Tap("Play");
        var scene = SceneObject.FindComponent<SimulateFingerboardScene>();
        // The finger's number is also the number of the point it touches. The short wait lets the
        // scene take in each phase before the next one.
        void Touch(int finger, TouchPhase phase)
        {
            Touches.Feed(finger, Child.PlaceOf(child.Find("Point" + finger)), phase);
            child.Wait(0.05f);
        }
        // The first chord one finger after the other, the second with both.
        child.WaitUntil(() => scene.Scrolled > 100, "the first chord");
        // The screen is 8.3 by 4.7 inches, so the neck has about half its size.
        Assert.Equal(1.25f * 380 * 4.1f * 160 / 1334, child.Find("Point5").Rect.AnchoredPosition.x, 0.01f);
        // The subtraction leaves 209 units for the height of the neck.
        Assert.Equal(750 - 120 - 39 - 382, child.Find("Wood").Rect.Size.y);
        // Each finger is lifted before the next comes down, so the two are never on the neck
        // together.
        foreach (int finger in new[] { 4, 5 })
        {
            Touch(finger, TouchPhase.Began);
            Touch(finger, TouchPhase.Ended);
        }
        child.WaitUntil(() => scene.Scrolled > 720, "the second chord");
        // With the phases in the outer loop both fingers are down before either is lifted.
        foreach (TouchPhase phase in new[] { TouchPhase.Began, TouchPhase.Ended })
        {
            Touch(4, phase);
            Touch(5, phase);
        }
        // At the usual speed the rest would take 20 seconds.
        child.WaitUntil(() => child.Sees("Level"), "the result", 15);
        // The total equals the best score of a single chord, so the first one, pressed finger by
        // finger, added nothing.
        Assert.Equal(ChordObj.BestScore, data.resultScores);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_connected_ukulele_lights_the_chosen_chord()
    {
        room.Enter();
        child = room.Child;
        ApplicationData.Instance.instrumentType = InstrumentType.ukulele;
        Devices.MadeUkulele ukulele = new();
        BLEHelper link = BLEHelper.instance;
        // Connecting is left to the discovery event. The handler comes off once the link stands,
        // because the helper is shared and would otherwise connect again in later scans.
        link.onDeviceDiscoved += link.ConnectToDevice;
        link.StartScan();
        child.WaitUntil(() => link.isConnected, "the instrument");
        link.onDeviceDiscoved -= link.ConnectToDevice;
        try
        {
            StgComm.CSceneManager.Open("ChordLibraryScene", []);
            child.Tap("Roots/F");
            child.Wait(0.5f);
            // The frame sent for the chosen F is kept before the lights go off. Lighting frets 0 1
            // 0 2 by hand must then end in an equal frame.
            byte[] lit = ukulele.Frames[^1];
            link.TurnOffAllLight();
            child.Wait(0.5f);
            link.TurnOnLight(4, new sbyte[] { 0, 1, 0, 2 }, false, 0);
            child.Wait(0.5f);
            Assert.Equal(ukulele.Frames[^1], lit);
        }
        finally
        {
            link.DisconnectAll();
        }
    }

    /// <summary>Left, top, right and bottom, from the upper left corner of a screen that is 800 wide.</summary>
    float[] EdgesOf(string path)
    {
        // Screen rectangles grow upwards from their lower edge, so distances from the top are
        // taken from the screen's upper edge. Scaling to a width of 800 makes them independent of
        // the window: a screen of 1334 by 750 ends at 750 * 800 / 1334 = 449.8.
        Rect screen = UIWarpContentItem.RectTransToScreenPos(child.Find("ChordLibrary").Rect);
        Rect part = UIWarpContentItem.RectTransToScreenPos(child.Find(path).Rect);
        float left = part.x - screen.x, bottom = screen.y + screen.height - part.y;
        return [.. new[] { left, bottom - part.height, left + part.width, bottom }.Select(edge => edge * 800 / screen.width)];
    }

    static bool IsNear(float wanted, float seen) => Math.Abs(wanted - seen) < 0.3f;

    void AssertEdges(string path, params float[] edges) => Assert.Equal(edges, EdgesOf(path), IsNear);

    /// <summary>
    /// Index 1 of the edges is the top.
    /// </summary>
    void AssertTops(float title, float grid, float side) =>
        Assert.Equal([title, grid, side], new[] { "TitleBar", "Shapes", "LeftPanel" }.Select(path => EdgesOf(path)[1]), IsNear);

    /// <summary>
    /// Taps a string, counted from 0 at the left, at a fret. Fret 0 lies above the neck at 35;
    /// others are hit in the middle of their field, so fret 3 is at 70 + 76 * 2.5 = 260. There must
    /// be at least two strings, as the spacing divides by strings - 1.
    /// </summary>
    void Press(int s, int fret, int strings = 6)
    {
        UiRect plate = child.Find("Plate").Rect;
        float x = 60 + (plate.Size.x - 93) * s / (strings - 1), y = fret == 0 ? 35 : 70 + 76 * (fret - 0.5f);
        // Tap wants fractions of the plate's size with y from the bottom, while y was measured
        // from the top.
        child.Tap("Plate", x / plate.Size.x, 1 - y / plate.Size.y);
    }
}
