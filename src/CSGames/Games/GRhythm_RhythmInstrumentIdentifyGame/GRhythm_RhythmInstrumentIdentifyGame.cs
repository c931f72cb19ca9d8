namespace CSGames;

/// <summary>
/// The little band: a rhythm passes a marker, each beat a box with an instrument. The child plays along on a real instrument, with
/// the hands or on a drum on the screen; what the ear hears in time lights up.
/// </summary>
public partial class GRhythm_RhythmInstrumentIdentifyGame : StripGame, IPointerDown
{
    const float cursorOffset = 500;
    const int PointsForBeat = 10, AnyBeat = 2;

    /// <summary>The one on show.</summary>
    public static GRhythm_RhythmInstrumentIdentifyGame instance { get; private set; }

    [TemplateField] SceneObject beatBg, beatBgContentNodeObj, maskBg;
    /// <summary>Below the band, behind what written notes and their words need.</summary>
    [TemplateField] SceneObject paper;
    [TemplateField] Sprite restsSpr, navyblueSprite, wathetSprite;
    [TemplateField] BITVideoPlayer videoPlayer;
    [TemplateField] SceneObject mucicallnstrumentObj, drumObj, hammerObj, microphoneObj, treeImage, clouds, leaves;
    [TemplateField] Image microphoneImage;

    int allBeatCount, rightCount;
    bool isGaming, isGameEnd, hasVideo, hasBackground, isInitAudio, isFristInitEvent, isHaveRecordInitData;
    Routine start;
    PerformanceRecorder recorder;
    readonly List<Tween> drifting = [];

    bool IsShow => IsEnterStageShow();
    public override bool WaitsAfterWindow => start != null;
    protected virtual RecordingOptions Recording => new(StartPlayGame) { Ending = new() { Unsent = UnsentTake.Goes } };
    protected virtual RhythmInstrumentIdentifyGameJsonData Data { get; } = new();

    protected override void OnCreated()
    {
        base.OnCreated();
        MakePools();
        mnPractice.OnCombineBeatCollisionEvent = OnBeatCollisionEvent;
        treeImage.Rect.AnchoredPosition = treeImage.Rect.AnchoredPosition with { x = cursorOffset };
        hammerStartMoveX = hammerObj.Transform.LocalPosition.x;
        recorder = PerformanceRecorder.On(this, Recording);
        foreach (SceneObject cloud in clouds.getChildren())
            drifting.Add(Tween.MoveAnchored(cloud.Rect, new Vector2(60, 0), 9).By()
                .SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack));
    }

    protected override void OnEnabled() => instance = this;

    protected override void OnFirstFrame() => playGameCallBack = StartPlayGame;

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        foreach (Tween tween in drifting) tween.Kill();
    }

    // The material

    protected override void _InitData(JsonNode node) => SetData(node);

    public void SetData(JsonNode node)
    {
        (isPlayGame, isFristInitEvent) = (false, true);
        JsonNode game = node.At("game_data").At(0);
        string background = game.Text("bgImg");
        hasBackground = background != "";
        if (hasBackground) MaterialPicture.Fill(background, maskBg.Get<Image>());
        if (game.At("material_data").At(0) is { } material)
        {
            Data.Read(material);
            isHaveRecordInitData = material.Flag("is_have_record");
            instruments.Read(material);
        }

        instruments.MakePools();
        OpenVideo();
        InitAudioProcess();
        ResetData();
        DrawStave();
        PauseGame();
        AIExternalGameObjectPoolExtensions.RecycleAll();
        recorder.Reset(isHaveRecordInitData, PostToserver);
    }

    void OpenVideo()
    {
        string path = string.IsNullOrEmpty(Data.videoUrl) ? "" : LessonUtil.URLtoLessonPath(Data.videoUrl, true);
        hasVideo = File.Exists(path);
        videoPlayer.Object.Active = hasVideo;
        maskBg.Active = hasBackground && !hasVideo;
        if (!hasVideo) return;
        videoPlayer.Load(path);
        videoPlayer.setMuteAudio(true);
        ResetVideo();
    }

    void ResetVideo()
    {
        videoPlayer.onPlay(false);
        videoPlayer.Seek(0);
    }

    void ResetData()
    {
        if (start != null) StopRoutine(start);
        start = null;
        (rightCount, isGameEnd) = (0, false);
        beatIndexDict.Clear();
        scoreText.Value = "0";
    }

    void DrawStave()
    {
        OnDrawStaveUI(Local(Data.bgtUrl), Local(Data.bgmUrl), new(Data.baseNoteWidth, cursorOffset)
        {
            LineSpace = Data.lineSpaceHeight,
            TrackSpace = Data.trackSpace,
            HeadMeasures = Data.headMeasureNum,
            ShowsWords = Data.showLyric,
            // Low notes need the room.
            WordsRise = Data.showNote ? 0 : 30,
            ShowsNotes = Data.showNote,
            NamesThings = true,
            Listens = true,
        });
        paper.Active = Data.showNote;
        // Outside the passages that are the child's, the band plays by itself.
        strokes = [.. Stroke.Of(mnLayer.getTrackRender(0)).Where(stroke => Data.IsFollow(stroke.Beat))];
        judge = new(strokes, Data.HasDrum ? StrokeWindow.Around(TimeToPlay) : StrokeWindow.Around(TimeToPlay, StrokeWindow.HalfWay));
        allBeatCount = strokes.Length;
        mucicallnstrumentObj.Active = Data.HasDrum;
        microphoneObj.Active = !Data.HasDrum;
        LayBand();
    }

    // Playing

    protected override void _BranchPlay() => recorder.RequestPlay();

    public void StartPlayGame()
    {
        if (this == null)
        {
            log("对象被删除了.....this == null.");
            return;
        }
        MeterLevel();
        if (start != null) StopRoutine(start);
        start = StartRoutine(GameIdentify());
    }

    System.Collections.IEnumerator GameIdentify()
    {
        yield return Wait.Seconds(0.2f);
        if (isGameEnd) yield break;
        if (isFristInitEvent) SetAudioProcessOptions();
        isFristInitEvent = false;
        mnPractice.Play();
        SetMoving(true);
    }

    void SetMoving(bool isMoving)
    {
        isGaming = isMoving;
        foreach (SceneObject leaf in leaves.getChildren()) leaf.Get<ClipPlayer>().Speed = isMoving ? 1 : 0;
        foreach (Tween tween in drifting)
        {
            if (isMoving) tween.Resume();
            else tween.Pause();
        }
        setGameStatusCallBack?.Invoke(isMoving);
        if (hasVideo) videoPlayer.onPlay(isMoving);
    }

    void PauseGame()
    {
        if (start != null) StopRoutine(start);
        PauseStrip();
        SetMoving(false);
    }

    protected override void _BranchPause() => PauseGame();
    protected override void _BranchBack() => log("_BranchBack");

    // The end

    protected override void OnGameOver()
    {
        isGameEnd = true;
        SetMoving(false);
        if (IsShow) pasueCaptureCallBack?.Invoke();
        else if (hasVideo) ResetVideo();
        recorder.Finish(PostToserver, RoundResult());
        if (IsShow) isPlayGame = false;
    }

    void PostToserver()
    {
        SetIsUsedNewEndUI(false);
        GameEnd(RoundResult());
    }

    GameResultInfo RoundResult()
    {
        double rate = allBeatCount == 0 ? 0 : Math.Round(rightCount * 100.0 / allBeatCount, MidpointRounding.ToEven);
        // Whoever has played a beat right has two stars at least.
        int stars = rightCount == 0 ? 1 : StarsFor(Math.Max(60, (int)rate));
        return new()
        {
            status = 0,
            score = 0,
            level = 0,
            passCut = 0,
            allCut = 0,
            isShowDefaultPanel = true,
            isCanNext = false,
            showIntegralTime = showIntegralTime,
            getStar = stars,
            isOnlyHeard = !Data.HasDrum,
            integral = stars,
            mode = IsShow ? ResultMode.Leave : ResultMode.Usual,
            resultCallType = EGameResultCallType.onResultCallback_2021,
        };
    }
}
