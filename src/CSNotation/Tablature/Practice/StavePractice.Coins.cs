using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

// The coins that a lesson's or a class's practice earns, and their panel.
public sealed partial class StavePractice
{
    const string LimitReached = "该课程当日Quillo币获取已达上限";

    [NotCopied] readonly IntegralDataHandle coins = new();
    int instrumentType = -1;

    public void GetCurrencyInfo() => coins.GetCurrencyInfo(lessonId, materialId);

    void TakeInstitutionAward(JsonNode data)
    {
        (coins.totalIntegralCount, instrumentType, coins.hasIntegral) = (data.Int("total_integral_count"), data.Int("instrument_type"), true);
        ShowCoinsUnlessRecorded();
    }

    void AwardCoins(Action settled)
    {
        int stars = Result.getStar, room = coins.limitCountDay - coins.currencyCountDay;
        coins.isShowTips = false;
        coins.hasIntegral = room > 0;
        coins.maxCurrencyCount = Math.Clamp(stars > 2 ? coins.defaultMaxCurrencyCount : stars, 0, Math.Max(0, room));
        if (room <= 0)
        {
            // Without a limit the service has never said how things stand.
            if (coins.limitCountDay > 0) PanelManager.ShowToast(1, LimitReached, Object.getParent());
            CLog.i(tag, "-------" + LimitReached);
            settled();
            return;
        }
        IntegralDataHandle._CurrencyRequest(AwardFields(stars), (answer, _) =>
        {
            if (answer.At("data") is not { } data) return;
            coins.totalIntegralCount = data.Int("total_currency_count");
            (coins.currencyCountDay, coins.defaultMaxCurrencyCount) = (data.Int("currency_count_day"), data.Int("next_max_currency_count"));
        }, settled);
    }

    Dictionary<string, string> AwardFields(int stars)
    {
        ApplicationData app = ApplicationData.Instance;
        Dictionary<string, string> fields = new() { ["add_type"] = app.AddType };
        if (stars > 2) fields["currency_count"] = "";
        fields["material_id"] = app.AddType == "1" && _curBITResource != null ? Text(_curBITResource.id) : materialId;
        fields["currency_count"] = Text(coins.maxCurrencyCount);
        fields["lesson_id"] = lessonId;
        fields["scene_sign"] = app.sceneSign;
        return fields;
    }

    /// <summary>A recording is looked at first; its preview leads to the panel.</summary>
    void ShowCoinsUnlessRecorded()
    {
        if (this == null || !Object.ActiveInScene || isHaveRecord) return;
        // The coin panel lets the child go on, so an unmet rule needs the other one.
        if (!Held.MayGoOn) showResultPanle();
        else showNewResultPanle();
    }

    public void showNewResultPanle()
    {
        Result.getStar = Math.Min(Result.getStar, 3);
        Dictionary<object, object> data = new()
        {
            [1] = Result.getStar,
            [4] = "再来一次",
            [5] = (Action<int>)OnCoinPanelClick,
            [7] = 1,
            [10] = coins.totalIntegralCount + coins.maxCurrencyCount,
            [11] = coins.maxCurrencyCount,
            [12] = instrumentType,
            [13] = coins.hasIntegral,
            [14] = (Action<SceneObject>)(label =>
                IntegralDataHandle.CountUp(label, coins.totalIntegralCount - coins.maxCurrencyCount, coins.totalIntegralCount)),
            [15] = nameof(StavePractice),
            [18] = 1,
            [22] = coins.isShowTips,
        };
        PanelManager.ShowPanel("LessonCompleteNewPanel2", null, data);
    }

    void OnCoinPanelClick(int index)
    {
        PanelManager.PopPanel();
        if (index == 2)
        {
            CLog.i(tag, "重新再来一次");
            StayPaused();
            return;
        }
        Held.practicePassed = true;
        OnBackButtonClick(false);
    }
}
