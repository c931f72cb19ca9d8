using SDL;
using static SDL.SDL3;

namespace StageEngine;

/// <summary>A place to draw without a screen: for pictures taken by the command line, and for tests.</summary>
public static unsafe class HiddenContext
{
    static SDL_Window* window;
    static SDL_GLContextState* context;

    /// <summary>Why the last start failed.</summary>
    public static string Problem { get; private set; }

    /// <summary>Makes the context, or takes the existing one over to this thread. False where no driver can draw.</summary>
    public static bool Start()
    {
        if (context == null && !Create()) return false;
        if (!SDL_GL_MakeCurrent(window, context)) return Fail();
        if (!Drawing.IsReady) Drawing.Start(name => SDL_GL_GetProcAddress(name));
        return true;
    }

    /// <summary>Lets another thread take it.</summary>
    public static void Release()
    {
        if (context != null) SDL_GL_MakeCurrent(window, null);
    }

    static bool Create()
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen,x11,windows,cocoa");
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO)) return Fail();
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        window = SDL_CreateWindow("hidden", 16, 16, SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_HIDDEN);
        if (window == null) return Fail();
        context = SDL_GL_CreateContext(window);
        return context != null || Fail();
    }

    static bool Fail()
    {
        Problem = SDL_GetError();
        return false;
    }
}
