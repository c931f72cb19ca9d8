using System.Collections;

namespace StageEngine;

/// <summary>A plus or a minus: it counts once for a tap, and ever faster while it is held.</summary>
public sealed class CountingButton : Button, IPointerExit
{
    const float Hold = 0.4f, Slow = 0.12f, Fast = 0.04f;
    const int SlowSteps = 10;

    Routine counting;
    bool hasCounted;

    public override void OnPointerDown(PointerEvent e)
    {
        base.OnPointerDown(e);
        hasCounted = false;
        Stop();
        counting = StartRoutine(Count());
    }

    IEnumerator Count()
    {
        yield return Wait.Seconds(Hold);
        for (int step = 0; CanBeUsed; step++)
        {
            hasCounted = true;
            Clicked.Raise();
            yield return Wait.Seconds(step < SlowSteps ? Slow : Fast);
        }
    }

    public override void OnPointerUp(PointerEvent e)
    {
        base.OnPointerUp(e);
        Stop();
    }

    public void OnPointerExit(PointerEvent e) => Stop();

    /// <summary>The finger that has counted does not tap as well.</summary>
    public override void OnPointerClick(PointerEvent e)
    {
        if (!hasCounted) base.OnPointerClick(e);
    }

    void Stop()
    {
        if (counting != null) StopRoutine(counting);
        counting = null;
    }
}
