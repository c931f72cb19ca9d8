/*
 * Fills a ring and writes both a percentage and a count into child text objects. Both
 * setUpProgress overloads drop bad input, go through Show to update all the widgets, and then let
 * setShowMode pick which text is seen.
 */
using System.Globalization;
using StageEngine;

namespace CSAppScripts;

/// <summary>A ring with a percentage, or with "3/4".</summary>
public sealed class CircleProgressBar : Component
{
    SceneObject progressTextObj, currentValueObj, totalValueObj;
    Image foreImg;

    protected override void OnCreated()
    {
        foreImg = Object.getChildByName("ForeImg").Get<Image>();
        progressTextObj = Object.getChildByName("ProgressText");
        currentValueObj = Object.getChildByName("CurrentValueText");
        totalValueObj = Object.getChildByName("TotalValueText");
        setUpProgress(0);
    }

    public void setUpProgress(float progress)
    {
        if (progress < 0) return;
        Show((int)(progress * 100), 100, progress);
        setShowMode(false);
    }

    public void setUpProgress(int currentValue, int totalValue, bool bShowValue)
    {
        // A total below 1 is refused, so the division below never meets a zero; the display then
        // stays as it was.
        if (currentValue < 0 || totalValue < 1) return;
        Show(currentValue, totalValue, currentValue / (float)totalValue);
        setShowMode(bShowValue);
    }

    void Show(int current, int total, float progress)
    {
        currentValueObj.setText(current.ToString(CultureInfo.InvariantCulture));
        totalValueObj.setText("/" + total.ToString(CultureInfo.InvariantCulture));
        // The cast drops the fraction: 2 of 3 is 0.666 and reads 66%.
        progressTextObj.setText((int)(progress * 100) + "%");
        foreImg.FillAmount = progress;
    }

    public void setShowMode(bool bShowValue)
    {
        currentValueObj.setVisible(bShowValue);
        totalValueObj.setVisible(bShowValue);
        progressTextObj.setVisible(!bShowValue);
    }
}
