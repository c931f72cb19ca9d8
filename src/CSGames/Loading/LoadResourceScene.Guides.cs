namespace CSGames;

// Screens that are handed the service's whole answer: the guide to a score, and the games of the question bank.
public sealed partial class LoadResourceScene
{
    /// <summary>An answer that is refused or empty is only logged; the loading screen stays.</summary>
    void AskFor(string path, Dictionary<string, string> fields, Action<JsonNode, string> answered) =>
        APIRequest.Create().Send(APIRequest.kHttpMethodGET, path, fields, (_, isSuccess, text) =>
        {
            if (this == null || !isSuccess || string.IsNullOrEmpty(text)) return;
            JsonNode answer = JsonReading.Parse(text);
            if (!answer.Has("data")) CLog.E(_tag, "ERROR：数据异常！");
            else if (answer.Int("error") != 0) CLog.E(_tag, $"{answer.Text("message")} {answer.Text("error")}");
            else answered(answer, text);
        });

    /// <summary>A score without chords has no guide, and is played as a game.</summary>
    public void loadScoreGuide(string scoreId)
    {
        string instrument = PracticeResults.Text(ApplicationData.Instance.instrumentTypeInt);
        AskFor("score/guide", new() { ["score_id"] = scoreId, ["instrument_type"] = instrument }, (answer, text) =>
        {
            if (!answer.At("data").At("chords").Items().Any())
            {
                redirectScene = "GameScene";
                loadScoreResourse(scoreId, true);
                return;
            }
            Dictionary<string, object> parameters = CSceneManager.currentParamsDict;
            foreach ((string key, string value) in _redirectParams) parameters[key] = value;
            parameters["json_data"] = text;
            OpenAtOnce();
        });
    }

    public void loadTestLibrary(string question_id, int index, string lessonId, string jumpGameId) =>
        AskFor("new_question/detail/", new() { ["question_id"] = question_id }, (answer, _) =>
        {
            bool jumps = !string.IsNullOrEmpty(jumpGameId) && jumpGameId != "nil";
            int wanted = jumps ? answer.At("data").Items().ToList().FindIndex(game => game.Text("game_id") == jumpGameId) : -1;
            QueueTest(answer, wanted < 0 ? index : wanted, lessonId);
        });

    public void LoadTestLibraryForGameID(string gameId, string questionBank, string labelOneId, int index, string lessonId)
    {
        Dictionary<string, string> fields = new() { ["game_id"] = gameId, ["questionBank"] = questionBank, ["label_one_id"] = labelOneId };
        AskFor("new_question/sing_detail", fields, (answer, _) => QueueTest(answer, index, lessonId));
    }

    void QueueTest(JsonNode answer, int index, string lessonId)
    {
        try
        {
            LessonUtil.CreateLessonPath(lessonId);
            if (answer.At("data").At(index) is not { } game)
            {
                Fail("内容为空");
                return;
            }
            int gameType = game.At("game_data").At(0).Int("game_type");
            _redirectParams["jsonData"] = answer.ToJsonString();
            _redirectParams["curIndex"] = PracticeResults.Text(index);
            _redirectParams["gameType"] = PracticeResults.Text(gameType);
            DealGameData.Instance.SetDataForGame(game, "0", gameType, true, true);
            AddGuides("0", game);
            AddBundles(gameType);
            startDownloadFile();
        }
        catch (Exception e) { CLog.Ex(_tag, e); }
    }
}
