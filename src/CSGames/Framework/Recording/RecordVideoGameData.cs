namespace CSGames;

/// <summary>Passes the capture events of a show game's host on to the layer that records, so that neither knows the other.</summary>
public sealed class RecordVideoGameData : Component
{
    /// <summary>Set in the scene: the object that carries the <see cref="IShowCaptureHost"/>.</summary>
    public SceneObject moreVideoHomeWork;
    public string lesson_id = "";
    /// <summary>The record window, from 0.</summary>
    public int material_Index;
    /// <summary>Of the capture that was completed last.</summary>
    [NotCopied] public GameResultInfo gameResultInfo;

    /// <summary>Set by the layer.</summary>
    public Action onRecordEnd, onReplayCapture, onCompleteCapture, onBackGameRefresh, onStartCapture, onPauseCapture, onStopCapture;
    public Action<bool> onSetGameStatus;
    /// <summary>Called by the layer.</summary>
    public Action onPlayGame, onInitAudio;

    IShowCaptureHost Host => moreVideoHomeWork.Get<IShowCaptureHost>();

    protected override void OnCreated()
    {
        IShowCaptureHost host = Host;
        host.onRecordEnd = onRecordEndCallBack;
        host.OnReplayCapture = onReplayCaptureCallBack;
        host.OnCompleteCapture = onCompleteCallBack;
        host.onBackGameRefresh = onBackGameRefreshCallBack;
        host.onStartCapture = onStartCaptureCallBack;
        host.onPauseCapture = onPauseCaptureCallBack;
        host.onStopCapture = onStopCaptureCallBack;
        host.onSetGameStatus = onSetGameStatusCallBack;
        (onPlayGame, onInitAudio) = (onPlayGameCallBack, host.InitAudio);
    }

    public void EnterAIShowBySelect(int selectedId)
    {
        lesson_id = CSceneManager.GetStrParams("lessonId", null);
        Host.SetData(lesson_id, selectedId);
    }

    public void onRecordEndCallBack() => onRecordEnd?.Invoke();
    public void onReplayCaptureCallBack() => onReplayCapture?.Invoke();
    public void onBackGameRefreshCallBack() => onBackGameRefresh?.Invoke();
    public void onStartCaptureCallBack() => onStartCapture?.Invoke();
    public void onPauseCaptureCallBack() => onPauseCapture?.Invoke();
    public void onStopCaptureCallBack() => onStopCapture?.Invoke();
    public void onSetGameStatusCallBack(bool isPlaying) => onSetGameStatus?.Invoke(isPlaying);
    public void onPlayGameCallBack() => Host.OnPlayGame?.Invoke();

    public void onCompleteCallBack()
    {
        if (onCompleteCapture == null) return;
        gameResultInfo = Host.gameResultInfo;
        onCompleteCapture();
    }
}
