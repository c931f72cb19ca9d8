/*
 * Shows one score layer in five looks, one at a time, and plays it. `OnCreated` sets orientation
 * and the audio and MIDI switches; the first frame then opens `Game`, the zero value of `look`.
 * `OnNextLook` moves `look` on and runs `Show` again, which sets up the same layer anew and loads
 * the score again.
 */
using MultiScore;
using StageEngine;
using StgComm;
using StgUtils;

namespace com.quorble.MusicalNotation;

/// <summary>The workbench of the staff strip: one score in each of the ways in which it can be shown.</summary>
public sealed class MusicalNotationGameScene : Component
{
    /// <summary>
    /// The order is that of the button. `OnNextLook` adds one and wraps after `Digits`, so a look
    /// added behind `Digits` would not be reached.
    /// </summary>
    enum Look { Game, Staves, Repeats, Page, Digits }

    public MusicalNotationGamePractice mnGamePractice;
    public MusicalNotationGameLayer mnGameLayer;
    [TemplateField] Text lookText;
    [TemplateField] Canvas bar;
    Look look;

    protected override void OnCreated()
    {
        bar.SortingLayer = SortingLayers.Get("Alert");
        ScreenResolution.setOrientation(false);
        (mnGamePractice.needInitAudio, mnGamePractice.needInitMidiPlayer) = (true, false);
        mnGamePractice.EnableAudioProcess = mnGamePractice.EnableMidiPlay = true;
        mnGamePractice.setBackAudioEnable(true);
    }

    protected override void OnFirstFrame() => Show();

    /// <summary>
    /// The layer gets its track type, `isNolinear` and measures before `initData` loads the score;
    /// `Reset` and the switches for scrolling and selecting follow the load.
    /// </summary>
    void Show()
    {
        lookText.Value = look.ToString();
        mnGamePractice.Pause();
        mnGameLayer.trackType = look == Look.Digits ? TrackType.NumberedNotation : TrackType.MusicalNotation;
        mnGameLayer.isNolinear = look is Look.Repeats or Look.Page ? 1 : 0;
        if (look == Look.Game) mnGameLayer.initUI(80, 50, 120, 1, false, 300, true, true, false);
        else if (look == Look.Page) mnGameLayer.initUI(48, 13, 170, 0, true, 0, false, true, false);
        else mnGameLayer.initUI(look == Look.Digits ? 80 : 48, 17, 220, 0, false, 200, false, true, false);
        mnGamePractice.initData(Platform.PackagedFolder + (look is Look.Game or Look.Digits ? "/bgt/sunshine.bgt" : "/bgt/staffSigns.bgt"));
        if (look == Look.Game) mnGameLayer.changeTrack(0);
        mnGamePractice.Reset();
        mnGameLayer.setEnableScroll(true);
        mnGameLayer.EnableSelectBeat = true;
    }

    public void OnPlay() => mnGamePractice.PlayOrPause();

    public void OnNextLook()
    {
        // From `Page` (3) the step gives `Digits` (4); one more would leave the enum, so it
        // returns to `Game` (0).
        look = look == Look.Digits ? Look.Game : look + 1;
        Show();
    }

    public void OnBack() => CSceneManager.BackScene();
}
