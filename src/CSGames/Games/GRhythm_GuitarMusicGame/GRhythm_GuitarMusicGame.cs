/*
 * Runs a guitar stage show on one of two displays, a game layer or a stave, as the material
 * chooses. Loading pauses what ran before, builds or reuses the chosen layer and resets the
 * recorder. A play request goes to the recorder, which holds CountIn as its callback; CountIn
 * starts the countdown, and the countdown's callback StartModule starts the layer and the stage
 * clips. Both endings set isGameStop, which blocks further play until new data is loaded. The
 * result is stored in gameResultInfo, where the first one stands, and reaches GameEnd through
 * DeliverResult.
 */
using com.quorble.BGT;
using CSNotation;

namespace CSGames;

/// <summary>A stage show: the child plays guitar along a tab strip or the tablature, and the screen may be recorded.</summary>
public sealed class GRhythm_GuitarMusicGame : LittleGameBase
{
    public enum ModuleType { game, standard }

    const int UsualHeight = 750;

    [TemplateField] SceneObject gameParent, StageBg, cameraWindow;

    CourseFishGameLayer _gameLayer;
    CCStaveLayer _staveLayer;
    CountDownPanel _countDownPanel;
    PerformanceRecorder recorder;
    ModuleType _moduleType;
    /// <summary>Null until the score has ended.</summary>
    [NotCopied] GameResultInfo gameResultInfo;
    bool isGameStop, isPlaying;

    /// <summary>
    /// The cast comes before the division, so both steps cut off fractions: 751.9 becomes 751, then
    /// 375.
    /// </summary>
    static int HalfScreen => (int)CCanvas.uiScreenSize.y / 2;

    protected override void OnCreated()
    {
        _countDownPanel = CountDownPanel.Create(Object, new(3, 1, StartModule));
        // Beside the player, whom the child shall see.
        _countDownPanel.SetCenterCountDownPosition(-480, 130);
        recorder = PerformanceRecorder.On(this, RecordingOptions.OfGuitarGame(this, CountIn, cameraWindow));
    }

    protected override void _InitData(JsonNode node)
    {
        // Runs while the state of the previous show still stands, so a layer or countdown left
        // running cannot act on the new one.
        _BranchPause();
        (isGameStop, gameResultInfo) = (false, null);
        JsonNode entry = GameMaterial.EntryOf(node);
        // Any text other than these two selects the game layer.
        _moduleType = entry.Text("modultType") is "1" or "standard" ? ModuleType.standard : ModuleType.game;
        log($"{nameof(GRhythm_GuitarMusicGame)}----{_moduleType}");
        // Layers are kept between materials, so the one not chosen now must be hidden.
        if (_gameLayer != null) _gameLayer.Object.Active = _moduleType == ModuleType.game;
        if (_staveLayer != null) _staveLayer.Object.Active = _moduleType == ModuleType.standard;
        if (_moduleType == ModuleType.game) SetUpFish();
        else SetUpStave(entry);
        // Here the material's switch takes the recording away.
        recorder.Reset(!baseData.israplayKit, () => GameEnd(ResultOf(PracticeGrade.Of(default))));
    }

    void SetUpFish()
    {
        // Creating the layer only once also keeps the end handler from being added again with each
        // material.
        if (_gameLayer == null)
        {
            _gameLayer = CourseFishGameLayer.Create();
            _gameLayer.Transform.SetParent(gameParent.Transform, false);
            _gameLayer.onStaveGameOverEvent.Add(onStaveGameOver);
        }
        (_gameLayer.isGuitarRecord, _gameLayer.isGuitar, _gameLayer.isTeacherPlay) = (true, isGuitar, false);
        _gameLayer.Object.Active = true;
        // A screen 1000 high gives 500 - 20 = 480, while one of exactly 750 still takes LowHeight.
        // The stage background starts at this same height.
        float height = CCanvas.uiScreenSize.y > UsualHeight ? HalfScreen - 20 : CourseFishGameLayer.LowHeight;
        _gameLayer.SetGameScreenHeight(height);
        _gameLayer.setData(jsonDataStr);
        StageBg.setPositionOffsetBottom(height);
    }

    void SetUpStave(JsonNode entry)
    {
        if (_staveLayer == null)
        {
            _staveLayer = CCStaveLayer.Create(true);
            _staveLayer.Transform.SetParent(gameParent.Transform, false);
            _staveLayer.onStaveGameOverEvent.Add(onStaveGameOver);
        }
        _staveLayer.Object.Active = true;
        _staveLayer.initAudioWarp();
        string score = LessonUtil.URLtoLessonPath(entry.Text("bgt"), false);
        // The layer is reused, so its tracks are cleared before this score and its accompaniment
        // are added.
        _staveLayer.clearAllTracks();
        _staveLayer.initData(Path.GetFileName(score), score, MusicScoreUtil.DefaultRenderInfor);
        // IsLoaded is tested first because the track array is read only after it. A null or empty
        // tuning, or one whose first value is not above 0, is refused.
        if (!_staveLayer.IsLoaded || _staveLayer.musicScoreRender.trackRenderArr[0].tuneArr is not [> 0, ..])
            throw new InvalidDataException("The score cannot be shown as tablature.");
        _staveLayer.setStaveShowStyle(StaveShowStyle.BottomHalfScreen);
        _staveLayer.Reset();
        _staveLayer.setRecognizeEnable(true);
        _staveLayer.setGameMode(GameMode.GameMode_Practice);
        _staveLayer.addAudioTrackName(LessonUtil.URLtoLessonPath(entry.Text("mp3"), false), TrackAudioType.Accompaniment);
        _staveLayer.setBackAudioEnable(true);
        _staveLayer.InitUIByGuitar(true);
        _staveLayer.Object.setContentSizeY(HalfScreen - 50);
        // With HalfScreen at 500 the stave is 450 high and the stage begins at 480.
        StageBg.setPositionOffsetBottom(HalfScreen - 20);
    }

    // Playing

    protected override void _BranchPlay()
    {
        if (!isGameStop) recorder.RequestPlay();
    }

    void CountIn()
    {
        // A repeated call neither restarts a running countdown nor starts a show twice. Pausing
        // stops the countdown and clears isPlaying, so a later call can count in again.
        if (!isGameStop && !isPlaying && !_countDownPanel.isRuning()) _countDownPanel.Play(0);
    }

    void StartModule()
    {
        if (!recorder.isHaveRecord) recorder.CloseFilmCamera();
        if (_moduleType == ModuleType.game) _gameLayer.BranchPlayNew();
        else _staveLayer.Play(false, -1, -1);
        Animate(true);
    }

    /// <summary>
    /// The only place that sets isPlaying, so the flag and the stage clips change together.
    /// </summary>
    void Animate(bool isOn)
    {
        isPlaying = isOn;
        foreach (ClipPlayer animation in StageBg.GetAllInChildren<ClipPlayer>()) animation.Speed = isOn ? 1 : 0;
    }

    protected override void _BranchPause()
    {
        // Loading calls this before any layer exists, hence the null checks. Both layers are
        // paused whatever the current type, since the previous material may have used the other.
        if (_gameLayer != null) _gameLayer.BranchPause();
        if (_staveLayer != null) _staveLayer.Pause();
        _countDownPanel.Stop();
        Animate(false);
    }

    protected override void _BranchBack()
    {
        _BranchPause();
        // Passes no callback, unlike loading, which hands over one that ends the game with a
        // default grade.
        recorder.Reset(false, null);
    }

    /// <summary>Shows the child on the stage until the next count-in ends, if the show is not recorded.</summary>
    public void createVideoProcess()
    {
        log("createVideoProcess");
        recorder.OpenCamera();
    }

    /// <summary>A <see cref="VideoProcessUpdateCallback"/> for the live show.</summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        // The callback is static and carries no instance, so the show is looked up at each call;
        // with none present the texture is ignored.
        GRhythm_GuitarMusicGame live = SceneObject.FindComponent<GRhythm_GuitarMusicGame>();
        if (live != null) live.recorder.TakePushed(texPtr);
    }

    /// <param name="closed">Whether the child has shared or not.</param>
    public void OpenSharePanel(Action closed) => recorder.OpenSharePanel(closed);

    // The end

    /// <summary>
    /// Ends the show before its score does. A film of it is kept and shown;
    /// without one the result comes with the end of the score.
    /// </summary>
    public void OnGameOverEvent()
    {
        Animate(false);
        // The layer itself is not paused here, so its score can still reach onStaveGameOver and
        // bring the result.
        isGameStop = true;
        if (recorder.IsFilming) recorder.Finish(DeliverResult, gameResultInfo);
    }

    // A score that ends later has no second result.
    void DeliverResult() => GameEnd(gameResultInfo ??= ResultOf(PracticeGrade.Of(default)));

    void onStaveGameOver(GameScore gameScore)
    {
        // A result already delivered after an early end stands; the score's own end is then
        // ignored.
        if (gameResultInfo != null) return;
        log("游戏结束");
        log("数据 gameScore：  " + gameScore);
        Animate(false);
        isGameStop = true;
        // Stored before Finish, so that DeliverResult finds it and does not fall back on the
        // default grade.
        gameResultInfo = ResultOf(PracticeGrade.Of(gameScore));
        // If the recorder already has its result open, the grade is only stored, and a later
        // DeliverResult picks it up.
        if (!recorder.IsResultOpen) recorder.Finish(DeliverResult, gameResultInfo);
    }

    /// <summary>
    /// Both limits are exclusive: 0.61 gives 3 stars, exactly 0.6 gives 2, and 0.11 or less gives
    /// 1.
    /// </summary>
    public static int StarsOf(float perfectShare) => perfectShare > 0.6f ? 3 : perfectShare > 0.11f ? 2 : 1;

    /// <summary>
    /// Besides building the return value, this overwrites the shared ResultData, so call it only
    /// for a result that is to count.
    /// </summary>
    GameResultInfo ResultOf(PracticeGrade grade)
    {
        int stars = StarsOf(grade.Perfect);
        ResultData shown = ResultData.Instance;
        grade.WriteTo(shown);
        shown.getStar = shown.integral = stars;
        PlayData play = PracticeEnding.FillPlayData(grade.Score, grade.Level);
        (play.type, play.game_mode, play.game_music_on) = (1, 2, true);
        return new GameResultInfo
        {
            isShowDefaultPanel = false,
            isCanNext = false,
            score = grade.Score,
            level = grade.Index,
            showIntegralTime = showIntegralTime,
            integral = integral,
            jsonData = play.toJson(),
            getStar = stars,
        };
    }
}
