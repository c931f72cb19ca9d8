/*
 * Starts the audio engine on the first frame; its public methods then load two tracks, play them,
 * and silence one or both.
 */
using com.quorble.Audio;

namespace AppScripts;

/// <summary>Plays two backing tracks and mutes them in turn.</summary>
public sealed class AudioPlayerTest : AudioTestPanel
{
    bool Ison;

    protected override void OnFirstFrame() => AudioInit();

    public void AudioInit() => StartEngine(Analyses);

    public void PlayMusic()
    {
        LoadTracks("/mp3/0.mp3", "/mp3/demo.mp3");
        PlayAllTracks();
    }

    public void silentTrack()
    {
        // Ison starts false, so the first call mutes track 0 and the second mutes track 1.
        Mute(Ison ? 1 : 0);
        Ison = !Ison;
    }

    public void siletAll()
    {
        AudioProcess.silentTrack(0);
        AudioProcess.silentTrack(1);
    }

    public void resumeTrack()
    {
        AudioProcess.resumeSilentTrack(0);
        AudioProcess.resumeSilentTrack(1);
    }
}
