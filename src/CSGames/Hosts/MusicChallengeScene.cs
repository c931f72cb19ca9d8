namespace CSGames;

/// <summary>Plays the games that <see cref="LoadNextGameData"/> gives it, posts each result and ends with the challenge's panel.</summary>
public sealed partial class MusicChallengeScene : GameHost
{
    /// <summary>Selects the newer result panel.</summary>
    public static bool is22DemandPanel;

    static MusicChallengeScene() => FrameLoop.Beginning += () => is22DemandPanel = false;

    public Text gameIdText;
    /// <summary>Answers false when no game is left.</summary>
    public Func<bool> OnStartNext;
    public Action<bool> onAnalyCallback;
    [NotCopied] public GameResultInfo currGameResultInfo;

    readonly List<VideoInfo> videoInfoList = [];
    bool hasPlayed;
    /// <summary>Games so far, also those that could not be played.</summary>
    int gamesOpened;
    string isLevelExam = "", courseID = "", subName = "";

    protected override string Tag => "MusicChallengeScene";
    protected override SceneObject BackGroup => null;
    protected override bool CountsAllGames => true;

    protected override void OnCreated()
    {
        base.OnCreated();
        (isLevelExam, courseID, subName) = (Parameter("isLevelExam"), Parameter("courseId"), Parameter("sub_name"));
    }

    public void SetData(string game_data, string lesson_id, string material_id, string game_type)
    {
        (jsonData, type) = (Parameter("jsonData"), Parameter("type"));
        (gameData, lessonId, materialId) = (game_data, lesson_id, material_id);
        if (game_type != "") gameType = Number(game_type);
        (LessonData.Instance.type, LessonData.Instance.lessonId) = (0, lessonId);
        ReadGuides(JsonReading.Parse(gameData));
        // The game before lets go of the ear before it is opened for this one.
        LittleGameBase.HideAll(false);
        initAudio();
        gamesOpened++;
        currGameResultInfo = null;
        StartGame();
        hasPlayed |= HasGame;
    }

    protected override void GoOn() => LittleGameBase.ShowWhenRead(gameType, () => WhenInFront(() =>
    {
        if (OnStartNext == null || OnStartNext()) return;
        SceneObject ended = currGameResultInfo?.currentGameObject;
        if (ended != null) ended.Active = false;
        if (hasPlayed)
            ShowChallengeResultPanel(currGameResultInfo is { lessonId: not 0 } info ? info.lessonId : Number(LessonData.Instance.lessonId));
        else Leave();
    }));

    protected override void Lend()
    {
        LittleGameBase.registerGameResultCallback(gameType, onResultCallback);
        LittleGameBase.registerGameResultCallback2(gameType, onResultCallback_New);
        LittleGameBase.registerGameResultCallback_2021(gameType, onResultCallback_2021);
        // The next game may be on show by then.
        (string played, Dictionary<string, string> own) = (materialId, HomeworkOwn);
        LittleGameBase.RegisterLateResult(gameType, info => Send(ResultPost.Of(info), info.postToServerId ?? played, own));
        LittleGameBase.registerVideoInfoCallBack(gameType, AddVideoInfo);
        LittleGameBase.registerMedalResultCallback(gameType, ShowMedalResultPanel);
        LittleGameBase.registerReplayCallback(gameType, replay);
        LittleGameBase.registerPostToServerCallback(gameType, (status, score, level, passCut, _, _, json, integral, id, endAct, _) =>
            postToServer(PostOf(status, score, level, passCut, json, integral) with { id = id, answer = endAct }));
        LittleGameBase.NextCallBack(gameType, GoOn);
        LittleGameBase.registerSetPlayingStatusCallback(gameType, SetPlayingStatusCallBack);
        LittleGameBase.registerPlayGuideVideoCallBack(gameType, VideoEnd, VideoStart);
    }

    protected override void OnFrame()
    {
        if (IsDeveloperKey("B")) onResultCallback(1, 1, 1, 1, 1, 0, "", "", -1, 0);
    }

    /// <summary>Whether somebody waited to take over from this game.</summary>
    internal bool HandOver(bool isFinished)
    {
        Action<bool> waiting = onAnalyCallback;
        onAnalyCallback = null;
        waiting?.Invoke(isFinished);
        return waiting != null;
    }

    public override void onBackClick()
    {
        BranchPause();
        if (HandOver(false)) return;
        ScriptGlobals.Raise("isLevelExamBack");
        LeaveWhenSilent();
    }

    /// <summary>The loading screen has gone with this one, so no further step back is taken.</summary>
    public override void BranchBack() => LoadNextGameData.isChallenge = false;

    public void AddVideoInfo(int gameId, VideoInfo info)
    {
        if (info.gameId == -1) info.gameId = gameId;
        CLog.E(Tag, "添加视频信息：" + info.name);
        videoInfoList.Add(info);
    }

    public string VideoInfoToJson() =>
        videoInfoList.Count == 0 ? "" : new JsonArray([.. videoInfoList.Select(video => video.ToJson())]).ToJsonString();

    public void ShowChallengeResultPanel(int lessonId)
    {
        // A film that was recorded anew, or that the teacher has, is gone.
        videoInfoList.RemoveAll(video => !File.Exists(video.path));
        Dictionary<object, object> table = new()
        {
            ["lesson_id"] = lessonId,
            ["backAct"] = (Action)LeaveFinished,
            ["video_count"] = videoInfoList.Count,
            ["video_json"] = VideoInfoToJson(),
        };
        if (!is22DemandPanel) PanelManager.ShowPanel("ChallengeResultPanel", null, table);
        else if (isLevelExam == "") PanelManager.ShowPanel("ChallengeResultPanel22", null, table);
        else PanelManager.ShowPanel("LevelExaminationCompletePanel", null, new Dictionary<object, object>
        {
            ["firstType"] = 1,
            ["lesson_id"] = lessonId,
            ["course_id"] = courseID,
            ["sub_name"] = subName,
            ["endCallback"] = (Action<string>)(report =>
            {
                (table["reprot_card"], table["isLevelExam"]) = (report, 1);
                PanelManager.ShowPanel("ChallengeResultPanel22", null, table);
            }),
        });
    }

    void LeaveFinished()
    {
        if (isLevelExam != "")
        {
            ScriptGlobals.Raise("isLevelExamBack");
            ScriptGlobals.Raise("isNeedLevelRefrushData");
        }
        Leave();
    }

    public void showResultDialog(int status) =>
        LittleGameBase.ShowWhenRead(gameType, () => WordsFor(status).ShowWords(DialogName));
}
