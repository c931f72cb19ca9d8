using Devices;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>What a page tells the app by going to an address such as "baiduboxapp://screen?full_screen=1".</summary>
public sealed record UniWebViewMessage(string Path, Dictionary<string, string> Args);

/// <summary>A web page inside a rectangle of the screen. The machine's browser draws it, and gets the taps.</summary>
public sealed class UniWebView : Component
{
    readonly HashSet<string> schemes = ["appview"];
    IBrowser browser;
    UiRect reference;
    WebSurface surface;
    /// <summary>The newest picture, while it waits to be decoded.</summary>
    byte[] painted;
    bool isDecoding;

    public Action<UniWebView, UniWebViewMessage> OnMessageReceived;
    public Action<UniWebView, int, string> OnPageErrorReceived;
    /// <summary>There is no browser that could draw the page.</summary>
    public Action<UniWebView> OnUnavailable;

    public string Url { get; private set; }
    public bool IsShown => surface != null && surface.Object.Active;
    public Vector2 FrameScale { get; set; } = Vector2.one;
    /// <summary>Where the page lies, in pixels of the device.</summary>
    public Rect Frame { get; private set; }

    public UiRect ReferenceRect
    {
        get => reference;
        set
        {
            if (surface != null) Destroy(surface.Object);
            reference = value;
            surface = WebSurface.Fill(value);
            UpdateFrame();
        }
    }

    public void AddUrlScheme(string scheme) => schemes.Add(scheme);

    public void UpdateFrame()
    {
        if (reference == null) return;
        Camera camera = reference.Object.GetInParents<Canvas>() is ISorted canvas ? canvas.OnlyCamera : null;
        Vector2 OnScreen(Vector2 local)
        {
            Vector2 point = UiSpace.WorldToScreen(camera, reference.ToWorldPoint(local));
            return new(point.x * FrameScale.x, point.y * FrameScale.y);
        }

        Rect area = reference.LocalRect;
        Vector2 low = OnScreen(new(area.x, area.y)), high = OnScreen(new(area.x + area.width, area.y + area.height));
        Frame = new Rect(low.x, low.y, high.x - low.x, high.y - low.y);
        surface.PageSize = new Vector2(MathF.Max(1, MathF.Round(Frame.width)), MathF.Max(1, MathF.Round(Frame.height)));
        browser?.Resize((int)surface.PageSize.x, (int)surface.PageSize.y);
    }

    public void Load(string url)
    {
        Url = url;
        if (browser == null && HostDevices.Browser != null) Listen(HostDevices.Browser);
        if (browser == null)
        {
            HostDevices.BringHome(this, GiveUp);
            return;
        }
        UpdateFrame();
        browser.Load(url);
    }

    public void Show()
    {
        if (surface != null) surface.Object.Active = true;
    }

    public void Hide()
    {
        if (surface != null) surface.Object.Active = false;
        browser?.Leave();
    }

    void Listen(IBrowser found)
    {
        browser = found;
        browser.Painted += picture => HostDevices.BringHome(this, () => Decode(picture));
        browser.Navigating += address => HostDevices.BringHome(this, () => Hear(address));
        browser.Failed += (code, reason) => HostDevices.BringHome(this, () => OnPageErrorReceived?.Invoke(this, code, reason));
        browser.Broken += reason => HostDevices.BringHome(this, () =>
        {
            Platform.Log(LogKind.Warning, "The browser can't be used: " + reason);
            GiveUp();
        });
    }

    void GiveUp()
    {
        if (IsShown) OnUnavailable?.Invoke(this);
    }

    /// <summary>Pictures that come faster than they are decoded are skipped, but never the last one.</summary>
    void Decode(byte[] picture)
    {
        painted = picture;
        if (isDecoding || picture == null || !IsShown) return;
        (isDecoding, painted) = (true, null);
        BackgroundWork.Fetch(() => Texture.Decode(picture), (texture, _) =>
        {
            isDecoding = false;
            if (texture != null && IsShown) surface.Show(texture);
            Decode(painted);
        });
    }

    void Hear(string address)
    {
        if (!IsShown || !Uri.TryCreate(address, UriKind.Absolute, out Uri uri) || !schemes.Contains(uri.Scheme)) return;
        Dictionary<string, string> arguments = [];
        foreach (string pair in uri.Query.TrimStart('?').Split('&', StringSplitOptions.RemoveEmptyEntries))
            if (pair.Split('=', 2) is [string key, string value]) arguments[Uri.UnescapeDataString(key)] = Uri.UnescapeDataString(value);
        OnMessageReceived?.Invoke(this, new((uri.Host + uri.AbsolutePath).Trim('/'), arguments));
    }
}
