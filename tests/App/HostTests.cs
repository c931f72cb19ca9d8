/*
 * Checks the bridge between the app and the program that hosts it, in both directions. Messages go
 * in through NativeBridgeHelper.Receive and come out as events or upload endings on a later stage
 * step; calls go out through NativeBridgeHelper.Host, here either a silent recorder or the
 * desktop's host. Tests of the bridge alone use a bare AppWorld, while those that send files to
 * the sample service run the whole app signed in. Host, AddressOpener and AppId are static, so a
 * test sets those it relies on after making its world.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;
using Tests.Web;
using Xunit;

namespace Tests.App;

/// <summary>
/// xUnit runs the tests of one collection one after another, which the static stage, host and
/// preferences call for.
/// </summary>
[Collection("stage")]
public class HostTests
{
    /// <summary>
    /// With the instrument set to 5, "0-12-5" passes and "0-12-3" does not, so a third part has to
    /// match the instrument; "0-12" has none and passes too. Both send "RequiredCourse,_12",
    /// without the third part. Progress 100 is passed on, while 101 and "soon" leave heard at null.
    /// </summary>
    [Theory]
    [InlineData("onMessageClick", "0-12", "ChangeViewFromHomePanel", "RequiredCourse,_12")]
    [InlineData("onMessageClick", "0-12-5", "ChangeViewFromHomePanel", "RequiredCourse,_12")]
    [InlineData("onMessageClick", "0-12-3", "ChangeViewFromHomePanel", null)]
    [InlineData("onMessageClick", "nonsense", "ChangeViewFromHomePanel", null)]
    [InlineData("onDownloadApkProgress", "100", "OnDownloadAppProgress", "100")]
    [InlineData("onDownloadApkProgress", "101", "OnDownloadAppProgress", null)]
    [InlineData("onDownloadApkProgress", "soon", "OnDownloadAppProgress", null)]
    [InlineData("onShared", "12", "onShared", "12")]
    [InlineData("onShared", "", "onShared", null)]
    [InlineData("openStage", "x", "ONURLCALL", "x")]
    public void What_the_host_says_becomes_an_event_on_a_later_frame(string message, string text, string sent, string expected)
    {
        using AppWorld world = new(false);
        ApplicationData.Instance.instrumentTypeInt = 5;
        string heard = null;
        CEventManager.Instance.Register(sent, a => heard = CString.ToStr(a));
        NativeBridgeHelper.Receive(message, text);
        // Receive may only queue the message: a handler run inside the host's own call would have
        // filled heard before the step.
        Assert.Null(heard);
        world.Stage.Step();
        Assert.Equal(expected, heard);
        CEventManager.Instance.UnRegister(sent);
    }

    /// <summary>
    /// Answers null and reports no ending of its own, so an upload stays open until the test hands
    /// in the callback message.
    /// </summary>
    sealed class QuietHost : IHost
    {
        public readonly List<string> Called = [];
        public object Call(string method, object[] arguments)
        {
            Called.Add(method);
            return null;
        }
    }

    [Fact]
    public void An_upload_ends_once_whichever_name_the_host_gives_it()
    {
        using AppWorld world = new(false);
        QuietHost host = new();
        NativeBridgeHelper.Host = host;
        string file = Path.GetFullPath(Path.Combine(world.Folder, "song.mp3"));
        File.WriteAllText(file, "la");
        List<string> ends = [];
        void Upload(string there) =>
            NativeBridgeHelper.UploadToCDN(
                file, there, "secret", this, (isSuccess, path) => ends.Add($"{isSuccess} {Path.GetFileName(path)}"));

        // The second request names the same file while the first is still open, so the host is
        // asked to upload once and one ending is heard for both.
        Upload("a/1");
        Upload("a/2");
        Assert.Single(host.Called, "uploadVideo");
        Assert.True(NativeBridgeHelper.IsUploadToCDNing(file));
        // The first message ends the upload by its key, with 1 for success. The repeat, and the
        // one that names the file's path with 0, find nothing open and add no ending.
        foreach (string text in new[] { "a/1▅1", "a/1▅1", file + "▅0" }) NativeBridgeHelper.Receive("onQiniuUploadCallback", text);
        world.Stage.Step();
        Assert.Equal(["True song.mp3"], ends);

        // An ended upload does not block a new one of the same file and key. This time the ending
        // comes under the file's path, and 0 gives False.
        Upload("a/1");
        NativeBridgeHelper.Receive("onQiniuUploadCallback", file + "▅0");
        world.Stage.Step();
        // A missing file fails inside the call itself: no step lies between it and the comparison.
        NativeBridgeHelper.UploadToCDN(file + ".gone", "a/3", "secret", this, (isSuccess, _) => ends.Add("missing " + isSuccess));
        Assert.Equal(["True song.mp3", "False song.mp3", "missing False"], ends);
        Assert.DoesNotContain(world.Log, l => l.Contains("secret"));
    }

    [Fact]
    public void The_desktop_sends_files_to_the_service_and_tells_when_it_has_them()
    {
        using AppRun app = new AppRun().SignedIn();
        NativeBridgeHelper.Host = new Desktop.DesktopHost(null);
        string file = Path.Combine(app.World.Folder, "song.mp3");
        File.WriteAllText(file, "la la");
        string key = null, token = null;
        StgComm.APIRequest.Create().Send(StgComm.APIRequest.kHttpMethodGET, "upload/token", null, (_, _, text) =>
            (key, token) = (JsonReading.Parse(text).At("data").Text("key"), JsonReading.Parse(text).At("data").Text("token")));
        app.World.Until(() => token != null);

        List<bool> ends = [];
        // A wrong token has to end in false. That ending is awaited first, because a second upload
        // of a file still on its way would not start one of its own.
        NativeBridgeHelper.UploadToCDN(file, key, "wrong", this, (isSuccess, _) => ends.Add(isSuccess));
        app.World.Until(() => ends.Count == 1);
        // The line is gone for a moment.
        app.Service.Faults.Next("storage", SampleService.Fault.Drop, 2);
        // Tries lost to the fault must not be reported as the ending: the callback is heard once,
        // with true.
        NativeBridgeHelper.UploadToCDN(file, key, token, this, (isSuccess, _) => ends.Add(isSuccess));
        app.World.Until(() => ends.Count == 2);
        Assert.Equal([false, true], ends);
        Assert.Equal("la la", File.ReadAllText(Path.Combine(app.Service.Store.UploadFolder, key)));
    }

    /// <summary>
    /// One Take meets two silent places in turn: first the call for a token, left by the overlay's
    /// Stop button, then the storage, left by the one on the waiting sign.
    /// </summary>
    [Fact]
    public void Whoever_waits_no_longer_for_a_silent_service_is_back_at_once_and_can_send_the_film_again()
    {
        using AppRun app = new AppRun().SignedIn();
        NativeBridgeHelper.Host = new Desktop.DesktopHost(null);
        string file = Path.Combine(app.World.Folder, "film.mp4");
        File.WriteAllText(file, "a film");
        var take = new Take(file);
        List<UploadOutcome> ends = [];
        void Upload() => take.UploadBehindToast(new UploadPlan(this) { TokenFields = [], Speaks = false }, 2, ends.Add);

        // No game is opened here to bring the overlay, so the test puts a copy under the canvas
        // itself.
        var template = CSGames.LittleGameAssetsTools.Load<SceneObject>(CSGames.LittleGameBase.UploadOverlay);
        SceneObject overlay = EngineObject.Copy(template, SceneObject.Find("Canvas").Transform);
        Transform wait = SystemTipsUI.GetInstance().root.Find("tipsWait");
        foreach ((string silent, Transform sign) in new[] { (UploadChain.TokenCall, overlay.Transform), ("storage", wait) })
        {
            app.Service.Faults.Next(silent, SampleService.Fault.Hold);
            Upload();
            // A frame would wait for the answer too.
            while (!SpinWait.SpinUntil(() => app.Service.Journal.For(silent).Length > 0, 200)) app.World.Stage.Step();
            Assert.True(take.IsBusy);
            Assert.True(wait.Find("Stop").Object.ActiveInScene);
            sign.Find("Stop").Get<Button>().Clicked.Raise();
            app.World.Stage.Steps(2);
            // The Take has to be free while the answer is still held; releasing it earlier would
            // let an ordinary ending satisfy this check.
            Assert.False(take.IsBusy);
            app.Service.Faults.Release();
        }
        Upload();
        app.World.Until(() => !take.IsBusy);
        // Comparing the whole list also shows that the answers released late add no outcome of
        // their own.
        Assert.Equal([UploadOutcome.NoToken, UploadOutcome.Failed, UploadOutcome.Uploaded], ends);
    }

    [Fact]
    public void A_film_is_not_sent_to_a_place_that_ran_out_while_its_answer_was_lost()
    {
        using AppRun app = new AppRun().SignedIn();
        NativeBridgeHelper.Host = new Desktop.DesktopHost(null);
        string file = Path.Combine(app.World.Folder, "film.mp4");
        File.WriteAllText(file, "a film");
        UploadOutcome Send()
        {
            // Nullable, so that waiting ends on whichever outcome comes, even one equal to the
            // enum's default.
            UploadOutcome? end = null;
            new Take(file).Upload(new UploadPlan(this) { TokenFields = [], Speaks = false }, outcome => end = outcome);
            app.World.Until(() => end != null);
            return end.Value;
        }
        app.Service.Faults.Next(UploadChain.TokenCall, SampleService.Fault.Cut, -1);
        Assert.Equal(UploadOutcome.NoToken, Send());
        app.Service.Faults.Clear();
        app.World.Stage.Step(3600);
        SampleService.Store service = app.Service.Store;
        // Voids the token of each recording the service holds. The next Send still has to end in
        // Uploaded, so it cannot rest on a token handed out before.
        foreach (SampleService.Recording work in service.Recordings)
            service.Remember(() => service.UploadTokens[work.Key] = null);
        Assert.Equal(UploadOutcome.Uploaded, Send());
    }

    /// <summary>
    /// An address without a query gets "?t=", one that has "?b=1" gets "&amp;t=", and one with a
    /// "#" part stays as it was. A file path or a program name never reaches the opener, so got
    /// stays null.
    /// </summary>
    [Theory]
    [InlineData("https://example.org/a", "https://example.org/a?t=")]
    [InlineData("https://example.org/a?b=1", "https://example.org/a?b=1&t=")]
    [InlineData("https://example.org/#/page", "https://example.org/#/page")]
    [InlineData("file:///etc/passwd", null)]
    [InlineData("calc.exe", null)]
    public void Pages_open_only_when_they_are_pages(string url, string opened)
    {
        using AppWorld world = new(false);
        NativeBridgeHelper.Host = new Desktop.DesktopHost(null);
        string got = null;
        Platform.AddressOpener = u => got = u;
        NativeBridgeHelper.OpenURL(url);
        // Only the start is compared, since the value after "t=" is not fixed here.
        if (opened == null) Assert.Null(got);
        else Assert.StartsWith(opened, got);
    }

    [Fact]
    public void The_edition_the_instrument_and_the_delay_are_remembered()
    {
        using AppWorld world = new(false);
        Assert.Equal(("none", Appersion.StandardEdition),
            (ApplicationData.Instance.instrumentTypeString, ApplicationData.Instance.appType));
        ApplicationData.Instance.saveAudioDelayTime(0.12f);
        ApplicationData.Instance.instrumentType = InstrumentType.ukulele;
        Preferences.Save();
        // Starting the world again makes the values come from the saved preferences and not from
        // memory.
        world.Start();
        Assert.Equal((InstrumentType.ukulele, 0.12f),
            (ApplicationData.Instance.instrumentType, ApplicationData.Instance.android_audio_delay));

        // 2.5 is not accepted as a delay: after the restart neither it nor the earlier 0.12 comes
        // back, but -1.
        ApplicationData.Instance.saveAudioDelayTime(2.5f);
        Preferences.Save();
        world.Start();
        Platform.AppId = "org.school.music";
        Assert.Equal((-1f, Appersion.InstitutionEdition), (ApplicationData.Instance.android_audio_delay, ApplicationData.Instance.appType));
    }
}
