namespace StageEngine;

/// <summary>A large one on which a hand may come to rest: only a short touch is a tap.</summary>
public sealed class TapButton : Button
{
    const float LongestTap = 1;

    public override void OnPointerClick(PointerEvent e)
    {
        if (Time.RealNow - e.pressTime < LongestTap) base.OnPointerClick(e);
    }
}
