/*
 * Works the video panel by its controls, with blank videos in place of real ones. Each address
 * counts as 10 seconds long, so a slider value is the time in seconds divided by ten. Tests find
 * controls by path, raise their events and let Run move stage and audio device together, while
 * told collects the states the panel reports.
 */
using ContentBuild;
using MusicEngine.Audio;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Media;

[Collection("stage")]
public sealed class CSVideoPlayerTests : IDisposable
{
    const string Ten = "http://made/10.mp4";
    readonly StageFixture stage = new() { ExpectsErrors = true };
    readonly ManualAudioDevice device = ManualAudioDevice.Install();
    readonly CSVideoPlayer panel;
    readonly List<EVideoPlayerState> told = [];

    public CSVideoPlayerTests()
    {
        // The content is built before the panel is asked for, as the constructor fetches it
        // further down.
        new Workshop(Paths.FindRoot()).Build(false);
        device.Heard = null;
        VideoPlayer.BlankLength = _ => 10;
        panel = CSVideoPlayer.GetInstance(CCanvas.m_canvas.Transform);
    }

    public void Dispose()
    {
        stage.Dispose();
        AudioSystem.Use(null);
    }

    void Run(double seconds) => stage.Run(seconds, device);

    T At<T>(string path) where T : Component => UITools.GetControl<T>(panel, path);
    float Progress => At<Slider>("bottomBox/videoProgressSlider").Value;

    [Fact]
    public void It_plays_to_the_end_and_hides()
    {
        panel.Play(" " + Ten, "小星星", (state, _) => told.Add(state));
        Run(5);
        Assert.Equal(0.5f, Progress, 0.01f);
        Assert.Equal(("小星星", "/ 10.00"), (At<Text>("topBox/m_titleText").Value, At<Text>("bottomBox/video_allTimeText").Value));
        // Brings the time to 10.1 seconds, just past the end.
        Run(5.1);
        Assert.Equal([EVideoPlayerState.e01_loadComplete, EVideoPlayerState.e02_startPlay, EVideoPlayerState.e10_playEnd], told);
        Assert.False(panel.Object.Active);
    }

    [Fact]
    public void Its_buttons_pause_and_seeking_leaves_it_paused()
    {
        panel.Play(Ten, "", (state, _) => told.Add(state));
        Run(1);
        At<Button>("m_playPauseBtn").Clicked.Raise();
        Run(1);
        // One second played and one paused: 1 of 10, not 2.
        Assert.Equal(0.1f, Progress, 0.01f);
        Assert.True(At<Image>("m_playPauseBtn/m_playImg").Object.Active);
        panel.Seek(7);
        // Time for a wrongly resumed video to move away from 7 or to report a second start.
        Run(0.5);
        Assert.Equal(7, At<VideoPlayer>("videoPlayer").Time, 0.02);
        Assert.Single(told, EVideoPlayerState.e02_startPlay);

        // Moving the slider seeks as well: 3 seconds, and one more of playing gives 0.4.
        At<Slider>("bottomBox/videoProgressSlider").Value = 0.3f;
        At<Button>("m_playPauseBtn").Clicked.Raise();
        Run(1);
        Assert.Equal(0.4f, Progress, 0.01f);
        panel.Pause();
        panel.Seek(7);
        // Neither the pause nor the place at 7 may pass to the next video, which is at 1 second
        // after one second.
        panel.Load("http://made/next.mp4", "", (state, _) => told.Add(state), true);
        Run(1);
        Assert.Equal(0.1f, Progress, 0.01f);
        At<Button>("topBox/m_backBtn").Clicked.Raise();
        Assert.Equal(EVideoPlayerState.e05_quit, told[^1]);
    }
}
