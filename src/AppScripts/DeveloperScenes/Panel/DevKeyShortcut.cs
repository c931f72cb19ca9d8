using CSAppScripts;
using StageEngine;
using StgUtils;

namespace AppScripts;

/// <summary>Once the developers' panel was open, the space key opens a script panel on every screen.</summary>
public sealed class DevKeyShortcut : Component
{
    static DevKeyShortcut first;

    protected override void OnFirstFrame()
    {
        if (first != null) Destroy(Object);
        else KeepAcrossScenes((first = this).Object);
    }

    protected override void OnFrame()
    {
        if (AppConfig.isDebug && Keys.WentDown("Space")) PanelManager.ShowPanel("PianoClassDialogPanel");
    }
}
