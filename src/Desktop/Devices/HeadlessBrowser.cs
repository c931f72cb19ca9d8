using System.Text.Json;
using Devices;
using PuppeteerSharp;

namespace Desktop;

/// <summary>An installed Chromium, Chrome or Edge without a window. It starts with the first page.</summary>
/// <param name="profile">A folder of its own, so that pages see nothing of the user's browsing.</param>
/// <param name="isSandboxed">Off only for tests, which may run as an administrator, where the sandbox refuses to start.</param>
public sealed class HeadlessBrowser(string program, string profile, bool isSandboxed = true) : Devices.IBrowser
{
    const int LoadFailed = -1;

    /// <summary>
    /// An address that only the app knows is told but not gone to: Chromium would ask, unseen, whether to open it with
    /// another program, and the page would lose the next tap.
    /// </summary>
    const string TellAddresses = """
        navigation.addEventListener('navigate', going => {
            const address = going.destination.url;
            if (/^(https?|file|blob|data|about):/.test(address)) return;
            going.preventDefault();
            tellAddress(address);
        });
        """;

    readonly WorkLine line = new();
    /// <summary>For what is done to the page: one that hangs must not hold up the next.</summary>
    WorkLine pageLine;
    PuppeteerSharp.IBrowser browser;
    IPage page;
    byte[] newest;
    int question;
    ViewPortOptions size = new() { Width = 800, Height = 600 };

    public event Action<byte[]> Painted;
    public event Action<string> Navigating, Broken;
    public event Action<int, string> Failed;

    /// <summary>Null when none is installed.</summary>
    public static string FindProgram()
    {
        string[] names = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "microsoft-edge"];
        string[] onMac = ["Google Chrome", "Microsoft Edge", "Chromium"];
        string[] onWindows = [@"Google\Chrome\Application\chrome.exe", @"Microsoft\Edge\Application\msedge.exe"];
        static IEnumerable<string> Folders(params string[] variables) => variables
            .SelectMany(variable => Environment.GetEnvironmentVariable(variable)?.Split(Path.PathSeparator) ?? [])
            .Where(Path.IsPathRooted);

        string[] places =
        [
            .. Folders("PATH").SelectMany(folder => names.Select(name => Path.Combine(folder, name))),
            .. onMac.Select(name => $"/Applications/{name}.app/Contents/MacOS/{name}"),
            .. Folders("ProgramFiles", "ProgramFiles(x86)", "LocalAppData")
                .SelectMany(folder => onWindows.Select(name => Path.Combine(folder, name))),
        ];
        return Array.Find(places, File.Exists);
    }

    /// <summary>Each page gets a fresh tab.</summary>
    public void Load(string url)
    {
        Leave();
        line.Add(() => Open(url), e => Broken?.Invoke(e.Message));
    }

    async Task Open(string url)
    {
        if (browser is not { IsConnected: true }) await Start();
        IPage opened = await browser.NewPageAsync();
        opened.Client.MessageReceived += (_, message) => Hear(opened, message.MessageID, message.MessageData);
        opened.Dialog += (_, asked) => asked.Dialog.Accept();
        await opened.Client.SendAsync("Page.setDownloadBehavior", new { behavior = "deny" });
        await opened.ExposeFunctionAsync("tellAddress", (string address) =>
        {
            if (opened == page) Navigating?.Invoke(address);
            return true;
        });
        await opened.EvaluateExpressionOnNewDocumentAsync(TellAddresses);
        await opened.SetViewportAsync(size);
        (page, pageLine) = (opened, new());
        _ = Navigate(opened, url);
    }

    /// <summary>The browser does not call its maker. In quotes, since all arguments are handed over as one line.</summary>
    const string NoCallsHome = "\"--host-resolver-rules="
        + "MAP accounts.google.com ~NOTFOUND, MAP update.googleapis.com ~NOTFOUND, MAP clients2.google.com ~NOTFOUND, "
        + "MAP content-autofill.googleapis.com ~NOTFOUND\"";

    async Task Start()
    {
        browser = await Puppeteer.LaunchAsync(new()
        {
            ExecutablePath = program,
            UserDataDir = profile,
            Headless = true,
            Args = ["--autoplay-policy=no-user-gesture-required", NoCallsHome, .. isSandboxed ? [] : (string[])["--no-sandbox"]],
            IgnoredDefaultArgs = ["--mute-audio", "--disable-popup-blocking"],
            // A port would let every program on the machine steer it.
            Pipe = true,
        });
    }

    /// <summary>The first picture comes at once, the others when something changes.</summary>
    static async Task Watch(IPage shown)
    {
        await shown.Client.SendAsync("Page.stopScreencast");
        await shown.Client.SendAsync("Page.startScreencast", new { format = "jpeg", quality = 90 });
    }

    /// <summary>Beside the line: a slow page must not hold up its own closing.</summary>
    async Task Navigate(IPage opened, string url)
    {
        try
        {
            if (await opened.GoToAsync(url) is { Ok: false } answer) Failed?.Invoke((int)answer.Status, answer.StatusText);
        }
        catch (PuppeteerException e)
        {
            if (opened == page) Failed?.Invoke(LoadFailed, e.Message);
        }
    }

    void Hear(IPage from, string message, JsonElement data)
    {
        if (from != page) return;
        if (message == "Page.frameRequestedNavigation") Navigating?.Invoke(data.GetProperty("url").GetString());
        // Not before: the empty tab would look like a page that is there. A page that has only just come may refuse.
        if (message is "Page.frameNavigated" or "Page.domContentEventFired" or "Page.loadEventFired") _ = Watch(from);
        if (message != "Page.screencastFrame") return;
        byte[] picture = data.GetProperty("data").GetBytesFromBase64();
        int answered = data.GetProperty("sessionId").GetInt32();
        // Pictures pass each other on their way, and the browser drops those that come while two are under way. So it is
        // asked anew until the first answer shows nothing new: then the page rests, and this is how it looks.
        bool isAtRest = answered != question && picture.AsSpan().SequenceEqual(newest);
        (newest, question) = (picture, answered);
        if (!isAtRest) _ = Watch(from);
        Painted?.Invoke(picture);
    }

    void OnPage(Func<IPage, Task> job) => line.Add(() =>
    {
        if (page is { } open) pageLine.Add(() => job(open));
        return Task.CompletedTask;
    });

    public void Resize(int width, int height)
    {
        size = new() { Width = width, Height = height };
        OnPage(open => open.SetViewportAsync(size));
    }

    public void Click(float x, float y) => OnPage(open => open.Mouse.ClickAsync((decimal)x, (decimal)y));

    public void Scroll(float x, float y, float distance) => OnPage(open =>
        open.Client.SendAsync("Input.dispatchMouseEvent", new { type = "mouseWheel", x, y, deltaX = 0, deltaY = distance }));

    public void Type(string text) => OnPage(open => open.Keyboard.SendCharacterAsync(text));
    public void Press(string key) => OnPage(open => open.Keyboard.PressAsync(key));

    public void Leave()
    {
        // At once, so that nothing more is heard of it, and in its turn, for it may not be open yet.
        _ = ClosePage();
        line.Add(ClosePage);
    }

    Task ClosePage() => Interlocked.Exchange(ref page, null)?.CloseAsync() ?? Task.CompletedTask;

    public void Dispose()
    {
        Leave();
        line.Add(() => browser?.CloseAsync() ?? Task.CompletedTask).Wait(TimeSpan.FromSeconds(5));
    }
}
