using static CSAppScripts.AVCaptureVideoOrientation;

namespace CSGames;

// A material may ask for a film of the screen; otherwise the lesson's record button films the child.
public sealed partial class CursorFishGamePractice
{
    const int LandscapeLeft = 3, LandscapeRight = 4;

    [TemplateField] RawImage videoRecordDispalyImage, videoRecordDisplayBgImage;
    [TemplateField] Image videoRecordDot;
    [TemplateField] SceneObject recordPlace;

    [NotCopied] readonly CameraTake camera = new();
    PerformanceRecorder recorder;
    int lastOrientation;
    /// <summary>The child has answered the question of a recording that the app or the material then does not allow.</summary>
    bool hasAnswered;

    /// <summary>The child is asked, but the screen may not be filmed.</summary>
    bool AsksInVain => baseData.israplayKit && !IsEnterStageShow() && (!isReplayKit || isPictureRecording);

    // The screen

    void PrepareRecorder()
    {
        uploadingTipStr = "视频上传中...";
        recorder = PerformanceRecorder.On(this, new RecordingOptions(Play)
        {
            Filming = new()
            {
                PicturePlace = recordPlace,
                LookEvery = 2,
                Looks = 10,
                NothingFilmed = () => UploadChain.Toast(UploadChain.NoFile),
            },
            Ending = new()
            {
                PreparePreview = preview => preview.playPreviewVideoInfo.completeAction = () => recorder.KeepAndDeliver(),
                Replay = () =>
                {
                    isGameOver = true;
                    OnGameResultPlayAgainClick();
                },
                IsCreate = "0",
                TellsDuration = false,
                CountsAskedHomework = false,
                FollowsSharing = false,
                ResultDelay = 1,
            },
        });
    }

    void ResetRecorder()
    {
        hasAnswered = false;
        recorder.Reset(baseData.israplayKit && !AsksInVain, Back);
        if (!AsksInVain) return;
        OnThinkAgainCallBack = OnRecordBeginCallBack = () =>
        {
            hasAnswered = true;
            BeginRound(Play);
        };
    }

    void AskToRecordAndPlay()
    {
        if (!baseData.israplayKit) Play();
        else if (AsksInVain && !hasAnswered) OnRecordTipCallBack();
        else recorder.RequestPlay();
    }

    // The camera

    void OfferRecordButton()
    {
        if (isInCourse) BITMusicalBasisGame.videoRecordButtonAction = VideoRecordCallBack;
    }

    /// <summary>Switches the camera on or off, and begins the piece anew.</summary>
    public void VideoRecordCallBack()
    {
        // The lesson forgets the action each time it has used it.
        OfferRecordButton();
        if (ending != null || recorder.isHaveRecord) return;
        onPlayCtrlClick?.Invoke();
        if (camera.IsOpen) stopVideoProcess();
        else createVideoProcess();
        courseFishGameLayer.isRecording = camera.IsOpen;
        Reset();
        Play();
    }

    /// <summary>The camera lies the other way round from the device. It is not turned in the middle of a take.</summary>
    protected override void OnFrame()
    {
        int orientation = Platform.Orientation;
        if (!camera.IsOpen || camera.IsCapturing || orientation == lastOrientation || orientation is not (LandscapeLeft or LandscapeRight))
            return;
        lastOrientation = orientation;
        VideoProcess.setVideoOrientation(orientation == LandscapeLeft
            ? AVCaptureVideoOrientationLandscapeRight
            : AVCaptureVideoOrientationLandscapeLeft);
    }

    /// <summary>A <see cref="VideoProcessUpdateCallback"/> for the live practice.</summary>
    public static void updateCallBack(nint texPtr, int flag)
    {
        CursorFishGamePractice live = SceneObject.FindComponent<CursorFishGamePractice>();
        if (live != null) live.camera.TakePushed(texPtr);
    }

    void createVideoProcess()
    {
        log("createVideoProcess");
        camera.Open(1, videoRecordDispalyImage, videoRecordDisplayBgImage);
        ShowCamera();
    }

    /// <summary>A take that still runs is dropped.</summary>
    void stopVideoProcess()
    {
        if (!camera.IsOpen) return;
        DropCapture();
        camera.Close();
        ShowCamera();
    }

    void ShowCamera()
    {
        videoRecordDispalyImage.Object.Active = camera.IsOpen;
        videoRecordDisplayBgImage.Object.Active = camera.IsOpen && !hasVideo;
        Strip.ShowWater(!videoRecordDisplayBgImage.Object.Active);
    }

    void DropCapture()
    {
        camera.Drop();
        StopDot();
    }

    void onStavePlayAfterCountdownCallBack()
    {
        if (!camera.IsOpen) return;
        if (!camera.StartOrResume()) log("videoProcessResumeCapture: " + camera.Take.Path);
        StopDot();
        Tween.Fade(videoRecordDot, 0, 1).Loops(-1, LoopKind.ThereAndBack);
    }

    void StopDot()
    {
        Tween.Kill(videoRecordDot);
        videoRecordDot.Color = Color.red;
    }
}
