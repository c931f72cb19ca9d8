namespace StageEngine;

public enum PlatformCode { MacEditor = 0, Mac = 1, Windows = 2, WindowsEditor = 7, Phone = 8, Android = 11 }
public enum NetworkKind { None, Carrier, Local }
public enum LogKind { Error, Assert, Warning, Log, Exception }

/// <summary>What the code may ask of the device. The window or a test sets the values.</summary>
public static class Platform
{
    static int orientation, deviceOrientation;
    static bool followsDevice;

    public static PlatformCode Code { get; set; }
    public static int ScreenWidth { get; private set; }
    public static int ScreenHeight { get; private set; }
    /// <summary>The picture has a new size.</summary>
    public static event Action ScreenChanged;

    public static void SetScreen(int width, int height)
    {
        if (width == ScreenWidth && height == ScreenHeight) return;
        (ScreenWidth, ScreenHeight) = (width, height);
        ScreenChanged?.Invoke();
    }

    /// <summary>
    /// The screen's side: 1 upright, 2 upside down, 3 landscape left, 4 landscape right. Setting it turns the device at once;
    /// setting 5 lets the screen follow the device to the sides that are allowed.
    /// </summary>
    public static int Orientation
    {
        get => orientation;
        set
        {
            followsDevice = value == 5;
            if (followsDevice) value = MayTurnTo(deviceOrientation) ? deviceOrientation : AutoRotatesToLandscape ? 3 : 1;
            TurnScreen(deviceOrientation = value);
        }
    }

    /// <summary>How the device is held, in the same numbers.</summary>
    public static int DeviceOrientation
    {
        get => deviceOrientation;
        set
        {
            deviceOrientation = value;
            if (followsDevice && MayTurnTo(value)) TurnScreen(value);
        }
    }

    public static bool AutoRotatesToPortrait { get; set; }
    public static bool AutoRotatesToLandscape { get; set; }

    static bool MayTurnTo(int side) => side is 1 or 2 ? AutoRotatesToPortrait : side is 3 or 4 && AutoRotatesToLandscape;

    static void TurnScreen(int side)
    {
        orientation = side;
        if (side is 1 or 2 && ScreenWidth > ScreenHeight || side is 3 or 4 && ScreenWidth < ScreenHeight)
            SetScreen(ScreenHeight, ScreenWidth);
    }

    /// <summary>10 English, 40 simplified Chinese, 42 not determined.</summary>
    public static int SystemLanguage { get; set; }

    public static Rect SafeArea => new(0, 0, ScreenWidth, ScreenHeight);
    public static float Dpi { get; set; }
    public static string DeviceModel { get; set; }
    public static string DeviceName { get; set; }
    /// <summary>Each installation has one of its own, which tells nothing about the computer.</summary>
    public static string DeviceId
    {
        get
        {
            const string key = "device-id";
            if (Preferences.GetText(key) == "")
            {
                Preferences.Set(key, $"{Guid.NewGuid()}");
                Preferences.Save();
            }
            return Preferences.GetText(key);
        }
    }
    public static string SystemText { get; set; }
    public static string AppId { get; set; }
    public static string AppVersion { get; set; }
    public static string ProductName { get; set; }
    /// <summary>Where the app keeps its files ("sandbox"). Null keeps everything in memory.</summary>
    public static string DataFolder { get; set; }
    /// <summary>Files that ship with the program ("streaming assets").</summary>
    public static string PackagedFolder { get; set; }
    public static int MemoryMegabytes { get; set; }
    public static int ProcessorCount { get; set; }
    public static NetworkKind Network { get; set; }
    public static bool NeverSleep { get; set; }
    public static bool MultiTouch { get; set; }
    /// <summary>While it is off, only exceptions are logged.</summary>
    public static bool LogEnabled { get; set; } = true;
    /// <summary>While it is off, information and warnings are left out.</summary>
    public static bool LogsPlainLines { get; set; } = true;

    static string clipboard;
    public static string Clipboard
    {
        get => ClipboardReader == null ? clipboard : ClipboardReader();
        set
        {
            clipboard = value ?? "";
            ClipboardWriter?.Invoke(clipboard);
        }
    }
    /// <summary>The system's own clipboard, installed by the program.</summary>
    public static Func<string> ClipboardReader { get; set; }
    public static Action<string> ClipboardWriter { get; set; }

    public static event Action LowMemory;
    public static void RaiseLowMemory() => LowMemory?.Invoke();

    /// <summary>Text, stack (built only when read) and kind, on the thread that logged.</summary>
    public static event Action<string, Func<string>, LogKind> Logged;

    [ThreadStatic] static bool isLogging;

    public static void Log(LogKind kind, string text, Exception exception = null)
    {
        if (isLogging || Logged == null) return;
        System.Diagnostics.StackTrace here = exception == null && kind != LogKind.Log ? new(1, true) : null;
        Log(kind, text, () => exception?.ToString() ?? here?.ToString() ?? "");
    }

    /// <summary>While <see cref="Logged"/> is told of a <see cref="Note"/>.</summary>
    [field: ThreadStatic]
    public static bool IsNote { get; private set; }

    /// <summary>What is to stand among the errors of every log, so that it is found at once, though nothing is wrong.</summary>
    public static void Note(string text)
    {
        IsNote = true;
        try { Log(LogKind.Error, text, () => ""); }
        finally { IsNote = false; }
    }

    /// <summary>For callers that know the stack already.</summary>
    public static void Log(LogKind kind, string text, Func<string> stack)
    {
        // A listener that logs, or fails, is not told about it.
        if (isLogging || Logged == null || !LogEnabled && kind != LogKind.Exception) return;
        if (!LogsPlainLines && kind is LogKind.Log or LogKind.Warning) return;
        isLogging = true;
        try { Logged(text, stack, kind); }
        catch (Exception e) { Console.Error.WriteLine($"A log listener failed: {e}"); }
        finally { isLogging = false; }
    }

    /// <summary>Opens addresses in the user's browser; installed by the program.</summary>
    public static Action<string> AddressOpener { get; set; }
    public static void OpenAddress(string url)
    {
        // The system would start programs for other addresses.
        bool isPage = Uri.TryCreate(url, UriKind.Absolute, out Uri uri) && uri.Scheme is "http" or "https";
        if (!isPage) Log(LogKind.Warning, $"This is no web page: {url}");
        else if (AddressOpener != null) AddressOpener(url);
        else Log(LogKind.Warning, $"Nothing here can open {url}");
    }

    /// <summary>The device's motor; installed by the program.</summary>
    public static Action Vibrator { get; set; }
    /// <summary>One short pulse.</summary>
    public static void Vibrate() => Vibrator?.Invoke();

    internal static bool QuitAsked { get; private set; }
    /// <summary>At the end of this frame.</summary>
    public static void Quit() => QuitAsked = true;

    static Platform() => Clear();

    /// <summary>Back to the device as it comes out of the box. Log listeners stay, and where the program lies.</summary>
    internal static void Clear()
    {
        Code = PlatformCode.Android;
        (ScreenWidth, ScreenHeight, orientation) = (1334, 750, 3);
        (deviceOrientation, followsDevice, AutoRotatesToPortrait, AutoRotatesToLandscape) = (3, false, true, true);
        SystemLanguage = Environment.GetEnvironmentVariable("LANG") switch { ['z', 'h', ..] => 40, ['e', 'n', ..] => 10, _ => 42 };
        Dpi = 160;
        DeviceModel = "Desktop";
        DeviceName = "Classroom";
        SystemText = Environment.OSVersion.ToString();
        AppId = "com.quorble.zentari";
        AppVersion = "1.0.0";
        ProductName = "Music Classroom";
        DataFolder = null;
        MemoryMegabytes = (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20);
        ProcessorCount = Environment.ProcessorCount;
        Network = NetworkKind.Local;
        NeverSleep = false;
        LogEnabled = LogsPlainLines = true;
        MultiTouch = true;
        (ClipboardReader, ClipboardWriter, clipboard) = (null, null, "");
        QuitAsked = false;
        (AddressOpener, Vibrator) = (null, null);
        LowMemory = null;
        ScreenChanged = null;
    }
}
