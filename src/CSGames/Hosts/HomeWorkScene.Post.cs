/*
 * Sends a homework result to the service and settles the coins it earns. postToServer builds the
 * form, stores a local copy when no next question follows, sends it and then calls SettleCoins at
 * once. In the Institution edition OnPosted takes the coin numbers from the service's answer and
 * calls post.answer; in the Standard edition the coin step does that through CoinsAreSettled. Both
 * paths share the coin fields, and GetCurrencyInfo fetches the day's count and limit that AwardFor
 * relies on.
 */
using System.Globalization;

namespace CSGames;

/// <summary>A result on its way to the service, and what follows it.</summary>
public sealed record ResultPost
{
    /// <summary>
    /// getStar starts at -1, which AwardFor hands back unchanged, so a post that sets no stars asks
    /// for no coins.
    /// </summary>
    public int status, score, level, passCut, integral, showIntegralTime, isShowButton, getStar = -1;
    public string jsonData = "";
    /// <summary>The material it belongs to, when it isn't the host's.</summary>
    public string id;
    public bool isCanNextQuestion;
    public Action nextQuestion, share;
    /// <summary>With the service's answer where the edition waits for it, else with nothing.</summary>
    public Action<JsonNode, string> answer;
}

// Results and coins. The coin request doesn't wait for the result's answer.
public sealed partial class HomeWorkScene
{
    const int FullStars = 3;

    int currencyCountDay, limitCountDay, defaultMaxCurrencyCount;
    /// <summary>The award of this result.</summary>
    int maxCurrencyCount;
    int totalIntegralCount, instrumentType = -1;
    bool hasIntegral, isShowTips;

    static bool IsStandard => ApplicationData.Instance.appType == Appersion.StandardEdition;
    static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;
    static string Text(int number) => number.ToString(CultureInfo.InvariantCulture);

    public void postToServer(ResultPost post)
    {
        // A post with its own id changes the host's materialId too, so the coin request that
        // follows names the same material.
        if (post.id != null) materialId = post.id;
        isResultOpen = post.answer != null;
        // Held in a local for the callbacks, since a later post may change materialId before this
        // one is answered.
        string material = materialId ?? "", url = "students/play_score/" + material;
        var form = new Dictionary<string, string>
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
        APIRequest request = APIRequest.Create().SetTimeOut(10, 10);
        if (!post.isCanNextQuestion)
        {
            // Stored before sending, so that a lost request can be uploaded later. OnPosted
            // removes the copy once the service has taken the result.
            GameDataUnUploadManager.Instance.AddLocalGameData(material, lessonId, url, form);
            request.SetReqFailTips(GameDataUnUploadManager.TipTitle, GameDataUnUploadManager.TipText, isAgain =>
            {
                // Trying again uploads what is stored, not just this result; declining drops this
                // record.
                if (isAgain) GameDataUnUploadManager.Instance.UploadAllGameData(false);
                else GameDataUnUploadManager.Instance.DelGameData(material, lessonId);
            });
        }
        request.Send(APIRequest.kHttpMethodPOST, url, form, (_, isSuccess, text) => OnPosted(post, material, isSuccess, text));
        SettleCoins(post);
    }

    void OnPosted(ResultPost post, string material, bool isSuccess, string text)
    {
        // Comes before the check on this, so the stored copy goes even if the scene has closed
        // meanwhile. A reply that counts as refused leaves the copy in place.
        if (isSuccess && !GameDataUnUploadManager.IsRefused(text)) GameDataUnUploadManager.Instance.DelGameData(material, lessonId);
        if (this == null) return;
        if (!isSuccess)
        {
            // Without an answer nothing would open the Institution edition's panel, so it opens
            // here with no coins. The Standard edition gets its panel from the coin step instead.
            if (!IsInstitution) return;
            PanelManager.ShowToast(1, "网络不佳，未能成功结算Quillo币，可以重新练习");
            ShowResultPanel(post.status, post.getStar, post.isCanNextQuestion, post.nextQuestion, 0, null);
            return;
        }
        JsonNode answer = JsonReading.Parse(text), data = answer.At("data");
        // These numbers replace the award that SettleCoins worked out, and they are set before
        // post.answer so that a panel opened there finds them ready.
        if (IsInstitution)
        {
            (maxCurrencyCount, totalIntegralCount, instrumentType) = (data.Int("integral"), data.Int("total_integral_count"), data.Int("instrument_type"));
            hasIntegral = true;
            post.answer?.Invoke(answer, text);
        }
        // A medal needs both its picture and its flag; when there is one, the coin display is left
        // out.
        bool hasMedal = data.Text("medal_url") != "" && data.Flag("medal_stat");
        if (totalIntegralCount >= 1 && !hasMedal) ShowIntegral(totalIntegralCount, maxCurrencyCount, hasIntegral);
    }

    // Coins

    void SettleCoins(ResultPost post)
    {
        maxCurrencyCount = AwardFor(post.getStar);
        if (!IsStandard) return;
        // Once the day's limit is reached no request goes out, and the result is settled with 0
        // coins at the end.
        if (currencyCountDay >= limitCountDay)
        {
            isShowTips = false;
            Toast("该课程当日Quillo币获取已达上限");
        }
        else if (maxCurrencyCount >= 1)
        {
            // Two questions answered quickly are no repeated request.
            IntegralDataHandle._GetSceneSign(null);
            IntegralDataHandle._CurrencyRequest(new()
            {
                ["add_type"] = "2",
                ["currency_count"] = Text(maxCurrencyCount),
                ["material_id"] = materialId,
                ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
                ["scene_sign"] = ApplicationData.Instance.sceneSign,
            }, (answer, _) => OnCoins(post, answer));
            return;
        }
        // Reached when the limit is met or the award is below 1. post.answer still has to run, or
        // what waits for it would not open.
        CoinsAreSettled(post, 0);
    }

    /// <summary>
    /// With 8 of 10 coins used and an award of 3, the sum 11 passes the limit and 1 is returned.
    /// With 7 used, the sum 10 does not pass it and 3 is returned.
    /// </summary>
    int AwardFor(int stars)
    {
        // Full stars earn the current maximum; fewer earn one coin per star, so 2 stars give 2.
        int award = stars >= FullStars ? defaultMaxCurrencyCount : stars;
        // The service expects what lies above the limit here; it keeps the limit itself.
        return currencyCountDay < limitCountDay && currencyCountDay + award > limitCountDay ? currencyCountDay + award - limitCountDay : award;
    }

    void CoinsAreSettled(ResultPost post, int award)
    {
        // The fields are set ahead of post.answer because a panel opened by it reads them.
        hasIntegral = true;
        maxCurrencyCount = award;
        post.answer?.Invoke(null, "");
    }

    /// <summary>The panel counts from the old total up to the new one, so it opens before the totals change.</summary>
    void OnCoins(ResultPost post, JsonNode answer)
    {
        if (this == null) return;
        // No answer at all counts as not granted, the same as an answer with an error number.
        bool isGranted = answer != null && answer.Int("error") == 0;
        // maxCurrencyCount still holds the amount asked for, so a grant keeps it and a failure
        // turns it into 0.
        CoinsAreSettled(post, isGranted ? maxCurrencyCount : 0);
        if (isGranted)
        {
            // The new count and the next maximum are what AwardFor uses for the following result.
            JsonNode data = answer.At("data");
            (currencyCountDay, defaultMaxCurrencyCount, totalIntegralCount) =
                (data.Int("currency_count_day"), data.Int("next_max_currency_count"), data.Int("total_currency_count"));
        }
        else if (answer != null)
        {
            PanelManager.ShowToast(1, answer.Text("msg"));
            // A refusal that names no total leaves the known one as it is.
            totalIntegralCount = answer.Int("total_currency_count", totalIntegralCount);
        }
    }

    void GetCurrencyInfo() => IntegralDataHandle._GetCurrencyInfo(new()
    {
        ["lesson_id"] = lessonId,
        ["material_id"] = materialId,
        ["add_type"] = "2",
        ["scene_sign"] = ApplicationData.Instance.sceneSign,
    }, OnGetCurrencyInfoCallBack);

    public void OnGetCurrencyInfoCallBack(CurrencyInfoData info)
    {
        (currencyCountDay, limitCountDay, totalIntegralCount) = (info.currencyCountDay, info.limitCountDay, info.totalCurrencyCount);
        // The default stays as the award for full stars, while maxCurrencyCount is overwritten by
        // the next result.
        maxCurrencyCount = defaultMaxCurrencyCount = info.maxCurrencyCount;
    }

    // A recorded homework that still waits for its upload comes first.

    /// <summary>True when none is waiting.</summary>
    public bool IsUploadJobVideo() => !isJob || !LittleGameBase.FindJobVideo();

    public void DelectJobVideo() => LittleGameBase.DeleteJobVideo();
}
