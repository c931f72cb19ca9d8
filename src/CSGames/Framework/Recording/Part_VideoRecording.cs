namespace CSGames;

/// <summary>
/// Films any game whose material asks for it with "vadioRecord": the screen, the child, or both. It asks before it records the screen,
/// holds the result back for the preview, and offers a recording that was not uploaded when the game is opened again.
/// </summary>
public sealed class Part_VideoRecording : LittleGamePartBase
{
    const string _tag = "Part_VideoRecording", gameDelayTag = "Part_VideoRecording__OnGameEnd", FrameName = "__recordingCameraRoot";
    const float LongestHold = 5;

    public enum EVideoRecordType { e00_noSet = 0, e01_agree = 1, e02_cancel = 2 }

    public sealed class CParameter
    {
        public bool isRecordingScreen, isRecordingCamera;
        bool _isShowCamera;

        public bool isShowCamera { get => _isShowCamera || isRecordingScreen || isRecordingCamera; set => _isShowCamera = value; }
    }

    readonly RecordVideoData data = new();
    CParameter para;
    IRecordVideo _recordVideo;
    SceneObject videoRoot, recordingCameraRoot;
    CSPlayPreviewVideo _csPlayPreviewVideo;
    EVideoRecordType _eVideoRecordType;
    string jsonSavePath;
    /// <summary>The result has been held once; the next one passes.</summary>
    bool isOpenVideoUploadView;
    bool lastVideoIsUploadComplete = true, isHolding;
    /// <summary>While a dialog stands over the game: whether it plays after the answer. Null without a dialog.</summary>
    bool? playsAfterAnswer;

    LittleGameBase Game => data.gameObj;
    /// <summary>Set up without a game: the film is only logged.</summary>
    bool IsAlone => jsonSavePath == null;
    bool IsGone => IsAlone ? videoRoot == null : Game == null || !Game.IsRunning;
    bool IsPreviewOpen => _csPlayPreviewVideo != null && _csPlayPreviewVideo.Object.Active;
    /// <summary>The recording of this child that waits for its upload; there may be none.</summary>
    Take Unsent => new(Waiting.FirstOrDefault(Take.IsOwn));
    /// <summary>The newest, and one of each other child of the family; a film may still be being written.</summary>
    string[] Waiting
    {
        get
        {
            JsonNode saved = JsonReading.Parse(CFile.ReadAllText(jsonSavePath, null));
            string[] films = [saved.Text("_recordVideoPath"), .. saved.At("others").Items().Select(film => film.AsText())];
            return [.. films.Where(film => film != "")];
        }
    }

    public static Part_VideoRecording CheckIsCreate(JsonNode node, LittleGameBase game)
    {
        RemoveEarlierRound(game.Object);
        if (game.baseData.isJob || game.IsEnterStageShow()) return null;
        JsonNode asked = node.At("vadioRecord");
        CParameter para = AppConfig.GetBool("isAllRecordingScreen")
            ? new() { isRecordingScreen = true }
            : new() { isRecordingCamera = asked.Flag("isRecordingCamera"), isRecordingScreen = asked.Flag("isRecordingScreen") };
        if (!para.isShowCamera) return null;
        CLog.i(_tag, $"添加录屏组件....isRecordingCamera={para.isRecordingCamera}....isRecordingScreen={para.isRecordingScreen}");
        return new Part_VideoRecording { para = para };
    }

    public override void OnInit(LittleGameBase game, JsonNode node)
    {
        jsonSavePath = $"{Platform.DataFolder}/Part_VideoRecording/{game.baseData.game_Type}_{game.baseData.material_id}.json";
        (data.gameObj, data.gameInitNode) = (game, node);
        Test_Init(para, game.Object);
        if (Unsent is not { IsWhole: true } unsent) return;
        lastVideoIsUploadComplete = false;
        data.resultInfo = new GameResultInfo();
        OpenPreview(unsent.Path, true);
    }

    /// <summary>Camera and screen recorder alone, without a game.</summary>
    public void Test_Init(CParameter options, SceneObject root)
    {
        (para, videoRoot) = (options, root);
        if (para.isShowCamera) BuildCameraView();
        if (!para.isRecordingScreen) return;
        ScreenRecorder.Initialise();
        videoRoot.Add<ScreenRecorderListener>().Heard = DidRecordingStateChange;
    }

    /// <summary>Each round has a new part on the same object, or none.</summary>
    static void RemoveEarlierRound(SceneObject videoRoot)
    {
        CDelay.RemoveDelay(gameDelayTag);
        if (videoRoot.Get<ScreenRecorderListener>() is { } listener) EngineObject.DestroyNow(listener);
        foreach (CSPlayPreviewVideo preview in videoRoot.GetAllInChildren<CSPlayPreviewVideo>(true)) EngineObject.Destroy(preview.Object);
        if (videoRoot.Transform.Find(FrameName) is not { } frame) return;
        if (videoRoot.Get<IRecordVideo>() is { } recorder) EngineObject.DestroyNow(recorder);
        EngineObject.DestroyNow(frame.Object);
    }

    void BuildCameraView()
    {
        _recordVideo = para.isRecordingCamera ? RecordVideo.GetObj(videoRoot) : StgCamRecordVideo.GetObj(videoRoot);
        UiRect frame = StgUI_NewUtils.GetNewUI(videoRoot.Transform, FrameName);
        frame.AnchorMin = frame.AnchorMax = frame.Pivot = new Vector2(0, 1);
        (frame.AnchoredPosition, frame.SizeDelta) = (Vector2.zero, new Vector2(360, 200));
        var view = StgUI_NewUtils.GetNewUI<RawImage>(frame, "__rawImage");
        UIManager.Instance.SetUIOffset(view.Object, 0, 0, 0, 0);
        view.CatchesPointer = false;
        recordingCameraRoot = frame.Object;
        _recordVideo.Init(true, view, recordingCameraRoot, true);
        recordingCameraRoot.Active = false;
    }

    public override void OnDestroy() => CDelay.RemoveDelay(gameDelayTag);

    // The round

    public override bool OnPlay()
    {
        if (!lastVideoIsUploadComplete || isHolding || IsPreviewOpen) return true;
        if (playsAfterAnswer != null)
        {
            playsAfterAnswer = true;
            return true;
        }
        if (_eVideoRecordType == EVideoRecordType.e02_cancel) return false;
        if (para.isShowCamera) recordingCameraRoot.Active = true;
        if (para.isRecordingScreen && _eVideoRecordType == EVideoRecordType.e00_noSet)
        {
            playsAfterAnswer = true;
            SystemTipsUI.TipsView2("是否开启录屏", "小朋友，准备好就来录制吧", " 准备好了", "先练练", OnAnswer);
            return true;
        }
        // Going on after a pause goes on with the same film.
        if (para.isRecordingCamera && !_recordVideo.isVideoRecording) _recordVideo.startRecord();
        return false;
    }

    public override void OnPause()
    {
        if (playsAfterAnswer != null) playsAfterAnswer = false;
    }

    void OnAnswer(bool isReady)
    {
        if (!IsGone) Choose(isReady);
        GoOn();
    }

    void Choose(bool isReady)
    {
        _eVideoRecordType = isReady ? EVideoRecordType.e01_agree : EVideoRecordType.e02_cancel;
        if (isReady)
        {
            CLog.E(_tag, "开始录制");
            ScreenRecorder.StartRecording();
        }
        else _recordVideo.Close();
    }

    /// <summary>The game rests until <see cref="GoOn"/>, unless a dialog stands over it already.</summary>
    void Rest()
    {
        if (playsAfterAnswer != null) return;
        bool isPlaying = !IsAlone && !isHolding && Game is { IsPaused: false, IsRoundOver: false };
        if (isPlaying) Game.BranchPause();
        playsAfterAnswer = isPlaying;
    }

    void GoOn()
    {
        bool plays = playsAfterAnswer == true;
        playsAfterAnswer = null;
        if (!IsAlone && !IsGone && !Game.TellWaitingLesson() && plays) Game.BranchPlay();
    }

    public override bool OnGameEnd(GameResultInfo result)
    {
        // The one that leads to a panel is still to come.
        if (_eVideoRecordType == EVideoRecordType.e02_cancel || result.mode == ResultMode.PostOnly) return false;
        data.resultInfo = result;
        if (result.isCanNextQuestion || isOpenVideoUploadView) return false;
        // The child may leave before the file is complete.
        if (para.isRecordingScreen && ScreenRecorder.IsRecording) Remember(ScreenRecorder.ComingPath, ScreenRecordingState.Stopped);
        Stop();
        isOpenVideoUploadView = true;
        // A film of the camera alone has no preview to wait for.
        if (!para.isRecordingScreen) return false;
        isHolding = true;
        CDelay.Wait(LongestHold, gameDelayTag).SetCallGo(videoRoot).onDelayCallback = _ =>
        {
            if (!isHolding) return;
            isHolding = false;
            Game.GameEnd(data.resultInfo);
        };
        return true;
    }

    public void Stop()
    {
        CLog.E(_tag, "游戏结束.....");
        if (para.isRecordingScreen) ScreenRecorder.StopRecording();
        if (!para.isShowCamera) return;
        recordingCameraRoot.Active = false;
        if (para.isRecordingCamera) _recordVideo.stopVideoCapture();
        _recordVideo.stopVideoProcess();
    }

    public void DidRecordingStateChange(ScreenRecordingState state, string message)
    {
        if (videoRoot == null || !videoRoot.Transform.IsPresent) CLog.E(_tag, $"游戏对象已经隐藏或者销毁...不需要回调....{state}...{message}");
        else if (state == ScreenRecordingState.Available) OnAvailable(ScreenRecorder.PreviewPath);
        else if (state == ScreenRecordingState.Failed) OnFailed(message);
        else if (state == ScreenRecordingState.Started) ScreenRecorder.TellDecision();
    }

    void OnAvailable(string path)
    {
        CLog.E(_tag, "视频生成完成....:" + path);
        Remember(path, ScreenRecordingState.Available);
        // A film that comes after its result has gone on waits for the next opening.
        if (IsAlone || isOpenVideoUploadView && !isHolding) return;
        isHolding = false;
        OpenPreview(path, false);
    }

    void OnFailed(string message)
    {
        _eVideoRecordType = EVideoRecordType.e02_cancel;
        Stop();
        Rest();
        SystemTipsUI.TipsView(UploadChain.ScreenRefused);
        CLog.E(_tag, "录制失败:" + message);
        ScreenRecorder.TellDecision();
        SystemTipsUI.TipsView2("录屏授权失败", message, isConfirmed =>
        {
            if (isConfirmed) CLog.E(_tag, "结束.....停止录制");
            GoOn();
        });
    }

    // The preview

    void OpenPreview(string path, bool isLastVideo)
    {
        (data.recordVideoPath, data.isLastVideo) = (path, isLastVideo);
        _csPlayPreviewVideo = CSPlayPreviewVideo.GetObj(videoRoot);
        _csPlayPreviewVideo.Play(data, this);
    }

    /// <summary>In the place of an older recording.</summary>
    void Remember(string path, ScreenRecordingState state)
    {
        if (jsonSavePath == null) return;
        if (Unsent.Path != path) Unsent.Delete();
        Write(path, state, OfOthers);
    }

    string[] OfOthers => [.. Waiting.Where(film => !Take.IsOwn(film))];

    void Write(string path, ScreenRecordingState state, string[] others)
    {
        JsonObject saved = new() { ["_recordVideoPath"] = path, ["state"] = $"{(int)state}" };
        if (others.Length > 0) saved["others"] = new JsonArray([.. others.Select(film => (JsonNode)film)]);
        CFile.WriteAllText(jsonSavePath, saved.ToJsonString());
    }

    void Forget()
    {
        Unsent.Delete();
        if (OfOthers is [string next, .. string[] others]) Write(next, ScreenRecordingState.Available, others);
        else if (File.Exists(jsonSavePath)) CFile.Delete(jsonSavePath);
    }

    /// <summary>The preview has closed.</summary>
    /// <param name="isAgain">The child records anew.</param>
    public void Restart(bool isAgain)
    {
        // After a recording of an earlier day the round, and its own preview, are still to come.
        isOpenVideoUploadView = !isAgain && !data.isLastVideo;
        lastVideoIsUploadComplete = true;
        if (!isAgain) return;
        Forget();
        _eVideoRecordType = EVideoRecordType.e00_noSet;
        CDelay.RemoveDelay(gameDelayTag);
        AudioManager.Instance.StopMp3();
    }

    public void UploadVideoEnd(bool isSuccess, bool isLastVideo)
    {
        if (isSuccess) Forget();
        else if (isLastVideo) _csPlayPreviewVideo.Play(data, this);
    }
}
