using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>A djembe score of the library, with settings and three ways to show it.</summary>
public sealed class DrumDjembeScene : DjembeScreen
{
    const int Simple = 1, Advanced = 2, Normal = 3;
    const float KnobTravel = 18;

    /// <summary>Shows how far the score has come.</summary>
    [TemplateField] Slider _slider;
    [TemplateField] SceneObject switchingObj, settingContentObj;
    [TemplateField] Toggle metronomeToggle, musicToggle;
    [TemplateField] Toggle[] modeToggleArr;
    [TemplateField] Slider controlSpeedSlider;
    [TemplateField] Text speedText;

    JsonNode[] modeDataJsonArr = [];
    ModeType _modeType;
    bool advanceMode;
    float speed = 1;
    /// <summary>The metronome is on only because the accompaniment is not heard at this speed.</summary>
    bool clicksForMusic;

    DrumDjembeLayer Layer => drumStavePractice.drumDjembeLayer;

    protected override void OnCreated()
    {
        base.OnCreated();
        ReadScore();
        drumStavePractice.InitMusic(true);
        drumStavePractice.onSetSliderCallBack = SetSliderProgress;
        foreach (SceneObject panel in (SceneObject[])[switchingObj, settingContentObj])
            ClickListener.Get(panel).onClick = _ => ClosePanel(panel);
        // Taps on the card itself must not reach the shade around it.
        ClickListener.Get(settingContentObj.getChildByName("bg"));
        metronomeToggle.Changed.Add(_ => ApplySwitches());
        musicToggle.Changed.Add(_ => ApplySwitches());
        controlSpeedSlider.Changed.Add(OnSpeedChanged);
        foreach (Toggle toggle in modeToggleArr)
        {
            toggle.Changed.Add(isOn => onToggleCallBack(toggle, isOn));
            // The mode that is shown already changes nothing; the panel closes all the same.
            ClickListener.Get(toggle).onClick = _ =>
            {
                if (switchingObj.Active) ClosePanel(switchingObj);
            };
        }
    }

    protected override void OnFirstFrame()
    {
        drumStavePractice.initAudioWarp();
        ShowScore();
    }

    /// <summary>Takes the mode from the number that the scene was opened with, or that was chosen.</summary>
    public void SetGameType()
    {
        if (showType is not (Simple or Advanced)) showType = Normal;
        (_modeType, advanceMode) = (showType == Simple ? ModeType.Simpleness : ModeType.None, showType == Advanced);
    }

    void ShowScore()
    {
        SetGameType();
        foreach (Toggle toggle in modeToggleArr) toggle.SetSilently(ModeOf(toggle) == showType);
        drumStavePractice.initData(bgtUrl, bgMusicUrl, videoUrl, advanceMode, _modeType);
        // A new score comes with a silent metronome.
        ApplySwitches();
    }

    public void SetSliderProgress(float value) => _slider.Value = value;

    public void onReplay() => onRestart();

    public void onRestart()
    {
        if (!bPlaying) drumStavePractice.IsBranchPlaying = true;
        drumStavePractice.IsCountingDown = false;
        drumStavePractice.Restart();
    }

    // The panels

    /// <summary>The practice waits behind a panel, and plays when that closes.</summary>
    public void SetGameStatus()
    {
        if (bPlaying) drumStavePractice.BranchPause();
        else ShowPlaying(true);
    }

    void ClosePanel(SceneObject panel)
    {
        panel.Active = false;
        ShowPlaying(true);
        drumStavePractice.BranchPlay();
    }

    public void onSetting()
    {
        SetGameStatus();
        settingContentObj.Active = true;
    }

    void ApplySwitches()
    {
        foreach (Toggle toggle in (Toggle[])[metronomeToggle, musicToggle])
            toggle.Object.getChildByName("Background/handle").setPositionX(toggle.IsOn ? KnobTravel : -KnobTravel);
        Layer._turnMetronomeOn(metronomeToggle.IsOn);
        Layer.setBackAudioEnable(musicToggle.IsOn);
    }

    public bool isStopBG() => speed > 0 && speed != 1 && !PlatformUtil.isIOS();

    void OnSpeedChanged(float value)
    {
        speed = MathF.Round(value) / 20 + 0.5f;
        speedText.Value = FormattableString.Invariant($"{speed:0.0#}×");
        if (isStopBG() && Layer.BgMusicOn() && !metronomeToggle.IsOn) metronomeToggle.IsOn = clicksForMusic = true;
        else if (!isStopBG() && clicksForMusic) metronomeToggle.IsOn = clicksForMusic = false;
        if (!PlatformUtil.isIOS()) musicToggle.IsOn = !isStopBG();
        Layer.setSpeed(speed);
    }

    public void onSwitchingMode()
    {
        SetGameStatus();
        switchingObj.Active = true;
        if (modeDataJsonArr.Length == 0)
            APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodGET, "score/score_button_official", null, TakeLabels);
    }

    void TakeLabels(APIRequest request, bool isSuccess, string text)
    {
        if (this == null || !isSuccess) return;
        modeDataJsonArr = [.. JsonReading.Parse(text).At("data").Items()];
        foreach ((Toggle toggle, JsonNode label) in modeToggleArr.Zip(modeDataJsonArr))
            toggle.Object.getChildByName("Label").Get<Text>().Value =
                $"{label.Text("title")}\n<size=22><color=#999999>{label.Text("desc")}</color></size>";
    }

    static int ModeOf(Toggle toggle) => toggle.Object.Name switch { "ModeToggle1" => Simple, "ModeToggle2" => Advanced, _ => Normal };

    public void onToggleCallBack(Toggle toggle, bool isOn)
    {
        if (!isOn) return;
        showType = ModeOf(toggle);
        ShowScore();
        drumStavePractice.IsBranchPlaying = true;
        drumStavePractice.Restart();
        switchingObj.Active = false;
    }
}
