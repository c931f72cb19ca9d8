using MultiScore;

namespace CSGames;

/// <summary>The child chooses who plays the tune, and then what is heard with each measure.</summary>
public sealed partial class SoundtrackPanel : Component
{
    const string NeedsMelody = "请先选择一个主旋律哦！";

    /// <summary>The places of the spoken tips among the material's sounds.</summary>
    enum Tip { Appreciation, Effect, Melody, General }

    [TemplateField] TopController topController;
    [TemplateField] CreativeMSGame _creativeMSGame;
    [TemplateField] Image stepBaseBgImg, stepBaseBgShadowImg, stepPopoverBgImg, stepMelodyTgMarkImg, stepNaturalTgMarkImg;
    [TemplateField] SceneObject stepDefultObg, noStep, bgObj, mnLyaerBgObj, mnLayerBanObj, mnLayerShengObj, villageEarObj, doneBtn;
    [TemplateField] Toggle stepMelodyTg, stepNaturalTg;
    [TemplateField] MultiScoreLayer msLayer;

    CreativeMSPlayer _creativeMSPlayer;
    Soundtrack track;
    string _msString = "", bgMusicPath;
    int gameMode;
    SoundtrackStep playMode;
    /// <summary>Grows whenever the voice is cut off, so that nothing follows a tip that did not end by itself.</summary>
    int speech;
    bool isLaidOut;

    /// <summary>Something was dropped or taken away, so a copy that arrives from the service is older.</summary>
    [NotCopied] public bool IsEdited { get; private set; }

    SoundtrackSteps Steps => new(gameMode, track.Options);
    /// <summary>Where none can be chosen, the work is finished without one.</summary>
    bool LacksMelody => !track.HasMelody && Steps.Has(SoundtrackStep.Melody);

    public string msString => _msString;

    public void setCreativeMSPlayer(CreativeMSPlayer player) => _creativeMSPlayer = player;

    public void setGameMode(int mode)
    {
        (gameMode, playMode) = (mode, SoundtrackStep.None);
        CLog.i(nameof(SoundtrackPanel), "soundTrack gamemode: " + mode);
    }

    public void setJSONData(JsonNode material)
    {
        EndShowing();
        track = new Soundtrack(material);
        _styleId = material.Int("style");
        styleDataArr = [.. material.At("styleConfig").At(_styleId.ToString(System.Globalization.CultureInfo.InvariantCulture)).Items()];
        bgMusicPath = CreativeFiles.Find(material.Text("background_mp3"));
        (_msString, isLaidOut, IsEdited, _isPlaying) = ("", false, false, false);
    }

    public void setMsString(string score)
    {
        if (_msString == "" && gameMode > 1) Greet(() => SayTips(Tip.Melody));
        else if (_msString == "") SayTips(Tip.Melody);
        _msString = score;
        if (!Object.Active) return;
        if (_isPlaying) PlayOrPause(false);
        SetUpScore();
        if (!isLaidOut) LayOut();
        isMidiTrackChanged = true;
        ApplyMelody();
        ShowChoices();
        HideMenuIn(6);
    }

    public void setSaveData(JsonNode saved)
    {
        track.Restore(saved, showsEffects: Steps.HasEffects);
        isMidiTrackChanged = true;
        if (!isLaidOut) return;
        InitStyles();
        if (!Object.Active) return;
        ApplyMelody();
        ShowChoices();
    }

    public void ResetSoundTrack()
    {
        track.Clear();
        isMidiTrackChanged = true;
        if (Steps.EndsInShowing) playMode = SoundtrackStep.None;
        if (!isLaidOut) return;
        PlayOrPause(false);
        ShowStep();
        Greet(SayTips);
    }

    void SetUpScore()
    {
        msLayer.onScrollValueChange = isLaidOut ? null : OnMNLayerScrollViewChangedEvent;
        msLayer.initScoreStr(_msString, false);
        var look = new MultiScoreLayer.MSLayerParams
        {
            resetToFirst = false,
            topMargin = 0,
            baseNoteWidth = 86,
            spaceHeight = 20,
            // Beside the clef there is room for the signs of a key.
            cursorOffset = 200,
        };
        ShowScore(look);
        if (!msLayer.HasScore) throw new InvalidDataException("The tune that is to get a soundtrack cannot be read.");
        // Low notes push the words down, off the board. Their letters keep their size.
        TrackInfor last = msLayer.ShowTrackList[^1];
        float words = last.IsStaff ? 0 : last.trackContentHeight;
        float staff = last.top + last.trackContentHeight + last.bottomContentHeight - words, room = msLayer.Rect.Size.y - words;
        if (staff > room)
        {
            look.spaceHeight *= room / staff;
            ShowScore(look);
        }
        measureTimesList = [.. msLayer.getTrackRender(0).measureRenderArr.Select(measure => (int)(measure.measureOffsetTime * 1000))];
        JumpEmptyMeasure();
        _creativeMSPlayer.InitMidiPlayer(msLayer.MusicScoreRenderPtr);
    }

    void ShowScore(MultiScoreLayer.MSLayerParams look) =>
        msLayer.initUI(ShowMode.Horizontal, ScoreType.MusicalNotation, -1, false, true, look);

    void Wire()
    {
        showing ??= new Showing(
            this, beatingBrodImg, beatingBrodSpriteList, [stepBaseBgImg.Object, optionsWarpContent.Object, topController.Object]);
        topController.SetSoundtrackCallBack(
            null, TopCtrlDoneCallback, TopCtrlChangeCallback, TopCtrlAudioCallbck, PlayOrPause, ClearAllData, ClearAllData, null);
        msLayer.onGameOverDelegate = ONGameOverEvent;
        msLayer.onMicroBeatCollisionDelegate = ONBeatCollisionEvent;
        // The second of two quick taps would finish the next step, which has its button in the same place.
        ClickListener.Get(doneBtn, 0.5f).onClick = _ => TopCtrlDoneCallback();
        ClickListener.Get(menuObj, 0.6f).onClick = OnMenuClick;
        ClickListener.Get(preStyleBtn, 0.3f).onClick = OnPreStyleBtnClick;
        ClickListener.Get(nextStyleBtn, 0.3f).onClick = OnNextStyleBtnClick;
        ClickListener.Get(preOptionsBtn, 0.3f).onClick = OnPreOptionBtnClick;
        ClickListener.Get(nextOptionsBtn, 0.3f).onClick = OnNextOptionBtnClick;
        stageWarpContent.onInitializeItem = OnStageInitializeItem;
        optionsWarpContent.onInitializeItem = OnOptionsInitializeItem;
        styleContent.onInitializeItem = OnStyleItemInitializeItem;
    }

    void LayOut()
    {
        isLaidOut = true;
        Wire();
        bool isTall = PlatformUtil.isIpad() || PlatformUtil.isLearningMachine();
        mnLyaerBgObj.setPositionY(isTall ? 0 : 50);
        mnLayerBanObj.setPositionY(isTall ? -60 : 0);
        mnLayerShengObj.setPositionY(isTall ? 60 : 120);
        msLayer.Object.setPositionY(isTall ? -165 : -106);
        // Right below the board.
        styleContent.Object.setPositionY(isTall ? -415 : -343);
        menuObj.setPositionY(isTall ? -423 : -351);
        villageEarObj.getChildByName("tower").setPosition(isTall ? new Vector2(-260, 410) : new Vector2(-360, 290));
        stageWarpContent.Object.setPositionY(isTall ? 285 : 159);
        stepBaseBgImg.Object.setPositionY(isTall ? 79 : 29);
        optionsWarpContent.Object.setPositionY(isTall ? 73 : 23);
        doneBtn.Transform.LocalPosition = new Vector3(ScreenResolution.width - 150, optionsWarpContent.Transform.LocalPosition.y + 50);
        BuildStages();
        InitStyles();
    }

    /// <summary>Stages, progress and the done button follow the model.</summary>
    void ShowChoices()
    {
        stageWarpContent.refreshAllItem();
        SetStageSizeItem();
        SetDoneBtnState();
        if (gameMode == 1 || track.MeasureCount == 0) return;
        topController.SetProgressText($"{track.curCount}/{track.totalCount}");
        topController.UpdateDoneStatus(true);
    }

    void SetDoneBtnState()
    {
        doneBtn.Active = !LacksMelody && track.curCount > 0 && !isShowResult;
        // After a melody that is only saved the next practice follows.
        bool leadsOn = playMode == SoundtrackStep.Melody;
        doneBtn.getChildByName("next").Active = leadsOn;
        doneBtn.getChildByName("complete").Active = !leadsOn;
        doneBtn.getChildByName("Text").Get<Text>().Value = leadsOn ? "下一步" : "完成";
    }

    public void OnStepDefultObgClick() => stepPopoverBgImg.Object.Active = Steps.HasChoice;

    public void OnMelodyStep(bool isOn)
    {
        if (isOn) GoToStep(SoundtrackStep.Melody);
    }

    public void OnEffectStep(bool isOn)
    {
        if (!isOn) return;
        bool isTooEarly = playMode != SoundtrackStep.Effect && LacksMelody;
        if (isTooEarly) PanelManager.ShowToast(1, NeedsMelody);
        GoToStep(isTooEarly ? SoundtrackStep.Melody : SoundtrackStep.Effect);
    }

    void GoToStep(SoundtrackStep step)
    {
        playMode = step;
        ShowStep();
    }

    void ShowStep()
    {
        // Each style has options of its own.
        if (!Steps.Has(playMode)) playMode = Steps.First;
        (stepDefultObg.Active, noStep.Active) = (false, true);
        OnStepToggleClick(stepMelodyTg, playMode == SoundtrackStep.Melody);
        OnStepToggleClick(stepNaturalTg, playMode == SoundtrackStep.Effect);
        // Without a step there is nothing to drag, so the choice stands open.
        stepPopoverBgImg.Object.Active = playMode == SoundtrackStep.None;
        RefreshOptionsItem();
        if (Object.Active) ShowChoices();
    }

    void OnStepToggleClick(Toggle toggle, bool isOn)
    {
        toggle.SetSilently(isOn);
        Color ink = Color.white.WithAlpha(isOn ? 1 : 128 / 255f);
        toggle.Object.getChildByName("Text").Get<Text>().Color = ink;
        toggle.Object.getChildByName("Image").Get<Image>().Color = ink;
        if (isOn) ShowStepFace(toggle);
    }

    void ShowStepFace(Toggle toggle)
    {
        (stepDefultObg.Active, noStep.Active) = (true, false);
        stepDefultObg.getChildByName("Text").Get<Text>().Value = toggle.Object.getChildByName("Text").Get<Text>().Value;
        stepDefultObg.getChildByName("Image").Get<Image>().Sprite = toggle.Object.getChildByName("Image").Get<Image>().Sprite;
    }

    public void TopCtrlDoneCallback()
    {
        Hush();
        PlayOrPause(false);
        if (playMode == SoundtrackStep.Melody && !track.HasMelody)
        {
            PanelManager.ShowToast(1, NeedsMelody);
            return;
        }
        if (!Steps.EndsInShowing) _creativeMSGame.postSoundTrackDataToServer(track.ToJson());
        if (!Steps.IsLast(playMode))
        {
            GoToStep(SoundtrackStep.Effect);
            Say(Tip.Effect);
        }
        else if (Steps.EndsInShowing) BeginShowing();
        else _creativeMSGame.EndSaved(_msString);
    }

    void TopCtrlChangeCallback(bool isShown)
    {
        if (isShown) return;
        Hush();
        PlayOrPause(false);
    }

    void TopCtrlAudioCallbck()
    {
        if (_isPlaying) topController.StopAudioAnimation();
        else SayTips();
    }

    void ClearAllData()
    {
        Hush();
        PlayOrPause(false);
        _creativeMSPlayer.clearAudioTrack();
        isMidiTrackChanged = true;
        track.curStyleIndex = 0;
        InitStyles();
    }

    /// <summary>Who has begun before it is time for the tips needs none.</summary>
    void Greet(Action say)
    {
        int last = speech;
        _creativeMSGame.Greet(() =>
        {
            if (last == speech) say();
        });
    }

    void SayTips() => SayTips(playMode == SoundtrackStep.Effect ? Tip.Effect : Tip.Melody);

    void SayTips(Tip second)
    {
        bool wasPaused = _creativeMSGame.IsPaused;
        Say(Tip.General, () =>
        {
            // A pause has cut the first one off.
            if (_creativeMSGame.IsPaused != wasPaused) topController.StopAudioAnimation();
            else Say(second, topController.StopAudioAnimation);
        });
    }

    void Say(Tip tip, Action then = null) => Say(track.AudioAt((int)tip).Path, then);

    void Say(string path, Action then = null)
    {
        int mine = ++speech;
        void Ended()
        {
            if (this != null && mine == speech) then?.Invoke();
        }

        string file = CreativeFiles.Spoken(path);
        if (file == "") Ended();
        else AudioManager.Instance.PlayMp3(file, null, Ended);
    }

    void Hush()
    {
        speech++;
        AudioManager.Instance.StopMp3();
        topController.StopAudioAnimation();
    }

    /// <summary>The score rests under a cover; its sound comes from elsewhere.</summary>
    protected override void OnDisabled()
    {
        if (_isPlaying) _creativeMSPlayer.Stop();
    }

    protected override void OnEnabled()
    {
        if (!_isPlaying) return;
        isMidiTrackChanged = true;
        ResetAudioPlayerData(withBackground: isShowResult);
        _creativeMSPlayer.Play(msLayer.curPlayTime);
    }

    protected override void OnLeft()
    {
        speech++;
        if (track != null) AudioManager.Instance.StopMp3();
        if (_isPlaying) PlayOrPause(false);
        EndShowing();
    }
}
