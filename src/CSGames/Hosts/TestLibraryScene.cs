using com.quorble.Audio;

namespace CSGames;

/// <summary>Plays one question of a question bank and submits its result. The next question comes through the loading screen.</summary>
public sealed class TestLibraryScene : GameHost
{
    /// <summary>Sent when the child leaves the question bank, at its end or before.</summary>
    public const string LeftEvent = "TestLibraryScene";

    string gameId = "", questionId = "", questionBank = "", label_one_id = "";
    bool is_newSubmit, isLeaving;
    int currentIndex, choiceGameGoOnIndex = -1;
    List<JsonNode> gameDataList = [];

    protected override string Tag => "TestLibraryScene";
    protected override LittleGameMode Mode => LittleGameMode.TestLibrary;
    protected override APMode Hearing => HostSound.Hearing & ~APMode.APMode_RhythmModeFlow;
    protected override string GuideAudioHeard => "TestLibraryGuideAudio_";
    protected override SceneObject BackGroup => null;
    protected override bool Greets => true;
    protected override bool IsRun => true;
    protected override bool BacksWhenDestroyed => false;
    protected override HostKind Kind => HostKind.QuestionBank;
    protected override Transform MedalPlace => null;

    static string IdOf(JsonNode question) => question.Text("game_id") is { Length: > 0 } id ? id : question.Text("question_id");

    protected override void OnFirstFrame()
    {
        (jsonData, lessonId, materialId) = (Parameter("jsonData"), Parameter("lessonId"), Parameter("materialId"));
        (questionId, questionBank, label_one_id) = (Parameter("question_id"), Parameter("questionBank"), Parameter("labelOneName"));
        is_newSubmit = bool.TryParse(Parameter("new_submit"), out bool isNew) && isNew;
        currentIndex = Number(Parameter("curIndex"));
        string asked = CSceneManager.GetStrParams("jumpChoiceGameIndex", "-1");
        CLog.E(Tag, "选择题跳转的 题目索引：" + asked);
        int jump = Number(asked);
        choiceGameGoOnIndex = jump > 0 ? jump - 1 : jump;
        (LessonData.Instance.type, LessonData.Instance.lessonId) = (0, "0");

        gameDataList = [.. JsonReading.Parse(jsonData).At("data").Items()];
        if (gameDataList.ElementAtOrDefault(currentIndex) is not { } question)
        {
            BadMaterial.Tell(Object, $"The question bank has no question {currentIndex}.");
            return;
        }
        (gameData, gameId, gameType) = (question.AsText(), IdOf(question), GameMaterial.TypeOf(question));
        ReadGuides(question);
        initAudio();
        StartGame();
    }

    public override void showGame(int gameType, string material)
    {
        LittleGameBase.choiceGameGoOnIndex = choiceGameGoOnIndex;
        base.showGame(gameType, material);
    }

    protected override void Lend()
    {
        LittleGameBase.registerGameResultCallback(gameType, onResultCallback);
        LittleGameBase.registerMedalResultCallback(gameType, ShowMedalResultPanel);
        LittleGameBase.registerGameResultCallback_2021(gameType, onResultCallback_2021);
        LittleGameBase.registerReplayCallback(gameType, replay);
        LittleGameBase.registerPlayGuideVideoCallBack(gameType, VideoEnd, VideoStart);
    }

    protected override void OnFrame()
    {
        if (IsDeveloperKey("B")) onResultCallback(1, 1, 1, 0, 0, 0, "", "", -1, 0);
    }

    protected override void OnDestroyed()
    {
        LittleGameBase.choiceGameGoOnIndex = -1;
        base.OnDestroyed();
    }

    public void doPause() => OnPlayPause();

    public void doPlay()
    {
        if (!isPlaying) onPlayCtrlClick();
    }

    public override void onBackClick()
    {
        // A game may answer being left by asking to leave.
        if (isLeaving) return;
        isLeaving = true;
        doPause();
        if (!LeavesLate) BranchBack();
        LeaveWhenSilent();
    }

    protected override void Leave()
    {
        CSceneManager.BackScene();
        CEventManager.Instance.Send(LeftEvent);
    }

    protected override void GoOn() => WhenInFront(nextGame);

    public void nextGame()
    {
        if (isLeaving) return;
        if (gameDataList.ElementAtOrDefault(++currentIndex) is not { } question)
        {
            Leave();
            return;
        }
        LoadResourceScene.OpenInstead(new()
        {
            ["redirect"] = "TestLibraryScene",
            ["gameId"] = question.Text("game_id"),
            ["jsonData"] = jsonData,
            ["GameData"] = question.AsText(),
            ["gameType"] = Text(GameMaterial.TypeOf(question)),
            ["curIndex"] = Text(currentIndex),
            ["question_id"] = questionId,
            ["questionBank"] = questionBank,
            ["labelOneName"] = label_one_id,
        });
    }

    // Results

    public void onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int contentType, int integral)
    {
        if (!IsLoggedIn(IsEnd(mode))) return;
        // Its result has been told; this word only leads on.
        if (mode == ResultMode.Leave && isOver)
        {
            GoOn();
            return;
        }
        ResultPost post = PostOf(status, score, level, passCut, jsonData, integral);
        bool showsOwnEnd = mode != ResultMode.PostAndLeave && ShowsOwnEnd(mode);
        bool staysOpen = showsOwnEnd && mode == ResultMode.StaysOpen;
        if (staysOpen && is_newSubmit) postToNewSubmitServer(post, contentType);
        else if (staysOpen || mode is ResultMode.PanelAtOnce or ResultMode.PostOnly) postToServer(post, contentType);
        else if (showsOwnEnd) GoOn();
        else
        {
            // Without data it only says that the child goes on from a result told before.
            if (mode != ResultMode.PostAndLeave || !string.IsNullOrEmpty(jsonData)) postToServer(post, contentType);
            showResultDialog(status);
        }
    }

    public void onResultCallback_2021(GameResultInfo info)
    {
        if (!IsLoggedIn()) return;
        if (info.mode == ResultMode.Leave)
        {
            info.RunEndAct();
            if (!info.isPostToServer) GoOn();
        }
        if (info.isPostToServer) postToServer(ResultPost.OfQuestion(info), -1, info);
        else if (info.mode == ResultMode.Usual) ShowResultPanel(info);
    }

    Dictionary<string, string> FormOf(ResultPost post, int contentType)
    {
        Dictionary<string, string> form = new()
        {
            ["game_id"] = gameId,
            ["question_id"] = questionId,
            ["score"] = Text(post.score),
            ["score_level"] = Text(post.level),
            ["completed_status"] = Text(post.status),
            ["type"] = "game",
            ["index"] = Text(currentIndex),
            ["result_data"] = post.jsonData,
            ["game_type"] = Text(gameType),
            ["questionBank"] = questionBank,
            ["label_one_id"] = label_one_id,
            ["content_type"] = Text(contentType),
            ["is_can_next_question"] = post.isCanNextQuestion ? "0" : "1",
        };
        return form.Where(field => field.Key != "result_data" || !string.IsNullOrEmpty(field.Value)).ToDictionary();
    }

    /// <param name="shown">What the panel tells that follows the answer. The older form shows its end at once, or goes on.</param>
    public void postToServer(ResultPost post, int contentType, GameResultInfo shown = null)
    {
        Action<Action> show = EndRound(shown != null);
        GameDataUnUploadManager.Post("new_question/submit/", FormOf(post, contentType), (_, isSuccess, text) =>
        {
            PanelManager.HideToast();
            if (this == null || shown == null) return;
            coins.Take(APIRequest.AnswerOf(isSuccess, text).At("data"));
            show(() =>
            {
                if (this != null) ShowResultPanel(shown);
            });
        });
    }

    public void postToNewSubmitServer(ResultPost post, int contentType)
    {
        Toast("请稍等。。", 2);
        var form = FormOf(post, contentType).Where(field => field.Key is not ("question_id" or "index" or "is_can_next_question"));
        GameDataUnUploadManager.Post("new_question/sing_submit/", form.ToDictionary(), (_, _, _) => PanelManager.HideToast());
    }

    public void showResultDialog(int status)
    {
        if (isLeaving) return;
        (WordsFor(status) with { GoOnText = status == 0 ? "继续" : "跳过" }).ShowWords(DialogName, Transform.Parent);
    }

    public void ShowResultPanel(GameResultInfo info) => (PanelOf(info) with { Shown = info.OnShowResultComplete }).Show();
}
