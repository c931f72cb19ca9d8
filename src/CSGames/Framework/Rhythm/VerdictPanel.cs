/*
 * Shows the parts for a pass or for a failure, writes the rate as a bare number, and offers
 * replay, going on, both or neither, as the caller of Fill decides.
 */
using System.Globalization;

namespace CSGames;

/// <summary>Passed or not, and by what rate: for a game whose host shows no result.</summary>
public sealed class VerdictPanel : Component
{
    [TemplateField] SceneObject[] whenPassed = [], whenFailed = [];
    [TemplateField] SceneObject rePlayBtn, continueBtn;
    [TemplateField] Text rateText;

    public void Fill(bool isPassed, int rate, bool offersReplay, bool offersContinue)
    {
        foreach (SceneObject part in whenPassed) part.Active = isPassed;
        foreach (SceneObject part in whenFailed) part.Active = !isPassed;
        rateText.Value = rate.ToString(CultureInfo.InvariantCulture);
        rePlayBtn.Active = offersReplay;
        continueBtn.Active = offersContinue;
        // With both buttons, they stand at -140 and 140; a single one gets 0 and takes the middle.
        float apart = offersReplay && offersContinue ? 140 : 0;
        rePlayBtn.Rect.AnchoredPosition = new Vector2(-apart, 0);
        continueBtn.Rect.AnchoredPosition = new Vector2(apart, 0);
    }
}
