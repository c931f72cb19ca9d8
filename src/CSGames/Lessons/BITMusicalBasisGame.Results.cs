namespace CSGames;

// Games report in four forms. Each result is uploaded, shown, handed on to the lesson, or several of these.
public sealed partial class BITMusicalBasisGame
{
    const int Again = 2;

    public void goNext() => resultCallback?.Invoke(0, 0, 0, 0, 0, 0, "", "", -1, 0);

    /// <summary>The lesson goes on.</summary>
    void Forward(GameResultInfo info) =>
        resultCallback?.Invoke(info.status, info.score, info.level, info.passCut, info.allCut, info.mode, info.jsonData, "", -1, 0);

    void onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int showIntegralTime, int integral)
    {
        var info = GameResultInfo.CreateDefault(status, score, level, passCut, allCut, mode, jsonData ?? "", "", showIntegralTime, integral);
        switch (mode)
        {
            case 5:
                Forward(info);
                break;
            case 6:
                info.showIntegralTime = 0;
                Upload(info, null);
                Forward(info);
                break;
            case 7:
                Upload(info, null);
                break;
            case var _ when Row.GoesOnAtOnce:
                Upload(info, null);
                Forward(info);
                break;
            case 4:
                ShowResultPanel(info);
                break;
            case not 2 when Row.ShowsOwnEnd && gameType is not (27 or 33 or 47 or 59):
                if (mode == -1) Upload(info, null); else Forward(info);
                break;
            default:
                Upload(info, _ => ShowResultPanel(info));
                break;
        }
    }

    void onResultCallback_New(GameResultInfo info)
    {
        if (info == null) return;
        if (info.isPostToServer && !info.isCanNextQuestion) Upload(Plain(info, info.isShowButton), answer => ShowMedal(answer, info));
        else if (info.isPostToServer) ResultSwitch(info);
        else
        {
            if (info.isShowDefaultPanel) ShowRecordPanel(info);
            else if (info.isCanNext) Forward(info);
            info.RunEndAct();
        }
    }

    void ShowMedal(JsonNode answer, GameResultInfo info)
    {
        JsonNode data = answer.At("data");
        string url = data.Text("medal_url");
        if (answer == null) CLog.i(tag, "onResultCallback_New-传递过来的数据是空的，然后走这个地方");
        else CLog.i(tag, $"是否显示勋章：{data.Flag("medal_stat")} 勋章URL：{url}");
        if (url != "" && data.Flag("medal_stat")) ShowMedalResultPanel(url, () => ResultSwitch(info));
        else ResultSwitch(info);
    }

    void ResultSwitch(GameResultInfo info)
    {
        if (info.isShowDefaultPanel) ShowResultPanel(Plain(info));
        else if (info.isCanNext) Forward(info);
        info.RunEndAct();
        ShowIntegral();
    }

    /// <summary>Without stars of its own, a next question or a way to share.</summary>
    static GameResultInfo Plain(GameResultInfo info, int isShowButton = 0) => new()
    {
        status = info.status,
        score = info.score,
        level = info.level,
        passCut = info.passCut,
        allCut = info.allCut,
        mode = info.mode,
        jsonData = info.jsonData ?? "",
        showIntegralTime = info.showIntegralTime,
        integral = info.integral,
        isShowButton = isShowButton,
    };

    void onResultCallback_2021(GameResultInfo info)
    {
        if (!UserHelper.Instance.isLogin)
        {
            // A guest's result is kept nowhere, but the lesson goes on.
            PanelManager.ShowToast(1, "请登录。。", Transform.Parent == null ? null : Transform.Parent.Object);
            if (info.mode == 5) Forward(info); else ShowResultPanel(info);
            return;
        }
        if (info.mode == 5) Forward(info);
        else if (info.mode == 0 && !info.isPostToServer) ShowResultPanel(info);
        if (info.isPostToServer) Upload(info, _ => ShowResultPanel(info));
    }

    void onResultCallbackNormal(GameResultInfo info)
    {
        void ShowOrForward(JsonNode answer)
        {
            if (info.isCanShowResultPanel) ShowRecordPanel(info); else Forward(info);
        }
        if (info.isPostToServer) Upload(Plain(info), ShowOrForward); else ShowOrForward(null);
    }

    // The service

    /// <param name="then">With the service's answer; the standard edition does not wait for it.</param>
    void Upload(GameResultInfo info, Action<JsonNode> then)
    {
        BITResource played = _curBITResource;
        void Follow(JsonNode answer)
        {
            // The learner may have left the game before the service answered.
            if (this != null && isShowing() && _curBITResource == played) then?.Invoke(answer);
        }
        PracticeResults.Post(MaterialId, new()
        {
            ["score"] = PracticeResults.Text(info.score),
            ["getStar"] = PracticeResults.Text(info.getStar),
            ["score_level"] = PracticeResults.Text(info.level),
            ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
            ["completed"] = PracticeResults.Text(info.status),
            ["score_type"] = "game",
            ["game_type"] = PracticeResults.Text(gameType),
            ["result_data"] = info.jsonData ?? "",
            ["show_integral_time"] = PracticeResults.Text(info.showIntegralTime),
            ["integral"] = PracticeResults.Text(info.integral),
            ["game_model"] = "0",
            ["pass_cut"] = PracticeResults.Text(info.passCut),
            ["isCanNextQuestion"] = info.isCanNextQuestion.ToString(),
            ["isShowButton"] = PracticeResults.Text(info.isShowButton),
        }, !info.isCanNextQuestion, answer => OnUploaded(answer, info, Follow));
        results.AwardCoins(info.getStar, MaterialId, Transform.Parent == null ? null : Transform.Parent.Object, () => Follow(null));
    }

    void OnUploaded(JsonNode answer, GameResultInfo info, Action<JsonNode> then)
    {
        bool isInstitution = ApplicationData.Instance.appType == Appersion.InstitutionEdition;
        if (this == null) return;
        if (!isInstitution && !PracticeResults.CountsCoins) then(answer);
        if (answer == null)
        {
            if (!isInstitution) return;
            PanelManager.ShowToast(1, "网络不佳，未能成功结算Quillo币，可以重新练习");
            results.maxCurrencyCount = 0;
            ShowResultPanel(info);
            return;
        }
        if (answer.Int("error") != 0) return;
        JsonNode data = answer.At("data");
        if (isInstitution)
        {
            results.TakeAward(data);
            then(answer);
        }
        if (data.At("materials") is JsonObject material) newGameDataMap[material.Int("id")] = material.ToJsonString();
        bool hasMedal = data.Text("medal_url") != "" && data.Flag("medal_stat");
        if (results.totalIntegralCount >= 1 && !hasMedal) ShowIntegral();
    }

    void ShowIntegral() => LittleGameBase.registerShowIntegralCallBack(gameType, results.totalIntegralCount, results.maxCurrencyCount, results.hasIntegral);

    // Panels

    /// <summary>Above the player's own nodes, so that it covers them.</summary>
    Transform PanelPlace
    {
        get
        {
            Transform place = Transform;
            for (int i = 0; i < 4 && place != null; i++) place = place.Parent;
            return place != null ? place : SceneObject.FindComponent<LessonPlayer>() is { } player ? player.Transform : null;
        }
    }

    Dictionary<object, object> PanelData(GameResultInfo info, int stars)
    {
        Dictionary<object, object> data = results.PanelData(stars, info.status, button =>
        {
            CLog.i(tag, "BITMusicalBasisGame DialogPanel " + button);
            PanelManager.PopPanel();
            PanelManager.HideToast();
            if (this == null) return;
            if (button == Again) replay(); else Forward(info);
        });
        if (Row.Dialog == GameDialog.PianoClassDialogPanel) data[19] = 0;
        return data;
    }

    void ShowResultPanel(GameResultInfo info)
    {
        if (this == null) return;
        if (info.IsPlayedScore)
        {
            ShowRecordPanel(info);
            return;
        }
        Dictionary<object, object> data = PanelData(info, info.getStar);
        data[20] = info.isCanNextQuestion;
        data[21] = info.nextQusetion ?? replay;
        data["second_try"] = HostCoins.OffersSecondTry(info.isCanNextQuestion, info.getStar, info.nextQusetion);
        data[23] = info.isShowButton;
        if (info.shareBtnCallBack != null) data[24] = info.shareBtnCallBack;
        PanelManager.ShowPanel("LessonCompleteNewPanel2", PanelPlace, data);
    }

    /// <summary>The form of games that bring their own figures.</summary>
    void ShowRecordPanel(GameResultInfo info)
    {
        if (this == null) return;
        Dictionary<object, object> data = PanelData(info, info.IsPlayedScore ? info.getStar : info.status != 0 ? 2 : 1);
        data[10] = results.totalIntegralCount;
        if (!info.IsPlayedScore)
        {
            PanelManager.ShowPanel("LessonCompleteNewPanel2", PanelPlace, data);
            return;
        }
        (data["isShowShare"], data["isShowPlayBgMusic"], data["resultPanelParent"], data["BtnOnClickCallBack"]) =
            (info.isShowShare, info.isShowPlayBgMusic, info.resultPanelParent, info.BtnOnClickCallBack);
        (data["score"], data["rhythmRightPercent"], data["pitchRightPercent"], data["OnShowResultComplete"]) =
            (info.score, info.rhythmRightPercent, info.pitchRightPercent, info.OnShowResultComplete);
        PanelManager.ShowPanel("PianoResultRankPanel", info.resultPanelParent == null ? PanelPlace : info.resultPanelParent.Transform, data);
    }

    void ShowMedalResultPanel(string medalUrl, Action onBackCall) =>
        PanelManager.ShowPanel("MedalDialogPanel", Transform, new Dictionary<object, object> { [2] = (Action)(() => onBackCall?.Invoke()), [3] = medalUrl });
}
