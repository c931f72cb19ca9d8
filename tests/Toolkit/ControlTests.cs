/*
 * Drives the kit's controls the way a user or a frame loop would and checks what they report.
 * KitWorld supplies the canvas, the fingers and the engine clock; most controls' callbacks write
 * words into world.Told, and world.Take joins and empties that log for a single comparison. xUnit
 * builds a new instance for each test, so every test starts with its own world and disposes it
 * afterwards. Screen, touches and time are static engine state, which is why the class belongs to
 * the "stage" collection, whose tests never run side by side.
 */
using CSAppScripts;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Toolkit;

[Collection("stage")]
public sealed class ControlTests : IDisposable
{
    readonly KitWorld world = new();

    public void Dispose() => world.Dispose();

    /// <summary>
    /// A turn of 355 degrees against the clock earns the passing tip and then the success callback.
    /// A turn of 200 degrees, or of 355 the other way, earns only the retry tip. The last retry tip
    /// in each row comes from the second press.
    /// </summary>
    [Theory]
    [InlineData(-1, 355, "你是家长 passed 请重试")]
    [InlineData(-1, 200, "请重试 请重试")]
    [InlineData(1, 355, "请重试 请重试")]
    public void Only_a_turn_against_the_clock_passes_the_gate_and_a_press_after_it_does_not(int clockwise, int degrees, string told)
    {
        CircleSlier gate = BuiltIn.LoadGo("Prefabs/CircleSlier", world.Layer).Get<CircleSlier>();
        gate.showTip = world.Told.Add;
        gate.successCallBack = () => world.Told.Add("passed");
        // Angle 0 lies left of the middle and 90 above it, because x is the negative cosine and y
        // the sine. Growing angles therefore run clockwise, and a factor of -1 reverses the track.
        Vector2 On(float angle) =>
            KitWorld.Middle(gate.Rect) + new Vector2(-MathF.Cos(angle * MathF.PI / 180), MathF.Sin(angle * MathF.PI / 180)) * 173;

        // One point every 5 degrees, each in its own frame: 355 / 5 gives 71 points ending at 355
        // degrees, 200 / 5 gives 40.
        world.Finger([.. Enumerable.Range(1, degrees / 5).Select(step => On(clockwise * step * 5))]);
        // The finger presses again but stays on one spot, so this press must earn a retry tip even
        // when the turn before it passed.
        world.Finger([On(30), On(30), On(30)]);
        Assert.Equal(told, world.Take());
    }

    [Fact]
    public void The_calendar_steps_swipes_and_reports_the_tapped_day()
    {
        SceneObject panel = BuiltIn.LoadGo("Prefabs/CalendarPanel", world.Layer);
        CalendarManager.OpenSliderMode(panel, 100);
        CalendarManager calendar = CalendarManager.Get(panel);
        calendar.clickDay = day => world.Told.Add($"{day.Year}-{day.Month}-{day.Day}");
        Transform grid = panel.Transform.Find("Bg/DayGrid");
        Button next = panel.Transform.Find("Bg/TitleBg/Month/down").Get<Button>();
        world.Stage.Step();
        // Stepping on by a month is locked when the calendar opens and becomes possible once the
        // year button has moved it.
        Assert.False(next.Interactable);
        UiRect mark = panel.GetAllInChildren<UiRect>().Find(rect => rect.Name == "EffectImg");
        Assert.Equal(mark.Get<Image>().Sprite.Pixels.Size, mark.Size);
        world.Tap(panel.Transform.Find("Bg/TitleBg/Year/up"));
        Assert.True(next.Interactable);

        // March 2020 begins on a Sunday and needs every cell.
        calendar.ShowCalendar(new DateTime(2020, 3, 31));
        // The cells run from Monday, so a first day on a Sunday falls in cell 6 and the 31st in
        // cell 6 + 30 = 36.
        Assert.Equal("31", grid.Child(36).Find("Text").Get<Text>().Value);
        // A swipe to the right goes back one month. February 2020 has no 31st, so the chosen day
        // drops to the 29th, which the first press on OkBtn reports.
        world.Drag(KitWorld.Middle(grid.Child(15)), 250, 0);
        world.Tap(calendar.OkBtn.Transform);
        // February 2020 begins on a Saturday, which puts the 1st in cell 5. Cell 4 lies before the
        // month, so tapping it adds no report and leaves the 1st chosen.
        world.Tap(grid.Child(5));
        world.Tap(grid.Child(4));
        world.Tap(calendar.OkBtn.Transform);
        Assert.Equal("2020-2-29 2020-2-1", world.Take());
    }

    [Fact]
    public void A_second_finger_takes_a_drag_over_and_the_first_box_stays()
    {
        Camera camera = new SceneObject("Camera").Add<Camera>();
        // Half the screen's height as the view's half height, with the camera over the screen's
        // middle, makes one world unit equal one pixel. Finger positions and box positions can
        // then be compared directly.
        camera.HalfHeight = Platform.ScreenHeight / 2f;
        camera.Transform.Position = new(Platform.ScreenWidth / 2f, Platform.ScreenHeight / 2f);
        UiRect[] boxes = [Box(200), Box(600)];
        world.Stage.Step();
        Finger(0, 200, TouchPhase.Began);
        Finger(0, 250, TouchPhase.Moved);
        Finger(1, 600, TouchPhase.Began);
        // Finger 1 has taken the drag over by now, so this move and the lift of finger 0 must not
        // shift the first box, which stays at 250 instead of going to 300.
        Finger(0, 300, TouchPhase.Moved);
        Finger(1, 700, TouchPhase.Moved);
        Finger(0, 300, TouchPhase.Ended);
        Finger(1, 750, TouchPhase.Moved);
        Assert.Equal([250, 750], boxes.Select(box => MathF.Round(box.Position.x)));
        Finger(1, 750, TouchPhase.Ended);
        Assert.Equal("200-e03_lift 600-e03_lift", world.Take());

        void Finger(int id, float x, TouchPhase phase)
        {
            // The touch is only queued here; the frames run afterwards let the drag code see this
            // phase before the next one is fed.
            Touches.Feed(id, new(x, 300), phase);
            world.Stage.Run(0.1f);
        }

        UiRect Box(float x)
        {
            UiRect box = new SceneObject("Box", typeof(Image)).Rect;
            box.SetParent(world.Layer, false);
            box.Position = new(x, 300);
            RectTransform_DragEvent.AddDragEvent(box, box, camera, (what, pressed, _) =>
            {
                // The log names the place where the finger went down, not where it was lifted: 200
                // and 600, although the lifts happen at 300 and 750. Recording clicks as well
                // would expose a drag mistaken for a tap.
                if (what is EFingerEvent.e03_lift or EFingerEvent.e04_click) world.Told.Add($"{pressed.x:0}-{what}");
            });
            return box;
        }
    }

    [Fact]
    public void The_last_drag_is_known_until_its_own_object_is_gone()
    {
        SceneObject[] boxes = [.. new[] { 200, 600 }.Select(x =>
        {
            UiRect box = new SceneObject("Box", typeof(Image)).Rect;
            box.SetParent(world.Layer, false);
            box.Position = new(x, 300);
            // The event data is static and shared by all listeners, so the text pairs the box's
            // own x with the x of the drag that has just ended: the first box gives 200 + 0, the
            // second 600 + 90.
            DragListener.Get(box.Object).onEndDrag = _ => world.Told.Add($"{x} {DragListener.pointEventData.Position.x:0}");
            return box.Object;
        })];
        world.Stage.Step();
        world.Drag(KitWorld.Middle(boxes[0].Transform), 0, 60);
        world.Drag(KitWorld.Middle(boxes[1].Transform), 90, 0);
        Assert.Equal("200 200 600 690", world.Take());
        // The data belongs to the second box's drag by now. Destroying the first box must leave it
        // alone, and only the end of the second may clear it.
        EngineObject.DestroyNow(boxes[0]);
        Assert.Equal(690, DragListener.pointEventData.Position.x, 1f);
        EngineObject.DestroyNow(boxes[1]);
        Assert.Null(DragListener.pointEventData);
    }

    [Fact]
    public void Only_what_lies_under_the_guides_hole_can_be_tapped()
    {
        UiRect page = world.Page("Guide");
        GuideMask mask = page.Object.GetInChildren<GuideMask>();
        mask.Init();
        // From here the hole lies over "Here". Both buttons get a handler and a tap, so a mask
        // that let everything through would add "Beside" to the log.
        mask.Play((UiRect)page.Find("Here"));
        foreach (string name in (string[])["Here", "Beside"])
        {
            page.Find(name).Get<Button>().Clicked.Add(() => world.Told.Add(name));
            world.Tap(page.Find(name));
        }
        Assert.Equal("Here", world.Take());
    }

    /// <summary>
    /// The expected reds follow the quad's vertices: lower left, upper left, upper right, lower
    /// right. Vertical colouring thus lights the two in the middle, horizontal colouring the first
    /// two. A height of 0 leaves no span to blend over, and all four keep their 255.
    /// </summary>
    [Theory]
    [InlineData(Gradient.Arrangement.Vertical, 10, "0 255 255 0")]
    [InlineData(Gradient.Arrangement.Horizontal, 10, "255 255 0 0")]
    [InlineData(Gradient.Arrangement.Vertical, 0, "255 255 255 255")]
    public void A_gradient_has_its_top_colour_above_or_at_the_left(Gradient.Arrangement arrangement, float height, string reds)
    {
        var mesh = new MeshBuilder();
        mesh.AddQuad(new Rect(0, 0, 10, height), default, Color.white);
        new Gradient { arrangement = arrangement }.ModifyMesh(mesh);
        Assert.Equal(reds, string.Join(" ", mesh.Vertices.Select(vertex => vertex.Color.r)));
    }

    [Fact]
    public void A_figure_from_loose_files_idles_on_a_canvas_and_in_the_world()
    {
        string path = Platform.PackagedFolder + "/figures/zaze", png = path + ".png", json = path + ".json", atlas = path + ".atlas";
        Figure graphic = SkeletalAnimUtil.CreateSkeletalGraphic(png, json, atlas, world.Layer, "a");
        ClipPlayer[] players =
        [
            graphic.Player,
            SkeletalAnimUtil.CreateSkeletalAnimation(png, json, atlas, "b"),
            SkeletalAnimUtil.CreateSkeletalAnimator(png, json, atlas, "c"),
        ];
        world.Stage.Run(0.5f);
        // Adding 360 before the remainder brings negative angles into 0 to 359, so -40 reads as
        // 320. The first two players have started to idle by themselves, while the animator's hand
        // still rests at 0.
        Assert.Equal([320, 320, 0],
            players.Select(player => (int)MathF.Round(player.Transform.Find("root/body/hand").LocalEulerAngles.z + 360) % 360));
        // A file of the wrong kind in the place of the skeleton or the picture gives null and not
        // an exception.
        Assert.Null(SkeletalAnimUtil.CreateSkeletalAnimation(png, atlas, atlas, "no skeleton"));
        Assert.Null(SkeletalAnimUtil.CreateSkeletalAnimation(json, json, atlas, "no picture"));
    }

    [Fact]
    public void A_clip_on_a_higher_track_plays_beside_the_first_and_wins_where_both_move_one_thing()
    {
        // The figure stays inactive until its parts, clips and components are in place, so that
        // activating it finds them all.
        var root = new SceneObject("figure") { Active = false };
        Transform arm = new SceneObject("arm").Transform, leg = new SceneObject("leg").Transform;
        arm.SetParent(root.Transform, false);
        leg.SetParent(root.Transform, false);
        root.Add<ClipPlayer>().Clips =
        [
            new Clip { Name = "idle", Seconds = 9, Tracks = [Turned("arm", 10), Turned("leg", 20)] },
            new Clip { Name = "wave", Seconds = 0.3f, Tracks = [Turned("arm", 70)] },
        ];
        Figure figure = root.Add<Figure>();
        root.Active = true;

        // "wave" lasts 0.3 s and the run 1 s, so the clip ends well within it. Its callback must
        // come once, the arm must keep the 70 of the higher track, and the leg must still follow
        // "idle", which has no track for it in "wave" to compete with.
        UtilTools.PlayAnimation(figure, 1, "wave", () => world.Told.Add("ended"), true);
        world.Stage.Run(1);

        Assert.Equal((70, 20), (MathF.Round(arm.LocalEulerAngles.z), MathF.Round(leg.LocalEulerAngles.z)));
        Assert.Equal("ended", world.Take());

        static ClipTrack Turned(string node, float degrees) => new() { Part = node, Turn = [new Vector2(0, degrees)] };
    }

    [Fact]
    public void Each_turn_to_a_landscape_side_is_reported_once_until_a_side_is_fixed()
    {
        DeviceScreenUtils screen = DeviceScreenUtils.Instance;
        screen.AddListener(data => world.Told.Add($"{data.screenOrientation}"));
        world.Stage.Run(0.3f);
        // With 5 the side stays free, so the turns held afterwards are still reported, except for
        // 1, which is no landscape side. Setting 3 fixes the side, and the later turn to 4 goes
        // unreported.
        screen.SetScreenOrientation(5);
        screen.SetScreenOrientation(5);
        Hold(3, 4, 1, 4);
        screen.SetScreenOrientation(3);
        Hold(4, 3);
        Assert.Equal("3 3 4 4 3", world.Take());

        void Hold(params int[] sides)
        {
            foreach (int side in sides)
            {
                Platform.DeviceOrientation = side;
                world.Stage.Run(0.5f);
            }
        }
    }

    [Fact]
    public void A_body_that_lands_on_another_begins_and_ends_one_contact()
    {
        Body2D NewBody(string name, float y, bool isKinematic)
        {
            Body2D body = new SceneObject(name, typeof(OverlapBox), typeof(Body2D)).Get<Body2D>();
            body.Get<OverlapBox>().Size = Vector2.one;
            body.IsKinematic = isKinematic;
            body.MoveTo(new Vector2(0, y));
            return body;
        }
        NewBody("floor", 0, true);
        // Both boxes are one unit high, so they touch when their centres are 1 apart. Starting at
        // 1.5 leaves half a unit to fall.
        Body2D box = NewBody("box", 1.5f, false);
        int stays = 0;
        Colliter2DListener listener = Colliter2DListener.Get(box.Object);
        listener.onCollisionEnter = other => world.Told.Add("on " + other.Name);
        listener.onCollisionExit = other => world.Told.Add("off " + other.Name);
        listener.onCollisionStay = _ => stays++;
        world.Stage.Run(1);
        // Lifting the box far away ends the contact, and one step must be enough to report it. The
        // stay count shows that the contact held over many steps without beginning anew.
        box.MoveTo(new Vector2(0, 50));
        world.Stage.Step();
        Assert.Equal("on floor off floor", world.Take());
        Assert.True(stays > 20);
    }

    [Fact]
    public void Numbers_and_item_sizes_are_read_from_a_scripts_tables()
    {
        using var engine = new ScriptEngine(_ => null);
        LuaTable Table(string source) => (LuaTable)engine.DoString("return " + source)[0];
        // Reading starts at key 0, not at Lua's usual 1, and a numeric string is converted too. A
        // table without key 0 fails with a FormatException.
        Assert.Equal([7, 8, 9], UtilTools.ConvertLuaTableToIntArr(Table("{ [0] = 7, 8, '9' }")));
        Assert.Throws<FormatException>(() => UtilTools.ConvertLuaTableToIntArr(Table("{ 8, 9 }")));
        var list = new UIWarpContent();
        list.SetTable(Table("{ { width = 1, height = 2 }, { width = 3, height = 4 } }"), 1);
        Assert.Equal([(1, 2), (3, 4)], list.InfoList.Select(size => (size.Width, size.Height)));
    }

    [Fact]
    public void A_dropdown_with_a_new_list_shows_a_choice_of_that_list()
    {
        Dropdown dropdown = StgUI_NewUtils.GetNewUI<Dropdown>(world.Layer, "Songs");
        dropdown.Caption = StgUI_NewUtils.GetNewUI<Text>(dropdown.Transform, "Caption");
        dropdown.DropdownList(["one", "two", "three"]);
        dropdown.Value = 2;
        // Index 2 was valid among three choices, but the new list ends at index 1. The value is
        // pulled back to that last entry, and the caption follows.
        dropdown.DropdownList(["four", "five"]);
        Assert.Equal("five", dropdown.Caption.Value);
    }

    [Fact]
    public void A_saved_text_stays_in_the_data_folder()
    {
        using var folder = new Foundation.TempFolder();
        // The data folder lies one level inside the temporary one, so a name that climbs out with
        // "../" would still land where the test can look for it and where it gets cleaned up.
        Platform.DataFolder = Directory.CreateDirectory(folder.Path + "/data").FullName;
        UtilTools.saveStringFile("kept", "note");
        Assert.Equal("kept", UtilTools.getSavedString("note"));
        Assert.ThrowsAny<Exception>(() => UtilTools.saveStringFile("lost", "../note"));
        Assert.False(File.Exists(folder.Path + "/note"));
    }

    [Fact]
    public void A_count_in_keeps_its_tempo_whatever_the_frames()
    {
        AICountDownUtil countIn = new SceneObject("CountIn").Add<AICountDownUtil>();
        countIn.countDownText = new SceneObject("Count", typeof(UiRect)).Add<Text>();
        List<double> times = [];
        // A beat is 37 and a half frames long.
        countIn.Begin(tempo: 96, 4, 4, () => times.Add(Time.Now), (_, _) => times.Add(Time.Now));
        world.Stage.Run(3);

        Assert.Equal(5, times.Count);
        // Each time is measured from the first and not from its neighbour, so rounding to whole
        // frames must not add up: every beat may be late by one frame of about 0.017 s at most.
        Assert.All(times.Select((time, beat) => time - times[0] - beat * 0.625f), late => Assert.InRange(late, -0.001f, 0.017f));
    }
}
