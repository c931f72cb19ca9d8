namespace CSAppScripts;

/// <summary>What the buttons of a <see cref="PlayPreviewVideo"/> do, and which of them show.</summary>
public struct PlayPreviewVideoInfo
{
    /// <summary>While it answers true, nothing is recorded anew.</summary>
    public Func<bool> isGiven;
    public Action replayAction, saveAction, completeAction, submitAction, continueAction, shareAction;
    /// <summary>The main button reads "完成", else "继续" when that is asked for, else "提交".</summary>
    public bool isShowCompleteBtn;
    public bool isShowShareBtn, isShowContinueBtn, isShowBackBtn;
}

/// <summary>Films that a preview shows over the recording while it goes on.</summary>
public struct MediaPlayer2VideoInfo
{
    public bool isUseMediaPlayer2;
    public List<string> videoPathList;
    /// <summary>Milliseconds of the recording, ascending.</summary>
    public int[] videoStartTimeArr;
    /// <summary>The next one.</summary>
    public int videoIndex;
}
