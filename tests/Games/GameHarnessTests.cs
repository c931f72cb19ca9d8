/*
 * Drives the scenes that run a single game under a column of test buttons instead of a lesson. A
 * test enters the classroom, opens a scene, waits for its GameHarness and then touches the buttons
 * by position through Press, while Runs tells whether the game moves. The classroom is shared by
 * all tests of the class, so each goes back to the menu at its end and checks that no faults were
 * recorded.
 */
using CSGames;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class GameHarnessTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// The last value is the place of the load button, counted from the top; pause, play and end
    /// follow below it. It is 1 where another button stands above.
    /// </summary>
    [Theory]
    [InlineData("Combin_RhythmGame", 68, 1)]
    [InlineData("Combin_AnalogInstrument", 69, 1)]
    [InlineData("Combin_DiffLeftRightHand", 79, 0)]
    [InlineData("Combin_HandCatchMonsterController", 81, 0)]
    [InlineData("Test_DragAnim", 75, 0)]
    [InlineData("Test_LightenPianoKey", 76, 0)]
    [InlineData("Test_KnowFingering", 78, 0)]
    [InlineData("Combin_InstrumentClassify", 20, 1)]
    public void Buttons_load_play_pause_and_end_a_game(string scene, int type, int load)
    {
        room.Enter();
        CSceneManager.Open(scene);
        room.Child.WaitUntil(() => SceneObject.FindComponent<GameHarness>() != null, "harness");
        room.Child.Wait(0.5f);
        int pause = load + 1, play = load + 2, end = load + 3;
        // Play comes before anything is loaded on purpose: it must do no harm.
        Press(play);
        Press(load);
        LittleGameBase game = LittleGameBase.GetCurrGame(type);
        Assert.False(Runs(game));
        Press(play);
        Assert.True(Runs(game));
        room.TakePicture(scene);
        Press(pause);
        Assert.False(Runs(game));
        Press(end);
        CSceneManager.BackScene();
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Theory]
    [InlineData(33, "CorrectRateTxt", 2)]
    [InlineData(59, "ProgressRateTxt", 0)]
    public void A_game_whose_result_nobody_shows_opens_its_own_panel(int type, string rate, int forcedReplays)
    {
        room.Enter();
        Child child = room.Child;
        CSceneManager.Open("Combin_DiffLeftRightHand");
        child.WaitUntil(() => SceneObject.FindComponent<GameHarness>() != null, "harness");
        // The scene's own game is replaced before the load button is pressed, so that the button
        // loads this type.
        SceneObject.FindComponent<GameHarness>().gameId = type;
        child.Wait(0.5f);
        Press(0);
        Press(2);
        // Nobody plays, so each round ends by itself with a rate of 0. Type 33 must be repeated
        // twice before its panel offers to continue: rounds 0 and 1 tap replay, round 2 taps
        // continue. Type 59 offers it at once.
        for (int round = 0; round <= forcedReplays; round++)
        {
            child.WaitUntil(() => child.Sees("Top/OverTitle"), "verdict", 60);
            room.TakePicture("verdict " + type);
            Assert.Equal("0", child.Read(rate));
            Assert.Equal(round == forcedReplays, child.Sees("Bottom/ContinueBtn"));
            child.Tap(round == forcedReplays ? "Bottom/ContinueBtn" : "Bottom/RePlayBtn");
            Assert.False(child.Sees("ResultPanel"));
        }
        CSceneManager.BackScene();
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    /// <summary>The touch areas of the two hands meet in the middle of a wide screen.</summary>
    [Theory]
    [InlineData(1333, 192.54f)]
    [InlineData(1024, 50.4f)]
    public void Keys_for_two_hands_draw_back_on_a_narrow_screen(int width, float reach)
    {
        room.Enter();
        // The size is set before the scene opens and put back afterwards, because the classroom is
        // shared. From 1333 to 1024 the reach falls by 142.14, which is 0.46 for each unit of
        // width. The second key mirrors the first.
        Platform.SetScreen(width, 750);
        CSceneManager.Open("Combin_HandCatchMonsterController");
        room.Child.WaitUntil(() => SceneObject.FindComponent<GameHarness>() != null, "harness");
        room.Child.Wait(0.5f);
        Press(0);
        Press(2);
        room.Child.Wait(6);
        room.TakePicture("narrow " + width);
        Assert.Equal(reach, room.Child.Find("Buttons/Key0/TouchArea").Rect.OffsetMax.x, 0.01f);
        Assert.Equal(-reach, room.Child.Find("Buttons/Key1/TouchArea").Rect.OffsetMin.x, 0.01f);
        Platform.SetScreen(1334, 750);
        CSceneManager.BackScene();
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Kinds of game show their state differently: a flag of the manager, a canvas group that takes
    /// touches, or a timer. For a timed game the call itself lets eight seconds pass and looks
    /// whether the timer has grown.
    /// </summary>
    bool Runs(LittleGameBase game)
    {
        if (game is CSGames.InstrumentClassify) return ClassifyGameManager.Instance.isGaming;
        if (game is not TimedGame timed) return game.Get<CanvasGroup>().BlocksHits;
        float before = timed.timer;
        room.Child.Wait(8);
        return timed.timer > before;
    }

    void Press(int button)
    {
        // Buttons are 52 apart, and the first has its centre 26 below the top edge. On a screen
        // 750 high, button 2 is touched at y = 620.
        Vector2 place = new(40, Platform.ScreenHeight - 26 - 52 * button);
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
        {
            Touches.Feed(0, place, phase);
            room.Child.Wait(0.1f);
        }
    }
}
