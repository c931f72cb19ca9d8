using CSAppScripts;
using StageEngine;
using StgComm;

namespace com.quorble.Tuner;

/// <summary>Gives the tuner a screen of its own, which goes with it.</summary>
public sealed class TunerEntrance : Component
{
    [TemplateField] string screen = "PelloranTunerScene";

    SceneObject tuner;

    protected override void OnFirstFrame()
    {
        TunerScene.instrument_type = CSceneManager.GetStrParams("instrument_type", ApplicationData.Instance.instrumentTypeString);
        TunerScene.alone = true;
        tuner = MainAssetsManager.LittleGame.LoadGo("Common/Prefabs/Tuner/" + screen, Transform);
    }

    protected override void OnFrame()
    {
        if (tuner != null) return;
        Enabled = false;
        CSceneManager.BackScene();
    }
}
