/*
 * Holds two progress displays that work alone: a masked bar with division marks, and a ring with
 * text. In both, the public setters drop invalid input and leave the old display, then hand the
 * values to one private drawing method. The bar builds its marks anew on each update, while the
 * ring writes the percentage and the count every time and only switches which is visible.
 */
using System.Globalization;
using StageEngine;

namespace CSAppScripts;

/// <summary>A bar revealed by a mask, with marks between its segments.</summary>
public sealed class DivProgressBar : Component
{
    public Sprite leftSprite, fullSprite;
    SceneObject maskObj, divObj, foregroundObj, divMarkContianerObj;
    readonly List<SceneObject> divObjList = [];

    protected override void OnCreated()
    {
        maskObj = Object.getChildByName("MaskContainer");
        foregroundObj = maskObj.getChildByName("Foreground");
        divObj = Object.getChildByName("DivImg");
        divMarkContianerObj = Object.getChildByName("DivMarkContainer");
    }

    public void setProgress(float current, float total)
    {
        if (current < 0 || total <= 0) return;
        Draw(current, total);
        Mark((int)total < 25 ? (int)total : 10);
    }

    public void setProgress(float progress)
    {
        if (progress < 0) return;
        // Cut to whole percents, so 0.999 draws 99 of 100 and keeps leftSprite; only 1 or more
        // brings fullSprite.
        Draw((int)(Math.Min(progress, 1) * 100), 100);
        Mark(10);
    }

    void Draw(float current, float total)
    {
        float width = Object.getContentRectSize().x;
        // Capping makes an overfull bar equal to its total, which the sprite choice below tests
        // for.
        current = Math.Min(current, total);
        maskObj.setPositionOffsetRight(width - current * width / total);
        foregroundObj.setSprite(current == total ? fullSprite : leftSprite, false);
    }

    void Mark(int segments)
    {
        // Without this, the marks of earlier updates would pile up under the new ones.
        divMarkContianerObj.removeAllChildren();
        divObjList.Clear();
        float width = Object.getContentRectSize().x;
        // Starts at 1 because only inner borders get a mark: width 200 in 4 segments puts them at
        // 50, 100 and 150.
        for (int i = 1; i < segments; i++)
        {
            SceneObject mark = divObj.clone<SceneObject>();
            divMarkContianerObj.addChild(mark);
            mark.setAnchorsPoint(new Vector2(0, 0.5f));
            mark.setPositionX(width / segments * i);
            mark.setVisible(true);
            divObjList.Add(mark);
        }
    }
}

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
        // The hidden count is filled too, 0.5 as 50 and /100, so setShowMode(true) can reveal it
        // without a new update.
        Show((int)(progress * 100), 100, progress);
        setShowMode(false);
    }

    public void setUpProgress(int currentValue, int totalValue, bool bShowValue)
    {
        if (currentValue < 0 || totalValue < 1) return;
        // The cast avoids whole-number division, which would turn 3 of 4 into 0 instead of 0.75.
        Show(currentValue, totalValue, currentValue / (float)totalValue);
        setShowMode(bShowValue);
    }

    void Show(int current, int total, float progress)
    {
        currentValueObj.setText(current.ToString(CultureInfo.InvariantCulture));
        totalValueObj.setText("/" + total.ToString(CultureInfo.InvariantCulture));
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
