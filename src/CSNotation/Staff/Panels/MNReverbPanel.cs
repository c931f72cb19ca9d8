using System.Globalization;
using com.quorble.Midi;
using CSAppScripts;
using StageEngine;
using StgUtils;

/// <summary>Seven sliders for the room effect of the score player.</summary>
public sealed class MNReverbPanel : Component
{
    sealed record Setting(string Name, float Min, float Max, float Default, Action<float> Set);

    static readonly Setting[] Settings =
    [
        new("DryWetMix", 0, 100, 0.5f, MidiPlayer.midi_changeReverbDryWetMix),
        new("Gain", -20, 20, 1, MidiPlayer.midi_changeReverbGain),
        new("MinDelayTime", 0.0001f, 1, 0.008f, MidiPlayer.midi_changeReverbMinDelayTime),
        new("MaxDelayTime", 0.0001f, 1, 0.05f, MidiPlayer.midi_changeReverbMaxDelayTime),
        new("DecayTimeAt0Hz", 0.001f, 20, 1, MidiPlayer.midi_changeReverbDecayTimeAt0Hz),
        new("DecayTimeAtNyquist", 0.001f, 20, 0.5f, MidiPlayer.midi_changeReverbDecayTimeAtNyquist),
        new("RandomizeReflections", 1, 1000, 1, value => MidiPlayer.midi_changeReverbRandomizeReflections((int)value)),
    ];

    Slider[] sliders;

    protected override void OnCreated()
    {
        sliders = [.. Settings.Select(SetUpRow)];
        ClickListener.Get(Object.getChildByName("Content/CloseButton")).onClick = _ => Object.Active = false;
        ClickListener.Get(Object.getChildByName("Content/ResetButton")).onClick = _ => MidiPlayer.midi_resetReverb();
        ClickListener.Get(Object.getChildByName("Content/ApplyButton")).onClick = _ => Apply();
    }

    Slider SetUpRow(Setting setting, int index)
    {
        SceneObject row = Object.getChildByName("Content/SliderPanel/Slider" + (index + 1));
        Slider slider = row.Get<Slider>();
        row.getChildByName("Text").setText(setting.Name);
        (slider.Min, slider.Max, slider.Value) = (setting.Min, setting.Max, setting.Default);
        ShowValue(setting.Default);
        slider.Changed.Add(value =>
        {
            setting.Set(value);
            ShowValue(value);
        });
        return slider;

        void ShowValue(float value) => row.getChildByName("ValueText").setText(value.ToString("0.####", CultureInfo.InvariantCulture));
    }

    void Apply()
    {
        for (int i = 0; i < Settings.Length; i++) Settings[i].Set(sliders[i].Value);
    }
}
