/*
 * Opens the audio engine in a chosen mode, plays a pair of packaged tracks and gives the engine
 * back on destruction. Subclasses call StartEngine on their first frame. Tracks are addressed as 0
 * and 1, in the order LoadTracks adds them.
 */
using com.quorble.Audio;
using com.quorble.common;
using StageEngine;
using static com.quorble.Audio.APMode;

namespace AppScripts;

/// <summary>A panel that has the audio engine for as long as it stands.</summary>
public abstract class AudioTestPanel : DevScript
{
    const int PlayAndRecord = 12;
    protected const APMode Analyses = APMode_Flow | APMode_Tune | APMode_Chord | APMode_RhythmModeFlow | APMode_RecordVolume;

    protected void StartEngine(APMode mode)
    {
        AudioProcess.resetAudioSession(PlayAndRecord);
        // This panel is passed as the owner, and OnDestroyed releases the engine under the same
        // owner.
        SharedEngine.OpenEar(this, mode);
        AudioProcess.audioInit();
        AudioProcess.start();
        AudioProcess.debugFree(1);
    }

    protected override void OnDestroyed() => SharedEngine.Ear.Release(this);

    protected static void LoadTracks(string first, string second)
    {
        // Tracks left from an earlier load would otherwise keep the numbers 0 and 1.
        AudioProcess.clearAllTracks();
        AudioProcess.addAudioTrackFileName(Platform.PackagedFolder + first);
        AudioProcess.addAudioTrackFileName(Platform.PackagedFolder + second);
    }

    public void PlayAllTracks()
    {
        AudioProcess.setTrackStartTime(0, 0);
        AudioProcess.setTrackStartTime(1, 0);
        AudioProcess.playAllTracks();
    }

    /// <summary>The other of the two is heard again.</summary>
    protected static void Mute(int track)
    {
        AudioProcess.silentTrack(track);
        AudioProcess.resumeSilentTrack(1 - track);
    }
}
