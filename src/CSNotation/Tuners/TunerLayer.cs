using System.Globalization;
using CSAppScripts;
using StageEngine;
using StgUtils;

namespace com.quorble.Tuner;

/// <summary>A workbench for the small tuner: it listens, or is fed a typed frequency.</summary>
public sealed class TunerLayer : Component
{
    const float UsualFre = 444;
    static readonly int[] firstStringOnly = [1, 0, 0, 0, 0, 0];

    [TemplateField] GuitarTuner tuner;
    [TemplateField] InputField fre;
    [TemplateField] VoiceMeter microphone;

    int switches;

    protected override void OnCreated() => ScreenResolution.setOrientation(false);

    protected override void OnFirstFrame()
    {
        tuner.setTunerRule(0, TunerLand.guitarRules, 6);
        tuner.setPracticeRuleArr(firstStringOnly);
    }

    public void OnStart()
    {
        microphone.Listen();
        tuner.startTune();
    }

    public void OnStop() => tuner.stopTune();
    public void OnTest() => tuner.testChange(float.TryParse(fre.Value, CultureInfo.InvariantCulture, out float hertz) ? hertz : UsualFre);

    public void OnSwitch()
    {
        bool isGuitar = switches % 2 == 0;
        if (isGuitar) tuner.setTunerRule(0, TunerLand.guitarRules, 6);
        else tuner.setTunerRule(1, TunerLand.ukuleleRules, 4);
        tuner.setPracticeRuleArr(isGuitar && switches <= 2 ? firstStringOnly : null);
        switches++;
    }
}
