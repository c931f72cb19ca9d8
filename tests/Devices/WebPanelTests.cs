using CSAppScripts;
using Desktop;
using Devices;
using Games;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Devices;

[Collection("stage")]
public sealed class WebPanelTests : IClassFixture<Classroom>, IDisposable
{
    readonly Classroom room;

    public WebPanelTests(Classroom room)
    {
        this.room = room;
        room.Enter();
        ScreenResolution.setOrientation(false);
        room.Child.Wait(1);
    }

    /// <summary>
    /// Runs after each test. The panels are closed while the web view and the browser are still
    /// there; both of these are static and would otherwise reach the next test.
    /// </summary>
    public void Dispose()
    {
        foreach (UniWebPanel panel in SceneObject.FindComponents<UniWebPanel>()) panel.Close();
        EngineObject.DestroyNow(UniWebViewTest.m_webView.Object);
        HostDevices.Browser = null;
    }

    void Step() => room.Child.Wait(StageFixture.Frame);

    sealed class MadeBrowser : IBrowser
    {
        public string Url;
        public (int, int) Size;
        public readonly List<string> Written = [];

        public event Action<string> Navigating;
        /// <summary>
        /// This event and the next two are never raised here; empty accessors satisfy the interface
        /// without an unused field.
        /// </summary>
        public event Action<string> Broken { add { } remove { } }
        public event Action<byte[]> Painted { add { } remove { } }
        public event Action<int, string> Failed { add { } remove { } }

        /// <summary>
        /// Plays a page that follows a link. It needs a subscriber, since the event is raised
        /// without a null check.
        /// </summary>
        public void GoTo(string address) => Navigating(address);
        public void Load(string url) => Url = url;
        public void Leave() => Url = null;
        public void Resize(int width, int height) => Size = (width, height);
        public void Click(float x, float y) { }
        public void Scroll(float x, float y, float distance) => Written.Add($"{distance:0}");
        public void Type(string text) => Written.Add(text);
        public void Press(string key) => Written.Add($"<{key}>");
        public void Dispose() { }
    }

    static UniWebPanel NewPanel()
    {
        var panel = MainAssetsManager.LoadGo("Prefabs/Panels/Web", CSAppScripts.ScriptApi.Screens.canvas().Transform).Get<UniWebPanel>();
        panel.Init();
        return panel;
    }

    [Fact]
    public void The_page_sizes_and_closes_the_panel_that_opened_it()
    {
        MadeBrowser browser = new();
        HostDevices.Browser = browser;
        UniWebPanel first = NewPanel(), second = NewPanel();
        (int, int) window = (Platform.ScreenWidth - 624, Platform.ScreenHeight - 90);
        // The later panel takes its turn first, so each must answer its own page and not simply
        // the one made last.
        foreach (UniWebPanel panel in (UniWebPanel[])[second, first])
        {
            panel.OpenUrl("");
            Assert.EndsWith("/UniWebTestHtml.html", browser.Url);
            foreach (var (address, size) in new[]
            {
                ("baiduboxapp://screen", window),
                ("baiduboxapp://screen?full_screen=1", (Platform.ScreenWidth, Platform.ScreenHeight)),
                ("https://close/", (Platform.ScreenWidth, Platform.ScreenHeight)),
                ("baiduboxapp://screen?a=b&full_screen=2", window),
            })
            {
                browser.GoTo(address);
                Step();
                Assert.Equal((size, true), (browser.Size, panel.Object.Active));
            }
            browser.GoTo("baiduboxapp://close");
            Step();
            Assert.Equal((null, false), (browser.Url, panel.Object.Active));
        }

        // A file address is not loaded, and the panel does not stay open.
        first.OpenUrl("file:///etc/passwd");
        Assert.Equal((null, false), (browser.Url, first.Object.Active));
    }

    [Fact]
    public void A_page_takes_the_wheel_and_once_tapped_what_is_written()
    {
        MadeBrowser browser = new();
        HostDevices.Browser = browser;
        UniWebPanel panel = NewPanel();
        panel.OpenUrl("");
        Step();
        // Feeds key down, text and key up before a single step, as one stroke. A null text is for
        // a key that writes nothing, such as Return.
        void Write(string key, string text)
        {
            Keys.Feed(key, true);
            if (text != null) Keys.FeedText(text);
            Keys.Feed(key, false);
            Step();
        }
        // Before the page is tapped, typing is not passed on: no b is in the list below.
        Write("B", "b");
        Tap(new(Platform.ScreenWidth / 2f, Platform.ScreenHeight / 2f));
        Write("A", "啊a");
        Write("Return", null);
        PointerDispatcher.Current.TurnWheel(new(Platform.ScreenWidth / 2f, Platform.ScreenHeight / 2f), new(0, 110));
        Assert.Equal(["啊a", "<Enter>", "110"], browser.Written);
        panel.Close();
        Assert.False(Keys.TextWanted);
    }

    void Tap(Vector2 point)
    {
        Touches.Feed(0, point, TouchPhase.Began);
        room.Child.Wait(0.05f);
        Touches.Feed(0, point, TouchPhase.Ended);
        room.Child.Wait(0.05f);
    }

    [Fact]
    public void Without_a_browser_the_page_opens_outside()
    {
        List<string> opened = [];
        Platform.AddressOpener = opened.Add;
        UniWebPanel panel = NewPanel();
        panel.OpenUrl("https://example.invalid/#/page");
        Step();
        // With no browser set, the whole address, fragment included, goes to the opener and the
        // panel closes.
        Assert.Equal(["https://example.invalid/#/page"], opened);
        Assert.False(panel.Object.Active);
    }

    [NeedsFact("chromium")]
    public void A_real_page_is_drawn_tapped_and_written_in()
    {
        using HeadlessBrowser browser = new(HeadlessBrowser.FindProgram(), Platform.DataFolder + "/browser", isSandboxed: false);
        HostDevices.Browser = browser;
        room.Service.AddFolder("pages", Platform.PackagedFolder);
        UniWebPanel panel = NewPanel();
        panel.OpenUrl(room.Service.Address + "/pages/UniWebTestHtml.html");

        void AwaitPage(int width, Func<Color32, bool> isMeant)
        {
            // On the uppermost link, beside its text.
            bool IsDrawn() => panel.Object.GetInChildren<RawImage>().Texture is { } page && page.Width == width
                && isMeant(page.GetPixels()[(page.Height / 2 + 60) * page.Width + page.Width / 2 - 140]);
            // The width tells the resized page from the earlier picture, which may still be shown.
            MachineTests.Await(Step, IsDrawn);
        }

        // The links stand below each other in the middle: blue for the whole screen and for the window, orange to close.
        void TapLink(int fromTop, int pageWidth)
        {
            AwaitPage(pageWidth, color => color.r < 128);
            room.TakePicture($"page-{pageWidth}");
            // Links are 112 apart: number 0 is tapped 60 above the middle, number 2 at 60 - 224,
            // which is 164 below it.
            Tap(new(Platform.ScreenWidth / 2f - 140, Platform.ScreenHeight / 2f - fromTop * 112 + 60));
        }
        TapLink(0, Platform.ScreenWidth - 624);
        TapLink(2, Platform.ScreenWidth);
        MachineTests.Await(Step, () => !panel.Object.Active);

        string folder = Directory.CreateDirectory(Platform.DataFolder + "/written").FullName;
        // A tap on this page sends its script into an endless loop; the panel must still close and
        // the browser load the next page.
        File.WriteAllText(folder + "/endless.html", "<body style='background:lime' onmousedown='for (;;);'>");
        // Submitting the form navigates to the close address, which carries the written text as q.
        File.WriteAllText(folder + "/page.html", "<body style='margin:0'><form action='baiduboxapp://close'>"
            + "<input name=q style='width:100vw;height:90vh;background:red'></form>");
        room.Service.AddFolder("written", folder);
        string sent = "";
        browser.Navigating += address => sent = Uri.UnescapeDataString(address);
        panel.OpenUrl(room.Service.Address + "/written/endless.html");
        AwaitPage(Platform.ScreenWidth - 624, color => color.g > 200 && color.r < 50);
        Tap(new(Platform.ScreenWidth / 2f, Platform.ScreenHeight / 2f));
        panel.Close();
        panel.OpenUrl(room.Service.Address + "/written/page.html");
        AwaitPage(Platform.ScreenWidth - 624, color => color.r > 200 && color.g < 50);
        Tap(new(Platform.ScreenWidth / 2f, Platform.ScreenHeight / 2f));
        Keys.FeedText("小星星 a");
        Step();
        Keys.Feed("Backspace", true);
        Keys.Feed("Return", true);
        MachineTests.Await(Step, () => sent != "");
        // Backspace has taken the a away. The space left at the end is a plus in form encoding,
        // which UnescapeDataString does not turn back.
        Assert.Equal("baiduboxapp://close?q=小星星+", sent);
    }
}
