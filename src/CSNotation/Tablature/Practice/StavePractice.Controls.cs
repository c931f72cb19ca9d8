using com.quorble.Tuner;
using CSAppScripts;
using StageEngine;
using StgUtils;
using static CSNotation.GameMode;

namespace CSNotation;

// The buttons of the top bar and their three panels: modes, settings and the loop.
public sealed partial class StavePractice
{
    [TemplateField] UIButton _videoRecordButton, _modeChangeButton, _cycleButton, _moreButton, _expandButton;
    [TemplateField] SceneObject _bluetoothGameButtonObj, _modeSettingPanel, _moreSettingPanel, _cycleSettingPanel, _passTipsPanel;
    [TemplateField] UIButton _modeLianxiButton, _modeScoreButton, _modeListenButton, _modeGameButton;
    [TemplateField] SceneObject _modeGameDesText;
    [TemplateField] Slider _speedSlider;
    [TemplateField] Text speedText;
    [TemplateField] UIButton _metronomeButton, _bgAudioButton;
    [TemplateField] Dropdown _trackDropdown;
    [TemplateField]
    SceneObject _playTrackTextObj, _playTrackTipsTextObj, _playTrackButtonObj,
        _playTrackLeftImageObj, _playTrackRightImageObj;
    [TemplateField] Toggle _cycleEnableToggle;
    [TemplateField] NumberInput _cycleStartNumberInput, _cycleEndNumberInput;

    UIButton _lastModeButton;
    /// <summary>The loop was chosen in the panel that is open.</summary>
    bool isLoopNew;

    /// <summary>Speeds go in tenths, so that a finger can find the written one again.</summary>
    public static float SpeedStep(float value) => MathF.Round(value, 1);

    void initObjects()
    {
        _lastModeButton = _modeLianxiButton;
        EventTriggerListener slider = EventTriggerListener.Get(_speedSlider.Object);
        slider.onPointerDown = (_, _) => OnSpeedSliderPointDown();
        slider.onPointerUp = (_, _) => OnSpeedSliderPointUp();
        ClickListener.Get(_cycleButton.Object).onClick = _ => OnCycleButtonObjClick();
        ClickListener.Get(_videoRecordButton.Object).onClick = _ =>
        {
            if (_videoRecordButton.isDisable) Tip("只有评分模式会录像，请切换到评分模式！");
        };
        ClickListener.Get(_playTrackTextObj).onClick = _ => OnHiddenTrackButtonObjClick();
        _trackDropdown.Changed.Add(onTrackDropdownValueChanged);
        _cycleStartNumberInput.onValueChanged.Add(OnCycleBeginNumberChanged);
        _cycleEndNumberInput.onValueChanged.Add(OnCycleEndNumberChanged);
    }

    void Tip(string text) => Tipsmanager.ShowTips(TipType.TipType_none, Object, text);

    // The panels

    public void OnModeChangeButtonClick() => TogglePanel(_modeSettingPanel, _modeChangeButton, "stave-102");
    public void OnMoreSettingButtonClick() => TogglePanel(_moreSettingPanel, _moreButton, "stave-104");

    public void OnCycleButtonClick()
    {
        _cycleStartNumberInput.maxNumber = _cycleEndNumberInput.maxNumber = Math.Max(0, _staveLayer.getMeasureCount() - 1);
        TogglePanel(_cycleSettingPanel, _cycleButton, "stave-103");
    }

    /// <summary>The button changes its own look afterwards.</summary>
    void TogglePanel(SceneObject panel, UIButton button, string analyticsEvent)
    {
        bool wasOpen = button.isSelected;
        _resetTopButtonsStatus();
        button.setSelected(wasOpen);
        panel.Active = !wasOpen;
        Pause(false);
        GA.Event(analyticsEvent);
    }

    void _resetTopButtonsStatus()
    {
        // Choosing the measures has shown them; the first round begins with them, too.
        if (isLoopNew && _cycleEnableToggle.IsOn) _staveLayer.Reset();
        isLoopNew = false;
        _modeSettingPanel.Active = _moreSettingPanel.Active = _cycleSettingPanel.Active = false;
        _modeChangeButton.setSelected(false);
        _moreButton.setSelected(false);
        _cycleButton.setSelected(false);
    }

    public void OnVideoContentClick() => _controlContentNode.Active = !_controlContentNode.Active;

    void OnChordClickEvent(ChordNodeInfor infor)
    {
        if (!isPlaying) _chordAlertPanel.ShowChord(infor);
    }

    public void OnPassTipsOKButtonClick()
    {
        _passTipsPanel.Active = false;
        Play();
    }

    public void OnBluetoothButtonClick()
    {
        _resetTopButtonsStatus();
        Pause(false);
        PanelManager.ShowPanel("BluePanel", Transform);
    }

    public void OnTunerButtonClick()
    {
        _resetTopButtonsStatus();
        Pause(false);
        TunerScene.Open(Transform.Parent);
        GA.Event("stave-105");
    }

    // Modes

    public void OnModeLianxiButtonClick()
    {
        bool waitsForErrors = !inBranchTimeline && StavePracticeData.Instance.diff == 1;
        ChooseMode(_modeLianxiButton, "stave-110");
        changeGameMode(waitsForErrors ? GameMode_ErrorWait1 : GameMode_Practice);
    }

    public void OnModeScoreButtonClick()
    {
        ChooseMode(_modeScoreButton, "stave-111");
        changeGameMode(GameMode_Score);
    }

    public void OnModeListenButtonClick()
    {
        ChooseMode(_modeListenButton, "stave-112");
        changeGameMode(GameMode_Listen);
    }

    public void OnModeGameButtonClick()
    {
        ChooseMode(_modeGameButton, "stave-113");
        OpenInstead($"redirect={GameScene}&scoreId={StavePracticeData.Instance.scoreId}");
    }

    void ChooseMode(UIButton pressed, string analyticsEvent)
    {
        _resetTopButtonsStatus();
        _lastModeButton.setSelected(false);
        _lastModeButton = pressed;
        GA.Event(analyticsEvent);
    }

    void MarkMode(UIButton button)
    {
        _lastModeButton.setSelected(false);
        _lastModeButton = button;
        button.setSelected(true);
    }

    public void changeGameMode(GameMode mode)
    {
        _curGameMode = mode;
        if (mode != GameMode_ErrorWait2) ShowControlsOf(mode);
        _modeChangeButton.setDisable(false);
        _cycleEnableToggle.IsOn = false;
        _staveLayer.setGameMode(mode);
        if (mode != GameMode_Score && _videoRecordButton.isSelected)
        {
            OnVideoRecordButtonClick();
            _videoRecordButton.setSelected(false);
        }
        Reset();
        PlayData record = PlayData.Instance;
        (record.game_speed, record.play_duration, record.play_level) = (SpeedStep(_speedSlider.Value), 0, "");
    }

    void ShowControlsOf(GameMode mode)
    {
        _recordTimeNode.Active = false;
        _scoreContentNode.Active = IsJudged;
        MuteVideo(mode is not (GameMode_Listen or GameMode_TeacherPlay));
        if (mode == GameMode_TeacherPlay) return;

        bool isFree = mode is GameMode_Practice or GameMode_Listen;
        _cycleButton.setDisable(!isFree);
        _speedSlider.Interactable = isFree;
        if (!isFree) _speedSlider.Value = 1;
        _videoRecordButton.setDisable(!IsJudged);
        if (mode != GameMode_Challenge) return;

        _cycleButton.Object.Active = _modeChangeButton.Object.Active = _moreButton.Object.Active = _bluetoothGameButtonObj.Active = false;
        OnVideoRecordButtonClick();
    }

    // Settings

    public void OnSpeedSliderValueChange(float value)
    {
        float speed = SpeedStep(value);
        speedText.Value = $"{speed:0.0}×";
        if (_staveLayer == null) return;
        _staveLayer.setSpeed(speed);
        if (hasVideo) _videoPlayer.setSpeed(speed);
    }

    void OnSpeedSliderPointUp()
    {
        OnSpeedSliderValueChange(_speedSlider.Value);
        PlayData.Instance.game_speed = SpeedStep(_speedSlider.Value);
        GA.Event("stave-115");
    }

    void OnSpeedSliderPointDown()
    {
        if (!_speedSlider.Interactable) Tip("评分模式不可调速，请切换到练习模式！");
    }

    public void OnMetronomeButtonClick()
    {
        bool isOn = PlayData.Instance.game_metronome_on = !_metronomeButton.isSelected;
        _staveLayer._turnMetronomeOn(isOn);
        GA.Event(isOn ? "stave-119" : "stave-118");
    }

    public void OnBgAudioButtonClick()
    {
        bool isOn = PlayData.Instance.game_music_on = !_bgAudioButton.isSelected;
        _staveLayer.setBackAudioEnable(isOn);
        GA.Event(isOn ? "stave-117" : "stave-116");
    }

    void initTrackDropdown()
    {
        _trackDropdown.Options.Clear();
        _trackDropdown.Options.AddRange((_staveLayer.musicScoreRender.trackRenderArr ?? []).Select((track, i) => $"{i + 1}-{track.name}"));
        ShowPlayTrack();
    }

    void OnHiddenTrackButtonObjClick() => _trackDropdown.Object.Active = !_trackDropdown.Object.Active;

    void onTrackDropdownValueChanged(int track)
    {
        _staveLayer.ChangeTrack(track);
        ShowPlayTrack();
        playingProgress = _staveLayer.getPlayProgress();
    }

    /// <summary>The second track is offered when the child's instrument can play it.</summary>
    void initPlayTypeViewStatus()
    {
        int? strings = ApplicationData.Instance.instrumentType switch
        {
            InstrumentType.ukulele => 4,
            InstrumentType.guitar => 6,
            _ => null,
        };
        bool isOffered = _staveLayer.trackNum > 1
            && (strings == null || _staveLayer.musicScoreRender.trackRenderArr[1].stringNum == strings);
        (_playTrackButtonObj.Active, _playTrackTipsTextObj.Active) = (isOffered, !isOffered);
        ShowPlayTrack();
    }

    public void OnPlayTrackClick() => onTrackDropdownValueChanged(_staveLayer.curTrackIndex == 0 ? 1 : 0);

    /// <summary>The list and the switch both show the track that is on the strip.</summary>
    void ShowPlayTrack()
    {
        int track = _staveLayer.curTrackIndex;
        _trackDropdown.SetSilently(track);
        (_playTrackLeftImageObj.Active, _playTrackRightImageObj.Active) = (track == 0, track == 1);
    }

    // The loop

    void OnCycleButtonObjClick()
    {
        if (_cycleButton.isDisable) Tip("评分模式不可开启重复，请切换到练习模式！");
    }

    public void OnCycleEnableValueChanged(bool enable)
    {
        PlayData.Instance.game_repeat_on = enable;
        ApplyLoop();
        if (enable) GA.Event("stave-114");
        else _staveLayer.clearCycleSelect();
    }

    public void OnCycleBeginNumberChanged(int num)
    {
        if (_cycleEndNumberInput.GetNumer() < num) _cycleEndNumberInput.SetNumber(num);
        ApplyLoop();
    }

    public void OnCycleEndNumberChanged(int num)
    {
        if (_cycleStartNumberInput.GetNumer() > num) _cycleStartNumberInput.SetNumber(num);
        ApplyLoop();
    }

    void ApplyLoop()
    {
        if (!_cycleEnableToggle.IsOn) return;
        isLoopNew = true;
        _staveLayer.setCycleSelectFromTo(_cycleStartNumberInput.GetNumer(), _cycleEndNumberInput.GetNumer());
    }
}
