using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>What a result has won, as its panel tells it. The total has grown already.</summary>
public readonly record struct CoinsWon(int Won, int Total, bool IsSettled = true, int Instrument = -1)
{
    /// <summary>With these the day's coins are used up.</summary>
    public bool IsLimitReached { get; init; }
}

/// <summary>For what coins are asked.</summary>
public sealed record CoinClaim(string MaterialId, string AddType, string LessonId)
{
    /// <summary>The request's fields, in the order in which the service gets them.</summary>
    public string[] Fields { get; init; } = ["add_type", "material_id", "lesson_id", "currency_count", "scene_sign"];
    /// <summary>From homework the service expects what lies above the limit; it keeps the limit itself.</summary>
    public bool AsksForExcess { get; init; }
    /// <summary>For fewer coins the service is not asked.</summary>
    public int Least { get; init; } = 1;
    public SceneObject ToastPlace { get; init; }

    /// <summary>Of a tuner or a practice that has no host.</summary>
    public static CoinClaim InPractice(string materialId, string lessonId) => new(materialId, ApplicationData.Instance.AddType, lessonId)
    {
        Fields = ["currency_count", "material_id", "lesson_id", "scene_sign", "add_type"],
    };

    public static CoinClaim InLesson(string materialId) => new(materialId, "1", LessonData.Instance.getCurrentLessonId());

    public Dictionary<string, string> FieldsFor(int coins) => Fields.ToDictionary(field => field, field => field switch
    {
        "add_type" => AddType,
        "material_id" => MaterialId,
        "lesson_id" => LessonId,
        "currency_count" => PracticeResults.Text(coins),
        _ => ApplicationData.Instance.sceneSign,
    });
}

/// <summary>
/// The coins that one screen or practice wins, and their daily limit. Until the service has told the limit, it alone decides.
/// </summary>
public sealed class DailyCoins
{
    const int FullStars = 3;
    /// <summary>Seconds; the stars don't wait longer for the coins, which reach the total all the same.</summary>
    public const float Patience = 3;

    int today, limit, total;
    DateTime limitDay;
    double toldAt = -1;

    /// <summary>What three stars earn, as the service has told it last, on whichever screen; a setting until it has.</summary>
    static int defaultMaxCurrencyCount
    {
        get => Preferences.GetInt("full_coin_award", StgUtils.AppConfig.GetInt("full_coin_award"));
        set => Preferences.Set("full_coin_award", value);
    }

    /// <summary>A panel may stay open overnight, and the limit of another day no longer holds.</summary>
    bool KnowsLimit => limitDay == DateTime.Today;

    /// <summary>The day's limit is reached.</summary>
    public bool IsUsedUp => KnowsLimit && today >= limit;

    /// <summary>Of the last result.</summary>
    public CoinsWon Won { get; private set; } = new(0, 0, IsSettled: false);

    /// <summary>In the standard edition coins are asked for.</summary>
    public static bool AreAskedFor => ApplicationData.Instance.appType == Appersion.StandardEdition;
    /// <summary>In these they come with the answer to the result. The others have none.</summary>
    static bool ComeWithAnswer => ApplicationData.Instance.appType is Appersion.InstitutionEdition or Appersion.Plumvey;

    /// <summary>A new visit of a practice in a lesson.</summary>
    public void BeginVisit(string materialId)
    {
        if (!AreAskedFor) return;
        IntegralDataHandle._GetSceneSign(null);
        Ask(CoinClaim.InLesson(materialId));
    }

    /// <summary>How many there are, and how many more may be won today.</summary>
    public void Ask(CoinClaim claim) => IntegralDataHandle._GetCurrencyInfo(new()
    {
        ["lesson_id"] = claim.LessonId,
        ["material_id"] = claim.MaterialId,
        ["add_type"] = claim.AddType,
        ["scene_sign"] = ApplicationData.Instance.sceneSign,
    }, Take);

    public void Take(CurrencyInfoData info)
    {
        total = info.totalCurrencyCount;
        Won = new(0, total, Won.IsSettled, Won.Instrument);
        // An answer without a limit does not set one.
        if (info.limitCountDay == CurrencyInfoData.NoLimitTold) return;
        (today, limit, defaultMaxCurrencyCount) = (info.currencyCountDay, info.limitCountDay, info.maxCurrencyCount);
        limitDay = DateTime.Today;
    }

    /// <summary>Those that came with the answer to a result; none without one, or when it was refused.</summary>
    public CoinsWon Take(JsonNode data)
    {
        if (data is not JsonObject) return Won = Nothing;
        total = data.Int("total_integral_count");
        return Won = new(data.Int("integral"), total, Instrument: data.Int("instrument_type"));
    }

    /// <summary>Asks for the coins of a result, whatever the edition. <paramref name="settled"/> runs once.</summary>
    public void Award(int stars, CoinClaim claim, Action<CoinsWon> settled)
    {
        Action<CoinsWon> settle = Once(settled);
        if (IsUsedUp)
        {
            // Some games post two results at once.
            if (toldAt != Time.Now) PanelManager.ShowToast(1, "该课程当日Quillo币获取已达上限", claim.ToastPlace);
            toldAt = Time.Now;
            settle(Nothing);
            return;
        }
        int wish = WishFor(stars, claim);
        if (wish < claim.Least)
        {
            settle(Nothing);
            return;
        }
        IntegralDataHandle._CurrencyRequest(claim.FieldsFor(wish), (answer, _) =>
        {
            // The total grows first.
            int won = Granted(answer, wish);
            settle(Nothing with { Won = won, IsLimitReached = IsUsedUp });
        });
        // What fits below the limit is granted, even if only later.
        CSTimer.AddTimer(Patience).OnCompleted(() =>
            settle(KnowsLimit ? Nothing with { Won = wish, Total = total + wish } : Nothing));
    }

    /// <summary>Asks for the coins of a lesson's end. How many it wins, if any, only the service knows.</summary>
    /// <param name="settled">Runs once. Without an answer in time the coins are not settled.</param>
    public void EndLesson(CoinClaim claim, bool wins, Action<CoinsWon> settled)
    {
        Action<CoinsWon> settle = Once(settled);
        IntegralDataHandle._CurrencyRequest(claim.FieldsFor(0), (answer, _) =>
        {
            JsonNode data = answer.At("data");
            if (answer != null) total = data.Int("total_currency_count", answer.Int("total_currency_count"));
            int won = wins && answer.Int("error") != 1 ? data.Int("lesson_finally_practice_currency_count") : 0;
            settle(new(won, total, IsSettled: answer != null));
        }, null, wins ? "" : "currency/get_quillo_currency_info");
        CSTimer.AddTimer(Patience).OnCompleted(() => settle(new(0, total, IsSettled: false)));
    }

    /// <summary>Asks for the coins of a practice and posts its result; neither waits for the other on its way.</summary>
    /// <param name="settled">Once, when both have been answered or have taken too long.</param>
    public void PostAndAward(
        string url, Dictionary<string, string> fields, int stars, CoinClaim claim, Action<CoinsWon, bool, string> settled, int seconds = 10)
    {
        CoinsWon? award = null;
        (bool IsSuccess, string Text)? answer = null;
        Award(stars, claim, won =>
        {
            award = won;
            SettleBoth();
        });
        GameDataUnUploadManager.Get(url, fields, (_, isSuccess, text) =>
        {
            answer = (isSuccess, text);
            SettleBoth();
        }, seconds);

        void SettleBoth()
        {
            if (award is { } won && answer is { } told) settled(won, told.IsSuccess, told.Text);
        }
    }

    int WishFor(int stars, CoinClaim claim)
    {
        int wish = stars >= FullStars ? defaultMaxCurrencyCount : stars;
        if (!KnowsLimit) return Math.Max(stars, wish);
        int excess = today + wish - limit;
        if (excess <= 0) return wish;
        return claim.AsksForExcess ? excess : limit - today;
    }

    int Granted(JsonNode answer, int wish)
    {
        // An answer without the counts tells of no coins.
        if (answer.Int("error") != 0 || answer.At("data") is not JsonObject data)
        {
            total = answer.Int("total_currency_count", total);
            return 0;
        }
        (today, total) = (data.Int("currency_count_day"), data.Int("total_currency_count"));
        defaultMaxCurrencyCount = data.Int("next_max_currency_count", defaultMaxCurrencyCount);
        return wish;
    }

    /// <summary>
    /// Settles the coins of a result that was just posted, in the way of the edition. <paramref name="settled"/> runs once in each.
    /// </summary>
    /// <returns>Takes the service's answer to the result, or null when there was none.</returns>
    public Action<JsonNode> Settle(int stars, CoinClaim claim, Action<CoinsWon> settled)
    {
        if (AreAskedFor)
        {
            Award(stars, claim, settled);
            return _ => { };
        }
        Action<CoinsWon> settle = Once(settled);
        CSTimer.AddTimer(Patience).OnCompleted(() => settle(Nothing));
        return answer => settle(ComeWithAnswer && APIRequest.IsAgreed(answer) ? Take(answer.At("data")) : Nothing);
    }

    CoinsWon Nothing => new(0, total, Instrument: Won.Instrument);

    Action<CoinsWon> Once(Action<CoinsWon> settled)
    {
        bool isSettled = false;
        return won =>
        {
            if (isSettled) return;
            isSettled = true;
            settled(Won = won);
        };
    }
}
