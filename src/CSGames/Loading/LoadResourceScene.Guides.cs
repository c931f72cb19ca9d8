/*
 * Asks the service for material and hands its JSON answer on to the screen that will show it.
 * AskFor sends each request and sorts out failures, so the callbacks see only agreed answers that
 * have data. A score guide opens straight away with the answer text, or falls back to another
 * score screen. Bank games and questions first queue their files and then call startDownloadFile.
 */
namespace CSGames;

// Screens that are handed the service's whole answer: the guide to a score, and the games of the question bank.
public sealed partial class LoadResourceScene
{
    void AskFor(string path, Dictionary<string, string> fields, Action<JsonNode, string> answered) =>
        Ask().Send(APIRequest.kHttpMethodGET, path, fields, (_, isSuccess, text) =>
        {
            // Drops an answer that arrives after this component is gone.
            if (this == null) return;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            if (!APIRequest.IsAgreed(answer)) Fail(APIRequest.FaultOf(answer));
            else if (!answer.Has("data")) Fail("内容为空");
            else answered(answer, text);
        });

    /// <summary>A score without chords has no guide, and is played as a game, or in numbers where there is no such screen.</summary>
    public void loadScoreGuide(string scoreId)
    {
        string instrument = PracticeResults.Text(ApplicationData.Instance.instrumentTypeInt);
        AskFor("score/guide", new() { ["score_id"] = scoreId, ["instrument_type"] = instrument }, (answer, text) =>
        {
            // The choice of screen must be made before loadScoreResourse takes over; the guide's
            // answer is not used any further.
            if (!answer.At("data").At("chords").Items().Any())
            {
                redirectScene = Scenes.Has("GameScene") ? "GameScene" : "NumberedScoreScene";
                loadScoreResourse(scoreId, true);
                return;
            }
            // The scene's own parameters are kept, and those collected for the redirect overwrite
            // equal keys. json_data is set last, so the fresh answer wins over both.
            Dictionary<string, object> parameters = CSceneManager.currentParamsDict;
            foreach ((string key, string value) in _redirectParams) parameters[key] = value;
            parameters["json_data"] = text;
            OpenAtOnce();
        });
    }

    public void loadTestLibrary(string question_id, int index, string lessonId, string jumpGameId) =>
        AskFor("new_question/detail/", new() { ["question_id"] = question_id }, (answer, _) =>
        {
            // Null, empty text and the word "nil" all mean that no particular game is wanted.
            bool jumps = !string.IsNullOrEmpty(jumpGameId) && jumpGameId != "nil";
            // Turns the game id into a position. Among games a, b and c, a jump to b gives 1; an
            // id that is not found gives -1, and the caller's index is used.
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
        // The answer may lack what a game needs; an exception while reading it then ends in a
        // message instead of a screen that waits on.
        try
        {
            LessonUtil.CreateLessonPath(lessonId);
            if (answer.At("data").At(index) is not { } game)
            {
                Fail("内容为空");
                return;
            }
            int gameType = GameMaterial.TypeOf(game);
            // These three values are what PrepareTest looks for, so a screen given them can queue
            // the same game again without asking the service.
            _redirectParams["jsonData"] = answer.ToJsonString();
            _redirectParams["curIndex"] = PracticeResults.Text(index);
            _redirectParams["gameType"] = PracticeResults.Text(gameType);
            QueueTestGame(game, gameType);
        }
        catch (Exception e)
        {
            CLog.Ex(_tag, e);
            Fail(CannotOpen);
        }
    }

    /// <summary>
    /// Bank games share the folder "0", whatever lesson they were opened from. The download starts
    /// last, when data, guides and bundles have all been queued.
    /// </summary>
    void QueueTestGame(JsonNode game, int gameType)
    {
        LessonUtil.CreateLessonPath("0");
        DealGameData.Instance.SetDataForGame(game, "0", gameType, true, true);
        AddGuides("0", game);
        AddBundles(gameType);
        startDownloadFile();
    }

    void PrepareTest()
    {
        (LessonData.Instance.type, LessonData.Instance.lessonId) = (0, "0");
        string lessonId = Parameter("lessonId");
        // A document passed along is used first and needs no request. Otherwise a game_id asks for
        // that game, and without one the question_id is looked up.
        if (Parameter("jsonData") != "") QueueTestGame(Document("jsonData").At("data").At(Number("curIndex")), Number("gameType"));
        else if (Parameter("game_id") == "") loadTestLibrary(Parameter("question_id"), 0, lessonId, Parameter("jumpGameId"));
        else LoadTestLibraryForGameID(Parameter("game_id"), Parameter("questionBank"), Parameter("labelOneName"), 0, lessonId);
    }

    // Questions that are no games

    void PrepareQuestionBank()
    {
        // Without ids there is nothing to ask for, so the user is taken back at once.
        if (CSceneManager.GetParams("questionIds") is not { } ids)
        {
            BackScene();
            return;
        }
        QuestionBankScene.exam_type = Number("exam_type");
        loadQuestionBankResource(ids, Parameter("is_mock") == "1");
    }

    public void loadQuestionBankResource(string materialId, bool is_mock)
    {
        // The query is already part of the path, hence no fields below. The ids are escaped, so a
        // comma in them becomes %2C.
        string path = is_mock ? "mock/get_mock/?mock_id=" : "question/get_material/?question_ids=";
        AskFor(path + Uri.EscapeDataString(materialId), null, (answer, text) =>
        {
            QuestionBankScene.questionString = text;
            // A mock exam wraps its questions in mock_material, while the plain answer holds them
            // directly in data.
            JsonNode questions = is_mock ? answer.At("data").At("mock_material") : answer.At("data");
            foreach (JsonNode question in questions.Items()) AddQuestionFiles(question.Text("question_id"), question.At("data"));
            startDownloadFile();
        });
    }

    /// <summary>
    /// Collects addresses from the fixed fields, the answer's audio, the question and its options,
    /// and queues each as an ordinary file.
    /// </summary>
    void AddQuestionFiles(string questionId, JsonNode data)
    {
        string[] keys = ["topic_voice", "music_img", "music_img1", "bgt", "music_file", "count_down_voice", "voice2"];
        // The question and its options are words or addresses.
        IEnumerable<string> pictures = data.At("options").Items()
            .Select(option => option.AsText())
            .Prepend(data.Text("topic_main"))
            .Where(WebCall.IsWebAddress);
        // AddQuestionResToDownList answers with empty text for a missing address or a file already
        // there, so Need gets a path only for a file that has just been queued.
        foreach (string url in keys.Select(key => data.Text(key)).Append(data.At("answer_detail").Text("audio")).Concat(pictures))
            Need(AddQuestionResToDownList(questionId, url, false));
    }
}
