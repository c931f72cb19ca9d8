namespace CSGames;

// The camera films the child through all melodies, unless it is switched off; the end panel shows the film.
public sealed partial class GWait_PianoGameSnowMonster : IRecordVideoOwner
{
    const float FilmDelay = 0.2f;
    /// <summary>Seconds after the last right note in which the film still goes on: the child may have been called away.</summary>
    const float LongestRest = 60;

    [TemplateField] RecordVideo _recordVideo;
    [TemplateField] SceneObject recordButton, gameEnd;
    [TemplateField] Image recordSign;
    /// <summary>While it records, and while it doesn't.</summary>
    [TemplateField] Sprite[] recordSprite;
    [TemplateField] MediaPlayer _mediaPlayer;

    bool isRecord, isCapturing;

    public bool IsGameOver => gameModel == GameModel.gameover;

    void ResetRecording()
    {
        DelUnUsedVideoFile();
        (gameModel, gameEnd.Active) = (GameModel.TestModel, false);
        pianoToggle.Get<Toggle>().Interactable = true;
        _mediaPlayer.CloseMedia();
        _recordVideo.isRecordCmera = isReplayKit;
        bool mayRecord = isReplayKit && CameraTake.HasCamera;
        recordButton.Active = mayRecord;
        ShowRecording(mayRecord);
        if (!mayRecord) return;
        _recordVideo.Init();
        EventTriggerListener frame = EventTriggerListener.Get(_recordVideo.RecordVideoPanel);
        frame.onBeginDrag = (_, _) => _recordVideo.PointDown();
        frame.onDrag = (_, _) => _recordVideo.DragVideoPanel();
        // Behind the keys no finger would reach it again.
        UiRect window = _recordVideo.RecordVideoPanel.Rect;
        Vector2 home = window.AnchoredPosition;
        frame.onEndDrag = (_, e) =>
        {
            if (UiSpace.ScreenToLocal(keyboard.Rect, e.Position, e.PressCamera, out Vector2 at) && at.y < keyboard.Rect.LocalRect.yMax)
                window.AnchoredPosition = home;
        };
    }

    void ShowRecording(bool isOn)
    {
        isRecord = _recordVideo.RecordVideoPanel.Active = isOn;
        recordSign.Sprite = recordSprite[isOn ? 0 : 1];
    }

    /// <summary>Begins a film, or goes on with it after a pause.</summary>
    void Record()
    {
        if (!isRecord) return;
        if (!isCapturing) _recordVideo.startRecord();
        isCapturing = true;
        GoOnFilming();
        After(LongestRest, _recordVideo.pauseVideoCapture);
        After(WebCamTexture.Patience + 0.1f, LookForPicture);
    }

    /// <summary>The child plays, or hears a melody.</summary>
    void GoOnFilming()
    {
        DropWaits(_recordVideo.pauseVideoCapture);
        if (isCapturing) _recordVideo.resumeCapture();
    }

    /// <summary>The melodies go on without a film when the camera shows nothing.</summary>
    void LookForPicture()
    {
        if (!isCapturing || CameraTake.HasCamera) return;
        UploadChain.Toast(CameraTake.NoCamera);
        DelUnUsedVideoFile();
        ShowRecording(false);
        recordButton.Active = false;
    }

    /// <summary>Nobody wants a film that was broken off.</summary>
    void DelUnUsedVideoFile()
    {
        isCapturing = false;
        _recordVideo.DropCapture();
    }

    public void onRecordButtonClick()
    {
        if (IsGameOver) return;
        ShowRecording(!isRecord);
        if (!isRecord)
        {
            DelUnUsedVideoFile();
            _recordVideo.VideoClear();
            return;
        }
        _recordVideo.Init();
        if (isRunning) Record();
    }

    // The end

    public void gameOverCall()
    {
        (gameModel, isRunning) = (GameModel.gameover, false);
        // The switch would begin the melodies again behind the end panel.
        pianoToggle.Get<Toggle>().Interactable = false;
        stopTune();
        if (isCapturing) _recordVideo.stopVideoCapture();
        else showGameEndActive();
        isCapturing = false;
    }

    public void showGameEndActive()
    {
        log($"...showGameEndActive()..............gameModel={gameModel}....isRecord={isRecord}");
        if (!IsGameOver) return;
        if (!isRecord)
        {
            PostGameResultToServer(false, null, true);
            return;
        }
        (gameEnd.Active, _recordVideo.RecordVideoPanel.Active) = (true, false);
        SetIsHidePauseButton(true);
        _mediaPlayer.OpenMedia(_recordVideo.getPath(), true);
    }

    public void OnRecordFailed()
    {
        if (IsGameOver) PostGameResultToServer(false, null, true);
    }

    /// <param name="isMeaseure">The result of one melody; else the game's, which is not posted.</param>
    /// <param name="action">What the host lets follow. Without one, the melody has been posted and has earned its coins.</param>
    public void PostGameResultToServer(bool isMeaseure, Action action, bool isCanNextQuestion)
    {
        GameResultInfo result = ResultOf(level, action);
        // A challenge posts no melody, only what ends the game.
        bool isChallenge = ApplicationData.Instance.isChallenge;
        (result.isCanNextQuestion, result.isPostToServer) = (isMeaseure && isCanNextQuestion, action != null || isChallenge);
        if (!isMeaseure)
        {
            (result.getStar, result.integral) = (-1, integral);
            result.mode = isChallenge ? ResultMode.ChallengeGoesOn : ResultMode.Leave;
        }
        GameEnd(result);
    }

    public void onGameSureButtonClick()
    {
        _recordVideo.Keep();
        CloseEndPanel();
        PostGameResultToServer(true, null, false);
    }

    public void onNextGameButtonClick()
    {
        _recordVideo.Keep();
        _onResultCallback(0, 0, 0, 0, 0, ResultMode.PostAndLeave, "", "", -1, 0);
    }

    public void onShareButtonClick() => _recordVideo.OnShareBtnClick();

    public void onSaveButtonClick()
    {
        if (isRecord && File.Exists(_recordVideo.getPath())) _recordVideo.OnsaveButtonClick();
        else UploadChain.Toast("没有录制视频哦");
    }

    public void onAgainButtonClick() => Restart(0);
    /// <summary>The picture of the camera stands a moment before the film begins.</summary>
    public void onStartGgainButtonClick() => Restart(FilmDelay);

    void Restart(float filmDelay)
    {
        CloseEndPanel();
        _recordVideo.deleteRecordVideoFile(_recordVideo.getPath());
        SetIsHidePauseButton(false);
        _InitData(content);
        // The child has heard the guide already.
        yindaoAudio = "";
        Begin(filmDelay);
        log("重新开始*************************");
    }

    void CloseEndPanel()
    {
        _mediaPlayer.CloseMedia();
        gameEnd.Active = false;
    }
}
