/*
 * Plays the river crossing and the dance line inside a lesson, a challenge and a mini game, where
 * the host and not the game decides what follows a result. Materials are copied from the
 * catalogue's samples, given new ids and put into the host's data. The crossings are then finished
 * by a shortcut, while the dance is really danced or left to fall. The journal shows which results
 * were reported, and the screen shows whether the host went on.
 */
using System.Text.Json.Nodes;
using CrossTheRiver;
using CSAppScripts;
using CSGames;
using DanceLineGame;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Games;

// The crossing and the dance line in a lesson and in a challenge.
public sealed partial class CrossingTests
{
    /// <summary>
    /// The clone is needed because a node that still belongs to the sample's tree cannot be added
    /// to another. The id comes back as the last part of the path of each play_score post, which
    /// tells the games apart.
    /// </summary>
    static JsonNode MaterialOf(int gameType, int id)
    {
        JsonNode material = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(gameType).File))["data"]["materials"][0].DeepClone();
        material["id"] = id;
        return material;
    }

    /// <summary>The sample's pitch scene alone.</summary>
    static JsonNode ShortCrossing(int id)
    {
        JsonNode material = MaterialOf(122, id);
        material["game_group"]["game_data"][0]["material_data"][0]["games"].AsArray().RemoveAt(1);
        return material;
    }

    /// <summary>
    /// Finishes the current scene only, so a crossing with two scenes needs two calls. The shortcut
    /// must wait for the boxes, since the scene is not ready before.
    /// </summary>
    void CompleteFast()
    {
        WaitForBoxes();
        room.TakePicture("hosted " + CSceneManager.GetCurrentScene().Name);
        SceneObject.FindComponent<GRhythm_CrossTheRiver>().currScene.test_FastComplete(false);
    }

    /// <summary>
    /// The button is found first and tapped 1.5 seconds later, which gives the panel time to
    /// settle.
    /// </summary>
    void GoOnInLesson()
    {
        Child.Find(Panel + "/View/Continue");
        Child.Wait(1.5f);
        Child.Tap(Panel + "/View/Continue");
        Child.Wait(0.5f);
    }

    [Fact]
    public void A_lesson_plays_a_crossing_a_dance_and_another_crossing()
    {
        Enter();
        JsonNode lesson = JsonNode.Parse(File.ReadAllText(Path.Combine(PackagedContent.Root, "tests", "Lessons", "lesson.json")));
        JsonArray resources = [], events = [];
        // Resources and events are linked by the number i + 1. The events lie at 2000, 4000 and
        // 6000, so the three games follow one another in the lesson.
        foreach ((int i, JsonNode game) in ((JsonNode[])[MaterialOf(122, 1), MaterialOf(37, 2), ShortCrossing(3)]).Index())
        {
            var data = new JsonObject { ["url"] = game };
            resources.Add(new JsonObject
            {
                ["id"] = i + 1,
                ["name"] = "游戏",
                ["type"] = 26,
                ["sub_type"] = (int)game["game_type"],
                ["data"] = data,
            });
            events.Add(new JsonObject { ["time"] = 2000 * (i + 1), ["type"] = 12, ["resourceId"] = i + 1, ["subType"] = 1 });
        }
        lesson["data"]["event_data"] = new JsonObject { ["resources"] = resources, ["events"] = events };
        Directory.CreateDirectory(LessonFolder + "lessons");
        File.WriteAllText(LessonFolder + "lessons/122.json", lesson.ToJsonString());
        room.Service.AddAnswers(Path.TrimEndingDirectorySeparator(LessonFolder));
        // A static setting that gives the lesson's video a length without a real film. It is taken
        // back in the finally block, or later tests would keep it.
        VideoPlayer.BlankLength = _ => 24;
        try
        {
            LessonCatalog.Open("122");
            CompleteFast();
            // The first scene's result is in, but the second is still to come. Pressing play at
            // this moment must not leave the crossing paused.
            Child.WaitUntil(() => room.Journal.For("play_score").Length == 1, "first result");
            // A lesson that is paused behind a result goes on with the next question.
            SceneObject.FindComponent<LessonPlayer>().OnPlayButtonClick();
            Child.GoOn();
            Assert.False(SceneObject.FindComponent<GRhythm_CrossTheRiver>().IsPaused);
            Child.Wait(5);
            Assert.Equal("2/2", Child.Read("m_gameProgressText"));
            CompleteFast();
            GoOnInLesson();
            Child.Find("ResultPage/ResultButton");
            Child.Wait(1.5f);
            room.TakePicture("fallen in a lesson");
            Child.Tap("ResultPage/ResultButton");
            DanceLine.Dance(Child, pauseButton: null);
            GoOnInLesson();
            // The dance has to be gone before the next crossing is finished.
            Assert.Null(SceneObject.Find("HeroLine"));
            CompleteFast();
            GoOnInLesson();
            // The full crossing reports once per scene, the dance once for the fall and once for
            // the success, and the short crossing once.
            Assert.Equal(["1", "1", "2", "2", "3"], room.Journal.For("play_score").Select(post => post.Path.Split('/')[^1]));
            // The rest of the 24 second video runs out, and then the lesson shows a last panel of
            // its own.
            Child.Wait(20);
            GoOnInLesson();
            Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
            Assert.Empty(room.Faults);
        }
        finally { VideoPlayer.BlankLength = null; }
    }

    [Fact]
    public void A_challenge_goes_on_after_a_crossing()
    {
        Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(0, "音乐大挑战").File));
        sample["data"]["materials"][0] = ShortCrossing(9101);
        // The sample names its service by a placeholder, which has to become the local address
        // before the text is handed over.
        string text = sample.ToJsonString().Replace("${base}", CSAdapter.CommParameterAdapter.LocalService);
        GameCatalog.Open(0, "音乐大挑战", new Dictionary<string, object> { ["jsonData"] = text });
        CompleteFast();
        Child.WaitUntil(() => Child.Read("Position") == "2/3", "second game");
        Assert.Single(room.Journal.For("play_score"));
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_fall_in_a_mini_game_is_a_failure_and_shows_no_page()
    {
        Enter();
        GameCatalog.Open(37);
        room.HostAs(LittleGameMode.MiniGame, 37);
        Child.Find("countdown");
        List<(int, int, int)> results = [];
        DanceLineGameController.Instance.registerGameResultCallback((status, _, _, _, _, mode, _, _, _, integral) =>
            results.Add((status, mode, integral)));
        // Nobody taps, so the line falls within these seconds. The list must then hold exactly one
        // result, and the page that a lesson shows after a fall must be missing.
        Child.Wait(7);
        Assert.Equal([(2, -1, 0)], results);
        Assert.False(Child.Sees("ResultPage"));
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }
}
