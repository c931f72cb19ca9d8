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

    readonly WorkLine line = new();
    PuppeteerSharp.IBrowser browser;
    IPage page;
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
    public void Load(string url) => line.Add(async () =>
    {
        if (browser is not { IsConnected: true }) await Start();
        await ClosePage();
        IPage opened = page = await browser.NewPageAsync();
        opened.Client.MessageReceived += (_, message) => Hear(opened, message.MessageID, message.MessageData);
        opened.Dialog += (_, asked) => asked.Dialog.Accept();
        await opened.Client.SendAsync("Page.setDownloadBehavior", new { behavior = "deny" });
        await opened.SetViewportAsync(size);
        await Watch(opened);
        _ = Navigate(opened, url);
    }, e => Broken?.Invoke(e.Message));

    async Task Start()
    {
        page = null;
        browser = await Puppeteer.LaunchAsync(new()
        {
            ExecutablePath = program,
            UserDataDir = profile,
            Headless = true,
            Args = ["--autoplay-policy=no-user-gesture-required", .. isSandboxed ? [] : (string[])["--no-sandbox"]],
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
        if (message != "Page.screencastFrame") return;
        // The empty tab looks like a page that is there, but a tap on it is lost.
        if (from.Url != "about:blank") Painted?.Invoke(data.GetProperty("data").GetBytesFromBase64());
        // The next picture comes only after this answer.
        int session = data.GetProperty("sessionId").GetInt32();
        OnPage(open => open.Client.SendAsync("Page.screencastFrameAck", new { sessionId = session }));
    }

    void OnPage(Func<IPage, Task> job) => line.Add(() => page == null ? Task.CompletedTask : job(page));

    public void Resize(int width, int height)
    {
        size = new() { Width = width, Height = height };
        OnPage(async open =>
        {
            await open.SetViewportAsync(size);
            // On a busy machine the picture of the new size may never come by itself.
            await Watch(open);
        });
    }

    public void Click(float x, float y) => OnPage(open => open.Mouse.ClickAsync((decimal)x, (decimal)y));

    public void Scroll(float x, float y, float distance) => OnPage(open =>
        open.Client.SendAsync("Input.dispatchMouseEvent", new { type = "mouseWheel", x, y, deltaX = 0, deltaY = distance }));

    public void Type(string text) => OnPage(open => open.Keyboard.SendCharacterAsync(text));
    public void Press(string key) => OnPage(open => open.Keyboard.PressAsync(key));

    public void Leave() => line.Add(ClosePage);

    Task ClosePage() => Interlocked.Exchange(ref page, null)?.CloseAsync() ?? Task.CompletedTask;

    public void Dispose() => line.Add(() => browser?.CloseAsync() ?? Task.CompletedTask).Wait(TimeSpan.FromSeconds(5));
}
