/*
 * Draws progress by moving the right edge of a mask over the foreground, then lays cloned marks
 * over the bar at equal distances. Both setProgress overloads ignore negative input, and go
 * through Draw for the fill and Mark for the divisions.
 */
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
        // Below 25, each whole unit is a segment: a total of 5 gets 4 marks. From 25 on, ten
        // segments keep the marks apart.
        Mark((int)total < 25 ? (int)total : 10);
    }

    public void setProgress(float progress)
    {
        if (progress < 0) return;
        Draw((int)(Math.Min(progress, 1) * 100), 100);
        Mark(10);
    }

    void Draw(float current, float total)
    {
        float width = Object.getContentRectSize().x;
        current = Math.Min(current, total);
        // The mask gives up the unfilled part: at width 200, 3 of 4 leaves 200 - 150 = 50 on the
        // right.
        maskObj.setPositionOffsetRight(width - current * width / total);
        foregroundObj.setSprite(current == total ? fullSprite : leftSprite, false);
    }

    void Mark(int segments)
    {
        divMarkContianerObj.removeAllChildren();
        divObjList.Clear();
        float width = Object.getContentRectSize().x;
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
