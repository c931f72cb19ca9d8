namespace CSGames;

// The camera films the child through all melodies, unless it is switched off; the end panel shows the film.
public sealed partial class GWait_PianoGameSnowMonster : IRecordVideoOwner
{
    const int FinalMode = 5, FinalChallengeMode = 10, NextGameMode = 6;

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
        DropRecording();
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
        if (isCapturing) _recordVideo.resumeCapture();
        else _recordVideo.startRecord();
        isCapturing = true;
    }

    /// <summary>Nobody wants a film that was broken off.</summary>
    void DropRecording()
    {
        isCapturing = false;
        _recordVideo.DropCapture();
    }

    public void onRecordButtonClick()
    {
        if (IsGameOver) return;
        ShowRecording(!isRecord);
        if (!isRecord) DropRecording();
        else if (isRunning) Record();
    }

    // The end

    public void gameOverCall()
    {
        (gameModel, isRunning) = (GameModel.gameover, false);
        // The switch would begin the melodies again behind the end panel.
        pianoToggle.Get<Toggle>().Interactable = false;
        Pipeline.stopTune();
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
            PostFinalResult();
            return;
        }
        (gameEnd.Active, _recordVideo.RecordVideoPanel.Active) = (true, false);
        SetIsHidePauseButton(true);
        _mediaPlayer.OpenMedia(_recordVideo.getPath(), true);
    }

    public void OnRecordFailed()
    {
        if (IsGameOver) PostFinalResult();
    }

    void PostFinalResult()
    {
        GameResultInfo result = ResultOf(level, null);
        (result.getStar, result.integral, result.isPostToServer) = (-1, integral, false);
        result.mode = ApplicationData.Instance.isChallenge ? FinalChallengeMode : FinalMode;
        GameEnd(result);
        // The homework host does nothing with this record, and the child would be left before a finished game.
        if (isHomeWork && result.mode == FinalMode) nextCallBack?.Invoke();
    }

    public void onGameSureButtonClick()
    {
        CloseEndPanel();
        GameResultInfo result = ResultOf(level, null);
        // The last melody has been posted, and has earned its coins.
        result.isPostToServer = false;
        GameEnd(result);
    }

    public void onNextGameButtonClick() => _onResultCallback(0, 0, 0, 0, 0, NextGameMode, "", "", -1, 0);
    public void onShareButtonClick() => _recordVideo.OnShareBtnClick();

    public void onSaveButtonClick()
    {
        if (isRecord && File.Exists(_recordVideo.getPath())) _recordVideo.OnsaveButtonClick();
        else UploadChain.Toast("没有录制视频哦");
    }

    public void onStartGgainButtonClick() => onAgainButtonClick();

    public void onAgainButtonClick()
    {
        CloseEndPanel();
        _recordVideo.deleteRecordVideoFile(_recordVideo.getPath());
        SetIsHidePauseButton(false);
        _InitData(content);
        // The child has heard the guide already.
        yindaoAudio = "";
        _BranchPlay();
        log("重新开始*************************");
    }

    void CloseEndPanel()
    {
        _mediaPlayer.CloseMedia();
        gameEnd.Active = false;
    }
}
