/*
 * Runs host services through the app's own callers: position, audio playlist and web proxy. Each
 * test first puts a made device or the app's local service in place, then lets stage time pass
 * until the answer is there. Devices and audio player are reached through static members, so they
 * must be set before the call that uses them.
 */
using CSAppScripts;
using Devices;
using StgUtils;
using Tests.App;
using Xunit;

namespace Tests.Devices;

[Collection("stage")]
public class HostServiceTests
{
    /// <summary>
    /// Start goes straight to the given status, and Stop ends in Stopped, which the test reads at
    /// the end to see that the service was released.
    /// </summary>
    sealed class MadeLocation(LocationStatus end) : ILocationService
    {
        public bool IsEnabledByUser => end != LocationStatus.Stopped;
        public LocationStatus Status { get; private set; }
        public LocationReading LastReading => new(31.25, 121.5, 4, 50, 0, 0);
        public void Start() => Status = end;
        public void Stop() => Status = LocationStatus.Stopped;
    }

    [Theory]
    [InlineData(LocationStatus.Running, 31.25f, 0)]
    [InlineData(LocationStatus.Stopped, 0, 0)]
    [InlineData(LocationStatus.Failed, 0, 0)]
    [InlineData(LocationStatus.Initializing, 0, 20)]
    public void The_position_is_told_or_zero_and_the_service_ends(LocationStatus end, float latitude, int seconds)
    {
        using StageFixture stage = new();
        HostDevices.Location = new MadeLocation(end);
        float? told = null;
        CGPS.GetUserPosi(CMono.mono, (north, _) => told = north);
        stage.RunUntil(() => told != null, 25);
        // Only Initializing never settles and costs 20 seconds; the limit of 25 above leaves room
        // for that. Adding 0.1 keeps a clock of 19.95 from being cut to 19.
        Assert.Equal((latitude, seconds), (told.Value, (int)(stage.Now + 0.1)));
        Assert.Equal(LocationStatus.Stopped, HostDevices.Location.Status);
    }

    [Fact]
    public void A_playlist_goes_from_song_to_song_and_tells_of_a_broken_one()
    {
        using AppRun app = new();
        var card = MusicEngine.Audio.ManualAudioDevice.Install();
        MixerOutput.Attach(app.World.Stage.Loop);
        string song = Directory.GetFiles(AppRun.Content + "/Audio", "*.*", SearchOption.AllDirectories)
            .MinBy(file => new FileInfo(file).Length);
        app.Service.AddFolder("songs", Path.GetDirectoryName(song));
        string folder = app.Service.Address + "/songs/";
        List<string> heard = [];
        // Settles background work and moves the sound card by one frame at each check, so the
        // music keeps step with the stage.
        void Play(Func<bool> until) => app.World.Stage.RunUntil(() =>
        {
            BackgroundWork.Settle();
            card.Advance(StageFixture.Frame);
            return until();
        });

        // Set before Create, this one must stay silent: its text would break the comparison of the
        // whole list below.
        AIAudioPlayer.SetOnPlayStateChanged(_ => heard.Add("set too early"));
        AIAudioPlayer.Create($$"""[{"id":7,"url":"{{folder}}{{Path.GetFileName(song)}}"},{"id":8,"url":"{{folder}}missing.mp3"}]""");
        AIAudioPlayer.SetOnCompletionCallback(() => heard.Add("end"));
        AIAudioPlayer.SetIndexChangedCallback(index => heard.Add($"song {index}"));
        AIAudioPlayer.SetOnErrorCallback((code, _) => heard.Add($"error {code}"));
        AIAudioPlayer.Play();
        AIAudioPlayer.Pause();
        double later = app.World.Stage.Now + 5;
        Play(() => app.World.Stage.Now > later);
        Assert.Equal((7, false, 1), (AIAudioPlayer.GetCurrentId(), AIAudioPlayer.IsPlaying(), heard.Count));

        AIAudioPlayer.Play();
        Play(() => !AIAudioPlayer.IsPlaying());
        Assert.Equal(["song 0", "end", "song 1", "error 2"], heard);
    }

    [Fact]
    public void Web_calls_go_through_the_proxy_that_the_host_names()
    {
        using AppRun app = new();
        NativeBridgeHelper.Receive("setHTTPProxy", app.Service.Address);
        app.Frames(1);
        // Names under .invalid never resolve, so the call can finish only by way of the proxy.
        WebCall call = new("GET", "http://far-away.invalid/v1/asset_boudle_info");
        call.SendAndWait();
        Assert.Equal(WebState.Finished, call.State);
    }
}
