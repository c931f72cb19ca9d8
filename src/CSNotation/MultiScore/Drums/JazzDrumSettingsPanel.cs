/*
 * Teaches the pads of a MIDI drum kit to the key map and shows what is mapped. While the panel is
 * enabled, each note from usbControl goes to OnUsbControlMidiNoteOn, which starts a flash and then
 * acts by mode: Test lights the drums of the note, Edit gives the note to the selected drum. The
 * end of the flash calls AfterFlash, which moves on to the next drum in Edit and clears the
 * display in Test. Selection, toggles and marks change through Select, where -1 stands for no
 * drum.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace MultiScore;

/// <summary>Shows which drums a pad plays, and lets the learner go through the kit and give each drum its pad.</summary>
public sealed class JazzDrumSettingsPanel : Component
{
    const string ChooseFirst = "请先选择要编辑的键位，再进行敲击";
    const int HiHatFoot = 44, Trembling = 20;
    /// <summary>
    /// The walk in Edit mode follows this order, so 10 comes after 3 and 5 after 11. It also limits
    /// which items are toggled or flashed.
    /// </summary>
    static readonly int[] EditOrder = [1, 2, 3, 10, 11, 5, 6, 7, 8, 9];

    enum SettingMode { Test, Edit }

    [TemplateField] MidiUsbControl usbControl;
    [TemplateField] Text titleText, settingModeText;
    [TemplateField] Image signalImage, titleCompleteObj;
    [TemplateField] Toggle settingModeToggle;
    [TemplateField] SceneObject titleDoingObj;

    SettingMode currentSettingMode;
    int currentSelectedIndex = -1;
    Tween _tweener;

    static JazzDrumKeyMap Map => JazzDrumKeyMap.Instance;
    bool IsEditing => currentSettingMode == SettingMode.Edit;

    Toggle Item(int index) => Object.getChildByName("content/drums/DrumItem-" + index).Get<Toggle>();

    // The screen behind keeps hearing of kits that come and go, and tells of them.
    protected override void OnEnabled()
    {
        resetUI();
        usbControl.onMidiNoteOn += OnUsbControlMidiNoteOn;
    }

    protected override void OnDisabled()
    {
        _tweener?.Complete(false);
        usbControl.onMidiNoteOn -= OnUsbControlMidiNoteOn;
    }

    void resetUI()
    {
        // The toggle is set silently and the handler then called by hand, so mode and selection
        // are reset even when the toggle was off already.
        settingModeToggle.SetSilently(false);
        settingModeText.Value = "编辑模式";
        onModeToggleChanged(false);
    }

    public void onBackButtonClick() => Object.Active = false;

    public void onModeToggleChanged(bool isOn)
    {
        currentSettingMode = isOn ? SettingMode.Edit : SettingMode.Test;
        Select(-1);
    }

    /// <summary>
    /// The argument is not used: the toggles themselves are read. The explicit -1 matters, because
    /// the plain default of 0 would pass in Select as a drum.
    /// </summary>
    public void onDrumItemSelectedChanged(bool isOn) => Select(EditOrder.FirstOrDefault(index => Item(index).IsOn, -1));

    void Select(int index)
    {
        currentSelectedIndex = index;
        foreach (int drum in EditOrder) Item(drum).SetSilently(drum == index);
        SetTitle(index < 0 ? "" : Map.getJDKey(index).name);
        (titleDoingObj.Active, titleCompleteObj.Object.Active) = (IsEditing && index >= 0, false);
        if (titleDoingObj.Active) _tweener?.Complete(false);
    }

    void AfterFlash()
    {
        if (IsEditing) selectedNextDrumIndex();
        else Select(-1);
    }

    /// <summary>
    /// After 3 comes 10, and after 9 nothing is left, so -1 ends the walk. With no drum selected
    /// IndexOf gives -1, nothing is skipped, and the walk starts at drum 1.
    /// </summary>
    void selectedNextDrumIndex() => Select(EditOrder.Skip(Array.IndexOf(EditOrder, currentSelectedIndex) + 1).FirstOrDefault(-1));

    void SetTitle(string text)
    {
        titleText.Value = text;
        titleText.setTextPreferredWidth();
    }

    void OnUsbControlMidiNoteOn(MidiUsbControl.MidiNoteMessage message)
    {
        CLog.i(nameof(JazzDrumSettingsPanel), "note on " + message);
        // A stroke ignored below returns before the flash starts anew, so the running flash still
        // ends on time and leads to the next drum.
        bool isAssigned = IsEditing && currentSelectedIndex >= 0;
        // The foot that opens or shuts the hi-hat for its stroke, and a neighbour that trembles with the pad.
        if (isAssigned && (message.note == HiHatFoot && currentSelectedIndex is 2 or 3
            || titleCompleteObj.Object.Active && message.velocity < Trembling)) return;
        // The longer flash also keeps the complete mark in view, since AfterFlash selects the next
        // drum only when the flash ends.
        float seconds = isAssigned ? 0.5f : 0.2f;
        _tweener = Flash(signalImage, seconds).OnEnd(AfterFlash);
        if (isAssigned) Assign(message.note, seconds);
        else if (IsEditing)
        {
            PanelManager.ShowToast(1, ChooseFirst);
            SetTitle(ChooseFirst);
        }
        else ShowDrumsOf(message.note, seconds);
    }

    void Assign(int note, float seconds)
    {
        Map.setNoteJDKeyMap(note, Map.getJDKey(currentSelectedIndex));
        (titleDoingObj.Active, titleCompleteObj.Object.Active) = (false, true);
        // An earlier fade is finished first, because From fades up to the present alpha, and one
        // cut off halfway would leave the mark faint.
        Tween.Complete(titleCompleteObj);
        Tween.Fade(titleCompleteObj, 0, 0.2f).From();
        FlashDrum(currentSelectedIndex, seconds);
    }

    void ShowDrumsOf(int note, float seconds)
    {
        if (Map.getPitchMapJDKey(note) is not { } drums)
        {
            Select(-1);
            SetTitle($"未映射的输入[{note}]");
            return;
        }
        // A drum outside EditOrder is not flashed, but its name still appears in the title.
        foreach (JDKey drum in drums.Where(drum => EditOrder.Contains(drum.index))) FlashDrum(drum.index, seconds);
        SetTitle(string.Join(',', drums.Select(drum => drum.name)));
    }

    void FlashDrum(int index, float seconds) => Flash(Item(index).Object.getChildByName("signal").Get<Image>(), seconds);

    static Tween Flash(Image lamp, float seconds)
    {
        // The lamp returns to its resting colour first; otherwise a quick second stroke would take
        // a half-green lamp as the colour to come back to.
        Tween.Complete(lamp, false);
        return Tween.Color(lamp, Color.green, seconds).Loops(2, LoopKind.ThereAndBack);
    }
}
