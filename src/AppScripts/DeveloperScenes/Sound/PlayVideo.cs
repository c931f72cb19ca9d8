/*
 * Points the player at a packaged video, starts it some time after the first frame and hands its
 * current texture to the view on each frame. When the video ends, it is wound back to the start
 * and paused.
 */
using StageEngine;
using StgUtils;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>Plays one video after a pause and logs the player's events.</summary>
public sealed class PlayVideo : DevScript
{
    public VideoPlayer video;
    public RawImage view;

    static string videourl => Platform.PackagedFolder + "/video/xiaoxingxing.mp4";

    protected override void OnEnabled()
    {
        // Added on enabling and removed on disabling, so switching the component off and on does
        // not leave a handler attached twice.
        video.EndReached += PlayVideoEnd;
        video.Started += PlaySatrt;
        video.Prepared += PrepareCompleted;
    }

    protected override void OnDisabled()
    {
        video.EndReached -= PlayVideoEnd;
        video.Started -= PlaySatrt;
        video.Prepared -= PrepareCompleted;
    }

    protected override void OnFirstFrame()
    {
        video.Url = videourl;
        After(3, video.Play);
    }

    protected override void OnFrame() => view.Texture = video.Texture;

    void PrepareCompleted() => LogError("准备完毕");

    void PlaySatrt()
    {
        LogError("开始播放");
        Log(video.Length);
    }

    void PlayVideoEnd()
    {
        LogError("视频播放完成");
        video.Time = 0;
        video.Pause();
    }
}
