using System.Text.Json.Nodes;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

// The coins that a lesson's or a class's practice earns, and their panel.
public sealed partial class StavePractice
{
    [NotCopied] readonly DailyCoins coins = new();

    bool WinsCoins => !inScoreLibrary && DailyCoins.AreAskedFor;
    CoinClaim Claim => new(materialId, ApplicationData.Instance.AddType, lessonId);

    public void GetCurrencyInfo() => coins.Ask(Claim);

    void TakeInstitutionAward(JsonNode data)
    {
        coins.Take(data);
        ShowCoinsUnlessRecorded();
    }

    void PostAndAward(string path, Dictionary<string, string> fields, int seconds)
    {
        string[] lastFields = ["lesson_id", "scene_sign"];
        CoinClaim claim = Claim with
        {
            MaterialId = ApplicationData.Instance.AddType == "1" && _curBITResource != null ? Text(_curBITResource.id) : materialId,
            // A full award names the coins first.
            Fields = Result.getStar > 2
                ? ["add_type", "currency_count", "material_id", .. lastFields]
                : ["add_type", "material_id", "currency_count", .. lastFields],
            ToastPlace = Object.getParent(),
        };
        coins.PostAndAward(path, fields, Result.getStar, claim,
            (_, isSuccess, text) => postGameScoreCallback(null, isSuccess, text), seconds);
    }

    /// <summary>A recording is looked at first; its preview leads to the panel.</summary>
    void ShowUnlessRecorded(Action show)
    {
        if (!isHaveRecord) show();
        else withoutFilm = () =>
        {
            Tipsmanager.HideTips();
            show();
        };
    }

    // The coin panel lets the child go on, so an unmet rule needs the other one.
    void ShowCoinsUnlessRecorded() => WhenInFront(() => ShowUnlessRecorded(Held.MayGoOn ? showNewResultPanle : showResultPanle));

    public void showNewResultPanle() =>
        new ResultPanel(Result.getStar, GoOnFromPanel, StayPaused, NextStep.None, coins.Won)
        {
            Screen = nameof(StavePractice),
            Tip = Result.microphoneTip,
        }.Show();

    void GoOnFromPanel()
    {
        Held.practicePassed = true;
        OnBackButtonClick(false);
    }
}
