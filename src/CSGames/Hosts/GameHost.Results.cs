namespace CSGames;

// What the hosts' results and panels have in common.
public abstract partial class GameHost
{
    protected readonly DailyCoins coins = new();
    /// <summary>For scripts: with the last result the day's coins are used up.</summary>
    public bool isShowTips => coins.Won.IsLimitReached;
    protected string successAudio = "", timeOutAudio = "", runOutAudio = "";

    /// <summary>What is special about the game.</summary>
    protected LGameInfo Row => LittleGameTypeList.Of(gameType);
    /// <summary>A host may know some older games by another look.</summary>
    protected GameDialog Dialog => Row.DialogIn(Kind);
    protected string DialogName => Dialog.ToString();
    /// <summary>Under this name the panels know the screen.</summary>
    protected virtual string PanelScreen => "HomeWorkScene";

    protected static bool IsDeveloperKey(string key) => StgUtils.AppConfig.isDebug && Keys.WentDown(key);

    protected void Toast(string text, int kind = 1) =>
        PanelManager.ShowToast(kind, text, Transform.Parent == null ? null : Transform.Parent.Object);

    /// <summary>
    /// A guest reads a toast, never one that waits: nothing would take it away again. No panel follows, so the finished game rests, and
    /// its play button begins the next.
    /// </summary>
    /// <param name="isEnd">Off for what a game reports on its way.</param>
    protected bool IsLoggedIn(bool isEnd = true)
    {
        if (UserHelper.Instance.isLogin) return true;
        Toast(UserHelper.SignInFirst);
        if (!isEnd) return false;
        (isOver, endsWithoutPanel, isPlaying) = (true, true, false);
        SetPlayOrPauseState(false);
        LittleGameBase.LendPauseButton(true);
        return false;
    }

    /// <summary>By the older form a game also reports what it goes on after, or what it shows an end of its own for.</summary>
    protected bool IsEnd(int mode) =>
        mode is not (ResultMode.PostOnly or ResultMode.PostOrGoOn) && !(mode == ResultMode.StaysOpen && ShowsOwnEnd(mode));

    /// <summary>Before a result is posted.</summary>
    /// <param name="isFollowed">A panel or the next game comes after the answer, and the game rests until then.</param>
    /// <returns>Shows what follows the answer.</returns>
    protected Action<Action> EndRound(bool isFollowed)
    {
        if (isFollowed) isOver = true;
        return LittleGameBase.ShowsAfterRound(gameType);
    }

    /// <summary>Those of the service's answer hold over the screen's parameters.</summary>
    protected void ReadVoices()
    {
        JsonNode voices = JsonReading.Parse(jsonData).At("data").At("game_audio_list");
        timeOutAudio = voices.At(0).AsText(Parameter("timeOutAudio"));
        runOutAudio = voices.At(1).AsText(Parameter("runOutAudio"));
        successAudio = voices.At(2).AsText(Parameter("successAudio"));
    }

    /// <summary>The panel that a result leads to. The game rests until the child has chosen.</summary>
    protected ResultPanel PanelOf(GameResultInfo info)
    {
        isOver = true;
        return ResultPanel.Of(info, () => { if (this != null) GoOn(); }, PlayAgain, coins.Won, Row.IsOnlyHeard) with
        {
            Screen = PanelScreen,
            Place = Transform,
            NextQuestion = () => GoToQuestion(info.nextQusetion),
            Leave = onBackClick,
            IsKeyboardGame = Row.Dialog == GameDialog.PianoClassDialogPanel,
        };
    }

    /// <summary>The same for the dialog that tells the result in words.</summary>
    protected ResultPanel WordsFor(int status)
    {
        (string text, string voice) = status switch
        {
            0 => ("恭喜你成功完成该练习", successAudio),
            1 => ("啊哦，时间用完了哦", timeOutAudio),
            4 => ("啊啊哦,没有通过哦", runOutAudio),
            _ => ("啊啊哦,次数用完了哦", runOutAudio),
        };
        return PanelOf(new GameResultInfo { status = status }) with { Words = "亲爱的同学\n" + text, Voice = voice };
    }

    void PlayAgain()
    {
        if (this == null) return;
        replay();
        CLog.E(Tag, "重新再来一次");
    }

    /// <summary>Whatever paused the game meanwhile, the next question does not stand still.</summary>
    void GoToQuestion(Action next)
    {
        next?.Invoke();
        if (this == null || LittleGameBase.GetCurrGame(gameType) is not { IsPaused: true }) return;
        isPlaying = true;
        SetPlayOrPauseState(true);
        BranchPlay();
    }

    /// <summary>The medal that an answer awards, if any, comes before what follows.</summary>
    protected void ShowMedal(JsonNode answer, Action then)
    {
        string url = answer.At("data").Text("medal_url");
        bool isShown = answer.At("data").Flag("medal_stat");
        CLog.E(Tag, "是否显示勋章：" + isShown);
        CLog.E(Tag, "勋章URL：" + url);
        if (url != "" && isShown) ShowMedalResultPanel(url, then);
        else then();
    }

    /// <summary>Null for the screen itself.</summary>
    protected virtual Transform MedalPlace => Transform;

    public void ShowMedalResultPanel(string url, Action then) => ResultPanel.ShowMedal(url, then, MedalPlace);

    protected static ResultPost PostOf(int status, int score, int level, int passCut, string jsonData, int integral) =>
        new() { status = status, score = score, level = level, passCut = passCut, jsonData = jsonData ?? "", integral = integral };

    /// <summary>What homework and challenges tell of a result besides what it says itself.</summary>
    protected Dictionary<string, string> HomeworkOwn => new()
    {
        ["lesson_id"] = lessonId,
        ["score_type"] = type,
        ["game_type"] = Text(gameType),
        ["home_work"] = "1",
        ["game_model"] = "1",
    };

    protected bool ShowsOwnEnd(int mode) => mode != ResultMode.WithPanel && Row.ShowsOwnEndIn(Kind);
}
