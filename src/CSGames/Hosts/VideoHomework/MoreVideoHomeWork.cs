namespace CSGames;

/// <summary>
/// Hosts the show game of one window of the video homework. The layer around it films; leaving only hides the game's area.
/// </summary>
public sealed class MoreVideoHomeWork : RewardingHost, IShowCaptureHost
{
    const string CapturePanel = "VideoCaptureResultPanel", PleaseWait = "请稍等。。", ToFilm = "看录像";

    [NotCopied] public Action onRecordEnd { private get; set; }
    [NotCopied] public Action OnReplayCapture { private get; set; }
    [NotCopied] public Action OnCompleteCapture { private get; set; }
    [NotCopied] public Action onBackGameRefresh { private get; set; }
    [NotCopied] public Action onStartCapture { private get; set; }
    [NotCopied] public Action onPauseCapture { private get; set; }
    [NotCopied] public Action onStopCapture { private get; set; }
    [NotCopied] public Action<bool> onSetGameStatus { private get; set; }
    public Action OnPlayGame => LittleGameBase.registerPlayGameCallBack;
    [NotCopied] public GameResultInfo gameResultInfo { get; private set; }

    /// <summary>Hears when the game shows its points, and how many.</summary>
    public Action<int, int> onGetIntegralAction;
    /// <summary>Points as the layer's report was answered: all, and those just won.</summary>
    public int curIntegralCount, addintegrallCount;
    public bool isHaveIntegral, isInitAudio;

    bool isCaptureComplete;
    SceneObject videoCaptureResultPanelObj;

    protected override string Tag => "MoreVideoHomeWork";
    protected override EHttpMethod PostMethod => APIRequest.kHttpMethodGET;
    protected override int LeastAward => 0;
    protected override HostKind Kind => HostKind.Stage;

    public void InitAudio()
    {
        if (!isInitAudio) initAudio();
        isInitAudio = true;
    }

    public void setCtrlClickUIState(bool isPlay) => SetPlayOrPauseState(isPlay);

    public void SetData(string lessonId, int selectedId)
    {
        (this.lessonId, jsonData) = (lessonId ?? "", Parameter("jsonData"));
        JsonNode materials = JsonReading.Parse(jsonData).At("data").At("materials");
        JsonNode material = selectedId < 0 ? materials.At(0) : materials.Items().LastOrDefault(entry => entry.Int("id") == selectedId);
        if (material == null)
        {
            BadMaterial.Tell(Object, "jsonNode 里面的 materials 是空的，请检查游戏数据");
            return;
        }
        CLog.i(Tag, selectedId < 0 ? "正常的舞台秀，不用进行选择" : $"找到了选择的互动，score_id:{selectedId}");
        // What a game films itself, the stage hands in.
        if (LittleGameTypeList.Of(material.Int("game_type")).FilmsItself) (material.At("property") as JsonObject)?.Remove("is_job");
        (gameData, materialId, type, gameType) = (material.AsText(), material.Text("id"), material.Text("type"), material.Int("game_type"));
        CLog.i(Tag, $"gameType:{gameType} materialId:{materialId}");
        ReadVoices();
        ReadGuides(material);
        GetCurrencyInfo(ApplicationData.Instance.AddType);
        (LessonData.Instance.type, LessonData.Instance.lessonId) = (0, this.lessonId);
        InitAudio();
        StartGame();
    }

    protected override void Lend()
    {
        LittleGameBase.registerGameResultCallback(gameType, onResultCallback);
        LittleGameBase.registerCaptureVideoCallBack(gameType, ShowVideoCaptureResultPanel);
        LittleGameBase.registerGameResultCallback_2021(gameType, onResultCallback_2021);
        LittleGameBase.NextCallBack(gameType, CSceneManager.BackScene);
        LittleGameBase.registerCaptureCallBack(gameType, onStartCapture, onPauseCapture, onStopCapture, onSetGameStatus);
        LittleGameBase.getIntegral(gameType, (time, points) => onGetIntegralAction?.Invoke(time, points));
    }

    public override void BranchPlay()
    {
        if (HasGame) LittleGameBase.GetCurrGame(gameType).tipType = 0;
        base.BranchPlay();
    }

    /// <summary>The film goes on, and the game with it.</summary>
    protected override bool RestsBehind => false;

    protected override void OnFrame()
    {
        if (IsDeveloperKey("B")) onResultCallback(1, 1, 1, 0, 0, 0, "", "", -1, 0);
    }

    // Leaving

    /// <summary>The layer chooses the next game, and films it.</summary>
    protected override void GoOn() => Leave();

    public override void onBackClick()
    {
        OnPlayPause();
        if (isCaptureComplete) OnBack();
        else PanelManager.ShowPanel("CourseNotCompleteTipPanel", null, new Dictionary<object, object>
        {
            [1] = (Action<int>)(choice =>
            {
                if (choice == 1) OnBack();
                else if (choice == 2) onPlayCtrlClick();
            }),
        });
    }

    public void OnBack()
    {
        Hush();
        LeaveWhenSilent();
    }

    protected override void Leave()
    {
        Transform.Parent.Object.Active = false;
        if (!isCaptureComplete) onBackGameRefresh?.Invoke();
        isCaptureComplete = false;
    }

    // The capture

    public void ShowVideoCaptureResultPanel()
    {
        onRecordEnd?.Invoke();
        OpenCapturePanel();
        ShowResultIntegral();
    }

    void OpenCapturePanel() => videoCaptureResultPanelObj = PanelManager.ShowPanel(CapturePanel, null, new Dictionary<object, object>
    {
        [1] = (Action)onReplayCaptureCallBack,
        [4] = (Action)OnCompleteCallBack,
    });

    public void ShowResultIntegral()
    {
        if (videoCaptureResultPanelObj == null || curIntegralCount < 1) return;
        Transform view = videoCaptureResultPanelObj.Transform.Find("View");
        videoCaptureResultPanelObj = null;
        (SceneObject total, SceneObject won) = (view.Find("Integral").Object, view.Find("BG").Object);
        (int before, int after) = (curIntegralCount - (isHaveIntegral ? addintegrallCount : 0), curIntegralCount);
        (total.Active, won.Active) = (true, isHaveIntegral);
        total.GetInChildren<Text>(true).Value = Text(before);
        if (!isHaveIntegral) return;
        won.GetInChildren<Text>(true).Value = Text(addintegrallCount);
        Tween.Delay(1, Fly, won).Unscaled();

        void Fly() => Tween.Move(won.Transform, total.Transform.Position, 1).OnEnd(() =>
        {
            won.Active = false;
            ResultPanel.CountUp(total, before, after);
        });
    }

    public void onReplayCaptureCallBack()
    {
        if (OnReplayCapture == null) return;
        OnReplayCapture();
        replay();
    }

    public void OnCompleteCallBack()
    {
        if (OnCompleteCapture == null) return;
        isCaptureComplete = true;
        OnCompleteCapture();
        onBackClick();
    }

    /// <summary>Of a game that has filmed the child itself; null of any other.</summary>
    public (Take Film, float Seconds)? GiveFilm() => LittleGameBase.GetCurrGame(gameType)?.GiveFilm();

    public void ShowRecordTipPanel() => PanelManager.ShowPanel("RecordTipPanel", Transform.Parent.Parent, new Dictionary<object, object>
    {
        ["onRecordBeginCall"] = onStartCapture,
        ["show_type"] = 0,
        ["isHideNullCallBackBtn"] = true,
    }, true);

    // Results

    public void onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int showIntegralTime, int integral)
    {
        if (!IsLoggedIn(IsEnd(mode))) return;
        PostWithoutCoins(PostOf(status, score, level, passCut, jsonData, integral));
        if (mode == ResultMode.PostOnly) return;
        if (mode == ResultMode.PanelAtOnce || mode != ResultMode.PostAndLeave && !ShowsOwnEnd(mode)) showResultDialog(status);
        else if (mode == ResultMode.Usual && IsFilmed) OpenCapturePanel();
        else if (mode != ResultMode.StaysOpen) onBackClick();
    }

    void PostWithoutCoins(ResultPost post)
    {
        Toast(PleaseWait, 5);
        string[] told = [.. ResultPost.PlainFields.Except(["pass_cut", "game_model"])];
        string url = "students/play_score/" + Uri.EscapeDataString(materialId);
        GameDataUnUploadManager.Post(url, post.Fields(told, HomeworkOwn), (_, _, _) => PanelManager.HideToast(), PostMethod);
    }

    public void onResultCallback_2021(GameResultInfo info)
    {
        PanelManager.ClosePanel(CapturePanel);
        if (!IsLoggedIn()) return;
        if (info.mode == ResultMode.Usual && !info.isPostToServer) ShowResultPanel(info);
        if (info.mode == ResultMode.Leave)
        {
            if (info.isCanNext) onBackClick();
            info.RunEndAct();
        }
        if (info.isPostToServer)
        {
            Toast(PleaseWait, 2);
            postToServer(ResultPost.OfQuestion(info) with { id = info.postToServerId, answer = (_, _) => OnSettled(info) });
        }
        else if (info.mode == ResultMode.Leave) OnSettled(info);
    }

    void OnSettled(GameResultInfo info)
    {
        PanelManager.HideToast();
        if (info.mode != ResultMode.Leave)
        {
            ShowResultPanel(info);
            return;
        }
        gameResultInfo = info;
        OnCompleteCallBack();
    }

    protected override void OnPostAnswered(JsonNode data) => PanelManager.HideToast();

    /// <summary>Its next step is to look at the film.</summary>
    public void ShowResultPanel(GameResultInfo info)
    {
        Action shown = info.OnShowResultComplete;
        // Such a game stays in view; the panel would cover half of the child's picture until the next round.
        if (shown != null) onSetGameStatus?.Invoke(false);
        ResultPanel panel = PanelOf(info);
        (panel with { Next = NextStep.Question, NextQuestion = LookAtFilm, Extra = (ToFilm, panel.Extra.Do), Shown = shown }).Show();
    }

    void LookAtFilm()
    {
        isOver = false;
        OpenCapturePanel();
    }

    /// <summary>Some games don't tell the stage to film.</summary>
    static bool IsFilmed => MoreVideoRecordLayer.Instance != null && MoreVideoRecordLayer.Instance.HasFilm;

    public void showResultDialog(int status)
    {
        ResultPanel words = WordsFor(status);
        (IsFilmed ? words with { GoOnText = ToFilm, GoOn = LookAtFilm } : words).ShowWords(DialogName);
    }
}
