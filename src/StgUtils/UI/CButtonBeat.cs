using StageEngine;

namespace StgUtils;

/// <summary>A button that swells and shrinks twice a second while it is asked to.</summary>
public sealed class CButtonBeat
{
    readonly Button o_button;
    bool o_isShow;
    public bool isBeat;

    public CButtonBeat(Button button)
    {
        o_button = button;
        isBeat = true;
        Beat();
    }

    void Beat()
    {
        if (!isBeat || o_button == null || !o_button.Object.ActiveInScene) return;
        o_button.Transform.LocalScale = o_isShow ? new Vector3(1.2f, 1.2f, 1.2f) : Vector3.one;
        o_isShow = !o_isShow;
        CDelay.Delay(0.5f).onDelayCallback = _ => Beat();
    }
}
