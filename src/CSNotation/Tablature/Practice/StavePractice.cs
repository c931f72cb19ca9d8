/*
 * Runs the practice screen of one score. OnCreated reads the scene parameters and OnFirstFrame
 * builds the stave layer through StartAlone, but a branch of a lesson skips both steps and works
 * with a layer it is given. Afterwards nearly everything passes through Play and Pause: the
 * screen's button, the instrument's button, the end of the score and interruptions. They share
 * playingProgress, a fraction of the score's length, with Reset and the scroll callback, and the
 * film is moved to the same fraction. The callbacks of the layer start the film after a countdown
 * and end a capture at the last measure.
 */
using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;
using static CSNotation.GameMode;

namespace CSNotation;

/// <summary>The screen on which a child practises a tablature: alone in a scene of its own, or as a branch of a lesson.</summary>
public sealed partial class StavePractice : Component, IInterruptible
{
    const string tag = nameof(StavePractice), PageName = "四线谱页", GameScene = "GameScene";

    /// <summary>Clear of a phone's notch.</summary>
    const float NotchedPlayX = 50;

    public enum GameMusicType { Course = 0, Scores = 1, Challenge = 2, Network = 3 }

    /// <summary>Counts down before every start, in any mode.</summary>
    public bool alwaysCountdown;
    /// <summary>
    /// OnCreated already tests inBranchTimeline, so a host that embeds this screen in a lesson must
    /// set it before the component is created. The other flags are filled in by ReadParameters when
    /// the screen stands alone.
    /// </summary>
    [NotCopied] public bool isChallenge, inBranchTimeline, inClassPractice, inScoreLibrary, isReplayKit, isJob, isGuitar;
    [NotCopied] public bool isPlaying, isGameOver, hasBgAudio;
    [NotCopied] public string cid = "", lessonId = "", materialId = "";
    [NotCopied] public GameMode _curGameMode;

    [TemplateField]
    SceneObject _staveContentNode, _controlContentNode, _scoreContentNode,
        _topContentNode, _recordTimeNode, _verticalModeButton;
    [TemplateField] Text _scoreText, _titleText, _recordTimeText;
    [TemplateField] Image _playButtonNode;
    [TemplateField] ChordAlertPanel _chordAlertPanel;

    CCStaveLayer _staveLayer;
    string _titleStr = "", _bgtName = "demo.bgt", _bgtPath;
    /// <summary>0 while the next run begins at the start.</summary>
    float playingProgress;

    /// <summary>Such parameters open any file, so only a developer's build takes them.</summary>
    public static bool IsDeveloperTest => AppConfig.isDebug && CSceneManager.GetParams("test") != null;

    float staveDuration => _staveLayer.totalTime;
    /// <summary>
    /// Judged modes count down before every start, mute the film and are the only ones in which a
    /// capture begins.
    /// </summary>
    bool IsJudged => _curGameMode is GameMode_Score or GameMode_Challenge;

    public CCStaveLayer GetStaveLayer() => _staveLayer;

    protected override void OnCreated()
    {
        BLEHelper.instance.TurnAllLight(false);
        initObjects();
        // A branch keeps the lesson's orientation and takes neither scene parameters nor a film
        // from here.
        if (inBranchTimeline) return;
        ScreenResolution.setOrientation(false);
        ReadParameters();
        initVideo(StavePracticeData.Instance.video_url);
    }

    void ReadParameters()
    {
        static bool Has(string key) => CSceneManager.GetParams(key) != null;
        static bool Is(string key, string value) => CSceneManager.GetParams(key) == value;

        // The fallback: the packaged demo score, which stays in place when the song has no
        // scoreId.
        _bgtPath = Platform.PackagedFolder + "/bgt/" + _bgtName;
        if (IsDeveloperTest)
        {
            if (Has("bgtName")) (_bgtName, _bgtPath) = (CSceneManager.GetStrParams("bgtName"), CSceneManager.GetStrParams("bgtPath"));
            _titleStr = _bgtName;
            // Leaves the mode flags at their defaults, so a developer's test opens in score mode,
            // outside class practice and challenge.
            return;
        }
        StavePracticeData song = StavePracticeData.Instance;
        // Name and path both become the song's bgt_url, which replaces the packaged path set
        // above.
        if (!string.IsNullOrEmpty(song.scoreId)) _bgtName = _bgtPath = song.bgt_url;
        _titleStr = song.scoreName;
        (isReplayKit, isJob, isGuitar) = (Is("isReplayKit", "true"), Is("isJob", "true"), Is("isGuitar", "1"));
        inClassPractice = Has("practiceId");
        // Both parameters are needed; a challenge without its id opens as ordinary scoring.
        isChallenge = Is("challenge", "1") && Has("challenge_id");
        inScoreLibrary = Has("scoreLibrary") || ApplicationData.Instance.appType == Appersion.InstitutionEdition;
        if (isChallenge) cid = CSceneManager.GetStrParams("challenge_id");
        if (inClassPractice) (lessonId, materialId) = (CSceneManager.GetStrParams("lessonId"), CSceneManager.GetStrParams("practiceId"));
        // The game needs a scene that not every build need contain, so its button and caption also
        // disappear when GameScene is absent.
        _modeGameButton.Object.Active = _modeGameDesText.Active = !inClassPractice && Scenes.Has(GameScene);
        _verticalModeButton.Active = OffersVerticalPage;
    }

    /// <summary>
    /// Asked when the parameters are read and again in Pause, because Play hides the button and
    /// Pause must not bring it back where it was never offered.
    /// </summary>
    bool OffersVerticalPage => !inClassPractice && !isChallenge && !inBranchTimeline;

    protected override void OnEnabled()
    {
        // The helper is shared and outlives this screen, so OnDisabled has to take the handler off
        // again, or a hidden screen would go on answering the instrument.
        BLEHelper.instance.onDevicePlayButtonPressed += OnDevicePlayButtonPressed;
        if (isReplayKit) HookScreenRecorder();
    }

    protected override void OnDisabled()
    {
        BLEHelper.instance.onDevicePlayButtonPressed -= OnDevicePlayButtonPressed;
        if (isReplayKit) UnhookScreenRecorder();
        if (!inBranchTimeline) GA.PageEnd(PageName);
    }

    protected override void OnFirstFrame()
    {
        // Comes first because updateTopTimeText below reads the layer without a null check. In a
        // branch the layer must therefore exist by the first frame.
        if (!inBranchTimeline) StartAlone();
        _titleText.Value = _titleStr;
        updateTopTimeText();
        if (PlatformUtil.isiPhoneX()) _playButtonNode.Object.setPositionX(NotchedPlayX);
        InitRecrod();
        if (!inScoreLibrary) GetCurrencyInfo();
    }

    protected override void OnDestroyed()
    {
        camera.Close();
        ForgetClosing();
        // Other screens open the same panel, and not all of them set these.
        (Result.getHelpButtonCallback, Result.resultBtnCopy) = (null, "");
    }

    void StartAlone()
    {
        // The layer has to exist before the callbacks, the mode and the guitar layout are applied
        // to it. changeGameMode then replaces the score mode that initStave sets, which matters
        // for a challenge.
        initStave();
        initStaveCallback();
        resetStaveAndVideoUI();
        initPlayTypeViewStatus();
        changeGameMode(isChallenge ? GameMode_Challenge : GameMode_Score);
        if (isChallenge) _videoRecordButton.setSelected(true);
        else MarkMode(_modeScoreButton);
        GA.Event("stave-100");
        GA.PageBegin(PageName);
        _staveLayer.onChordClickEvent = OnChordClickEvent;
        _staveLayer.changeScrollViewSize();
        _staveLayer.InitUIByGuitar(hasVideo);
    }

    void initStave()
    {
        _staveLayer = CCStaveLayer.Create(isGuitar);
        _staveLayer.Object.setParent(_staveContentNode);
        _staveLayer.Object.Active = true;
        // Only then does the layer tell where it was pushed to.
        _staveLayer.setInBITTeacher(true);
        _staveLayer.initAudioWarp();
        _staveLayer.initData(_bgtName, _bgtPath, MusicScoreUtil.DefaultRenderInfor);
        _staveLayer.setStaveShowStyle(StaveShowStyle.FullScreen);
        _staveLayer.setRecognizeEnable(true);
        _staveLayer.setGameMode(GameMode_Score);
        initTrackDropdown();

        // Null only if neither recording is found; one existing file is enough for both names to
        // be handed to the layer.
        var recordings = TabAudio.Find(StavePracticeData.Instance.mp3_url1, StavePracticeData.Instance.mp3_url2);
        if (recordings is var (performance, accompaniment))
        {
            _staveLayer.addAudioTrackName(performance, TrackAudioType.CurrentPlay);
            _staveLayer.addAudioTrackName(accompaniment, TrackAudioType.Accompaniment);
        }
        ShowBacking(recordings != null);
        // Backing and metronome start as opposites: with a recording the metronome is off, without
        // one it keeps the time.
        _staveLayer.setBackAudioEnable(hasBgAudio);
        _metronomeButton.setSelected(!hasBgAudio);
        _staveLayer._turnMetronomeOn(!hasBgAudio);
    }

    void ShowBacking(bool exists)
    {
        hasBgAudio = exists;
        _bgAudioButton.setSelected(exists);
        _bgAudioButton.setDisable(!exists);
    }

    void initStaveCallback()
    {
        _staveLayer.registerPlayAfterCountdownCallback((_, _, _, _, _) => onStavePlayAfterCountdownCallBack());
        _staveLayer.registerEndCallback(_ => onStaveEndCallBack());
        _staveLayer.registerScrollCallback(onStaveScrollCallback);
        // Cleared before adding, so that running this method again on the same layer does not make
        // a handler answer twice.
        _staveLayer.onGameScoreChanged.RemoveAll();
        _staveLayer.onGameScoreChanged.Add(score => _scoreText.Value = $"{score.curTotalScore}");
        _staveLayer.onStaveGameOverEvent.RemoveAll();
        _staveLayer.onStaveGameOverEvent.Add(onStaveGameOver);
    }

    // Playing

    public void OnPlayButtonClick()
    {
        // Pausing is always possible, but when isReplayKit is set a start must wait until the
        // screen recorder runs; until then a tip is shown instead.
        if (isPlaying) Pause(false);
        else if (!isReplayKit || RecordVideoController.instance.IsRecording()) Play();
        else ShowRecordTipPanel();
    }

    /// <summary>The button on the instrument. A lesson hears it itself.</summary>
    void OnDevicePlayButtonPressed()
    {
        if (!inBranchTimeline && !PointerDispatcher.Current.IsUnderPanel(this)) OnPlayButtonClick();
    }

    public void Play()
    {
        // Leaves before any state changes, so a press during loading has no effect on buttons or
        // flags.
        if (_staveLayer == null || !_staveLayer.IsLoaded) return;
        _verticalModeButton.Active = false;
        _resetTopButtonsStatus();
        // Who practises may have pushed the strip back from its end, or to it.
        if (_curGameMode is GameMode_Practice or GameMode_Listen ? _staveLayer.getPlayProgress() > NotationItem.Through : isGameOver) Reset();
        // Cleared only now, since the test above uses it to decide whether a finished run goes
        // back to the start.
        isGameOver = false;
        isPlaying = true;
        withoutFilm = null;
        ShowPlayButton();

        // A lesson's layer does not tell where the child has pushed it, and the film must come along.
        if (inBranchTimeline && _staveLayer.getPlayProgress() != playingProgress)
        {
            // Progress is a fraction and the film wants seconds: 0.25 of a score of 120 seconds
            // seeks to 30.
            playingProgress = _staveLayer.getPlayProgress();
            SeekVideo(playingProgress * staveDuration);
        }
        // An exact comparison is enough, because Reset writes 0 and the scroll callback raises
        // negative values to 0. It must follow the Reset above, which turns a finished run into
        // one from the start.
        bool isFromStart = playingProgress == 0;
        // The pattern groups the last two modes under isFromStart: GameMode_TeacherPlay counts
        // down at 0 but resumes at once from 0.4. Score, challenge and practice count down on
        // every resume as well.
        bool countsDown = alwaysCountdown || IsJudged || _curGameMode == GameMode_Practice
            || (isFromStart && _curGameMode is GameMode_ErrorWait1 or GameMode_TeacherPlay);
        if (isFromStart) SeekVideo(0);
        // With a countdown the film stays still here and is started by
        // onStavePlayAfterCountdownCallBack, so that it does not run ahead of the notes.
        if (!countsDown) PlayVideo();
        _staveLayer.Play(countsDown, isFromStart ? 0 : -1, -1);

        // The button dims after 6 seconds, or after 2 when resuming without a countdown. The delay
        // belongs to the button, so the Tween.Kill in ShowPlayButton cancels it if the child
        // pauses first.
        Tween.Delay(isFromStart || countsDown ? 6 : 2, () => Tween.Fade(_playButtonNode, 0.2f, 5), _playButtonNode);
        if (IsJudged) MuteVideo(true);
        _controlContentNode.Active = false;
    }

    /// <param name="isStop">At the end of the score, where a film is not paused but ended.</param>
    public void Pause(bool isStop)
    {
        if (_staveLayer == null) return;
        _verticalModeButton.Active = OffersVerticalPage;
        PauseVideo();
        _staveLayer.Pause();
        // Remembered for the next Play, which resumes from here and, in a lesson, compares it with
        // the layer to notice that the strip was moved meanwhile.
        playingProgress = _staveLayer.getPlayProgress();
        isPlaying = false;
        ShowPlayButton();
        // At the end of the score the capture is left running, since onStaveEndCallBack stops it
        // right after this call.
        if (IsFilming && !isStop) pauseVideoCapture();
        _controlContentNode.Active = true;
    }

    void ShowPlayButton()
    {
        BITSpriteSet signs = BITSpriteSet.Instance;
        if (IsFilming) _playButtonNode.Sprite = isPlaying ? signs.bit_stave_recording : signs.bit_stave_record;
        else _playButtonNode.Sprite = isPlaying ? signs.bit_stave_pause : signs.bit_stave_play;
        // Ends a pending or running fade before the colour is restored; otherwise the fade would
        // dim the button again.
        Tween.Kill(_playButtonNode);
        _playButtonNode.Color = Color.white;
    }

    /// <summary>
    /// Returns score, film, lights and time to the beginning, but leaves isPlaying and the play
    /// button alone. A caller that interrupts a run must therefore call Pause first, as
    /// OnReplayButtonClick does.
    /// </summary>
    public void Reset()
    {
        playingProgress = 0;
        SeekVideo(0);
        _staveLayer.Reset();
        BLEHelper.instance.TurnOffAllLight();
        DropCapture();
        updateTopTimeText();
        PlayData.Instance.play_score = 0;
    }

    public void OnReplayButtonClick()
    {
        _resetTopButtonsStatus();
        Pause(false);
        Reset();
        GA.Event("stave-101");
    }

    void onStavePlayAfterCountdownCallBack()
    {
        PlayVideo();
        if (IsJudged && IsFilming) startVideoCapture();
    }

    void onStaveEndCallBack()
    {
        if (isPlaying) Pause(true);
        stopVideoCapture();
    }

    /// <summary>
    /// The strip can be pulled beyond its beginning, so -0.03 becomes 0 and the next Play counts as
    /// a start. The film follows to the new place and stands still there until play resumes.
    /// </summary>
    void onStaveScrollCallback(IBITResourceObject layer, float xPercent, float yPercent)
    {
        playingProgress = MathF.Max(0, xPercent);
        SeekVideo(playingProgress * staveDuration);
        PauseVideo();
    }

    /// <summary>
    /// The casts cut off fractions, so 59.9 seconds still reads as 59.
    /// </summary>
    void updateTopTimeText() =>
        _recordTimeText.Value = TimeUtil.TimeUtil.secToMmSs((int)_staveLayer.curPlayTime)
            + " / " + TimeUtil.TimeUtil.secToMmSs((int)staveDuration);

    /// <summary>A lesson pauses its practice itself.</summary>
    void IInterruptible.Interrupt()
    {
        if (!inBranchTimeline) Pause(false);
    }

    /// <summary>
    /// Going to the background pauses the run before the audio engine. Coming back restarts the
    /// engine and the camera picture only, so the child has to press play to go on.
    /// </summary>
    void IInterruptible.Follow(bool isInFront)
    {
        CLog.i(tag, "OnApplicationPause " + !isInFront);
        if (inBranchTimeline || _staveLayer == null) return;
        if (isInFront)
        {
            AudioProcess.start();
            camera.ResumePicture();
            return;
        }
        Pause(false);
        AudioProcess.pause();
        camera.StopPicture();
    }

    // Ways out

    public void OnBack() => OnBackButtonClick(false);

    /// <summary>
    /// The argument only matters in a branch, where it is passed on to LeaveBranch; a screen of its
    /// own just leaves the scene.
    /// </summary>
    public void OnBackButtonClick(bool timelineClick)
    {
        BLEHelper.instance.TurnOffAllLight();
        PanelManager.PopPanel(RankPanel);
        if (IsFilming) CloseCamera();
        if (inBranchTimeline) LeaveBranch(timelineClick);
        else LeaveScene();
    }

    /// <summary>A developer's sound test may ask to be returned to.</summary>
    static void LeaveScene()
    {
        const string Mark = "fromMIDITest", TestScene = "MIDITest";
        bool isFromTest = Preferences.GetInt(Mark) == 1;
        // The mark serves for one return only; left in place, later exits would also lead to the
        // test scene.
        if (isFromTest) Preferences.Delete(Mark);
        CSceneManager.BackScene();
        if (isFromTest && Scenes.Has(TestScene)) CSceneManager.Open(TestScene, []);
    }

    public void OnStaveVerticalClick()
    {
        // A guest stays on this screen and gets the login panel with a toast; only a user who is
        // logged in moves on.
        if (UserHelper.Instance.isLogin)
        {
            OpenInstead($"redirect=StaveVertical&scoreId={StavePracticeData.Instance.scoreId}&playTrackType={_staveLayer.curTrackIndex}"
                + (isGuitar ? "&isGuitar=1" : ""));
            return;
        }
        PanelManager.ShowPanel("LoginPanel", Transform.Parent);
        PanelManager.ShowToast(1, "登录后才可使用竖版曲谱哦～");
    }

    static void OpenInstead(string parameters)
    {
        // Goes back first, so that the new scene takes the place of this one instead of lying on
        // top of it.
        CSceneManager.BackScene();
        CSceneManager.Open("LoadResourceScene", parameters);
    }
}
