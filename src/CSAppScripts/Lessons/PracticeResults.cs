using System.Globalization;
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>
/// What follows a practice inside a lesson: its result goes to the service and stays on the device until it is there,
/// coins come from the service, and a panel shows both.
/// </summary>
public sealed class PracticeResults
{
    public int totalIntegralCount, instrumentType = -1, currencyCountDay, limitCountDay;
    /// <summary>The award of this result, and the service's for a full one.</summary>
    public int maxCurrencyCount, defaultMaxCurrencyCount;
    public bool hasIntegral;
    /// <summary>Until the service has told the limit, it alone decides what is won.</summary>
    bool knowsLimit;

    static string LessonId => LessonData.Instance.getCurrentLessonId();
    public static string Text(int number) => number.ToString(CultureInfo.InvariantCulture);

    /// <summary>The standard edition counts coins apart from results; institutions get them with the answer to the result.</summary>
    public static bool CountsCoins => ApplicationData.Instance.appType == Appersion.StandardEdition;

    /// <summary>How many coins there are, and how many more may be won today. Begins a new visit of a practice.</summary>
    public void AskForCoins(string materialId)
    {
        if (!CountsCoins) return;
        IntegralDataHandle._GetSceneSign(() => IntegralDataHandle._GetCurrencyInfo(new()
        {
            ["lesson_id"] = LessonId,
            ["material_id"] = materialId,
            ["add_type"] = "1",
            ["scene_sign"] = ApplicationData.Instance.sceneSign,
        }, info =>
        {
            (currencyCountDay, limitCountDay, totalIntegralCount) = (info.currencyCountDay, info.limitCountDay, info.totalCurrencyCount);
            defaultMaxCurrencyCount = maxCurrencyCount = info.maxCurrencyCount;
            knowsLimit = true;
        }));
    }

    /// <param name="keepsCopy">Off when a next question follows at once: its result replaces this one.</param>
    /// <param name="answered">With the answer, or null when there was none.</param>
    public static void Post(
        string materialId, Dictionary<string, string> fields, bool keepsCopy, Action<JsonNode> answered, EHttpMethod? method = null, int seconds = 10)
    {
        void Answered(APIRequest request, bool isSuccess, string text) => answered(isSuccess ? JsonReading.Parse(text) : null);
        GameDataUnUploadManager.Post("students/play_score/" + materialId, fields, Answered, method, keepsCopy, seconds);
    }

    /// <summary>The award of an institution, which came with the answer to the result.</summary>
    public void TakeAward(JsonNode data)
    {
        (totalIntegralCount, maxCurrencyCount, instrumentType) = (data.Int("total_integral_count"), data.Int("integral"), data.Int("instrument_type"));
        hasIntegral = true;
    }

    /// <summary>
    /// Asks for the coins of a result. <paramref name="settled"/> runs when it is known what was won, and once more with
    /// nothing won when the service did not answer, unless <paramref name="unanswered"/> takes its place.
    /// </summary>
    /// <param name="countFirst">Chord practices name the coins before the material.</param>
    public void AwardCoins(int stars, string materialId, SceneObject toastParent, Action settled, Action unanswered = null, bool countFirst = false)
    {
        if (!CountsCoins) return;
        bool isFull = knowsLimit && currencyCountDay >= limitCountDay;
        int award = stars < 3 || !knowsLimit ? stars : defaultMaxCurrencyCount;
        if (knowsLimit && !isFull) award = Math.Min(award, limitCountDay - currencyCountDay);
        maxCurrencyCount = award;
        if (isFull) PanelManager.ShowToast(1, "该课程当日Quillo币获取已达上限", toastParent);
        if (isFull || award < 1)
        {
            hasIntegral = true;
            maxCurrencyCount = 0;
            settled();
            return;
        }
        var fields = new Dictionary<string, string> { ["add_type"] = "1" };
        if (countFirst) fields["currency_count"] = Text(award);
        fields["material_id"] = materialId;
        fields["lesson_id"] = LessonId;
        fields["currency_count"] = Text(award);
        fields["scene_sign"] = ApplicationData.Instance.sceneSign;
        IntegralDataHandle._CurrencyRequest(fields, (answer, _) =>
        {
            if (answer == null)
            {
                maxCurrencyCount = 0;
                (unanswered ?? settled)();
            }
            else if (answer.Int("error") == 1)
            {
                PanelManager.ShowToast(1, answer.Text("msg"));
                totalIntegralCount = answer.Int("total_currency_count");
            }
            else
            {
                JsonNode data = answer.At("data");
                (currencyCountDay, defaultMaxCurrencyCount, totalIntegralCount) =
                    (data.Int("currency_count_day"), data.Int("next_max_currency_count"), data.Int("total_currency_count"));
            }
        }, () =>
        {
            hasIntegral = true;
            settled();
        });
    }

    /// <summary>What the result panel shows. Its button callback gets 1 to go on, 2 to play again.</summary>
    public Dictionary<object, object> PanelData(int stars, int status, Action<int> onButton) => new()
    {
        [1] = Math.Min(stars, 3),
        [3] = status == 0 ? "继续学习" : "跳过学习",
        [4] = "再来一次",
        [5] = onButton,
        [10] = totalIntegralCount + maxCurrencyCount,
        [11] = maxCurrencyCount,
        [12] = instrumentType,
        [13] = hasIntegral,
        [14] = (Action<SceneObject>)(label => IntegralDataHandle.CountUp(label, totalIntegralCount - maxCurrencyCount, totalIntegralCount)),
        [15] = "BITPlayer",
        [18] = 1,
    };
}
