/*
 * Sets the reverb of the MIDI player with seven sliders. The table `Settings` holds the label,
 * range, starting value and player call of each, and its order ties the rows of the scene to
 * `sliders` and to the numbered handlers. `OnCreated` fills the rows first and attaches the
 * handlers afterwards; from then on a movement runs through `Change` to the player and to the
 * number beside the slider.
 */
using System.Globalization;
using com.quorble.Midi;
using CSAppScripts;
using StageEngine;
using StgUtils;

/// <summary>Seven sliders for the room effect of the score player.</summary>
public sealed class MNReverbPanel : Component
{
    sealed record Setting(string Name, float Min, float Max, float Default, Action<float> Set);

    /// <summary>
    /// The position is the key: entry 0 belongs to the object "Slider1", to `sliders[0]` and to
    /// `onSilier1ValueChanged`, so a moved or added entry needs its row and handler to match. The
    /// last setter takes a whole number, and the cast cuts the fraction off: 12.9 is sent as 12.
    /// </summary>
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
        Action<float>[] handlers =
        [
            onSilier1ValueChanged, onSilier2ValueChanged, onSilier3ValueChanged, onSilier4ValueChanged,
            onSilier5ValueChanged, onSilier6ValueChanged, onSilier7ValueChanged,
        ];
        // Attached only now because the handlers read `sliders`, which is still null while
        // `SetUpRow` gives the sliders their starting values.
        for (int i = 0; i < sliders.Length; i++) sliders[i].Changed.Add(handlers[i]);
        ClickListener.Get(Object.getChildByName("Content/CloseButton")).onClick = _ => Object.Active = false;
        ClickListener.Get(Object.getChildByName("Content/ResetButton")).onClick = _ => MidiPlayer.midi_resetReverb();
        ClickListener.Get(Object.getChildByName("Content/ApplyButton")).onClick = _ => Apply();
    }

    Slider SetUpRow(Setting setting, int index)
    {
        // The scene counts its rows from one, the table from zero.
        SceneObject row = Object.getChildByName("Content/SliderPanel/Slider" + (index + 1));
        Slider slider = row.Get<Slider>();
        row.getChildByName("Text").setText(setting.Name);
        (slider.Min, slider.Max, slider.Value) = (setting.Min, setting.Max, setting.Default);
        // No handler is attached yet, so the starting number has to be written here.
        ShowValue(slider, setting.Default);
        return slider;
    }

    /// <summary>
    /// Up to four decimals, since the smallest range begins at 0.0001; zeros at the end are
    /// dropped, so 0.5 stays "0.5". The invariant culture keeps the point on every device.
    /// </summary>
    static void ShowValue(Slider slider, float value) =>
        slider.Object.getChildByName("ValueText").setText(value.ToString("0.####", CultureInfo.InvariantCulture));

    public void onSilier1ValueChanged(float value) => Change(0, value);
    public void onSilier2ValueChanged(float value) => Change(1, value);
    public void onSilier3ValueChanged(float value) => Change(2, value);
    public void onSilier4ValueChanged(float value) => Change(3, value);
    public void onSilier5ValueChanged(float value) => Change(4, value);
    public void onSilier6ValueChanged(float value) => Change(5, value);
    public void onSilier7ValueChanged(float value) => Change(6, value);

    void Change(int index, float value)
    {
        Settings[index].Set(value);
        ShowValue(sliders[index], value);
    }

    /// <summary>
    /// Sends all seven values, moved or not. Filling the rows sends nothing, so a starting value
    /// reaches the player only from here or once its slider moves.
    /// </summary>
    void Apply()
    {
        for (int i = 0; i < Settings.Length; i++) Settings[i].Set(sliders[i].Value);
    }
}
