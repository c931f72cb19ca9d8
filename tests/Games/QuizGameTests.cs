/*
 * Tests the quiz games at two depths. QuizGameTests calls the rules and readers for clocks, media
 * addresses, random numbers, broken material and picture sequences directly, with a bare
 * StageFixture where objects are needed. QuizPlayTests opens whole games in a shared Classroom,
 * answers them through Child and checks the screen, the game's state or what reached the service's
 * journal. Its tests go back to the menu at the end, so that the next one starts from there.
 */
using CSAppScripts;
using CSGames;
using CSUtils;
using SampleService;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class QuizGameTests
{
    /// <summary>
    /// Up to 60 the bare seconds are shown, so a full minute still reads "60". From 61 on they are
    /// split: 754 = 12 * 60 + 34.
    /// </summary>
    [Theory]
    [InlineData(5, "05")]
    [InlineData(60, "60")]
    [InlineData(61, "01 : 01")]
    [InlineData(754, "12 : 34")]
    public void The_card_clock_counts_minutes_from_the_second_one(int seconds, string shown) =>
        Assert.Equal(shown, CardGameController.TimeFormat(seconds));

    [Theory]
    [InlineData("https://a/IMG_0012.JPG", MediaKind.Picture)]
    [InlineData("https://a/ZOOM0001.MP3", MediaKind.Sound)]
    [InlineData("https://www.aachen.de/REC 12.M4A", MediaKind.Sound)]
    [InlineData("https://www.aachen.de/IMG_0012.WEBP?v=1", MediaKind.Picture)]
    [InlineData("JPG", MediaKind.Words)]
    public void Files_of_cameras_and_recorders_end_in_capitals(string text, MediaKind kind) => Assert.Equal(kind, MediaText.KindOf(text));

    /// <summary>
    /// The flags say whether a bound itself may be drawn. From 0 to 3 with both bounds, four
    /// different numbers must be all of 0, 1, 2 and 3; without them only 1 and 2 remain. With
    /// isSame numbers may repeat, so fifty can come from two.
    /// </summary>
    [Theory]
    [InlineData(0, true, 3, true, 4, false, 0, 3)]
    [InlineData(0, false, 3, false, 2, false, 1, 2)]
    [InlineData(1, true, 2, true, 50, true, 1, 2)]
    public void Numbers_are_drawn_between_their_bounds(int min, bool withMin, int max,
        bool withMax, int count, bool isSame, int lowest, int highest)
    {
        // The fixed seed makes the fifty repeated draws come out the same on every run, so their
        // lowest and highest cannot change by chance.
        List<int> drawn = LittleGameBase.GetRandom(min, withMin, max, withMax, count, new Random(7), isSame);
        Assert.Equal((count, lowest, highest), (drawn.Count, drawn.Min(), drawn.Max()));
        if (!isSame) Assert.Distinct(drawn);
    }

    [Fact]
    public void Quiz_material_may_give_its_ids_as_numbers_and_may_be_broken()
    {
        static ZAZEGoHomeJson Read(string list) =>
            ZAZEGoHomeJson.GetCreationCard(JsonReading.Parse($$"""{"game_data":[{"material_data":[{"selectList":{{list}}}]}]}"""));

        // The id is beyond the range of an int and has to arrive as text. A question without a
        // title is kept, with null in its place.
        ListSelect question = Assert.Single(Read("""[{"id":12345678901,"answer":1,"options":[{"id":1,"type":-1,"option":"快"}]}]""").selectList);
        Assert.Equal(("12345678901", 1, "快", null), (question.id, question.answer, question.options[0].option, question.question));
        // A selectList that is no list makes the whole card null instead of throwing.
        Assert.Null(Read("\"none\""));
    }

    /// <summary>
    /// A title can be shown, heard or both, and either field may hold either kind. The rows add
    /// blanks around the address, capitals, a query and a host with ".mp3" in its name, none of
    /// which may change the verdict.
    /// </summary>
    [Theory]
    [InlineData("https://a/x.png", "", true, false)]
    [InlineData("https://a/x.png", "https://a/y.mp3 ", true, true)]
    [InlineData(" https://a/x.wav", "https://a/y.png", false, true)]
    [InlineData("https://a/x.MP3?v=1", "", false, true)]
    [InlineData("https://www.mp3.de/x.jpg", "https://a/x.m4a", true, true)]
    public void A_question_knows_what_its_title_shows_and_says(string main, string voice, bool isShown, bool isHeard)
    {
        using StageFixture stage = new();
        Platform.DataFolder = "/data";
        var question = new ChoiceGameMain.ChoiceQuestion(
            3,
            JsonReading.Parse(
                $$"""
                {"material_data":[{"answer":"1","topic_main":"{{main}}","topic_main_voice":"{{voice}}",
                  "options":["do"," https://a/re.mp3","https://a/mi"]}]}
                """));
        Assert.Equal((isShown, isHeard), (question.hasTitleImage, question.hasTitleAudio));
        // Options are sorted the same way: plain words become text, an address with a leading
        // blank is still a sound, and an address without a known ending is kept as a url.
        Assert.Equal(("do", true, true),
            (question.choiceItems[0].innderText, question.choiceItems[1].audioUrl != "", question.choiceItems[2].url != ""));
    }

    [Fact]
    public void Pictures_follow_each_other_and_rest_on_the_last()
    {
        using StageFixture stage = new();
        List<Sprite> pictures = [.. Enumerable.Range(0, 3).Select(_ => new Sprite(Texture.White))];
        SceneObject dancer = new("Dancer", typeof(UiRect), typeof(Image), typeof(SpriteAnimation));
        SpriteAnimation dance = dancer.Get<SpriteAnimation>();
        int Shown() => pictures.IndexOf(dancer.Get<Image>().Sprite);
        // At ten pictures a second, one picture lasts 0.1 seconds.
        dance.frameRate = 10;

        // Without pictures Play does nothing, so isPlaying stays false until Init has supplied
        // them.
        dance.Play();
        Assert.False(dance.isPlaying);
        dance.Init(pictures);
        dance.Play();
        // What is left over of a long frame is dropped.
        stage.Step(0.25f);
        Assert.Equal(1, Shown());
        // The time counts from zero again: 0.09 is too short, 0.18 leads to picture 2, and a
        // further 0.11 ends the run. The last picture then stays visible although m_curIndex is
        // already back at 0.
        stage.Step(0.09f);
        Assert.Equal(1, Shown());
        stage.Step(0.09f);
        stage.Step(0.11f);
        Assert.Equal((2, 0, false), (Shown(), dance.m_curIndex, dance.isPlaying));
        // With the index at 0, a step backwards in a loop has to come out at the last picture, not
        // below zero. Stop then returns to the first.
        dance.isLoop = true;
        dance.PlayReverse();
        stage.Step(0.11f);
        Assert.Equal(2, Shown());
        dance.Stop();
        Assert.Equal(0, Shown());
    }
}

/// <summary>
/// The room and its journal serve all tests of this class, which is why those that read the journal
/// clear it first.
/// </summary>
[Collection("stage")]
public sealed class QuizPlayTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// Each entry fails in another way: an empty list, one pair where four are asked for, and a
    /// group that has an answer but nothing to choose from.
    /// </summary>
    [Theory]
    [InlineData(3, """{"count":2,"material_data":[]}""")]
    [InlineData(7, """{"count":4,"material_data":[{"left":"do","right":"re"}]}""")]
    [InlineData(25, """{"material_data":[{"groupArr":[{"answer":2}]}]}""")]
    public void A_quiz_without_a_usable_question_says_so_and_posts_nothing(int type, string entry)
    {
        room.Enter();
        room.Journal.Clear();
        Child child = room.Child;
        GameCatalog.Open(type);
        // The new material replaces that of a game already under way, so the game must be running
        // before InitData, and BranchPlay then starts it on the broken entry.
        child.WaitUntil(() => SceneObject.FindComponent<LittleGameBase>() is { IsRunning: true }, "game");
        child.Wait(0.5f);
        LittleGameBase game = SceneObject.FindComponent<LittleGameBase>();

        game.InitData(JsonReading.Parse($$"""{"game_data":[{{entry}}]}"""));
        game.BranchPlay();
        child.Wait(0.5f);
        Assert.Contains(SceneObject.FindComponents<Text>(), text => text.Value == "还没有题目哦");
        // A result might be posted late; three seconds are allowed for it before the journal is
        // checked.
        child.Wait(3);
        Assert.Empty(room.Journal.For("play_score"));
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_finger_that_is_named_twice_or_does_not_exist_is_asked_for_once_or_never()
    {
        room.Enter();
        room.Journal.Clear();
        Child child = room.Child;
        GameCatalog.Open(78);
        child.WaitUntil(() => SceneObject.FindComponent<LittleGameBase>() is { IsRunning: true }, "game");
        child.Wait(0.5f);
        LittleGameBase game = SceneObject.FindComponent<LittleGameBase>();
        // Finger 2 is named twice and 7 does not exist. One question is left, so a single drag for
        // each hand must finish the game with three stars.
        game.InitData(JsonReading.Parse("""{"game_data":[{"material_data":[[{"options":[2,2,7]}]]}]}"""));
        game.BranchPlay();
        child.Wait(0.5f);
        child.Drag("Hats/2/left", "LeftHand/2/Target");
        child.Drag("Hats/2/right", "RightHand/2/Target");
        child.AwaitPost("getStar=3");
        child.AwaitPanel();
        child.Wait(1);
        child.Tap("LessonCompleteNewPanel2/View/Continue");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_quiz_that_goes_on_from_the_middle_has_a_mark_for_every_entry()
    {
        room.Enter();
        GameCatalog.Open(8);
        room.Child.WaitUntil(() => ChoiceGameCtrl.instance != null, "game");
        // The index is static and has to be set before setData reads it. It goes back to -1 right
        // afterwards, or the next quiz would start in the middle as well.
        LittleGameBase.choiceGameGoOnIndex = 2;
        static string Entry(string answer) => $$"""{"material_data":[{"answer":"{{answer}}","options":["do","re"]}]}""";
        ChoiceGameCtrl.instance.setData(JsonReading.Parse($$"""{"game_data":[{{Entry("0")}},{{Entry("0")}},{{Entry("7")}},{{Entry("0")}},{{Entry("1")}}]}"""));
        LittleGameBase.choiceGameGoOnIndex = -1;

        // Entry 2 names answer 7 but has two options, so only entries 3 and 4 get a state. The
        // result still has five marks: 1 for both entries skipped at the start, 0 for the unusable
        // one, 0 for entry 3, and 1 for entry 4, whose state is set here.
        Assert.Equal(2, ChoiceGameCtrl.instance.Choice.Count);
        ChoiceGameCtrl.instance.Choice[1].Get<ChoiceGameState>().state = 1;
        Assert.Contains("\"resultArr\":[1,1,0,0,1]", ChoiceGameCtrl.instance.ResultData());
        room.Child.Wait(1);
        room.Child.Tap("Canvas/Back");
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void A_question_that_a_pause_has_cut_off_is_read_again()
    {
        room.Enter();
        Child child = room.Child;
        GameCatalog.Open(8);
        child.WaitUntil(() => StgComm.AudioManager.Instance.isPlaying, "question");
        // The check runs during the pause and requires silence; the sound must then start again
        // without any action of the child.
        child.Pause(ChoiceGameCtrl.instance, look: () => Assert.False(StgComm.AudioManager.Instance.isPlaying));
        child.WaitUntil(() => StgComm.AudioManager.Instance.isPlaying, "question once more");
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void An_option_let_go_in_a_pause_waits_there_to_be_carried_on()
    {
        room.Enter();
        Child child = room.Child;
        GameCatalog.Open(8);
        SceneObject option = child.Find("Answer/Answer");
        child.Wait(1);
        ChoiceGameCtrl game = ChoiceGameCtrl.instance;

        // The pause is scheduled before the drag and falls due 0.15 seconds later, in the middle
        // of it. The option must then hang under BGImg, neither counted nor sent home.
        Tween.Delay(0.15f, () => game.SetIsPause(true), option);
        child.Drag(option, Child.PlaceOf(child.Find("Response")));
        child.Wait(1);
        Assert.Equal((game.BGImg.Object, 0), (option.getParent(), game.RightCount));

        game.SetIsPause(false);
        child.Drag(option, Child.PlaceOf(child.Find("Response")));
        Assert.Equal(1, game.RightCount);
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void A_card_is_judged_by_a_long_swipe_only()
    {
        room.Enter();
        Child child = room.Child;
        GameCatalog.Open(3);
        SceneObject card = child.Find("card(Clone)/Front");
        child.Wait(1);
        Vector2 from = Child.PlaceOf(card);

        // The limit is exclusive: a swipe of 300 leaves the first card in play and upright again,
        // while 301 moves on to the second.
        child.Drag(card, from - new Vector2(300, 0));
        child.Wait(2);
        Assert.Equal("1/5", child.Read("CustomImg"));
        Assert.True(card.ActiveInScene && card.Transform.Parent.LocalEulerAngles.z == 0);

        child.Drag(card, from - new Vector2(301, 0));
        child.Wait(2);
        Assert.Equal("2/5", child.Read("CustomImg"));
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>It lasts four seconds.</summary>
    Child OpenWithGuide(int type)
    {
        room.Enter();
        // The address is inserted right after the opening quote of the value. The sample must
        // therefore write the key with this exact spacing and leave the value empty, or the text
        // would not match or the address would be spoilt.
        const string guide = "\"guide_audio\": \"";
        GameCatalog.OpenSample(
            File.ReadAllText(GameCatalog.Find(type).File).Replace(guide, guide + "${base}/samples/GAnswer_ZAZEGoHome/violin.mp3"));
        return room.Child;
    }

    [Fact]
    public void The_train_asks_its_first_question_after_the_guide()
    {
        Child child = OpenWithGuide(20);
        child.Find("Instrument0");
        child.Wait(1);
        // The game counts as paused while the guide speaks. The sound heard half a second after
        // that is the question and not the guide.
        child.WaitUntil(() => !LittleGameBase.GetCurrGame(20).IsPaused, "end of the guide");
        child.Wait(0.5f);
        Assert.True(StgComm.AudioManager.Instance.isPlaying);
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void The_cards_wait_until_the_guide_has_spoken()
    {
        Child child = OpenWithGuide(3);
        child.Find("card(Clone)/Front");
        child.Wait(1);
        // This swipe comes while the guide is still speaking and must be ignored, not saved up:
        // four seconds later the first card is still there. The same swipe then counts.
        CardGame.Swipe(child, true);
        child.Wait(4);
        Assert.Equal("1/5", child.Read("CustomImg"));
        CardGame.Swipe(child, true);
        child.Wait(2);
        Assert.Equal("2/5", child.Read("CustomImg"));
        child.Tap("Canvas/Back");
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>
    /// Opens a game, lets the given action play it and returns the last journal entry for the named
    /// call. The entry is taken before the result panel is closed, and the way back to the menu is
    /// part of the check.
    /// </summary>
    JournalEntry Play(int type, Action<Child> play, string call, string name = null)
    {
        room.Enter();
        room.Journal.Clear();
        GameCatalog.Open(type, name);
        room.Child.Wait(1);
        play(room.Child);
        room.Child.WaitUntil(() => room.Journal.For(call).Length > 0, call);
        JournalEntry entry = room.Journal.For(call)[^1];
        room.Child.Find("LessonCompleteNewPanel2/View/Continue");
        room.Child.Wait(1);
        room.Child.Tap("LessonCompleteNewPanel2/View/Continue");
        room.Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        return entry;
    }

    [Fact]
    public void One_wrong_answer_in_five_is_not_asked_again_but_told()
    {
        // Four of five answers are right, which gives 80 percent; the 0 stands at the fourth
        // place, where the wrong answer was given.
        string result = Play(63, child => ChoiceGame.Answer(child, [1, 0, 1, 1, 2]), "play_score")["result_data"];
        Assert.Contains("\"resultArr\":[1,1,1,0,1],\"percentage\":80", result);
    }

    [Fact]
    public void The_order_on_the_train_reaches_the_service()
    {
        JournalEntry order = Play(26, child => LiteracySort.Fill(child, [2, 1, 3, 5, 4]), "basic_literacy");
        // The posted list holds the child's order between a 0 in front and, at the end, one more
        // than the number of pictures: 6 for five, and 7 for the train of six in the next test.
        Assert.Equal(("0,2,1,3,5,4,6", "2601"), (order["choose_list"], order["material_id"]));
    }

    [Fact]
    public void A_train_has_a_wagon_for_every_picture()
    {
        JournalEntry order = Play(26, child => LiteracySort.Fill(child, [6, 1, 5, 2, 4, 3]), "basic_literacy", "长长的小火车");
        Assert.Equal("0,6,1,5,2,4,3,7", order["choose_list"]);
    }
}
