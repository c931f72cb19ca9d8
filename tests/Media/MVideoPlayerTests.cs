/*
 * Checks the adapter that takes the place of a MediaPlayer, and the subtitles shown beside a
 * video. GetObj gets the player and its display by reference and may exchange them, so tests go on
 * with the fields and not with earlier copies. A listener added in the constructor, before any
 * exchange, writes the events into told; Run then moves the stage and the audio device together.
 */
using CSAppScripts;
using MusicEngine.Audio;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Media;

[Collection("stage")]
public sealed class MVideoPlayerTests : IDisposable
{
    readonly StageFixture stage = new() { ExpectsErrors = true };
    readonly ManualAudioDevice device = ManualAudioDevice.Install();
    readonly List<MediaPlayerEvent> told = [];
    MediaPlayer player;
    VideoDisplay display;
    /// <summary>
    /// Valid only after GetObj has exchanged the player; before that the cast throws.
    /// </summary>
    MVideoPlayer Adapter => (MVideoPlayer)player;

    public MVideoPlayerTests()
    {
        device.Heard = null;
        MixerOutput.Attach(stage.Loop);
        // Lengths in seconds: 64 for "a", long enough to seek in, and 5 for "b", short enough to
        // reach its end.
        VideoPlayer.BlankLength = url => url == "a" ? 64 : url == "b" ? 5 : 0;
        display = new SceneObject("display").Add<VideoDisplay>();
        player = display.Object.Add<MediaPlayer>();
        player.Events.Add((_, what, _) => told.Add(what));
    }

    public void Dispose()
    {
        stage.Dispose();
        AudioSystem.Use(null);
    }

    void Run(double seconds) => stage.Run(seconds, device);

    [Fact]
    public void It_takes_over_the_listeners_and_knows_the_length_when_it_tells()
    {
        MVideoPlayer.GetObj(ref player, ref display, true);
        double length = 0;
        // Reads the length inside the event, since listeners use it right there; a value that came
        // later would leave 0 or the early figure.
        player.Events.Add((mp, what, _) => { if (what == MediaPlayerEvent.MetaDataReady) length = mp.DurationMs; });
        player.OpenMedia("a", false);
        // Before the video has loaded the player answers 20000, and no event has come yet. The
        // true 64000 replaces it with MetaDataReady.
        Assert.Equal(20000, player.DurationMs);
        Assert.Empty(told);
        Run(0.5);
        Assert.Equal(64000, length);
        Assert.Equal(
            [
                MediaPlayerEvent.MetaDataReady,
                MediaPlayerEvent.ResolutionChanged,
                MediaPlayerEvent.ReadyToPlay,
                MediaPlayerEvent.FirstFrameReady,
                MediaPlayerEvent.FinishedSeeking
            ],
            told);
        // Opened without playing, it readies the first frame but neither moves nor reports
        // Started.
        Assert.True(!player.IsPlaying && player.CurrentTimeMs == 0);
        player.Play();
        Run(1);
        Assert.Equal(MediaPlayerEvent.Started, told[^1]);
        Assert.InRange(player.CurrentTimeMs, 950, 1000);
    }

    [Fact]
    public void It_goes_on_where_it_was_paused_or_sent()
    {
        MVideoPlayer.GetObj(ref player, ref display, true);
        player.OpenMedia("a", true);
        Run(3);
        // A second order to play must not throw the learner back.
        player.Play();
        Run(0.1);
        Assert.InRange(player.CurrentTimeMs, 2900, 3100);
        player.Pause();
        // A refresh must keep a paused player paused at its place; the second that follows would
        // show it running on.
        MVideoPlayer.Refresh(ref player, ref display);
        Run(1);
        Assert.InRange(player.CurrentTimeMs, 2900, 3100);

        Run(1 / 60.0);
        player.SeekMs(30000);
        // No frame has run since the seek, so the new place is reported at once and not when the
        // picture arrives.
        Assert.Equal(30000, player.CurrentTimeMs);
        player.Play();
        MVideoPlayer.Refresh(ref player, ref display);
        Run(1);
        Assert.InRange(player.CurrentTimeMs, 30900, 31000);
        // The last argument is the start in seconds, hence 4000 ms. From there 1.1 seconds pass
        // the end at 5.
        Adapter.Load("b", false, 4);
        Run(0.1);
        Assert.Equal(4000, player.CurrentTimeMs);
        player.Play();
        Run(1.1);
        Assert.Equal(MediaPlayerEvent.FinishedPlaying, told[^1]);
        Assert.False(player.IsPlaying);
    }

    [Theory]
    [InlineData(true, true), InlineData(false, false)]
    public void Either_player_begins_anew_when_the_template_says_so(bool isUse, bool isReplaced)
    {
        MVideoPlayer.isUse = isUse;
        player.Loop = true;
        MVideoPlayer.GetObj(ref player, ref display, false);
        // The switch is static and would reach into other tests, so it is set back as soon as
        // GetObj has read it.
        MVideoPlayer.isUse = true;
        Assert.Equal(isReplaced, player is MVideoPlayer);
        Assert.Same(player, display.Player);
        player.OpenMedia("b", true);
        // Five-second rounds end at 5 and 10, so 12 seconds hold two ends and leave the third
        // round playing. This also shows that Loop, set before the exchange, was carried over.
        Run(12);
        Assert.Equal(2, told.Count(t => t == MediaPlayerEvent.FinishedPlaying));
        Assert.True(player.IsPlaying);
    }

    [Fact]
    public void A_broken_lesson_video_is_noted_and_the_display_says_why()
    {
        string folder = Directory.CreateTempSubdirectory("media").FullName, file = folder + "/lessons/7/v.mp4";
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, "cut short");
        MVideoPlayer.GetObj(ref player, ref display, false);
        player.OpenMedia(file, true);
        Run(0.1);
        Assert.Equal([MediaPlayerEvent.Error], told);
        Assert.Equal(file, Adapter.vadeoMd5);
        Assert.Equal("这个文件不是可以播放的视频。", display.Object.GetInChildren<Text>().Value);
        Directory.Delete(folder, true);
    }

    /// <summary>
    /// The times cover a line's inside, the gap after it, the second line and one past the hour:
    /// 01:00:02,500 is 3602.5 seconds, so 3603 falls within the third.
    /// </summary>
    [Theory]
    [InlineData(0.5, "一"), InlineData(2, "一"), InlineData(4.5, ""), InlineData(5, ""),
        InlineData(7, "二"), InlineData(3603, "三"), InlineData(1, "一")]
    public void Subtitles_show_the_line_of_the_moment(double time, string line)
    {
        const string file = "2\r\n00:00:06,500 --> 00:00:08,000\r\n二\r\nmore\r\n\r\n1\r\n00:00:00,000 --> 00:00:04,000\r\n一\r\n\r\nbad\r\n"
            + "\r\n3\r\n01:00:02,500 --> 01:00:04,000\r\n三";
        // The text at index 1 is the one that stands first in the file, so lines are ordered by
        // time. isWhole keeps further rows of a line; without it only the first row is shown.
        Assert.Equal("二\nmore", CSubtitle.Parse(file, isWhole: true).textArr[1].text);
        CSubtitle lines = CSubtitle.Parse(file);
        Text label = new SceneObject("text").Add<Text>();
        // Puts the second line on the label first, so a gap must really clear it and an earlier
        // time must find its way back.
        lines.IUpdate(label, 7);
        lines.IUpdate(label, time);
        Assert.Equal(line, label.Value);
    }
}
