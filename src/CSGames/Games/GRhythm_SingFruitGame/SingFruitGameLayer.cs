namespace CSGames;

/// <summary>
/// The child sings a melody, or plays it on a melodica, while its score passes the cursor. The material adds a teacher's voice,
/// turns to listen and to sing, fruit for notes, a recording, a stage, or several parts.
/// </summary>
public sealed partial class SingFruitGameLayer : PlayAlongGame
{
    public enum PlayMode { TeacherDemo, Sing, Melodica }
    public enum ShowUIType { none, sectionBgTip }
    public enum PlayTimesMode { none, singleTimesMode, moreTimesMode }
    public enum AnimationType { ZAZEAnima, MELODICAima }

    /// <summary>Clips of the character and of the melodica.</summary>
    public sealed record AnimationName(string idle = "idle", string correct = "correct", string correct2 = "correct2");

    /// <summary>The game that lives; there is one at most.</summary>
    public static SingFruitGameLayer singFruitGameLayer { get; private set; }

    const int BackingTrack = 0, TeacherTrack = 1;

    /// <summary>The material's first entry, as the service gave it.</summary>
    JsonNode moreTimesJsonNode;
    string curJsonNodeStr, msData = "";
    int[] startNoteIndexArr = [], endNoteIndexArr = [];
    HashSet<int> hideNoteIndexDic = [];
    bool isFollowSing, isShowFruit, isPerform, isMelodica, isShowAnimation, isUseMSData, isChick, isAIRecital;
    ShowUIType showUiType;
    PlayTimesMode playTimesMode;
    AnimationType animationType;
    /// <summary>The service has not answered yet what the score is.</summary>
    bool isCreationAwaited;
    /// <summary>The score is there; the host has asked for play before that.</summary>
    bool isDrawn, isPlayOwed;
    bool hasBacking, hasBackAudioFile;
    PlayMode curPlayMode;
    /// <summary>The stored creation's "score_id".</summary>
    [TemplateField] int creationMaterialId;
    MultiScore.TrackType _trackType = MultiScore.TrackType.MusicalNotation;
    readonly CreativeMSPlayer creativeMSPlayer = new();

    /// <summary>Of the last part that brought its own backing track; a part without one keeps them.</summary>
    string partMusicUrl = "";
    int curSpeed;

    bool IsNumbered => _trackType == MultiScore.TrackType.NumberedNotation;
    bool HasVoices => moreTimesJsonNode.Text("midi_soundfile") != "";
    PlayMode OwnMode => isMelodica ? PlayMode.Melodica : PlayMode.Sing;
    bool IsMoreTimes => playTimesMode == PlayTimesMode.moreTimesMode;
    JsonNode TeacherSource => IsMoreTimes ? Part.Json.At("data") : moreTimesJsonNode;

    protected override bool ResumesAtOnce => false;
    protected override TempoTable Tempos => (written, _) => TempoChoice.MouthOrgan(written, curSpeed);

    public bool IsFollow(int beatIndex) =>
        startNoteIndexArr.Zip(endNoteIndexArr).Any(range => beatIndex >= range.First && beatIndex <= range.Second);

    protected override void OnCreated()
    {
        base.OnCreated();
        singFruitGameLayer = this;
        meter.SampleHeard = tuneCallBack;
        melodica.Completed += _ => melodica.Object.Active = false;
        stringsBg.Transform.SiblingIndex = 0;
        MakePools();
        MakeRecorder();
    }

    protected override void ListenToStaff()
    {
        Layer.ChangeBeatColorEvent = ChangeBeatColor;
        mnPractice.OnCombineBeatCollisionEvent = OnBeatCollisionEvent;
        mnPractice.onGameAudioTrackCallBackEvent = (status, beat, _, _) => onGameAudioCallBackEvent(status, beat);
        mnPractice.pitchChangeEvent = GetPitchChangeValue;
        mnPractice.IsBlown = _ => isMelodica;
    }

    /// <summary>A melodica may sound an octave above what is written.</summary>
    public int GetPitchChangeValue(int beatRenderIndex) => isMelodica ? 12 : 0;

    protected override void OnFirstFrame()
    {
        if (!Preferences.Has("inFirst")) Preferences.Set("inFirst", 1);
        // Beside the character, and in a host that is not told of the guide's end, the child has no button to go on with.
        bool playsOn = isShowAnimation || OnGuideVideoCallBack == null;
        if (!IsEnterStageShow()) PlayGuideVideo(moreTimesJsonNode.Text("video_url"), playsOn);
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        Halt();
        isAIRecital = littleGameMode == LittleGameMode.AISingMusic;
        if (!isPlaySecond) (playTimes, secondGameMode) = (0, null);
        bool isNew = node.AsText() != curJsonNodeStr;
        // The child's choice holds when it plays again. Another material need not have the switch.
        if (isNew || isAIRecital && !isRePlay) _trackType = MultiScore.TrackType.MusicalNotation;
        (isRePlay, isPlaySecond, isDrawn, isPlayOwed, phase) = (false, false, false, false, Phase.Ready);
        if (isNew) ReadMaterial(node);
        // Also for the same song: another practice of the lesson may have had the synthesiser since.
        if (HasVoices) creativeMSPlayer.Init(FileOf(moreTimesJsonNode.Text("midi_soundfile")), moreTimesJsonNode.At("midi_preset"));
        CloseResultStaff();
        InitUI(node.At("game_data").At(0).Text("bgImg"));
        PrepareEnding();

        if (!isCreationAwaited) Begin();
        else if (isNew)
        {
            PlaceStaff(false, false);
            // The buttons of a song that is not there yet.
            (teacherSingButton.Active, curPlayMode) = (false, OwnMode);
            ShowExampleSwitch();
            RequestCreationData(TakeCreation);
            After(1, TellOfCreation);
        }
    }

    /// <summary>Once more whenever the words have gone.</summary>
    void TellOfCreation()
    {
        if (!isCreationAwaited) return;
        PanelManager.ShowToast(1, "正在找你的作品");
        After(SystemTipsUI.ToastManager.ToastParamer.toastArray_deathTime, TellOfCreation);
    }

    /// <summary>The same material as before its first play.</summary>
    public void ResetData() => _InitData(JsonReading.Parse(curJsonNodeStr));

    void ReadMaterial(JsonNode node)
    {
        (curJsonNodeStr, msData) = (node.AsText(), "");
        JsonNode entry = moreTimesJsonNode = GameMaterial.EntryOf(node);
        (isFollowSing, isShowFruit) = (entry.Flag("is_follow_sing"), entry.Int("is_show_fruit") == 0);
        (isPerform, isUseMSData) = (entry.Flag("is_perform"), entry.Flag("is_use_MSData"));
        isCreationAwaited = isPerform || isUseMSData;
        (isMelodica, isShowAnimation, isChick) = (entry.Flag("is_melodica"), entry.Flag("is_show_animation"), entry.Flag("is_chick"));
        (mnPractice.recognizeType, mnPractice.IsSung) = (isMelodica ? 1 : 0, !isMelodica);
        (moreTimes, isShowMeasurelLine) = (entry.Int("more_times"), entry.Flag("is_show_Measure_line"));
        playTimesMode = moreTimes == 1 ? PlayTimesMode.moreTimesMode : PlayTimesMode.none;
        animationType = entry.Int("animation_type") == 0 ? AnimationType.ZAZEAnima : AnimationType.MELODICAima;
        showUiType = isFollowSing && isSection == 1 ? ShowUIType.sectionBgTip : ShowUIType.none;
        (startNoteIndexArr, endNoteIndexArr) = (Numbers("startNoteIndexArr"), Numbers("endNoteIndexArr"));
        hideNoteIndexDic = [.. Numbers("hideNoteIndexArr")];
        InitVideos();

        int[] Numbers(string key) => [.. entry.At(key).Items().Select(item => item.AsInt())];
    }

    /// <summary>Hands over the score text of a stored creation; an empty one when the service has none.</summary>
    public void RequestCreationData(Action<string> use)
    {
        string asked = curJsonNodeStr;
        Dictionary<string, string> fields = new()
        {
            ["creation_id"] = moreTimesJsonNode.Text("creation_id"),
            ["score_id"] = UploadChain.Text(creationMaterialId),
            ["type"] = "2",
        };
        APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodPOST, "product/get", fields, (_, isSuccess, text) =>
        {
            if (this == null || asked != curJsonNodeStr) return;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            if (!APIRequest.IsAgreed(answer) && IsRunning) PanelManager.ShowToast(1, APIRequest.RefusalOf(answer));
            use(answer.At("data").At("creation_data").Text("ms"));
        });
    }

    void TakeCreation(string text)
    {
        if (!isCreationAwaited) return;
        JsonNode entry = moreTimesJsonNode;
        (msData, isCreationAwaited) = (text, false);
        if (text != "" && entry.Flag("is_repeat_music"))
            msData = creativeMSPlayer.ChangeMSToRepeatAll(text, entry.Flag("is_skip_start_empty"), entry.Int("lyric_mode"));
        else if (text != "" && isFollowSing) msData = creativeMSPlayer.ChangeMSToRepeatMeasure(text);
        Begin();
    }

    void Begin()
    {
        (partMusicUrl, curSpeed, isCountDown) = ("", 0, false);
        ReadParts(OwnParts());
        ruleControl.curJsonNode = moreTimesJsonNode;
        OnDrawStaveUI();
        DealGameData(0);
        (isCountDown, isDrawn) = (true, true);
        if (isPlayOwed) _BranchPlay();
    }

    /// <summary>Here every part that is no prompt is sung in time. Only a play-along part changes tempo and music.</summary>
    JsonObject OwnParts()
    {
        JsonNode[] parts = IsMoreTimes
            ? [.. moreTimesJsonNode.At("parts").Items().OfType<JsonObject>().Select(part => part.DeepClone())]
            : [];
        JsonNode data = null;
        foreach (JsonNode part in parts.Where(part => part.Int("mode") != PlayAlongPart.Prompt))
        {
            if (part.Int("mode") == PlayAlongPart.PlayAlong) data = part.At("data");
            else (part["mode"], part["data"]) = (PlayAlongPart.PlayAlong, data?.DeepClone());
        }
        return new() { ["parts"] = new JsonArray(parts) };
    }

    // Parts and their sound

    protected override void ShowPart()
    {
        (curPlayMode, isPlayMidi) = (OwnMode, false);
        ShowExampleSwitch();
        if (curMode == PlayAlongPart.Prompt) return;
        teacherSingButton.Active = TeacherSource.Text("teacherDemoBgMusic") != "" && !isPerform;
        if (Part.SlowMusicUrl == "") return;
        (partMusicUrl, curSpeed) = (Part.SlowMusicUrl, Part.Tempo);
        bool isGameMode = Part.Json.At("data").Int("is_game_mode") == 0;
        if (Layer.isGameMode == isGameMode) return;
        Layer.isGameMode = isGameMode;
        Layer.ReloadStave();
    }

    protected override void SetBacking(string path)
    {
        string backing = partMusicUrl != "" ? partMusicUrl : OfNotation(moreTimesJsonNode, "bgMusic", "bgSimpleMusic");
        SetBgMusic(FileOf(backing), FileOf(OfNotation(TeacherSource, "teacherDemoBgMusic", "teacherSimpleDemoBgMusic")));
    }

    /// <summary>The backing track and the teacher's singing, as files.</summary>
    public void SetBgMusic(string bgMusic, string teacherDemoMusic)
    {
        (hasBacking, hasBackAudioFile) = (File.Exists(bgMusic), File.Exists(teacherDemoMusic));
        mnPractice.ClearAudioTracks();
        mnPractice.AddAudioTrackPath(bgMusic, false);
        mnPractice.AddAudioTrackPath(teacherDemoMusic, false);
        reseuAudioTrackSlient();
    }

    /// <summary>The tempo of the staff, with the tracks that go with it; 0 is the score's own.</summary>
    public void SetSpeedAndMusic(float speed)
    {
        curSpeed = (int)speed;
        SetBgtSpeed();
    }

    string OfNotation(JsonNode source, string staffKey, string numberedKey) =>
        isAIRecital && IsNumbered && source.Text(numberedKey) != "" ? source.Text(numberedKey) : source.Text(staffKey);

    public void reseuAudioTrackSlient()
    {
        if (!hasBackAudioFile) return;
        bool isTeacher = curPlayMode == PlayMode.TeacherDemo;
        if (hasBacking) mnPractice.TurnAudioTrackOn(BackingTrack, !isTeacher);
        // Without a backing track the teacher's is the only one.
        mnPractice.TurnAudioTrackOn(hasBacking ? TeacherTrack : BackingTrack, isTeacher);
    }

    protected override void Rewind()
    {
        ForgetRun();
        base.Rewind();
        // Notes of a short song are still in view from the part before, without their fruit.
        if (isDrawn) Layer.ReloadStave();
        ResetVideos();
    }

    // The host and the buttons

    protected override void _BranchPlay()
    {
        log($"_BranchPlay()..打印全部关键信息...isEnterStageShow={baseData.isEnterStageShow}..isNeedAloneVideo={baseData.isNeedAloneVideo}"
            + $"....isPlayGame={isPlayGame}...isScreenRecording={recorder.IsFilming}...isFollowSing={isFollowSing}..isShowNewResult={isDrawn}"
            + $"..isPerform={isPerform}...isPause={isPause}...isHaveRecord={recorder.isHaveRecord}..isPictureRecording={isPictureRecording}"
            + $"...isRecording={ScreenRecorder.IsRecording}...pianoResultObj={recorder.IsResultOpen}");
        if (isAllGameOver) log($"是不是暂停回来 游戏是否结束，isGameEnd：{isAllGameOver} isAIRecital:{isAIRecital}");
        if (isAllGameOver && isAIRecital) log("如果是分享不继续走");
        isPlayOwed = !isDrawn;
        if (isPlaySecond)
        {
            onReplayCallback?.Invoke();
            return;
        }
        // On the stage the child starts by its button.
        if (isDrawn && !isAllGameOver && !performStartRecord.Active) recorder.RequestPlay();
    }

    protected override void _BranchPause()
    {
        isPlayOwed = false;
        base._BranchPause();
    }

    /// <summary>The host hides the game, which ends the run; it may be shown again.</summary>
    protected override void _BranchBack() { }

    protected override void ShowPlaying()
    {
        if (isGamePlay) startTune();
        else stopTune();
        if (!isGamePlay) voice.Pause();
        recorder.HoldCamera(!isGamePlay);
        if (!isPerform) recorder.ShowPicture(!isPause);
        FollowWithVideos();
    }

    public void OnTeacherSingClick()
    {
        if (!isGamePlay) return;
        curPlayMode = curPlayMode == PlayMode.TeacherDemo ? OwnMode : PlayMode.TeacherDemo;
        ShowExampleSwitch();
        reseuAudioTrackSlient();
    }

    public void OnExampleClick()
    {
        if (!HasClips) OnTeacherSingClick();
        else isPlayMidi = !isPlayMidi;
        ShowExampleSwitch();
    }

    public void OnScoreTypeSwitch()
    {
        if (!isDrawn || isAllGameOver || performStartRecord.Active) return;
        Choose(true);
        _trackType = IsNumbered ? MultiScore.TrackType.MusicalNotation : MultiScore.TrackType.NumberedNotation;
        voice.Drop();
        Reload(msData);
        isCountDown = !recorder.AsksFirst;
        DealGameData(ruleControl.curModeIndex);
        if (!isCountDown) recorder.RequestPlay();
        isCountDown = true;
    }

    /// <summary>Draws the staff anew in the chosen notation; nothing runs afterwards.</summary>
    /// <param name="ms">A score as text; empty for the material's own.</param>
    public void Reload(string ms)
    {
        Halt();
        msData = ms;
        OnDrawStaveUI();
    }

    protected override void OnDestroyed()
    {
        voice.Free();
        if (HasVoices) creativeMSPlayer.Free();
        DeleteComposeVideoPath();
        base.OnDestroyed();
    }
}
