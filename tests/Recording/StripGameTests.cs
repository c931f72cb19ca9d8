/*
 * Breaks into rounds of the scrolling-score games by hiding them, switching windows, deleting
 * their films or withholding their score, and checks what remains. Running brings a game to a
 * moving score and hands back its component, while Preview goes on to a finished film that waits
 * to be handed in. From there a test disturbs the game, often by switching its object off, and
 * then reads the score layer, the film files and the service journal. The Lua environment and the
 * recorder outlast a single game, so what a test changes there must be put back.
 */
using com.quorble.MusicalNotation;
using CSAppScripts;
using CSGames;
using Games;
using StageEngine;
using Xunit;

namespace Tests.Recording;

/// <summary>The games on the scrolling score where a host, the window or a lost film breaks into the round.</summary>
[Collection("stage")]
public sealed class StripGameTests(Classroom room) : RecordingRoom(room)
{
    const string Main = "btns/Btn_SubmitB";

    /// <summary>
    /// Looked up at each use, so a test that loads another score or restarts a round reads the
    /// layer now in the scene and not a stale reference.
    /// </summary>
    MusicalNotationGameLayer Strip => Child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();

    /// <summary>
    /// Opens the type without naming a card and returns only once the score moves, so callers may
    /// interrupt it at once. T must be the component of the game that the type opens.
    /// </summary>
    T Running<T>(int type) where T : Component
    {
        Open(type, null);
        Child.WaitUntil(() => Strip.IsRun == 1, "start", 30);
        return SceneObject.FindComponent<T>();
    }

    void Preview(int type, string card)
    {
        Open(type, card);
        Press("RecordTipPanel/View/Right");
        WaitFor(Main);
    }

    [Fact]
    public void The_band_rests_behind_another_window_until_the_child_goes_on()
    {
        Running<GRhythm_RhythmInstrumentIdentifyGame>(64);
        // The check runs inside the callback, while the other window is in front. Coming back does
        // not restart the band; it takes the tap below.
        Room.SwitchWindow(() => Assert.Equal(0, Strip.IsRun));
        Child.Tap("Canvas/PlayCtrl");
        Child.WaitUntil(() => Strip.IsRun == 1, "play", 10);
        Leave();

        // The host that saw the window return is gone, and the next recorded round must not wait for it.
        Assert.False(ScreenRecorder.TellDecision());
    }

    [Fact]
    public void A_film_of_the_band_that_is_no_homework_goes_with_the_game()
    {
        Preview(64, "录下小乐队");
        Assert.Single(Films);
        // Switching the object off ends the game without any button, so the film must be removed
        // by the game's own shutdown and not by a choice in the preview.
        SceneObject.FindComponent<GRhythm_RhythmInstrumentIdentifyGame>().Object.Active = false;
        Assert.Empty(Films);
    }

    [Fact]
    public void The_newer_band_keeps_a_film_that_nobody_has_seen_yet()
    {
        Open(136, "录下沙蛋");
        Press("RecordTipPanel/View/Right");
        var recorder = SceneObject.FindComponent<PerformanceRecorder>();
        // Both conditions are needed: the result must be open and the file must exist, while the
        // Waiting sign checked next shows that the film has not been presented yet.
        Child.WaitUntil(() => recorder.IsResultOpen && recorder.Take.Exists, "film", 60);
        Assert.True(Child.Sees("Result/Waiting"));
        recorder.Object.Active = false;
        Assert.Single(Films);
    }

    [Theory]
    [InlineData(64, "录下小乐队", 0)]
    [InlineData(136, "录下沙蛋", 1)]
    public void Only_the_newer_band_uploads_for_a_special_user(int type, string card, int uploads)
    {
        Preview(type, card);
        // The flag is a global of the shared Lua environment. It is set after the preview and
        // reset in the finally block, because a failed wait would otherwise leave later tests
        // running as a special user.
        LuaManager.Instance.GetLuaEnv().DoString("Global.isSpecialLessonOrUser = true");
        try
        {
            Press(Main);
            Child.WaitUntil(() => Classroom.HasPosted("completed=0"), "result");
        }
        finally { LuaManager.Instance.GetLuaEnv().DoString("Global.isSpecialLessonOrUser = false"); }
        Assert.Equal(uploads, Room.Journal.For("play_score_upload_token").Count());
    }

    [Fact]
    public void The_fruit_game_offers_another_round_when_its_film_is_gone()
    {
        Preview(58, "录下水果节奏");
        // Single both proves that there is exactly one film and returns its path. The file is
        // deleted behind the game's back, so pressing the button must lead to another round and
        // send no result.
        File.Delete(Assert.Single(Films));
        Press(Main);
        WaitFor("GameEnd/btns/again");
        Room.TakePicture("58 film gone");
        Press("GameEnd/btns/again");
        WaitFor("RecordTipPanel");
        Assert.Empty(Room.Journal.For(ResultCall));
    }

    [Fact]
    public void A_fruit_game_that_was_hidden_stands_at_its_start()
    {
        var game = Running<GRhythm_RhythmFruitGame>(58);
        Child.Wait(2);
        game.Object.Active = false;
        game.Object.Active = true;
        Child.Wait(0.5f);
        Assert.Equal(0, Strip.IsRun);
        // The two seconds already played must be gone, within a hundredth, and the score must not
        // start again by itself. The report that follows still counts one play with nothing
        // correct.
        Assert.Equal(0, Strip.CurPlayTime, 0.01);
        game.UploadData();
        Child.Reports("playTimes=1 correctRate=0", 1);
        Assert.Empty(Room.Faults);
    }

    [Fact]
    public void The_drum_pauses_by_its_own_button_and_has_a_score_in_place_of_a_missing_one()
    {
        var game = Running<PlayDrumGameLayer>(15);
        string count = Child.Read("CountPanel/AllNum");
        game.OnPlayBtnClick();
        game.OnClick("BackBtn");
        Assert.Equal(0, Strip.IsRun);
        game.initData("missing.bgt", "");
        // The named score does not exist, so a changed note count shows that another one took its
        // place; the play button below must then be able to run it.
        Assert.NotEqual(count, Child.Read("CountPanel/AllNum"));
        game.OnPlayBtnClick();
        Assert.Equal(1, Strip.IsRun);
        Child.Wait(2);
        Room.TakePicture("15 demo");

        game.Request();
        // The score is still running when the request is made, so its stopping marks the arrival
        // of the service's material. The journal must then hold a single request for it.
        Child.WaitUntil(() => Strip.IsRun == 0, "the service's score", 5);
        Assert.Single(Room.Journal.For("game_material"));
        Leave();
    }

    [Fact]
    public void The_pond_run_reports_the_choice_on_its_own_panel()
    {
        var game = Running<QuaverJumpMain>(45);
        game.BranchPause();
        // The panel is switched on by hand, so the test reaches its Continue button without
        // playing the run to a point where the game would open it.
        game.Transform.Find("ResultPanel").Object.Active = true;
        Child.Wait(0.5f);
        Room.TakePicture("45 panel");
        Press("ResultPanel/Dialog/Continue");
        Child.WaitUntil(() => Classroom.HasPosted("completed=0 pass_cut=1"), "report");
    }

    [Fact]
    public void Games_made_without_a_host_wait_hidden_and_come_to_life()
    {
        Running<PlayDrumGameLayer>(15);
        LittleGameBase[] games =
            [PlayDrumGameLayer.Create(15), GRhythm_RhythmFruitGame.Create(),
                GRhythm_RhythmInstrumentGame.Create(), QuaverJumpMain.Create()];
        foreach (LittleGameBase game in games)
        {
            Assert.False(game.Object.Active);
            game.Object.Active = true;
            Child.Wait(0.1f);
            // Each game is destroyed before the next wakes, so they do not run side by side.
            // Errors from waking or destroying collect in Room.Faults, which is checked once after
            // the loop.
            EngineObject.DestroyNow(game.Object);
        }
        Assert.Empty(Room.Faults);
    }
}
