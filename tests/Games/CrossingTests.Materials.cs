/*
 * Builds crossings from scores written on the spot and checks how boxes are made, named, moved and
 * judged. SceneOf writes a score to a file, Open puts such scenes in place of the sample's, and
 * WaitForBoxes holds the test until boxes can be moved. Tests then drag boxes as a child would, or
 * set them down directly with Float. Most end through the stars or by going back to the menu.
 * Enter comes first, because it creates the folder for the scores and empties the journal that is
 * counted at the end.
 */
using System.Text.Json.Nodes;
using CrossTheRiver;
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Games;

// Crossings with other scores and pictures than the sample's.
public sealed partial class CrossingTests
{
    const string Panel = "LessonCompleteNewPanel2", SampleLesson = "12201";
    const int Pitch = 1, Rhythm = 2;

    Child Child => room.Child;
    static string LessonFolder => LessonUtil.lessonPath(SampleLesson);

    void Enter()
    {
        room.Enter();
        room.Journal.Clear();
        // A fixed seed repeats the random choices from run to run, so a failure can be repeated
        // too.
        RandomSource.Seed(1);
        Directory.CreateDirectory(LessonFolder);
    }

    /// <param name="measures">Null for a score that is missing.</param>
    static JsonObject SceneOf(int gameType, string measures)
    {
        // A new name per scene keeps scores from overwriting each other. Without measures the path
        // is still handed out but leads to no file.
        string path = $"{LessonFolder}{Guid.NewGuid():N}.bgt";
        if (measures != null)
            File.WriteAllText(path, $"@Stave{{\\title \"a\" \\program 0}}\n@M{{\\time 4/4 \\tempo 160 \\key C}},\n{measures}");
        return new() { ["gameType"] = gameType, ["bgtUrl"] = path, ["isShowStave"] = 1 };
    }

    void Open(params JsonObject[] scenes)
    {
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(122).File));
        // The array becomes the parent of the scenes, so a scene object can be opened only once.
        sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0]["games"] = new JsonArray(scenes);
        GameCatalog.Open(122, null, new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString() });
    }

    void WaitForBoxes()
    {
        Child.WaitUntil(() => Child.Sees("box_0_0"), "boxes", 40);
        Child.Wait(1);
    }

    /// <summary>
    /// Expects exactly one reported result since Enter, with three stars. A second report would
    /// fail here as well.
    /// </summary>
    void ExpectStarsAndLeave()
    {
        Child.Find(Panel + "/View/Continue");
        Child.Wait(1.5f);
        Assert.Equal("3", Assert.Single(room.Journal.For("play_score"))["getStar"]);
        Child.Tap(Panel + "/View/Continue");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    /// <summary>How often the sound for a wrong answer begins.</summary>
    int CountErrorSounds(float seconds)
    {
        // Counts changes from silent to sounding, looked at every 0.05 seconds: off, on, on, off,
        // on makes two. A missing sound object counts as off, and a sound that already plays at
        // the first look counts as one.
        var (count, wasOn) = (0, false);
        for (double end = Time.Now + seconds; Time.Now < end; Child.Wait(0.05f))
        {
            bool isOn = Child.Look("mp3-effect_errorTips_mp3")?.Get<AudioSource>().IsPlaying ?? false;
            if (isOn && !wasOn) count++;
            wasOn = isOn;
        }
        return count;
    }

    [Fact]
    public void Scenes_that_cannot_be_played_are_skipped_and_rests_alone_let_the_figure_cross()
    {
        Enter();
        // An unknown type and a missing score drop out, which leaves one scene and the progress
        // 1/1. That one holds only rests, so there is no box to move.
        Open(SceneOf(7, "`1 `,c;"), SceneOf(Rhythm, null), SceneOf(Pitch, "`2 2 `,o o;"));
        Assert.Equal("1/1", Child.Read("m_gameProgressText"));
        const string Confirm = "tipsView/view/m_confirm2Button";
        Child.WaitUntil(() => SceneObject.Find(Confirm) != null, "dialog");
        // While the dialog is open the figure must not cross, so even after eight seconds there is
        // no result.
        Child.Wait(8);
        Assert.Empty(room.Journal.For("play_score"));
        Child.Tap(SceneObject.Find(Confirm));
        ExpectStarsAndLeave();
    }

    [Fact]
    public void The_teacher_ends_with_the_last_note()
    {
        Enter();
        Open(SceneOf(Pitch, "`4 4 4 4 `,c o d o; `1 `,o;"));
        Child.WaitUntil(() => Child.Sees("role/effect_bg"), "music", 40);
        double begin = Time.Now;
        Child.WaitUntil(() => !Child.Sees("role/effect_bg"), "its end");
        // At tempo 160 a beat lasts 0.375 seconds. The notes c, rest and d take three beats, so
        // the end is due at 1.125 seconds; the five beats of rest behind them must not count.
        Assert.Equal(3 * 60f / 160, Time.Now - begin, 0.05f);
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void Crates_show_the_rhythms_of_ordinary_songs_as_notes()
    {
        Enter();
        Open(SceneOf(Rhythm, "`8 4. 16 8. 4 `,c c c c c; `4. 4. 4 `,c c c; `4. 16 16 16 16 4. `,c c c c c c; `8 2 8 4 `,c c c c; `8 4 4 8 4 `,c c c c c;"));
        WaitForBoxes();
        room.TakePicture("crates");
        // The number agrees with a cut at each beat on which a note begins: 3 + 2 + 2 + 2 + 2. In
        // the second measure, for instance, the two dotted quarters share a crate because the
        // second one starts between beats.
        Assert.Equal(11, CrossTheRiverBox.boxList.Count);
        Assert.All(CrossTheRiverBox.boxList, box => Assert.True(Child.Sees(box.root.Name + "/m_text/m_icon"), $"{box} shows no notes."));
        room.Leave();
    }

    [Fact]
    public void Notes_that_changed_places_are_wrong_until_they_are_changed_back()
    {
        Enter();
        // In box names the first number is the position in the score, rests included, and the
        // second the tone within a chord. The a' is therefore 3, and the chord has 2_0 and 2_1.
        Open(SceneOf(Pitch, "`4 4 4 4 `,g o c'+e' a';"));
        WaitForBoxes();
        Child.Drag("box_0_0", "boxBg_0_0");
        Child.Wait(1.5f);
        RiverCrossing.DragTo(Child, 3, "boxBg_3_0");
        // The place is taken, so the boxes trade: box 3 travels to place 0.
        Child.Drag("box_0_0", "boxBg_3_0");
        Child.Wait(0.2f);
        // Touched on its way, it still arrives.
        Child.Tap("box_3_0");
        Child.Wait(1.5f);
        CrossTheRiverBox other = CrossTheRiverBox.boxListDic[3][0];
        Assert.Equal("boxBg_0_0", other.o_boxBg.ToString());
        Assert.Equal(other.o_boxBg.root.Position, other.root.Position);
        RiverCrossing.DragTo(Child, 2, "boxBg_2_0");
        Child.Drag("box_2_1", "boxBg_2_1");
        // The answer is judged when the last place is filled. Two boxes are wrong, yet the sound
        // may begin only once.
        Assert.Equal(1, CountErrorSounds(5));
        room.TakePicture("chord");
        room.SwitchWindow();
        // Box 3 stands on this place and goes back to its own through the same exchange, so one
        // drag puts both right.
        RiverCrossing.DragTo(Child, 0, "boxBg_0_0");
        ExpectStarsAndLeave();
    }

    [Fact]
    public void A_melody_of_three_octaves_and_the_hints_of_its_chords_can_be_read()
    {
        Enter();
        JsonObject scene = SceneOf(Pitch, "`4 4 4 4 `,c+e+g d' c''+e'' b'';");
        Open(scene);
        WaitForBoxes();
        // Hints are switched on in the shared data and on the places themselves; the picture and
        // the measurements need them visible.
        CrossTheRiverData.gameIsOpenTips = true;
        CrossTheRiverBoxBg.Tips(true);
        Child.Wait(0.1f);
        room.TakePicture("three octaves");
        Rect[] places = [.. CrossTheRiverBoxBg.boxBgList.Select(place => OnScreen(place.root.Find("m_bg")))];
        Rect[] hints = [.. CrossTheRiverBoxBg.boxBgList.Select(place => OnScreen(place.root.Find("m_tips")))];
        // Nothing may reach past the upper edge of the screen, which the highest notes come
        // closest to.
        Assert.All(places.Concat(hints), box => Assert.True(box.yMax < Platform.ScreenHeight));
        // Each hint lies on its own place or on none.
        Assert.All(hints.Index(),
            hint => Assert.DoesNotContain(places.Index(), place => place.Index != hint.Index && place.Item.Contains(hint.Item.Center)));
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void The_names_of_twelve_short_notes_fit_on_their_boxes()
    {
        Enter();
        Open(SceneOf(Pitch, "`4 8 8 8 8 8 8 `,e e g a c' c' a; `4 8 8 2 `,g g a g; `1 `,e;"));
        WaitForBoxes();
        room.TakePicture("short notes");
        Text[] names = [.. CrossTheRiverBox.boxList.Select(box => box.root.Find("m_text").Get<Text>())];
        Assert.Equal(12, names.Length);
        // Names must keep a size of at least 14 and leave more than 6 units of the box's width
        // free, so shrinking the text without limit is no way to pass.
        Assert.All(names, name => Assert.True(name.Size >= 14 && name.PreferredWidth < name.Transform.Parent.Object.Rect.Size.x - 6));
        room.Leave();
    }

    /// <summary>
    /// Turns two opposite corners of a part into screen points and spans a rectangle between them,
    /// so that parts with different parents can be compared.
    /// </summary>
    static Rect OnScreen(Transform part)
    {
        var box = (UiRect)part;
        Vector2 At(Vector2 corner) => UiSpace.WorldToScreen(Camera.Main, box.ToWorldPoint(corner));
        Vector2 from = At(new(box.LocalRect.x, box.LocalRect.y)), to = At(new(box.LocalRect.xMax, box.LocalRect.yMax));
        return new Rect(from.x, from.y, to.x - from.x, to.y - from.y);
    }

    [Fact]
    public void A_wrong_order_sounds_once_and_a_picture_of_the_material_is_used()
    {
        Enter();
        JsonObject scene = SceneOf(Rhythm, "`4 2. `,c c;");
        // A picture of the screen serves as the crate. Its width is that of the screen, which is
        // how the check below recognises it.
        File.WriteAllBytes(LessonFolder + "crate.png", Drawing.TakePicture().ToPng());
        scene["art"] = new JsonObject { ["rhythm_BoxImg_png"] = LessonFolder + "crate.png" };
        int width = Platform.ScreenWidth;
        Open(scene);
        WaitForBoxes();
        Assert.Equal(width, Child.Find("box_0_0/m_bg").Get<Image>().Sprite.Pixels.width);
        // Both boxes are let go 70 above the other one's place. Lengths of one and three beats
        // make the order plainly wrong.
        RiverCrossing.DragTo(Child, 1, "boxBg_0_0", above: 70);
        Child.Wait(4);
        Child.Drag(Child.Find("box_0_0"), Child.PlaceOf(Child.Find("boxBg_1_0")) + Vector2.up * 70);
        Assert.Equal(1, CountErrorSounds(12));
        SceneObject.FindComponent<GRhythm_CrossTheRiver>().currScene.test_FastComplete(false);
        ExpectStarsAndLeave();
    }

    [Fact]
    public void A_note_beside_the_octave_that_it_sounds_in_has_the_picture_of_its_own()
    {
        Enter();
        // Written c flat sounds as the b below, and written b sharp as the c above. The pictures
        // are given for steps 1 and 7 of octave 0, so they are found only if the written note
        // decides; otherwise the text would be shown.
        JsonObject scene = SceneOf(Pitch, "`2 2 `,cb b#;");
        string picture = LessonFolder + "note.png";
        File.WriteAllBytes(picture, Drawing.TakePicture().ToPng());
        scene["art"] = new JsonObject { ["pitch_octave_0_1_png"] = picture, ["pitch_octave_0_7_png"] = picture };
        Open(scene);
        WaitForBoxes();
        foreach (string box in (string[])["box_0_0", "box_1_0"]) Assert.False(Child.Sees(box + "/m_text"));
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Two_boxes_that_are_pushed_onto_each_other_trade_places()
    {
        Enter();
        Open(SceneOf(Rhythm, "`4 8 8 4 4 `,c c c c c; `4 4 2 `,c c c;"));
        WaitForBoxes();
        // Places 5 and 6 receive each other's boxes, a half note and a quarter, so the order is
        // wrong by this one pair. Pushing one onto the other must be enough to finish.
        Float([0, 1, 2, 3, 4, 6, 5]);
        Child.WaitUntil(() => CrossTheRiverBox.boxList.All(box => box.dragIsEnd), "calm");
        Child.Wait(1);
        Child.Drag("box_6_0", "box_5_0");
        ExpectStarsAndLeave();
    }

    /// <summary>
    /// Sets boxes down without dragging: order[place] is the index of the box for that place. Each
    /// is marked as dragged and not yet at rest before it is sent to its target, and the caller has
    /// to wait until it arrives.
    /// </summary>
    static void Float(int[] order)
    {
        foreach ((int place, int index) in order.Index())
        {
            CrossTheRiverBox box = CrossTheRiverBox.boxListDic[index][0];
            (box.isDragged, box.dragIsEnd) = (true, false);
            box.root.Position = CrossTheRiverBoxBg.boxBgList[place].root.Position;
            box.SetToTargetPosi(Vector3.zero, false, null);
        }
    }

    /// <summary>
    /// One and eight boxes are tried, as a single one and a long row strain the layout differently.
    /// </summary>
    [Theory, InlineData(1), InlineData(8)]
    public void Whole_notes_wait_on_the_screen_and_have_room_between_the_banks(int count)
    {
        Enter();
        Open(SceneOf(Rhythm, string.Concat(Enumerable.Repeat("`1 `,c; ", count))));
        WaitForBoxes();
        room.TakePicture(count + " whole notes");
        // Half of the 1334 wide layout is 667, so each box's left edge must lie on the screen and
        // in its left half.
        Assert.All(CrossTheRiverBox.boxList, box => Assert.InRange(box.root.LocalPosition.x - box.root.Size.x / 2, -668, 0));
        Float([.. Enumerable.Range(0, count)]);
        ExpectStarsAndLeave();
    }

    [Fact]
    public void Twelve_boxes_can_all_be_reached()
    {
        Enter();
        Open(SceneOf(Rhythm, "`4 8 8 4 4 `,c c c c c; `4 4 8 8 4 `,c c c c c; `8 8 4 4 4 `,c c c c c;"));
        WaitForBoxes();
        Child.Wait(1);
        room.TakePicture("twelve");
        // The highest box is the hardest to reach in the heap. Exactly one box may count as
        // dragged afterwards, so the finger must not have taken a neighbour along.
        RiverCrossing.DragTo(Child, CrossTheRiverBox.boxList.MaxBy(box => box.root.Position.y).index, "boxBg_5_0");
        Assert.Single(CrossTheRiverBox.boxList, box => box.isDragged);
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }
}
