/*
 * Checks the guide of a song in two ways. Some tests hand JSON to ScorePracticeData or chords to
 * SimulateFingerboardData and look at the values that come back. The others open the screens
 * through the shared Classroom, tap as a child would, and compare the words shown with the calls
 * kept in room.Journal. Refusals, lost answers and held answers are armed in room.Service.Faults,
 * and this has to happen before the step that sends the request. Room and singletons such as
 * ApplicationData.Instance outlive a test, so tests set the instrument they need, clear the
 * journal before counting, and sign in again after logging out.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSNotation;
using Games;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;
using static CSNotation.ScorePracticeData.ChordGameType;

namespace Tests.Chords;

/// <summary>A song's guide with its levels, its ranking, and the chords chosen for the fingerboard.</summary>
[Collection("stage")]
public sealed class GuideTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// An answer that arrives whole but carries error 1. Its msg is the text that tests later look
    /// for on the screen, so the two must stay the same.
    /// </summary>
    static readonly Fault busy = Fault.Body("""{"error":1,"msg":"服务器忙"}""");

    Child Child => room.Child;

    /// <summary>
    /// Compares the whole value of a Text, so a label that merely contains the words does not
    /// count.
    /// </summary>
    static bool Says(string words) => SceneObject.FindComponents<Text>().Exists(text => text.Value == words);

    void WaitForWords(string words) => Child.WaitUntil(() => Says(words), words);

    /// <summary>
    /// Reads and parses the file on each call, so a test may change the nodes it gets without
    /// touching those of another test.
    /// </summary>
    static JsonNode Guide() =>
        JsonNode.Parse(File.ReadAllText(Path.Combine(PackagedContent.Root,
            "src/SampleService/service/answers/score/guides/ukulele.json")))["data"];

    [Fact]
    public void The_flags_of_a_level_choose_its_game_and_its_chords()
    {
        JsonNode document = Guide();
        // The change is made in the JSON, before parsing: the second chord keeps its place but has
        // -1 for every finger. The names gathered below are then C, F and G7.
        document["chords"][1]["fingerArr"] = new JsonArray(-1, -1, -1, -1);
        var data = new ScorePracticeData { practiceData = ScorePracticeData.parseGuideData(document) };
        data.simplebeatRhythmDic = data.InitSimPleRhythmArr(data.practiceData, 1);
        Assert.Equal("C F G7", string.Join(' ', data.simplebeatRhythmDic.Values));
        Assert.Equal(new PassRule(0, 8, 0, 60, 0), data.practiceData.games[1].how_pass[0]);

        // Walks the levels from the start and notes each one. Keys.Max() throws on an empty
        // dictionary, so a level without beats fails here too.
        List<(ScorePracticeData.ChordGameType, int Chords, int Tempo, int Moves)> levels = [];
        while (data.HasNext())
        {
            data.GotoNextLevel(-1);
            levels.Add((data.currentGameType, data.currentBeatDic.Keys.Max(), data.tapo, data.isAutoMove));
        }
        Assert.Equal(
            [(SimpleTests, 3, 80, 0), (TimeTrial, 120, 80, 0), (PrecisionRate, 18, 60, 1),
                (AccordingToTheNameGuessChordsPrecisionRate, 18, 80, 1)],
            levels);
        // One right C and one wrong F. Only the right one counts in totalRealChord, which becomes
        // 1. The 6 under C in chordResultList is no count of these two calls.
        data.AddToResultChord("C", true);
        data.AddToResultChord("F", false);
        Assert.Equal((6, 1, 1), (data.chordResultList["C"], data.chordTrueResultList["C"], data.totalRealChord));
        // With 0 in place of -1 the step ends in no game at all: the type is NULL, the count of
        // right chords is back at 0 and dragging is on.
        data.GotoNextLevel(0);
        Assert.Equal((NULL, 0, 1), (data.currentGameType, data.totalRealChord, data.isCanDrag));
        Assert.Empty(data.InitSimPleRhythmArr2([], 20));
    }

    /// <summary>
    /// Three ways to be wrong: chords is a number and no list, a pass rule has four numbers where
    /// PassRule is built from five, and a numerator is the string "4". Parsing must answer null to
    /// each and not throw.
    /// </summary>
    [Theory]
    [InlineData("""{ "chords": 1 }""")]
    [InlineData("""{ "chords": [], "games": [{ "pass_condition": [[1, 2, 3, 4]] }] }""")]
    [InlineData("""{ "chords": [], "games": [{ "rhythm": { "measureRhythmArr": [{ "numerator": "4", "denominator": 4, "beatLength": 0 }] } }] }""")]
    public void A_malformed_guide_is_refused(string text) => Assert.Null(ScorePracticeData.parseGuideData(JsonNode.Parse(text)));

    [Fact]
    public void Strums_get_their_chords_and_rests_leave_room()
    {
        // Builds one eighth note as JSON. The raw string has two dollar signs, so single braces
        // are plain text and double braces take the values.
        static string Beat(int isEmpty, int chord) => $$"""
            { "duration": 1, "numerator": 1, "denominator": 8, "isDotted": 0, "isDoubleDotted": 0, "nTuplet": 0, "isEmpty": {{isEmpty}},
              "isDead": 0, "isTied": 0, "direction": 0, "type": 0, "beatIndex": {{chord}} }
            """;
        var data = new ScorePracticeData();
        PracticeData guide = ScorePracticeData.parseGuideData(Guide());
        StrumRhythm rhythm = data.ParseRhythm($$"""
            { "measureLength": 1, "beatIndexLength": 3, "measureRhythmArr": [
              { "numerator": 3, "denominator": 8, "beatLength": 3, "beatRhythmArr": [{{Beat(0, 0)}}, {{Beat(1, 0)}}, {{Beat(0, 6)}}] }] }
            """);
        // The measure has three eighths: a strum with index 0, a rest, and a strum with index 6.
        // It comes out twice, so C and F stand at 1 and 3, then at 1 + 3 = 4 and 3 + 3 = 6. The
        // rests use up places 2 and 5 without an entry.
        List<BeatRhythm> beats = data.InitRhythmList(rhythm, guide, 2);
        // The smallest denominator is taken from the finished beats and stored on data before
        // InitRhythmArr is called on the same object.
        data.minDenominator = data.InitMinDenominator(beats);
        Assert.Equal("[1, C][3, F][4, C][6, F]", string.Concat(data.InitRhythmArr(beats, guide)));
    }

    [Fact]
    public void The_fingerboard_takes_chords_without_a_barre()
    {
        room.Enter();
        ApplicationData.Instance.instrumentType = InstrumentType.guitar;
        SimulateFingerboardData choice = SimulateFingerboardData.Instance;
        List<string> told = [];
        // Writes down each report in order, so the list also shows which calls reported nothing.
        SimulateFingerboardData.onChordNodeChange = (chord, isAdded) => told.Add($"{chord.name} {chord.baseFret} {isAdded}");
        bool Add(string name, int[] frets, int[] fingers) =>
            choice.AddChordNodeInfor(new() { baseFret = 1, fretArr = frets, fingerArr = fingers }, name);
        Assert.True(Add("D", [2, 3, 2, 0, -1, -1], [2, 3, 1, 0, -1, -1]));
        // Finger 1 lies on three strings, which is a barre. The chord is turned down and no report
        // follows.
        Assert.False(Add("F", [1, 1, 2, 3, 3, 1], [1, 1, 2, 4, 3, 1]));
        // Given with base fret 1 but reported with 8, the lowest fret pressed; the open string's 0
        // does not count. D above, with frets 2 and 3, stays at 1.
        Assert.True(Add("C", [8, 0, 9, 10, -1, -1], [1, 0, 2, 3, -1, -1]));
        // After the switch C is first in the list, so the removal of entry 0 reports C and not D.
        choice.SwitchChordNode(0, 1);
        choice.RemoveChordNodeInfor(choice.GetChordNodeList()[0]);
        // A new object with the name of a listed chord is not enough to remove it: no report for D
        // follows.
        choice.RemoveChordNodeInfor(new ChordNodeInfor { name = "D" });
        Assert.Equal(["D 1 True", "C 8 True", "C 8 False"], told);
        choice.Release();
    }

    [Fact]
    public void A_guest_sees_the_ranking_and_signs_in_for_a_favourite()
    {
        room.Enter();
        UserHelper.Instance.LogOut();
        // The ranking request stays without an answer until Faults.Clear() below, which leaves
        // time to put another screen on top.
        room.Service.Faults.Next("get_rank", Fault.Hold);
        CSceneManager.Open("SongStartScene");
        Child.WaitUntil(() => Says("正在找排行榜"), "question");
        // The answer comes while another screen lies over this one.
        CSceneManager.Open("KalimbaTunerScene");
        Child.Wait(1);
        room.Service.Faults.Clear();
        Child.Wait(1);
        CSceneManager.BackScene();
        Child.Find("UserName");
        // The ranking itself is open to a guest, but the line for the own score asks for a
        // sign-in, and so does the favourite button.
        Assert.Equal("登陆后查看自己的排名", Child.Read("ScoreText"));
        Child.Tap("CollectBtn");
        Child.Find("LoginPanel");
        PanelManager.PopPanel("LoginPanel");
        CSceneManager.BackScene();
        // The other tests of this class use the same room and count on a signed-in child.
        room.SignIn();
    }

    [Theory]
    [InlineData("弹唱排行", "score/guide")]
    [InlineData("曲谱练习", "score/piano", "loadScoreResourse请求报错 error=1,message=服务器忙")]
    [InlineData("曲谱练习", "score/piano", "请求报错 ")]
    public void A_song_that_does_not_come_is_left_with_words_that_are_said_once(string tool, string call, string words = "服务器忙")
    {
        room.Enter();
        room.Journal.Clear();
        bool isAway = words == "请求报错 ";
        // The refusal with a body is given once. The 500 is armed six times, so that a repeated
        // request meets it again. In the second case the expected words are put together from the
        // error and msg of busy.
        room.Service.Faults.Next(call, isAway ? Fault.Status(500) : busy, isAway ? 6 : 1);
        room.TapTool(tool);
        WaitForWords(words);
        Assert.Single(SceneObject.FindComponents<Text>(), text => text.Value == words);
        // Not each tool leads to a screen with these buttons. Where they exist, tapping them
        // without a song must neither claim that it has no chords nor send a favourite.
        if (Child.Sees("PreviewBtn"))
        {
            Child.Tap("PreviewBtn");
            Child.Tap("CollectBtn");
        }
        Assert.False(Says("这首歌没有和弦") || room.Journal.For("favor/click").Any(), "Nothing is known of the song.");
        // Nothing is tapped to get here: the screen has to close by itself, and its words have to
        // go afterwards.
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Child.WaitUntil(() => !Says(words), "end of the words");
    }

    [Fact]
    public void The_ranking_loads_more_at_its_end_and_the_song_becomes_a_favourite()
    {
        room.Enter();
        room.Journal.Clear();
        ApplicationData.Instance.instrumentType = InstrumentType.guitar;
        room.Service.Faults.Next("get_rank", busy);
        room.TapTool("弹唱排行");
        Child.WaitUntil(() => Says("服务器忙"), "refusal");
        room.TakePicture("ranking refused");
        // Armed before the round trip, because coming back asks for the ranking again. With the
        // first refusal that makes the two calls counted below.
        room.Service.Faults.Next("get_rank", busy);
        void PlayAndComeBack(string button, string screen)
        {
            Child.Tap(button);
            Child.Find(screen);
            Child.Wait(0.5f);
            CSceneManager.BackScene();
            Child.Wait(0.5f);
        }
        PlayAndComeBack("GameModelBtn", "PracticeProgressPanel");
        int asked = room.Journal.For("get_rank").Length;
        Assert.Equal(2, asked);
        Child.Tap("PreviewBtn");
        Child.Tap("RankingBtn");
        Child.Find("UserName");
        Child.Wait(0.5f);
        room.TakePicture("ranking");
        Assert.Equal(("我的得分:0 当前无排名", 20), (Child.Read("ScoreText"), ScorePracticeData.Instance.rankingList.Count));
        var list = Child.Find("RankingScorll").Get<ScrollView>();
        // Pulls the list from just short of its end to just past it, twice. The first pull brings
        // 6 more to the 20. The second must bring nothing, as the journal shows: one call for 20,
        // one for 6 after id 20, and no third.
        for (int i = 0; i < 2; i++)
        {
            list.NormalizedPosition = new Vector2(0, 0.01f);
            Child.Wait(0.1f);
            list.NormalizedPosition = new Vector2(0, -0.01f);
            Child.Wait(0.5f);
            Child.WaitUntil(() => ScorePracticeData.Instance.rankingList.Count == 26, "second page");
        }
        room.TakePicture("ranking end");
        Assert.Equal(["20 ", "6 20"], room.Journal.For("get_rank").Skip(asked).Select(call => $"{call["count"]} {call["last_id"]}"));
        Assert.Contains(list.Object.GetAllInChildren<Text>(), text => text.Value == "26");

        room.Service.Faults.Next("favor/click", busy);
        Child.Tap("CollectBtn");
        WaitForWords("服务器忙");
        room.Journal.Clear();
        // Switches the favourite on and then off. In each round two taps and one lost answer make
        // two requests with the same key, so the second tap starts no click of its own.
        foreach (int collected in new[] { 1, 0 })
        {
            room.Service.Faults.Next("favor/click", Fault.Drop);
            // Again before there is an answer.
            for (int i = 0; i < 2; i++) SceneObject.FindComponent<RankingScript>().CollectAction();
            Child.WaitUntil(() => ScorePracticeData.Instance.practiceData.collection == collected, "answer");
        }
        // The first answer to each is lost.
        Assert.Equal([2, 2], room.Journal.For("favor/click").GroupBy(call => call.Headers["Idempotency-Key"]).Select(calls => calls.Count()));
        Child.Wait(3);
        Child.Tap("PreviewBtn");
        var pages = Child.Find("ScrollPanel").Get<PageView>();
        // A drag of 160 to the left from the middle turns one page; LastBtn then goes back to page
        // 0.
        Child.Drag(pages.Object, Child.PlaceOf(pages.Object) - new Vector2(160, 0));
        Child.Wait(0.5f);
        room.TakePicture("preview");
        Assert.Equal((1, -574), (pages.currentPageIndex, (int)MathF.Round(Child.Find("PreviewContent").getPosition().x)));
        Child.Tap("LastBtn");
        Assert.Equal(0, pages.currentPageIndex);

        // The journal was last emptied before the favourites, so the one ranking call found below
        // belongs to this return.
        PlayAndComeBack("MupaModelBtn", "playButton");
        // The child may have another place now.
        Assert.Single(room.Journal.For("get_rank"));

        // What became of a tap without any answer is read with the song; the next tap is a new one.
        room.Journal.Clear();
        // Here the repeats get no answer either, until the screen gives up and says to try later.
        room.Service.Faults.Next("favor/click", Fault.Drop, 6);
        Child.Tap("CollectBtn");
        WaitForWords(APIRequest.TryLater);
        Child.Tap("returnBtn");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        CSceneManager.Open("SongStartScene");
        WaitForWords("正在找这首歌");
        // At once: the song comes with the next frame.
        SceneObject.FindComponent<RankingScript>().CollectAction();
        WaitForWords("收藏成功");
        Child.Wait(0.5f);
        // Repeats share a key, so two keys mean two clicks: the one that was never answered and
        // the one made on the reopened screen.
        Assert.Equal(2, room.Journal.For("favor/click").DistinctBy(call => call.Headers["Idempotency-Key"]).Count());
        Child.Tap("returnBtn");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        CSceneManager.Open("SongStartScene");
        Child.Find("UserName");
        Child.Wait(0.5f);
        Assert.Equal(1, ScorePracticeData.Instance.practiceData.collection);
        Child.Tap("returnBtn");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        // room.Faults is not the room.Service.Faults in which the refusals were armed, and it has
        // to stay empty in spite of them.
        Assert.Empty(room.Faults);
    }
}
