/*
 * Runs the pitch, nine-bubble, bar-line and drum games along paths such as wrong answers, a
 * challenge, a refused material and creation by a caller. Open brings a game up in the chosen
 * edition and collects its results in one list; Leave goes back to the menu and checks for faults.
 * Static switches and the audio device are changed only around the step that needs them and
 * restored in finally, because later tests use them as well.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

/// <summary>What the pitch, bar-line and drum games do for callers and in hosts that their plays don't meet.</summary>
[Collection("stage")]
public sealed class PlacingGameTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// Notes each clip and passes it on to the real device, so the game still gets a working voice
    /// and its timing doesn't change.
    /// </summary>
    sealed class Listener(IAudioOutput device) : IAudioOutput
    {
        public List<AudioClip> Heard { get; } = [];

        public IAudioVoice Play(AudioClip clip, float volume, float pitch, bool loop, float fromSecond)
        {
            Heard.Add(clip);
            return device.Play(clip, volume, pitch, loop, fromSecond);
        }
    }

    /// <summary>
    /// xUnit makes a new instance for each test case, so the list starts empty each time although
    /// the room is shared.
    /// </summary>
    readonly List<GameResultInfo> results = [];

    Child Child => room.Child;

    T Open<T>(int type, Appersion edition = Appersion.StandardEdition) where T : LittleGameBase
    {
        room.Enter(edition);
        GameCatalog.Open(type);
        // The component can exist before the game runs, so both are awaited.
        Child.WaitUntil(() => SceneObject.FindComponent<T>() is { IsRunning: true }, "game");
        Child.Wait(0.5f);
        T game = SceneObject.FindComponent<T>();
        // Both callbacks go to the same list; a result reported through both would show up twice
        // and fail Assert.Single.
        game.onResultCallback_2021 = game.onResultCallback_new = results.Add;
        return game;
    }

    void Leave()
    {
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Seats each note one place too far, 0 on 1, 1 on 2 and 2 on 0, so none is right.
    /// </summary>
    void MixUp() => PutPitchGame.SeatAll(Child, note => (note + 1) % 3);

    [Theory, InlineData(0, ""), InlineData(5, "2")]
    public void Each_miss_has_its_prompt_and_the_third_moves_on(int courseType, string ending)
    {
        var game = Open<NewPutPitchGameCtrl>(31);
        JsonNode material = JsonNode.Parse(game.jsonDataStr);
        material["zudidu_course_type"] = courseType;
        game.setData(material.ToJsonString(), 0);
        game.BranchPlay();
        // The device is exchanged after the game has started and only for the three misses, so the
        // list holds little else. finally puts the old one back.
        IAudioOutput device = AudioOutput.Device;
        var listener = new Listener(device);
        AudioOutput.Device = listener;
        try
        {
            for (int i = 0; i < 3; i++) MixUp();
            Child.WaitUntil(() => Child.Sees("Pillar3/Seat"), "second question");
        }
        finally { AudioOutput.Device = device; }
        IEnumerable<string> prompts = listener.Heard.Select(clip => Path.GetFileName(clip.Name)).Where(name => name.Contains("chance"));
        // Three misses give just two prompts, one for two chances left and one for the last. The
        // third miss leads to the next question, and course type 5 uses the files ending in 2.
        Assert.Equal(["twochance" + ending, "onechance" + ending], prompts);
        Leave();
    }

    [Theory, InlineData(Appersion.StandardEdition), InlineData(Appersion.InstitutionEdition)]
    public void A_challenge_ends_at_the_first_miss(Appersion edition)
    {
        var game = Open<NewPutPitchGameCtrl>(31, edition);
        int captures = 0;
        game.captureVideoCallBack = () => captures++;
        // These values must come back in the result of the institution edition as integral 7 and
        // showIntegralTime 4.
        game.SetField(7, 4);
        // The switch is static and would turn later games into challenges if it stayed on.
        LoadNextGameData.isChallenge = true;
        try { MixUp(); }
        finally { LoadNextGameData.isChallenge = false; }
        GameResultInfo result = Assert.Single(results);
        if (edition == Appersion.StandardEdition) Assert.Equal((10, 1, 1, 2), (result.mode, result.passCut, result.allCut, result.getStar));
        else
        {
            // endAct has to be called by the receiver of the result; the single capture is counted
            // after it.
            result.endAct();
            Assert.Equal((1, 7, 4, true, 1), (result.status, result.integral, result.showIntegralTime, result.isCanNext, captures));
            Assert.Null(result.jsonData);
        }
        Leave();
    }

    [Fact]
    public void A_board_that_was_finished_while_others_still_load_stays_away()
    {
        room.Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(7).File).Replace("${base}", room.Service.Address));
        JsonArray boards = sample["data"]["materials"][0]["game_group"]["game_data"].AsArray();
        // Removing index 0 twice drops the first two boards, as the rest move up. Copies of the
        // new first board then fill the list to eight, so loading goes on while the first one is
        // played.
        boards.RemoveAt(0);
        boards.RemoveAt(0);
        while (boards.Count < 8) boards.Add(boards[0].DeepClone());
        GameCatalog.Open(7, null, new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString() });
        Child.WaitUntil(() => SceneObject.FindComponent<NineGameController>() is { IsRunning: true, isPause: false }, "game");
        Child.Wait(1.5f);
        // All nine pairs are joined straight away, before the other boards are ready.
        for (int pair = 0; pair < 9; pair++) Child.Drag($"Bubble/{pair}", $"_{pair}");
        Child.Find("game3(Clone)/Next");
        // Five seconds give the late boards time to arrive. The finished one must not be brought
        // back by that, and Next still has to open a fresh board.
        Child.Wait(5);
        Assert.False(Child.Sees("game2(Clone)"));
        Child.Tap("game3(Clone)/Next");
        Child.Find("Bubble/0");
        Leave();
    }

    [Fact]
    public void The_medal_panel_opens_over_the_game()
    {
        var game = Open<NewPutPitchGameCtrl>(31);
        game.ShowMedalResultPanel("", null);
        Child.Find("MedalDialogPanel");
        // The panel lies over the game, so it is closed before Leave taps the game's own Back.
        PanelManager.PopPanel();
        Child.Wait(1);
        Leave();
    }

    [Fact]
    public void Without_a_host_the_pitch_game_sings_its_own_notes()
    {
        room.Enter();
        var game = NewPutPitchGameCtrl.Create();
        // The chain assigns from right to left: the object becomes active first and isAlone is set
        // after that, before the wait lets stage time pass.
        game.isAlone = game.Object.Active = true;
        Child.Wait(0.2f);
        game.BranchPlay();
        Child.WaitUntil(() => game.IsOpen, "end of the introduction");
        // The singers are found in no fixed order, so their weights are sorted before they are
        // compared with 0, 1 and 2.
        Assert.Equal([0, 1, 2], SceneObject.FindComponents<PutPitchPlayerCtrl>().Select(singer => singer.weight).Order());
        EngineObject.Destroy(game.Object);
        Child.Wait(0.1f);
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_drum_question_without_areas_is_refused()
    {
        var game = Open<CSGames.KnockDrumGame>(17);
        // The question has a pass rate but no areas. Guard answers false, a message appears and
        // the game returns to the menu by itself, so there is no call of Leave here.
        Assert.False(CSGames.BadMaterial.Guard(game, () => game.setGameData(JsonNode.Parse("""[{"material_data":[{"pass_rate":70}]}]"""))));
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == "数据异常。。"), "toast");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void Games_are_made_hidden_for_a_caller()
    {
        room.Enter();
        LittleGameBase[] games = [NewPutPitchGameCtrl.Create(), CSGames.PlaceBarLines.Create(), CSGames.KnockDrumGame.Create()];
        Assert.All(games, game => Assert.False(game.Object.Active));
        foreach (LittleGameBase game in games) EngineObject.Destroy(game.Object);
        // Stage time has to pass after the games are destroyed, so that a fault raised while they
        // go is seen by the last check.
        Child.Wait(0.1f);
        Assert.Empty(room.Faults);
    }
}
