/*
 * Shows one flag over the timeline and reports when its button deletes it. setupDetailUI moves the
 * flag to a mark, fills in name and colour, and remembers the mark's time and position. A tap on
 * the button hides the flag and hands these two values back, so the listener can tell which mark
 * is meant.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

public delegate void onEventDetailRemove(int eventTime, float eventMarkPosX);

/// <summary>
/// The flag that stands in place of a chosen mark of the timeline: the name of its resource, and a button that deletes it.
/// </summary>
public sealed class EventDetail : Component
{
    static readonly Color32 colorShow = new(248, 185, 0, 255), colorPractice = new(243, 119, 89, 255);

    [TemplateField] SceneObject deleteObj, spotObj, trunkObj, headObj;
    [TemplateField] Text nameText;
    onEventDetailRemove removeCallback;
    int eventAbsTime;
    float eventMarkPosX;

    public static Color ColorOf(in BITEventNodeInfo info) =>
        info.eventType == BITEventType.BITEventType_BranchTimeline ? colorPractice : colorShow;

    protected override void OnCreated() => ClickListener.Get(deleteObj).onClick = _ => onRemove();

    public void setEventDetailRemoveCallback(onEventDetailRemove callback) => removeCallback = callback;

    public void setupDetailUI(SceneObject parent, BITEventNodeInfo info, float eventMarkX)
    {
        (eventAbsTime, eventMarkPosX) = (info.absoluteTime, eventMarkX);
        // Comes before the placing below, since the position is set within this parent and the
        // canvas is later looked up through it.
        Transform.SetParent(parent.Transform, false);
        Transform.SetLast();
        Object.Active = true;
        Object.setPositionX(eventMarkX);
        nameText.Value = info.resName ?? "";
        foreach (SceneObject part in (SceneObject[])[spotObj, headObj, trunkObj]) part.setColor(ColorOf(info));
        // Has to follow setPositionX, because it reads where the flag now stands.
        adjustDetailHeadUI();
    }

    /// <summary>Keeps the head on the screen.</summary>
    public void adjustDetailHeadUI()
    {
        float screenWidth = ScreenResolution.width, headWidth = headObj.Rect.Size.x, half = headWidth / 2;
        // Measured from the left edge, taking the canvas origin to be the middle of the screen.
        float x = Object.GetInParents<Canvas>().Transform.ToLocalPoint(Transform.Position).x + screenWidth / 2;
        CLog.i(nameof(EventDetail), $"screenPosX   headWidth   screenWidth  {x}   {headWidth}   {screenWidth}");
        // An offset from the flag, computed afresh, so repeated calls don't add up. With a screen
        // of 1000 and a head of 200, x = 40 shifts it by 60, x = 950 by -50 and x = 500 by 0.
        headObj.setPositionX(x < half ? half - x : MathF.Min(0, screenWidth - x - half));
    }

    void onRemove()
    {
        Object.Active = false;
        removeCallback?.Invoke(eventAbsTime, eventMarkPosX);
    }
}
