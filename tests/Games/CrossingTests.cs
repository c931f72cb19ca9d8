/*
 * Checks the river-crossing rhythm game from its parts up to whole runs. The tests of rhythm
 * grouping, drawing, flight and paths call the game's code directly, while the last two open game
 * 122 and let the room's child tap and wait. Tests that need the stage call room.Enter first,
 * because one Classroom serves the class and its journal and static settings outlive a test.
 * Objects placed on the stage by hand are destroyed at the end for the same reason.
 */
using Anim2D;
using com.quorble.BGT.structs;
using CrossTheRiver;
using CSAppScripts;
using CSGames;
using StageEngine;
using StgUtils;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed partial class CrossingTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// A key is the note value plus 1000 for a dot: 1004 gives duration 4 with isDotted 1, a dotted
    /// quarter, and 8 gives a plain eighth.
    /// </summary>
    static BeatRender[] Beats(string keys) =>
    [
        .. keys.Split(' ').Select(int.Parse).Select(key => new BeatRender { duration = key % 1000, isDotted = (byte)(key / 1000) }),
    ];

    /// <summary>
    /// An expected box reads notes:length, with the length in quarters. Eighth, quarter and eighth
    /// make 0.5 + 1 + 0.5 = 2, and a dotted quarter with an eighth makes 1.5 + 0.5 = 2. The last
    /// case has thirteen beats but twelve boxes, so its closing whole note gets none.
    /// </summary>
    [Theory]
    [InlineData("4 4 2", "4:1 4:1 2:2")]
    [InlineData("8 4 8 1004 8", "8_4_8:2 1004_8:2")]
    [InlineData("8 1 2 8", "8_1_2:6")]
    [InlineData("4 4 4 4 4 4 4 4 4 4 4 2 1", "4:1 4:1 4:1 4:1 4:1 4:1 4:1 4:1 4:1 4:1 4:1 2:2")]
    public void Beats_are_cut_into_boxes_of_whole_quarters(string keys, string boxes) =>
        Assert.Equal(boxes,
            string.Join(' ', RhythmUtils.GetRhythmGroup(Beats(keys), 12, out _, out _).Select(box => $"{box}:{box.boxLength}")));

    [Fact]
    public void A_drawn_group_is_centred_and_its_beams_reach_back()
    {
        room.Enter();
        var holder = new SceneObject("Groups", typeof(UiRect));
        RhythmGrouping group = new RhythmGrouping().Init(0, Beats("8 16 16"), holder.Transform, Color.black);
        // The three beats stand 41 apart around zero. The first has no beam of its own, because
        // the two beams are held by the later beat of a pair.
        Assert.Equal([(-41f, 0), (0f, 2), (41f, 2)],
            group.beatDataArr.Select(beat => (beat.root.LocalPosition.x, beat.m_topLineArr.Length)));
        Assert.Equal(new Vector3(9, -7.5f), group.beatDataArr[2].m_topLineArr[1].Rect.LocalPosition);
        EngineObject.Destroy(holder);
    }

    [Fact]
    public void What_flies_along_keeps_its_place_and_lands_upright()
    {
        room.Enter();
        var sky = new SceneObject("Sky", typeof(UiRect));
        UiRect figure = StgUIUtil.GetRectT("Figure", sky.Transform), hat = StgUIUtil.GetRectT("Hat", sky.Transform);
        (figure.LocalEulerAngles, hat.LocalPosition) = (new(0, 0, 90), new(0, 40));
        Parabola2DRole arc = Parabola2DRole.Get(figure);
        arc.S_AddMoveObj(hat, Parabola2DRole.ERotateType.e05_rotate);
        List<Vector2> places = [];
        arc.onRuningEvent = place => places.Add(place);
        arc.Run(0.8f, 0, null, new(300, 0));
        room.Child.Wait(0.2f);
        Assert.NotEqual(0, hat.EulerAngles.z);
        room.Child.Wait(1);
        // A flight of 0.8 seconds reports 48 places, which is 60 a second. Index 23 is the 24th of
        // them, halfway along and so near the top of the arc.
        Assert.Equal((48, 299.839f), (places.Count, MathF.Round(places[23].y, 3)));
        // Neither the distance nor the angle can be negative, so a sum near zero proves both at
        // once: the hat kept its offset of 40 and turned back upright.
        Assert.InRange(Vector3.Distance(new(300, 40), hat.LocalPosition) + hat.EulerAngles.Length, 0, 0.01f);
        EngineObject.Destroy(sky);
    }

    [Fact]
    public void A_material_names_no_file_outside_the_app()
    {
        room.Enter();
        Assert.True(File.Exists(CrossTheRiverData.LocalPath("${App_streamingAssetsPath}/bgt/demo.bgt")));
        Assert.Equal("", CrossTheRiverData.LocalPath("/etc/secret.png"));
        Assert.Equal("", CrossTheRiverData.LocalPath("${App_dataPath}/../secret.png"));
    }

    [Fact]
    public void Each_scene_is_reported_once_however_often_the_child_pauses()
    {
        room.Enter();
        // Posts of earlier tests in the shared room would otherwise be counted below.
        room.Journal.Clear();
        RandomSource.Seed(1);
        GameCatalog.Open(122);
        room.Child.Find("m_gameProgressText");
        RiverCrossing.CrossTwice(room.Child);
        room.Child.Wait(5);
        Assert.Equal(["3 True", "3 False"], room.Journal.For("play_score")
            .Select(post => $"{post["getStar"]} {post["isCanNextQuestion"]}"));
    }

    [Fact]
    public void A_later_crossing_on_the_same_canvas_plays_and_twelve_boxes_settle()
    {
        room.Enter();
        Child child = room.Child;
        GameCatalog.Open(122);
        child.WaitUntil(() => child.Sees("m_gameProgressText"), "game");
        var game = SceneObject.FindComponent<GRhythm_CrossTheRiver>();
        Transform place = game.Transform.Parent;
        bool wasDebug = AppConfig.isDebug;
        // The flag is static, so the finally block has to put it back even when an assertion
        // fails.
        AppConfig.isDebug = true;
        try
        {
            EngineObject.Destroy(game.Object);
            EngineObject.Copy(LittleGameAssetsTools.Load<SceneObject>("GRhythm_CrossTheRiver/Prefabs/GRhythm_CrossTheRiver"),
                place).Active = true;
            child.Wait(1);
            child.Tap("test/backButton");
            child.Tap("test/initButton");
            child.WaitUntil(() => CrossTheRiverBox.boxList.Count == 12, "boxes", 90);
            child.Wait(1);
            // AsEnumerable picks the LINQ Reverse, which leaves boxList itself in order, where the
            // list's own Reverse would turn it round in place. The last box thus goes to the first
            // slot.
            foreach ((int i, CrossTheRiverBox box) in CrossTheRiverBox.boxList.AsEnumerable().Reverse().Index())
            {
                box.root.Position = CrossTheRiverBoxBg.boxBgList[i].root.Position + Vector3.up * 2;
                box.isDragged = true;
                box.dragIsEnd = false;
                // The sideways part runs through -1, 0 and 1, so neighbouring boxes start from
                // different offsets.
                box.SetToTargetPosi(new(i % 3 - 1, 0), false, null);
            }
            child.WaitUntil(() => CrossTheRiverBox.boxList.All(box => box.dragIsEnd), "calm");
            child.Wait(3);
            Assert.All(CrossTheRiverBox.boxList, box => Assert.InRange(box.root.LocalPosition.y, -215, -160));
        }
        finally { AppConfig.isDebug = wasDebug; }
        Assert.Empty(room.Faults);
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }
}
