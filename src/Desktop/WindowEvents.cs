using CSAppScripts;
using MusicEngine.Audio;
using SDL;
using StageEngine;
using static SDL.SDL3;

namespace Desktop;

/// <summary>Takes what the window hears to the fingers, the keys and the loop.</summary>
sealed unsafe class WindowEvents(GlWindow window, FrameLoop loop)
{
    const int MinimisedFrameMilliseconds = 80;
    /// <summary>Pixels of the device for one notch of the wheel.</summary>
    const float WheelStep = 110;

    /// <summary>After these a menu that came back has turned the device, and a window that was full has its own size again.</summary>
    const int FramesToSettle = 10;

    bool writing, full, hasMoved, isNewScreen;
    int menuFrames, freeFrames;

    /// <summary>The user closed the window.</summary>
    public bool Closed { get; private set; }

    public bool IsMinimised { get; private set; }
    /// <summary>The desktop has lost the window's picture since the frame before.</summary>
    public bool IsExposed { get; private set; }

    /// <summary>Once before each frame. A minimised window takes its time.</summary>
    public void Take()
    {
        FollowTextField();
        FollowPointer();
        // The window may have been reshaped during a game.
        menuFrames = IsMenuAlone ? menuFrames + 1 : 0;
        if (menuFrames == FramesToSettle && window.IsShown) FollowShape();
        // The device may have turned, or the screen changed, while the window filled it.
        if (!IsMinimised) freeFrames = window.FillsScreen ? 0 : freeFrames + 1;
        if (freeFrames == FramesToSettle && !IsMenuAlone) window.TakeDeviceShape();
        if (isNewScreen && !IsMinimised && freeFrames >= FramesToSettle)
        {
            isNewScreen = false;
            window.FollowScreen();
        }
        IsExposed = false;
        if (IsMinimised) SDL_WaitEventTimeout(null, MinimisedFrameMilliseconds);
        SDL_Event e;
        while (SDL_PollEvent(&e))
        {
            switch (e.Type)
            {
                case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED: Closed = true; break;
                case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED: loop.Pause(IsMinimised = true); break;
                case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED when IsMinimised:
                    loop.Pause(IsMinimised = false);
                    IsExposed = true;
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED: IsExposed = true; break;
                case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                    Touches.CancelAll();
                    loop.Focus(false);
                    Preferences.Save();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                    loop.Focus(true);
                    DesktopHost.UserIsBack();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_RESIZED:
                    hasMoved = true;
                    FollowShape();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_MOVED: hasMoved = true; break;
                // A screen of another size is a new one in X11, and in Wine one that has moved.
                case SDL_EventType.SDL_EVENT_DISPLAY_DESKTOP_MODE_CHANGED or SDL_EventType.SDL_EVENT_DISPLAY_ADDED
                    or SDL_EventType.SDL_EVENT_DISPLAY_REMOVED or SDL_EventType.SDL_EVENT_DISPLAY_MOVED:
                    isNewScreen = true;
                    break;
                case SDL_EventType.SDL_EVENT_CAMERA_DEVICE_REMOVED: SdlCamera.Lost.Add(e.cdevice.which); break;
                case SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED or SDL_EventType.SDL_EVENT_AUDIO_DEVICE_REMOVED:
                    (AudioSystem.Device as SdlAudioDevice)?.FollowDevices();
                    break;
                case SDL_EventType.SDL_EVENT_LOW_MEMORY: Platform.RaiseLowMemory(); break;
                case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP: Key(e.key); break;
                case SDL_EventType.SDL_EVENT_TEXT_INPUT: Keys.FeedText(e.text.GetText()); break;
                case SDL_EventType.SDL_EVENT_TEXT_EDITING: Keys.FeedComposition(e.edit.GetText() ?? "", e.edit.start); break;
                default: Pointer(e); break;
            }
        }
    }

    static bool IsMenuAlone => Scenes.Count == 1 && Scenes.Active.Name == "MainUIScene";

    /// <summary>A menu that stands alone turns with the window, like a device that is held the other way.</summary>
    void FollowShape()
    {
        (int width, int height) = window.Size;
        bool isOpposite = Platform.ScreenWidth < Platform.ScreenHeight ? width > height * 1.2f : height > width * 1.2f;
        if (isOpposite && IsMenuAlone)
            NativeBridgeHelper.Receive("setConfigurationChanged", width > height ? "2" : "1");
    }

    void Key(in SDL_KeyboardEvent key)
    {
        if (key.down && !key.repeat && key.scancode == SDL_Scancode.SDL_SCANCODE_F11)
        {
            full = !full;
            SDL_SetWindowFullscreen(window.Handle, full);
            return;
        }
        // By place, not by letter: a row of keys stays a row on every layout.
        Keys.Feed(SDL_GetScancodeName(key.scancode), key.down);
    }

    /// <summary>On the keyboard that the user has chosen.</summary>
    public static string LetterOn(string key) =>
        SDL_GetKeyName(SDL_GetKeyFromScancode(SDL_GetScancodeFromName(key), SDL_Keymod.SDL_KMOD_NONE, true)) is { Length: > 0 } name ? name : key;

    /// <summary>SDL tells of a finger as a mouse too, of a pen also as a finger, and of a Mac's trackpad as a touch screen.</summary>
    static bool IsEcho(in SDL_Event e) => e.Type switch
    {
        SDL_EventType.SDL_EVENT_MOUSE_MOTION => e.motion.which == SDL_TOUCH_MOUSEID,
        SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP => e.button.which == SDL_TOUCH_MOUSEID,
        >= SDL_EventType.SDL_EVENT_FINGER_DOWN and <= SDL_EventType.SDL_EVENT_FINGER_CANCELED =>
            e.tfinger.touchID == SDL_MOUSE_TOUCHID || e.tfinger.touchID == SDL_PEN_TOUCHID,
        _ => false,
    };

    void Pointer(in SDL_Event e)
    {
        if (IsEcho(e)) return;
        // The mouse is the first finger; a finger on a touch screen has a number of its own, never 0.
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION: Touches.Feed(0, ToPicture(e.motion.x, e.motion.y), TouchPhase.Moved); break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP
                when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                // The picture goes on hearing of a button that is held beyond the window.
                SDL_CaptureMouse(e.button.down);
                Touches.Feed(0, ToPicture(e.button.x, e.button.y), e.button.down ? TouchPhase.Began : TouchPhase.Ended);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.Button == SDLButton.SDL_BUTTON_RIGHT:
                Touches.FeedSecondButton();
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL when PointerDispatcher.Current != null:
                PointerDispatcher.Current.TurnWheel(ToPicture(e.wheel.mouse_x, e.wheel.mouse_y),
                    new Vector2(-e.wheel.x, -e.wheel.y) * WheelStep);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_DOWN: Finger(e.tfinger, TouchPhase.Began); break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION: Finger(e.tfinger, TouchPhase.Moved); break;
            case SDL_EventType.SDL_EVENT_FINGER_UP: Finger(e.tfinger, TouchPhase.Ended); break;
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED: Finger(e.tfinger, TouchPhase.Cancelled); break;
        }
    }

    /// <summary>A window that moves under a resting mouse hears nothing of where the mouse is now.</summary>
    void FollowPointer()
    {
        if (!hasMoved) return;
        hasMoved = false;
        float x, y;
        int left, top;
        SDL_GetGlobalMouseState(&x, &y);
        SDL_GetWindowPosition(window.Handle, &left, &top);
        Touches.Feed(0, ToPicture(x - left, y - top), TouchPhase.Moved);
    }

    void Finger(in SDL_TouchFingerEvent f, TouchPhase phase)
    {
        (int width, int height) = window.Size;
        int id = 1 + (int)((ulong)f.fingerID % (int.MaxValue - 1));
        Touches.Feed(id, ToPicture(f.x * width, f.y * height), phase);
    }

    Vector2 ToPicture(float x, float y)
    {
        float density = window.Density;
        Rect area = Drawing.Area;
        return new(
            (x * density - area.x) / area.width * Platform.ScreenWidth,
            (window.Pixels.Height - y * density - area.y) / area.height * Platform.ScreenHeight);
    }

    /// <summary>The system's input method writes while a text field has the focus, and shows its candidates beside it.</summary>
    void FollowTextField()
    {
        if (Keys.TextWanted != writing)
        {
            writing = !writing;
            if (writing) SDL_StartTextInput(window.Handle); else SDL_StopTextInput(window.Handle);
        }
        if (!writing) return;
        Rect view = Drawing.Area, text = Keys.TextArea;
        float scale = view.width / Platform.ScreenWidth, density = window.Density;
        SDL_Rect box = new()
        {
            x = (int)((view.x + text.x * scale) / density),
            y = (int)((window.Pixels.Height - view.y - text.yMax * scale) / density),
            w = (int)(text.width * scale / density),
            h = (int)(text.height * scale / density),
        };
        SDL_SetTextInputArea(window.Handle, &box, 0);
    }
}
