using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>The metronome as a screen of its own, always lying.</summary>
public sealed class MetronomeEntrance : Component
{
    bool lastIsPortrait;

    protected override void OnCreated()
    {
        lastIsPortrait = ScreenResolution.isPortrait;
        UtilTools.AdjustUI(false);
    }

    protected override void OnFirstFrame() => Metronome.Create().Open(MetronomeMode.Default, Transform);

    protected override void OnDestroyed() => UtilTools.AdjustUI(lastIsPortrait);
}
