using System.Globalization;

namespace CSGames;

/// <summary>A game's own panel after a round: what was reached, and whether to play again or to go on.</summary>
public sealed class RoundResult : Component
{
    [TemplateField] SceneObject panel, restartBtn, continueBtn, passResultBGObj, noPassResultBGObj;
    /// <summary>Holds a bar for each judgement that the game knows, under its name.</summary>
    [TemplateField] SceneObject resultScorePanel;
    [TemplateField] Text titleText, passText, levelText;

    public void Fill(string song, int points, string level = "")
    {
        titleText.Value = song;
        passText.Value = points.ToString(CultureInfo.InvariantCulture);
        levelText.Value = level;
    }

    public void FillRow(StrokeJudgement judgement, int count, int all, string label)
    {
        SceneObject row = resultScorePanel.getChildByName(judgement.ToString());
        row.Get<Slider>().Max = Math.Max(1, all);
        row.Get<Slider>().Value = count;
        row.getChildByName("Percentage").Get<Text>().Value = label;
    }

    public void FillCombo(int longest) =>
        resultScorePanel.getChildByName("MaxCombo").Get<Text>().Value = longest.ToString(CultureInfo.InvariantCulture);

    /// <param name="canGoOn">Without it the child plays again.</param>
    public void SetPassed(bool isPassed, bool canGoOn)
    {
        passResultBGObj.Active = isPassed;
        noPassResultBGObj.Active = !isPassed;
        continueBtn.Active = canGoOn;
        restartBtn.Rect.AnchoredPosition = new Vector2(canGoOn ? -140 : 0, restartBtn.Rect.AnchoredPosition.y);
    }

    public void Show()
    {
        Object.Active = true;
        panel.Transform.LocalScale = new Vector3(0.8f, 0.8f, 1);
        Tween.Scale(panel.Transform, 1, 0.25f).SetEase(Ease.OutBack);
    }

    public void Hide() => Object.Active = false;
}
