using com.quorble.common;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>
/// The little band: a rhythm passes a marker, each beat a box with an instrument. The child plays along on a real instrument, with
/// the hands or on a drum on the screen; what the ear hears in time lights up.
/// </summary>
public partial class GRhythm_RhythmInstrumentIdentifyGame : LittleGameBase, IPointerDown
{
    const float cursorOffset = 500;
    const int PointsForBeat = 10, LowestRate = 60, AnyBeat = 2;

    /// <summary>The one on show.</summary>
    static GRhythm_RhythmInstrumentIdentifyGame instance;
    static GRhythm_RhythmInstrumentIdentifyGame() => FrameLoop.Beginning += () => instance = null;

    [TemplateField] SceneObject beatBg, beatBgContentNodeObj, maskBg;
    [TemplateField] Sprite restsSpr, navyblueSprite, wathetSprite;
    [TemplateField] MusicalNotationGamePractice mnPractice;
    [TemplateField] MusicalNotationGameLayer mnLayer;
    [TemplateField] MediaPlayer videoPlayer;
    [TemplateField] SceneObject mucicallnstrumentObj, drumObj, hammerObj, microphoneObj, treeImage, clouds, leaves;
    [TemplateField] Image microphoneImage;
    [TemplateField] Text scoreText;

    private protected RhythmInstrumentIdentifyGameJsonData data = new();
    int allBeatCount, rightCount, correctRate, getStar;
    bool isGaming, isGameEnd, hasVideo, isEarSet;
    Routine start;
    PerformanceRecorder recorder;
    readonly List<Tween> drifting = [];

    bool IsShow => IsEnterStageShow();
    protected virtual RecordingOptions Recording => new(StartPlayGame);
    /// <summary>On the screen, for those without an instrument.</summary>
    protected virtual bool HasDrum => data.isVirtualIstrument && ApplicationData.Instance.hasRealInstrument != 1;

    protected override void OnCreated()
    {
        MakePools();
        mnPractice.OnCombineBeatCollisionEvent = OnBeatCollisionEvent;
        mnPractice.onGameOverEvent = _ => OnGameOver();
        treeImage.Rect.AnchoredPosition = treeImage.Rect.AnchoredPosition with { x = cursorOffset };
        hammerStartMoveX = hammerObj.Transform.LocalPosition.x;
        recorder = PerformanceRecorder.On(this, Recording);
        foreach (SceneObject cloud in clouds.getChildren())
            drifting.Add(Tween.MoveAnchored(cloud.Rect, new Vector2(60, 0), 9).By().SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack));
    }

    protected override void OnEnabled() => instance = this;

    protected override void OnFirstFrame() => playGameCallBack = StartPlayGame;

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        foreach (Tween tween in drifting) tween.Kill();
        SharedEngine.Ear.Release(this);
    }

    // ---- the material ----

    protected override void _InitData(JsonNode node)
    {
        isPlayGame = false;
        JsonNode game = node.At("game_data").At(0);
        string background = LessonUtil.URLtoLessonPath(game.Text("bgImg"), false);
        if (!string.IsNullOrEmpty(background)) ImageLoader.Instance.LoadImage(background, maskBg.Get<Image>());
        if (game.At("material_data").At(0) is { } material)
        {
            Read(material);
            instruments.Read(material);
        }

        instruments.MakePools();
        OpenVideo();
        SetUpEar();
        ResetData();
        DrawStave();
        PauseGame();
        recorder.Reset(game.At("material_data").At(0).Flag("is_have_record"), PostToserver);
    }

    protected virtual void Read(JsonNode material) => data = RhythmInstrumentIdentifyGameJsonData.Read(material);

    void OpenVideo()
    {
        string path = string.IsNullOrEmpty(data.videoUrl) ? "" : LessonUtil.URLtoLessonPath(data.videoUrl, true);
        hasVideo = File.Exists(path);
        videoPlayer.Object.Active = hasVideo;
        maskBg.Active = !hasVideo && maskBg.Get<Image>().Sprite != null;
        if (!hasVideo) return;
        videoPlayer.OpenMedia(path, false);
        videoPlayer.MuteAudio(true);
    }

    void ResetData()
    {
        if (start != null) StopRoutine(start);
        (rightCount, isGameEnd, isCollision, curBeatObj) = (0, false, false, null);
        beatIndexDict.Clear();
        customObjDic.Clear();
        scoreText.Value = "0";
    }

    void DrawStave()
    {
        mnPractice.initUI(data.baseNoteWidth, data.lineSpaceHeight, data.trackSpace, data.headMeasureNum, false, cursorOffset, false, true, false);
        mnLayer.OnCustomBeatNodeCreateEvent = OnCustomBeatNodeCreateEvent;
        mnLayer.OnCustomBeatNodeRemoveEvent = OnCustomBeatNodeRemoveEvent;
        mnPractice.initData(LessonUtil.URLtoLessonPath(data.bgtUrl, false));
        mnPractice.EnableAudioProcess = true;
        mnPractice.EnableMidiPlay = false;
        mnLayer.changeTrack(0);
        mnPractice.Reset();
        mnPractice.ClearAudioTracks();
        mnPractice.AddAudioTrackPath(LessonUtil.URLtoLessonPath(data.bgmUrl, false), true);
        mnPractice.EnableBackAudioPlay = true;
        allBeatCount = mnLayer.getTrackRender(0).beatRenderArr.Count(beat => beat.isEmpty != 1);

        mucicallnstrumentObj.Active = HasDrum;
        microphoneObj.Active = !HasDrum;
        mnLayer.setEnableScroll(false);
        mnLayer.GetScrollViewNode().getChildByName("Scrollbar Horizontal").Active = false;
        mnLayer.hiddenStringNode(true);
        mnLayer.hiddenCursorNode(true);
        mnLayer.hiddenLyricsNode(!data.showLyric);
        mnLayer.hiddenBeatNode(!data.showNote);
        mnLayer.hiddenMeasureNode(!data.showNote);
        LayBand();
    }

    // ---- playing ----

    protected override void _BranchPlay() => recorder.RequestPlay();

    public void StartPlayGame()
    {
        ListenForBeats();
        if (start != null) StopRoutine(start);
        start = StartRoutine(GameIdentify());
    }

    System.Collections.IEnumerator GameIdentify()
    {
        yield return Wait.Seconds(0.2f);
        if (isGameEnd) yield break;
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
        if (!hasVideo) return;
        if (isMoving) videoPlayer.Play();
        else videoPlayer.Pause();
    }

    void PauseGame()
    {
        if (start != null) StopRoutine(start);
        mnPractice.Pause();
        mnLayer.setEnableScroll(false);
        SetMoving(false);
    }

    protected override void _BranchPause() => PauseGame();
    protected override void _BranchBack() => log("_BranchBack");

    protected override void OnAppFocus(bool focused)
    {
        base.OnAppFocus(focused);
        if (focused || !isGaming) return;
        PauseGame();
        if (littleGameMode == LittleGameMode.In_Class) OnGamePauseClickCallBack?.Invoke();
    }

    public void OnBackClick()
    {
        if (littleGameMode == LittleGameMode.Homework) SceneObject.FindComponent<HomeWorkScene>()?.onBackClick();
        else if (littleGameMode == LittleGameMode.In_Class) CEventManager.Instance.Send("OnBackButtonClick");
    }

    // ---- the end ----

    void OnGameOver()
    {
        isGameEnd = true;
        SetMoving(false);
        if (IsShow) pasueCaptureCallBack?.Invoke();
        recorder.Finish(PostToserver);
        if (IsShow) isPlayGame = false;
    }

    void PostToserver()
    {
        double rate = allBeatCount == 0 ? 0 : Math.Round(rightCount * 100.0 / allBeatCount, MidpointRounding.ToEven);
        correctRate = Math.Max(LowestRate, (int)rate);
        getStar = correctRate < 11 ? 1 : correctRate <= 60 ? 2 : correctRate <= 100 ? 3 : 1;
        SetIsUsedNewEndUI(false);
        GameEnd(new GameResultInfo
        {
            status = 0,
            score = 0,
            level = 0,
            passCut = 0,
            allCut = 0,
            isShowDefaultPanel = true,
            isCanNext = false,
            showIntegralTime = showIntegralTime,
            getStar = getStar,
            integral = getStar,
            mode = IsShow ? 5 : 0,
            resultCallType = EGameResultCallType.onResultCallback_2021,
        });
    }
}
