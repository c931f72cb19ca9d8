namespace CSGames;

// The panels at the end, and a film of the child to keep or to share.
public sealed partial class PlayBellSpirit
{
    const int WaitingToast = 2;

    [TemplateField] SceneObject gameEndPanel, resultPanel, recordPanel;
    [TemplateField] RawImage cameraView;
    [TemplateField] Image recordButton;

    readonly CameraTake camera = new();

    bool IsRecording => camera.IsCapturing && !camera.IsPaused;

    void ResetPanels()
    {
        camera.Close();
        (gameEndPanel.Active, resultPanel.Active, videoDuration) = (false, false, 0);
        RecordPanelUIState(false);
    }

    void RecordPanelUIState(bool IsNeedRecord) => recordPanel.Active = recordButton.Object.Active = IsNeedRecord;

    /// <summary>No step of the game opens the end panel; the back button does.</summary>
    public void OnBackClick()
    {
        StopSteps();
        (IsPause, gameEndPanel.Active) = (true, true);
        countDownImage.Transform.Parent.Object.Active = false;
        StopVideoCapture();
    }

    public void OnConfirmClick()
    {
        (gameEndPanel.Active, resultPanel.Active) = (false, true);
        if (endAudioPath != "") AudioManager.Instance.PlayUrl(LessonUtil.SourceOf(endAudioPath));
    }

    public void OnOnceClick()
    {
        gameEndPanel.Active = false;
        DelVideo();
        StartVideoCapture();
        StartGame();
    }

    public void OnContinueClick() => _onResultCallback(0, 0, 0, 0, 0, ResultMode.PostAndLeave, "", "", -1, 0);

    // The film

    public void StartVideoCapture()
    {
        // A child who is filmed sees that it is.
        RecordPanelUIState(true);
        camera.Open(1, cameraView);
        camera.Start();
        (videoDuration, recordButton.Sprite) = (0, PackLoader.Get("record1"));
    }

    public void PauseVideoCapture() => camera.Pause();
    public void ResumeCapture() => camera.Resume();
    public void StopVideoProcess() => camera.StopPicture();
    public void DelVideo() => camera.Take.Delete();

    public void StopVideoCapture()
    {
        if (camera.IsCapturing) PanelManager.ShowToast(WaitingToast, UploadChain.PleaseWait);
        camera.End();
        RecordPanelUIState(false);
    }

    public void OnRecordClick()
    {
        recordButton.Sprite = PackLoader.Get(IsRecording ? "record2" : "record1");
        if (IsRecording) PauseVideoCapture();
        else ResumeCapture();
    }

    void onAndroidRecordFinish(string answer)
    {
        if (!CameraTake.HearFinish(nameof(PlayBellSpirit), answer)) DelVideo();
    }

    public void OnSaveVideoAlbum()
    {
        if (camera.Take.Exists) camera.Take.Save();
        else UploadChain.Toast("没有录制视频哦");
    }

    public void OnShareClick()
    {
        if (camera.Take.IsUploaded) OpenSharePanel();
        else UpLoadVideo();
    }

    void UpLoadVideo()
    {
        Dictionary<string, string> fields = UploadChain.TokenFields(
            UploadChain.Text(baseData.material_id), UploadChain.Text(baseData.lesson_id),
            baseData.isJob, videoDuration, baseData.game_Type);
        var plan = new UploadPlan(this) { Speaks = false, TokenFields = fields };
        camera.Take.UploadBehindToast(plan, WaitingToast, outcome =>
        {
            log("七牛：上传  " + camera.Take.IsUploaded);
            if (outcome == UploadOutcome.Uploaded) OpenSharePanel();
        });
    }

    void OpenSharePanel()
    {
        UploadTicket ticket = camera.Take.Ticket;
        string link = UploadChain.WorkLink(ticket, UploadChain.CameraRoute);
        UploadChain.ShareWork(this, ticket, ticket.Title, ticket.ShareContent, link);
    }
}
