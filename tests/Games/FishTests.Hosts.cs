/*
 * Drives the fish strip through the interfaces of its hosts: the lesson editor, a live class, a
 * branching timeline, a connected ukulele and the scene with its tuner. Tests open a game or
 * scene, send it events or taps, and wait on the strip's own counters before they look at nodes,
 * labels or lights. Scores, the instrument link and the scene stack are shared between tests, so a
 * test sets what it needs and goes back to the menu at its end.
 */
using CSAppScripts;
using CSGames;
using CSAdapter;
using StageEngine;
using StgComm;
using Tests.Devices;
using Xunit;
using static CSAppScripts.BITEventType;

namespace Games;

// What teachers, editors and instruments do with the strip.
public sealed partial class FishTests
{
    /// <summary>
    /// Wraps a payload in the envelope that DoEvent, PlaybackData and the branch timeline take. The
    /// type has to match the payload's class, which nothing here checks.
    /// </summary>
    static BITEvent EventOf(BITEventType type, object payload) => new() { type = type, obj = payload };

    [Fact]
    public void A_guitar_resource_is_pointed_at_played_from_its_buttons_and_shows_the_results_of_a_live_class()
    {
        Open(65, "小鱼示范吉他");
        UntilRunning();
        LittleGameBase.BranchPause(65);
        var view = (CourseFishDemoGameLayer)BITResourceObjectFactory.CreateObject(ResourceType.ResourceType_VideoStaveExternalGuitar, 0);
        var data = new VideoStaveData
        {
            bgtName = CommParameterAdapter.LocalService + "/samples/GRhythm_CursorFishGame/boat.bgt",
            remark = "isGuitar",
        };
        var resource = new BITResource { id = 5, type = ResourceType.ResourceType_VideoStaveExternalGuitar, data = data };
        // The strip of the opened game is hidden, so the view made by hand stands alone on the
        // canvas.
        Strip.Object.Active = false;
        view.Show(Child.Find("Canvas"), resource, BITShowMode.BITShowMode_Editor);
        List<int> chosen = [];
        view.registerSetIndexCallback((_, _, beat) => chosen.Add(beat));
        view.setPlayProgress(0.1f);
        foreach (int beat in new[] { 6, 6, 0 }) view.DoEvent(EventOf(BITEventType_SetIndex, new BITEvent_SetIndex { beatIndex = beat }), 0);
        Child.Wait(0.2f);
        // Three events lead to two calls, first with beat 6 and then with -1 for no beat. The
        // marker is still found over beat 6 afterwards.
        Assert.Equal([6, -1], chosen);
        Assert.Equal(view.BeatNode(6).Transform.Child(0).Position.x, Child.Find("selectedNode").Transform.Position.x, 0.01);
        Assert.Equal(view.BeatNode(6).Transform.Child(0).Position.y, Child.Find("selectedNode").Transform.Position.y, 0.01);

        view.inLiveMode = 2;
        // Beat 4 carries status 2 and its node is taken away. Beat 5 has the default status 0 and
        // stays, shown with the error picture.
        BITEventData_StaveData[] results = [new() { beatIndex = 4, status = 2 }, new() { beatIndex = 5 }];
        view.PlaybackData(EventOf(BITEventType_StaveData, new BITEvent_StaveData { children = results }), 0, true);
        Assert.Null(view.BeatNode(4));
        Assert.Equal("note_error", view.BeatNode(5).Transform.Child(0).Get<Image>().Sprite.Name);
        // The note is fetched before the effects start, because its beat is gone once they have
        // run, as the check after the two waits shows.
        SceneObject note = view.BeatNode(7).Transform.Child(0).Object;
        view.ControllerNoteColor(7, note, 0);
        view.CreateTextEffect(note, 0);
        view.ShowTips(7, 0, note);
        view.inLiveMode = 0;
        ItemOperate buttons = ItemOperate.Create();
        view.registerOpreateCallback(null, buttons, null, null);
        Child.Wait(0.3f);
        Room.TakePicture("fish editor");
        Child.Wait(0.6f);
        Assert.Null(view.BeatNode(7));

        // With recognition off, nothing is judged: the cursor goes past beat 8 and its node must
        // still be there.
        view.DoEvent(EventOf(BITEventType_Recognize, new BITEvent_SetRecognize { isTurn = 0 }), 0);
        view.initMIDIPlayer();
        Child.Tap(buttons.playObj);
        Child.WaitUntil(() => view.collisionIndex > 9, "ninth beat");
        Assert.NotNull(view.BeatNode(8));
        // The same button starts and stops, so this second tap ends the playing.
        Child.Tap(buttons.playObj);
        Assert.False(view.IsBusy);
        Child.Tap(buttons.removeObj);
        Assert.False(view.isShowing());
        Leave();
    }

    [Fact]
    public void The_demonstration_is_a_view_of_the_timeline_and_a_branch_with_the_events_rule()
    {
        Open(65, "小鱼示范吉他");
        UntilRunning();
        var twin = SceneObject.FindComponent<CursorFishDemoGamePractice>();
        // The parent is read before the view is hidden and serves both ways of showing it again.
        SceneObject parent = twin.Object.getParent();
        var resource = new BITResource
        {
            id = 7,
            type = ResourceType.ResourceType_DrumStave,
            data = new StaveData { bgtName = "boat.bgt", show_type = 7 },
        };
        twin.Hidden();
        twin.Show(parent, resource, BITShowMode.BITShowMode_Master);
        Child.Wait(0.1f);
        Room.TakePicture("fish timeline");
        Assert.Equal(220, twin.Rect.Size.y);
        // Beat 4's note has to lie on the line of ChoreItem5. Equal heights show that notes and
        // lines were laid out to the same scale.
        Assert.Equal(Child.Find("ChoreItem5").Transform.Position.y, Child.Find("Beat4/NoteItem0").Transform.Position.y, 0.01);

        string left = null;
        BITEvent branch = EventOf(BITEventType_BranchTimeline,
            new BITEvent_BranchTimeline { subType = BITEventType_Play, ruleArr = [1, 2, 3] });
        // The callback runs when the branch is left. Its first two values say whether a pass was
        // needed and whether it was reached; left stays null if it isn't called.
        twin.ShowAsBranchTimeline(parent, resource, branch, (needPass, passed, _, _) => left = $"{needPass} {passed}", 1, 0);
        twin.BITPlay(default, 0, true, 1);
        Child.WaitUntil(() => Strip.rightBeatNum == 2, "second beat");
        Room.TakePicture("fish branch");
        twin.Back();
        // Leaving after two right beats gives a branch that had to be passed and was not.
        Assert.Equal("True False", left);
        Leave();
    }

    [Fact]
    public void A_ukulele_lights_the_chord_under_the_cursor_and_goes_dark_at_the_end()
    {
        Open(65, "小鱼来示范");
        MadeUkulele ukulele = new();
        BLEHelper link = BLEHelper.instance;
        // The link connects to whatever it discovers only while this handler is attached. It is
        // removed once connected, since the link is a shared instance and would keep it for later
        // scans.
        link.onDeviceDiscoved += link.ConnectToDevice;
        link.StartScan();
        Child.WaitUntil(() => link.isConnected, "the instrument");
        link.onDeviceDiscoved -= link.ConnectToDevice;
        try
        {
            Child.WaitUntil(() => Strip != null && Strip.rightBeatNum == 1, "first chord", 20);
            Child.Wait(0.3f);
            string c = ukulele.Lit;
            Child.WaitUntil(() => Strip.rightBeatNum == 4, "second chord");
            Child.Wait(0.3f);
            // Three distinct values out of the empty string and the two readings mean that both
            // chords were lit and that they differ.
            Assert.Equal(3, new[] { "", c, ukulele.Lit }.Distinct().Count());
            Child.WaitUntil(() => Classroom.MenuIsInFront, "menu", 40);
            byte[] last = ukulele.Frames[^1];
            // Turning the lights off sends one more frame. If it equals the frame noted before,
            // the instrument had already been dark when the demonstration ended.
            link.TurnOffAllLight();
            Assert.Equal(ukulele.Frames[^1], last);
        }
        finally
        {
            // The link outlives the test, so an open connection would reach into the tests after
            // it.
            link.DisconnectAll();
        }
    }

    [Fact]
    public void A_capo_is_named_on_the_screen_also_where_the_strip_fills_it()
    {
        Enter();
        (StavePracticeData.Instance.scoreId, StavePracticeData.Instance.bgt_url) = ("capo", Platform.PackagedFolder + "/bgt/tabSigns.bgt");
        CSceneManager.Open("cursorFishGameScene");
        Assert.Equal("变调夹：2", Child.Read("Capo/Text"));
        Assert.InRange(Child.BoxOf(Child.Find("Capo")).yMax, 0, Platform.ScreenHeight);
        Press("TopPanel/BackButton");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void Without_a_score_the_scene_plays_its_own_and_listens_again_after_the_tuner()
    {
        Enter();
        // An earlier test may have left its score in the shared data. Only without one does the
        // scene fall back on its own.
        StavePracticeData.Instance.scoreId = null;
        CSceneManager.Open("cursorFishGameScene");
        Press("TopPanel/Tuner");
        Press("PelloranTunerScene(Clone)/Back");
        Press("PlayToggle");
        CursorFishGame.PlayAlong(Child, "xx0x xx0x x3xx x3xx", 96);
        Child.Wait(0.5f);
        // Four groups were played after the visit to the tuner and four beats count as right, so
        // the scene is listening again.
        Assert.Equal(4, Strip.rightBeatNum);
        CSceneManager.Interrupt();
        Assert.False(Strip.isRun);
        Press("TopPanel/BackButton");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(Room.Faults);
    }
}
