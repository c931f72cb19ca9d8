/*
 * Carries a finished round of a mini-game from the game's report to the service, the result panel
 * and the lesson. The four callbacks are registered by showGame and read different flags, but they
 * all choose among Upload, ShowResultPanel and Forward. Upload posts the result, settles the coins
 * and then runs its follow-up, provided the learner is still on the same resource. ShowResultPanel
 * marks the round as over and ties the panel's buttons to Forward, replay or the next question.
 * The coins and the map of new materials are shared with the code that shows the game.
 */
namespace CSGames;

// Games report in four forms. Each result is uploaded, shown, handed on to the lesson, or several of these.
public sealed partial class BITMusicalBasisGame
{
    public void goNext() => resultCallback?.Invoke(0, 0, 0, 0, 0, 0, "", "", -1, 0);

    /// <summary>The lesson goes on.</summary>
    void Forward(GameResultInfo info) =>
        resultCallback?.Invoke(info.status, info.score, info.level, info.passCut, info.allCut, info.mode, info.jsonData, "", -1, 0);

    void onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int showIntegralTime, int integral)
    {
        var info = GameResultInfo.CreateDefault(status, score, level, passCut, allCut,
            mode, jsonData ?? "", "", showIntegralTime, integral);
        // The order of the cases matters: the first three modes win over the game's row, and
        // GoesOnAtOnce then takes whatever mode is left before a panel is considered.
        switch (mode)
        {
            case ResultMode.Leave:
                Forward(info);
                break;
            case ResultMode.PostAndLeave:
                // Forward sends a fixed -1 in this place, so the zero reaches the upload but not
                // the lesson.
                info.showIntegralTime = 0;
                Upload(info, null);
                Forward(info);
                break;
            case ResultMode.PostOnly:
                Upload(info, null);
                break;
            case var _ when Row.GoesOnAtOnce:
                Upload(info, null);
                Forward(info);
                break;
            case ResultMode.PanelAtOnce:
                ShowResultPanel(info);
                break;
            case not ResultMode.WithPanel when Row.ShowsOwnEndIn(HostKind.Lesson):
                // The game shows its own end here, so no panel follows: StaysOpen is stored and
                // the game remains, other modes go on without an upload.
                if (mode == ResultMode.StaysOpen) Upload(info, null); else Forward(info);
                break;
            default:
                Upload(info, _ => ShowResultPanel(info));
                break;
        }
    }

    /// <summary>
    /// A result to be posted is uploaded unless isCanNextQuestion is set; with that flag it goes
    /// straight to ResultSwitch. One that is not posted runs its end act without ShowIntegral.
    /// </summary>
    void onResultCallback_New(GameResultInfo info)
    {
        if (info == null) return;
        if (info.isPostToServer && !info.isCanNextQuestion) Upload(Plain(info, info.isShowButton), answer => ShowMedal(answer, info));
        else if (info.isPostToServer) ResultSwitch(info);
        else
        {
            if (info.isShowDefaultPanel) ShowResultPanel(info);
            else if (info.isCanNext) Forward(info);
            info.RunEndAct();
        }
    }

    void ShowMedal(JsonNode answer, GameResultInfo info)
    {
        // These reads come before the null check, so At, Text and Flag must accept a null node:
        // the answer is null when the service gave none.
        JsonNode data = answer.At("data");
        string url = data.Text("medal_url");
        if (answer == null) CLog.i(tag, "onResultCallback_New-传递过来的数据是空的，然后走这个地方");
        else CLog.i(tag, $"是否显示勋章：{data.Flag("medal_stat")} 勋章URL：{url}");
        // The medal comes first and its back action continues with ResultSwitch, so the panel and
        // the end act wait until the medal is left.
        if (url != "" && data.Flag("medal_stat")) ShowMedalResultPanel(url, () => ResultSwitch(info));
        else ResultSwitch(info);
    }

    void ResultSwitch(GameResultInfo info)
    {
        // The plain copy has no next question, so the panel's next button replays the game.
        if (info.isShowDefaultPanel) ShowResultPanel(Plain(info));
        else if (info.isCanNext) Forward(info);
        info.RunEndAct();
        // OnUploaded holds the coins back when there is a medal; this call hands them over
        // afterwards.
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
            PanelManager.ShowToast(1, UserHelper.SignInFirst, Transform.Parent == null ? null : Transform.Parent.Object);
            if (info.mode == ResultMode.Leave) Forward(info); else ShowResultPanel(info);
            return;
        }
        if (info.mode == ResultMode.Leave) Forward(info);
        else if (info.mode == ResultMode.Usual && !info.isPostToServer)
        {
            // Set before the panel exists, because ShowWhenRead may delay it and BranchPlay must
            // not restart the finished game meanwhile.
            LittleGameBase.SetRoundOver(gameType, true);
            LittleGameBase.ShowWhenRead(gameType, () => ShowResultPanel(info));
        }
        if (info.isPostToServer) Upload(info, _ => ShowResultPanel(info));
    }

    void onResultCallbackNormal(GameResultInfo info)
    {
        void ShowOrForward(JsonNode answer)
        {
            if (info.isCanShowResultPanel) ShowResultPanel(info); else Forward(info);
        }
        // The service gets the plain copy, but ShowOrForward still works with the game's own info
        // and ignores the answer.
        if (info.isPostToServer) Upload(Plain(info), ShowOrForward); else ShowOrForward(null);
    }

    // The service

    /// <summary>What a result belongs to.</summary>
    sealed record Played(string Material, string Lesson, int GameType);

    /// <summary>
    /// Read afresh at each use; keep the returned record to hold on to the material and lesson of
    /// one moment.
    /// </summary>
    Played Current => new(MaterialId, LessonData.Instance.getCurrentLessonId(), gameType);

    /// <param name="then">When the coins are settled: with the service's answer where the edition waits for it.</param>
    /// <param name="left">When another game or lesson may be open by now.</param>
    void Upload(GameResultInfo info, Action<JsonNode> then, Played left = null)
    {
        // Something will be shown later, so BranchPlay has to leave the finished game alone while
        // the answer is under way.
        if (then != null) LittleGameBase.SetRoundOver(gameType, true);
        Played played = left ?? Current;
        BITResource shown = _curBITResource;
        JsonNode answered = null;
        // Declared ahead because the answer's callback needs it, yet it is assigned after Post has
        // been called. The callback relies on it being set by the time an answer arrives.
        Action<JsonNode> settle = null;
        Action<Action> show = LittleGameBase.ShowsAfterRound(played.GameType);
        PracticeResults.Post(played.Material, ResultPost.OfQuestion(info).Fields(ResultPost.LessonFields, new()
        {
            ["lesson_id"] = played.Lesson,
            ["score_type"] = "game",
            ["game_type"] = PracticeResults.Text(played.GameType),
            ["game_model"] = "0",
            ["isShowButton"] = PracticeResults.Text(info.isShowButton),
        }), answer =>
        {
            if (this == null) return;
            // The coins are settled for a failed answer too, and before OnUploaded, which reads
            // their total. The answer is stored first because the follow-up receives it from this
            // variable.
            settle(answered = answer);
            if (APIRequest.IsAgreed(answer)) OnUploaded(answer.At("data"));
        });
        CoinClaim claim = CoinClaim.InLesson(played.Material) with
        {
            LessonId = played.Lesson,
            ToastPlace = Transform.Parent == null ? null : Transform.Parent.Object,
        };
        // The follow-up passes three gates: the coins are settled, the round allows showing, and
        // the host is in front.
        settle = coins.Settle(info.getStar, claim, _ => show(() => WhenInFront(() =>
        {
            // The learner may have left the game before the service answered.
            if (_curBITResource == shown) then?.Invoke(answered);
        })));
    }

    void OnUploaded(JsonNode data)
    {
        // Kept as JSON text under the material's id, so the next Show of that resource uses it
        // instead of the lesson's own data.
        if (data.At("materials") is JsonObject material) newGameDataMap[material.Int("id")] = material.ToJsonString();
        bool hasMedal = data.Text("medal_url") != "" && data.Flag("medal_stat");
        if (coins.Won.Total >= 1 && !hasMedal) ShowIntegral();
    }

    void ShowIntegral() => LittleGameBase.registerShowIntegralCallBack(gameType, coins.Won.Total, coins.Won.Won, coins.Won.IsSettled);

    // Panels

    /// <summary>Above the player's own nodes, so that it covers them.</summary>
    Transform PanelPlace
    {
        get
        {
            // Four steps up from the host; with only three ancestors the fourth step gives null,
            // and the lesson player's node is used, or null if there is no player.
            Transform place = Transform;
            for (int i = 0; i < 4 && place != null; i++) place = place.Parent;
            return place != null ? place : SceneObject.FindComponent<LessonPlayer>() is { } player ? player.Transform : null;
        }
    }

    void ShowResultPanel(GameResultInfo info)
    {
        if (this == null) return;
        LittleGameBase.SetRoundOver(gameType, true);
        // coins.Won is read now, so a caller that wants this round's coins on the panel must
        // settle them first, as Upload does.
        ResultPanel panel = ResultPanel.Of(info, Leading(() => Forward(info)), Leading(replay), coins.Won, Row.IsOnlyHeard) with
        {
            Screen = "BITPlayer",
            IsKeyboardGame = Row.Dialog == GameDialog.PianoClassDialogPanel,
            NextQuestion = Leading(info.nextQusetion == null ? replay : () => GoToQuestion(info.nextQusetion)),
        };
        if (info.IsPlayedScore) panel.ShowWithScore(info, info.BtnOnClickCallBack, PanelPlace);
        else panel.Show(place: PanelPlace);

        // The button may be pressed after the host is gone; the toast is hidden even then, but the
        // action is skipped.
        Action Leading(Action on) => () =>
        {
            PanelManager.HideToast();
            if (this != null) on();
        };
    }

    /// <summary>Whatever paused lesson or game meanwhile, the next question does not stand still.</summary>
    void GoToQuestion(Action next)
    {
        next();
        onBranchPlayStatesChange?.Invoke(true);
        // BranchPlay still refuses if the round is marked over, so next must have begun a new
        // round.
        if (LittleGameBase.GetCurrGame(gameType) is { IsPaused: true }) BranchPlay(false);
    }

    void ShowMedalResultPanel(string medalUrl, Action onBackCall) =>
        ResultPanel.ShowMedal(medalUrl, onBackCall, Transform);
}
