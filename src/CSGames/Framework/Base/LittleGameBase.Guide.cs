namespace CSGames;

// A game's own button for the guide video.
public abstract partial class LittleGameBase
{
    [NotCarried] bool isGuideOpen;

    /// <summary>The game pauses and stays so until the host plays it again. Without a video nothing happens.</summary>
    /// <param name="playsOn">The host is not told; the game goes on by itself after the video.</param>
    protected void PlayGuideVideo(string url, bool playsOn = false)
    {
        if (string.IsNullOrEmpty(url)) return;
        BranchPause();
        // The question whether to film comes after the video.
        PanelManager.ClosePanel("RecordTipPanel");
        isGuideOpen = true;
        AudioManager.Instance.StopMp3();
        if (!playsOn) OnVideoStartBackCall?.Invoke();
        log("PlayProfileVideo_____" + url);
        OpenGuideVideo(LessonUtil.URLtoLessonPath(url, true), () =>
        {
            isGuideOpen = false;
            if (playsOn) BranchPlay();
            else OnGuideVideoCallBack?.Invoke();
        });
    }

    /// <summary>Over the screen, for games and their hosts.</summary>
    internal static void OpenGuideVideo(string path, Action closed) =>
        PanelManager.ShowPanel("PlayVideoPanel", null, new Dictionary<object, object>
        {
            ["video_url"] = path,
            ["is_advertising"] = true,
            ["advertising_type"] = 2,
            ["skipbtn_type"] = 3,
            ["onBackCall"] = closed,
        });
}
