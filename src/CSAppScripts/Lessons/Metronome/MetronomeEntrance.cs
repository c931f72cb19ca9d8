using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>The metronome as a screen of its own, always lying.</summary>
public sealed class MetronomeEntrance : Component
{
    protected override void OnCreated() => UtilTools.AdjustUI(false);

    protected override void OnFirstFrame() => Metronome.Create().Open(MetronomeMode.Default, Transform);

    /// <summary>By now the device stands as before.</summary>
    protected override void OnDestroyed()
    {
        if (ScreenResolution.isPortrait) UtilTools.ShowStatusBar();
    }
}
