/*
 * Brings damaged files, lost or failing downloads, pauses, silence and other screens upon the
 * games, and checks that a child gets a word, a way back or a result. A test enters the shared
 * Classroom, changes a sample's JSON, the files on the disk or the service, opens a game and waits
 * for what a child would see. OpenGame and LeaveGame frame many of them, and LeaveGame also
 * asserts that no fault was recorded. Faults of the service and the sound device outlast a single
 * step, so tests take away what they have set up before the next one begins.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using Desktop;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

/// <summary>What goes wrong on a family's computer must not leave a child stuck or lose a result.</summary>
[Collection("stage")]
public sealed class MishapTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// The type that OpenGame starts. Tests about a particular game pass their own number to
    /// GameCatalog.Open.
    /// </summary>
    const int Game = 44;

    Child Child => room.Child;

    /// <summary>
    /// Searched for anew at each use and null while no game is there, so it can be polled in a
    /// wait. A test that needs the same game after it is hidden has to keep it in a variable.
    /// </summary>
    static CSGames.LittleGameBase Running => SceneObject.FindComponent<CSGames.LittleGameBase>();

    /// <summary>
    /// Returns once the game is in the scene and running, with half a second more before the first
    /// touch.
    /// </summary>
    void OpenGame()
    {
        GameCatalog.Open(Game);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        Child.Wait(0.5f);
    }

    /// <summary>
    /// Goes out by the button a child would use and ends with the check for faults, so a test that
    /// calls it needs no such check of its own.
    /// </summary>
    void LeaveGame()
    {
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // Otherwise a short test's way out is taken for the second half of a double click.
        Child.Wait(0.4f);
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Taps a text by its exact words, leading blanks included.
    /// </summary>
    void TapLabel(string label)
    {
        // Looked up twice: once to wait for it, and again after the pause of 0.6 seconds, so that
        // a text replaced meanwhile isn't tapped in its old place.
        Text Find() => SceneObject.FindComponents<Text>().Find(text => text.Value == label);
        Child.WaitUntil(() => Find() != null, label);
        Child.Wait(0.6f);
        Child.Tap(Find().Object);
    }

    /// <summary>
    /// The second value is one of the words gone, cut or garbled, or else the text that takes the
    /// place of the file. After the restart a game must open and close as usual.
    /// </summary>
    [Theory]
    [InlineData("app/AssetBundles/main.ab", "cut")]
    [InlineData("app/AssetBundles/ab-fileList.txt", "garbled")]
    [InlineData("app/AssetBundle_LittleGames/gsimple_exchangepuzzle.ab", "cut")]
    [InlineData("app/AssetBundle_LittleGames/ab-fileList.txt", "garbled")]
    [InlineData("app/AssetBundle_LittleGames", "gone")]
    [InlineData("app/userData/KEY_TOKEN.secret", "garbled")]
    [InlineData("app/preferences.json", """{"guest":"1","guest":"1"}""")]
    [InlineData("service/service.db", "garbled")]
    public void A_damaged_file_heals_at_the_next_start(string name, string damage)
    {
        room.Enter();
        // The names begin with app or service, which lie beside each other, so the path goes up
        // one step from the data folder first.
        string path = Path.Combine(Platform.DataFolder, "..", name);
        // The damage is done in the action given to Restart, so that it is there when the program
        // starts anew.
        room.Restart(() =>
        {
            // Cut keeps the first 1000 bytes, so the file must have at least as many. Garbled
            // keeps the length and maps each byte to b × 7 + 130, cut to eight bits: 65 gives 585
            // and so 73. A text such as the one with "guest" twice is written as it stands.
            if (damage == "gone") Directory.Delete(path, true);
            else if (damage == "cut") File.WriteAllBytes(path, File.ReadAllBytes(path)[..1000]);
            else if (damage == "garbled") File.WriteAllBytes(path, Array.ConvertAll(File.ReadAllBytes(path), b => (byte)(b * 7 + 130)));
            else File.WriteAllText(path, damage);
        });
        OpenGame();
        LeaveGame();
    }

    /// <summary>
    /// Hands a running game a group without "game_data", as could happen when the next material is
    /// set.
    /// </summary>
    [Fact]
    public void A_game_refuses_an_empty_group_in_its_own_words()
    {
        room.Enter();
        GameCatalog.Open(33);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        var game = (CSGames.TiTaGameMain)Running;
        // The call goes through Guard, which must answer false here and not let an exception out.
        Assert.False(CSGames.BadMaterial.Guard(game, () => game.setData("""{"game_group":{"id":1}}""")));
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Exists(text => text.Value == "数据出错"), "toast");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>
    /// Plays a game before and after the downloads are cleared, so the second opening can't live on
    /// files from the first.
    /// </summary>
    [Fact]
    public void Games_come_back_after_the_downloads_were_cleared()
    {
        room.Enter();
        OpenGame();
        LeaveGame();
        MainAssetsManager.ClearABData();
        CSceneManager.OpenScene("AppLaunchScene");
        // The old menu is still in front just after the call. Without this wait the next one would
        // be met at once, before the launch screen has come.
        Child.WaitUntil(() => !Classroom.MenuIsInFront, "launch screen");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        OpenGame();
        LeaveGame();
    }

    /// <summary>
    /// Each case replaces one text in a whole sample, and the game must show the given words,
    /// return to the menu and post no result. An inserted digit spoils numbers: "answer": 1 becomes
    /// 91 with the inserted 9, and 2 becomes 0.52 with 0.5. Addresses with -lost lead nowhere,
    /// while -away and -page are answered by the two faults set below.
    /// </summary>
    [Theory]
    [InlineData(44, ".png", "-lost.png")]
    [InlineData(44, ".png", "-away.png", APIRequest.TryLater)]
    [InlineData(6, ".mp3", "-page.mp3", APIRequest.TryLater)]
    [InlineData(10, ".bgt", "-page.bgt", APIRequest.TryLater)]
    [InlineData(14, ".bgt", "-away.bgt", APIRequest.TryLater)]
    [InlineData(55, ".png", "-lost.png")]
    [InlineData(20, ".png", "-lost.png")]
    [InlineData(3, ".png", "-lost.PNG")]
    [InlineData(40, "#FF9F43", "orange")]
    [InlineData(24, "material_data", "lost")]
    [InlineData(19, "\"spices\"", "\"lost\"")]
    [InlineData(61, "itemList", "noList")]
    [InlineData(78, "options", "none")]
    [InlineData(78, "1, 5, 3, 2, 4", "0, 6")]
    [InlineData(55, "\"answer\": ", "\"answer\": 9")]
    [InlineData(66, "\"answer\": ", "\"answer\": 0.5")]
    [InlineData(6, ".mp3", "-lost.mp3")]
    [InlineData(55, ".mp3", "-lost.mp3")]
    [InlineData(63, ".mp3", "-lost.mp3")]
    [InlineData(63, ".png", "-lost.png")]
    [InlineData(67, ".mp3", "-lost.mp3")]
    [InlineData(100, ".mp3", "-lost.mp3")]
    [InlineData(107, "material_data", "lost")]
    [InlineData(16, "game_data", "lost", "数据异常。。")]
    [InlineData(11, "game_group", "noGroup")]
    [InlineData(119, "\"bgt\"", "\"noSong\"")]
    public void A_game_with_a_broken_material_says_so_and_goes_back(int type, string right,
        string wrong, string words = CSGames.BadMaterial.Words)
    {
        room.Enter();
        room.Journal.Clear();
        // Any address with -away in it is answered with status 500, which calls for the words to
        // try later and not for those of a broken material.
        room.Service.Faults.Next("-away", Fault.Status(500), -1);
        // A web page where a file was asked for, as a network with a sign-in page gives. The
        // answer succeeds, so only its content shows that something is wrong.
        room.Service.Faults.Next("-page", Fault.Body("<html>Welcome</html>"), -1);
        // The broken text goes in before ${base} is filled, so a replacement may itself contain
        // ${base}.
        string sample = File.ReadAllText(GameCatalog.Find(type, null).File).Replace(right, wrong).Replace("${base}", room.Service.Address);
        GameCatalog.Open(type, null, new Dictionary<string, object> { ["jsonData"] = sample });
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == words), "word of the fault");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // Four more seconds in the menu, so that a result posted late would still be seen by the
        // check of the journal.
        Child.Wait(4);
        room.Service.Faults.Clear();
        Assert.Empty(room.Journal.For("play_score"));
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// The screens open although their score can't be had, and then show a packaged piece. Its
    /// result must not be posted as that of the piece that was asked for.
    /// </summary>
    [Theory]
    [InlineData("StavePractice")]
    [InlineData("MusicalNotationScene")]
    [InlineData("DrumDjembePracticeScene")]
    [InlineData("PianoGameForMusicScore")]
    [InlineData("JazzDrumScene")]
    public void A_screen_whose_score_cannot_be_fetched_says_so_and_posts_nothing_under_its_name(string screen)
    {
        room.Enter();
        room.Journal.Clear();
        // Who has played a piece before needs no network for it.
        foreach (string kept in Directory.GetFiles(Platform.DataFolder, "*.bgt", SearchOption.AllDirectories)) File.Delete(kept);
        // Every request for a score now gets a web page in place of notes.
        room.Service.Faults.Next(".bgt", Fault.Body("<html>Welcome</html>"), -1);
        string score = room.Service.Address + "/samples/a.bgt";
        // Goes through the loading screen, which is told the screen to go on to and the score's
        // address twice, alone and in a list, so that each screen finds it where it looks.
        CSceneManager.Open("LoadResourceScene",
            $$"""redirect={{screen}}&scoreId=piano&bgtUrl={{score}}&enterType=2&bgtlist=[{"bgt":"{{score}}"}]""");
        // Both are required: the word about the network and, after it, the screen itself.
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == APIRequest.TryLater), "word of the network");
        Child.WaitUntil(() => CSceneManager.GetCurrentScene().Name == screen, "screen");
        Child.Wait(0.5f);
        // Its packaged piece, played to the end.
        SceneObject.FindComponent<MusicalNotationScene>()?.OnGameOver(default);
        Child.Wait(3);
        // The game-over call is skipped on screens without a MusicalNotationScene; for them this
        // shows that merely opening posts nothing.
        Assert.Empty(room.Journal.For("score/playresult"));
        room.Leave();
        room.Service.Faults.Clear();
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Listens to the sound device three times: while the tune plays, under another screen and
    /// after coming back. The tune must wait for its button and not go on by itself.
    /// </summary>
    [Theory]
    [InlineData("吉他谱", "playButton")]
    [InlineData("简谱练习", "Play")]
    [InlineData("曲谱练习", "PlayButton")]
    public void A_practice_is_silent_under_another_screen_and_goes_on_by_its_button(string tool, string button)
    {
        room.Enter();
        var device = (MusicEngine.Audio.ManualAudioDevice)MusicEngine.Audio.AudioSystem.Device;
        // Starts a fresh list, lets 1.5 seconds pass and asks whether any sample was louder than
        // 0.02. An empty list would make Max throw, so the device has to deliver samples even in
        // silence.
        bool IsHeard()
        {
            device.Heard = [];
            Child.Wait(1.5f);
            return device.Heard.Max() > 0.02f;
        }

        room.TapTool(tool);
        SceneObject play = Child.Find(button);
        Child.Wait(1);
        Child.Tap(play);
        Child.Wait(5);
        Assert.True(IsHeard());
        CSceneManager.Open("KalimbaTunerScene");
        // The button goes out of the scene when the tuner covers it. Listening earlier could still
        // catch the tune.
        Child.WaitUntil(() => !play.ActiveInScene, "tuner");
        Assert.False(IsHeard());
        CSceneManager.BackScene();
        // Coming back is not enough to start the tune again; the tap that follows does it.
        Assert.False(IsHeard());
        Child.Tap(play);
        Child.Wait(5);
        Assert.True(IsHeard());
        // The device is shared by the whole program, so the list is taken away again at the end.
        device.Heard = null;
        room.Leave();
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Plays each practice to its end three times with different loudness and compares the tip on
    /// the result panel.
    /// </summary>
    [Theory]
    [InlineData("吉他谱", "playButton")]
    [InlineData("简谱练习", "Play")]
    [InlineData("曲谱练习", "PlayButton")]
    public void A_practice_without_a_microphone_tells_the_child_why_it_got_no_points(string tool, string button)
    {
        room.Enter();
        var device = (MusicEngine.Audio.ManualAudioDevice)MusicEngine.Audio.AudioSystem.Device;
        // Then in a quiet room, in which nobody plays, and at last from far away.
        foreach ((float loudness, string words) in new[] { (0, "麦克风接好了吗"), (0.0005f, ""), (0.015f, "声音太小") })
        {
            // A steady sine wave with the given loudness. 1000 radians a second are about 159
            // hertz; a loudness of 0 gives a microphone that delivers nothing but zeros.
            device.Microphone = time => loudness * (float)Math.Sin(time * 1000);
            room.TapTool(tool);
            Child.Find(button);
            Child.Wait(1);
            Child.Tap(button);
            // The practice runs to its end by itself, so the wait allows 100 seconds.
            Child.WaitUntil(() => Child.Sees("NewResultRankPanel"), "result", 100);
            Child.Wait(0.5f);
            room.TakePicture("unheard " + tool);
            string tip = Child.Read("NewResultRankPanel/View/Tip");
            // The tip must name the microphone exactly when words are expected, and must contain
            // those words. For the quiet room the words are empty and contained in any text, so
            // that case checks only that the microphone isn't blamed.
            Assert.Equal((words != "", true), (tip.Contains("麦克风"), tip.Contains(words)));
            room.Leave();
            Child.Wait(0.5f);
        }
        // Later tests use the same device and would otherwise still hear the last wave.
        device.Microphone = null;
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Sings too softly, or not at all, and expects a word about it within the game. In the last
    /// case the microphone also picks up what the program plays.
    /// </summary>
    [Theory]
    [InlineData(48, "保卫家园", 0, "我听不到声音")]
    [InlineData(48, "保卫家园", 0.01, "声音太小")]
    [InlineData(49, null, 0.01, "声音太小")]
    [InlineData(113, "泡泡里的歌", 0.01, "声音太小")]
    [InlineData(113, "泡泡里的歌", 0.01, "声音太小", true)]
    public void A_game_that_hears_too_little_to_be_won_says_so(
        int type, string card, double loudness, string words, bool hearsItself = false)
    {
        room.Enter();
        var device = (MusicEngine.Audio.ManualAudioDevice)MusicEngine.Audio.AudioSystem.Device;
        // The echo reaches the microphone 0.03 seconds late. What the program hears of itself must
        // not pass for a child who sings loudly enough.
        if (hearsItself) (device.HearsItself, device.EchoDelay) = (true, 0.03);
        // 1644 / Math.Tau is about 261.65, which as hertz is close to middle C. The singing starts
        // before the game opens, so the game hears it from its beginning.
        Child.Sing(1644 / Math.Tau, loudness);
        Assert.True(GameCatalog.Open(type, card));
        // Texts that are hidden don't count, since the words may already lie ready in an object
        // that isn't shown.
        Child.WaitUntil(
            () => SceneObject.FindComponents<Text>().Any(text => text.Object.ActiveInScene && text.Value.Contains(words)), "word", 60);
        Child.Wait(0.5f);
        room.TakePicture($"faint {type} {loudness}");
        // Ends the singing before the game is left, so that it isn't heard in the next test.
        Child.Hush();
        room.Leave();
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// The faint voice is heard while a tuner covers the game. It must not lead to a hint about a
    /// weak voice in the game itself.
    /// </summary>
    [Fact]
    public void What_only_a_tuner_has_heard_does_not_count_in_the_game_below_it()
    {
        room.Enter();
        Assert.True(GameCatalog.Open(16, null));
        Child.WaitUntil(() => Running is { IsRunning: true }, "game");
        Child.Sing(loudness: 0.01);
        Child.TuneUnderCover(Running);
        // Null means that there is nothing to tell the child.
        Assert.Null(VoiceMeter.Help);
        Child.Hush();
        room.Leave();
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Takes a piece away from an instrument and checks that the remaining three are enough to
    /// reach the Next button.
    /// </summary>
    [Fact]
    public void An_instrument_in_fewer_pieces_than_usual_can_be_finished()
    {
        room.Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(19, null).File).Replace("${base}", room.Service.Address));
        // A node inside the sample and not a copy, so what is removed from it is also missing from
        // the text written below.
        JsonNode puzzle = sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0];
        // The piece after the removed one moves up, so the tray and the places are numbered 0 to 2
        // without a gap.
        puzzle["instrumentArr"][0]["spices"].AsArray().RemoveAt(2);
        GameCatalog.Open(19, null, new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString() });
        Child.Find("Tray/0");
        Child.Wait(1);
        room.TakePicture("three of four pieces");
        for (int i = 0; i < 3; i++)
        {
            Child.Drag("Tray/" + i, "Places/_" + i);
            Child.Wait(0.5f);
        }
        // The button stands for the finished instrument. It is looked for and not tapped, as the
        // test ends here.
        Child.Find("Whole/Next");
        LeaveGame();
    }

    /// <summary>
    /// Makes writing the painting fail and checks that the child is told so and that the result is
    /// posted nevertheless.
    /// </summary>
    [Fact]
    public void A_painted_picture_that_cannot_be_written_still_ends_the_game()
    {
        room.Enter();
        room.Journal.Clear();
        // Has to be the very path under which the game keeps the painting, or nothing would fail.
        string place = $"{Platform.DataFolder}/{DateTime.Now.Year}_.png";
        // A picture from an earlier run has to go first, since a folder can't be made where a file
        // has the same name.
        CFile.DeleteFile(place, null);
        // A folder under the picture's name lets no file be written there, whatever rights the
        // user has. The finally block removes it, or later paintings would fail too.
        Directory.CreateDirectory(place);
        try
        {
            GameCatalog.Open(40);
            Child.Find("EndBtn");
            Child.Wait(1);
            Child.Tap("EndBtn");
            Child.WaitUntil(() => SceneObject.FindComponents<Text>()
                .Exists(text => text.Value == UploadChain.SaveFailed), "word of the failure");
            Child.Wait(1);
            Child.Tap("ResultPanel/ContinueBtn");
            Child.WaitUntil(() => room.Journal.For("play_score").Any(), "result");
        }
        finally { Directory.Delete(place); }
        room.Leave();
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Pauses while a question is being read and goes on afterwards. A voice must be heard again,
    /// or the child would wait for options that nobody reads.
    /// </summary>
    [Fact]
    public void Options_whose_question_was_paused_are_read_out_when_the_game_goes_on()
    {
        room.Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(8, null).File).Replace("${base}", room.Service.Address));
        JsonArray questions = sample["data"]["materials"][0]["game_group"]["game_data"].AsArray();
        while (questions.Count > 3) questions.RemoveAt(3);
        // The loop has kept the first three questions. Removing the first entry twice leaves just
        // the third, so the game begins with the one that this test is about.
        questions.RemoveAt(0);
        questions.RemoveAt(0);
        GameCatalog.Open(8, null, new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString() });
        // The pause has to fall into the reading, so the test waits until a voice sounds.
        Child.WaitUntil(() => AudioManager.Instance.isPlaying, "question");
        Child.Tap("Canvas/PlayCtrl");
        Child.Wait(1);
        Assert.False(AudioManager.Instance.isPlaying);
        Child.Tap("Canvas/PlayCtrl");
        Child.Wait(0.3f);
        Assert.True(AudioManager.Instance.isPlaying);
        LeaveGame();
    }

    /// <summary>
    /// The second run starts after a voice, so it could wait forever if that voice is missing or
    /// interrupted. Each case brings one such mishap between the two runs.
    /// </summary>
    [Theory]
    [InlineData(91, "按钟两遍", "lost")]
    [InlineData(91, "按钟两遍", "covered")]
    [InlineData(91, "按钟两遍", "behind a window")]
    [InlineData(93, "来视唱啦", "covered")]
    public void A_second_run_begins_although_its_voice_is_lost_or_something_comes_in_front_of_it(int type, string name, string mishap)
    {
        room.Enter();
        GameCatalog.Open(type, name);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        // The copy that the lesson has brought along needs no network.
        room.Service.Faults.Next("once-more", SampleService.Fault.Status(500), -1);
        // Done after the game has opened, as the copy is brought along with the lesson. With the
        // fault above, the voice can then be had from neither place.
        if (mishap == "lost") Lose("once-more.mp3");
        // The first run must be seen to begin, because IsRun is 0 before it as well and the next
        // wait would be met too early.
        Child.WaitUntil(() => LittleStar.Staff is { IsRun: 1 }, "first run", 40);
        Child.WaitUntil(() => LittleStar.Staff.IsRun == 0, "end of the first run", 40);
        if (mishap == "behind a window") room.SwitchWindow();
        // The cover or the other window has to come while the voice speaks. A lost voice can't be
        // waited for.
        if (mishap != "lost") Child.WaitUntil(() => AudioManager.Instance.isPlaying, "voice");
        if (mishap == "covered") Child.Cover(Running, seconds: 6);
        // The second call switches back to the program, after the voice was begun behind the other
        // window.
        if (mishap == "behind a window") room.SwitchWindow();
        Child.WaitUntil(() => LittleStar.Staff.IsRun != 0, "second run");
        room.Service.Faults.Clear();
        LeaveGame();
    }

    /// <summary>The copies that lessons have brought along are gone.</summary>
    static void Lose(string file) =>
        Array.ForEach(Directory.GetFiles(Platform.DataFolder, file, SearchOption.AllDirectories), File.Delete);

    /// <summary>
    /// Here the copy is gone but the service still has the voice, so it must be requested and then
    /// heard.
    /// </summary>
    [Theory]
    [InlineData(89, "钢琴认音高", "keys.mp3")]
    [InlineData(93, "来视唱啦", "again.mp3")]
    [InlineData(93, "先慢后快唱", "faster.mp3")]
    public void A_voice_whose_copy_is_lost_comes_from_its_address(int type, string name, string voice)
    {
        room.Enter();
        GameCatalog.Open(type, name);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        Lose(voice);
        // Requests from the first opening would satisfy the wait below, so they are cleared before
        // the game begins again.
        room.Journal.Clear();
        CSGames.LittleGameBase game = Running;
        // Sets the game's own data again in the same place and mode, so that it looks for its
        // voice a second time, now without the copy.
        CSGames.LittleGameBase.SetData(type, game.jsonDataStr, game.Transform.Parent.Object, game.littleGameMode);
        CSGames.LittleGameBase.BranchPlay(type);
        Child.WaitUntil(() => room.Journal.For(voice).Length > 0, "request for the voice", 60);
        // The file has been asked for by now, so one second is enough for it to sound.
        Child.WaitUntil(() => AudioManager.Instance.isPlaying, "voice", 1);
        LeaveGame();
    }

    /// <summary>
    /// Things that a game can do without: unlike the broken materials above, these losses must not
    /// end it.
    /// </summary>
    [Theory]
    [InlineData(20, "\"bg\": \"\"", "\"bg\": \"${base}/samples/lost.png\"")]
    [InlineData(63, "/ask-sing.mp3", "/lost.mp3")]
    [InlineData(100, "/cat.mp3", "/lost.mp3")]
    public void A_game_does_without_a_backdrop_a_voice_or_a_player_that_is_lost(int type, string right, string wrong)
    {
        room.Enter();
        string sample = File.ReadAllText(GameCatalog.Find(type).File).Replace(right, wrong).Replace("${base}", room.Service.Address);
        // Replace changes nothing when the text isn't found, and the test would then pass with a
        // whole sample. This makes sure that the lost address is really in it.
        Assert.Contains("/lost.", sample);
        GameCatalog.Open(type, null, new Dictionary<string, object> { ["jsonData"] = sample });
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        Child.Wait(2);
        LeaveGame();
    }

    /// <summary>
    /// The addresses of the scores lead nowhere, and the game must run on with another tune. Types
    /// 10 and 14 are also among the broken materials: there a wrong page or an error of the service
    /// ends in the word to try later, while a score that doesn't exist is replaced.
    /// </summary>
    [Theory, InlineData(1), InlineData(2), InlineData(9), InlineData(10), InlineData(11), InlineData(14), InlineData(60), InlineData(61)]
    [InlineData(73), InlineData(74), InlineData(82), InlineData(83), InlineData(84), InlineData(86), InlineData(91), InlineData(92)]
    [InlineData(96), InlineData(99), InlineData(102), InlineData(115), InlineData(133), InlineData(137)]
    public void A_tune_that_the_service_does_not_have_is_replaced_by_one_of_the_programs_own(int type)
    {
        room.Enter();
        string sample = File.ReadAllText(GameCatalog.Find(type, null).File).Replace(".bgt", "-lost.bgt")
            .Replace("${base}", room.Service.Address);
        GameCatalog.Open(type, null, new Dictionary<string, object> { ["jsonData"] = sample });
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        // Eight seconds later the game must still run, so a fault that shows only once the tune is
        // under way would be noticed.
        Child.Wait(8);
        Assert.True(Running != null && Running.IsRunning);
        LeaveGame();
    }

    /// <summary>
    /// The material has one entry with nothing in it.
    /// </summary>
    [Theory, InlineData(76), InlineData(118)]
    public void A_game_that_brings_all_it_plays_needs_no_material(int type)
    {
        room.Enter();
        // Another game is opened first to get a HomeWorkScene, in which the game under test is
        // then placed directly.
        OpenGame();
        SceneObject host = SceneObject.FindComponent<CSGames.HomeWorkScene>().Object;
        const string material = """{"game_group":{"game_data":[{"material_data":[{}]}]}}""";
        // A game comes back only if its material was accepted.
        Assert.NotNull(CSGames.LittleGameBase.SetData(type, material, host, CSGames.LittleGameMode.Homework));
        LeaveGame();
    }

    /// <summary>
    /// Every sound of the sample is lost. Pausing and going on must then work without a clip to
    /// stop or resume.
    /// </summary>
    [Fact]
    public void An_animal_whose_sound_is_lost_dances_in_silence_also_over_a_pause()
    {
        room.Enter();
        string sample = File.ReadAllText(GameCatalog.Find(75, null).File).Replace(".mp3", "-lost.mp3")
            .Replace("${base}", room.Service.Address);
        GameCatalog.Open(75, null, new Dictionary<string, object> { ["jsonData"] = sample });
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        Child.Wait(0.6f);
        Child.Drag("Anims/hippo", "Piano/bassArea");
        Child.Wait(0.5f);
        // The pause falls half a second after the animal was laid down, while its dance is under
        // way.
        Running.BranchPause();
        Child.Wait(0.5f);
        Running.BranchPlay();
        Child.GoOn();
        LeaveGame();
    }

    /// <summary>
    /// Taps the right key at moments when the game isn't running: in the pause and in the count
    /// after it. Neither may bring points.
    /// </summary>
    [Fact]
    public void An_egg_that_hangs_still_in_a_pause_is_not_caught()
    {
        room.Enter();
        GameCatalog.Open(112);
        SceneObject egg = Child.Find("Eggs/C_0");
        // Puts the line's height into the space of the egg's parent, so that both heights can be
        // compared. The line has another name on a phone than on a pad; Look gives null where the
        // first isn't there.
        float line = egg.Transform.Parent.ToLocalPoint((Child.Look("line_phone") ?? Child.Find("line_pad")).Transform.Position).y;
        // Less than 70 units above the line the egg could be caught, so a tap that counted would
        // show in the score.
        Child.WaitUntil(() => egg.Transform.LocalPosition.y < line + 70, "egg that can be caught");
        void Press() => Child.Tap("whiteKey_48_do", 0.5f, 0.15f);
        // The press is handed to Pause, which carries it out while the game stands still.
        Child.Pause(Running, look: Press);
        // The game still counts in.
        Press();
        Child.Find("Eggs/C_特效_0");
        // Two taps at an egg within reach, and still no point.
        Assert.Equal("0", Child.Read("Score/Value"));
        LeaveGame();
    }

    /// <summary>
    /// Pauses a band in the middle of its playing and starts the game anew. The play switch must be
    /// off again, or the music would begin without the child.
    /// </summary>
    [Fact]
    public void A_band_that_was_left_in_a_pause_plays_nothing_when_it_begins_anew()
    {
        room.Enter();
        GameCatalog.Open(56);
        Child.WaitUntil(() => Running is { IsPaused: false }, "game");
        Child.Drag("PanelInstruments/Triangle", "1/Slot_1");
        Child.Tap("TogglePlay");
        // The light shows that the band has reached the triangle, so the pause really interrupts a
        // playing band.
        Child.WaitUntil(() => Child.Sees("HighLight"), "light on the triangle");
        Child.Tap("Canvas/PlayCtrl");
        // Called while the game is still paused, so the state of the pause is there when it begins
        // anew.
        SceneObject.FindComponent<CSGames.GameHost>().replay();
        Child.Wait(0.5f);
        Assert.False(Child.Find("TogglePlay").Get<Toggle>().IsOn);
        LeaveGame();
    }

    /// <summary>
    /// A question interrupted by a pause must be silent during it and go on afterwards.
    /// </summary>
    [Fact]
    public void A_question_that_is_still_being_read_waits_for_the_end_of_a_pause()
    {
        room.Enter();
        GameCatalog.Open(75);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        Child.Wait(0.5f);
        // Starts the question from its beginning, so that it is sure to be read when the pause
        // comes.
        SceneObject.FindComponent<CSGames.GameHost>().replay();
        AudioSource question = Running.Get<AudioSource>();
        Running.BranchPause();
        Child.Wait(0.5f);
        Assert.False(question.IsPlaying);
        Running.BranchPlay();
        Child.Wait(0.1f);
        Assert.True(question.IsPlaying);
        LeaveGame();
    }

    /// <summary>
    /// The group may be a plain list in place of an object with "game_data". The empty first entry
    /// must be left out and not be taken for a game.
    /// </summary>
    [Fact]
    public void A_mini_game_may_be_the_bare_list_of_its_games_and_an_empty_one_is_left_out()
    {
        room.Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(11, null).File).Replace("${base}", room.Service.Address));
        JsonNode material = sample["data"]["materials"][0];
        // The copy is needed because a JsonNode can have one parent only; adding the node while it
        // still hangs in the old group would throw.
        material["game_group"] = new JsonArray(new JsonObject(), material["game_group"]["game_data"][0].DeepClone());
        GameCatalog.Open(11, null, new Dictionary<string, object> { ["jsonData"] = sample.ToJsonString() });
        room.HostAs(CSGames.LittleGameMode.MiniGame, 11);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        // Nothing done yet of at least one: a count of 0/0 would mean that the real game was left
        // out along with the empty one.
        Assert.Matches("^0/[1-9]", Child.Read("ResuceText"));
        LeaveGame();
    }

    /// <summary>
    /// The note o is a rest. Type 11 finds nothing to play in rests alone and accepts the score
    /// once it has a c; type 17 accepts the rests too.
    /// </summary>
    [Theory]
    [InlineData(11, "o", false)]
    [InlineData(11, "c", true)]
    [InlineData(17, "o", true)]
    public void A_score_of_rests_is_nothing_to_play_but_for_who_taps_the_time(int type, string note, bool isPlayable)
    {
        room.Enter();
        const string address = "http://localhost/rests.bgt";
        LessonUtil.CreateLessonPath(LessonData.Instance.getCurrentLessonId());
        CFile.WriteAllText(LessonUtil.URLtoLessonPath(address, false), $"@M{{\\time 4/4}}, `1 `,o; `1 `,{note};");
        Assert.Equal(isPlayable, CSGames.BadMaterial.FaultOf(type, new JsonArray(address)) == null);
    }

    /// <summary>
    /// With a time of 0 the game has to end at once with a proper result, and not divide by its
    /// time or wait for a clock that never starts.
    /// </summary>
    [Theory]
    [InlineData(56, 150, "countdown=0")]
    [InlineData(46, 40, "maxAudioValue=0")]
    public void A_game_of_no_time_at_all_ends_with_its_result(int type, int usual, string result)
    {
        room.Enter();
        room.Journal.Clear();
        // The usual time must be just as the sample writes it, since the replacement goes by the
        // text.
        string sample = File.ReadAllText(GameCatalog.Find(type, null).File).Replace($"\"countdown\": {usual}", "\"countdown\": 0");
        GameCatalog.Open(type, null, new Dictionary<string, object> { ["jsonData"] = sample });
        Child.Reports(result);
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Hides a game with a time limit and waits longer than the limit. Its clock must not end it
    /// and report a result while another game is in front.
    /// </summary>
    [Theory]
    [InlineData(28)]
    [InlineData(38)]
    [InlineData(56)]
    [InlineData(69)]
    [InlineData(83)]
    public void The_time_of_a_practice_that_was_left_does_not_run_out_behind_the_next(int gameType)
    {
        room.Enter();
        GameCatalog.Open(gameType);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        Child.Wait(1);
        int results = 0;
        // Both ways of reporting raise the same counter, so it doesn't matter which of them a game
        // uses.
        CSGames.LittleGameBase.registerGameResultCallback(gameType, (_, _, _, _, _, _, _, _, _, _) => results++);
        CSGames.LittleGameBase.registerGameResultCallback_2021(gameType, _ => results++);
        CSGames.LittleGameBase.HideAll(false);
        Child.Wait(200);
        Assert.Equal(0, results);
        LeaveGame();
    }

    /// <summary>
    /// Three games are covered with a tuner and looked at afterwards: the clock must not have run
    /// on meanwhile, and the tunes must be playing again.
    /// </summary>
    [Fact]
    public void A_tuner_over_the_pause_leaves_an_instrument_its_clock_and_the_dance_and_the_river_their_tunes()
    {
        room.Enter();
        // Opens a game and lets it run for the given time, so each part begins at a known moment.
        void Begin(int type, float seconds)
        {
            GameCatalog.Open(type);
            Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
            Child.Wait(seconds);
        }
        // The clock shows its seconds with an s behind them, so 45s is read as 45.
        int SecondsLeft() => int.Parse(Child.Read("PanelCountDownTimer").TrimEnd('s'));

        Begin(24, 12);
        int left = SecondsLeft();
        Child.TuneUnderCover(Running);
        Child.Wait(0.2f);
        // Two seconds are allowed for the steps of the test itself. A clock that had run under the
        // tuner would be further down.
        Assert.InRange(SecondsLeft(), left - 2, left);
        LeaveGame();

        // Each time after the count.
        Begin(36, 3.4f);
        Assert.True(com.quorble.Midi.MidiPlayer.isPlaying);
        Child.TuneUnderCover(Running);
        Child.Wait(3.4f);
        Assert.True(com.quorble.Midi.MidiPlayer.isPlaying);
        LeaveGame();

        Begin(122, 0);
        // This tune has no fixed beginning, so it is waited for and not reckoned in seconds.
        Child.WaitUntil(() => com.quorble.Midi.MidiPlayer.isPlaying, "the teacher's tune");
        Child.TuneUnderCover(Running);
        Child.Wait(2);
        Assert.True(com.quorble.Midi.MidiPlayer.isPlaying);
        LeaveGame();
    }

    /// <summary>
    /// Going back reports one last result. After the game has been hidden, a call that comes late
    /// must not be counted any more.
    /// </summary>
    [Fact]
    public void The_last_word_of_a_game_counts_when_it_is_left_and_no_longer_when_it_is_gone()
    {
        room.Enter();
        GameCatalog.Open(73);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        CSGames.LittleGameBase game = Running;
        int results = 0;
        CSGames.LittleGameBase.registerGameResultCallback(73, (_, _, _, _, _, _, _, _, _, _) => results++);
        CSGames.LittleGameBase.BranchBack(73);
        // Read directly after BranchBack without a wait, so the result has to be reported within
        // that call.
        Assert.Equal(1, results);
        CSGames.LittleGameBase.HideAll(false);
        // Calls the game's own callback as a late part of it could do.
        game._onResultCallback(0, 1, 1, 1, 1, 0, "{}", "", -1, 0);
        Assert.Equal(1, results);
        LeaveGame();
    }

    /// <summary>
    /// Sets the same game first with a picture and then with an empty address. The picture must
    /// show the first time and be gone the second, since the game's objects may be used again.
    /// </summary>
    [Theory]
    [InlineData(12)]
    [InlineData(14)]
    [InlineData(20)]
    [InlineData(74)]
    [InlineData(76)]
    [InlineData(79)]
    [InlineData(80, "photo_frame_url")]
    [InlineData(81, "bgPart2")]
    [InlineData(82)]
    [InlineData(83)]
    [InlineData(84, "cursor")]
    [InlineData(86)]
    [InlineData(87)]
    [InlineData(105, "photo_frame_url")]
    [InlineData(108, "result_bg_url")]
    [InlineData(126)]
    [InlineData(133)]
    public void A_material_without_a_picture_does_not_have_that_of_the_one_before(int gameType, string name = "bg")
    {
        room.Enter();
        GameCatalog.Open(gameType);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        CSGames.LittleGameBase game = Running;
        bool Has(Sprite picture) => game.Object.GetAllInChildren<Image>(true).Exists(image => image.Sprite == picture);
        // The data may have a "game_group" around it or be the group itself. The entry belongs to
        // the whole, so changes to it appear in the text made from it.
        JsonNode plain = JsonNode.Parse(game.jsonDataStr), entry = (plain["game_group"] ?? plain)["game_data"][0];
        const string url = "http://localhost/other.png";
        string copy = LessonUtil.URLtoLessonPath(url, false);
        // A picture of the screen serves as the file. It is stored as the copy of the address, so
        // no network is needed.
        File.WriteAllBytes(copy, Drawing.TakePicture().ToPng());
        // The order matters: the empty address has to come second, when there is a picture that
        // could be left over.
        foreach (string picture in (string[])[url, ""])
        {
            // The usual backdrop has two names, bgImg on the entry and bg in the settings, and
            // both are set. Other pictures have their name in the settings alone.
            if (name == "bg") entry["bgImg"] = picture;
            // The first entry of "material_data" may also be a list, which has no settings to
            // change.
            if (entry["material_data"][0] is JsonObject settings) settings[name] = picture;
            CSGames.LittleGameBase.SetData(gameType, plain.ToJsonString(), game.Transform.Parent.Object, game.littleGameMode);
            Child.Wait(1);
            Sprite other = null;
            // Loads the same copy to learn which sprite belongs to it. Has compares by identity,
            // so the loader has to give the game and the test the same sprite.
            ImageLoader.Instance.LoadImage(copy, sprite => other = sprite);
            Child.WaitUntil(() => other != null, "picture");
            // True is expected in the first round and false in the second.
            Assert.Equal(picture == url, Has(other));
        }
        LeaveGame();
    }

    /// <summary>
    /// Follows the camera through a tuner and a return, where it must go on, and then through the
    /// end of the practice, where it must stop.
    /// </summary>
    [Fact]
    public void A_practice_that_was_left_lets_go_of_the_camera_and_its_picture()
    {
        room.Enter();
        GameCatalog.Open(Game, "录下拼图");
        TapLabel(" 准备好了");
        Child.WaitUntil(() => CSGames.StgCamRecordVideo.currTex is { IsPlaying: true }, "picture");
        Child.Wait(1);
        CSceneManager.Open("KalimbaTunerScene");
        // Without this wait the return could come before the tuner has taken the place of the
        // game.
        Child.WaitUntil(() => Running == null, "tuner");
        CSceneManager.BackScene();
        Child.Wait(0.5f);
        Assert.True(Child.Sees("__recordingCameraRoot") && CSGames.StgCamRecordVideo.currTex.IsPlaying);

        // Taken before the game is hidden, because Running finds nothing afterwards.
        SceneObject place = Running.Transform.Parent.Object;
        CSGames.LittleGameBase.HideAll(false);
        Assert.False(CSGames.StgCamRecordVideo.currTex.IsPlaying);
        // Another material of the same type without a recording. The camera's root must not be
        // left over from the one before.
        CSGames.LittleGameBase.SetData(Game, CSGames.GameHarness.SampleOf(Game), place, CSGames.LittleGameMode.In_Class);
        Child.Wait(0.5f);
        Assert.False(Child.Sees("__recordingCameraRoot"));
        LeaveGame();
    }

    /// <summary>
    /// Leaves the game in the middle of a chord. Its hands, camera and light must stop with it, and
    /// on its return it must begin from the start.
    /// </summary>
    [Fact]
    public void The_fingering_hands_leave_the_next_game_alone_and_begin_anew_after_it()
    {
        room.Enter();
        // Kept before the game opens, to be compared once the game has been left.
        Color daylight = Light.Ambient;
        GameCatalog.Open(111, null);
        Child.WaitUntil(() => Running != null && Running.IsRunning, "game");
        Child.Wait(0.5f);
        var game = (CSGames.GRhythm_PianoFingering3D)Running;
        Child.Tap("m_playStopButton");
        Child.Wait(3);
        Assert.NotEmpty(Child.Read("m_ShowLog"));

        // The hands are on their way to a chord, which nobody hears any more.
        string log = Child.Read("m_ShowLog");
        // A change of the log marks a beat, so leaving directly after it catches the hands on
        // their way.
        Child.WaitUntil(() => Child.Read("m_ShowLog") != log, "next beat");
        CSGames.PianoKey[] last = game.artMgr.o_handRight.lastPressPianoKey;
        CSGames.LittleGameBase.HideAll(false);
        Child.Wait(1.5f);
        // The same list object as before: no hand has pressed another key in the 1.5 seconds since
        // the game was hidden.
        Assert.Same(last, game.artMgr.o_handRight.lastPressPianoKey);
        Assert.False(game.artMgr.camera.Object.ActiveInScene);
        Assert.Equal(daylight, Light.Ambient);
        // Empties the shared MIDI toolbox, as another game may do. The count of one track below
        // then shows that the game has loaded its tune again and doesn't rely on the old one.
        com.quorble.Midi.MidiToolbox.midiToolbox_free();

        CSGames.LittleGameBase.SetData(111, game.jsonDataStr, game.Transform.Parent.Object, CSGames.LittleGameMode.In_Class);
        Child.Wait(0.5f);
        // The game object is used again, so whatever its last run left behind has to be reset,
        // which the next checks look at.
        Assert.Same(game, Running);
        Assert.False(game.o_musicScoreHandle.isCanPlay);
        Assert.Equal("播放", Child.Read("m_playStopButton/Text"));
        Assert.Empty(Child.Read("m_ShowLog"));
        Assert.Equal(1, com.quorble.Midi.MidiToolbox.midiToolbox_getTrackCount());
        LeaveGame();
    }

    /// <summary>
    /// Turns the wheel over the list and expects the position to move down by more than a hundredth
    /// of its range.
    /// </summary>
    [Fact]
    public void The_wheel_scrolls_the_list_of_all_games()
    {
        room.Enter();
        Child.Wait(1);
        Child.Tap("AllGames");
        Child.Wait(1);
        // The view with a vertical direction is the list of games; others may scroll sideways.
        ScrollView list = SceneObject.FindComponents<ScrollView>().Find(view => view.Vertical);
        float before = list.NormalizedPosition.y;
        PointerDispatcher.Current.TurnWheel(Child.PlaceOf(list.Object), new Vector2(0, 330));
        Child.Wait(0.5f);
        Assert.True(list.NormalizedPosition.y < before - 0.01f);
        // Starts the program anew with nothing changed, so that the next test doesn't find the
        // list open.
        room.Restart(() => { });
    }

    /// <summary>
    /// An empty file and one with other words in it must both be recognised as no score and
    /// replaced by the service's copy.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("no score")]
    public void A_damaged_score_of_a_lesson_is_fetched_again(string damage)
    {
        room.Enter();
        // Opens the lesson until its player is there and returns to the menu. It runs twice: to
        // fetch the score and, after the damage, to heal it.
        void Visit()
        {
            LessonCatalog.Open("2");
            Child.WaitUntil(() => SceneObject.FindComponent<CSGames.BITPlayer>() != null, "lesson", 60);
            Child.Wait(1);
            CSceneManager.BackScene();
            Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
            Child.Wait(0.3f);
        }
        Visit();
        string score = Path.Combine(LessonUtil.lessonPath("2"), "scale.bgt"), whole = File.ReadAllText(score);
        File.WriteAllText(score, damage);
        Visit();
        // The comparison with the text from the first visit shows that the score was fetched again
        // as a whole.
        Assert.Equal(whole, File.ReadAllText(score));
        Assert.Empty(room.Faults);
    }

    /// <summary>
    /// Places files as an earlier version wrote them and restarts. The result must be sent, its
    /// file deleted, and a second sending must not make a second result.
    /// </summary>
    [Fact]
    public void A_result_that_an_older_version_has_kept_is_sent_at_the_next_start()
    {
        room.Enter();
        string file = GameDataUnUploadManager.Instance.LocalGameDataPath + "GameData_5_1.txt";
        string empty = GameDataUnUploadManager.Instance.LocalGameDataPath + "GameData_2_2.txt";
        // One field on each line, name and value parted by ▅, and at the end the path to which the
        // result is posted.
        const string kept = "score▅77\ncompleted▅0\nstudents/play_score/5";
        CFile.WriteAllText(file, kept);
        // Kept because the file is written again later and must then look like the same one.
        DateTime written = File.GetLastWriteTimeUtc(file);
        File.WriteAllText(empty, "");
        room.Restart(() => { });
        Child.WaitUntil(() => !File.Exists(file) && Outbox.Count == 0, "upload");
        Assert.Equal("77", Classroom.Posted("score"));
        // A file without content holds no result but must be cleared away as well.
        Assert.False(File.Exists(empty));
        Assert.Empty(room.Journal.For("add_quillo_currency"));

        // One that could not be deleted is there again, and still the same result.
        int Results() => room.Service.Store.Results.Count;
        int taken = Results();
        CFile.WriteAllText(file, kept);
        // Gives the file its old time back. With a new one it would be a new result with the same
        // points.
        File.SetLastWriteTimeUtc(file, written);
        // The journal is cleared during the restart, so the request found afterwards belongs to
        // the second sending.
        room.Restart(room.Journal.Clear);
        Child.WaitUntil(() => room.Journal.For("play_score").Length > 0 && Outbox.Count == 0, "second upload");
        // The request has reached the service a second time, yet the number of results there is
        // unchanged.
        Assert.Equal(taken, Results());
    }

    /// <summary>
    /// Ends a game without a signed-in user. The child stays at the game with a request to sign in,
    /// and can play on whether it does so or not.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_guest_who_ends_a_game_is_asked_to_sign_in_and_nothing_else(bool signsIn)
    {
        room.Enter();
        UserHelper.Instance.LogOut();
        OpenGame();
        // As many games do when they end.
        CSGames.LittleGameBase.SetIsHidePauseButton(true);
        SceneObject.FindComponent<CSGames.HomeWorkScene>().onResultCallback_2021(new GameResultInfo());
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Any(text => text.Value == "请登录。。"), "word");
        Child.Wait(1);
        // A second has passed since the word appeared, so a menu or a dialog that followed it
        // would be seen here.
        Assert.False(Classroom.MenuIsInFront || Child.Sees("DialogPanel"));

        // The finished game rests, also when another window was in front; its play button begins the next.
        CSGames.LittleGameBase finished = Running;
        finished.BranchPause();
        room.SwitchWindow();
        // Coming back from another window must not wake a game that is over.
        Assert.True(finished.IsPaused);
        if (signsIn) room.SignIn();
        Child.Tap("Canvas/PlayCtrl");
        Child.Wait(1);
        Assert.False(Running.IsPaused);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // Signs in again in both cases, as the tests that follow expect a user.
        room.SignIn();
    }

    /// <summary>
    /// Starts the program a second time as a process of its own and reads what it says before it
    /// ends.
    /// </summary>
    [Theory]
    [InlineData(true, "already running")]
    [InlineData(false, "can't write to its folder")]
    public void What_keeps_the_program_from_its_folder_is_told_and_ends_it(bool isSecond, string words)
    {
        room.Enter();
        // The parent of the data folder is what the running program occupies, and so what the
        // second one is given to collide with.
        string program = typeof(DesktopApp).Assembly.Location, folder = Path.GetDirectoryName(Platform.DataFolder);
        // A second program gets the same folder by --data and finds it taken. The other case has
        // no --data and a home of /dev/null, under which no folder can be made.
        using var other = System.Diagnostics.Process.Start(
            new System.Diagnostics.ProcessStartInfo("dotnet",
                [program, "--fast", "--seconds", "1", .. isSecond ? ["--data", folder] : (string[])[]])
            { RedirectStandardError = true, Environment = { ["HOME"] = "/dev/null", ["XDG_DATA_HOME"] = null } });
        // Read to the end before waiting for the exit: a program whose error output isn't read can
        // block when the pipe is full, and both would wait for each other.
        Assert.Contains(words, other.StandardError.ReadToEnd());
        other.WaitForExit();
        Assert.Equal(1, other.ExitCode);
    }
}
