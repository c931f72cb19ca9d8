/*
 * Runs one game as homework, from the scene's parameters to the reaction to its result.
 * OnFirstFrame reads parameters and material, then starts the game; Lend registers this scene's
 * handlers under gameType so that the game can report back. A result arrives through one of the
 * onResultCallback forms, which post it, show a panel or leave, depending on its mode and flags.
 * Where a panel has to wait for the service, it hangs on the post's answer. Follow lets a paused
 * game resume once the screen recorder's decision is made.
 */
namespace CSGames;

/// <summary>Plays a game as homework: its result goes to the service, earns coins and is shown.</summary>
public sealed partial class HomeWorkScene : RewardingHost
{
    protected override string Tag => "HomeWorkScene";
    protected override HostKind Kind => HostKind.Homework;

    readonly BITResource curBitResource = new();
    bool isJob;
    string resultSuccessImageUrl = "", resultFailImageUrl = "";
    /// <summary>Actions of the record-tip panel.</summary>
    public Action onThinkAgain, onBeginRecord;

    /// <summary>
    /// A recorded homework may not start while an earlier recording still waits for its upload.
    /// </summary>
    protected override bool MayPlay => IsUploadJobVideo();
    protected override float StartDelay => 0.2f;
    /// <summary>What its game is told. Another host's mode tries a game without that host.</summary>
    public LittleGameMode HostingMode { get; set; } = LittleGameMode.Homework;
    protected override LittleGameMode Mode => HostingMode;

    /// <summary>
    /// The order matters: the parameters come first because the material, the log and the handlers
    /// are based on them, and the game starts last, when voices, guides and sound are ready.
    /// </summary>
    protected override void OnFirstFrame()
    {
        Platform.NeverSleep = true;
        (jsonData, gameData, type) = (Parameter("jsonData"), Parameter("GameData"), Parameter("type"));
        (lessonId, materialId, gameType) = (Parameter("lessonId"), Parameter("materialId"), Number(Parameter("gameType")));
        CLog.i(Tag, "GameType:_" + gameType + "  " + gameData);
        if (Get<Image>() is Image background) background.Enabled = !Row.CoversHost;
        // Coins are counted per day in this edition, so the day's state is asked for before a
        // result can need it.
        if (IsStandard) GetCurrencyInfo();
        (LessonData.Instance.type, LessonData.Instance.lessonId) = (0, lessonId);
        ReadVoices();
        ReadMaterial(JsonReading.Parse(gameData));
        initAudio();
        StartGame();
    }

    void ReadMaterial(JsonNode material)
    {
        if (material == null) CLog.Ex(Tag, "数据解析错误");
        ReadGuides(material);
        // Until this is read isJob is false, and IsUploadJobVideo would report that nothing is
        // waiting.
        isJob = material.At("property").Flag("is_job");
        resultSuccessImageUrl = material.At("game_group").Text("result_success_image_name");
        resultFailImageUrl = material.At("game_group").Text("result_fail_image_name");
    }

    /// <summary>
    /// Handlers are filed under gameType, so it must be set before this runs.
    /// </summary>
    protected override void Lend()
    {
        LittleGameBase.SetOnPlayCtrlClick(gameType, onPlayCtrlClick);
        LittleGameBase.SetBitResource(gameType, curBitResource);
        LittleGameBase.NextCallBack(gameType, GoOn);
        LittleGameBase.registerGameResultCallback(gameType, onResultCallback);
        LittleGameBase.registerGameResultCallback2(gameType, onResultCallback_New);
        LittleGameBase.registerGameResultCallback_2021(gameType, onResultCallback_2021);
        LittleGameBase.registerGameResultCallbackNormal(gameType, onResultCallbackNormal);
        // A late result carries its own material id, because the host may have moved on to another
        // one by then.
        LittleGameBase.RegisterLateResult(gameType, info =>
            postToServer(ResultPost.OfQuestion(info) with { id = info.postToServerId }));
        LittleGameBase.registerMedalResultCallback(gameType, ShowMedalResultPanel);
        LittleGameBase.registerReplayCallback(gameType, replay);
        LittleGameBase.registerSetPlayingStatusCallback(gameType, SetPlayingStatusCallBack);
        LittleGameBase.registerPlayGuideVideoCallBack(gameType, VideoEnd, VideoStart);
    }

    protected override void Lent() => LittleGameBase.registerSetPlayOrPauseState(gameType, SetPlayOrPauseState);

    protected override void GoOn() => Leave();

    public override void Follow(bool isInFront)
    {
        // The callback can come long after this call, so it checks again that the scene lives and
        // that its game is paused.
        if (isInFront) ScreenRecorder.WaitForDecision(() =>
        {
            CLog.E(Tag, "HomeWorkScene:------AddRecordScreenCallBack");
            // One that plays already would begin a second time.
            if (this != null && LittleGameBase.GetCurrGame(gameType) is { IsPaused: true }) Resume();
        });
        else
        {
            // Out of front the scene must not resume a game, so the waiting ends here.
            ScreenRecorder.StopWaiting();
            CLog.E(Tag, "HomeWorkScene:------RemoveRecordScreenCallBack");
        }
        base.Follow(isInFront);
    }

    protected override void OnDestroyed()
    {
        // A later game that records would wait for this scene to start it.
        ScreenRecorder.StopWaiting();
        base.OnDestroyed();
    }

    // A recorded homework that still waits for its upload comes first.

    /// <summary>True when none is waiting.</summary>
    public bool IsUploadJobVideo() => !isJob || !LittleGameBase.FindJobVideo();

    public void DelectJobVideo() => LittleGameBase.DeleteJobVideo();

    // Posting

    protected override void OnPostAnswered(JsonNode data)
    {
        // The coin display gives way to a medal, which counts when both its address and its flag
        // are present.
        bool hasMedal = data.Text("medal_url") != "" && data.Flag("medal_stat");
        if (coins.Won.Total >= 1 && !hasMedal) ShowIntegral();
    }

    void ShowIntegral() => LittleGameBase.registerShowIntegralCallBack(gameType, coins.Won.Total, coins.Won.Won, coins.Won.IsSettled);

    protected override void OnFrame()
    {
        // Simulates a result for testing: status, score, level, both cuts and mode are 1,
        // showIntegralTime is -1 and integral is 0.
        if (IsDeveloperKey("B")) onResultCallback(1, 1, 1, 1, 1, 1, "", "", -1, 0);
    }

    protected override void OnBackButton()
    {
        // The script's practice state is reset before leaving: index -1 and no next question.
        // Without that table the scene is left all the same.
        if (ScriptGlobals.Table?["practiceData"] is LuaTable practice)
        {
            practice["currentIndex"] = -1;
            practice["isCanNext"] = false;
            CLog.E(Tag, $"currentIndex:{practice["currentIndex"]} isCanNext:{practice["isCanNext"]}");
        }
        else CLog.E(Tag, "practiceTabel 是空的");
        onBackClick();
    }

    public override void replay()
    {
        // A leftover recording would keep MayPlay false for a recorded homework, so it is deleted
        // before the replay begins.
        DelectJobVideo();
        base.replay();
    }

    // Results, by the form that a game reports them in

    public void onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int showIntegralTime, int integral)
    {
        // Stops here without a login, so nothing is posted or shown. The mode decides what the
        // check is told about the end of the game.
        if (!IsLoggedIn(IsEnd(mode))) return;
        ResultPost post = PostOf(status, score, level, passCut, jsonData, integral) with { showIntegralTime = showIntegralTime };
        // This form reports no more than a status to the panel; score and level go to the service.
        void ShowPanel() => ShowResultPanel(new GameResultInfo { status = status });
        switch (mode)
        {
            // The panel opens first and does not wait for the service, unlike the modes that put
            // it in the post's answer.
            case ResultMode.PanelAtOnce:
                ShowPanel();
                postToServer(post);
                break;
            case ResultMode.Leave:
                onBackClick();
                break;
            case ResultMode.PostAndLeave:
                // The post goes out before the scene is left, since leaving may end it.
                postToServer(post);
                onBackClick();
                break;
            case ResultMode.PostOnly or ResultMode.PostOrGoOn:
                postToServer(post);
                break;
            case ResultMode.WithPanel or ResultMode.HomeworkPanel:
                // The panel hangs on the answer, so it opens after the coins are known. The id is
                // the host's own material.
                postToServer(post with { id = materialId, answer = (_, _) => ShowPanel() });
                break;
            default:
                PostOldForm(mode, post, ShowPanel);
                break;
        }
    }

    public void onResultCallback_2021(GameResultInfo info)
    {
        if (!IsLoggedIn()) return;
        // This branch does not end the method: a result with mode Leave, isCanNext and
        // isPostToServer leaves, runs its end action and is then still posted.
        if (info.mode == ResultMode.Leave)
        {
            // One that is not posted only says that the game is over.
            if (info.isCanNext || !info.isPostToServer) onBackClick();
            info.RunEndAct();
        }
        if (info.isPostToServer)
            postToServer(ResultPost.OfQuestion(info) with
            {
                id = info.postToServerId,
                answer = (_, _) => ShowResultPanel(info),
            });
        else if (info.mode == ResultMode.Usual)
        {
            // Without a post nothing else marks the game as over. The panel waits until
            // ShowWhenRead lets it open.
            isOver = true;
            LittleGameBase.ShowWhenRead(gameType, () => ShowResultPanel(info));
        }
    }

    public void onResultCallback_New(GameResultInfo info)
    {
        if (info == null || !IsLoggedIn()) return;
        // With another question to follow, the result goes straight on to ResultSwitch and is not
        // posted from here.
        if (info.isPostToServer && info.isCanNextQuestion) ResultSwitch(info);
        else if (info.isPostToServer)
            postToServer(ResultPost.Of(info) with
            {
                id = info.postToServerId,
                isShowButton = info.isShowButton,
                answer = (answer, _) => ShowMedal(answer, () => ResultSwitch(info))
            });
        else if (info.isShowDefaultPanel)
        {
            ShowResultPanel(new GameResultInfo { status = info.status });
            info.RunEndAct();
        }
        else
        {
            // The end action runs before leaving, while the scene is still there.
            info.RunEndAct();
            if (info.isCanNext) onBackClick();
        }
    }

    /// <summary>
    /// The default panel wins over leaving: with both flags set the panel opens and the scene
    /// stays. The end action and the coin display follow in either case.
    /// </summary>
    public void ResultSwitch(GameResultInfo info)
    {
        if (info == null) return;
        if (info.isShowDefaultPanel) ShowResultPanel(new GameResultInfo { status = info.status });
        else if (info.isCanNext) onBackClick();
        info.RunEndAct();
        ShowIntegral();
    }

    public void onResultCallbackNormal(GameResultInfo info)
    {
        void ShowOrLeave()
        {
            if (info.isCanShowResultPanel) ShowResultPanel(info); else onBackClick();
        }
        // With a post, the choice between panel and leaving waits for the answer; without one it
        // is made at once.
        if (info.isPostToServer) postToServer(ResultPost.Of(info) with { answer = (_, _) => ShowOrLeave() });
        else ShowOrLeave();
    }
}
