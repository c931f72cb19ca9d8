namespace StgComm;

/// <summary>Events that the app sends under these names.</summary>
public enum AIEventType
{
    ConnectSucceed = 0,
    OnLessonDownloading = 1,
    OnGetMessage = 2,
    ChangeViewFromHomePanel = 5,
    OnGetNewNotice = 6,
    OnDownloadAppProgress = 7,
}
