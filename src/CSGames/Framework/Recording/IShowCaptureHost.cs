namespace CSGames;

/// <summary>The host of a show game in a window of the video homework, as its relay knows it.</summary>
public interface IShowCaptureHost
{
    Action onRecordEnd { set; }
    Action OnReplayCapture { set; }
    Action OnCompleteCapture { set; }
    Action onBackGameRefresh { set; }
    Action onStartCapture { set; }
    Action onPauseCapture { set; }
    Action onStopCapture { set; }
    Action<bool> onSetGameStatus { set; }

    /// <summary>Starts its game; may be null.</summary>
    Action OnPlayGame { get; }
    GameResultInfo gameResultInfo { get; }

    void InitAudio();
    /// <param name="selectedId">-1 for the stage's first material.</param>
    void SetData(string lessonId, int selectedId);
}
