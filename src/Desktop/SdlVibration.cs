using SDL;
using static SDL.SDL3;

namespace Desktop;

/// <summary>A desktop has no motor of its own: the first device that can rumble stands in for it.</summary>
static unsafe class SdlVibration
{
    const float Strength = 0.6f;
    const uint Milliseconds = 200;

    static readonly Lazy<nint> motor = new(Open);

    public static void Pulse()
    {
        if (motor.Value != 0) SDL_PlayHapticRumble((SDL_Haptic*)motor.Value, Strength, Milliseconds);
    }

    static nint Open()
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_HAPTIC)) return 0;
        using SDLArray<SDL_HapticID> devices = SDL_GetHaptics();
        for (int i = 0; i < (devices?.Count ?? 0); i++)
        {
            SDL_Haptic* device = SDL_OpenHaptic(devices[i]);
            if (device == null) continue;
            if (SDL_InitHapticRumble(device)) return (nint)device;
            SDL_CloseHaptic(device);
        }
        return 0;
    }
}
