using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

// Filming a run outside a lesson, with the camera or the whole screen, until its file is there.
public abstract partial class DrumPractice
{
    const int FileChecks = 5, FileCheckSeconds = 4;

    /// <summary>Recording is offered; with the second, of the screen in place of the camera.</summary>
    [NotCopied] public bool isCanRecord, isReplayKit;
    /// <summary>The child has chosen to record.</summary>
    [NotCopied] public bool isHaveRecord;

    [TemplateField] RawImage videoProcessRawImage;

    [NotCopied] readonly CameraTake camera = new();
    /// <summary>The run is over, and its film has not been handed to the preview yet.</summary>
    bool isAwaitingFile;
    int fileChecksLeft;
    string _recordVideoPath = "";

    /// <summary>Starts a run from the beginning, as the choices of the tip and the preview do.</summary>
    protected abstract void PlayAnew();

    /// <summary>Anything but "true" is no; a flag that is missing switches both off.</summary>
    protected void ReadRecordingFlags()
    {
        string record = CSceneManager.GetStrParams("isCanRecord"), screen = CSceneManager.GetStrParams("isReplayKit");
        if (CSceneManager.GetParams("practiceId") == null || record is null or "" or "nil" || screen is null or "" or "nil") return;
        _ = bool.TryParse(record, out isCanRecord);
        _ = bool.TryParse(screen, out isReplayKit);
    }

    public void SetVideoImageState(bool state) => videoProcessRawImage.Object.Active = state;

    void OfferRecording()
    {
        InitReplayKit();
        CreateVideoProcess();
        SetVideoImageState(true);
        // The tip would cover the preview, so it waits until that recording is given up.
        if (KeptRecording.Find(gameName) is { } kept) OfferKeptRecording(kept);
        else AskWhetherToRecord();
    }

    void InitReplayKit()
    {
        if (!ScreenRecorder.IsInitialised) ScreenRecorder.Initialise();
        ScreenRecorder.StateChanged += DidRecordingStateChange;
    }

    void CreateVideoProcess() => camera.Open(1, videoProcessRawImage);
    void DisposeVideoProcess() => camera.Close();

    void AskWhetherToRecord() => ShowRecordTipPanel(() => ChooseRecording(false), () => ChooseRecording(true));

    public void ShowRecordTipPanel(Action onThinkAgain, Action onBeginRecord)
    {
        SceneObject panel = PanelManager.ShowPanel("RecordTipPanel", Transform.Parent, new Dictionary<object, object>
        {
            ["onThinkAgainCall"] = onThinkAgain,
            ["onRecordBeginCall"] = onBeginRecord,
            ["show_type"] = 1,
        });
        if (panel != null) panel.setScale1(objScaleFloat);
    }

    void ChooseRecording(bool records)
    {
        isHaveRecord = records;
        SetVideoImageState(records);
        PlayAnew();
    }

    /// <summary>After a result: who has recorded goes on recording, who has not is asked again.</summary>
    protected void PlayAgain()
    {
        if (isCanRecord && !isHaveRecord) AskWhetherToRecord();
        else PlayAnew();
    }

    // During the run

    /// <summary>The camera follows the run's pauses; the screen is filmed through them.</summary>
    public void PlayOrPauseAction(bool state)
    {
        if (inBranchTimeline || !isHaveRecord) return;
        if (state && isReplayKit) StartRecordScreen();
        else if (state) camera.StartOrResume();
        else camera.Pause();
    }

    public void StartRecordScreen()
    {
        if (isHaveRecord) ScreenRecorder.StartRecording();
    }

    public void StopRecordScreen() => ScreenRecorder.StopRecording();

    void DidRecordingStateChange(ScreenRecordingState state, string message)
    {
        CLog.i(_tag, $"{GetType().Name} DidRecordingStateChange state={state} message={message}");
        if (state == ScreenRecordingState.Started) CLog.i(_tag, $"isHaveRecord={isHaveRecord} isGameStart={IsBranchPlaying}");
        if (state == ScreenRecordingState.Failed)
        {
            isHaveRecord = false;
            SetVideoImageState(false);
            TakeFile("");
            UploadChain.Toast(UploadChain.ScreenRefused);
            OnScreenRefused();
        }
        if (state != ScreenRecordingState.Available) return;
        CLog.i(_tag, "_recordVideoPath====先获取路径" + ScreenRecorder.PreviewPath);
        if (File.Exists(ScreenRecorder.PreviewPath)) CLog.i(_tag, "_recordVideoPath:" + ScreenRecorder.PreviewPath);
        CLog.i(_tag, isAwaitingFile ? "录屏回调在先，取消循环检测" : "录屏回调晚了");
        TakeFile(ScreenRecorder.PreviewPath);
    }

    /// <summary>The run goes on unrecorded.</summary>
    protected virtual void OnScreenRefused() { }

    // Waiting for the file

    void SetVideo()
    {
        PanelManager.ShowToast(2, UploadChain.PleaseWait);
        (isAwaitingFile, fileChecksLeft) = (true, FileChecks);
        After(FileCheckSeconds, CheckFile);
        _recordVideoPath = isReplayKit ? ScreenRecorder.ComingPath : camera.IsCapturing ? camera.Take.Path : "";
        if (_recordVideoPath == "") TakeFile("");
        else if (isReplayKit) StopRecordScreen();
        else camera.End(AndroidRecordComplete);
    }

    void AndroidRecordComplete(bool isThere)
    {
        if (this == null) return;
        if (!isAwaitingFile) CLog.i(_tag, "安卓回调晚了");
        else if (isThere) CLog.i(_tag, "安卓录像显示预览");
        TakeFile(isThere ? _recordVideoPath : "");
    }

    /// <summary>In case no report comes. A film bears its name only when it is whole.</summary>
    void CheckFile()
    {
        bool isThere = File.Exists(_recordVideoPath);
        CLog.i(_tag, isThere ? "2s循环检测到的 " + _recordVideoPath : "检测一次，文件是否存在False");
        if (isThere || --fileChecksLeft == 0) TakeFile(_recordVideoPath);
        else After(FileCheckSeconds, CheckFile);
    }

    /// <summary>The first report counts. Without a film the result goes on alone.</summary>
    void TakeFile(string path)
    {
        if (!isAwaitingFile) return;
        isAwaitingFile = false;
        DropWaits(CheckFile);
        PanelManager.HideToast();
        if (File.Exists(path))
        {
            SetPreviewVideoEvent(path);
            return;
        }
        CLog.i(_tag, "该设备不支持预览");
        SumitResultScore();
    }

    /// <summary>A film that was broken off is not kept.</summary>
    protected void ReleaseRecorders()
    {
        if (!isCanRecord) return;
        if (isAwaitingFile) PanelManager.HideToast();
        isHaveRecord = isAwaitingFile = false;
        ScreenRecorder.StateChanged -= DidRecordingStateChange;
        if (isReplayKit) ScreenRecorder.Discard();
        camera.Drop();
        DisposeVideoProcess();
    }
}
