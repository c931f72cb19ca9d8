using System.Globalization;
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>Coins as the service counts them.</summary>
public sealed class CurrencyInfoData
{
    public const int NoLimitTold = -1;
    public int currencyCountDay, limitCountDay, maxCurrencyCount, totalCurrencyCount;
}

/// <summary>The service's calls about coins, and the award of a tuner.</summary>
public sealed class IntegralDataHandle
{
    const int FullStars = 3;
    const string AddCoins = "currency/add_quillo_currency";
    public static readonly CurrencyInfoData currencyInfoData = new();

    readonly DailyCoins coins = new();
    public bool isPlayTunnerAudioTip = true;
    /// <summary>The panel of the coins was left without going on.</summary>
    public Action onAgain;
    /// <summary>The practice that shows it.</summary>
    public Transform place;
    int visits;

    /// <summary>The practice was left: what is still asked for shows no panel any more.</summary>
    public void Leave() => visits++;

    /// <summary>Marks the visit of a practice scene.</summary>
    public static void _GetSceneSign(Action then)
    {
        ApplicationData.Instance.sceneSign = DateTimeOffset.UtcNow.ToUnixTimeSeconds().ToString(CultureInfo.InvariantCulture);
        then?.Invoke();
    }

    // How many there are

    public void GetCurrencyInfo(string lessonId, string materialId) => coins.Ask(CoinClaim.InPractice(materialId, lessonId));

    public static void _GetCurrencyInfo(Dictionary<string, string> parameters, Action<CurrencyInfoData> callback) =>
        APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodGET, "currency/get_quillo_currency_info", parameters, (_, isSuccess, text) =>
        {
            // A refusal tells no limit.
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            if (!APIRequest.IsAgreed(answer) || answer.At("data") is not JsonObject data) return;
            currencyInfoData.currencyCountDay = data.Int("currency_count_day");
            currencyInfoData.limitCountDay = data.Int("limit_count_day", CurrencyInfoData.NoLimitTold);
            currencyInfoData.maxCurrencyCount = data.Int("max_currency_count");
            currencyInfoData.totalCurrencyCount = data.Int("total_currency_count");
            callback(currencyInfoData);
        });

    // Winning some

    /// <summary>
    /// Tells a refusal itself, if the service has words for it. Coins that could not be asked for are asked for later; the screen then
    /// hears of none.
    /// </summary>
    public static void _CurrencyRequest(Dictionary<string, string> parameters,
        Action<JsonNode, string> callback, Action show = null, string url = "")
    {
        if (string.IsNullOrEmpty(url)) url = AddCoins;
        APIRequest.Create().Quiet().SetFailReUpload(url == AddCoins)
            .Send(APIRequest.kHttpMethodGET, url, parameters, (request, isSuccess, text) =>
        {
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            string refusal = answer.Int("error") == 1 ? answer.Text("msg") : "";
            if (refusal != "" && !request.WasLeft) PanelManager.ShowToast(1, refusal);
            show?.Invoke();
            callback(answer, text);
        });
    }

    /// <summary>A full award, whatever was played.</summary>
    public void CurrencyRequest(string materialId, Action onEnd)
    {
        isPlayTunnerAudioTip = false;
        int visit = visits;
        bool isTooLate = coins.IsUsedUp;
        coins.Award(FullStars, CoinClaim.InPractice(materialId, LessonData.Instance.getCurrentLessonId()), won =>
        {
            if (visit == visits) new ResultPanel(FullStars, onEnd, onAgain, NextStep.None, won with { IsSettled = !isTooLate }) { Place = place }.Show();
        });
    }

    /// <summary>The result of a tuner, which has no points of its own.</summary>
    public void PostToServer(Action onEnd, string materialId, bool isInTunerScene)
    {
        GameDataUnUploadManager.Post("students/play_score/" + materialId, new()
        {
            ["score"] = "0",
            ["getStar"] = "0",
            ["score_level"] = "0",
            ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
            ["completed"] = "0",
            ["score_type"] = "0",
            ["game_type"] = "0",
            ["home_work"] = "1",
            ["result_data"] = "",
            ["integral"] = "3",
            ["pass_cut"] = "0",
            ["game_model"] = "0",
        }, (_, _, _) =>
        {
            if (isInTunerScene) onEnd?.Invoke();
        });
        if (!isInTunerScene) CurrencyRequest(materialId, onEnd);
    }
}
