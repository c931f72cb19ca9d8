/*
 * Plays the drag games with the challenge flag set, in a show with capture callbacks, and in
 * scenes opened directly by name. The stage tests share one Classroom: they enter it, act through
 * its Child and finish with Leave, which returns to the menu and checks the recorded faults. Open
 * starts a game from the catalog and hands back its running component, so a test can replace
 * callbacks before it makes a move. The last test needs no stage and only parses replies.
 */
using CSAppScripts;
using CSGames;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

/// <summary>The drag games away from the homework host: in a challenge, in a show, and alone.</summary>
[Collection("stage")]
public sealed partial class QuizModeTests(Classroom room) : IClassFixture<Classroom>
{
    Child Child => room.Child;

    /// <summary>
    /// Returns only once the component exists and reports IsRunning, plus one second more, so
    /// callers may set callbacks and carry pieces at once. Type 20 is picked by its card name;
    /// other types pass null.
    /// </summary>
    T Open<T>(int type) where T : LittleGameBase
    {
        room.Enter();
        GameCatalog.Open(type, type == 20 ? "弦乐器小火车" : null);
        Child.WaitUntil(() => SceneObject.FindComponent<T>() is { IsRunning: true }, "game");
        Child.Wait(1);
        return SceneObject.FindComponent<T>();
    }

    /// <summary>
    /// The faults are read after the menu is back in front, so those raised while the scene closes
    /// count as well.
    /// </summary>
    void Leave()
    {
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void In_a_challenge_a_wrong_instrument_boards_and_ends_the_game_once()
    {
        var game = Open<CSGames.InstrumentClassify>(20);
        List<GameResultInfo> results = [];
        // Both callbacks fill one list, so a game that reported through the two of them would fail
        // at Assert.Single.
        game.onResultCallback_new = game.onResultCallback_2021 = results.Add;
        ApplicationData.Instance.isChallenge = true;
        InstrumentClassify.Carry(Child, true);
        InstrumentClassify.Carry(Child, false);
        Assert.True(Child.Sees("CompartmentGroup/4/Instrument"));
        // Nothing may be reported 1.5 seconds after the second carry; the single result has to
        // come within the next 4 seconds.
        Child.Wait(1.5f);
        Assert.Empty(results);
        Child.Wait(4);
        ApplicationData.Instance.isChallenge = false;
        GameResultInfo result = Assert.Single(results);
        Assert.Equal((1, EGameResultCallType.onResultCallback_new, true), (result.passCut, result.resultCallType, result.isCanNext));
        Leave();
    }

    [Fact]
    public void A_show_waits_for_the_recording_and_ends_it_in_place_of_a_result()
    {
        var game = Open<CSGames.InstrumentClassify>(20);
        List<string> calls = [];
        game.baseData._isEnterStageShow = true;
        game.onResultCallback_2021 = _ => calls.Add("result");
        LittleGameBase.registerCaptureCallBack(20, () => calls.Add("start"), () => calls.Add("pause"), null, isOn => calls.Add($"{isOn}"));
        LittleGameBase.registerCaptureVideoCallBack(20, () => calls.Add("video"));
        // InitData runs again on the game's own JSON, now that the show flag and the capture
        // callbacks are set. BranchPlay then leaves isGaming false until registerPlayGameCallBack
        // is called.
        game.InitData(System.Text.Json.Nodes.JsonNode.Parse(game.jsonDataStr)["game_group"]);
        game.BranchPlay();
        Assert.False(ClassifyGameManager.Instance.isGaming);
        LittleGameBase.registerPlayGameCallBack();
        Child.Wait(1);
        InstrumentClassify.Carry(Child, true);
        InstrumentClassify.Carry(Child, true);
        // The comparison checks the order of the calls and also that "result" is missing from
        // them.
        Assert.Equal(["start", "True", "video", "pause"], calls);
        Leave();
    }

    [Fact]
    public void The_run_of_lights_ends_with_a_result()
    {
        var game = Open<DragKeyboardGameLayer>(74);
        int? reported = null;
        game.onResultCallback = (_, _, _, _, _, mode, _, _, _, _) => reported = mode;
        // Starts the lights directly instead of playing up to them. After 8 seconds the success
        // sign shows with nothing reported yet; 4 seconds later mode 6 has arrived.
        game.StartRoutine(game.ShowHighLight());
        Child.Wait(8);
        Assert.True(Child.Sees("Success") && reported == null);
        Child.Wait(4);
        Assert.Equal(6, reported);
        Leave();
    }

    [Fact]
    public void The_planets_play_two_rounds_without_a_host()
    {
        room.Enter();
        CSceneManager.Open("NewBalanceAlone");
        // The first round takes two notes and the second one, and NextGame is tapped after both,
        // which leaves two entries of 1 in passResultList.
        foreach (int[] notes in (int[][])[[3, 4], [3]])
        {
            Child.Wait(4);
            room.TakePicture("alone " + notes.Length);
            foreach (int note in notes) BalanceGame.Lay(Child, note);
            Child.Wait(3);
            Child.Tap("NextGame");
        }
        Assert.Equal([1, 1], NewBalanceLoadDash.instance.passResultList.Values);
        Leave();
    }

    [Fact]
    public void The_bar_lines_have_a_demonstration()
    {
        room.Enter();
        CSceneManager.Open("DragBarLineAlone");
        Child.Find("Slot4/Line");
        Child.Wait(2);
        room.TakePicture("bar lines alone");
        Assert.NotEqual("00:00", Child.Read("Clock/Value"));
        Leave();
    }

    /// <summary>
    /// The error reply has no data field, yet Read must still give an empty sequence: a null would
    /// make SelectMany throw instead of joining to "".
    /// </summary>
    [Theory]
    [InlineData("""{"error":0,"data":[{"material_data":[{"data":"a.mp3"},{"data":"b.mp3"}]}]}""", "a.mp3 b.mp3")]
    [InlineData("""{"error":1}""", "")]
    public void A_reply_names_its_sounds(string json, string sounds) =>
        Assert.Equal(sounds,
            string.Join(' ', LibraDate.Read(new() { Json = json }).data.SelectMany(d => d.material_data).Select(m => m.data)));
}
