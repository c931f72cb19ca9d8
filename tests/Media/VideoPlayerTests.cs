/*
 * Checks VideoPlayer with films made for the purpose, whose pictures carry their own number, so
 * that a test can compare the picture in the texture with the time the player reports. VideoFolder
 * makes the films once for the class, while each test gets its own stage, audio device and player.
 * The player's events and failure messages go into told in the order they come. Time on the stage
 * advances through Run, so an event is expected after a Run and not straight after the call that
 * causes it.
 */
using System.Diagnostics;
using MusicEngine.Audio;
using StageEngine;
using StgUtils;
using Tests.Web;
using Xunit;

namespace Tests.Media;

/// <summary>
/// Shared by the tests of the class and deleted after the last of them. Tests put further files
/// into the same folder, so their names must not clash.
/// </summary>
public sealed class VideoFolder : IDisposable
{
    public readonly string Folder = Directory.CreateTempSubdirectory("video").FullName;
    public string Numbers { get; }
    public string Silent { get; }

    public VideoFolder()
    {
        Numbers = MadeVideo.Make(Folder, 12);
        // One second of ten pictures without sound: the player has to keep time with no audio
        // track to follow, and the last picture is number 9.
        Silent = MadeVideo.Make(Folder, 1, 10, "silent.mp4", withSound: false);
    }

    public void Dispose() => Directory.Delete(Folder, true);
}

[Collection("stage")]
public sealed class VideoPlayerTests : IClassFixture<VideoFolder>, IDisposable
{
    readonly StageFixture stage = new();
    readonly ManualAudioDevice device = ManualAudioDevice.Install();
    readonly VideoFolder files;
    readonly VideoPlayer video;
    readonly List<string> told = [];

    public VideoPlayerTests(VideoFolder files)
    {
        this.files = files;
        MixerOutput.Attach(stage.Loop);
        video = new SceneObject("video").Add<VideoPlayer>();
        video.Prepared += () => told.Add("prepared");
        video.Started += () => told.Add("started");
        video.SeekCompleted += () => told.Add("sought");
        video.EndReached += () => told.Add("end");
        // The message itself becomes the entry, so a failure shows up in each comparison of told.
        video.Failed += told.Add;
    }

    public void Dispose()
    {
        stage.Dispose();
        AudioSystem.Use(null);
    }

    void Run(double seconds) => stage.Run(seconds, device);

    int Shown => MadeVideo.NumberIn(video.Texture);

    [Fact]
    public void Every_frame_shows_the_picture_of_its_time()
    {
        video.Url = files.Numbers;
        video.Play();
        Assert.Empty(told);
        Run(0.1);
        Assert.Equal(["prepared", "started"], told);
        Assert.Equal((12, 25, MadeVideo.Width), (video.Length, video.FrameRate, video.Width));
        for (int i = 0; i < 120; i++)
        {
            Run(1 / 60.0);
            // Picture n begins at n / 25 seconds. The 0.03 of a picture, about a millisecond,
            // keeps a time that rounding left just below a boundary from being cut down to the
            // picture before.
            Assert.Equal((int)(video.Time * 25 + 0.03), Shown);
        }
        Assert.InRange(video.Time, 1.9, 2.1);
    }

    /// <summary>
    /// The places lie around the start at 3: just before it (picture 74), within the same picture
    /// (75), further on (105 and 183), and at both ends of the film (0 and 299).
    /// </summary>
    [Theory]
    [InlineData(0), InlineData(2.96), InlineData(3.01), InlineData(4.2), InlineData(7.32), InlineData(11.96)]
    public void Seeking_finds_exactly_the_picture_of_that_time(double to)
    {
        video.Url = files.Numbers;
        // A time set before Play is where the film opens: 3 * 25 = picture 75. Pausing before the
        // first frame still prepares the film but reports no start.
        video.Time = 3;
        video.Play();
        video.Pause();
        Run(0.05);
        Assert.Equal(75, Shown);
        // Two places are asked for within one frame; the later one wins and a single "sought" is
        // reported.
        video.Time = 9;
        video.Time = to;
        // The new time can be read at once, before its picture has been found.
        Assert.Equal(to, video.Time);
        Run(0.05);
        Assert.Equal(["prepared", "sought"], told);
        Assert.Equal((int)(to * 25 + 0.03), Shown);
        Assert.Equal(to, video.Time, 4);
        video.Play();
        Run(0.03);
        Assert.InRange(video.Time, to, to + 0.04);
    }

    [Fact]
    public void After_its_end_it_begins_anew_and_reports_no_place_that_nobody_asked_for()
    {
        video.Url = files.Numbers;
        // Half a second is left, so one second of running passes the end at 12.
        video.Time = 11.5;
        video.Play();
        Run(1);
        Assert.Equal("end", told[^1]);
        told.Clear();
        video.Play();
        Run(0.5);
        // Going back to the beginning is the player's own doing and must not appear as "sought";
        // nor is the film prepared again.
        Assert.Equal(["started"], told);
        Assert.InRange(video.Time, 0.3, 0.6);
    }

    [Fact]
    public void Further_places_are_found_by_decoders_that_wait_and_none_outlives_the_film()
    {
        // Quotes, a space and a letter outside ASCII must reach the decoder unharmed.
        string film = Path.Combine(files.Folder, "Anna's 'best' \"fïlm\" .mp4");
        File.Copy(files.Numbers, film);
        video.Url = film;
        video.Play();
        video.Pause();
        Run(0.05);
        // Opening the film needs no waiting decoder; the first change of place brings one.
        Assert.Equal(0, ListDecoders());
        video.Time = 7;
        Run(0.02);
        Assert.Equal(1, ListDecoders());
        // Neighbouring pictures (249 and 250), jumps back, the very start and the last picture.
        foreach (double to in new[] { 9.96, 10, 2.2, 0, 11.96, 5 })
        {
            video.Time = to;
            Run(0.02);
            Assert.Equal((int)(to * 25 + 0.03), Shown);
        }
        video.Url = "";
        // Processes end in real time and not in stage time, hence the wait of up to 30 seconds.
        Assert.True(SpinWait.SpinUntil(() => ListDecoders() == 0, 30_000));
    }

    /// <summary>Processes of this program that read from their input what to decode, or have done so.</summary>
    static int ListDecoders() => Process.GetProcessesByName("ffmpeg").Count(process =>
    {
        // A process may end between being listed and being read; its files are then gone and it
        // does not count.
        try
        {
            string state = File.ReadAllText($"/proc/{process.Id}/stat"), words = File.ReadAllText($"/proc/{process.Id}/cmdline");
            // The fourth field of stat is the id of the parent process. Arguments in cmdline are
            // parted by zero characters, so "concat" has to be an argument of its own and not part
            // of a path.
            return state.Split(' ')[3] == $"{Environment.ProcessId}" && words.Contains("\0concat\0");
        }
        catch (IOException) { return false; }
    });

    [Fact]
    public void Pictures_that_begin_after_the_sound_stay_in_step_with_it()
    {
        video.Url = MadeVideo.Delay(files.Numbers);
        video.Play();
        video.Pause();
        // The numbers fit pictures that start half a second late: (1.02 - 0.5) * 25 = 13 and (8.02
        // - 0.5) * 25 = 188. At 0.3 none is due yet, and the first one is shown.
        foreach ((double at, int picture) in new[] { (0.3, 0), (1.02, 13), (8.02, 188) })
        {
            video.Time = at;
            Run(0.05);
            Assert.Equal(picture, Shown);
        }
    }

    [Theory]
    [InlineData(1), InlineData(0.5), InlineData(2)]
    public void Beeps_are_heard_when_their_pictures_are_seen(float speed)
    {
        video.Url = files.Numbers;
        video.Speed = speed;
        video.Play();
        Run(0.1);
        int last = 0;
        while (video.Time < 5)
        {
            // Emptied before each step, so that loudness is judged by the samples of this step
            // alone.
            device.Heard.Clear();
            Run(1 / 60.0);
            bool isLoud = device.Heard.Exists(s => Math.Abs(s) > 0.3f);
            int inSecond = Shown % 25;
            // The beep lasts for the first 2.5 pictures; one picture of tolerance to either side.
            if (inSecond == 1) Assert.True(isLoud, $"Silence at picture {Shown}");
            // A faster film covers more pictures in one step, so the tolerance grows with the
            // speed: silence is demanded from picture 4 at normal speed and from 5 at double
            // speed. Picture 24 is left out because the next beep is near.
            if (inSecond >= 3 + speed && inSecond < 24) Assert.False(isLoud, $"A beep at picture {Shown}");
            last = Shown;
        }
        Assert.InRange(last, 124, 126);
    }

    [Fact]
    public void It_pauses_ends_begins_anew_and_loops()
    {
        video.Url = files.Silent;
        video.Play();
        Run(0.5);
        video.Pause();
        double at = video.Time;
        Run(1);
        Assert.Equal(at, video.Time);
        video.Play();
        Run(1);
        // Going on after a pause reports a start again, but no second preparation.
        Assert.Equal(["prepared", "started", "started", "end"], told);
        // At its end the film stays on its last picture, with its time at the full length.
        Assert.Equal((9, false, 1), (Shown, video.IsPlaying, video.Time));

        video.Loop = true;
        video.Play();
        Run(2.5);
        // In 2.5 seconds the film of one second ends twice; the one taken off is the end from
        // before looping.
        Assert.Equal(2, told.Count(t => t == "end") - 1);
        Assert.True(video.IsPlaying);
    }

    [Fact]
    public void What_is_no_video_says_so()
    {
        video.Url = files.Folder + "/missing.mp4";
        video.Play();
        Run(0.05);
        Assert.False(video.IsPlaying);
        string text = files.Folder + "/text.mp4";
        File.WriteAllText(text, "no video");
        video.Url = text;
        video.Play();
        Run(0.05);
        // It would play another film of this computer.
        string list = files.Folder + "/list.mp4";
        File.WriteAllText(list, $"#EXTM3U\n#EXT-X-TARGETDURATION:12\n#EXTINF:12,\nfile:{files.Numbers}\n#EXT-X-ENDLIST\n");
        video.Url = list;
        video.Play();
        Run(0.05);
        // An address where the connection is refused, followed by a server that keeps the player
        // waiting; both must end in the same message.
        video.Url = "http://127.0.0.1:1/nobody-answers.mp4";
        video.Play();
        Run(0.05);
        using var silent = new SlowServer();
        video.Url = silent.Address + "/never-sent.mp4";
        video.Play();
        Run(0.05);
        // Five sources give one message each and no other event: a missing file, two files that
        // are no video, and two addresses that yield nothing.
        Assert.Equal(["视频文件不存在。", "这个文件不是可以播放的视频。", "这个文件不是可以播放的视频。", "视频放不出来，等一下再试试", "视频放不出来，等一下再试试"], told);
    }
}
