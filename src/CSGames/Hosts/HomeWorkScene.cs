namespace CSGames;

/// <summary>Plays a game as homework: its result goes to the service, earns coins and is shown.</summary>
public sealed partial class HomeWorkScene : GameHost
{
    static HomeWorkScene() => CheckSignInStatus.PauseSteps["HomeWorkScene"] = root => root.GetInChildren<HomeWorkScene>()?.Interrupt();

    protected override string Tag => "HomeWorkScene";

    string successAudio = "", timeOutAudio = "", runOutAudio = "";
    string resultSuccessImageUrl = "", resultFailImageUrl = "";
    /// <summary>Actions of the record-tip panel.</summary>
    public Action onThinkAgain, onBeginRecord;

    protected override bool MayPlay => IsUploadJobVideo();

    protected override void Opening()
    {
        successAudio = CSceneManager.GetStrParams("successAudio");
        timeOutAudio = CSceneManager.GetStrParams("timeOutAudio");
        runOutAudio = CSceneManager.GetStrParams("runOutAudio");
        if (IsStandard) GetCurrencyInfo();
        LittleGameBase.jobVideoPathTag = materialId + gameType;
    }

    protected override void ReadMaterial(JsonNode material)
    {
        JsonNode group = material.At("game_group");
        resultSuccessImageUrl = group.Text("result_success_image_name");
        resultFailImageUrl = group.Text("result_fail_image_name");
        string[] voices = JSONUtil.ConvertStringArr(JsonReading.Parse(jsonData).At("data").At("game_audio_list")) ?? [];
        if (voices.Length > 0) timeOutAudio = voices[0];
        if (voices.Length > 1) runOutAudio = voices[1];
        if (voices.Length > 2) successAudio = voices[2];
    }

    protected override void RegisterResults()
    {
        LittleGameBase.registerGameResultCallback(gameType, onResultCallback);
        LittleGameBase.registerGameResultCallback2(gameType, onResultCallback_New);
        LittleGameBase.registerGameResultCallback_2021(gameType, onResultCallback_2021);
        LittleGameBase.registerGameResultCallbackNormal(gameType, onResultCallbackNormal);
    }

    protected override void OnFrame()
    {
        if (StgUtils.AppConfig.isDebug && Keys.WentDown("B")) onResultCallback(1, 1, 1, 1, 1, 1, "", "", -1, 0);
    }

    protected override void OnBackButton()
    {
        if ((LuaManager.Instance.GetLuaEnv()?["Global"] as LuaTable)?["practiceData"] is LuaTable practice)
        {
            practice["currentIndex"] = -1;
            practice["isCanNext"] = false;
        }
        onBackClick();
    }

    public override void replay()
    {
        DelectJobVideo();
        base.replay();
    }

    // Results, by the form that a game reports them in

    bool IsLoggedIn()
    {
        if (UserHelper.Instance.isLogin) return true;
        Toast("请登录。。");
        return false;
    }

    public void onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int showIntegralTime, int integral)
    {
        if (!IsLoggedIn()) return;
        var post = new ResultPost
        {
            status = status,
            score = score,
            level = level,
            passCut = passCut,
            jsonData = jsonData,
            integral = integral,
            showIntegralTime = showIntegralTime
        };
        void ShowPanel() => ShowResultPanel(status, -1, false, null, 0, null);
        void PostAndShow() => postToServer(post with { id = materialId, answer = (_, _) => ShowPanel() });
        switch (mode)
        {
            case 4:
                ShowPanel();
                postToServer(post);
                break;
            case 5:
                onBackClick();
                break;
            case 6:
                postToServer(post);
                onBackClick();
                break;
            case 7 or 8:
                postToServer(post);
                break;
            case 9 or 2:
                PostAndShow();
                break;
            default:
                if (gameType is not (14 or 37 or 47)) PostAndShow();
                else
                {
                    postToServer(post);
                    if (mode != -1) onBackClick();
                }
                break;
        }
    }

    static ResultPost PostOf(GameResultInfo info) => new()
    {
        status = info.status,
        score = info.score,
        level = info.level,
        passCut = info.passCut,
        jsonData = info.jsonData,
        integral = info.integral,
        showIntegralTime = info.showIntegralTime,
    };

    public void onResultCallback_2021(GameResultInfo info)
    {
        if (!IsLoggedIn()) return;
        if (info.mode == 5)
        {
            if (info.isCanNext) onBackClick();
            info.RunEndAct();
        }
        if (info.isPostToServer)
            postToServer(PostOf(info) with
            {
                id = info.postToServerId,
                getStar = info.getStar,
                isCanNextQuestion = info.isCanNextQuestion,
                nextQuestion = info.nextQusetion,
                isShowButton = info.isShowButton,
                share = info.shareBtnCallBack,
                answer = (_, _) => ShowResultPanel(
                    info.status, info.getStar, info.isCanNextQuestion, info.nextQusetion, info.isShowButton,
                    info.shareBtnCallBack),
            });
        else if (info.mode == 0) ShowResultPanel(info.status, info.getStar, info.isCanNextQuestion, info.nextQusetion, 0, null);
    }

    public void onResultCallback_New(GameResultInfo info)
    {
        if (info == null || !IsLoggedIn()) return;
        if (info.isPostToServer && info.isCanNextQuestion) ResultSwitch(info);
        else if (info.isPostToServer)
            postToServer(PostOf(info) with
            {
                id = info.postToServerId,
                isShowButton = info.isShowButton,
                share = info.shareBtnCallBack,
                answer = (answer, _) => ShowMedal(answer, info)
            });
        else if (info.isShowDefaultPanel)
        {
            ShowResultPanel(info.status, -1, false, null, 0, null);
            info.RunEndAct();
        }
        else
        {
            info.RunEndAct();
            if (info.isCanNext) onBackClick();
        }
    }

    void ShowMedal(JsonNode answer, GameResultInfo info)
    {
        string url = answer.At("data").Text("medal_url");
        if (url != "" && answer.At("data").Flag("medal_stat")) ShowMedalResultPanel(url, () => ResultSwitch(info));
        else ResultSwitch(info);
    }

    public void ResultSwitch(GameResultInfo info)
    {
        if (info == null) return;
        if (info.isShowDefaultPanel) ShowResultPanel(info.status, -1, false, null, 0, null);
        else if (info.isCanNext) onBackClick();
        info.RunEndAct();
        ShowIntegral(totalIntegralCount, maxCurrencyCount, hasIntegral);
    }

    public void onResultCallbackNormal(GameResultInfo info)
    {
        void ShowOrLeave()
        {
            if (info.isCanShowResultPanel) ShowResultPanel(info); else onBackClick();
        }
        if (info.isPostToServer) postToServer(PostOf(info) with { answer = (_, _) => ShowOrLeave() });
        else ShowOrLeave();
    }
}
