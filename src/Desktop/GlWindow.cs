using System.Diagnostics;
using System.Runtime.InteropServices;
using SDL;
using StageEngine;
using static SDL.SDL3;

namespace Desktop;

/// <summary>
/// A window with an OpenGL 3.3 context that is current on the thread that opened it.
/// Where Windows or Linux has none, OpenGL ES 3 stands in for it.
/// </summary>
public sealed unsafe class GlWindow : IDisposable
{
    const string OldDriver = "显卡驱动太旧，音乐教室打不开。请更新显卡驱动。\n"
        + "The graphics driver is too old for the program. Please update it. (OpenGL 3.3 is missing.)";

    static bool isDriverKept;

    readonly SDL_Window* window;
    readonly SDL_GLContextState* context;
    /// <summary>In place of the context above; null where that works.</summary>
    readonly Direct3DContext direct;
    readonly bool hidden;
    bool shaped;

    GlWindow(string title, int width, int height, bool hidden)
    {
        this.hidden = hidden;
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO)) throw Failure("打不开窗口。\nNo window can be opened.");
        // macOS gives out nothing newer than 2.1 without the flag.
        AskFor(3, SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE, (int)SDL_GL_CONTEXT_FORWARD_COMPATIBLE_FLAG);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DOUBLEBUFFER, 1);
        SDL_WindowFlags flags = SDL_WindowFlags.SDL_WINDOW_HIDDEN
            | (hidden ? 0 : SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
        window = SDL_CreateWindow(title, width, height, flags | SDL_WindowFlags.SDL_WINDOW_OPENGL);
        context = window == null ? null : SDL_GL_CreateContext(window);
        // Such as a Raspberry Pi, or a virtual machine on a Mac.
        if (context == null && OperatingSystem.IsLinux())
        {
            if (window != null) SDL_DestroyWindow(window);
            AskFor(0, SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_ES, 0);
            window = SDL_CreateWindow(title, width, height, flags | SDL_WindowFlags.SDL_WINDOW_OPENGL);
            context = window == null ? null : SDL_GL_CreateContext(window);
        }
        // Without its maker's graphics driver Windows gives out OpenGL 1.1 as a success.
        if (context == null || OperatingSystem.IsWindows() && SDL_GL_GetProcAddress("glVertexAttribDivisor") == 0)
        {
            if (!OperatingSystem.IsWindows()) throw Failure(OldDriver);
            if (context != null) SDL_GL_DestroyContext(context);
            if (window != null) SDL_DestroyWindow(window);
            // One that was made for OpenGL would stay empty.
            window = SDL_CreateWindow(title, width, height, flags);
            direct = new(window, hidden ? 0 : 1);
            if (!direct.MakeCurrent()) throw Failure(OldDriver);
            return;
        }
        SDL_GL_MakeCurrent(window, context);
        SDL_GL_SetSwapInterval(hidden ? 0 : 1);
        if (OperatingSystem.IsLinux() && !isDriverKept) KeepDriverLoaded();
    }

    static void AskFor(int minorVersion, SDL_GLProfile profile, int flags)
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, minorVersion);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)profile);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_FLAGS, flags);
    }

    /// <summary>
    /// It leaves a clean-up call on each thread that used it: once unloaded with
    /// the window, the end of such a thread would crash.
    /// </summary>
    static void KeepDriverLoaded()
    {
        isDriverKept = true;
        foreach (ProcessModule module in Process.GetCurrentProcess().Modules)
            if (Array.Exists(["libEGL", "libGL", "libglapi", "libgallium", "_dri.so"], name => module.ModuleName.Contains(name)))
                NativeLibrary.TryLoad(module.FileName, out _);
    }

    /// <summary>The name under which desktop and sound settings list the program; to be told before anything is opened.</summary>
    public static void NameProgram() => SDL_SetAppMetadata(Platform.ProductName, Platform.AppVersion, Platform.AppId);

    /// <summary>It appears with its first picture.</summary>
    public static GlWindow Visible(string title, int width, int height)
    {
        // In Wayland no window can place itself: a game would hang out of the screen.
        if (OperatingSystem.IsLinux()) SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11,wayland"u8);
        // Who comes back from another window by a click on a button has pressed it.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);
        return new(title, width, height, false);
    }

    /// <summary>For pictures that nobody sees. On Linux it needs no display.</summary>
    public static GlWindow Hidden(int width, int height)
    {
        if (OperatingSystem.IsLinux()) SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen"u8);
        return new("", width, height, true);
    }

    /// <summary>A box of the desktop's own, for what keeps the program from opening its window.</summary>
    /// <param name="message">In Chinese on its first line, in English below.</param>
    public static void Tell(string message)
    {
        // Linux has no box of its own, and the one that SDL draws then knows Latin letters only.
        if (OperatingSystem.IsLinux() && !HasZenity) message = message[(message.IndexOf('\n') + 1)..];
        SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_INFORMATION, Platform.ProductName, message, null);
    }

    static bool HasZenity => (Environment.GetEnvironmentVariable("PATH") ?? "").Split(':')
        .Any(folder => File.Exists(Path.Combine(folder, "zenity")));

    static InvalidOperationException Failure(string what) => new($"{what}\n{SDL_GetError()}");

    public SDL_Window* Handle => window;
    public static nint Address(string function) =>
        Direct3DContext.IsInUse ? Direct3DContext.Address(function) : SDL_GL_GetProcAddress(function);

    /// <summary>Lets another thread take it.</summary>
    public void LetGo()
    {
        if (direct == null) SDL_GL_MakeCurrent(window, null); else direct.LetGo();
    }

    /// <summary>On the calling thread; tests run on several.</summary>
    public void MakeCurrent()
    {
        if (!(direct?.MakeCurrent() ?? SDL_GL_MakeCurrent(window, context))) throw Failure("The OpenGL context can't be used");
    }

    public (int Width, int Height) Size
    {
        get
        {
            int w, h;
            SDL_GetWindowSize(window, &w, &h);
            return (w, h);
        }
        set => SDL_SetWindowSize(window, value.Width, value.Height);
    }

    /// <summary>Real pixels; more than the size on dense displays.</summary>
    public (int Width, int Height) Pixels
    {
        get
        {
            int w, h;
            SDL_GetWindowSizeInPixels(window, &w, &h);
            return (w, h);
        }
    }

    /// <summary>Real pixels for each unit in which sizes and the mouse are told.</summary>
    public float Density => Pixels.Width / (float)Math.Max(1, Size.Width);

    /// <summary>The user has it full or maximised.</summary>
    public bool FillsScreen =>
        (SDL_GetWindowFlags(window) & (SDL_WindowFlags.SDL_WINDOW_FULLSCREEN | SDL_WindowFlags.SDL_WINDOW_MAXIMIZED)) != 0;

    /// <summary>Gives the window the shape of the device, as large as the desktop comfortably allows.</summary>
    public void TakeDeviceShape()
    {
        SDL_Rect desktop;
        // The user has made it so already.
        if (shaped && (FillsScreen || Size.Width > Size.Height == Platform.ScreenWidth > Platform.ScreenHeight)) return;
        shaped = true;
        if (hidden || !SDL_GetDisplayUsableBounds(SDL_GetDisplayForWindow(window), &desktop)) return;
        // The frame and the title bar need some room too.
        float scale = MathF.Min(desktop.w * 0.9f / Platform.ScreenWidth, desktop.h * 0.88f / Platform.ScreenHeight);
        // The width follows the rounded height, so that the picture fills the window to the last pixel.
        int height = (int)(Platform.ScreenHeight * scale),
            width = (int)MathF.Round((float)Platform.ScreenWidth * height / Platform.ScreenHeight);
        Size = (width, height);
        SDL_SetWindowPosition(window, desktop.x + (desktop.w - width) / 2, desktop.y + (desktop.h - height) / 2);
        // Otherwise the next picture would still be made for the old size, and stand so while a screen loads.
        SDL_SyncWindow(window);
    }

    /// <summary>A tablet was turned, or a projector has fewer pixels. A window that still lies on the screen stays.</summary>
    public void FollowScreen()
    {
        SDL_Rect desktop;
        int left, top;
        if (!SDL_GetDisplayUsableBounds(SDL_GetDisplayForWindow(window), &desktop)) return;
        SDL_GetWindowPosition(window, &left, &top);
        (int width, int height) = Size;
        if (left >= desktop.x && top >= desktop.y && left + width <= desktop.x + desktop.w && top + height <= desktop.y + desktop.h) return;
        shaped = false;
        TakeDeviceShape();
    }

    /// <summary>A desktop that shows no icons, or a missing file, is no fault.</summary>
    public void SetIcon(string pngFile)
    {
        SDL_Surface* picture = SDL_LoadPNG(pngFile);
        if (picture == null) return;
        SDL_SetWindowIcon(window, picture);
        SDL_DestroySurface(picture);
    }

    public bool IsShown { get; private set; }

    /// <summary>Once there is a picture to show, and before it is drawn into the window.</summary>
    public void Appear()
    {
        direct?.Fit(Pixels);
        if (IsShown) return;
        IsShown = true;
        SDL_ShowWindow(window);
        SDL_SyncWindow(window);
        // Some drivers look at the window's new size only when they show a picture.
        Present();
    }

    public void Present()
    {
        if (direct == null) SDL_GL_SwapWindow(window); else direct.Present();
    }

    public void Dispose()
    {
        LetGo();
        if (direct == null) SDL_GL_DestroyContext(context); else direct.Dispose();
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }
}
