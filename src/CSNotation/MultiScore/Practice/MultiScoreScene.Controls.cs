using CSAppScripts;
using StageEngine;

namespace MultiScore;

// Buttons, hands, speed, the helping keyboard and the report view.
public sealed partial class MultiScoreScene
{
    const float SecondsBeforeHelp = 5;
    /// <summary>By then the ear has taken a key that sounds from the loudspeaker.</summary>
    const float SecondsToHear = 0.5f;

    [TemplateField] Text levelText, playText, speedFactorText;
    [TemplateField] Image playImage;
    /// <summary>While playing, and while standing still.</summary>
    [TemplateField] Sprite[] playSprites;
    [TemplateField] SceneObject handPanel, tempoPanel, keyboardObj;
    [TemplateField] KeyboardManager keyboard;
    [TemplateField] Slider speedSlider;
    [TemplateField] Text speedText;

    bool AIErrorCorrectionFlag;
    Tween comingHelp, comingSkip;

    SceneObject Control(string path) => topControllerLayer.getChildByName(path);

    void ChooseButtons()
    {
        bool isStandard = MusicMode == MusicAppMode.Standard, isEvaluation = _curGameMode == GameMode.Pingce;
        bool hasTwoHands = Layer.ShowTrackList.Count(row => row.trackType == TrackType.MusicalNotation) > 1;
        Control("rightButtons/handButton").Active = hasTwoHands
            && (_curGameMode is GameMode.Shipu or GameMode.Tisheng || isStandard && isEvaluation);
        Control("rightButtons/listenButton").Active = _curGameMode == GameMode.Shipu || isStandard && isEvaluation;
        Control("rightButtons/speedButton").Active = _curGameMode == GameMode.Tisheng
            || (isStandard ? Number("currentMusicType", 0) != 0 : isEvaluation);
        if (isStandard) Control("rightButtons").Get<LineLayout>().Spacing = 30;
    }

    protected override void ShowControls()
    {
        (playText.Value, playImage.Sprite) = _isPlaying ? ("暂停", playSprites[0]) : ("开始", playSprites[1]);
        if (showReportFlag) Control("rightButtons").Active = false;
    }

    void ShowReport(bool isOn)
    {
        topControllerLayer.Get<Image>().Enabled = showReportFlag = isOn;
        Control("playButton").Active = Control("rightButtons").Active = !isOn;
        levelText.Object.Active = Control("rightButtons2").Active = isOn;
        Layer.EnableSelectBeat = !isOn && _curGameMode != GameMode.Pingce;
        if (isOn) msPractice.showPlayResultMode(true);
        else Reset();
    }

    protected override void OnSettingToggleChangedCallback(MSPSettingPanel.ToggleType type, bool isOn)
    {
        base.OnSettingToggleChangedCallback(type, isOn);
        if (type != MSPSettingPanel.ToggleType.AIErrorCorrection) return;
        AIErrorCorrectionFlag = isOn;
        if (!isOn) HideKeyboard();
        else if (_isWating) ShowKeyboardTips();
    }

    // Hands

    public void btnHandClick() => handPanel.Active = true;
    public void onHandPanelClick() => handPanel.Active = false;
    public void OnHandToggle1Changed(bool isOn) => ChooseHand(HandMode.LeftHand, isOn);
    public void OnHandToggle2Changed(bool isOn) => ChooseHand(HandMode.Hands, isOn);
    public void OnHandToggle3Changed(bool isOn) => ChooseHand(HandMode.RightHand, isOn);

    void ChooseHand(HandMode hand, bool isOn)
    {
        handPanel.Active = false;
        if (isOn) msPractice.setHandMode(hand);
    }

    // Speed

    List<SceneObject> TempoButtons => tempoPanel.getChildByName("labelList").getChildren();

    void SetUpSpeedPanel()
    {
        if (ApplicationData.Instance.appType != Appersion.InstitutionEdition) return;
        speedPanelObj = tempoPanel;
        foreach (SceneObject button in TempoButtons) button.Get<Button>().Clicked.Add(() => OnspeedBtnClick(button));
        SetTempo(60, null);
    }

    /// <param name="speed">A factor of the score's own tempo.</param>
    public void OnSpeedSliderChanged(float speed)
    {
        _curTempo = Math.Max(1, (int)(Layer.tempo * speed));
        speedFactorText.Value = $"{speed:0.0} 倍";
        msPractice.SetSpeed(speed);
    }

    public void OnSpeedSliderChangedOrigiaon(float tempo) => SetTempo((int)tempo, null);
    public void OnspeedBtnClick(SceneObject button) => SetTempo(int.Parse(button.getChildByName("Text").Get<Text>().Value), button);

    void SetTempo(int tempo, SceneObject chosen)
    {
        (_curTempo, speedText.Value) = (tempo, tempo.ToString());
        speedSlider.SetSilently(tempo);
        msPractice.SetTempo(tempo);
        foreach (SceneObject button in TempoButtons)
            (button.getChildByName("on").Active, button.getChildByName("off").Active) = (button == chosen, button != chosen);
    }

    // The keyboard that shows the awaited keys

    protected override void OnWaiting(bool isWaiting)
    {
        // Nobody has answered at a rest, or where only the other hand plays: the keys stay as they are.
        bool isPassed = !isWaiting && !_isWating;
        base.OnWaiting(isWaiting);
        if (isPassed) return;
        comingHelp?.Kill();
        if (!isWaiting)
        {
            bool hasKeyed = comingSkip is { IsRunning: true };
            HideKeyboard();
            keyboardObj.Active = hasKeyed;
        }
        else if (keyboardObj.Active) ShowKeyboardTips();
        else comingHelp = Tween.Delay(SecondsBeforeHelp, ShowKeyboardTips, this);
    }

    bool isKeyboardPlaced;

    void ShowKeyboardTips()
    {
        if (!AIErrorCorrectionFlag || msPractice.LastPitchArr is not { } pitches) return;
        keyboardObj.Active = true;
        // It has no keys before it is first shown.
        if (!isKeyboardPlaced) keyboard.InitKeyboard(9, 35);
        isKeyboardPlaced = true;
        keyboard.onKeyDownToPitch = OnKeyStruck;
        keyboard.ResetKeyboeardStatus();
        foreach (int pitch in pitches) keyboard.OnLightKeyForPitch(pitch);
    }

    /// <summary>Who has no piano goes on by a marked key. Its note counts if the ear hears it, and is skipped otherwise.</summary>
    void OnKeyStruck(int[] struck)
    {
        bool isAwaited = _isPlaying && msPractice.IsWaiting && msPractice.LastPitchArr.Contains(struck[0]);
        if (!isAwaited || comingSkip is { IsRunning: true }) return;
        comingSkip = Tween.Delay(SecondsToHear, () =>
        {
            if (_isPlaying) onKeyboardSkipClick();
        }, this);
    }

    void HideKeyboard()
    {
        comingHelp?.Kill();
        comingSkip?.Kill();
        if (keyboardObj.Active) keyboard.ResetKeyboeardStatus();
        keyboardObj.Active = false;
    }

    public void onKeyboardSkipClick()
    {
        Layer.GoOn();
        // The finger is still on it, and may go on at once.
        keyboardObj.Active = true;
    }
}
