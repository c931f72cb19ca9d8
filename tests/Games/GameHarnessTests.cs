using CSGames;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class GameHarnessTests(Classroom room) : IClassFixture<Classroom>
{
    [Theory]
    [InlineData("Combin_RhythmGame", 68, 1)]
    [InlineData("Combin_DiffLeftRightHand", 79, 0)]
    [InlineData("Combin_HandCatchMonsterController", 81, 0)]
    public void Buttons_load_play_pause_and_end_a_game(string scene, int type, int load)
    {
        room.Enter();
        CSceneManager.Open(scene);
        room.Child.WaitUntil(() => SceneObject.FindComponent<GameHarness>() != null, "harness");
        room.Child.Wait(0.5f);
        int pause = load + 1, play = load + 2, end = load + 3;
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

    bool Runs(LittleGameBase game)
    {
        if (game is not TimedGame timed) return game.Get<CanvasGroup>().BlocksHits;
        float before = timed.timer;
        room.Child.Wait(8);
        return timed.timer > before;
    }

    void Press(int button)
    {
        Vector2 place = new(40, Platform.ScreenHeight - 26 - 52 * button);
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
        {
            Touches.Feed(0, place, phase);
            room.Child.Wait(0.1f);
        }
    }
}
