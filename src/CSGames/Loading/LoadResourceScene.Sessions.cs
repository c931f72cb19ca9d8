namespace CSGames;

// Screens whose materials come with the request. What cannot be read ends in the tip of the first frame.
public sealed partial class LoadResourceScene
{
    const string BadScoreLink = "曲谱连接有误 ";
    const int NoteReadingGame = 99, AnyGame = -1, SightSingingHost = -3;

    static JsonArray MaterialsOf(JsonNode answer) => answer.At("data").At("materials") as JsonArray;

    /// <summary>Games look for their files in the folder of the current lesson, or without one in that of "0".</summary>
    static string FolderOf(string lessonId) => lessonId == "" ? "0" : lessonId;

    static string EnterLesson()
    {
        string lessonId = FolderOf(Parameter("lessonId"));
        (LessonData.Instance.type, LessonData.Instance.lessonId) = (0, lessonId);
        LessonUtil.CreateLessonPath(lessonId);
        return lessonId;
    }

    void DownloadWithScene()
    {
        dealBundlesSceneLoad(redirectScene);
        startDownloadFile();
    }

    void PrepareChallenge()
    {
        LoadNextGameData.isChallenge = true;
        JsonArray materials = MaterialsOf(Document("jsonData"));
        string lessonId = EnterLesson();
        _redirectParams["GameData"] = materials.At(0).AsText();
        // Each game is played as one of its own lesson, and looks for its files there.
        foreach (JsonNode material in materials.Items()) dealResource(FolderOf(material.Text("lesson_id", lessonId)), material);
        DownloadWithScene();
    }

    void PrepareVideoHomework()
    {
        Platform.NeverSleep = true;
        CLog.i(_tag, "不息屏");
        JsonNode stage = Document("jsonData");
        string lessonId = EnterLesson();
        _redirectParams["GameData"] = MaterialsOf(stage).At(Number("materialIndex")).AsText();
        foreach (JsonNode material in MaterialsOf(stage).Items()) dealResource(lessonId, material);
        DealGameData.Instance.SetDataForGame(stage, lessonId, AnyGame, true, true);
        DownloadWithScene();
    }

    void PrepareShow()
    {
        TurnToLandscape();
        if (Parameter("data_type") == "0")
        {
            // The files were fetched with the show; another lesson may have been opened since.
            if (Parameter("lessonId") != "") EnterLesson();
            OpenAtOnce();
            return;
        }
        CLog.i(_tag, "loadResource jsonData = " + Parameter("jsonData"));
        JsonNode level = Document("jsonData").At("data").At("data").At(Number("select_index"));
        _redirectParams["GameData"] = level.AsText();
        dealMiniGameResource(EnterLesson(), level);
        AddBundles(level.Int("game_type"));
        startDownloadFile();
    }

    /// <summary>Null after the tip, when there is none.</summary>
    JsonNode QueueGameBundles()
    {
        if (Parameter("gameData") == "")
        {
            Fail(BadScoreLink);
            return null;
        }
        JsonNode answer = Document("gameData");
        foreach (JsonNode material in MaterialsOf(answer).Items()) AddBundles(material.Int("game_type"));
        return answer;
    }

    void PrepareSightSinging()
    {
        if (QueueGameBundles() is not { } answer) return;
        DealGameData.Instance.SetDataForGame(answer, EnterLesson(), AnyGame, true, true);
        AddBundles(NoteReadingGame);
        AddBundles(SightSingingHost);
        startDownloadFile();
    }

    void PrepareKeyboardAndBells()
    {
        if (QueueGameBundles() is not { } answer) return;
        string lessonId = EnterLesson();
        JsonNode data = new GameMaterial(MaterialsOf(answer).At(0)).Entry;
        Add(lessonId, data, DFileType.Other, "bgMusic", "bgt", "startmusic", "startmusic1");
        foreach (JsonNode part in data.At("parts").Items())
        {
            Add(lessonId, part, DFileType.Other, "audio_url");
            Add(lessonId, part.At("data"), DFileType.Other, "slow_bgMusic");
        }
        DownloadWithScene();
    }

    void PrepareScorePictures()
    {
        if (Parameter("bgtUrl") == "")
        {
            Fail(BadScoreLink);
            return;
        }
        StavePracticeData practice = StavePracticeData.Instance;
        string score = addDownloadBgt(Parameter("bgtUrl"));
        // Another score does not go by the name of the one before.
        if (score != practice.bgt_url) (practice.scoreId, practice.scoreName) = ("", "");
        (practice.bgt_url, practice.mp3_url2) = (score, addDownloadAudio(Parameter("musicUrl")));
        (practice.bg_Url, practice.cursor_Url, practice.bg_frame_Url) =
            (Parameter("bgUrl"), Parameter("cursorUrl"), Parameter("bgFrameUrl"));
        DownloadWithScore();
    }
}
