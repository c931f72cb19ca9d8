/*
 * Plays the games that are answered on a keyboard or a real piano: the bells of the crocodile,
 * single notes and the snow monsters. Most tests open a game through Start, hook
 * onResultCallback_2021, feed a material with InitData, call BranchPlay and wait until the game
 * reports that it expects an answer. Striking or pressing keys too early would test nothing, so
 * the waits on IsCardWaiting, IsTurn and IsBeatCanCheck are part of the sequence. Keyboard fitting
 * and staff drawing are checked directly by their numbers.
 */
using System.Text.Json.Nodes;
using com.quorble.Audio;
using CSAppScripts;
using CSGames;
using CSUtils;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class PianoKeyGameTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// A base size of 255 is kept at 1334 by 750. Width beyond 1334 adds 0.152 per unit in the
    /// second row: 255 + 266 * 0.152 = 295.432. The two rows of 2200 by 1100 differ only in the
    /// widest value: 2500 gives 245.8, 2000 leaves 255. The tall last row comes down to 200.
    /// </summary>
    [Theory]
    [InlineData(1334, 750, 2500, 255)]
    [InlineData(1600, 750, 2500, 295.432)]
    [InlineData(1024, 768, 2500, 208.5)]
    [InlineData(1334, 1050, 2500, 211.25)]
    [InlineData(1600, 1200, 2500, 217)]
    [InlineData(2200, 1100, 2500, 245.8)]
    [InlineData(2200, 1100, 2000, 255)]
    [InlineData(1334, 1400, 2000, 200)]
    public void The_keys_are_fitted_to_the_screen_and_stay_playable(float width, float height, float widest, float expected) =>
        Assert.Equal(expected, PictureKeyboard.Fitted(255, new Vector2(width, height), 0.152f, widest), 0.01f);

    [Theory]
    [InlineData(83), InlineData(86), InlineData(87), InlineData(133)]
    public void Without_a_microphone_the_keys_of_the_screen_come_first(int type)
    {
        room.Enter();
        // The device is shared by all tests of the process, so the flag is set after entering but
        // before the game opens, and finally puts it back even when an assertion fails.
        RealPiano.Device.HasMicrophone = false;
        try
        {
            GameCatalog.Open(type);
            room.Child.Find("Keyboard");
            room.Child.Wait(1);
            // Cover hides the keys of the screen while a real piano is expected; without a
            // microphone it must not be seen.
            Assert.False(room.Child.Sees("Cover"));
        }
        finally { RealPiano.Device.HasMicrophone = true; }
        room.Child.Tap("Canvas/Back");
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>
    /// Opens a game by its type number and returns its component. The keyboard is awaited first and
    /// then a further second passes, so the component is looked up only after the game has been
    /// built.
    /// </summary>
    T Start<T>(int type) where T : LittleGameBase
    {
        room.Enter();
        GameCatalog.Open(type);
        room.Child.Find("Keyboard");
        room.Child.Wait(1);
        return SceneObject.FindComponent<T>();
    }

    /// <summary>
    /// delay is the time from the tap to the result, checked from both sides: for 1 there are no
    /// stars at 0.7 seconds and three at 1.1, for 0.5 none at 0.2 and three at 0.6.
    /// </summary>
    [Theory]
    [InlineData(86, 1), InlineData(133, 0.5f)]
    public void Bells_that_say_their_names_get_an_arrow_and_time_to_ring_out(int type, float delay)
    {
        var game = Start<SmallCrocodileGame>(type);
        string voice = Platform.PackagedFolder + "/mp3/Voice/voice72.mp3";
        // The material comes from the sample of type 102 and is given to both game types.
        // WithFiles has to run before the game reads it, as the sample's file paths are not yet
        // complete.
        var sample = JsonReading.Parse(File.ReadAllText(GameCatalog.Find(102, "小鳄鱼的钟").File));
        var material = JsonReading.Parse(GameHarness.WithFiles(sample.At("data").At("materials").At(0))).At("game_group");
        foreach (var bell in material.At("game_data").At(0).At("material_data").At(0).At("clockImgArr").Items())
            bell["clockmp3_url"] = voice;
        int stars = 0;
        // Hooked before InitData so that no result can slip by; stars stays 0 until a result has
        // arrived.
        game.onResultCallback_2021 = result => stars = result.getStar;
        game.InitData(material);
        game.BranchPlay();
        room.Child.WaitUntil(() => game.IsCardWaiting, "card");
        // Only the bell to be rung has an arrow, and its effect doesn't show before the tap.
        Assert.Equal((true, false, false),
            (room.Child.Sees("do/arrowTips"), room.Child.Sees("do/effect"), room.Child.Sees("re/arrowTips")));
        room.Child.Tap("Bells/do");
        room.Child.Wait(delay - 0.3f);
        Assert.Equal(0, stars);
        room.Child.Wait(0.4f);
        Assert.Equal(3, stars);
    }

    /// <summary>The fish shows a digit, which does not tell the octave.</summary>
    [Theory, InlineData("c'", 60), InlineData("g,", 67), InlineData("a,+c", 69, 60)]
    public void A_note_beyond_the_keys_of_the_screen_is_right_on_a_piano_where_its_key_lights_up(string note, params int[] lit)
    {
        var game = Start<SmallCrocodileGame>(86);
        JsonNode material = JsonNode.Parse(game.jsonDataStr)["game_group"];
        // Only the score of the first card is replaced, so the rest of the game's own material
        // stays valid. The note under test is the last one in the score.
        material["game_data"][0]["material_data"][0]["bgt"] = OtherScore.Fetched($$"""@Stave{} @M{\time 4/4 \tempo 90 \key C}, `1 `,{{note}};""");
        int stars = 0;
        game.onResultCallback_2021 = result => stars = result.getStar;
        game.InitData(material);
        game.BranchPlay();
        room.Child.WaitUntil(() => game.IsCardWaiting, "card");
        room.Child.Wait(1);
        // The keys of a chord are struck without a wait between them and count as one answer. Hush
        // then silences the piano before the result is read.
        foreach (int key in lit) room.Child.Strike(key);
        room.Child.Wait(2);
        room.Child.Hush();
        Assert.Equal(3, stars);
    }

    [Fact]
    public void A_single_note_game_that_is_ended_reports_once_and_shows_no_further_note()
    {
        var game = Start<NewKeyBoardSinglePianoBeat>(135);
        List<GameResultInfo> results = [];
        game.onResultCallback_2021 = results.Add;
        room.Child.WaitUntil(() => game.IsBeatCanCheck, "note");
        // Reloading the keyboard while a note is waiting must not break the answer that follows.
        game.ReloadKeyBoard();
        room.Child.Wait(0.2f);
        room.Child.PressKey(65);
        // The game is ended right after the key, while it would still be going on to the next
        // note. Two seconds later there must be one result with two stars, and C_Pitch must have
        // stayed at -1, so no new note came.
        game.EndGame();
        room.Child.Wait(2);
        Assert.Equal((2, -1), (Assert.Single(results).getStar, game.C_Pitch));
    }

    [Fact]
    public void On_the_stage_of_a_question_bank_a_note_goes_to_the_capture_in_place_of_the_host()
    {
        room.Enter();
        GameCatalog.Open(0, "游戏题库");
        room.Child.WaitUntil(() => LittleGameBase.activeGamePool.Count > 0, "game");
        LittleGameBase.SetData(110, GameHarness.SampleOf(110), room.Child.Find("Canvas"), default);
        room.Child.Find("Keyboard");
        var game = SceneObject.FindComponent<CSGames.SinglePianoBeat>();
        (int Captures, int Results) seen = default;
        (game.captureVideoCallBack, game.onResultCallback_2021) = (() => seen.Captures++, _ => seen.Results++);
        // The same call is made twice. Before _isEnterStageShow is set it reaches the result
        // callback, afterwards only the capture callback, which makes one of each.
        game.PostGameResultToServer(true, null);
        game.baseData._isEnterStageShow = true;
        game.PostGameResultToServer(true, null);
        Assert.Equal((1, 1), seen);
    }

    [Fact]
    public void Snow_monsters_sing_with_the_sounds_of_the_material()
    {
        var game = Start<GWait_PianoGameSnowMonster>(87);
        JsonNode sample = JsonReading.Parse(File.ReadAllText(GameCatalog.Find(87).File)).At("data").At("materials").At(0);
        // One sound per entry of pitches, in the same order. The ${base} prefix stays in the text
        // until WithFiles replaces it.
        sample.At("game_group").At("game_data").At(0).At("material_data").At(0)["musicList"] =
            new JsonArray([.. GWait_PianoGameSnowMonster.pitches.Select(pitch => (JsonNode)("${base}/mp3/PressClock/voice" + pitch + ".mp3"))]);
        JsonNode material = JsonReading.Parse(GameHarness.WithFiles(sample)).At("game_group");
        game.InitData(material);
        game.BranchPlay();
        // The time of track 0 has to pass 0.1 seconds and then drop below it again. The drop shows
        // that a second clip has started on the same track.
        room.Child.WaitUntil(() => AudioProcess.TrackTime(0) > 0.1f, "a note of the material");
        room.Child.WaitUntil(() => AudioProcess.TrackTime(0) < 0.1f, "the next note in its place");
        // While Heard holds a list the device collects its output there; null ends that. One
        // sample louder than 0.05 in 0.2 seconds is enough to prove that the note really sounds.
        List<float> heard = RealPiano.Device.Heard = [];
        room.Child.Wait(0.2f);
        RealPiano.Device.Heard = null;
        Assert.Contains(heard, sample => Math.Abs(sample) > 0.05f);
        room.Child.WaitUntil(() => game.IsTurn, "turn");
    }

    [Fact]
    public void Snow_monsters_that_were_hidden_begin_again()
    {
        var game = Start<GWait_PianoGameSnowMonster>(87);
        room.Child.WaitUntil(() => game.IsTurn, "turn");
        room.Child.Wait(0.3f);
        // The struck key brings 10 points within 0.4 seconds, so there is a score to lose when the
        // game is hidden.
        room.Child.Strike(60, fading: 4);
        room.Child.Wait(0.4f);
        Assert.Equal("10", room.Child.Read("Score/Value"));
        // Switching the object off and on resets the score at once, without a wait. The round
        // doesn't go on by itself: BranchPlay is needed to reach a new turn.
        game.Object.Active = false;
        game.Object.Active = true;
        Assert.Equal("0", room.Child.Read("Score/Value"));
        game.BranchPlay();
        room.Child.WaitUntil(() => game.IsTurn, "new turn");
    }

    [Fact]
    public void A_pause_cuts_the_guide_of_the_snow_monsters_short_and_holds_the_switch()
    {
        var game = Start<GWait_PianoGameSnowMonster>(87);
        var sample = JsonReading.Parse(File.ReadAllText(GameCatalog.Find(87).File)).At("data").At("materials").At(0);
        // The material gets a guide sound, which delays the countdown. That is why nothing is
        // counting after 0.3 seconds of play.
        sample.At("game_group").At("game_data").At(0).At("material_data")
            .At(0)["yindaoAudio"] = "${base}/samples/GWait_RhythmPressClockNew2/chime-song.mp3";
        static bool IsCounting() => SceneObject.FindComponent<CountDownPanel>().isRuning();
        game.InitData(JsonReading.Parse(GameHarness.WithFiles(sample)).At("game_group"));
        game.BranchPlay();
        room.Child.Wait(0.3f);
        Assert.False(IsCounting());
        game.BranchPause();
        // Changing to the piano during the pause takes effect in IsPiano but must not start the
        // countdown. Only the next BranchPlay does, and it doesn't play the rest of the guide
        // first.
        room.Child.Tap("PianoToggle");
        room.Child.Wait(0.3f);
        Assert.Equal((false, true), (IsCounting(), game.IsPiano));
        game.BranchPlay();
        room.Child.Wait(0.3f);
        Assert.True(IsCounting());
        room.Child.WaitUntil(() => game.IsTurn, "turn");
    }

    [Theory]
    [InlineData(86), InlineData(133)]
    public void A_card_of_a_hidden_game_comes_in_anew(int type)
    {
        var game = Start<SmallCrocodileGame>(type);
        List<GameResultInfo> results = [];
        game.onResultCallback_2021 = results.Add;
        room.Child.WaitUntil(() => game.IsCardWaiting, "card");
        // The card is already waiting when the game is hidden, so its arrival has to be repeated
        // after BranchPlay.
        game.Object.Active = false;
        room.Child.Wait(0.3f);
        game.Object.Active = true;
        game.BranchPlay();
        room.Child.WaitUntil(() => game.IsCardWaiting, "the same card");
        // ChooseKeys brings the card in once more, this time to be answered on the screen. The
        // wait for IsCardWaiting has to be repeated before the key is pressed.
        game.ChooseKeys();
        room.Child.WaitUntil(() => game.IsCardWaiting, "the card for the keys");
        room.Child.Wait(0.1f);
        room.Child.PressKey(60);
        room.Child.Wait(0.7f);
        // Although the card came in three times, exactly one result may be reported.
        Assert.Equal(3, Assert.Single(results).getStar);
    }

    [Fact]
    public void Staff_lines_lie_around_the_middle_and_a_second_drawing_adds_its_own()
    {
        room.Enter();
        MusicDrawLine staff = new SceneObject("Staff", typeof(UiRect)).Add<MusicDrawLine>();
        // Evaluated anew at each call, so it reflects the latest drawing.
        IEnumerable<float> Heights() => staff.GetMusicLine().Select(line => line.Rect.AnchoredPosition.y);
        staff.DrawMuiscLine(5, 10, Color.black, 2);
        Assert.Equal([20, 10, 0, -10, -20], Heights());
        staff.DrawMuiscLine(4, 10, Color.black, 2);
        // A negative count draws nothing and leaves the previous lines as the current ones.
        staff.DrawMuiscLine(-1, 10, Color.black, 2);
        Assert.Equal([15, 5, -5, -15], Heights());
        // Earlier lines stay as children: 5 + 4 = 9, though GetMusicLine returns just the last
        // four.
        Assert.Equal(9, staff.Transform.ChildCount);
        EngineObject.Destroy(staff.Object);
    }
}
