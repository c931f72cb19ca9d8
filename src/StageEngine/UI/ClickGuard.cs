namespace StageEngine;

/// <summary>
/// For what switches to and fro: many people click everything twice, and small children tap on and on. All that is one click.
/// </summary>
public struct ClickGuard
{
    const float Seconds = 0.4f;
    (double At, int Frame)? last;

    /// <summary>To be asked at each click. True when it follows the last one at once, whether that counted or not.</summary>
    public bool IsSecondClick()
    {
        // The game's clock stands still in some pauses.
        (double now, int frame) = (Time.RealNow, Time.Frame);
        bool isSecond = last is { } click
            && (now - click.At < Seconds - Time.Slack || frame - click.Frame <= PointerDispatcher.HeldUpFrames);
        last = (now, frame);
        return isSecond;
    }
}
