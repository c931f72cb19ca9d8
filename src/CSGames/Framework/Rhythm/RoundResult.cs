using System.Globalization;

namespace CSGames;

/// <summary>A game's own panel after a round: what was reached, and whether to play again or to go on.</summary>
public sealed class RoundResult : Component
{
    [TemplateField] SceneObject restartBtn, continueBtn;
    [TemplateField] Text titleText, passText, levelText;
    [TemplateField] Image face;
    [TemplateField] Sprite passedFace, failedFace;

    /// <param name="canGoOn">Without it the child plays again.</param>
    public void Show(bool isPassed, string level, int points, bool canGoOn)
    {
        Object.Active = true;
        titleText.Value = isPassed ? "太棒了！" : "差一点点，再来一次！";
        face.Sprite = isPassed ? passedFace : failedFace;
        levelText.Value = level;
        passText.Value = points.ToString(CultureInfo.InvariantCulture);
        continueBtn.Active = canGoOn;
        restartBtn.Rect.AnchoredPosition = new Vector2(canGoOn ? -140 : 0, restartBtn.Rect.AnchoredPosition.y);
        face.Transform.LocalScale = new Vector3(0.6f, 0.6f, 1);
        Tween.Scale(face.Transform, 1, 0.4f).SetEase(Ease.OutBack);
    }
}
