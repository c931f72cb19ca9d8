using System.Globalization;
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>Coins as the service counts them.</summary>
public sealed class CurrencyInfoData
{
    public readonly record struct ResultPanelStruct(int maxCurrencyCount, int totalCurrencyCount, bool hasIntegral);

    public int currencyCountDay, limitCountDay, maxCurrencyCount, totalCurrencyCount;
    /// <summary>What the practice itself earned.</summary>
    public int getCurrencyCount;
    public Action<ResultPanelStruct> onShowResultPanelCallback;
}

/// <summary>Asks the service for coins and their daily limit, and shows what was won. One for each practice scene that wins coins.</summary>
public sealed class IntegralDataHandle
{
    public static readonly CurrencyInfoData currencyInfoData = new();

    public int totalIntegralCount, currencyCountDay, limitCountDay;
    /// <summary>The award of this result, and the service's for a full one.</summary>
    public int maxCurrencyCount, defaultMaxCurrencyCount;
    public bool hasIntegral, isShowTips, isPlayTunnerAudioTip = true;
    /// <summary>The panel of the coins was left without going on.</summary>
    public Action onAgain;
    int visits;

    /// <summary>The practice was left: what is still asked for shows no panel any more.</summary>
    public void Leave() => visits++;

    static string Text(int number) => number.ToString(CultureInfo.InvariantCulture);
    public static void Toast(string text) => PanelManager.ShowToast(1, text);

    /// <summary>Marks the visit of a practice scene.</summary>
    public static void _GetSceneSign(Action then)
    {
        ApplicationData.Instance.sceneSign = DateTimeOffset.UtcNow.ToUnixTimeSeconds().ToString(CultureInfo.InvariantCulture);
        then?.Invoke();
    }

    // How many there are

    public void GetCurrencyInfo(string lessonId, string materialId) => _GetCurrencyInfo(new()
    {
        ["lesson_id"] = lessonId,
        ["material_id"] = materialId,
        ["add_type"] = ApplicationData.Instance.AddType,
        ["scene_sign"] = ApplicationData.Instance.sceneSign,
    }, OnGetCurrencyInfoCallBack);

    public static void _GetCurrencyInfo(Dictionary<string, string> parameters, Action<CurrencyInfoData> callback) =>
        APIRequest.Create().Send(APIRequest.kHttpMethodGET, "currency/get_quillo_currency_info", parameters, (_, isSuccess, text) =>
        {
            if (!isSuccess) return;
            JsonNode data = JsonReading.Parse(text).At("data");
            currencyInfoData.currencyCountDay = data.Int("currency_count_day");
            currencyInfoData.limitCountDay = data.Int("limit_count_day");
            currencyInfoData.maxCurrencyCount = data.Int("max_currency_count");
            currencyInfoData.totalCurrencyCount = data.Int("total_currency_count");
            callback(currencyInfoData);
        });

    public void OnGetCurrencyInfoCallBack(CurrencyInfoData info)
    {
        (currencyCountDay, limitCountDay, totalIntegralCount) = (info.currencyCountDay, info.limitCountDay, info.totalCurrencyCount);
        defaultMaxCurrencyCount = maxCurrencyCount = info.maxCurrencyCount;
    }

    // Winning some

    public static void _CurrencyRequest(Dictionary<string, string> parameters, Action<JsonNode, string> callback, Action show = null, string url = "") =>
        APIRequest.Create()
            .Send(APIRequest.kHttpMethodGET, string.IsNullOrEmpty(url) ? "currency/add_quillo_currency" : url, parameters,
                (_, isSuccess, text) =>
        {
            show?.Invoke();
            callback(isSuccess ? JsonReading.Parse(text) : null, text);
        });

    public void CurrencyRequest(string materialId, Action onEnd, CurrencyInfoData info, string lessonId)
    {
        if (info != null) maxCurrencyCount = info.getCurrencyCount >= 3 ? defaultMaxCurrencyCount : info.getCurrencyCount;
        isPlayTunnerAudioTip = false;
        if (currencyCountDay >= limitCountDay)
        {
            isShowTips = hasIntegral = false;
            maxCurrencyCount = 0;
            Toast("该课程当日Quillo币获取已达上限");
            _ShowResult(onEnd, info);
            return;
        }
        maxCurrencyCount = Math.Min(maxCurrencyCount, limitCountDay - currencyCountDay);
        int visit = visits;
        _CurrencyRequest(new()
        {
            ["currency_count"] = Text(maxCurrencyCount),
            ["material_id"] = materialId,
            ["lesson_id"] = string.IsNullOrEmpty(lessonId) ? LessonData.Instance.getCurrentLessonId() : lessonId,
            ["scene_sign"] = ApplicationData.Instance.sceneSign,
            ["add_type"] = ApplicationData.Instance.AddType,
        }, (answer, _) =>
        {
            // Without an answer nothing was granted.
            if (answer == null) maxCurrencyCount = 0;
            else if (answer.Int("error") == 1)
            {
                Toast(answer.Text("msg"));
                totalIntegralCount = answer.Int("total_currency_count");
            }
            else
            {
                JsonNode data = answer.At("data");
                (currencyCountDay, totalIntegralCount, defaultMaxCurrencyCount) =
                    (data.Int("currency_count_day"), data.Int("total_currency_count"), data.Int("next_max_currency_count"));
            }
            hasIntegral = true;
            if (visit == visits) _ShowResult(onEnd, info);
        });
    }

    /// <summary>The result of a tuner or drum practice, which has no points of its own.</summary>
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
        }, (_, isSuccess, _) =>
        {
            if (!isSuccess) SystemTipsUI.Toast("积分数据上传失败");
            else if (isInTunerScene) onEnd?.Invoke();
        });
        hasIntegral = true;
        if (!isInTunerScene) CurrencyRequest(materialId, onEnd, null, "");
    }

    // Showing them

    void _ShowResult(Action onEnd, CurrencyInfoData info)
    {
        if (onEnd != null) _ShowResultPanel(onEnd);
        else info?.onShowResultPanelCallback?.Invoke(new(maxCurrencyCount, totalIntegralCount, hasIntegral));
    }

    public void _ShowResultPanel(Action onEnd) => PanelManager.ShowPanel("LessonCompleteNewPanel2", null, new Dictionary<object, object>
    {
        [1] = 3,
        [5] = (Action<int>)(button =>
        {
            PanelManager.PopPanel();
            if (button == 1) onEnd?.Invoke();
            else onAgain?.Invoke();
        }),
        [10] = totalIntegralCount,
        [11] = maxCurrencyCount,
        [13] = hasIntegral,
        [14] = (Action<SceneObject>)(label => CountUp(label, totalIntegralCount - maxCurrencyCount, totalIntegralCount)),
        [20] = false,
        [22] = isShowTips,
    });

    /// <summary>Runs a label up to the new total.</summary>
    public static void CountUp(SceneObject label, int from, int to)
    {
        Text text = label == null ? null : label.GetInChildren<Text>(true);
        float shown = from;
        Tween.Value(() => shown, value =>
        {
            shown = value;
            if (text != null) text.Value = Text((int)MathF.Floor(value));
        }, to, 0.3f, text);
    }
}
