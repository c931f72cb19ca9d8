namespace CSGames;

/// <summary>
/// A host whose results are kept until the service has them, and earn coins. The coin request doesn't wait for the result's answer.
/// </summary>
public abstract class RewardingHost : GameHost
{
    protected static bool IsStandard => ApplicationData.Instance.appType == Appersion.StandardEdition;
    protected static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    protected virtual EHttpMethod PostMethod => APIRequest.kHttpMethodPOST;
    /// <summary>The id in the address of a result.</summary>
    protected virtual string PostedUnder => materialId;
    /// <summary>What coins are won for.</summary>
    protected virtual string AddType => "2";
    /// <summary>Below it the service is not asked.</summary>
    protected virtual int LeastAward => 1;
    protected virtual bool BringsCoins(JsonNode answer) => IsInstitution;
    protected virtual void LogPost(string step) { }
    protected virtual void OnPostFailed(ResultPost post) { }
    protected virtual void OnPostAnswered(JsonNode data) { }

    protected virtual Dictionary<string, string> FormOf(ResultPost post) => new()
    {
        ["score"] = Text(post.score),
        ["getStar"] = Text(post.getStar),
        ["score_level"] = Text(post.level),
        ["lesson_id"] = lessonId,
        ["completed"] = Text(post.status),
        ["score_type"] = type,
        ["game_type"] = Text(gameType),
        ["home_work"] = "1",
        ["result_data"] = post.jsonData,
        ["integral"] = Text(post.integral),
        ["show_integral_time"] = Text(post.showIntegralTime),
        ["pass_cut"] = Text(post.passCut),
        ["game_model"] = "1",
        ["isCanNextQuestion"] = post.isCanNextQuestion ? "True" : "False",
    };

    public void postToServer(ResultPost post)
    {
        if (post.id != null) materialId = post.id;
        isResultOpen |= post.answer != null;
        LogPost(".postToServer.......2.");
        string url = "students/play_score/" + Uri.EscapeDataString(PostedUnder ?? "");
        GameDataUnUploadManager.Post(url, FormOf(post), (_, isSuccess, text) => OnPosted(post, isSuccess, text), PostMethod, !post.isCanNextQuestion);
        SettleCoins(post);
    }

    void OnPosted(ResultPost post, bool isSuccess, string text)
    {
        LogPost("PostScoreToServer_______________________" + isSuccess);
        if (this == null) return;
        if (!isSuccess)
        {
            OnPostFailed(post);
            return;
        }
        JsonNode answer = JsonReading.Parse(text);
        if (BringsCoins(answer))
        {
            coins.TakeFromResult(answer.At("data"));
            post.answer?.Invoke(answer, text);
        }
        OnPostAnswered(answer.At("data"));
    }

    // Coins

    void SettleCoins(ResultPost post)
    {
        coins.maxCurrencyCount = coins.AwardFor(post.getStar);
        LogPost(".postToServer.......3.");
        if (!IsStandard) return;
        if (coins.currencyCountDay >= coins.limitCountDay)
        {
            coins.isShowTips = false;
            Toast("该课程当日Quillo币获取已达上限");
        }
        else if (coins.maxCurrencyCount >= LeastAward)
        {
            IntegralDataHandle._CurrencyRequest(new()
            {
                ["add_type"] = AddType,
                ["currency_count"] = Text(coins.maxCurrencyCount),
                ["material_id"] = materialId,
                ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
                ["scene_sign"] = ApplicationData.Instance.sceneSign,
            }, (answer, _) => OnCoins(post, answer));
            LogPost("postToServer.......12.");
            return;
        }
        LogPost("postToServer.......11.2");
        CoinsAreSettled(post, 0);
    }

    void CoinsAreSettled(ResultPost post, int award)
    {
        (coins.hasIntegral, coins.maxCurrencyCount) = (true, award);
        post.answer?.Invoke(null, "");
    }

    /// <summary>The panel counts from the old total up to the new one, so it opens before the totals change.</summary>
    void OnCoins(ResultPost post, JsonNode answer)
    {
        if (this == null) return;
        LogPost("postToServer.......11.1");
        bool isGranted = answer != null && answer.Int("error") == 0;
        // Another result of this visit may have reached the day's limit meanwhile.
        if (coins.currencyCountDay >= coins.limitCountDay) (coins.isShowTips, coins.maxCurrencyCount) = (true, 0);
        CoinsAreSettled(post, isGranted ? coins.maxCurrencyCount : 0);
        if (isGranted)
        {
            JsonNode data = answer.At("data");
            coins.currencyCountDay = data.Int("currency_count_day");
            coins.defaultMaxCurrencyCount = data.Int("next_max_currency_count");
            coins.totalIntegralCount = data.Int("total_currency_count");
        }
        else if (answer != null)
        {
            PanelManager.ShowToast(1, answer.Text("msg"));
            coins.totalIntegralCount = answer.Int("total_currency_count", coins.totalIntegralCount);
        }
    }

    public void GetCurrencyInfo(string addType = "2") => IntegralDataHandle._GetCurrencyInfo(new()
    {
        ["lesson_id"] = lessonId,
        ["material_id"] = materialId,
        ["add_type"] = addType,
        ["scene_sign"] = ApplicationData.Instance.sceneSign,
    }, OnGetCurrencyInfoCallBack);

    public void OnGetCurrencyInfoCallBack(CurrencyInfoData info)
    {
        (coins.currencyCountDay, coins.limitCountDay) = (info.currencyCountDay, info.limitCountDay);
        coins.totalIntegralCount = info.totalCurrencyCount;
        coins.maxCurrencyCount = coins.defaultMaxCurrencyCount = info.maxCurrencyCount;
    }
}
