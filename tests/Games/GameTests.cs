/*
 * Plays every game from the menu to its result, as a child would, and compares what reaches the
 * service. The plays are collected by reflection from the classes that implement IGamePlays. Open
 * starts a sample with a fixed random seed, the play's own action touches the screen, ComparePost
 * checks the result, and PlayAgainAndGoBack leads to the menu. Most tests hang an interruption on
 * a hook of the Child, such as Between or Touching, which is called during the play. The
 * classroom, its child and its journal are shared, so hooks are cleared and journals emptied
 * between plays.
 */
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using CSAppScripts;
using SampleService;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class GameTests(Classroom room) : IClassFixture<Classroom>
{
    const string Again = "LessonCompleteNewPanel2/View/Again", ReviewAgain = "PianoResultRankPanel/View/Buttons/Again";

    /// <summary>
    /// The pause buttons belong to the game, so they are copied into each of its plays. The sort is
    /// stable: plays of one type keep the order of their declaration, and tests that ask only for a
    /// type get the first.
    /// </summary>
    internal static readonly GamePlay[] all =
    [
        .. typeof(GameTests).Assembly.GetTypes()
            .Where(type => type.IsClass && type.IsAssignableTo(typeof(IGamePlays)))
            .Select(type => (IGamePlays)Activator.CreateInstance(type))
            .SelectMany(game => game.Plays, (game, play) => play with { PauseButtons = game.PauseButtons })
            .OrderBy(play => play.Type),
    ];

    /// <summary>
    /// Tests carry the name and look the play up by it, so type and story together must be unique.
    /// Of two plays with the same name only the first would run, twice.
    /// </summary>
    public static TheoryData<string> Plays => [.. all.Select(play => play.ToString())];

    [Theory, MemberData(nameof(Plays))]
    public void A_game_is_played_to_its_end_and_left(string name)
    {
        GamePlay play = all.First(p => p.ToString() == name);
        Child child = Open(play);
        if (play.Undisturbed == null) DisturbOnce(play);
        try
        {
            play.Play(child);
            // From here on the result panel is operated, and a hook that is still waiting must not
            // strike there.
            child.Touching = child.Between = null;
            if (!play.Leaves) child.WaitUntil(() => child.Sees(Again) || child.Sees(ReviewAgain), "result panel");
            if (play.Result != null) ComparePost(child, play);

            if (!play.Leaves) PlayAgainAndGoBack(child);
            child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
            child.Wait(0.2f);
            // The comparison also holds for a game that is destroyed but still referenced.
            Assert.True(LittleGame == null, "The game is still there.");
            Assert.True(com.quorble.Audio.AudioProcess.AudioPtr == 0, "The microphone is still open.");
            Assert.Empty(room.Faults);
            Assert.Empty(FetchedBesideTheLesson);
        }
        catch (Exception stumble)
        {
            // A play that fails after a disturbance is hard to read from its own message, so the
            // disturbance and the recorded faults are put in front and the cause is kept inside.
            throw new InvalidOperationException(string.Join('\n', room.Faults.Prepend($"In between came {between}.")), stumble);
        }
    }

    /// <summary>
    /// What a game asked the service for although the lesson had brought it along; without a network it would be missing.
    /// The lesson's own loading asks for the size of each file first.
    /// </summary>
    IEnumerable<string> FetchedBesideTheLesson => room.Journal.For("samples/")
        .GroupBy(request => request.Path)
        .Where(file => file.Count(request => request.Method == "GET") > file.Count(request => request.Method == "HEAD"))
        .Select(file => file.Key)
        .Where(file => LessonUtil.URLtoLessonPath($"{room.Service.Address}/{file}", false) is string copy
            && (File.Exists(copy) || File.Exists(copy + ".mp4")));

    /// <summary>With DISTURBANCE=0 to 4 in the environment each play gets that one of those below.</summary>
    static readonly string disturbance = Environment.GetEnvironmentVariable("DISTURBANCE");

    /// <summary>What has disturbed the play.</summary>
    string between = "nothing";

    /// <summary>Another window comes in front of the game that the child has paused by a button of the game's own.</summary>
    void PauseAndSwitchWindow(string[] buttons)
    {
        room.Child.Wait(0.3f);
        // With a single name the same button pauses and goes on; with two, the first pauses and
        // the last goes on.
        room.Child.Tap(buttons[0]);
        room.SwitchWindow();
        Assert.True(LittleGame.IsPaused, "The game goes on although the child had paused it.");
        room.Child.Tap(buttons[^1]);
    }

    /// <summary>Something comes between two touches or sounds, which changes nothing. What it is and when follows from the play's name.</summary>
    void DisturbOnce(GamePlay play)
    {
        Child child = room.Child;
        (string Name, Action Come)[] disturbances =
        [
            ("a pause", () => child.Pause(LittleGame)),
            ("another window", () => room.SwitchWindow(after: 0)),
            ("a minimised window", () => room.Minimise(after: 0)),
            ("a tuner over the paused game", () => child.TuneUnderCover(LittleGame, seconds: 0.5f)),
            ("a screen over the running game", () => child.Cover(LittleGame)),
        ];
        // The seed is the sum of the letters in the name and not its hash code, which differs from
        // one process to the next. A failure can therefore be repeated.
        var chance = new Random(play.ToString().Sum(letter => letter));
        int kind = chance.Next(disturbances.Length);
        // The kind is drawn even when the environment overrides it, so the draws that follow, and
        // with them the moment, stay the same.
        if (disturbance != null) kind = int.Parse(disturbance);
        child.Between = () =>
        {
            bool isPlaying = LittleGame != null && LittleGame.IsRunning
                && SceneObject.FindComponent<CSGames.GameHost>() is { isPlaying: true };
            // The draw comes first, so each call uses up one number whatever the state of the
            // game. About one call in three passes it, and then only a running game without a
            // result panel is disturbed. A short play may end undisturbed.
            if (chance.Next(3) > 0 || !isPlaying || child.Sees(Again)) return;
            // Cleared before anything happens, because the disturbance itself touches and waits
            // and would otherwise call this hook again.
            child.Between = null;
            var score = SceneObject.FindComponent<com.quorble.MusicalNotation.MusicalNotationGameLayer>();
            // The state before the disturbance is noted, so that afterwards only a score that was
            // running is expected to run again.
            bool isScoreRunning = score != null && score.IsRun == 1;
            // Of the disturbances, only the two that take the window away (1 and 2) may leave a
            // game waiting for the child.
            bool waits = kind is 1 or 2 && LittleGame.WaitsAfterWindow;
            // Without the host's pause button the game's own is used, unless the environment asks
            // for a certain disturbance.
            if (disturbance == null && play.PauseButtons != null && !child.Sees("Canvas/PlayCtrl"))
            {
                between = "another window over the paused game";
                PauseAndSwitchWindow(play.PauseButtons.Split(' '));
            }
            else
            {
                // Noted before it comes, so that a failure in the middle of it is reported with
                // its name.
                between = disturbances[kind].Name;
                disturbances[kind].Come();
            }
            // A game that waits shows the play picture, and one tap leads on. Without the tap the
            // play would touch a paused game.
            if (waits && child.Sees("PlayCtrl/PlayImgae")) child.Tap("Canvas/PlayCtrl");
            if (isScoreRunning) child.WaitUntil(() => score.IsRun == 1, "score that goes on by itself");
        };
    }

    void AwaitGame(GamePlay play)
    {
        // If the service or host has refused the game, the reason says more than the timeout, so
        // it becomes the message.
        try { room.Child.WaitUntil(() => LittleGame != null && LittleGame.IsRunning, $"game of type {play.Type}"); }
        catch (Exception stumble) when (room.Refusal != null)
        {
            throw new InvalidOperationException(room.Refusal, stumble);
        }
    }

    /// <summary>
    /// The second number is how many touches go before the tuner. A row without a story takes the
    /// first play of its type.
    /// </summary>
    [Theory]
    [InlineData(8, 1)]
    [InlineData(12, 2)]
    [InlineData(16, 2)]
    [InlineData(20, 2)]
    [InlineData(36, 2)]
    [InlineData(24, 0)]
    [InlineData(58, 12)]
    [InlineData(89, 2)]
    [InlineData(90, 2)]
    [InlineData(94, 18)]
    [InlineData(95, 12)]
    [InlineData(112, 8)]
    [InlineData(118, 0)]
    [InlineData(122, 3)]
    // Between two losses, of which the second has a star.
    [InlineData(12, 1, "is too late twice")]
    [InlineData(29, 1, "is too late twice")]
    [InlineData(48, 1, "stays silent")]
    [InlineData(53, 1, "stays silent")]
    [InlineData(106, 1, "is too late twice")]
    [InlineData(140, 1, "stays silent")]
    public void A_tuner_that_covers_the_paused_game_changes_nothing(int type, int touches, string story = null) =>
        PlayUnder(() => room.Child.TuneUnderCover(LittleGame), type, touches, story);

    [Theory]
    [InlineData(88, "AgainButton"), InlineData(88, "LeftHand"), InlineData(93, "ScoreTypeSwitchButton"), InlineData(30, "Restart,PlayBtn")]
    public void A_paused_game_that_a_button_of_its_own_starts_is_paused_again_by_one_press(int type, string buttons)
    {
        Child child = Open(all.First(play => play.Type == type));
        child.Tap("Canvas/PlayCtrl");
        // The game's own button ends the pause without the host's. If the host still believed the
        // game paused, its next press would only catch up with the state and the last check would
        // fail.
        foreach (string button in buttons.Split(',')) child.Tap(button);
        child.Wait(0.5f);
        Assert.False(LittleGame.IsPaused);
        child.Tap("Canvas/PlayCtrl");
        Assert.True(LittleGame.IsPaused);
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>Teachers copy them from elsewhere, and stores number or sign them.</summary>
    [Theory]
    [InlineData(69, " $1 ", "弹古筝"), InlineData(122, " $1 "), InlineData(123, " $1 ")]
    [InlineData(63, "$1?v=1"), InlineData(69, "$1?v=1", "弹古筝"), InlineData(82, "$1?v=1", "看示范弹卡片"), InlineData(84, "$1?v=1")]
    [InlineData(93, "$1?v=1", "小小歌唱家"), InlineData(108, "$1?v=1"), InlineData(121, "$1?v=1")]
    public void A_game_finds_its_files_although_there_are_blanks_or_a_query_beside_their_addresses(int type, string written, string name = null)
    {
        // Without a name given, the first play of the type is taken, whatever its own name.
        GamePlay play = all.First(p => p.Type == type && (name ?? p.Name) == p.Name);
        // The pattern takes a whole address up to the closing quote, and the replacement stays
        // inside the quotes. "${base}/a.mp3" becomes " ${base}/a.mp3 " or "${base}/a.mp3?v=1".
        Child child = Open(play, material => material["game_group"] =
            JsonNode.Parse(Regex.Replace(material["game_group"].ToJsonString(), """(\$\{base}[^"]*)""", written)));
        play.Play(child);
        child.WaitUntil(() => child.Sees(Again), "result panel");
        // The lesson has its copies under the plain address. A game that looked for one with the
        // blanks or the query would miss it and turn to the service, which shows here.
        Assert.Empty(FetchedBesideTheLesson);
        room.Leave();
    }

    /// <summary>Some run as soon as they have their material. Others hide the button that they wait for after a film.</summary>
    [Theory]
    [InlineData(13, "audio")]
    [InlineData(16, "audio")]
    [InlineData(35, "audio")]
    [InlineData(40, "audio")]
    [InlineData(54, "video")]
    [InlineData(88, "audio")]
    [InlineData(89, "video")]
    [InlineData(90, "audio")]
    [InlineData(90, "video")]
    [InlineData(105, "audio", "跟着示范表演")]
    [InlineData(108, "audio")]
    [InlineData(108, "video")]
    [InlineData(109, "video")]
    [InlineData(112, "video")]
    [InlineData(118, "audio")]
    [InlineData(124, "video")]
    [InlineData(125, "video")]
    [InlineData(132, "audio")]
    [InlineData(133, "video")]
    [InlineData(135, "video")]
    public void A_game_begins_when_its_guide_is_over(int type, string guide, string name = null)
    {
        GamePlay play = all.First(p => p.Type == type && (name ?? p.Name) == p.Name);
        string file = guide == "video" ? "lessons-files/1/film.mp4" : "samples/GSimple_ExchangePuzzle/march.mp3";
        Child child = Open(play, material => material["guide_" + guide] = "${base}/" + file);
        // Some games take the play button away as soon as they run. What is seen now is compared
        // with the state after the film.
        bool hidesButton = !child.Sees("Canvas/PlayCtrl");
        // For five seconds of the guide nothing of the game may start: no countdown, no film of
        // its own, no sound.
        for (int i = 0; i < 5; i++)
        {
            child.Wait(1);
            Assert.True(LittleGame.IsPaused);
            Assert.DoesNotContain(SceneObject.FindComponents<CSGames.CountDownPanel>(), count => count.isRuning());
            Assert.DoesNotContain(SceneObject.FindComponents<StgUtils.MediaPlayer>(), film => film.IsPlaying);
            Assert.DoesNotContain(LittleGame.Object.GetAllInChildren<AudioSource>(), sound => sound.IsPlaying);
        }
        // The film is closed by its back button, and then the play button must work and end up as
        // it was before. A guide that is only heard ends by itself, and the game must follow
        // without a touch.
        if (guide == "video")
        {
            child.Tap("m_backBtn");
            child.Wait(0.5f);
            child.Tap("Canvas/PlayCtrl");
            Assert.Equal(hidesButton, !child.Sees("Canvas/PlayCtrl"));
        }
        else child.WaitUntil(() => !LittleGame.IsPaused, "end of the guide", 30);
        child.Wait(0.5f);
        play.Play(child);
        if (!play.Leaves) child.WaitUntil(() => child.Sees(Again) || child.Sees(ReviewAgain), "result panel");
        if (play.Result != null) ComparePost(child, play);
        if (!play.Leaves) PlayAgainAndGoBack(child);
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Theory, InlineData(8, "V"), InlineData(19, "P"), InlineData(22, "P"), InlineData(32, "P"), InlineData(37, "B")]
    public void A_game_that_a_key_has_paused_goes_on_by_one_press(int type, string key)
    {
        Child child = Open(all.First(play => play.Type == type));
        Keys.Feed(key, true);
        // The key is held for a moment so that a frame sees it down before it is released.
        child.Wait(0.1f);
        Keys.Feed(key, false);
        Assert.True(LittleGame.IsPaused);
        child.Tap("Canvas/PlayCtrl");
        Assert.False(LittleGame.IsPaused);
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>After another window it goes on where it was.</summary>
    [Theory, InlineData(true, "C_4"), InlineData(false, "F_4")]
    public void The_song_of_the_eggs_starts_over_after_a_pause_that_the_child_chose(bool isChosen, string next)
    {
        Child child = Open(all.First(play => play.Type == 112));
        // The test acts when this egg is reached. If the song starts over, C_4 comes next; if it
        // merely goes on, F_4 does.
        child.Find("Eggs/Ⅵ_3");
        var host = SceneObject.FindComponent<CSGames.GameHost>();
        if (isChosen) host.onPlayCtrlClick();
        room.SwitchWindow();
        if (isChosen) host.onPlayCtrlClick();
        child.Find("Eggs/" + next);
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void A_game_that_waits_after_a_mistake_waits_through_another_window()
    {
        Child child = Open(all.First(play => play.Type == 30));
        child.Find("GoOnBtn");
        // The button must still be there after five seconds, so the return of the window may not
        // answer for the child.
        room.SwitchWindow(after: 5);
        Assert.True(child.Sees("GoOnBtn"));
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Theory, InlineData(88), InlineData(138)]
    public void A_screen_that_covers_the_running_game_changes_nothing(int type) =>
        PlayUnder(() => room.Child.Cover(LittleGame), type, touches: 0);

    /// <summary>As a child does who reaches over a large screen.</summary>
    [Theory]
    [InlineData(3)]
    [InlineData(6)]
    [InlineData(7)]
    [InlineData(8)]
    [InlineData(12)]
    [InlineData(16)]
    [InlineData(23)]
    [InlineData(24)]
    [InlineData(28)]
    [InlineData(29)]
    [InlineData(31)]
    [InlineData(35)]
    [InlineData(72)]
    [InlineData(74)]
    [InlineData(75)]
    [InlineData(100)]
    [InlineData(104)]
    [InlineData(106)]
    [InlineData(107)]
    [InlineData(120)]
    [InlineData(125)]
    public void A_hand_that_rests_on_the_edge_changes_nothing(int type)
    {
        // Finger 9 goes down at the edge, moves a little and is never lifted, so it rests there
        // during the whole play. It is released only after the play, as touches outlive the test.
        PlayUnder(() =>
        {
            Touches.Feed(9, new Vector2(4, 4), TouchPhase.Began);
            Touches.Feed(9, new Vector2(20, 4), TouchPhase.Moved);
            room.Child.Wait(0.1f);
        }, type, touches: 0);
        Touches.CancelAll();
    }

    /// <summary>The first touch is the one that leads on from the panel.</summary>
    [Theory, InlineData(2), InlineData(86), InlineData(119)]
    public void The_next_question_is_heard_although_another_screen_has_covered_the_result_of_the_last(int type) =>
        PlayUnder(() => room.Child.Touching = () =>
        {
            room.Child.Touching = null;
            room.Child.Cover(LittleGame);
        }, type, touches: 0);

    /// <summary>The result comes while the window is away.</summary>
    [Fact]
    public void The_next_question_is_open_although_the_window_was_left_right_after_the_last_answer() =>
        PlayUnder(() =>
        {
            // The third touch gives the last answer. Two seconds pass while the window is away,
            // and on its return the host must show the pause picture, that is, a game in progress.
            room.SwitchWindow(() => room.Child.Wait(2), after: 0);
            Assert.True(room.Child.Sees("PlayCtrl/PauseImgae"));
        }, 74, touches: 3);

    /// <summary>Each break is longer than a turn, and than a web holds what it has caught.</summary>
    [Theory]
    [InlineData("sings the fireworms to their fruits", "waking", true)]
    [InlineData("sings the fireworms to their fruits", "waking", false)]
    [InlineData("sings one into a web", "caught", false)]
    public void Fireworms_wait_for_a_child_who_is_called_away_in_a_turn_and_hear_it_again(string story, string moment, bool isCovered) =>
        PlayUnder(() => InterruptAt(moment, () =>
        {
            // Both ways last twelve seconds: under a cover the window stays in front, otherwise it
            // is left.
            if (isCovered) room.Child.Cover(LittleGame, seconds: 12);
            else room.SwitchWindow(() => room.Child.Wait(12), after: 0);
        }), 118, touches: 0, story);

    /// <summary>
    /// Runs an action once, at the moment the play announces by name. A handler that was there
    /// before is still called for every moment. It is put back before the interruption, so that
    /// moments announced during it do not start another.
    /// </summary>
    void InterruptAt(string moment, Action interrupt)
    {
        Action<string> before = room.Child.Posing;
        room.Child.Posing = now =>
        {
            before?.Invoke(now);
            if (now != moment) return;
            room.Child.Posing = before;
            interrupt();
        };
    }

    /// <summary>A lesson's play button still works while the result is on its way.</summary>
    [Theory]
    [InlineData(11), InlineData(23), InlineData(29), InlineData(32), InlineData(45), InlineData(84), InlineData(106), InlineData(112)]
    public void A_finished_game_that_is_played_on_has_no_second_result(int type)
    {
        GamePlay play = all.First(p => p.Type == type);
        Child child = Open(play);
        play.Play(child);
        child.WaitUntil(() => child.Sees(Again), "result panel");
        child.Wait(1);
        // Counted after a second's wait, so that a repeat still under way is not taken for a
        // second result.
        int results = room.Journal.For("play_score").Length;
        LittleGame.BranchPause();
        LittleGame.BranchPlay();
        child.Wait(5);
        Assert.Equal(results, room.Journal.For("play_score").Length);
        PlayAgainAndGoBack(child);
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>
    /// Plays a game through with one interruption after a given number of touches, and expects the
    /// same result as without it. It needs a play with a Result, since ComparePost reads it without
    /// asking. The interruption must leave the game in a state in which the play can simply go on.
    /// </summary>
    void PlayUnder(Action cover, int type, int touches, string story = null)
    {
        GamePlay play = all.First(p => p.Type == type && (story ?? p.Story) == p.Story);
        Child child = Open(play);
        // The child's counter runs on over plays, so the goal is relative. With 10 touches so far
        // and 2 asked for, the hook strikes at the first call that finds 12.
        int last = child.Touched + touches;
        child.Between = () =>
        {
            if (child.Touched < last) return;
            child.Between = null;
            cover();
        };
        // Called once by hand, so that zero touches means before the play begins.
        child.Between();
        play.Play(child);
        // Shows that the interruption really came. Without this a play with too few touches would
        // pass untested.
        Assert.Null(child.Between);
        child.Touching = null;
        if (!play.Leaves) child.WaitUntil(() => child.Sees(Again) || child.Sees(ReviewAgain), "result panel");
        ComparePost(child, play);
        if (!play.Leaves) PlayAgainAndGoBack(child);
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        child.Wait(0.4f);
        Assert.True(room.Faults.Count == 0, string.Join('\n', room.Faults));
    }

    /// <summary>What its answer has begun, a stone that flies for one, ends with it.</summary>
    [Theory, InlineData(8), InlineData(20), InlineData(55), InlineData(66)]
    public void A_game_that_is_left_right_after_its_last_answer_is_silent(int type)
    {
        GamePlay play = all.First(p => p.Type == type);
        Child child = Open(play);
        int before = child.Touched;
        play.Play(child);
        // The first run only counts the touches of a whole play. The second relies on the same
        // seed and the same fingertips to reach its last answer at the same count.
        int touches = child.Touched - before, posts = -1;
        StgComm.CSceneManager.BackScene();
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");

        Open(play);
        int last = child.Touched + touches;
        child.Between = () =>
        {
            if (child.Touched < last) return;
            child.Between = null;
            posts = room.Journal.For("play_score").Count();
            CSGames.LittleGameBase.HideAll(false);
            // The exception is the way out of the play, which would otherwise go on touching a
            // game that is no longer there.
            throw new OperationCanceledException();
        };
        Assert.Throws<OperationCanceledException>(() =>
        {
            play.Play(child);
            // If the last touch is also the play's last act, the hook has not seen the full count
            // yet. This wait of no length gives it one more call.
            child.Wait(0);
        });
        // Long enough for sounds, flights or posts begun by the answer to show themselves, as a
        // fault, a new result or a panel.
        child.Wait(12);
        Assert.True(room.Faults.Count == 0, string.Join('\n', room.Faults));
        Assert.Equal(posts, room.Journal.For("play_score").Count());
        Assert.False(child.Sees(Again));
        StgComm.CSceneManager.BackScene();
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Theory, InlineData(75), InlineData(78)]
    public void What_a_window_in_front_takes_out_of_the_child_s_hand_is_no_mistake(int type)
    {
        GamePlay play = all.First(p => p.Type == type);
        Child child = Open(play);
        // Called while the child holds something. All touches are cancelled first, as the system
        // does when another window takes over, and then the window changes.
        child.Carrying = () =>
        {
            Touches.CancelAll();
            room.SwitchWindow();
        };
        play.Play(child);
        // Nothing in this test clears the hook, so null means that the child has used it.
        Assert.Null(child.Carrying);
        child.WaitUntil(() => child.Sees(Again), "result panel");
        ComparePost(child, play);
        // Comparing the fields is not enough, for a play may leave the stars out. Losing the piece
        // must not cost any.
        Assert.DoesNotContain(room.Journal.For("play_score"), post => post["getStar"] is "0" or "1" or "2");
        PlayAgainAndGoBack(child);
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Theory, InlineData(4), InlineData(34), InlineData(103), InlineData(112)]
    public void A_game_that_the_host_begins_anew_after_a_touch_is_played_from_its_start(int type)
    {
        GamePlay play = all.First(p => p.Type == type);
        Child child = Open(play);
        int before = child.Touched;
        child.Between = () =>
        {
            // Waits for the first call after at least one touch, so the round has really begun
            // when it is broken off.
            if (child.Touched == before) return;
            child.Between = null;
            throw new OperationCanceledException();
        };
        Assert.Throws<OperationCanceledException>(() => play.Play(child));
        SceneObject.FindComponent<CSGames.GameHost>().replay();
        // Scales that lean come to rest first.
        child.Wait(3);
        // The whole play runs again from its first step. It fails if the new round keeps an answer
        // or a position from the one broken off.
        play.Play(child);
        child.WaitUntil(() => child.Sees(Again), "result panel");
        ComparePost(child, play);
        PlayAgainAndGoBack(child);
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>
    /// Brings a play to the point where its first touch may come. The optional change edits the
    /// first material of the sample before it is opened.
    /// </summary>
    Child Open(GamePlay play, Action<JsonNode> change = null)
    {
        room.Enter(play.Edition);
        Child child = room.Child;
        // Half of the names, those with an even sum of letters, are played with two fingertips.
        // The choice hangs on the name alone, so every run of a play is alike.
        child.HasTwoFingertips = play.ToString().Sum(letter => letter) % 2 == 0;
        // Plays count on certain questions and orders, so the random source starts from the same
        // seed each time. The journal is emptied too, or results of an earlier play would be
        // compared.
        RandomSource.Seed(1);
        room.Journal.Clear();

        GameEntry entry = GameCatalog.Find(play.Type, play.Name);
        Assert.True(entry != null, $"No sample.json plays type {play.Type}.");
        JsonNode sample = JsonNode.Parse(File.ReadAllText(entry.File));
        change?.Invoke(sample["data"]["materials"][0]);
        GameCatalog.OpenSample(sample.ToJsonString());
        // The mode has to be in place before the game is awaited, as it takes the place of the
        // host's own.
        if (play.Mode is { } mode) room.HostAs(mode, play.Type);
        AwaitGame(play);
        child.Wait(0.5f);
        room.TakePictures(play);
        return child;
    }

    void ComparePost(Child child, GamePlay play)
    {
        // Once the day's coins are won, the panel no longer waits for the service.
        child.Wait(0.1f);
        // The last matching entry is taken, and only one that says no further question follows.
        // Results of single questions carry another value and are passed over.
        JournalEntry post = null;
        // A repeat of an earlier question's result may come late.
        child.WaitUntil(
            () => (post = room.Journal.For("play_score").LastOrDefault(entry => entry["isCanNextQuestion"] == "False")) != null,
            "result at the service");
        // Only the fields named in the expectation are compared, in their order. For "completed=0
        // getStar=3" the same text is built from the post's own completed and getStar; other
        // fields may hold anything.
        Assert.Equal(play.Result,
            string.Join(' ', play.Result.Split(' ').Select(field => field.Split('=')[0]).Select(field => $"{field}={post[field]}")));
    }

    /// <summary>
    /// Taps the panel's button for another round, checks that the panel goes and a game runs, and
    /// leaves by the back button. The caller waits for the menu.
    /// </summary>
    void PlayAgainAndGoBack(Child child)
    {
        child.Wait(1.5f);
        room.TakePicture("result");
        string again = child.Sees(Again) ? Again : ReviewAgain;
        child.Tap(again);
        child.Wait(1);
        Assert.False(child.Sees(again));
        Assert.True(LittleGame.IsRunning);
        child.Tap("Canvas/Back");
    }

    /// <summary>
    /// Entries of type 0 are left out, and a type with several samples counts once.
    /// </summary>
    static IEnumerable<int> GameTypes => GameCatalog.All.Select(game => game.Type).Where(type => type != 0).Distinct();

    static CSGames.LittleGameBase LittleGame => SceneObject.FindComponent<CSGames.LittleGameBase>();

    [Fact]
    public void Every_game_has_at_least_two_plays()
    {
        var missing = GameTypes.Where(type => all.Count(play => play.Type == type) < 2);
        Assert.Empty(missing);
    }

    [Fact]
    public void Opening_and_leaving_a_game_again_and_again_leaves_nothing_behind()
    {
        room.Enter();
        int[] types = [.. GameTypes];
        // The first pass is not measured, because it fills pools and caches. Only the second, over
        // the same types, shows whether something still grows.
        foreach (int type in types) OpenAndLeave(type, 1);
        (long Bytes, int Objects) before = Measure();
        foreach (int type in types) OpenAndLeave(type, 1);
        (long Bytes, int Objects) after = Measure();
        // The number of objects must be equal, while memory has some slack: 20,000 bytes for each
        // opening and 200,000 besides. Usually the test ends here, and the slow search runs only
        // on a suspicion.
        if (after.Objects == before.Objects && after.Bytes - before.Bytes < Slack(types.Length)) return;
        // Something has grown: a pool once, or a leak every time?
        foreach (int type in types) FindLeak(type, 4);
    }

    /// <summary>What may stay in memory for the log, the journal and the like.</summary>
    static int Slack(int openings) => 20_000 * openings + 200_000;

    /// <summary>
    /// Tells growth that settles from a leak. Two openings warm the type up, then rounds are
    /// compared each with the one before. A changed number of objects fails at once. Bytes fail
    /// only if four rounds running exceed the slack, which is 280,000 for four openings; one quiet
    /// round acquits the type.
    /// </summary>
    void FindLeak(int type, int times)
    {
        OpenAndLeave(type, 2);
        (long Bytes, int Objects) before = Measure(), after;
        for (int round = 1; ; round++, before = after)
        {
            OpenAndLeave(type, times);
            after = Measure();
            Assert.True(after.Objects == before.Objects,
                $"Type {type} leaves {after.Objects - before.Objects} objects after {times} openings.");
            if (after.Bytes - before.Bytes < Slack(times)) return;
            Assert.True(round < 4, $"Type {type} leaves {after.Bytes - before.Bytes:N0} bytes after {times} openings, again and again.");
        }
    }

    void OpenAndLeave(int type, int times)
    {
        for (; times > 0; times--)
        {
            GameCatalog.Open(type);
            room.Child.WaitUntil(() => LittleGame != null && LittleGame.IsRunning, $"game of type {type}");
            room.Child.Wait(0.5f);
            room.Child.Tap("Canvas/Back");
            room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        }
    }

    (long, int) Measure()
    {
        // The wait lets objects marked for destruction go, and the journal is emptied so that its
        // entries are not counted as memory of the game.
        room.Child.Wait(1);
        room.Journal.Clear();
        int objects = 0;
        for (int i = 0; i < Scenes.Count; i++) objects += Scenes.At(i).Roots.Sum(root => root.GetAllInChildren<Transform>(true).Count);
        // With true a full collection comes first, so that what is counted is still referenced and
        // not merely uncollected.
        return (GC.GetTotalMemory(true), objects);
    }
}
