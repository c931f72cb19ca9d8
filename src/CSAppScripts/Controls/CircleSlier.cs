using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>
/// The gate "Prefabs/CircleSlier" before what only parents may do: its handle must be led almost once round the ring
/// against the clock. Angles begin at the left, where the handle waits, and grow with the clock.
/// </summary>
public sealed class CircleSlier : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp
{
    const float RestAngle = 357, EndZone = 3, LargestStep = 60;
    const float PassFill = 0.86f, AlmostFull = 0.96f;

    public Image handleButton, circleImg;
    /// <summary>The arc that can be used.</summary>
    public float firstAngle = 6, secondAngle = 350;
    /// <summary>Once for each gesture that passes.</summary>
    public Action successCallBack;
    /// <summary>Shows the gate's answers on a screen that has no scripts to make their toast.</summary>
    public Action<string> showTip;

    Vector3 handleButtonLocation;
    Camera viewer;
    float circleRadius, tempAngle = RestAngle;
    /// <summary>The accepted direction, and the refused one.</summary>
    bool left, right;
    bool isInside, isPointerDown, isDecided;

    protected override void OnCreated()
    {
        handleButtonLocation = handleButton.Transform.LocalPosition;
        circleRadius = ((Vector2)handleButtonLocation).Length;
    }

    public void OnPointerEnter(PointerEvent e) => isInside = true;
    public void OnPointerExit(PointerEvent e) => isInside = false;
    public void OnPointerDown(PointerEvent e) => (isPointerDown, isDecided, viewer) = (true, false, e.PressCamera);

    public void OnPointerUp(PointerEvent e)
    {
        isPointerDown = false;
        if (!isDecided) ShowRightMoveTip();
        ReSet();
    }

    protected override void OnDisabled()
    {
        isPointerDown = false;
        ReSet();
    }

    protected override void OnFrame()
    {
        if (Keys.WentDown("R")) ReSet();
        if (!isInside || !isPointerDown || isDecided) return;
        if (!UiSpace.ScreenToLocal(Rect, Touches.PointerPosition, viewer, out Vector2 at) || at.Length <= circleRadius - 10) return;
        float angle = float.RadiansToDegrees(MathF.Atan2(at.y, -at.x));
        Follow(angle < 0 ? angle + 360 : angle);
    }

    void Follow(float angle)
    {
        // The zones at both ends of the arc tell the direction, unless a turn is just being completed in them.
        bool isStarting = false, isAlmostRound = circleImg.FillAmount > AlmostFull;
        if (angle < firstAngle + EndZone)
        {
            left &= isAlmostRound;
            (right, isStarting, tempAngle, angle) = (!left, !left, 10, firstAngle);
        }
        else if (angle > secondAngle - EndZone)
            (left, right, isStarting, tempAngle, angle) = (true, false, !isAlmostRound, 360, secondAngle);

        float smoothed = (angle + tempAngle) / 2;
        if (isStarting || Math.Abs(smoothed - tempAngle) <= LargestStep) tempAngle = smoothed;
        (float sin, float cos) = MathF.SinCos(float.DegreesToRadians(tempAngle));
        handleButton.Transform.LocalPosition = new Vector3(-circleRadius * cos, circleRadius * sin);
        if (isStarting) circleImg.FillAmount = circleImg.FillAmount < 0.95f ? 0 : 1;
        else if (left || right) Fill((tempAngle - firstAngle) / (secondAngle - firstAngle));
    }

    void Fill(float clockwiseShare)
    {
        circleImg.FillAmount = left ? 1 - clockwiseShare : clockwiseShare;
        circleImg.Transform.LocalEulerAngles = new Vector3(left ? 180 : 0, 0, 0);
        isDecided = circleImg.FillAmount > (left ? PassFill : AlmostFull);
        if (isDecided && left) ShowLeftMoveTip();
        else if (isDecided) ShowRightMoveTip();
    }

    public void ReSet()
    {
        (left, right, tempAngle) = (false, false, RestAngle);
        if (handleButton != null) handleButton.Transform.LocalPosition = handleButtonLocation;
        if (circleImg != null) circleImg.FillAmount = 0;
    }

    public void ShowLeftMoveTip()
    {
        if (circleImg.FillAmount <= 0.85f)
        {
            ShowRightMoveTip();
            return;
        }
        Say("你是家长");
        successCallBack?.Invoke();
    }

    public void ShowRightMoveTip()
    {
        Say("请重试");
        ReSet();
    }

    void Say(string text)
    {
        if (showTip != null) showTip(text);
        else PanelManager.ShowToast(1, text, Transform.Parent.Object, 0);
        CLog.E(nameof(CircleSlier), text);
    }
}
