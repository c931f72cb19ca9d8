using CSUtils;
using StageEngine;

namespace com.quorble.Audio;

/// <summary>Both paths of a finished encoding.</summary>
public delegate void AudioRecorderSuccessCallback(string wavPath, string mp3Path);

/// <summary>Records the microphone of the live audio engine to a WAV file, and makes an MP3 of it.</summary>
public static class AudioRecorder
{
    const string tag = "AudioRecorder";
    static AudioRecorderSuccessCallback success;

    static bool PtrIsNull => AudioProcess.AudioPtr == 0;
    static MusicEngine.Analysis.AudioEngine Engine => AudioProcess_Internal.Engine(AudioProcess.AudioPtr);

    public static void create()
    {
        CLog.W(tag, "___AudioRecorder___ create : ");
        if (PtrIsNull) CLog.W(tag, "___AudioRecorder___ create");
    }

    public static void setSuccessCallback(AudioRecorderSuccessCallback handler)
    {
        CLog.W(tag, "___AudioRecorder___ setSuccessCallback : " + handler);
        if (!PtrIsNull) success = handler;
    }

    public static void startRecord(string filePath)
    {
        CLog.W(tag, "___AudioRecorder___ startRecord : " + filePath);
        if (Engine is not { } engine || string.IsNullOrEmpty(filePath)) return;
        try { engine.Recorder.Start(filePath); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            CLog.Ex(tag, "The recording can't be written to " + filePath, e);
        }
    }

    public static void pauseRecord()
    {
        CLog.W(tag, "___AudioRecorder___ pauseRecord");
        Engine?.Recorder.Pause();
    }

    public static void resumeRecord()
    {
        CLog.W(tag, "___AudioRecorder___ resumeRecord");
        Engine?.Recorder.Resume();
    }

    /// <summary>The file is complete when this returns.</summary>
    public static void stopRecord()
    {
        CLog.W(tag, "___AudioRecorder___ stopRecord");
        try { Engine?.Recorder.Stop(); }
        catch (IOException e) { CLog.Ex(tag, "The recording could not be completed", e); }
    }

    /// <summary>
    /// Reports to whoever is registered now: the next recording may begin, or the engine end, before the file is complete.
    /// </summary>
    public static void encodeToMp3(string wavPath, string mp3Path)
    {
        CLog.W(tag, "___AudioRecorder___ encodeToMp3 : " + mp3Path);
        if (string.IsNullOrEmpty(wavPath) || string.IsNullOrEmpty(mp3Path)) return;
        AudioRecorderSuccessCallback report = success;
        void Done() => FrameLoop.Post(() => report?.Invoke(wavPath, mp3Path));
        if (Engine is { } engine) StgUtils.BackgroundWork.Run(() => engine.EncodeMp3(wavPath, mp3Path, Done));
    }

    public static double getRecordTime() => 0;

    public static void free()
    {
        if (PtrIsNull) Platform.Log(LogKind.Warning, "___AudioRecorder___ free  ERROR!!! 没创建？？多次释放？？");
        else CLog.W(tag, "___AudioRecorder___ free");
    }
}
