using CSNotation;

namespace CSGames;

// The practice as a view of a lesson, and the camera that films the child meanwhile.
public sealed partial class MovePicturePlayGamePractice : IBITResourcePlayObject
{
    const int NobodyIsHeard = 2;

    [TemplateField] SceneObject videoRecordDispalyNode, cameraButton;
    [TemplateField] RawImage videoRecordDispalyImage;
    [TemplateField] Image videoRecordDot;

    readonly CameraTake camera = new();
    /// <summary>How often and how well the piece must be played. It never locks the way on.</summary>
    int[] ruleArr = [];
    onSetIndexCallBack setIndexCallback;
    BITResource _curBITResource;
    onPlayCallBack playCallback;
    onPauseCallBack pauseCallback;
    onScrollCallBack scrollCallback;
    onEndCallBack endCallback;
    onResRemoveCallBack removeCallback;
    onRecognizeClickCallback recognizeClickCallback;
    bool isTeacherPlayMode;

    public HeldPractice Held { get; } = new();

    public bool isShowing() => Object.Active;
    public SceneObject GetGameObject() => Object;
    public BITResource GetBITResource() => _curBITResource;

    public void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        if (bitResource == null) return;
        Transform.SetParent(parent.Transform, false);
        Object.Active = MovePicturePlayGameObject.Active = true;
        bool isNew = _curBITResource == null || _curBITResource.id != bitResource.id;
        if (!isNew && mode is not (BITShowMode.BITShowMode_Editor or BITShowMode.BITShowMode_Master)) return;
        if (isNew) (_curBITResource, isTeacherPlayMode) = (bitResource, false);
        resetShowStyle(mode == BITShowMode.BITShowMode_Editor ? NSShowStyle.Editor : NSShowStyle.MasterTimeLine);
    }

    public void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent) =>
        Show(parent, bitResource, mode);

    public void Hidden()
    {
        BranchPause();
        Object.Active = MovePicturePlayGameObject.Active = false;
    }

    public void onClose()
    {
        Hidden();
        removeCallback?.Invoke(this);
    }

    public void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed) => BranchPlay();
    public void BITPause(BITEvent? bitEvent, bool userPaused) => BranchPause();
    public void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay) => logError("PlaybackData");

    // Cards are not scrolled by a lesson, and its switches do not concern them.
    public void Move(BITEvent bitEvent, int curTime, bool isPlay) { }
    public void DoEvent(BITEvent bitEvent, int curTime) { }

    public void registerPlayCallback(onPlayCallBack callback) => playCallback = callback;
    public void registerPauseCallback(onPauseCallBack callback) => pauseCallback = callback;
    public void registerScrollCallback(onScrollCallBack callback) => scrollCallback = callback;
    public void registerEndCallback(onEndCallBack callback) => endCallback = callback;
    public void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) => removeCallback = callback;
    public void registerSetIndexCallback(onSetIndexCallBack callback) => setIndexCallback = callback;
    public void OnSetIndexCallback(IBITResourceObject resource, int index, int beatIndex) =>
        setIndexCallback?.Invoke(this, index, beatIndex);
    public void OnScrollCallback(IBITResourceObject resource, float x, float y) => scrollCallback?.Invoke(this, x, y);

    public void registerOpreateCallback(SceneObject oprateObj, ItemOperate itemOperate,
        onResRemoveCallBack callback, onRecognizeClickCallback callback1)
    {
        (removeCallback, recognizeClickCallback) = (callback, callback1);
        if (itemOperate == null) return;
        itemOperate.addToItem(Object, ResourceType.ResourceType_Stave, 1, 1, 1, 0, 0, 0);
        ClickListener.Get(itemOperate.removeObj).onClick = _ => onClose();
        ClickListener.Get(itemOperate.playObj).onClick = _ => onPlayClick();
        ClickListener.Get(itemOperate.recognizeObj).onClick = _ => onRecognizeClick();
    }

    public void onRecognizeClick() => recognizeClickCallback?.Invoke(this, ResourceType.ResourceType_Stave, NobodyIsHeard);

    public void onPlayClick()
    {
        if (Layer.GetRunStatus())
        {
            Layer.Pause();
            pauseCallback?.Invoke(this, Layer.getPlayProgress());
            return;
        }
        playCallback?.Invoke(this, 1, 1, Layer.getPlayProgress(), 0);
        Layer.Play();
    }

    public void ShowAsPassPractice(BITResource resource)
    {
        ShowAsBranchTimeline(resource, NotationResourceView.PlainPractice);
        PlayData.Instance.play_beats_status_arr.Clear();
        PlayData.Instance.id = UploadChain.Text(resource.id);
    }

    public void ShowAsBranchTimeline(BITResource resource, BITEvent bitEvent, int historyPassedTime = 0)
    {
        isTeacherPlayMode = bitEvent.Branch.subType != BITEventType.BITEventType_Play;
        if (!isTeacherPlayMode) Held.Take(ruleArr, historyPassedTime);
        if (resource.data is VideoStaveData film)
        {
            videoOffsetTime = film.offsetTime;
            initVideo(MovePicturePlayGameLayer.FileOf(film.videoUrl, true));
        }
        resetShowStyle(NSShowStyle.BranchTimeLine);
    }

    // The ranking

    /// <summary>Reads the answer to a posted score.</summary>
    public void postPlayResultCallback(APIRequest request, bool isSuccess, string text)
    {
        string fault = PracticeEnding.TakeRank(isSuccess, text, "totrank");
        showResultPanle();
        if (fault != null) Tipsmanager.ShowTips(TipType.TipType_none, Object, fault);
    }

    /// <summary>Reads the answer to a lesson's practice.</summary>
    public void onPracticeScoreCallback(APIRequest request, bool isSuccess, string text)
    {
        PracticeEnding.TakeAnswer(isSuccess, text);
        showResultPanle();
    }

    public void postGameScoreCallback(APIRequest request, bool isSuccess, string text) => onPracticeScoreCallback(request, isSuccess, text);

    public void showResultPanle()
    {
        ResultData result = ResultData.Instance;
        if (camera.IsOpen) pauseVideoProcess();
        Tipsmanager.HideTips();
        (result.hasRecordVideo, result.videoPath) = (camera.IsOpen && camera.Take.Exists, camera.Take.Path);
        (result.playAgainButtonCallback, result.playNextButtonCallback) = (OnGameResultPlayAgainClick, OnGameResultPlayNextClick);
        PanelManager.ShowPanel("NewUIResultRankPanel", Transform, new Dictionary<object, object> { ["lessonName"] = lessonName });
    }

    public void OnGameResultPlayAgainClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        PanelManager.PopPanel();
        deleteRecordVideoFile();
        close();
        com.quorble.Audio.AudioProcess.resetWriteRecordFile();
        Play();
    }

    public void OnGameResultPlayNextClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        if (!Held.MayGoOn)
        {
            Tipsmanager.ShowTips(TipType.TipType_none, Object, "你还没有过关！！");
            return;
        }
        PanelManager.PopPanel();
        Back();
    }

    /// <summary>The last-play record as text; null for a guest.</summary>
    public string collectPlayData()
    {
        if (!UserHelper.Instance.isLoggedIn) return null;
        PlayData play = PracticeEnding.FillPlayData(ResultData.Instance.scoreInt, ResultData.Instance.levelStr);
        (play.game_music_on, play.game_speed, play.game_repeat_on, play.game_mode) = (Layer.enableBackAudioPlay, 1, false, 2);
        return play.toJson();
    }

    // The camera

    /// <summary>Switches the camera on or off; the run begins anew.</summary>
    public void VideoRecordCallBack()
    {
        if (!IsPaused)
        {
            Choose(false);
            BranchPause();
        }
        if (camera.IsOpen) close();
        else
        {
            videoRecordDispalyNode.Active = true;
            createVideoProcess();
        }
        Reset();
    }

    public void createVideoProcess()
    {
        log("createVideoProcess");
        camera.Open(1, videoRecordDispalyImage);
    }

    /// <summary>A <see cref="VideoProcessUpdateCallback"/> for the live practice.</summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        MovePicturePlayGamePractice live = SceneObject.FindComponent<MovePicturePlayGamePractice>();
        if (live != null) live.camera.TakePushed(texPtr);
    }

    public void onStavePlayAfterCountdownCallBack() => startVideoCapture();

    /// <summary>A new film, or the paused one goes on.</summary>
    public void startVideoCapture()
    {
        if (!camera.IsOpen) return;
        bool isNew = camera.StartOrResume();
        log((isNew ? "startVideoCapture: " : "videoProcessResumeCapture: ") + camera.Take.Path);
        StopBlinking();
        Tween.Color(videoRecordDot, Color.clear, 1).Loops(-1, LoopKind.ThereAndBack);
    }

    public void pauseVideoCapture()
    {
        if (camera.IsCapturing)
        {
            log("pauseVideoCapture");
            camera.Pause();
        }
        StopBlinking();
    }

    /// <summary>The host's result shows no film, so the child finds it in the album.</summary>
    public void stopVideoCapture()
    {
        Take take = camera.Take;
        if (camera.IsCapturing) log("stopVideoCapture: " + take.Path);
        camera.End(_ =>
        {
            take.Save();
            // The child may have left before the film was whole.
            if (!camera.IsOpen) take.DeleteKept();
        });
        StopBlinking();
    }

    public void deleteRecordVideoFile()
    {
        log("deleteRecordVideoFile: " + camera.Take.Path);
        camera.Take.Delete();
    }

    public void pauseVideoProcess()
    {
        log("pauseVideoProcess");
        camera.StopPicture();
    }

    public void stopVideoProcess()
    {
        log("stopVideoProcess");
        camera.Close();
    }

    void StopBlinking()
    {
        Tween.Kill(videoRecordDot);
        videoRecordDot.Color = Color.red;
    }

    /// <summary>A film that was not finished is dropped.</summary>
    public void close()
    {
        BLEHelper.instance.TurnAllLight(false);
        if (!camera.IsOpen) return;
        if (camera.IsCapturing) camera.Drop();
        stopVideoProcess();
        camera.Take.DeleteKept();
        videoRecordDispalyNode.Active = false;
    }
}
