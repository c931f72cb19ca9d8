namespace CSGames;

// Filming a window, by the camera or of the whole screen.
public sealed partial class MoreVideoRecordLayer
{
    public void StartRecored()
    {
        if (UsesCamera && !CameraTake.HasCamera)
        {
            UploadChain.Toast(CameraTake.NoCamera);
            OnBackGameRefreshCallBack();
            return;
        }
        if (isNeedAloneRecord)
        {
            curRecordTime = Settings.Number("record_duration") is var seconds and > 0 ? (float)seconds : 10;
            remainingText.Transform.Parent.Object.Active = true;
            if (music.Clip != null) music.Play();
        }
        else SetLeftIsActive();
        if (UsesCamera) startVideoCapture();
        else StartRecording();
    }

    /// <summary>By the camera: anew, or on after a pause.</summary>
    public void startVideoCapture()
    {
        CLog.i(tag, "开始录视频");
        createVideoProcess();
        if (camera.StartOrResume()) BeginTake(camera.Take);
    }

    public void pauseVideoCapture() => camera.Pause();

    /// <summary>Of the whole screen, with the microphone.</summary>
    public void StartRecording()
    {
        if (ScreenRecorder.IsRecording)
        {
            // After a result the child plays again, in the same film.
            recordVideoGameData.onPlayGame?.Invoke();
            return;
        }
        string missing = ScreenRecorder.Initialise();
        DidInitialise(missing == null, missing ?? "");
        ScreenRecorder.StartRecording(goesOnBehind: true);
        CLog.i(tag, "开始录制");
        BeginTake(new Take(ScreenRecorder.ComingPath));
    }

    /// <summary>A game that was paused is filmed anew; nobody needs the film up to its pause.</summary>
    void BeginTake(Take begun)
    {
        deleteRecordVideoFile();
        (take, videoDuration) = (begun, 0);
    }

    public static void DidInitialise(bool isSuccess, string message) => RecordVideoController.DidInitialise(isSuccess, message);

    public void PauseRecord()
    {
        if (UsesCamera) stopVideoCapture();
        else PauseRecording();
    }

    public void PauseRecording()
    {
        CLog.i(tag, "停止录制");
        if (!ScreenRecorder.IsRecording) return;
        isWriting = true;
        ScreenRecorder.StopRecording();
    }

    public void stopVideoCapture()
    {
        if (!camera.IsCapturing) return;
        isWriting = true;
        Take ending = take;
        camera.End(isThere =>
        {
            if (this != null && take == ending) OnWritten(isThere);
            else ending.Delete();
        });
    }

    void OnWritten(bool isThere)
    {
        bool saves = savesWhenWritten;
        isWriting = savesWhenWritten = false;
        CameraTake.HearFinish(tag, isThere ? "1" : "0");
        if (isThere && isNeedAloneRecord) SetVideo(take.Path, At(Recorded));
        if (saves) OnSaveBtnClick();
    }

    void DidRecordingStateChange(ScreenRecordingState state, string message)
    {
        if (UsesCamera || material == null) return;
        if (state == ScreenRecordingState.Started) recordVideoGameData.onPlayGame?.Invoke();
        else if (state == ScreenRecordingState.Available)
        {
            // A take that was dropped meanwhile has its file only now.
            if (ScreenRecorder.PreviewPath == take.Path) OnWritten(true);
            else new Take(ScreenRecorder.PreviewPath).Delete();
        }
        else if (state == ScreenRecordingState.Failed)
        {
            if (isWriting) OnWritten(false);
            if (!At("GameContent").Active) return;
            UploadChain.Toast(UploadChain.ScreenRefused);
            if (!ScreenRecorder.TellDecision()) moreVideoHomeWork.ShowRecordTipPanel();
        }
    }

    public void SetGameStatus(bool isPlay) => SideWindow.Active = isPlaying = isPlay;

    public void RecordEnd()
    {
        if (isNeedAloneRecord)
        {
            music.Stop();
            SetShow(true);
            PanelManager.ShowToast(2, "处理中。。。");
        }
        SideWindow.Active = false;
        if (UsesCamera) stopVideoCapture();
        GameDataUnUploadManager.Get("students/play_score/" + Uri.EscapeDataString(material.Text("id")), new()
        {
            ["lesson_id"] = material.Text("lesson_id"),
            ["completed"] = "0",
            ["integral"] = PracticeResults.Text(integral),
            ["show_integral_time"] = PracticeResults.Text(showIntegralTime),
        }, (_, isSuccess, text) =>
        {
            if (this == null || APIRequest.AnswerOf(isSuccess, text).At("data") is not { } data) return;
            MoreVideoHomeWork host = moreVideoHomeWork;
            (host.addintegrallCount, host.curIntegralCount) = (data.Int("integral"), data.Int("total_integral_count"));
            host.isHaveIntegral = data.Flag("has_integral");
            host.ShowResultIntegral();
        }, isAwaited: false);
    }

    // The camera

    public void createVideoProcess() => camera.Open(1, cameraImage);

    /// <summary>A <see cref="VideoProcessUpdateCallback"/> for the live stage.</summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        if (Instance != null) Instance.camera.TakePushed(texPtr);
    }

    /// <summary>Frees the camera until the next recording. One that is under way is dropped.</summary>
    public void stopVideoProcess()
    {
        CLog.i(tag, "stopVideoProcess");
        if (countDown > 0 || curRecordTime > 0)
        {
            countDown = curRecordTime = 0;
            music.Stop();
            OnBackGameRefreshCallBack();
        }
        else if (camera.IsCapturing) DropTake();
        SideWindow.Active = false;
        camera.Close();
    }

    public void pauseVideoProcess() => camera.StopPicture();
    public void resumeVideoProcess() => camera.ResumePicture();
}
