using MusicEngine.Audio;
using StageEngine;

namespace com.quorble.Audio;

/// <summary>Told on the main thread when a backing track has ended, with the seconds it had reached.</summary>
public delegate void PlayEndCallbackDelegate(int index, float time);

// Accompaniments that play beside the microphone analysis, numbered in the order of adding.
public static unsafe partial class AudioProcess
{
    static BackingTracks tracks;

    /// <summary>They belong to the engine: without one, nothing plays.</summary>
    static BackingTracks Tracks =>
        audioProcessPtr == 0 ? null : tracks ??= new() { Failed = text => Platform.Log(LogKind.Error, Prefix + text) };

    /// <summary>Changes whenever tracks are added or cleared, so that a screen can tell whether they are still its own.</summary>
    public static int TracksVersion { get; private set; }

    static partial void FreeTracks()
    {
        tracks?.Dispose();
        tracks = null;
        TracksVersion++;
    }

    public static void enableAPTrackPlay(int flag)
    {
        if (audioProcessPtr == 0) return;
        Log("enableAPTrackPlay " + flag);
        Tracks.Enable(flag != 0);
    }

    public static void addAudioTrackFileName(string fileName, PlayEndCallbackDelegate callbackDelegate = null) =>
        Add([fileName], null, callbackDelegate);
    /// <summary>One track of several files, one after another.</summary>
    public static void addAudioTrackAppendFileNameArr(string[] fileNameArr, PlayEndCallbackDelegate callbackDelegate = null) =>
        Add(fileNameArr, null, callbackDelegate);
    /// <param name="timesArr">Where each file begins, in milliseconds.</param>
    public static void addAudioTrackAppendFileNameArr1(
        string[] fileNameArr, int[] timesArr, PlayEndCallbackDelegate callbackDelegate = null) =>
        Add(fileNameArr, timesArr, callbackDelegate);

    static void Add(string[] files, int[] times, PlayEndCallbackDelegate ended)
    {
        if (audioTrackCount >= BackingTracks.MostTracks) clearAllTracks();
        Log("addAudioTrack " + string.Join(", ", files));
        Tracks?.Add(files, times, ended == null ? null : (index, time) => ended(index, time));
        audioTrackCount++;
        TracksVersion++;
    }

    /// <summary>Where the next play begins, in seconds of the recording.</summary>
    public static void setTrackStartTime(int trackIndex, float startTime)
    {
        Log(FormattableString.Invariant($"setTrackStartTime {trackIndex} {startTime}"));
        Tracks?.SetStart(trackIndex, startTime);
    }

    /// <summary>The second of the recording that is heard now; null while it is silent.</summary>
    public static float? TrackTime(int index) => tracks?.TimeOf(index);

    public static void setTrackSpeed(int index, float speed)
    {
        Log(FormattableString.Invariant($"setTrackSpeed {index} {speed}"));
        Tracks?.SetSpeed(index, speed);
    }

    public static void playTrack(int index)
    {
        Log("playTrack " + index);
        Tracks?.Play(index);
    }

    public static void stopTrack(int index)
    {
        Log("stopTrack " + index);
        Tracks?.Stop(index);
    }

    /// <summary>The track runs on unheard.</summary>
    public static void silentTrack(int trackIndex)
    {
        Log("silentTrack " + trackIndex);
        Tracks?.Mute(trackIndex, true);
    }

    public static void resumeSilentTrack(int trackIndex)
    {
        Log("resumeSilentTrack " + trackIndex);
        Tracks?.Mute(trackIndex, false);
    }

    public static void clearAllTracks()
    {
        Log("clearAllTracks");
        Tracks?.Clear();
        audioTrackCount = 0;
        TracksVersion++;
    }

    /// <summary>Screens announce with it that an accompaniment will be in the room; the next switch says all that matters.</summary>
    public static void setPlayType(int type) { }

    /// <summary>Echo suppression: takes what the program plays out of what the microphone hears.</summary>
    public static void enableES(int flag)
    {
        Log("enableES " + flag);
        AudioProcess_Internal.audioProcess_enableES(audioProcessPtr, flag);
    }

    public static void enableES(bool flag) => enableES(flag ? 1 : 0);

    /// <summary>
    /// From now on this engine always suppresses the echo. Games switch that off where no
    /// accompaniment plays, but they count, speak and play films.
    /// </summary>
    public static void keepES() => AudioProcess_Internal.audioProcess_keepES(audioProcessPtr);

    static void WarnOld(string method) => Platform.Log(LogKind.Warning, "[Warning]___AudioProcess___ " + method);

    public static void setTrackSpeed(float speed)
    {
        WarnOld("setTrackSpeed 是废弃方法");
        for (int i = 0; i < audioTrackCount; i++) setTrackSpeed(i, speed);
    }

    public static void playAllTracks()
    {
        WarnOld("playAllTracks是废弃方法");
        enableAPTrackPlay(1);
        for (int i = 0; i < audioTrackCount; i++) playTrack(i);
    }

    public static void stopAllTracks()
    {
        WarnOld("stopAllTracks是废弃方法");
        for (int i = 0; i < audioTrackCount; i++) stopTrack(i);
        enableAPTrackPlay(0);
    }
}
