using com.quorble.BGT;

namespace CSGames;

/// <summary>
/// The picture-card game as a mini-game: one piece, or a list of parts with films,
/// spoken words and runs that branch on the score.
/// </summary>
public sealed partial class MovePicturePlayGamePractice : LittleGameBase
{
    public enum NSShowStyle { BranchTimeLine, MasterTimeLine, MusicScore, MusicScoreVideo, Editor }

    const string Template = "GRhythm_MovePicturePlayGame/Prefabs/MovePicturePlayGamePrefabs/MovePicturePlayGamePractice";
    const int PartListType = 84, NoPart = -1, COUNTDOWN_TIME = 3;

    public MovePicturePlayGameLayer movePicturePlayGameLayer;
    [TemplateField] SceneObject MovePicturePlayGameObject, scoreNode;
    [TemplateField] BITVideoPlayer _videoPlayer;
    /// <summary>How a material without parts is played.</summary>
    [TemplateField] MovePicturePlayGameLayer.PlayMode singleMode;

    [NotCopied] public Action onGameOver;

    /// <summary>Null for a single piece.</summary>
    JsonArray parts;
    int curModeIndex;
    string lessonName = "", audioPath = "";
    /// <summary>Milliseconds of the film at which a replay begins.</summary>
    float videoOffsetTime;
    bool hasVideo, isGameOver;

    MovePicturePlayGameLayer Layer => movePicturePlayGameLayer;
    public int GetCorrectScore() => Layer.correctScore;
    public int GetStarNum() => Layer.starNum;

    public static MovePicturePlayGamePractice Create() => CreateHidden<MovePicturePlayGamePractice>(Template);

    protected override void OnCreated()
    {
        curMode = NoPart;
        Layer.gameOverAction = OnGameOverEvent;
        Layer.onGameOverCallback = OnRunOver;
        Layer.onResetVideoCallback = () => _videoPlayer.Seek(0);
        (Layer.onPauseVideoCallback, Layer.onPlayVideoCallback) = (_videoPlayer.Pause, PlayVideo);
        _videoPlayer._mediaPlayer.Events.Add(OnVideoEvent);
    }

    protected override void OnLeft()
    {
        if (curMode == PlayAlongPart.Prompt) AudioManager.Instance.StopMp3();
        close();
    }

    protected override void OnDestroyed()
    {
        ResultData.Instance.onClosePanelCallback = null;
        base.OnDestroyed();
    }

    // Materials

    protected override void _InitData(JsonNode node)
    {
        (isGameOver, curMode, parts) = (false, NoPart, null);
        lessonName = isHomeWork ? baseData.material_name : LessonData.Instance.lessonName;
        if (baseData.game_Type == PartListType) SetParse(node);
        else _initData(node);
    }

    void SetParse(JsonNode node)
    {
        JsonNode material = GameMaterial.EntryOf(node);
        parts = material.At("parts") as JsonArray;
        if (parts is not { Count: > 0 }) throw new InvalidDataException("The practice has no parts.");
        Layer.eachSegmentNumsArr = [.. material.At("part_list").Items().Select(number => number.AsInt())];
        Layer.isNeedNoteSection = material.Int("part_type");
        Layer.InitData(node);
        DealData(0);
    }

    void _initData(JsonNode node)
    {
        JsonNode game = node.At("game_data").At(0);
        Layer.eachSegmentNumsArr = [];
        Layer.InitData(node);
        ruleArr = [0, game.Int("clear_times"), game.Int("clear_level")];
        PrepareSingle(MovePicturePlayGameLayer.FileOf(game.At("material_data").At(0).Text("video"), true));
    }

    /// <summary>A piece with a film is shown under that first, and then played by the child.</summary>
    void PrepareSingle(string videoPath)
    {
        initVideo(videoPath);
        curMode = hasVideo ? PlayAlongPart.Demonstration : NoPart;
        Layer.SetGame(hasVideo ? MovePicturePlayGameLayer.PlayMode.playDemonstration : singleMode,
            MovePicturePlayGameLayer.WholePiece, "", 0);
    }

    /// <summary>For the game's own scene.</summary>
    public void SetData(string bgtPath, string musicPath, string bgPath, string cursorPath, string videoPath, string materialType)
    {
        initVideo(MovePicturePlayGameLayer.FileOf(videoPath));
        Layer.setData(bgtPath, musicPath, bgPath, cursorPath, materialType);
        Layer.onStaveGameOverEvent = OnStaveGameOver;
        cameraButton.Active = false;
    }

    public override void setCallbackDone()
    {
        Layer.onGameEnd = GameEnd;
        (Layer.rePlayCallBack, Layer.nextCallBack) = (onReplayCallback, nextCallBack);
        GetBitPauseBtnObj(baseGameCtrlObj, backObj);
        ShowAsPassPractice(curBitResource);
    }

    public void GetBitPauseBtnObj(SceneObject pauseObj, SceneObject back) => (Layer.bitPauseBtnObj, Layer.bitBackBtnObj) = (pauseObj, back);
    public void ReplayCallBack(Action action) => Layer.rePlayCallBack = action;

    /// <summary>Going on from the layer's own result then reports an empty one.</summary>
    public void NextCallBack() => Layer.nextCallBack = ReportNothing;

    void ReportNothing() => _onResultCallback(0, 0, 0, 0, 0, 0, "", "", -1, 0);

    void initVideo(string path)
    {
        _videoPlayer.Object.Active = hasVideo = File.Exists(path);
        if (!hasVideo) return;
        _videoPlayer.Pause();
        _videoPlayer.Seek(0);
        _videoPlayer.Load(path);
    }

    void resetShowStyle(NSShowStyle style)
    {
        _videoPlayer.Object.Active = hasVideo && style is NSShowStyle.BranchTimeLine or NSShowStyle.MusicScoreVideo;
        scoreNode.Active = style is not (NSShowStyle.MasterTimeLine or NSShowStyle.Editor)
            && !(style == NSShowStyle.BranchTimeLine && isTeacherPlayMode);
    }

    // Playing

    protected override void _BranchPlay() => Play();

    public void Play()
    {
        if (isGameOver) Reset();
        isGameOver = false;
        if (IsPaused) return;
        DropWaits(onStavePlayAfterCountdownCallBack);
        After(COUNTDOWN_TIME, onStavePlayAfterCountdownCallBack);
        StartPart();
    }

    protected override void _BranchPause()
    {
        DropWaits();
        if (curMode == PlayAlongPart.Prompt) AudioManager.Instance.StopMp3();
        Layer.BranchPause();
        pauseVideoCapture();
    }

    public void Pause() => Layer.Pause();

    public void Reset()
    {
        if (curMode != PlayAlongPart.Video) _videoPlayer.Seek(videoOffsetTime);
        Layer.ResetData();
    }

    public void Back()
    {
        Layer.Pause();
        Object.Active = false;
        ReportNothing();
    }

    void OnGameOverEvent()
    {
        isGameOver = true;
        _videoPlayer.Pause();
        stopVideoCapture();
    }

    void OnStaveGameOver(GameScore gameScore)
    {
        OnGameOverEvent();
        endCallback?.Invoke(this);
        onGameOver?.Invoke();
    }

    // Parts

    void DealData(int position)
    {
        JsonNode part = parts[position], data = part.At("data");
        (curModeIndex, curMode) = (position, part.Int("mode"));
        bool isFilmed = curMode is PlayAlongPart.Video or PlayAlongPart.Demonstration, isSlow = curMode == PlayAlongPart.PlayAlong;
        initVideo(isFilmed ? MovePicturePlayGameLayer.FileOf(part.Text("video_url"), true) : "");
        audioPath = MovePicturePlayGameLayer.FileOf(part.Text("audio_url"));
        string backing = isSlow ? MovePicturePlayGameLayer.FileOf(data.Text("slow_bgMusic")) : "";
        Layer.FingGameMode(curMode, data.Int("part_index", MovePicturePlayGameLayer.WholePiece),
            backing, isSlow ? (float)data.Number("temp") : 0);
        Layer.isPlayAudio = curMode == PlayAlongPart.Prompt;
    }

    /// <summary>Begins the prepared part, or goes on with it. One whose film or words are missing is passed over.</summary>
    void StartPart()
    {
        const float Breath = 0.3f;
        int position = curModeIndex;
        if (curMode == PlayAlongPart.Video) After(Breath, hasVideo ? PlayVideo : PlayNextMode);
        else if (curMode != PlayAlongPart.Prompt) Layer.BranchPlay();
        else if (!File.Exists(audioPath)) After(Breath, PlayNextMode);
        else AudioManager.Instance.PlayMp3(audioPath, null, () =>
        {
            if (this != null && !IsPaused && position == curModeIndex) PlayNextMode();
        });
    }

    void PlayVideo()
    {
        if (hasVideo) _videoPlayer.Play();
    }

    void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        log("OnVideoEvent: " + what);
        if (what == MediaPlayerEvent.Error) hasVideo = false;
        bool isOver = what == MediaPlayerEvent.FinishedPlaying || what == MediaPlayerEvent.Error && curMode == PlayAlongPart.Video;
        if (!isOver || IsPaused || curMode is not (PlayAlongPart.Video or PlayAlongPart.Demonstration)) return;
        // The next part may load a film into the player that is still reporting.
        DropWaits(PlayVideo);
        DropWaits(PlayNextMode);
        After(0, PlayNextMode);
    }

    void OnRunOver(int score)
    {
        if (curMode != PlayAlongPart.Demonstration) GameOverCallback(score);
        else if (!hasVideo) PlayNextMode();
    }

    /// <summary>Goes on as if the part's film or words had come to their end.</summary>
    public void PlayNextMode() => GameOverCallback(0);

    void GameOverCallback(int score)
    {
        if (parts == null && curMode == PlayAlongPart.Demonstration)
        {
            PrepareSingle("");
            StartPart();
            return;
        }
        int next = parts == null ? RuleControl.End : RuleControl.After(parts, curModeIndex, score);
        if (next == RuleControl.End) Layer.onGameOver();
        else if (next == RuleControl.Through)
        {
            Layer.Pause();
            stopVideoCapture();
            _onResultCallback(0, 0, 0, 0, 0, ResultMode.PostAndLeave, "", "", -1, 0);
        }
        else
        {
            DealData(next);
            StartPart();
        }
    }
}
