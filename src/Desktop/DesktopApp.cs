using System.Diagnostics;
using System.Runtime.InteropServices;
using CSUtils;
using CSAppScripts;
using MusicEngine.Audio;
using SampleService;
using StageEngine;
using StgUtils;

namespace Desktop;

/// <summary>Runs the program as the command line asks: in a window and real time, or as fast as it can without one.</summary>
public sealed class DesktopApp : IDisposable
{
    /// <summary>Pictures a second in films of the screen when nobody watches: each one has to be drawn for it.</summary>
    const int HurriedFilmRate = 2;
    /// <summary>Seconds after a scene was loaded, and between both steps: its pictures are drawn, and no count-in has ended yet.</summary>
    const float TidyDelay = 0.5f;
    /// <summary>Milliseconds that the sound may take to close.</summary>
    const int SoundPatience = 3000;

    readonly Options options;
    readonly MadeClock madeClock = new();
    readonly RealClock realClock = new();
    readonly TapScript taps;
    readonly Launch launch;
    readonly ManualAudioDevice silence;
    readonly GlWindow window;
    readonly WindowEvents events;
    readonly MachineDevices devices;
    int nextShot;
    double tidyAt = double.PositiveInfinity;
    Action tidy;

    public DesktopApp(Options options)
    {
        this.options = options;
        taps = options.Taps == null ? null : TapScript.Read(options.Taps);
        Platform.Logged += Listen;
        CLog.onLogEvent += Listen;
        Loop = new FrameLoop(options.Fast ? madeClock : realClock);
        launch = new Launch(options);
        if (options.Fast) (silence = ManualAudioDevice.Install()).Heard = null;
        else
        {
            GlWindow.NameProgram();
            AudioSystem.Use(new SdlAudioDevice());
        }
        MixerOutput.Attach(Loop);
        if (!options.Fast) devices = new MachineDevices();
        WebCamTexture.Use(options.Fast ? new MadeCamera() : new SdlCamera());
        if (options.Fast) RandomSource.Seed(1);
        if (options.Fast) ScreenRecorder.Rate = HurriedFilmRate;
        window = options.Fast ? GlWindow.Hidden(Platform.ScreenWidth, Platform.ScreenHeight)
            : GlWindow.Visible(Platform.ProductName, Platform.ScreenWidth, Platform.ScreenHeight);
        if (!options.Fast) window.SetIcon(Platform.PackagedFolder + "/icon.png");
        Drawing.Start(GlWindow.Address);
        (Drawing.OnDemand, Drawing.PaintsChangesOnly) = (options.Fast, !options.Fast);
        events = new WindowEvents(window, Loop);
        Keys.LetterReader = options.Fast ? null : WindowEvents.LetterOn;
        NativeBridgeHelper.Host = new DesktopHost(options.Fast ? null : window);
        window.TakeDeviceShape();
        Platform.ScreenChanged += FollowDevice;
        Scenes.Loaded += TidySoon;
    }

    public FrameLoop Loop { get; }
    /// <summary>The web service that this run talks to.</summary>
    public LocalService Service => launch.Service;
    /// <summary>An exception was logged.</summary>
    public bool HasFailed { get; private set; }

    void Listen(string text, Func<string> stack, LogKind kind)
    {
        if (kind == LogKind.Log || Platform.IsNote || CLogCat.IsOwnLine(text)) return;
        Console.Error.WriteLine($"{kind}: {text}");
        if (kind == LogKind.Exception) TellFailure(stack());
    }

    /// <summary>
    /// The app's own log. Its pages have all of it; to the app "Error" is a level for whatever is worth finding there, and no fault.
    /// </summary>
    void Listen(byte type, string tag, string time, string text, LogStack stack, string color)
    {
        if (type is not (TLogType.Exception or TLogType.ExceptionError)) return;
        Console.Error.WriteLine($"{(CLogType)type}: {tag}: {text}");
        if (type == TLogType.Exception) TellFailure(stack.Text);
    }

    void TellFailure(string stack)
    {
        HasFailed = true;
        Console.Error.WriteLine(stack);
    }

    /// <summary>Opens the first screen and goes on until the user or the program ends it, or its time is over. The exit code.</summary>
    public int Run(Action open = null)
    {
        if (open == null) Open(); else open();
        while (!Loop.IsOver && !events.Closed && Time.Now < options.Seconds - 1e-4f) RunFrame();
        Loop.Quit();
        return HasFailed ? 1 : 0;
    }

    /// <summary>What the command line asks for, or the launch screen.</summary>
    public void Open() => launch.Open();

    public void RunFrame()
    {
        if (options.Fast)
        {
            // What is under way arrives in the same frame in every run.
            BackgroundWork.Settle();
            madeClock.Step();
        }
        else realClock.WaitForBeat();
        if (!options.Fast) Drawing.Fit(window.Pixels.Width, window.Pixels.Height);
        events.Take();
        if (!options.Fast) Drawing.OnDemand = events.IsMinimised;
        taps?.Feed(Time.Now + 1 / 60f);
        Loop.RunFrame();
        silence?.Advance(Time.RealDelta);
        TakeShots();
        if (!options.Fast && Time.RealNow > tidyAt) tidy();
        if (options.Fast || events.IsMinimised || !Drawing.HasNewPicture && !events.IsExposed) return;
        window.Appear();
        Drawing.Show();
        window.Present();
    }

    /// <summary>The frame in which the device turns is already drawn for its new shape.</summary>
    void FollowDevice()
    {
        window.TakeDeviceShape();
        if (!options.Fast) Drawing.Fit(window.Pixels.Width, window.Pixels.Height);
    }

    void TidySoon(Scene scene, LoadMode mode) => (tidyAt, tidy) = (Time.RealNow + TidyDelay, DropPictures);

    /// <summary>Not with the rest, for the graphics driver frees them with the next frames.</summary>
    void DropPictures()
    {
        Drawing.GiveBackMemory();
        (tidyAt, tidy) = (Time.RealNow + TidyDelay, GiveBackMemory);
    }

    /// <summary>
    /// Loading a screen leaves tens of megabytes of unpacked pictures behind, and
    /// a game allocates too little to ever sweep them.
    /// </summary>
    void GiveBackMemory()
    {
        tidyAt = double.PositiveInfinity;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive);
        if (!OperatingSystem.IsLinux()) return;
        try { malloc_trim(0); }
        catch (TypeLoadException) { } // Another C library than GNU's.
    }

    /// <summary>Gives the system what the graphics driver has freed; by itself the C library keeps it.</summary>
    [DllImport("libc.so.6")]
    static extern int malloc_trim(nuint pad);

    void TakeShots()
    {
        for (; nextShot < options.Shots.Count && Time.Now >= options.Shots[nextShot].At - 1e-4f; nextShot++)
        {
            string file = Path.GetFullPath(options.Shots[nextShot].File);
            Directory.CreateDirectory(Path.GetDirectoryName(file));
            File.WriteAllBytes(file, Drawing.TakeFinePicture().ToPng());
        }
    }

    public void Dispose()
    {
        Loop.Quit();
        Platform.Logged -= Listen;
        CLog.onLogEvent -= Listen;
        FilmWriter.WaitForFinishing();
        WebCamTexture.Use(null);
        devices?.Dispose();
        CloseSound();
        Drawing.Stop();
        window.Dispose();
        launch.Dispose();
    }

    /// <summary>
    /// After a new start of the sound server SDL may wait for ever, and so may a usual exit.
    /// Then another thread ends the program, so that the next start finds its folder free.
    /// </summary>
    void CloseSound()
    {
        using Timer wayOut = options.Fast ? null : new(_ =>
        {
            launch.Dispose();
            Process.GetCurrentProcess().Kill();
        }, null, SoundPatience, Timeout.Infinite);
        AudioSystem.Use(null);
    }
}
