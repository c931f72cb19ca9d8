/*
 * Checks that games, the quiz of a lesson and the question bank accept either of two things that
 * look or sound the same. The constructor draws the pictures into a temporary folder, and Enter
 * adds the sounds and serves the folder under "alike". For the games, the theory takes a Case by
 * its name, opens its material as a sample, lets the child play it and waits for a post with the
 * expected fields. The quiz and the bank have tests of their own, and a random test asks
 * PiecePlaces whether a careful player can get stuck.
 */
using System.Text.Json;
using CSAppScripts;
using CSGames;
using StageEngine;
using StgUtils;
using Xunit;

namespace Games;

/// <summary>Two things of a material look or sound the same, and the child takes the second for the first.</summary>
[Collection("stage")]
public sealed class LookAlikeTests : IClassFixture<Classroom>, IDisposable
{
    /// <summary>
    /// The string is not interpolated, so ${base} stays in it as a placeholder. The tests of the
    /// quiz and the bank replace it with the service's address themselves. "alike" must be the name
    /// that Enter gives to AddFolder.
    /// </summary>
    const string Files = "${base}/alike/";
    /// <summary>The first and the last are a quarter note; a dot makes the one between them longer.</summary>
    static readonly string[] notes = [Files + "quarter.png", Files + "dotted.png", Files + "quarter-again.png"];
    /// <summary>
    /// Static fields get their values in the order of the text: this one needs notes above it, and
    /// Cases below needs both, because Question and Road are called while the dictionary is being
    /// filled.
    /// </summary>
    static readonly string options = JsonSerializer.Serialize(notes);

    readonly Classroom room;
    /// <summary>
    /// xUnit makes a new instance for each test, so every test has its own folder, filled by the
    /// constructor and deleted by Dispose.
    /// </summary>
    readonly string folder = Directory.CreateTempSubdirectory("alike").FullName;

    Child Child => room.Child;

    public LookAlikeTests(Classroom room)
    {
        this.room = room;
        Draw("quarter", 0, 0, 600, 200);
        // One pixel wider and one lower than the first, so the two files differ although a child
        // sees the same note.
        Draw("quarter-again", 0, 0, 601, 199);
        Draw("dotted", 0, 0, 600, 200, hasDot: true);
        // Cuts a page of 400 by 400 into three by three pieces, counted row by row. The note's
        // stem lies on piece 1 and its head on piece 4; the other seven are white. As 400 does not
        // divide by three, the middle column and row have 134 pixels and the outer ones 133, so
        // only some of the white pieces are equal in size too.
        int[] cuts = [0, 133, 267, 400];
        for (int i = 0; i < 9; i++)
            Draw($"piece-{i}", cuts[i % 3], cuts[i / 3], cuts[i % 3 + 1] - cuts[i % 3], cuts[i / 3 + 1] - cuts[i / 3]);
    }

    public void Dispose() => Directory.Delete(folder, true);

    /// <summary>A part of a white page with a quarter note on it.</summary>
    void Draw(string name, int left, int top, int width, int height, bool hasDot = false)
    {
        // Compares squares, which spares the root; a point exactly on the radius is outside.
        static bool IsIn(int x, int y, int middleX, int middleY, int radius) =>
            (x - middleX) * (x - middleX) + (y - middleY) * (y - middleY) < radius * radius;

        // && binds more tightly than ||, so hasDot decides only about the dot. Its centre is 30
        // pixels to the right of the head's, clear of head and stem.
        bool IsInk(int x, int y) =>
            IsIn(x, y, 190, 160, 15) || x is > 200 and < 206 && y is > 60 and < 160 || hasDot && IsIn(x, y, 220, 160, 4);

        var pixels = new Color32[width * height];
        // The pixels of a texture run from the bottom row upwards, while the page is measured from
        // its top. For 600 by 200, i = 0 is x 0, y 199 and the last one is x 599, y 0. Without the
        // turn the note would stand on its head.
        for (int i = 0; i < pixels.Length; i++)
            pixels[i] = IsInk(left + i % width, top + height - 1 - i / width) ? new(0, 0, 0) : new(255, 255, 255);
        Texture picture = new(width, height);
        picture.SetPixels(pixels);
        File.WriteAllBytes($"{folder}/{name}.png", picture.ToPng());
    }

    /// <param name="Games">The material's "game_data".</param>
    sealed record Case(int Type, string Games, Action<Child> Play, string Result);

    /// <summary>
    /// Question, Road, Singers and Puzzle run once, when the class is first used, while the plays
    /// run only in the theory. They take the child as a parameter because a static field cannot
    /// reach the room of an instance.
    /// </summary>
    static readonly Dictionary<string, Case> Cases = new()
    {
        ["carries an option"] = new(8, Question("options"), child =>
        {
            // Two steps up from one answer lead to what holds all the slots, so that they can be
            // taken by number. The dotted note of slot 1 goes first as the mistake; slot 2 must
            // then pass although the material names 0 as the answer.
            List<SceneObject> slots = child.Find("Answer/Answer").getParent().getParent().getChildren();
            foreach (int option in (int[])[1, 2])
            {
                child.Wait(1.5f);
                child.Drag(slots[option].getChildren()[0], Child.PlaceOf(child.Find("Response")));
                child.Pose("option " + option);
            }
        }, "completed=0 getStar=2 pass_cut=1"),
        ["tells two tunes apart"] = new(38, """{ "material_data": [{ "type": "0", "answer": 0, "options": ["强", "弱", "强"] }] }""", child =>
        {
            SceneObject panel = child.Find("PanelOptions");
            child.Tap(panel.getChildren()[1]);
            child.Wait(1);
            child.Tap(panel.getChildren()[2]);
        }, "completed=0"),
        ["leads ZAZE through the meadow"] = new(55, Road(), child => Walk(child), "getStar=2 isCanNextQuestion=False"),
        ["leads ZAZE through the snow"] = new(66, Road(), child => Walk(child), "completed=0"),
        ["sees a tick on the own choice"] = new(63, Question("options"), child =>
        {
            child.Wait(0.6f);
            child.Tap("options/Option1");
            // After the wrong choice both quarters bear the tick, the one named by the material
            // and the one that looks like it.
            Assert.True(child.Sees("Option0/Image/right") && child.Sees("Option2/Image/right"));
            child.Pose("both are right");
            child.Tap("ChoiceGameLayer/Next");
            child.Find("options/Option0");
            child.Wait(0.6f);
            child.Tap("options/Option2");
            // On the second try the tick belongs to the chosen option alone, and Option0, though
            // it is the material's answer, must stay without one.
            Assert.True(child.Sees("Option2/Image/right"));
            Assert.False(child.Sees("Option2/Image/error") || child.Sees("Option0/Image/right"));
        }, "completed=0"),
        ["finds two right answers"] = new(126, """
            { "material_data": [{ "answerType": 1, "groupArr": [{ "instrumentList": [{ "isTrue": 1 }, { "isTrue": 1 }] }] }] }
            """, child =>
        {
            child.Tap("AnswerType1/Option2/OptionBg");
            // Both instruments are true, so the mark has to lie on the card that was tapped and
            // not on the other one.
            Assert.True(Child.BoxOf(child.Find("Option2/OptionBg")).Contains(Child.PlaceOf(child.Find("Corrent/Mark"))));
        }, "getStar=3"),
        ["lays notes on their names"] = new(7, $$"""
            { "count": 4, "material_data": [{ "left": "音符", "right": "{{notes[0]}}" }, { "left": "四分音符", "right": "{{notes[2]}}" },
              { "left": "音符", "right": "{{notes[1]}}" }] }
            """, child =>
        {
            // Pieces 0, 1 and 2 are the quarter, its double and the dotted note; places 0 and 2
            // have the same name, and place 1 is the quarter's. Piece 0 may therefore lie on 2
            // instead of its own 0, and piece 2 ends on 0 instead of its own 2.
            child.Wait(2);
            // The dotted one is no quarter, and would find no place if both quarters were just notes.
            foreach ((int piece, int place, bool isRight) in ((int, int, bool)[])[(2, 1, false), (0, 2, true), (1, 0, false), (1, 1, true), (2, 0, true)])
            {
                child.Drag($"Bubble/{piece}", $"_{place}");
                child.Wait(0.5f);
                // A piece that found its place is gone from the bubbles; a refused one is still to
                // be seen there.
                Assert.Equal(!isRight, child.Sees($"Bubble/{piece}"));
            }
        }, "completed=0"),
        ["puts equal pieces together"] = new(19, $$"""
            { "material_data": [{ "instrumentArr": [{ "name": "沙锤", "direction": 1, "spices": [{{string.Join(',', notes.Select(note =>
              $$"""{ "realImg": "{{note}}", "outlineImg": "{{notes[0]}}", "audio": "{{note}}" }"""))}}] }] }] }
            """, child =>
        {
            // Its outline looks the same, but lies elsewhere in the picture.
            child.Drag("Tray/1", "Places/_0");
            child.Wait(0.5f);
            // Lays 0 on 2, 1 on 1 and 2 on 0, which exchanges the two quarters. The report of a
            // single error below shows that only the dotted piece on place 0 was counted.
            for (int piece = 0; piece < 3; piece++) child.Drag($"Tray/{piece}", $"Places/_{2 - piece}");
            child.Wait(1);
            child.Tap("Whole/Next");
            child.Reports("dragErrorCount=1");
        }, "getStar=3"),
        ["seats singers of one note"] = new(6, Singers(), child => PutPitchGame.SeatAll(child, Swap), "getStar=3"),
        ["leads birds of one note home"] = new(31, Singers(), child => Sing(child), "getStar=2"),
        ["lines up penguins of one note"] = new(107, Singers(), child => Sing(child), "getStar=2"),
        ["exchanges white pieces"] = new(44, Puzzle(Enumerable.Range(0, 9)), child =>
            ExchangePuzzle.PutTogether(child, 3, tiles: [8, 1, 6, 5, 4, 3, 2, 7, 0]), "pass_cut=1"),
        ["has nothing but white pieces"] = new(44, Puzzle([0, 2, 6, 8]), child =>
        {
            // The four corners are white and 133 by 133 each, so an exchange changes nothing that
            // could be seen, and the puzzle must still count as solved.
            child.Tap("Puzzle0");
            child.Tap("Puzzle1");
            child.Tap("Buttons/ContinueBtn");
        }, "pass_cut=1"),
    };

    static string Question(string key) => $$"""{ "material_data": [{ "answer": "0", "topic_request": "哪一个？", "{{key}}": {{options}} }] }""";

    static string Road() => $$"""
        { "material_data": [{ "selectList": [{ "answer": 0, "options": [{{string.Join(',', notes.Select(note =>
          $$"""{ "type": 0, "option": "{{note}}" }"""))}}] }] }] }
        """;

    /// <summary>
    /// Option 1 is the dotted note and must be refused with a message; option 2 is the double of
    /// the answer 0 and must be taken.
    /// </summary>
    static void Walk(Child child)
    {
        child.Find("PanelOptions/Option0");
        child.Wait(0.7f);
        child.Tap("PanelOptions/Option1");
        Assert.Equal("回答错误", child.Read("PanelMessage"));
        child.Wait(0.5f);
        child.Tap("PanelOptions/Option2");
    }

    /// <summary>Two of three sing the same.</summary>
    static string Singers() => $$"""
        { "material_data": [{ "data": "{{Files}}c.mp3" }, { "data": "{{Files}}c-again.mp3" }, { "data": "{{Files}}g.mp3" }] }
        """;

    /// <summary>After a mistake the game shows who belongs where, and has a pillar for everybody.</summary>
    static void Sing(Child child)
    {
        static bool IsRight(PutPitchSuitScance pillar) => pillar.pillar.Sprite == pillar.Bgcolor[2];
        // Seats 0 on 1, 1 on 2 and 2 on 0. Only the first is right, since 0 and 1 sound the same,
        // hence the single right pillar in the next check.
        PutPitchGame.SeatAll(child, note => (note + 1) % 3);
        Assert.Single(SceneObject.FindComponents<PutPitchSuitScance>(), IsRight);
        child.WaitUntil(() => SceneObject.FindComponents<PutPitchSuitScance>().TrueForAll(IsRight), "right place for everybody");
        child.Wait(0.5f);
        PutPitchGame.SeatAll(child, Swap);
    }

    /// <summary>
    /// Exchanges the two that are the same, 0 and 1, and leaves 2 where it belongs.
    /// </summary>
    static int Swap(int note) => note < 2 ? 1 - note : note;

    static string Puzzle(IEnumerable<int> pieces) => $$"""
        { "material_data": [{ "countdown": 600, "finishImg": "{{Files}}piece-0.png",
          "imgList": [{{string.Join(',', pieces.Select(i => $$"""{ "img": "{{Files}}piece-{{i}}.png" }"""))}}] }] }
        """;

    /// <summary>
    /// Only the name goes to xUnit, as a Case holds a delegate, which cannot be serialised to list
    /// each case as a test of its own.
    /// </summary>
    public static IEnumerable<object[]> Names => Cases.Keys.Select(name => new object[] { name });

    void Enter()
    {
        room.Enter();
        string sounds = Platform.PackagedFolder + "/samples/GAnswer_PutPitchGame/note";
        // c and c-again are copies of one file, the same byte for byte under two names, and g is
        // another note. Overwriting is allowed, so a file that is already there does no harm.
        foreach ((string name, int pitch) in ((string, int)[])[("c", 48), ("c-again", 48), ("g", 72)])
            File.Copy($"{sounds}{pitch}.mp3", $"{folder}/{name}.mp3", true);
        room.Service.AddFolder("alike", folder);
        room.Journal.Clear();
        // With a fixed seed, whatever is drawn from RandomSource comes out the same in each run.
        RandomSource.Seed(1);
    }

    [Theory, MemberData(nameof(Names))]
    public void A_child_that_takes_the_second_is_right(string name)
    {
        Case one = Cases[name];
        Enter();
        GameCatalog.OpenSample(MaterialTests.Sample(one.Type, one.Games));
        // A refusal ends the wait as well, so that the check below shows its text at once instead
        // of a timeout.
        Child.WaitUntil(() => room.Refusal != null || SceneObject.FindComponent<LittleGameBase>() is { IsRunning: true }, "game");
        Assert.Null(room.Refusal);
        Child.Wait(0.5f);
        room.TakePicture(name);
        // From here on, a Pose within the play takes a picture under the name of the case and the
        // moment.
        Child.Posing = moment => room.TakePicture($"{name}, {moment}");
        one.Play(Child);
        room.TakePicture(name + ", done");
        Child.WaitUntil(() => Classroom.HasPosted(one.Result), "result");
        room.Leave();
        // Looked at after leaving, so that faults which arise while the game closes count too.
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Who_lays_only_what_fits_always_finishes()
    {
        // The fixed seed makes a failing board come again. Boards have three to seven pieces but
        // only three looks, so four or more pieces surely contain a pair.
        Random chance = new(1);
        for (int board = 0; board < 3000; board++)
        {
            int count = chance.Next(3, 8);
            string[] Looks() => [.. Enumerable.Range(0, count).Select(_ => $"{chance.Next(3)}")];
            PiecePlaces pairs = new(Looks(), Looks());
            List<int> free = [.. Enumerable.Range(0, count)];
            foreach (int piece in Enumerable.Range(0, count).OrderBy(_ => chance.Next()).ToArray())
            {
                // Asked afresh for every piece, among the places still free and after the earlier
                // ones were laid. Any fitting place may be taken, so NotEmpty says that no
                // sequence of permitted moves leaves a later piece without a place.
                int[] fitting = [.. free.Where(place => pairs.Fits(piece, place))];
                Assert.NotEmpty(fitting);
                int place = fitting[chance.Next(fitting.Length)];
                pairs.Lay(piece, place);
                free.Remove(place);
            }
        }
    }

    [Fact]
    public void A_quiz_in_a_lesson_takes_either_of_two_that_are_the_same()
    {
        Enter();
        string[] files = [.. notes.Select(note => note.Replace("${base}", room.Service.Address))];
        // Puts the pictures where a lesson keeps its downloaded files before the quiz is opened;
        // the wait below gives the fetching its time.
        foreach (string file in files) WebStore.Fetch(file, LessonUtil.URLtoLessonPath(file, false), (_, _) => { });
        Child.Wait(0.5f);
        GameResultInfo result = null;
        // Set before Init, so that no result can come before there is somebody to receive it.
        AnswerModule.Instance.onResultCallBack = told => result = told;
        AnswerModule.Instance.Init(
            Child.Find("Canvas"),
            JsonSerializer.Serialize(new { questions = new[] { new { answer = 1, options = files.Select(picture => new { text = "这个", picture }) } } }));
        // The quiz counts options from 1, so the answer 1 is the first quarter. Option 2, the
        // dotted one, is the mistake that costs a star, and 3 is the double. All have the same
        // text, which leaves only the picture to tell them apart.
        foreach (int option in (int[])[2, 3])
        {
            Child.Wait(1);
            Child.Tap("Quiz/Panel/Options/Option" + option);
        }
        room.TakePicture("quiz");
        Child.WaitUntil(() => result != null, "result");
        Assert.Equal(2, result.getStar);
        // The module is one shared instance and has to be closed for the tests that follow.
        AnswerModule.Instance.Close();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void The_question_bank_counts_either_of_two_that_are_the_same()
    {
        Enter();
        string[] files = [.. notes.Select(note => note.Replace("${base}", room.Service.Address))];
        // Here the double is third, as in the pictures, so that tapping option 3 is right for all
        // three kinds of material.
        string[] sounds = [.. new[] { "c", "g", "c-again" }.Select(name => $"{room.Service.Address}/alike/{name}.mp3")];
        IEnumerable<object> questions = ((string[][])[files, ["强", "弱", "强"], sounds, files])
            .Select((options, i) => new { question_id = $"{i}", data = new { topic_main = "哪一个？", options, answer = 0 } });
        // Gives the next request for material this body as its answer; it must be in place before
        // the bank opens and asks.
        room.Service.Faults.Next("get_material", SampleService.Fault.Body(JsonSerializer.Serialize(new { error = 0, data = questions })));
        GameCatalog.Open(0, "乐理小测验");
        // Options count from 1 here while the answer 0 counts from 0. Three taps on the double are
        // right, and the last one, on the dotted note, is wrong, which makes the three right
        // answers read below.
        foreach (int option in (int[])[3, 3, 3, 2])
        {
            Child.Find("Options/Option3");
            Child.Wait(0.5f);
            Child.Tap("Options/Option" + option);
            room.TakePicture("bank " + option);
            Child.Tap("QuestionBankNewPanel/Next");
        }
        Assert.Contains("答对了 3 题", Child.Read("DialogPanel/View/Content"));
        room.Leave();
        Assert.Empty(room.Faults);
    }
}
