namespace CSGames;

// A game's own button for the guide video.
public abstract partial class LittleGameBase
{
    /// <summary>The game pauses and stays so until the host plays it again. Without a video nothing happens.</summary>
    protected void PlayGuideVideo(string url)
    {
        if (string.IsNullOrEmpty(url)) return;
        BranchPause();
        AudioManager.Instance.StopMp3();
        OnVideoStartBackCall?.Invoke();
        log("PlayProfileVideo_____" + url);
        PanelManager.ShowPanel("PlayVideoPanel", null, new Dictionary<object, object>
        {
            ["video_url"] = LessonUtil.URLtoLessonPath(url, true),
            ["is_advertising"] = true,
            ["advertising_type"] = 2,
            ["skipbtn_type"] = 3,
            ["onBackCall"] = (Action)(() => OnGuideVideoCallBack?.Invoke()),
        });
    }
}
