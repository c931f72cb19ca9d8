/*
 * Plays lessons whose timelines the tests write themselves, and checks the views that a timeline
 * shows, the practices that hold its film and the layer in which these run. OpenWith turns short
 * rows of numbers into a document over the shared Resources, and its change callback alters that
 * document before the lesson gets it. A test then lets the film run or moves it, and compares the
 * views, their places and what the journal holds. OpenMade goes round the timeline and puts a made
 * practice straight into the layer.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using Games;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Lessons;

// Views, gates and the layer, with documents made for each case.
public sealed partial class LessonPlayTests
{
    /// <summary>
    /// The entries stand in the order of their ids, so the resource with id n is at index n - 1.
    /// Several tests rely on that, for example index 6 for id 7; further resources are added behind
    /// these, under id 22. The ${base} is plain text here and not filled in by C#.
    /// </summary>
    const string Resources = """
        { "id": 1, "type": 6, "data": { "bgtName": "${base}/lessons-files/3/island.bgt" } },
        { "id": 2, "type": 8, "data": { "bgtName": "${base}/lessons-files/3/island.bgt" } },
        { "id": 3, "type": 17, "data": { "bgtName": "${base}/lessons-files/3/rain.bgt" } },
        { "id": 4, "type": 1, "data": { "url": "${base}/lessons-files/1/phrase.png" } },
        { "id": 5, "type": 0, "data": { "url": "words" } },
        { "id": 6, "type": 15, "data": { "url": { "id": 6, "questions": [{ "text": "?", "answer": 2, "options": [{ "text": "A" }, { "text": "B" }] }] } } },
        { "id": 7, "type": 26, "sub_type": 44, "data": { "url": { "id": 7, "game_type": 44, "game_group": { "game_data": [] } } } },
        { "id": 8, "type": 18, "data": { "bgtName": "${base}/lessons-files/3/rain.bgt" } },
        { "id": 9, "type": 4, "data": { "type": 1, "stringNum": 4, "chordInforArr": [{ "name": "C", "fretArr": [3, 0, 0, 0], "fingerArr": [3, 0, 0, 0] }] } },
        { "id": 10, "type": 5, "data": { "type": 1 } },
        { "id": 11, "type": 12, "data": { "tempo": 90, "numerator": 4, "denominator": 4 } },
        { "id": 12, "type": 13, "data": { "tips_text": "?", "tips_width": 200, "tips_hight": 80, "tips_size": 30 } },
        { "id": 13, "type": 3, "data": { "url": "${base}/lessons-files/12/guide.mp4" } },
        { "id": 14, "type": 24, "data": { "bgtName": "${base}/lessons-files/2/scale.bgt" } },
        { "id": 15, "type": 14, "data": { "extendInfoArr": [{ "infoType": 1, "title": "?" }] } },
        { "id": 16, "type": 10, "data": { "ins_type": 1, "ble_arr": [1, 3] } },
        { "id": 17, "type": 28, "data": { "bgtName": "${base}/lessons-files/3/island.bgt" } },
        { "id": 18, "type": 2, "data": { "url": "${base}/lessons-files/1/long.mp3" } },
        { "id": 19, "type": 22, "data": { "bgtName": "${base}/lessons-files/8/strokes.bgt" } },
        { "id": 20, "type": 30, "data": { "bgtName": "${base}/lessons-files/3/island.bgt" } },
        { "id": 21, "type": 20, "data": { "type": 2 } }
        """;

    /// <param name="events">Each is: milliseconds since the one before, type, resource and, for a practice, its sub type.</param>
    void OpenWith(string id, int[][] events, int type = 1, Action<JsonNode> change = null) => Open(id, lesson =>
    {
        // The last number of a row serves as sub type. A row of three has none of its own, so its
        // resource id is written there as well; rows for practices, type 12, give a fourth number.
        IEnumerable<string> written = events.Select(e =>
            $$"""{ "time": {{e[0]}}, "type": {{e[1]}}, "resourceId": {{e[2]}}, "subType": {{e[^1]}}, "mode": 1 }""");
        // The scores that the resources name are also listed among the lesson's materials. A test
        // that uses a further score or a film adds it there in its change callback.
        foreach (string score in (string[])["3/island", "3/rain", "2/scale"])
            lesson["materials"].AsArray().Add(new JsonObject { ["type"] = "score", ["url"] = "${base}/lessons-files/" + score + ".bgt" });
        lesson["event_data"] = JsonNode.Parse($$"""{ "resources": [{{Resources}}], "events": [{{string.Join(',', written)}}] }""");
        // The callback gets the event_data node. Through its Parent it also reaches the lesson's
        // own properties and materials.
        change?.Invoke(lesson["event_data"]);
    }, type);

    string Views
    {
        // Describes the page as text: the name and height of the active views, sorted so that
        // their order in the tree does not count, and the height of the film. Two moments look
        // alike when these texts are equal.
        get
        {
            IEnumerable<string> shown = Child.Find("objectContentNode").getChildren().Where(view => view.Active)
                .Select(view => $"{view.Name} {view.Transform.LocalPosition.y:0}");
            return $"{string.Join(' ', shown.Order())} video {Child.Find("VideoDisplayUI").Rect.AnchoredPosition.y:0}";
        }
    }

    [Fact]
    public void Every_type_of_resource_has_a_view()
    {
        OpenWith("50", []);
        IEnumerable<string> views = Enumerable.Range(0, 31).Select(type =>
        {
            // Select is lazy, so the views are made when Join reads the names inside the
            // assertion, which is before the lesson is left.
            IBITResourceObject view = BITResourceObjectFactory.CreateObject((ResourceType)type, 44);
            view.GetGameObject().Transform.SetParent(Player.Transform, false);
            return view.GetType().Name;
        });
        // The place of a name is the number of its type, counted from 0: ScrollText belongs to 0,
        // GuitarTuner to 5 and the last name to 30.
        Assert.Equal(
            "ScrollText BITImage BITAudioPlayer BITVideoPlayer ChordScroll GuitarTuner CCStaveLayer CCStaveLayer CCStaveLayer BITQuiz BLEInfo BITQuiz "
            + "Metronome TipsText BITExpand BITQuiz BITQuiz NumberedScorePractice NumberedScorePractice ChordScroll KalimbaTuner DrumGamePractice "
            + "DrumDjembePractice DrumDjembePractice MusicalNotationBIT MusicalNotationBIT BITMusicalBasisGame BITQuiz CourseFishDemoGameLayer "
            + "BITImage CourseFishDemoGameLayer",
            string.Join(' ', views));
        Leave();
        Assert.Empty(room.Faults);
    }

    /// <summary>Each view comes a second after the one before and goes two seconds later.</summary>
    [Fact]
    public void Seeking_shows_what_playing_there_shows_and_a_score_moves_the_film_up()
    {
        // Resource ids in the order in which they appear. The 1 stands at both ends, so the
        // tablature is also shown a second time, after the other views have had their turn.
        int[] shown = [1, 4, 5, 9, 3, 10, 11, 2, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 1];
        List<int[]> events = [[1000, 1, shown[0]], [1000, 1, shown[1]]];
        // Step i comes at (i + 1) seconds, takes away the view shown two steps earlier and brings
        // the next one. For i = 2, at 3000, resource 1 goes and resource 5 comes. The last two
        // steps only take away.
        for (int i = 2; i < shown.Length + 2; i++)
        {
            events.Add([1000, 2, shown[i - 2]]);
            if (i < shown.Length) events.Add([0, 1, shown[i]]);
        }
        // This last event, at 23900, concerns a view that is long gone. It keeps the timeline
        // going beyond the latest time that is checked, 21949.
        OpenWith("42", [.. events, [2900, 2, 4]]);
        // Between the events, when all slides are over.
        var random = new Random(5);
        // Fifty moments spread over the seconds 0 to 21, each 700 to 949 milliseconds after a full
        // second. The fixed seed gives the same moments in each run, in a mixed order.
        int[] times = [.. Enumerable.Range(0, 50).Select(i => i % 22 * 1000 + random.Next(700, 950)).OrderBy(_ => random.Next())];
        var played = new Dictionary<int, string>();
        // The first pass goes through the moments in order and notes what playing shows. The
        // second takes them mixed, so it moves both forwards and backwards.
        foreach (int time in times.Order())
        {
            Until(time);
            played[time] = Views;
            if (time is > 1000 and < 3000) Assert.EndsWith("video 300", played[time]);
        }
        foreach (int time in times)
        {
            MoveTo(time);
            // The time stands on both sides so that a failure tells at which moment the views
            // differ.
            Assert.Equal($"{time} {played[time]}", $"{time} {Views}");
        }
        // Guards the comparison itself: it would also hold if the page stayed empty throughout, so
        // at least fifteen different pictures are asked for.
        Assert.True(played.Values.Distinct().Count() >= 15);
        Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void Where_a_lesson_hides_its_lower_bar_a_tap_plays_it_on_also_on_a_picture_that_fills_the_page()
    {
        OpenWith("901", [[500, 1, 4], [3000, 2, 4]], change: events =>
        {
            // The flag belongs to the lesson, one level above the events, and hides the lower bar.
            // The place (-1, -1) makes the picture fill the page, so the tap has to work through
            // it.
            events.Parent["property"] = new JsonObject { ["is_show_bottom_progress"] = 0 };
            (events["events"][0]["x"], events["events"][0]["y"]) = (-1, -1);
        });
        Until(1500);
        Player.doPause();
        Child.Wait(0.1f);
        Child.Tap("BITImage");
        Assert.True(IsFilmRunning);
        // The film stops by itself at its last event, here at 3500, and a tap on the film must set
        // it going again.
        Child.WaitUntil(() => !IsFilmRunning, "last event");
        Child.Wait(1);
        Child.Tap("videoContentNode");
        Assert.True(IsFilmRunning);
        Leave();
    }

    [Fact]
    public void Neither_a_recorded_performance_nor_the_playing_goes_over_to_the_next_score()
    {
        // The events fall at 1000, 1000, 1500, 2000, 2500 and 11500. The first score is played and
        // gets a recorded beat; resource 22, a copy of it under another id, is shown at 2500
        // without being played.
        OpenWith("57", [[1000, 1, 1], [0, 3, 1], [500, 10, 1], [500, 5, 1], [500, 1, 22], [9000, 2, 22]], change: events =>
        {
            events["events"][2]["children"] = JsonNode.Parse("""[{ "time": 0, "beatIndex": 1, "status": 1 }]""");
            events["events"][3]["children"] = JsonNode.Parse("""[{ "time": 0, "x": 0.5 }]""");
            JsonNode next = events["resources"][0].DeepClone();
            next["id"] = 22;
            events["resources"].AsArray().Add(next);
        });
        Until(1800);
        // This one view shows both scores, which is why it is kept here and asked again after the
        // change. A beat left behind by the first score would be found in it.
        var score = SceneObject.FindComponent<CSNotation.CCStaveLayer>();
        Assert.Single(score.beatStatusResultDict[0]);
        Until(3000);
        Player.doPause();
        Player.doPlay();
        Assert.Empty(score.beatStatusResultDict[0]);
        // Moving and playing on must not start the second score, as no event plays it; its
        // progress stays 0.
        MoveTo(3500);
        Player.doPlay();
        Child.Wait(1);
        Assert.Empty(score.beatStatusResultDict[0]);
        Assert.Equal(0, score.getPlayProgress());
        Leave();
    }

    [Fact]
    public void A_second_film_follows_its_events_and_a_seek_that_comes_before_it_is_loaded()
    {
        // The film is shown at 5000, played at 6000, paused at 12000 and taken away at 15000.
        // While it plays, its own time is therefore Clock - 6000.
        OpenWith("57", [[5000, 1, 13], [1000, 3, 13], [6000, 4, 13], [3000, 2, 13]]);
        File.WriteAllText(LessonUtil.URLtoLessonPath("guide.mp4", true), "film");
        MoveTo(9000);
        Child.Wait(0.5f);
        MediaPlayer film = SceneObject.FindComponent<BITVideoPlayer>()._mediaPlayer;
        Assert.Equal(Clock - 6000, film.CurrentTimeMs, 200f);
        MoveTo(4000);
        Player.doPlay();
        Until(5800);
        // At 5800 it is shown but not yet played. It must stand at 0, although the earlier move to
        // 9000 had taken it to about 3000.
        Assert.Equal((false, 0), (film.IsPlaying, film.CurrentTimeMs));
        Until(8000);
        Assert.Equal(2000, film.CurrentTimeMs, 200f);
        room.TakePicture("second film");
        Until(14000);
        // At 14000 it still shows 6000, the time it had reached when the event at 12000 paused it.
        Assert.Equal(6000, film.CurrentTimeMs, 200f);
        Leave();
        Assert.Empty(room.Faults);
    }

    [Theory]
    [InlineData("71", 4, "ukulele", "playButton")]
    [InlineData("72", 5, "1", "videoContentNode")]
    public void A_card_leads_out_of_the_lesson_to_a_score_or_to_another_lesson(string id, int kind, string content, string seen)
    {
        OpenWith(id, [[1000, 1, 15], [9000, 2, 15]], 1, document =>
        {
            JsonNode card = document["resources"].AsArray().First(resource => (int)resource["id"] == 15)["data"]["extendInfoArr"][0];
            (card["infoType"], card["content"]) = (kind, content);
        });
        Until(2000);
        LessonPlayer left = Player;
        Child.Tap("ExpandItem0");
        // The variable is not assigned again; the wait relies on a player that has been removed
        // comparing equal to null.
        Child.WaitUntil(() => left == null, "end of the lesson");
        Child.Find(seen);
        // Kind 4 hands its content over as the id of a score, and the other kind as the id of a
        // lesson.
        Assert.Equal(content, kind == 4 ? StavePracticeData.Instance.scoreId : LessonData.Instance.lessonId);
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_further_picture_that_cannot_be_had_shows_nothing_and_can_be_closed()
    {
        // The first card's picture exists and the second's does not. Opening them in this order
        // shows whether the first picture would stay visible in the place of the second.
        OpenWith("73", [[1000, 1, 15], [30000, 2, 15]], 1, document =>
            document["resources"].AsArray().First(resource => (int)resource["id"] == 15)["data"] = JsonNode.Parse("""
                { "extendInfoArr": [{ "infoType": 1, "title": "A", "content": "${base}/lessons-files/1/phrase.png" },
                  { "infoType": 1, "title": "B", "coverUrl": "${base}/lost.png", "content": "${base}/lost.png" }] }
                """));
        Until(2000);
        Child.Tap("ExpandItem0");
        Child.WaitUntil(() => Child.Find("BITExpand/Picture").Get<Image>().Sprite != null, "picture");
        Child.Tap("BITExpand/Close");
        Child.Tap("ExpandItem1");
        Child.Wait(0.5f);
        room.TakePicture("lost picture 0");
        Child.Wait(4);
        room.TakePicture("lost picture 1");
        // A Color.a of 0 means that nothing is drawn, neither a blank area nor the picture of the
        // card before.
        Assert.Equal(0, Child.Find("BITExpand/Picture").Get<Image>().Color.a);
        Child.Tap("BITExpand/Close");
        Assert.False(Child.Sees("BITExpand/Picture"));
        Leave();
    }

    [Fact]
    public void A_staff_that_the_lesson_itself_plays_to_its_end_is_neither_graded_nor_begun_anew()
    {
        // The practice comes at 1000. The staff is shown at 1500, played at 1800 and taken away at
        // 26800, which leaves it time to reach its end.
        OpenWith("74", [[1000, 12, 15, 1], [500, 1, 14], [300, 3, 14], [25000, 2, 14]], 1, document =>
        {
            JsonNode[] resources = [.. document["resources"].AsArray()];
            // Resource 15 is turned into a staff practice with the same data as resource 14. The
            // data is cloned because a JsonNode that already has a parent cannot be put into a
            // second place.
            JsonNode Resource(int id) => resources.First(resource => (int)resource["id"] == id);
            (Resource(15)["type"], Resource(15)["data"]) = (25, Resource(14)["data"].DeepClone());
        });
        Until(2000);
        var staff = Child.Find("objectContentNode").GetInChildren<MusicalNotationBIT>();
        Child.WaitUntil(() => staff.Progress == 1, "end of the score", 20);
        // Four seconds in which a grade or a new run would show up if the end of the score were
        // handled like that of a practice.
        Child.Wait(4);
        Assert.False(staff.IsPlaying || Child.Sees("NewResultRankPanel/View") || Child.Sees("controlContentNode"));
        // The tap on the finished staff must reach the lesson and bring up its bars, not start the
        // staff again.
        Child.Tap(staff.Object);
        Assert.True(Child.Sees("controlContentNode"));
        CSceneManager.BackScene();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_result_that_the_service_answers_when_the_practice_was_left_does_not_come_over_the_lesson()
    {
        Open("92");
        MoveTo(11000);
        Player.doPlay();
        SeePractice("Quiz/Panel/Options/Option2");
        // The result is handed in and the practice is left directly afterwards, by calling the
        // click handler, so that the answer of the service comes too late. The result panel must
        // then stay away.
        AnswerModule.Instance.onResultCallBack(new() { getStar = 3 });
        Child.Find("PassButton").Get<ClickListener>().onClick(null);
        Child.Wait(1);
        Assert.False(Child.Sees(Panel + "Continue"));

        SeePractice("Puzzle0");
        // The same for a game, which is left by moving the film back to 5000 instead of by a
        // button.
        SceneObject.FindComponent<LittleGameBase>().GameEnd(new() { getStar = 3 });
        Player.seekTo(5000, false, false);
        Child.Wait(1);
        Assert.False(Child.Sees(Panel + "Continue"));
        Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_row_of_chords_goes_on_scrolling_after_a_pause_and_pushing_it_leaves_the_film_where_it_is()
    {
        // The row is shown at 500, begins to scroll at 1000 and is taken away at 15500. The pause
        // at 1400 falls into the 900 milliseconds of scrolling.
        OpenWith("72", [[500, 1, 9], [500, 5, 9], [14500, 2, 9]], change: document =>
        {
            document["events"][1]["children"] = JsonNode.Parse("""[{ "time": 900, "x": 0.2 }]""");
            JsonArray chords = document["resources"][8]["data"]["chordInforArr"].AsArray();
            // Eleven copies make twelve chords, so that the row has a long way to scroll.
            for (int i = 0; i < 11; i++) chords.Add(chords[0].DeepClone());
        });
        Until(1400);
        Player.doPause();
        Player.doPlay();
        Until(2000);
        SceneObject row = Child.Find("ChordScroll");
        ScrollView scroll = row.GetInChildren<ScrollView>();
        float before = scroll.Content.AnchoredPosition.x;
        // The content moves left as the row scrolls, so a smaller x means further on. More than
        // 100 by 2000 shows that the scrolling outlived the pause.
        Assert.True(before < -100);
        Child.Drag(row, Child.PlaceOf(row) - new Vector2(300, 0));
        Assert.True(scroll.Content.AnchoredPosition.x < before - 100);
        // Pushing the row must not count as moving the film: the clock stays near 2000 and the
        // film runs on.
        Assert.InRange(Clock, 2000, 5000);
        Assert.True(IsFilmRunning);
        Leave();
    }

    /// <summary>
    /// Calls the function with 1 to count and joins the results with commas, as JSON array
    /// elements. It serves for questions as well as for options.
    /// </summary>
    static string Questions(int count, Func<int, string> question) => string.Join(", ", Enumerable.Range(1, count).Select(question));

    /// <summary>
    /// Two spellings of a quiz. The first has questions and options with pictures, the second
    /// question and item with sounds. In both, question i is answered by option i + 1, so the
    /// seventh question needs its eighth option.
    /// </summary>
    public static TheoryData<string, string> Quizzes => new()
    {
        {
            "70",
            $$"""
            { "questions": [{{Questions(7, i => $$"""
                { "text": "听一听这首曲子，哪一种乐器的声音在里面听不到？想一想，第 {{i}} 题", "answer": "{{i + 1}}", {{(i == 3 ? Picture("picture", "guzheng") + "," : "")}}
                  "options": [{{Questions(8, o => $$"""{ "text": "第{{o}}个选项的文字有十三个字", {{Picture("picture", o % 2 == 0 ? "erhu" : "guzheng")}} }""")}}] }
                """)}}] }
            """
        },
        {
            "71",
            $$"""
            { "has_bgt": false, "question": [{{Questions(2, i => $$"""
                { "text": "哪个是二胡？", "question_type": 2, {{Picture("url", "erhu")}}, "answer_type": 3, "answer": {{i + 1}},
                  "item": [{{Questions(5, _ => """{ "url": "${base}/lessons-files/1/short.mp3 " }""")}}] }
                """)}}] }
            """
        },
    };

    /// <summary>
    /// Gives one JSON property without a comma. The address starts with a blank on purpose of the
    /// test, as the sound's address ends with one, and both must still load.
    /// </summary>
    static string Picture(string key, string name) => $$"""
        "{{key}}": " ${base}/samples/GSimple_Puzzle/{{name}}.png"
        """;

    /// <summary>Each question's right option is the one behind its own number.</summary>
    [Theory, MemberData(nameof(Quizzes))]
    public void A_quiz_may_have_any_number_of_questions_and_options_and_pictures_by_address(string id, string quiz)
    {
        // The quiz replaces the one at index 4 of this lesson's own document, which is not the
        // Resources list, where quizzes stand elsewhere.
        Open(id, lesson => lesson["event_data"]["resources"][4]["data"]["url"] = JsonNode.Parse(quiz));
        SeePractice("Quiz/Panel/Options/Option2");
        Child.Find("Quiz/Panel/Options/Option1/" + (id == "70" ? "Picture" : "Speaker"));
        JsonNode document = JsonNode.Parse(quiz);
        int count = (document["questions"] ?? document["question"]).AsArray().Count;
        for (int i = 1; i <= count; i++)
        {
            Child.Wait(0.8f);
            room.TakePicture($"quiz {id} {i}");
            // Taps the words inside the option, so a text lying on top must not swallow the tap.
            // The pause that follows gives the next question time to come.
            Child.Tap($"Quiz/Panel/Options/Option{i + 1}/Text");
            Child.Wait(1.2f);
        }
        GoOn();
        JournalEntry post = room.Journal.For("play_score")[^1];
        // With no mistake the post carries three stars, three points in integral and the number of
        // questions in pass_cut, for example 3 3 7 for the longer quiz.
        Assert.Equal($"3 3 {count}", $"{post["getStar"]} {post["integral"]} {post["pass_cut"]}");
        Leave();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_quiz_that_is_answered_for_under_another_screen_has_its_result_and_the_way_out_when_the_child_is_back()
    {
        Open("94");
        MoveTo(11000);
        Player.doPlay();
        SeePractice("Quiz/Panel/Options/Option2");
        // The result comes while another screen covers the player, so its panel cannot be shown at
        // once. The taps that follow prove that it is there, with its way out, after the return.
        Child.Cover(Player, meanwhile: () => AnswerModule.Instance.onResultCallBack(new() { getStar = 3 }));
        Child.Tap("LessonCompleteNewPanel2/Leave");
        Child.Tap("CourseNotCompleteTipPanel/View/Left");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_picture_that_cannot_be_had_leaves_its_place_empty()
    {
        // The good picture stands from 1000 to 3000, the lost one from 4000 to 7000, and the good
        // one again from 8000. The same image shows them in turn, so it must be switched off for
        // the lost one and on again afterwards.
        OpenWith("93", [[1000, 1, 4], [2000, 2, 4], [1000, 1, 22], [3000, 2, 22], [1000, 1, 4], [9000, 2, 4]], change: document =>
            document["resources"].AsArray().Add(JsonNode.Parse("""{ "id": 22, "type": 1, "data": { "url": "${base}/lost.png" } }""")));
        foreach ((int time, bool isSeen) in ((int, bool)[])[(2500, true), (5500, false), (9000, true)])
        {
            Until(time);
            room.TakePicture($"picture at {time}");
            Assert.Equal(isSeen, SceneObject.FindComponent<BITImage>()._image.Enabled);
        }
        Leave();
    }

    [Fact]
    public void A_picture_that_goes_while_it_still_fades_in_leaves_the_next_one_as_bright_as_ever()
    {
        // The picture goes at 8000. Moving to 7950 leaves it 50 milliseconds, so it is taken away
        // in the middle of fading in. When it comes back at 10000, its brightness must start
        // afresh and have reached 1 by 11500.
        OpenWith("94", [[5000, 1, 4], [3000, 2, 4], [2000, 1, 4], [9000, 2, 4]]);
        Player.doPause();
        Player.seekTo(7950, true, false);
        Until(11500);
        Assert.Equal(1, SceneObject.FindComponent<BITImage>()._image.Color.a);
        Leave();
    }

    [Fact]
    public void A_metronome_that_is_shown_again_stands_still_until_it_is_played_though_the_lesson_was_paused_or_moved()
    {
        // Shown at 1000, played at 1500 and gone at 3000; shown again at 4000, but not played
        // before 7500. Between 4000 and 7500 it has to stand still.
        OpenWith("95", [[1000, 1, 11], [500, 3, 11], [1500, 2, 11], [1000, 1, 11], [3500, 3, 11], [9000, 2, 11]]);
        // The sign for pausing is active while the metronome plays, so it tells whether it does.
        bool Plays() => SceneObject.FindComponent<Metronome>().Transform.Find("Play/PauseImg").Object.Active;
        Until(2000);
        Assert.True(Plays());
        Until(4500);
        // Going on after a pause must resume what was playing, not start a metronome that has not
        // been played since it came back.
        Player.doPause();
        Player.doPlay();
        Child.Wait(0.3f);
        Assert.False(Plays());
        Player.doPause();
        Player.seekTo(6000, true, false);
        Child.Wait(0.3f);
        Assert.False(Plays());
        Until(7700);
        Assert.True(Plays());
        Leave();
    }

    [Fact]
    public void A_paused_tablature_practice_offers_to_begin_again()
    {
        OpenWith("43", [[1000, 12, 2, 3]]);
        SeePractice("StavePraticeLayer");
        // Gives the practice time to get going, so that there is progress which the restart can
        // take back to 0.
        Child.Wait(6);
        Child.Tap("StavePraticeLayer", 0.5f, 0.7f);
        Child.Tap("bottomNode/playButton");
        Assert.Equal("重新练习", Child.Read("reStartButton"));
        Child.Wait(3);
        room.TakePicture("paused tablature");
        CSNotation.CCStaveLayer strip = SceneObject.FindComponent<CSNotation.StavePractice>().GetStaveLayer();
        Assert.True(strip.getPlayProgress() > 0);
        Child.Tap("reStartButton");
        Assert.Equal(0, strip.getPlayProgress(), 0.001f);

        // The practice had the whole screen; under the lesson's film the strings stand closer.
        strip.Hidden();
        strip.Show(strip.Object.getParent(), strip.GetBITResource(), BITShowMode.BITShowMode_Reserve0);
        Assert.Equal(4 * 20, strip.Transform.Find("contentNode").Object.Rect.Size.y);
        Leave();
    }

    [Fact]
    public void A_demonstration_stays_with_its_film_and_colours_no_score_after_it()
    {
        const string Film = "${base}/lessons-files/3/film.mp4";
        // The tablature is shown at 500, played at 700 and gone at 2200. Its demonstration comes
        // at 3700, and from 4700 the lesson shows the same score again and plays it from 5200.
        int[][] events = [[500, 1, 2], [200, 3, 2], [1500, 2, 2], [1500, 12, 2, 1], [1000, 1, 2], [500, 3, 2], [15000, 2, 2]];
        OpenWith("63", events, change: document =>
        {
            document["resources"][1]["data"]["videoUrl"] = Film;
            document.Parent["materials"].AsArray().Add(new JsonObject { ["type"] = "video", ["url"] = Film });
        });
        // At another speed than the usual one, film and score drift apart unless both follow it.
        Player.OnSpeedSliderValueChange(0.8f);
        SeePractice("StavePraticeLayer");
        var practice = SceneObject.FindComponent<CSNotation.StavePractice>();
        CSNotation.CCStaveLayer strip = practice.GetStaveLayer();
        MediaPlayer film = practice.Object.GetInChildren<BITVideoPlayer>(true)._mediaPlayer;
        Child.Wait(8);
        // The strip counts in seconds and the film in milliseconds. They may differ by a fifth of
        // a second.
        Assert.Equal(strip.curPlayTime, film.CurrentTimeMs / 1000, 0.2f);

        Child.Tap("StavePraticeLayer", 0.2f, 0.6f);
        Child.Tap("bottomNode/playButton");
        Child.Tap("StavePraticeLayer", 0.2f, 0.6f);
        SceneObject score = strip.Transform.Find("scrollViewNode").Object;
        float before = strip.curPlayTime;
        // Dragging the paused score to the right takes it back by more than a second. The film has
        // to follow, which is checked after two more seconds of playing.
        Child.Drag(score, Child.PlaceOf(score) + new Vector2(200, 0));
        Child.Wait(1);
        Assert.True(strip.curPlayTime < before - 1);
        Child.Tap("StavePraticeLayer", 0.2f, 0.6f);
        Child.Tap("bottomNode/playButton");
        Child.Wait(2);
        Assert.Equal(strip.curPlayTime, film.CurrentTimeMs / 1000, 0.2f);

        Child.WaitUntil(() => !Child.Sees("StavePraticeLayer"), "its end", 60);
        // Waits until the lesson's own run has passed beat 5, so that this beat has been played
        // when its colour is read. White means that neither run has coloured it.
        Child.WaitUntil(() => strip.isRun == 1 && strip.curBeatIndex > 5, "the score on the timeline", 30);
        SceneObject played = strip.Transform.Find("contentNode/beatContentNode/ccNode-5").Object;
        Assert.Equal(Color.white, played.GetInChildren<NotationMesh>().CornerColors[0]);
        Leave();
    }

    [Fact]
    public void The_film_of_a_numbered_practice_is_seen()
    {
        const string Film = "${base}/lessons-files/3/film.mp4";
        OpenWith("65", [[1000, 12, 8, 1]], change: document =>
        {
            document["resources"][7]["data"]["videoUrl"] = Film;
            document.Parent["materials"].AsArray().Add(new JsonObject { ["type"] = "video", ["url"] = Film });
        });
        SeePractice("NumberedScorePractice");
        Child.Wait(1);
        // Reads the last pixel of the screen. The film is black here, so another colour there
        // means that something lies over it.
        Assert.True(Drawing.TakePicture().GetPixels()[^1].r == 0, "The film, which is black here, is covered.");
        Leave();
    }

    /// <summary>In a tablature, a numbered score and a staff.</summary>
    [Theory]
    [InlineData(2), InlineData(3), InlineData(14)]
    public void A_beat_that_the_lesson_has_marked_stays_marked_after_seeks(int resource)
    {
        OpenWith($"{70 + resource}", [[500, 1, resource], [500, 7, resource], [15000, 2, resource]], change: document =>
            document["events"][1]["beatIndex"] = 5);
        Child.Find("selectedNode");
        // The beat is marked at 1000. Both moves end after that, one forwards and one backwards,
        // so the marker has to be set anew by the move itself.
        foreach (int time in new[] { 4000, 3000 })
        {
            Player.seekTo(time, true, false);
            Child.Wait(0.5f);
            Assert.True(Child.Sees("selectedNode"), $"The marker is gone at {time}.");
        }
    }

    [Fact]
    public void A_guide_that_was_not_seen_holds_the_tablature_for_two_taps()
    {
        OpenWith("49", [[1000, 12, 2, 3]]);
        // The flag is cleared while the film is still on its way to the practice at 1000, so the
        // guide counts as unseen when the tablature opens.
        LessonGuide.clearGuideFlag();
        Child.Find("recordTips");
        room.TakePicture("guide");
        var practice = SceneObject.FindComponent<CSNotation.StavePractice>();
        Child.Tap("GotItImage");
        // The first tap leads from the first hint to the second, and the practice still waits. The
        // second tap closes the guide and lets it play.
        Assert.True(Child.Sees("collapseTips") && !practice.isPlaying);
        Child.Tap("GotItImage");
        Assert.True(!Child.Sees("guideContentNode") && practice.isPlaying);
        Leave();
    }

    [Fact]
    public void A_practice_skipped_while_it_is_introduced_lets_the_film_run_on_to_an_end_panel_that_leads_back()
    {
        // The quiz is introduced from 1000 to 5000, where the row with sub type 11 ends the
        // introduction. A demonstration follows at 6000 and a picture at 7000.
        OpenWith("44", [[1000, 12, 6, 1], [4000, 12, 6, 11], [1000, 12, 8, 1], [1000, 1, 4]], type: 3);
        SeePractice("Quiz");
        Child.WaitUntil(() => !Child.Sees("controlContentNode"), "end of the bars");
        Child.Tap("PassButton");
        // The demonstration does not count, so skipping it stores nothing.
        SeePractice("NumberedScorePractice");
        Child.WaitUntil(() => !Child.Sees("NumberedScorePractice"), "end of the demonstration", 60);
        Assert.Equal("1-1", Preferences.GetText(LessonCatalog.ProgressKey("44", 3)));
        Until(7000);
        Child.Wait(0.5f);
        ShowBars();
        // The film rests at its last event, at 7000. The button plays it on to its end, where the
        // panel appears.
        Child.Tap("bottomNode/playButton");
        Child.WaitUntil(() => Child.Sees("LessonCompleteNewPanel/View/Back"), "end panel", 30);
        Child.Wait(0.5f);
        Child.Tap("LessonCompleteNewPanel/View/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Equal(1, LessonCatalog.ProgressOf("44"));
    }

    [Fact]
    public void A_practice_begins_when_the_film_has_introduced_it()
    {
        // The chords are introduced from 1000 to 5000 and the puzzle from 7000 to 12000. A
        // practice can be seen during that time, but begins at the end of it.
        OpenWith("45", [[1000, 12, 9, 1], [4000, 12, 9, 11], [2000, 12, 7, 1], [5000, 12, 7, 11]], type: 3, change: UsePuzzle);
        SeePractice("ChordPractice");
        ShowBars();
        // From one introduction right into the next.
        Child.Tap("bottomNode/VideoSeekSlider", 9 / 24f, 0.5f);
        SeePractice("Puzzle0");
        Assert.False(Child.Sees("ChordPractice"));
        Child.Tap("bottomNode/playButton");
        // The puzzle is solved after its introduction has ended. The film reaching 13000 then
        // shows that the solved practice has let go of it.
        Until(12000);
        SolvePuzzle();
        Until(13000);
        Leave();
    }

    [Fact]
    public void A_late_answer_about_a_practice_that_was_left_opens_no_panel_over_the_lesson()
    {
        OpenWith("85", [[1000, 12, 8, 3], [10000, 12, 2, 3]]);
        Child.WaitUntil(() => Child.Sees("NewResultRankPanel"), "grade", 60);
        // Goes back to a place before both practices, so they count as left. The two calls below
        // then act like answers that come in late.
        Player.seekTo(500, false, false);
        PanelManager.PopPanel();
        SceneObject.FindComponent<LessonPlayer>().Object.GetInChildren<CSNotation.NumberedScorePractice>(true).showResultPanle();
        var tablature = Player.Object.GetInChildren<CSNotation.StavePractice>(true);
        tablature.postGameScoreCallback(null, true, """{ "error": 0 }""");
        Child.Wait(0.5f);
        Assert.False(Child.Sees("NewResultRankPanel") || Child.Sees("LessonCompleteNewPanel2"));
        Leave();
    }

    /// <summary>Both are shown by one view.</summary>
    [Theory]
    [InlineData(1, 2), InlineData(3, 8)]
    public void A_score_practice_stands_still_while_it_is_introduced_and_gives_its_view_back_to_the_lesson(int score, int practice)
    {
        // The score is shown at 500 and played at 600. The practice is introduced from 2500 to
        // 11500, so the six seconds of waiting end well before it begins.
        OpenWith($"{80 + score}", [[500, 1, score], [100, 3, score], [1900, 12, practice, 1], [9000, 12, practice, 11]]);
        Until(2000);
        string before = Views;
        SeePractice(practice == 2 ? "StavePraticeLayer" : "BranchTimelineLayer");
        Child.Wait(6);
        Assert.Equal(0, practice == 2
            ? SceneObject.FindComponent<CSNotation.CCStaveLayer>().getPlayProgress()
            : SceneObject.FindComponent<CSNotation.NumberedScorePractice>().Progress, 0.001f);
        // Back at 1500, before the practice, the view must hang in the lesson again, at the same
        // height as before and with the film where it was.
        Player.seekTo(1500, false, false);
        Assert.Equal(before, Views);
        Leave();
    }

    /// <summary>
    /// Asks the fish's strip first and otherwise the notation view. The ?? steps in for a missing
    /// strip and not for a progress of 0.
    /// </summary>
    static float PartPlayed => Player.Object.GetInChildren<CourseFishDemoGameLayer>()?.Progress
        ?? Player.Object.GetInChildren<CSNotation.INotationView>().Progress;

    /// <summary>A tablature, a numbered score, a staff and the fish's strip.</summary>
    [Theory]
    [InlineData(1), InlineData(3), InlineData(14), InlineData(17)]
    public void A_score_stands_where_the_lesson_is_after_moves_and_a_pause(int score)
    {
        // Its film pauses it for a while; the numbered score counts four seconds before each run, the fish three.
        const float Paused = 2.5f / 15;
        int[][] events = [[1000, 1, score], [1000, 3, score], [6500, 4, score], [500, 3, score], [12000, 2, score]];
        OpenWith($"{920 + score}", events, change: document =>
        {
            // The pause at 8500 and the playing at 9000 both carry the place where the score
            // should stand, about 0.167 of its length.
            foreach (int i in (int[])[2, 3]) document["events"][i]["x"] = Paused;
        });
        // Before the play event at 2000 the score is shown but not begun. This state and the one
        // at 16000 are noted from plain playing and compared with the moves below.
        Until(1500);
        float before = PartPlayed;
        Until(16000);
        float played = PartPlayed;
        Assert.True(played > Paused + 0.01f);
        Player.seekTo(1500, false, false);
        Assert.Equal(before, PartPlayed, 0.001f);
        // 8700 lies between the pause and the next start, so the place must be the one given in
        // the event.
        Player.seekTo(8700, false, false);
        Assert.Equal(Paused, PartPlayed, 0.001f);
        // Lands in the second run and then pauses for a second. At 16000 the score has to be where
        // uninterrupted playing had it, so neither the move nor the pause may shift it.
        Player.seekTo(14000, true, false);
        Child.Wait(1);
        Player.doPause();
        Child.Wait(1);
        Player.doPlay();
        Until(16000);
        Assert.Equal(played, PartPlayed, 0.01f);
    }

    [Theory]
    [InlineData(1, 2), InlineData(3, 8)]
    public void A_score_that_the_lesson_shows_is_there_again_after_a_practice_and_then_played(int score, int practice)
    {
        // The score is shown at 500, the practice comes at 2000, and the score is played from
        // 4000. The views are compared between the practice and that start.
        OpenWith($"{930 + score}", [[500, 1, score], [1500, 12, practice, 1], [2000, 3, score], [15000, 2, score]]);
        Until(1900);
        string before = Views;
        Child.WaitUntil(() => IsFilmRunning && Clock > 2500, "the film after the practice", 90);
        Assert.Equal(before, Views);
        // Seven seconds after its start the score must have moved, even after a count of some
        // seconds before the run.
        Until(11000);
        Assert.True(PartPlayed > 0.01f);
        Leave();
    }

    [Fact]
    public void Who_plays_an_earlier_practice_once_more_loses_no_progress()
    {
        // The quizzes stand at 3000, 6000 and 15000. Two are answered, then the first is opened
        // again by its dot and answered once more.
        OpenWith("940", [[3000, 12, 6, 1], [3000, 12, 6, 1], [9000, 12, 6, 1]]);
        AnswerQuiz();
        AnswerQuiz();
        Until(7000);
        ShowBars();
        Child.Tap(Dot(0));
        AnswerQuiz();
        Until(3500);
        Leave();
        // Two of three practices remain counted. Had the repetition overwritten the progress, it
        // would read 1/3.
        Assert.Equal(2 / 3f, LessonCatalog.ProgressOf("940"), 0.01f);
    }

    [Theory]
    [InlineData(4), InlineData(6), InlineData(8), InlineData(15), InlineData(18),
        InlineData(19), InlineData(21), InlineData(23), InlineData(25)]
    [InlineData(26), InlineData(30)]
    public void A_practice_that_cannot_be_opened_holds_nobody_and_is_not_passed(int type)
    {
        string id = $"{400 + type}";
        room.Journal.Clear();
        OpenWith(id, [[1000, 12, 7, 3], [2000, 12, 6, 1]], change: document =>
        {
            document["events"][0]["ruleArr"] = new JsonArray(1, 1, 1);
            // The resource at index 6 takes on the type under test and a score that does not
            // exist, so the practice has nothing it can open with.
            document["resources"][6]["type"] = type;
            document["resources"][6]["data"]["bgtName"] = "lost.bgt";
        });
        // A game says so itself and leaves.
        if (type != 26)
        {
            SeePractice("background/Sorry");
            Child.WaitUntil(() => !Child.Sees("controlContentNode"), "end of the bars");
            Child.Tap("PassButton");
        }
        // The quiz after it is answered as usual and the lesson runs to its end. Still the
        // progress stays 0 and nothing is reported for the lesson or for the failed practice.
        AnswerQuiz();
        GoOn(30);
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Equal(0, LessonCatalog.ProgressOf(id));
        Assert.Empty(room.Journal.For("complete_lesson").Concat(room.Journal.For("play_score/7")));
    }

    [Fact]
    public void Progress_is_counted_among_all_practices_not_among_the_gates()
    {
        // The text holds the number of practices and how many are passed, so 2-1 reads as 0.5. It
        // is stored before the lesson opens, which then treats the first practice as done.
        Preferences.Set(LessonCatalog.ProgressKey("46", 1), "2-1");
        OpenWith("46", [[5000, 12, 8, 3], [5000, 12, 6, 1]]);
        MoveTo(20000);
        // The practices stand at 5000 and 10000. The move to 20000 passes the first and stops 10
        // milliseconds before the second.
        Assert.Equal(9990, Clock, 1f);
        Assert.Equal(0.5f, LessonCatalog.ProgressOf("46"));
        Child.Tap("tunerButton");
        Child.Wait(0.5f);
        room.TakePicture("tuner over a lesson");
        SceneObject.FindComponent<com.quorble.Tuner.TunerScene>().onBackClick();
        Child.Wait(0.1f);
        Leave();
    }

    [Fact]
    public void A_paused_game_goes_on_after_the_kalimba_has_been_tuned()
    {
        // The instrument is a setting of the whole application, so the old value is kept here and
        // put back once both games are through.
        InstrumentType before = ApplicationData.Instance.instrumentType;
        ApplicationData.Instance.instrumentType = InstrumentType.kalimba;
        OpenGame("52", 63);
        Tune();
        Assert.True(Child.Sees("options/Option1"));
        Pause();
        Leave();
        OpenGame("49", 6);
        Tune();
        Games.PutPitchGame.SeatAll(Child, note => note);
        Child.GoOn();
        Pause();
        ApplicationData.Instance.instrumentType = before;
        Leave();

        void OpenGame(string id, int type) => OpenWith(id, [[1000, 12, 7, 1]], change: events => PutGame(events, type));

        // Pauses the game, goes to the tuner and back, and plays on. The steps after each call
        // then show that the game still takes input.
        void Tune()
        {
            SeePractice("BaseGameCtrl/GamePause");
            Pause();
            Assert.False(Child.Sees("topNode/Title"), "The lesson's title covers what the game asks.");
            Child.Tap("topNode/tunerButton");
            Child.Tap("Canvas/Back");
            Child.Wait(0.5f);
            Child.Tap("BaseGameCtrl/GamePlay");
        }

        void Pause()
        {
            Child.Tap("BaseGameCtrl/GamePause");
            Child.Wait(1);
        }
    }

    /// <summary>This one tells its result again whenever it is played on.</summary>
    [Fact]
    public void A_game_that_is_over_sends_its_result_once_whatever_pauses_the_lesson_behind_it()
    {
        OpenWith("63", [[1000, 12, 7, 1]], change: events => PutGame(events, 116));
        SeePractice("BaseGameCtrl/GamePause");
        room.Journal.Clear();
        Child.WaitUntil(() => Child.Sees(Panel + "Again"), "result", 90);
        // Playing on makes the finished game tell its result again, a second time for this visit.
        // The journal must still hold a single post.
        Player.doPause();
        Player.doPlay();
        Child.Wait(1);
        Assert.Single(room.Journal.For("play_score"));
        Child.Tap(Panel + "Again");
        Child.WaitUntil(() => SceneObject.FindComponent<GRhythm_PianoWaterfallFlowGameScript>().isRun, "next round");
        Player.seekTo(200, true, false);
        Leave();
    }

    /// <summary>Elsewhere the pause button leads out.</summary>
    [Theory, InlineData(118), InlineData(123), InlineData(132), InlineData(123, true)]
    public void A_game_with_buttons_of_its_own_can_be_left_by_the_lesson_s_arrow_and_gone_on_with(int type, bool isBlock = false)
    {
        if (isBlock) OpenBlockOf(type);
        else OpenWith("62", [[500, 12, 7, 1]], change: events => PutGame(events, type));
        string shown = type + (isBlock ? " in a block" : "");
        // The game is visited twice, because the arrow must also be there when the game is opened
        // again. Both times the question that the arrow raises is answered with staying.
        for (int visit = 0; visit < 2; visit++)
        {
            SeePractice("GameBackButton");
            Child.Wait(1);
            room.TakePicture($"{shown} with an arrow");
            Child.Tap("GameBackButton");
            Child.Wait(0.5f);
            Child.Tap("CourseNotCompleteTipPanel/View/Right");
            Child.Wait(0.5f);
            room.TakePicture($"{shown} gone on with");
            if (visit > 0) break;
            if (isBlock) StepAwayAndBack();
            else Player.seekTo(200, true, false);
        }
        LeaveByArrow();
        Assert.Empty(room.Faults);
    }

    [Theory, InlineData(134, "PauseButton", "AgainButton"), InlineData(116, "PauseButton/Pause", "RestartButton")]
    public void A_paused_game_can_be_begun_anew_by_its_own_button_beside_those_of_the_lesson(int type, string sign, string again)
    {
        OpenWith("88", [[500, 12, 7, 1]], change: events => PutGame(events, type));
        SeePractice(sign);
        Child.Wait(1);
        // Pausing the lesson brings up its upper buttons, such as the tuner's. They have to
        // disappear again when the game's own button starts a new round.
        Player.doPause();
        Child.Wait(1);
        Child.Find("topNode/tunerButton");
        room.TakePicture($"{type} paused");
        Child.Tap(again);
        Child.Wait(0.5f);
        Assert.False(Child.Sees("topNode/tunerButton"));
        Player.seekTo(200, true, false);
        Leave();
    }

    [Theory, InlineData(80, "Widgets/play"), InlineData(108, "RecordBegin")]
    public void A_show_without_a_camera_does_not_stop_the_lesson(int type, string begin)
    {
        OpenWith("89", [[1000, 12, 7, 1]], change: events => PutGame(events, type));
        Child.WaitUntil(() => Child.Sees(begin) && !Child.Sees("TransitionViewBG"), begin, 60);
        // Takes the camera away just before the show begins. The film reaching 3000 proves that
        // the practice at 1000 did not hold the lesson.
        WebCamTexture.Use(null);
        Child.Tap(begin);
        Until(3000);
        // The camera is shared by the tests, so it is put back before the lesson is left.
        WebCamTexture.Use(new MadeCamera());
        Leave();
    }

    /// <summary>The game's sample takes the place of the usual one.</summary>
    static void PutGame(JsonNode events, int type)
    {
        // Index 6 is the resource with id 7, a game by its type. Sub type and document are changed
        // together, since they have to name the same game.
        JsonNode game = events["resources"][6];
        game["sub_type"] = type;
        game["data"]["url"] = SampleOf(type);
    }

    /// <summary>
    /// Takes the first material of the game's sample. It is cloned because a JsonNode still
    /// belonging to its parsed document cannot be set into another one.
    /// </summary>
    static JsonNode SampleOf(int type) =>
        JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type).File))["data"]["materials"][0].DeepClone();

    /// <summary>One is made of images of the canvas, the other of world sprites, and each is drawn anew while the other is there.</summary>
    [Fact]
    public void Djembe_scores_and_the_staff_of_a_game_are_drawn_in_one_lesson()
    {
        // Two djembe scores are shown at 500 and 1000, and the game with its staff comes at 2000.
        // Resource 20, at index 19, is turned into the second djembe score.
        OpenWith("61", [[500, 1, 19], [500, 1, 20], [1000, 12, 7, 1]], change: events =>
        {
            foreach (string score in (string[])["strokes", "echo"])
                events.Parent["materials"].AsArray()
                    .Add(new JsonObject { ["type"] = "score", ["url"] = $"${{base}}/lessons-files/8/{score}.bgt" });
            (events["resources"][19]["type"], events["resources"][19]["data"]["bgtName"]) = (22, "${base}/lessons-files/8/echo.bgt");
            PutGame(events, 45);
        });
        // The move back to 200 replays both scores and the game, so the second round shows that
        // drawing anew works while the other kind is there.
        for (int round = 0; round < 2; round++)
        {
            SeePractice("mnPractice/mnLayer");
            Assert.NotEmpty(CSNotation.DrumDjembeLayer.ddLayer.Object.GetAllInChildren<UISkewImage>(true));
            Assert.NotEmpty(Child.Find("mnPractice/mnLayer").GetAllInChildren<SpriteRenderer>());
            Child.Wait(0.5f);
            room.TakePicture($"staff after djembe {round}");
            Player.seekTo(200, true, false);
        }
        Leave();
        Assert.Empty(room.Faults);
    }

    /// <summary>The game listens while it is still behind the transition, and the tuner leaves after that.</summary>
    [Fact]
    public void A_singing_game_hears_the_child_though_a_tuner_was_shown_before_it()
    {
        // The tuner is shown at 500 and gone at 1100, and the game opens at 1300. They are so
        // close that the tuner is still on its way out when the game starts to listen.
        OpenWith("62", [[500, 1, 10], [600, 2, 10], [200, 12, 7, 1]], change: events => PutGame(events, 113));
        SeePractice("Bubbles");
        Child.WaitUntil(() => Child.Find("Bubbles").Transform.ChildCount > 0, "bubble");
        Child.Sing();
        Child.WaitUntil(() => SceneObject.FindComponent<VoiceMeter>().Pitch > 0, "pitch", 3);
        Child.Hush();
        Player.seekTo(200, true, false);
        Leave();
        Assert.Empty(room.Faults);
    }

    /// <summary>Stands for a tuner or a chord practice, which only tell the layer how it went.</summary>
    sealed class MadePractice : ResourceView, IBranchPractice
    {
        /// <summary>
        /// Kept when the layer opens the practice. Tests report success or a result through it, as
        /// a real practice would.
        /// </summary>
        public BranchVisit Visit;
        public void OpenBranch(BranchVisit visit) => Visit = visit;
        public void BranchPlay() { }
        public void BranchPause() { }
    }

    /// <summary>
    /// Opens a practice in the layer without an event of the timeline. When it closes, the callback
    /// gets three values as text: whether it had to be passed, whether it was, and its status.
    /// Without a material the resource's id 9 stands for it.
    /// </summary>
    MadePractice OpenMade(ResourceType type, object data, Action<string> closed, string material = "47")
    {
        var practice = new SceneObject("Made").Add<MadePractice>();
        // The layer is inactive while no practice runs, hence the search among inactive children
        // too.
        var layer = Player.Object.GetInChildren<BITBranchTimelineLayer>(true);
        var bitEvent = new BITEvent { obj = new BITEvent_BranchTimeline { limitTime = 1 } };
        layer.ShowSubObject(
            Child.Find("objectContentNode"), practice, new BITResource { id = 9, type = type, data = data }, bitEvent,
            (needPass, passed, _, status) => closed($"{needPass} {passed} {status}"), 0, material);
        return practice;
    }

    [Fact]
    public void Who_gets_on_without_a_heard_note_reads_that_the_microphone_heard_nothing()
    {
        OpenWith("48", [[1000, 12, 2, 3]]);
        Child.WaitUntil(() => Child.Sees(Panel + "Continue"), "result", 60);
        // Nobody plays, so the panel has to mention the microphone. Where the room hears its own
        // loudspeaker something was heard, and the text is empty.
        Assert.Equal(Classroom.HearsItself ? "" : "我听不到声音……看看麦克风接好了吗？", Child.Read(Panel + "Content"));
        GoOn();
        Leave();
    }

    [Fact]
    public void Only_the_game_that_has_heard_nothing_tells_the_child_to_look_at_the_microphone()
    {
        static JsonObject ResourceOf(int type, string card) => new()
        {
            ["id"] = type,
            ["type"] = 26,
            ["sub_type"] = type,
            ["data"] = new JsonObject
            {
                ["url"] = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(type, card).File))["data"]["materials"][0].DeepClone(),
            },
        };

        // A strumming game that listens comes at 1000 and a puzzle at 2000. The resources are
        // replaced by these two, whose ids are their game types, so the rows name 139 and 44.
        OpenWith("49", [[1000, 12, 139, 1], [1000, 12, 44, 1]], change: events =>
        {
            JsonObject strummed = ResourceOf(139, "看谱舞台秀"), puzzle = ResourceOf(44, null);
            // Shortens the puzzle to a countdown of 3, so that it ends unsolved without anyone
            // touching it.
            puzzle["data"]["url"]["game_group"]["game_data"][0]["material_data"][0]["countdown"] = 3;
            events["resources"] = new JsonArray(strummed, puzzle);
        });
        // Beside a loudspeaker a microphone always hears something.
        foreach (string words in (string[])[Classroom.HearsItself ? "" : "我听不到声音……看看麦克风接好了吗？", ""])
        {
            // The first round meets the strumming game and expects the words about the microphone.
            // The second meets the puzzle, which must not show them.
            Child.WaitUntil(() => Child.Sees(Panel + "Continue"), "result", 60);
            Assert.Equal(words, Child.Read(Panel + "Content"));
            GoOn();
            // The puzzle is played in a room that hums.
            Child.Sing(loudness: 0.01);
        }
        Child.Hush();
        Leave();
    }

    [Theory]
    [InlineData(ResourceType.ResourceType_Tuner, 0, "leftNode/nextNode/Button", "(5)")]
    [InlineData(ResourceType.ResourceType_Tuner, 1, "BranchTimelineLayer/nextNode/Button", "往下学 (5)")]
    [InlineData(ResourceType.ResourceType_KalimbaTuner, 0, "BranchTimelineLayer/nextNode/Button", "往下学 (5)")]
    public void A_tuner_in_tune_counts_down_and_gives_the_lesson_back(ResourceType type, int guideType, string button, string label)
    {
        OpenWith("47", []);
        string back = null;
        MadePractice tuner = OpenMade(type, new TunerData { guideType = guideType }, told => back = told);
        room.TakePicture($"around {type} {guideType}");
        tuner.Visit.Succeed();
        Assert.Equal(label, Child.Read(button));
        var layer = Player.Object.GetInChildren<BITBranchTimelineLayer>();
        // The countdown of 5 is stopped after three seconds. Ten seconds of pause must not end it,
        // and playing on starts it again at 5, not at 2.
        Child.Wait(3);
        layer.BranchPause();
        Child.Wait(10);
        layer.BranchPlay();
        Assert.Equal(label, Child.Read(button));
        // 4.8 seconds after going on the practice is still open; at 5.2 it has closed and reports
        // that it had to be passed, was passed, and has status 0.
        Child.Wait(4.8f);
        Assert.Null(back);
        Child.Wait(0.4f);
        Assert.Equal("True True 0", back);
        Leave();
    }

    [Theory]
    [InlineData("""{"error":1,"msg":"服务器忙"}""")]
    [InlineData("""{"error":1}""")]
    [InlineData("""{"portal":"login"}""")]
    public void Coins_that_the_service_does_not_give_are_not_shown_as_won(string answer)
    {
        OpenWith("48", []);
        MadePractice chords = OpenMade(ResourceType.ResourceType_Chord, new ChordGroupData { chordInforArr = [new()] }, _ => { });
        Child.Wait(0.5f);
        // The three answers are a refusal with a message, one without, and a text that is not the
        // service's own. The result panel must come in each case, without coins.
        room.Service.Faults.Next("add_quillo_currency", SampleService.Fault.Body(answer));
        chords.Visit.ChordResult(new GameResultInfo { score = 90, getStar = 3 });
        Child.Find(Panel + "Continue");
        // A refusal without a message must not put up an empty toast, so the texts below the toast
        // parent are looked through.
        Transform toasts = SystemTipsUI.GetInstance().root.Find("toastParent");
        Assert.DoesNotContain(toasts.Object.GetAllInChildren<Text>(), text => text.Value == "");
        Child.Wait(1.5f);
        room.TakePicture("refused coins");
        Assert.False(Child.Sees(Panel + "Coins"));
        GoOn();
        Leave();
    }

    [Fact]
    public void A_lesson_that_is_seen_again_tells_no_coins_before_the_service_does()
    {
        OpenWith("49", [], type: 11);
        Child.WaitUntil(() => Child.Sees(Panel + "Coins"), "coins", 40);
        Assert.Equal("+5", Child.Read(Panel + "Coins/Award"));
        Child.Wait(0.5f);
        // From here on the coin requests get a foreign answer, with -1 for as long as the test
        // runs. The first time through had shown +5, which must not be repeated from memory.
        room.Service.Faults.Next("quillo_currency", SampleService.Fault.Body("""{"portal":"login"}"""), -1);
        Child.Tap(Panel + "Again");
        // A clock between 0 and 5000 shows that the film has begun again, so the next panel is
        // that of the second time and not the one just tapped.
        Child.WaitUntil(() => Clock is > 0 and < 5000, "second time");
        Child.WaitUntil(() => Child.Sees(Panel + "Continue"), "end", 40);
        Child.Wait(1.5f);
        room.TakePicture("lesson without coins");
        Assert.False(Child.Sees(Panel + "Coins"));
        GoOn();
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    /// <summary>In a combined lesson the practice is the material.</summary>
    [Theory, InlineData("47", "47"), InlineData(null, "9")]
    public void A_chord_result_is_posted_wins_coins_and_keeps_its_status(string material, string posted)
    {
        OpenWith("48", []);
        string back = null;
        MadePractice chords =
            OpenMade(ResourceType.ResourceType_Chord, new ChordGroupData { chordInforArr = [new()] }, told => back = told, material);
        Child.Wait(0.5f);
        room.Journal.Clear();
        // The result comes while another screen lies over the player. The journal was emptied just
        // before, so Heard lists only the requests that this result causes.
        Child.Cover(Player, meanwhile: () => chords.Visit.ChordResult(new GameResultInfo { status = 2, score = 60, getStar = 2 }));
        Assert.Equal("+2", Child.Read(Panel + "Coins/Award"));
        GoOn();
        // The practice did not have to be passed, counts as passed, and its status 2 goes
        // unchanged to the lesson and, as completed, to the service. Two stars bring two coins.
        Assert.Equal("False True 2", back);
        Assert.Equal(
            $"GET currency/add_quillo_currency currency_count=2\nGET students/play_score/{posted} score=60 getStar=2 completed=2",
            Heard());
        Leave();
    }
}
