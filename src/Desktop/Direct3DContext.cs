using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Desktop;

/// <summary>
/// OpenGL ES 3 that draws by Direct3D 11. SDL can't load the library, whose functions have names of their own.
/// SDL_OPENGL_LIBRARY=none.dll in the environment forces it; Wine needs Microsoft's d3dcompiler_47.dll for it.
/// </summary>
sealed unsafe class Direct3DContext : IDisposable
{
    const string Library = "av_libglesv2";
    const int End = 0x3038;

    [DllImport(Library)] static extern nint EGL_GetPlatformDisplay(int platform, nint native, nint[] wishes);
    [DllImport(Library)] static extern int EGL_Initialize(nint display, int* major, int* minor);
    [DllImport(Library)] static extern int EGL_ChooseConfig(nint display, int[] wishes, out nint config, int room, out int found);
    [DllImport(Library)] static extern nint EGL_CreateContext(nint display, nint config, nint shared, int[] wishes);
    [DllImport(Library)] static extern nint EGL_CreateWindowSurface(nint display, nint config, nint window, int[] wishes);
    [DllImport(Library)] static extern int EGL_DestroySurface(nint display, nint surface);
    [DllImport(Library)] static extern int EGL_MakeCurrent(nint display, nint drawn, nint read, nint context);
    [DllImport(Library)] static extern int EGL_SwapInterval(nint display, int frames);
    [DllImport(Library)] static extern int EGL_SwapBuffers(nint display, nint surface);
    [DllImport(Library)] static extern int EGL_Terminate(nint display);
    [DllImport(Library)] static extern nint EGL_GetProcAddress(string function);

    readonly nint window, display, config, context;
    readonly int swapInterval;
    nint surface;
    (int Width, int Height) size;

    public Direct3DContext(SDL_Window* window, int swapInterval)
    {
        const int angle = 0x3202, angleType = 0x3203, direct3D11 = 0x3208;
        const int red = 0x3024, green = 0x3023, blue = 0x3022, renderableType = 0x3040, es3 = 0x40, clientVersion = 0x3098;
        this.window = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0);
        this.swapInterval = swapInterval;
        display = EGL_GetPlatformDisplay(angle, 0, [angleType, direct3D11, End]);
        EGL_Initialize(display, null, null);
        EGL_ChooseConfig(display, [red, 8, green, 8, blue, 8, renderableType, es3, End], out config, 1, out _);
        context = EGL_CreateContext(display, config, 0, [clientVersion, 3, End]);
        surface = EGL_CreateWindowSurface(display, config, this.window, [End]);
    }

    public static bool IsInUse { get; private set; }
    public static nint Address(string function) => EGL_GetProcAddress(function);

    public bool MakeCurrent()
    {
        // A step that failed before leaves no surface. Without one this call would let go, and call that a success.
        IsInUse = surface != 0 && EGL_MakeCurrent(display, surface, surface, context) != 0;
        EGL_SwapInterval(display, swapInterval);
        return IsInUse;
    }

    public void LetGo() => EGL_MakeCurrent(display, 0, 0, 0);

    /// <summary>Before a picture is drawn. A surface that stays would squeeze the first one into the window's old size.</summary>
    public void Fit((int Width, int Height) pixels)
    {
        if (pixels == size) return;
        size = pixels;
        LetGo();
        EGL_DestroySurface(display, surface);
        surface = EGL_CreateWindowSurface(display, config, window, [End]);
        MakeCurrent();
    }

    public void Present() => EGL_SwapBuffers(display, surface);
    public void Dispose() => EGL_Terminate(display);
}
