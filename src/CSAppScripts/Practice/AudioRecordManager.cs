using System.Globalization;
using com.quorble.Audio;
using CSUtils;

namespace CSAppScripts;

/// <summary>Records the child's playing into a file that can be sent and shared.</summary>
public sealed class AudioRecordManager : Singleton<AudioRecordManager>
{
    public static string recordFileId = "", recordFileDirectory = "", wavFilePath = "", mp3FilePath = "";
    public static bool audioSuccess;
    public bool isAudioRecording;

    /// <summary>The ear must have been created: it is what records.</summary>
    public void createAudioRecorder()
    {
        AudioRecorder.create();
        AudioRecorder.setSuccessCallback(Mp3EncodeSuccess);
    }

    /// <summary>Begins a new file, or goes on with the one that was paused.</summary>
    public void startAudioRecorder()
    {
        if (isAudioRecording)
        {
            AudioRecorder.resumeRecord();
            return;
        }
        recordFileId = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds().ToString(CultureInfo.InvariantCulture);
        recordFileDirectory = WaitingRecordings.Folder + "/";
        Directory.CreateDirectory(recordFileDirectory);
        wavFilePath = recordFileDirectory + recordFileId + ".wav";
        CLog.E("AudioRecordManager", wavFilePath + "..................................开始录音");
        // At once: a stop may follow right away.
        AudioRecorder.startRecord(wavFilePath);
        isAudioRecording = true;
    }

    public void pauseAudioRecorder() => AudioRecorder.pauseRecord();

    public void stopAudioRecorder()
    {
        AudioRecorder.stopRecord();
        isAudioRecording = false;
        CLog.E("AudioRecordManager", "音频录制结束**************");
    }

    public void encodeAudioWavToMp3()
    {
        mp3FilePath = recordFileDirectory + recordFileId + ".mp3";
        AudioRecorder.encodeToMp3(wavFilePath, mp3FilePath);
    }

    public static void Mp3EncodeSuccess(string wavPath, string mp3Path)
    {
        CLog.i("AudioRecordManager", "音频录制成功 ___audioRecorder___ Mp3EncodeSuccess " + mp3Path);
        audioSuccess = true;
        deleteAudioRecordFile(wavPath);
    }

    public static void deleteAudioRecordFile(string filePath)
    {
        CLog.i("AudioRecordManager", "___audioRecorder___ deleteAudioRecordFile: " + filePath);
        CFile.DeleteFile(filePath, null);
    }

    public void freeAudioRecorder() => AudioRecorder.free();
}
