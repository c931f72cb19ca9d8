using StageEngine;
using StgComm;
using StgUtils;

namespace AppScripts;

/// <summary>The way out of a developer scene, which it lays on its side.</summary>
public sealed class DevBack : Component
{
    protected override void OnCreated() => ScreenResolution.setOrientation(false);

    public void Leave() => CSceneManager.BackScene();
}
