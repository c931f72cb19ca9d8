/*
 * Reads a lesson's JSON into the settings of a bell, melodica or singing round, lays out the strip
 * and background, and steers the round from its start to its end. _InitData must run before play:
 * it parses the material, resets the round and draws the stave. _BranchPlay then either starts the
 * count-in, repeats the same material, or hands over to the host's recording prompt, whose
 * callbacks lead back to StartGame. When the count-in ends, OnCountedIn sets the strip and the
 * recorder going; pausing or leaving winds them down. The flags isFirstInGame and isPlaySecond
 * decide which of these routes a call to play takes.
 */
namespace CSGames;

/// <summary>
/// The desk bell game: coloured notes pass ZAZE, and the child plays them on bells, on a melodica or with the voice, alone or in turns
/// with a teacher in a film. The material decides which.
/// </summary>
public sealed partial class RhythmPressClockNew2 : StripBellGame
{
    /// <summary>
    /// The first is the base of the background's bottom offset in ShowBackground; the second is the
    /// strip's top offset on stage when no virtual instruments are used.
    /// </summary>
    const float bgBottomNum = 400, ShowStripTop = 268;
    const float UsualBeatWidth = 120, UsualDogScale = 0.7f, UsualStripBottom = 350;

    /// <summary>Beat ids, both included.</summary>
    readonly record struct BeatSpan(int startIndex, int endIndex)
    {
        /// <summary>
        /// Both ends count, so a span from 3 to 3 holds just beat 3, and one whose start lies after
        /// its end holds nothing.
        /// </summary>
        public bool Holds(int beatId) => beatId >= startIndex && beatId <= endIndex;
    }

    readonly record struct AudioTypeData(bool IsSung, BeatSpan Beats);

    [TemplateField] Image bgImg;
    [TemplateField] SceneObject bgMaskObj;

    float beatNoteWidth = UsualBeatWidth, dogScale = UsualDogScale, musicScoreTop, musicScoreBottom = UsualStripBottom;
    bool emptyIsDog, needNewHint, newOverPanel, isDrawNoteTail, drawPosLine, isKouFengQin, isAgain, isFirstInGame;
    string curbgMp3Url = "", teacherHeadUrl = "", defaultType = "";
    /// <summary>The beats that are the child's; without any, all are.</summary>
    int[] beatRenderIdList_changeColor = [];
    int[] hideNoteIndexArr = [], startNoteIndexArr = [], endNoteIndexArr = [];
    BeatSpan[] clockTypeArr = [], melodicaTypeArr = [], voiceTypeArr = [];
    AudioTypeData[] audioTypeDataList = [];
    /// <summary>Addresses of pictures, by the beat that they hang under.</summary>
    readonly Dictionary<int, string> hitBellDataList = [];

    protected override float lineSpaceHeight => 40;
    protected override bool HasBells => !isKouFengQin;
    SceneObject Strip => mnPractice.Object;

    protected override void OnCreated()
    {
        base.OnCreated();
        log("RhythmPressClockNew2...........");
        startSiblingIndex = Strip.Transform.SiblingIndex;
    }

    protected override void OnLeft()
    {
        (showResultCount, hasOpenedEndPanel) = (0, false);
        ReleaseStave();
        ReleaseRecording();
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        log("InitData........");
        (OnThinkAgainCallBack, OnRecordBeginCallBack, playGameCallBack) = (OnThinkAgainCall, OnRecordBeginCall, PlayGame);
        SetIsHidePauseButton(false);
        // The play count survives only from a round that asked for a second one, and only below 2.
        // This has to be read before isPlaySecond is cleared below. With isPlaySecond set and a
        // count of 1, the count stays 1 and isGameMode is left alone.
        if (playTimes == 2 || !isPlaySecond) playTimes = 0;
        if (playTimes == 0) mnLayer.isGameMode = true;
        (isPlaySecond, isPlayGame, isReviewing, isFirstInGame, bgMaskObj.Active) = (false, false, false, true, false);

        JsonNode game = node.At("game_data").At(0);
        // Without material the parsing is skipped, and the fields it would set keep their values
        // from before.
        if (game.At("material_data").At(0) is { } material) ParseJsonData(material);
        ReadGame(game);
        ResetRound();
        ResetStrokes();
        InitCurGameModeUI(game.Text("bgImg"));
        OnDrawStaveUI();
        if (!needNewHint) InitUIElementStatus();
        ResetRecording();
    }

    void ParseJsonData(JsonNode material)
    {
        ReadFilesAndMode(material);
        // Must come after ReadFilesAndMode, so that mode 3 has the last word, and before
        // ReadBeats, which drops the list of student beats in full screen.
        if (material.Int("mode") == 3) gameMode = RhythmGameMode.FullScreen;
        FallBackToPackagedFiles(material.Text("mp3"));
        isKouFengQin = material.Text("type") == "Melodica";
        (isHaveRecordInitData, fullScreenRecord) = (material.Flag("isLuPing"), material.Flag("fullScreenRecord"));
        (mode2, passAudioUrl, notPassAudioUrl) = (material.Int("mode2"), material.Text("pass_url"), material.Text("not_pass_audio_url"));
        (newOverPanel, needNewHint) = (material.Flag("newOverPanel"), material.Flag("needNewHint"));
        ReadLook(material);
        ReadBeats(material);
        InitHitBellData(material);
        InitAudioRecognizeInfo(material.At("AudioRecognize"));
    }

    void FallBackToPackagedFiles(string mp3Url)
    {
        if (!File.Exists(_bgtPath)) _bgtPath = Platform.PackagedFolder + "/bgt/ClockBgt6.bgt";
        bool hasMusic = File.Exists(_mp3Path);
        // Compared before curbgMp3Url is updated. Loading a song with its file present gives false
        // the first time and true when the same address comes again. A missing file also gives
        // true, and leaves the remembered address as it was.
        isAgain = !hasMusic || mp3Url == curbgMp3Url;
        if (hasMusic) curbgMp3Url = mp3Url;
        else _mp3Path = Platform.PackagedFolder + "/mp3/testBg.mp3";
    }

    void ReadLook(JsonNode material)
    {
        // Tells a missing key from a written 0: the first gives the fallback, the second stays 0.
        float Number(string key, float absent) => material.At(key) == null ? absent : (float)material.Number(key);
        (emptyIsDog, dogScale) = (material.Flag("emptyIsDog"), Number("dogScale", UsualDogScale));
        (musicScoreTop, beatNoteWidth) = (Number("musicScoreTop", 0), Number("beatWidth", UsualBeatWidth));
        // Here -1 stands for "not given", so a missing key and a written -1 both lead to 350,
        // while 0 is kept.
        musicScoreBottom = Number("musicScoreBottom", -1) is not -1 and var bottom ? bottom : UsualStripBottom;
        (drawPosLine, isDrawNoteTail) = (material.Flag("isDrawLinePos"), material.Int("is_draw_note_tail") == 0);
        teacherHeadUrl = material.Text("teacher_head_url");
    }

    void ReadBeats(JsonNode material)
    {
        int[] Ids(string key) => [.. material.At(key).Items().Select(id => id.AsInt())];
        // Each entry is a pair of beat ids, so [[0,3],[8,11]] becomes two spans of four beats
        // each.
        BeatSpan[] Spans(string key) => [.. material.At(key).Items().Select(pair => new BeatSpan(pair.At(0).AsInt(), pair.At(1).AsInt()))];
        (clockTypeArr, melodicaTypeArr, voiceTypeArr) = (Spans("clock"), Spans("melodica"), Spans("sing"));
        (hideNoteIndexArr, startNoteIndexArr, endNoteIndexArr) =
            (Ids("hideNoteIndexArr"), Ids("startNoteIndexArr"), Ids("endNoteIndexArr"));
        int[] ofStudent = Ids("studentBeatIdArr");
        // An empty list makes every beat the child's. A list of exactly one 0 is turned into that,
        // as is any list in full screen; [0, 4] is kept as it stands.
        beatRenderIdList_changeColor = gameMode == RhythmGameMode.FullScreen || ofStudent is [0] ? [] : ofStudent;
        log(gameMode != RhythmGameMode.FullScreen && ofStudent is [0] ? "都是学生，都需要识别" : "学生演奏数量:" + beatRenderIdList_changeColor.Length);
    }

    void InitHitBellData(JsonNode material)
    {
        hitBellDataList.Clear();
        // Filed under the JSON text of both id and name, so the number 5 is filed as 5, while a
        // string keeps its quotes. For equal keys the first entry wins.
        Dictionary<string, string> pictures = [];
        foreach (JsonNode info in material.At("hitBellInfo").Items())
            foreach (string key in (string[])["id", "name"]) pictures.TryAdd(info.At(key)?.ToJsonString() ?? "", info.Text("imgUrl"));
        if (pictures.Count == 0) logError("hitBellInfo,没有东西");
        // Beats whose bell has no picture are left out, and a beat listed twice keeps its first
        // picture.
        foreach (JsonNode beat in material.At("hitBellBeatRender").Items())
            if (pictures.TryGetValue(UploadChain.Text(beat.Int("hitBellId")), out string url)) hitBellDataList.TryAdd(beat.Int("id"), url);
    }

    void InitAudioRecognizeInfo(JsonNode ranges)
    {
        IEnumerable<AudioTypeData> Of(string key, bool isSung) =>
            ranges.At(key).Items().Select(range => new AudioTypeData(isSung, new(range.Int("startIndex"), range.Int("endIndex"))));
        defaultType = ranges.Text("defaultType");
        audioTypeDataList = [.. Of("clockType", false), .. Of("singType", true)];
    }

    // The screen

    void InitCurGameModeUI(string background)
    {
        RewindmnPracticeHierarchy();
        // Uses clocks.Active as it is at this moment; the steps below may still change it, and on
        // stage they replace this offset.
        if (isHaveRecordInitData) Strip.setPositionOffsetTop(clocks.Active ? -40 : 0);
        if (baseData.isEnterStageShow)
        {
            (clocks.Active, videoContent.Active) = (isUseVirtualirtualInstruments, false);
            // With virtual instruments musicHeight keeps the value it already has, and the strip's
            // top follows that.
            if (!isUseVirtualirtualInstruments) musicHeight = ShowStripTop;
            Strip.setPositionOffsetBottom(0);
            Strip.setPositionOffsetTop(musicHeight);
        }
        ShowBackground(background);
        // Comes after the stage branch, so it has the last word on the clocks. Only "clockType"
        // shows them, "singType" or no default hides them, and any other default leaves them
        // alone.
        if (audioTypeDataList.Length > 0 && defaultType is "clockType" or "singType" or "") SetDefaultClockState();
    }

    void SetDefaultClockState() => clocks.Active = defaultType == "clockType";

    void ShowBackground(string url)
    {
        bool liesOverFilm = gameMode == RhythmGameMode.GameAndVideo && !baseData.isEnterStageShow;
        bgImg.Sprite = liesOverFilm ? LittleGameAssetsTools.Load<Sprite>("GWait_RhythmPressClockNew2/Sprites/new_bg") : null;
        bgImg.Enabled = liesOverFilm || url != "";
        float taller = ScreenResolution.height - 1000;
        // Measured against a screen height of 1000, which gives 400. A height of 1200 gives 400 +
        // 80 - 80 = 400, and 900 gives 400 - 40 - 50 = 310.
        float bottom = bgBottomNum + taller * 0.4f - (taller > 0 ? 80 : taller < 0 ? 50 : 0);
        bgImg.Object.setPositionOffsetBottom(liesOverFilm ? bottom : 0);
        if (url != "") ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(url), bgImg, false, null, true);
    }

    // The host

    protected override void _BranchPlay()
    {
        if (isPlaySecond)
        {
            // Again sets the same material and then asks to play once more. _InitData clears
            // isPlaySecond, which keeps that second call from ending up here again.
            Again();
            return;
        }
        // Whoever films the child asks first, and then starts the round.
        if (!baseData.isEnterStageShow && !(isFirstInGame && baseData.isNeedAloneVideo))
        {
            OnStartPlayGame();
            return;
        }
        // Nothing starts yet. The round begins when the host answers through PlayGame or
        // OnRecordBeginCall.
        tipType = 0;
        OnRecordTipCallBack?.Invoke();
    }

    void OnStartPlayGame()
    {
        // An unsent film or an open camera question holds back any round; the check for the stage
        // holds back only the first.
        if (isShowNotSubmittedVideo || cameraQuestion is { IsOpen: true } || isFirstInGame && IsEnterStageShow()) return;
        if (isFirstInGame && isHaveRecord) AskToRecord();
        else StartGame();
    }

    public void PlayGame()
    {
        if (this != null && baseData.isEnterStageShow) StartGame();
    }

    public void OnThinkAgainCall()
    {
        log("练一练");
        if (IsEnterStageShow()) CSceneManager.BackScene();
    }

    public void OnRecordBeginCall()
    {
        log("准备好了");
        // Without a solo film this call only starts the capture, and the round has to be started
        // by another call such as PlayGame.
        if (baseData.isNeedAloneVideo) StartGame();
        startCaptureCallBack?.Invoke();
    }

    void StartGame()
    {
        // Cleared even if the count-in can't start. Off stage, a later call to play then skips the
        // recording prompt and goes straight to OnStartPlayGame.
        isFirstInGame = false;
        if (IsRunning && !IsOver) countIn.Start();
    }

    protected override void OnCountedIn()
    {
        StartStrip();
        // isPlayGame is set only when a host listens for the status; the strip and the recorder
        // start either way.
        if (setGameStatusCallBack != null)
        {
            setGameStatusCallBack(true);
            isPlayGame = true;
        }
        startAudioRecorder();
    }

    protected override void _BranchPause() => OnStopPlayGame();

    void OnStopPlayGame()
    {
        // A finished round is left untouched, so the host gets no "stopped" status for it from
        // here.
        if (IsOver) return;
        StopStrip();
        // Paused and not stopped, unlike on leaving, where the recording is given up.
        if (voice.isAudioRecording) voice.pauseAudioRecorder();
        setGameStatusCallBack?.Invoke(false);
    }

    protected override void _BranchBack()
    {
        LetGoOfFilm();
        stopAudioRecorder(isKept: false);
        // Only a class is told of the leaving, with a result whose counts are all zero.
        if (littleGameMode == LittleGameMode.In_Class) _onResultCallback(0, 0, 0, 0, 0, ResultMode.Leave, "", "", -1, 3);
    }

    /// <summary>The same material once more, without the host.</summary>
    public void Again()
    {
        log("Again.........游戏重新开始...");
        SetData(baseData.game_Type, jsonDataStr, Transform.Parent.Object, littleGameMode);
        BranchPlay();
    }

    /// <summary>The child wants another round, so a film of this one that still waits is given up.</summary>
    public void ReStartGame2()
    {
        log("Again2.....游戏重新开始2...");
        hasOpenedEndPanel = false;
        LetGoOfFilm();
        stopAudioRecorder(isKept: false);
        if (baseData.isJob) DeleteJobUploadVideo();
        // Comes last, once the old film, recording and job upload are dealt with. This method
        // starts no round itself but leaves that to the callback.
        onReplayCallback?.Invoke();
    }
}
