using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using MusicEngine.Audio;
using SDL;
using StgUtils;
using static SDL.SDL3;

namespace Desktop;

/// <summary>The sound card and the microphone that the system has chosen. A missing one is silent.</summary>
sealed unsafe class SdlAudioDevice : IAudioDevice
{
    const int BlockFrames = 480;
    const float SecondsBetweenTries = 2, SecondsToSettle = 1;
    const int MostVainStarts = 3;
    static readonly string[] headsetWords = ["headphone", "headset", "earphone", "buds", "耳机"];
    readonly GCHandle self;
    SDL_AudioStream* output, input;
    /// <summary>In the place of a missing loudspeaker.</summary>
    SilentDevice silence;
    AudioRender render;
    /// <summary>Null while nobody listens.</summary>
    AudioCapture capture;
    int outputRate, inputRate;
    /// <summary>Starts of the sound in a row after which no loudspeaker could be opened.</summary>
    int vainStarts;
    float gain = 1;
    /// <summary>Of a microphone with two channels; null for any other.</summary>
    PairedInput pair;
    float[] played = new float[8192], heard = new float[8192];

    public SdlAudioDevice()
    {
        self = GCHandle.Alloc(this);
        KeepAlsaQuiet();
        HasSound = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    /// <summary>
    /// Without a sound card ALSA fills the console with the steps of its search;
    /// what matters is told when a device can't be opened.
    /// </summary>
    static void KeepAlsaQuiet()
    {
        if (!OperatingSystem.IsLinux()
            || !NativeLibrary.TryLoad("libasound.so.2", out nint alsa)
            || !NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out nint set))
            return;
        ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<byte*, int, byte*, int, byte*, void>, int>)set)(&Ignore);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Ignore(byte* file, int line, byte* function, int error, byte* format) { }

    /// <summary>False where the system has no sound at all.</summary>
    public bool HasSound { get; private set; }
    public double OutputLatency { get; private set; }
    public double InputLatency { get; private set; }

    /// <summary>There is one, and the system did not let it be opened.</summary>
    public bool IsMicrophoneRefused { get; private set; }

    public bool HasMicrophone
    {
        get
        {
            using SDLArray<SDL_AudioDeviceID> microphones = HasSound && !IsMicrophoneRefused ? SDL_GetAudioRecordingDevices() : null;
            return microphones is { Count: > 0 };
        }
    }

    /// <summary>No system tells more than the name of what plays.</summary>
    public bool IsHeadset => HasSound && SDL_GetAudioDeviceName(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK) is { } name
        && Array.Exists(headsetWords, word => name.Contains(word, StringComparison.OrdinalIgnoreCase));

    /// <summary>To PulseAudio a block is all that may wait on its way to the ear; others let a second one wait.</summary>
    static bool IsPulse => SDL_GetCurrentAudioDriver() == "pulseaudio";

    /// <summary>After the mixer, so recordings stay as loud as they are.</summary>
    public void SetGain(float gain)
    {
        this.gain = gain;
        if (output != null) SDL_SetAudioStreamGain(output, gain);
    }

    /// <summary>One has come or gone. A new one serves soon if there was none when it was asked for.</summary>
    public void FollowDevices() =>
        // A sound server chooses the one to use only after it has told of it.
        CDelay.Delay(SecondsToSettle, key: nameof(SdlAudioDevice)).onDelayCallback = _ =>
        {
            if (HasLostServer) FindServer(SDL_GetCurrentAudioDriver());
            else OpenMissing();
        };

    void OpenMissing()
    {
        if (!self.IsAllocated) return;
        if (output == null && render != null) OpenOutput(outputRate, render);
        if (input == null && capture != null) OpenInput(inputRate, capture);
    }

    /// <summary>The loudspeaker in use has gone, and the server has chosen no other.</summary>
    bool HasLostServer
    {
        get
        {
            if (!HasSound || SDL_GetCurrentAudioDriver() is not ("pulseaudio" or "pipewire")) return false;
            string used = SDL_GetAudioDeviceName(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK);
            using SDLArray<SDL_AudioDeviceID> loudspeakers = SDL_GetAudioPlaybackDevices();
            for (int i = 0; i < loudspeakers?.Count; i++)
                if (SDL_GetAudioDeviceName(loudspeakers[i]) == used) return false;
            // A server that was started anew at once may list them without a default. Each start of ours lists them again.
            return used != null || output != null || loudspeakers is { Count: > 0 } && vainStarts < MostVainStarts;
        }
    }

    /// <summary>SDL does not look for one that was started again, and would take another way to the card meanwhile.</summary>
    void FindServer(string driver)
    {
        if (!self.IsAllocated) return;
        Close(ref output);
        Close(ref input);
        if (HasSound) SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, driver);
        HasSound = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        if (HasSound) vainStarts++;
        if (HasSound || silence == null) OpenMissing();
        if (!HasSound) CDelay.Delay(SecondsBetweenTries).onDelayCallback = _ => FindServer(driver);
    }

    public void OpenOutput(int rate, AudioRender fill)
    {
        Close(ref output);
        silence?.Dispose();
        silence = null;
        (outputRate, render) = (rate, fill);
        output = Open(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, 2, rate, &Play, "The loudspeaker");
        SetGain(gain);
        // One block is heard while the next one waits.
        OutputLatency = (IsPulse ? 1 : 2) * BlockSeconds(output, rate);
        if (output == null) (silence = new SilentDevice()).OpenOutput(rate, fill);
        else vainStarts = 0;
    }

    public void OpenInput(int rate, AudioCapture take)
    {
        Close(ref input);
        (inputRate, capture) = (rate, take);
        SDL_AudioSpec own;
        // More of them would be taken for loudspeakers' places, and mixed as such.
        bool isPair = HasSound && SDL_GetAudioDeviceFormat(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, &own, null) && own.channels == 2;
        pair = isPair ? new PairedInput(rate) : null;
        input = Open(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, isPair ? 2 : 1, rate, &Listen, "The microphone");
        InputLatency = BlockSeconds(input, rate);
        using SDLArray<SDL_AudioDeviceID> microphones = input == null && HasSound ? SDL_GetAudioRecordingDevices() : null;
        IsMicrophoneRefused = microphones is { Count: > 0 };
    }

    public void CloseInput()
    {
        Close(ref input);
        capture = null;
    }

    SDL_AudioStream* Open(
        SDL_AudioDeviceID device,
        int channels,
        int rate,
        delegate* unmanaged[Cdecl]<nint, SDL_AudioStream*, int, int, void> callback,
        string name)
    {
        if (!HasSound) return null;
        SDL_AudioSpec spec = new() { format = SDL_AUDIO_F32, channels = channels, freq = rate };
        int loudspeakerFrames = IsPulse ? 2 * BlockFrames : BlockFrames;
        // More of them would make the microphone late.
        SetBlock(device == SDL_AUDIO_DEVICE_DEFAULT_RECORDING ? BlockFrames : loudspeakerFrames);
        SDL_AudioStream* stream = SDL_OpenAudioDeviceStream(device, &spec, callback, GCHandle.ToIntPtr(self));
        // SDL asks again when the system changes to another device.
        SetBlock(loudspeakerFrames);
        if (stream == null) StageEngine.Platform.Log(StageEngine.LogKind.Warning, $"{name} can't be used: {SDL_GetError()}");
        else SDL_ResumeAudioStreamDevice(stream);
        return stream;
    }

    static void SetBlock(int frames) => SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, $"{frames}");

    static double BlockSeconds(SDL_AudioStream* stream, int rate)
    {
        if (stream == null) return 0;
        SDL_AudioSpec spec;
        int frames;
        return SDL_GetAudioDeviceFormat(SDL_GetAudioStreamDevice(stream), &spec, &frames) && spec.freq > 0
            ? frames / (double)spec.freq
            : BlockFrames / (double)rate;
    }

    static void Close(ref SDL_AudioStream* stream)
    {
        // Waits for a callback that is running, so nothing is called afterwards.
        if (stream != null) SDL_DestroyAudioStream(stream);
        stream = null;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Play(nint self, SDL_AudioStream* stream, int wanted, int total)
    {
        var device = (SdlAudioDevice)GCHandle.FromIntPtr(self).Target;
        for (int left = wanted / sizeof(float); left > 0;)
        {
            Span<float> block = device.played.AsSpan(0, Math.Min(left + (left & 1), device.played.Length));
            block.Clear();
            device.render(block);
            fixed (float* samples = block) SDL_PutAudioStreamData(stream, (nint)samples, block.Length * sizeof(float));
            left -= block.Length;
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Listen(nint self, SDL_AudioStream* stream, int wanted, int total)
    {
        var device = (SdlAudioDevice)GCHandle.FromIntPtr(self).Target;
        fixed (float* samples = device.heard)
            for (int bytes; (bytes = SDL_GetAudioStreamData(stream, (nint)samples, device.heard.Length * sizeof(float))) > 0;)
            {
                Span<float> heard = device.heard.AsSpan(0, bytes / sizeof(float));
                device.capture(device.pair == null ? heard : device.pair.Join(heard));
            }
    }

    public void Dispose()
    {
        Close(ref output);
        Close(ref input);
        silence?.Dispose();
        if (HasSound) SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        self.Free();
    }
}
