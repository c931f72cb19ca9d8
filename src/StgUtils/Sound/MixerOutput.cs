/*
 * Plays the engine's clips through the music engine's mixer. Attach installs an instance as the
 * audio device and hooks the pump to the loop's input step; Play then wraps a clip in a
 * SamplePlayer, adds it to the mixer and returns a Voice. The Voice keeps no state of its own:
 * what it reads or sets goes straight to that player.
 */
using MusicEngine.Audio;
using StageEngine;

namespace StgUtils;

/// <summary>Lets the scene's sounds be heard through the music engine's mixer.</summary>
public sealed class MixerOutput : IAudioOutput
{
    /// <summary>To be called for every new loop; the device is chosen with <see cref="AudioSystem.Use"/>.</summary>
    public static void Attach(FrameLoop loop)
    {
        AudioOutput.Device = new MixerOutput();
        // Adds a handler on each call, so a second call with the same loop would pump twice in
        // each input step.
        loop.Input += AudioSystem.Pump;
    }

    public IAudioVoice Play(AudioClip clip, float volume, float pitch, bool loop, float fromSecond)
    {
        var player = new SamplePlayer(clip.Samples, clip.Channels, clip.SampleRate)
        {
            Volume = volume,
            Pitch = pitch,
            Loop = loop,
            Time = fromSecond,
        };
        AudioSystem.Mixer.Add(player);
        return new Voice(player);
    }

    sealed class Voice(SamplePlayer player) : IAudioVoice
    {
        public bool IsPlaying => player.IsPlaying;
        public float Time { get => player.Time; set => player.Time = value; }
        public float Volume { get => player.Volume; set => player.Volume = value; }
        public float Pitch { get => player.Pitch; set => player.Pitch = value; }
        public bool Paused { get => player.IsPaused; set => player.IsPaused = value; }
        public bool Loop { get => player.Loop; set => player.Loop = value; }
        public void Stop() => player.Stop();
    }
}
