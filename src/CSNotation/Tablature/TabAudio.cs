using com.quorble.Audio;
using CSAppScripts;
using CSUtils;

namespace CSNotation;

/// <summary>What the strip and the page of a tablature both need of the audio engine: the ear, and recordings by their kind.</summary>
public sealed class TabAudio(StripSound sound, StripEar ear)
{
    const APMode Modes = APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_RecordVolume | APMode.APMode_RecordStream;

    readonly Dictionary<TrackAudioType, int> bgAudioTypeIndex = [];

    public bool IsOpen { get; private set; }

    public void Open(CallBackDelegate answer)
    {
        IsOpen = true;
        ear.Open(Modes, answer);
        AudioProcess.startTune();
        AudioProcess.enableTuneCal(0);
        if (!BLEHelper.instance.isVolumeCosplaMode) return;
        AudioProcess.setRecordVolumeCallback(recordVolumeCallback);
        AudioProcess.enableRecordVolumeCal(1);
    }

    public static void recordVolumeCallback(float volume) => BLEHelper.instance.doLedBlink(volume - 5);

    /// <summary>A missing file is passed over, and so is a second one of a kind.</summary>
    public void addAudioTrackName(string audioPath, TrackAudioType trackAudioType)
    {
        if (!bgAudioTypeIndex.ContainsKey(trackAudioType) && sound.AddBacking(audioPath, alone: !sound.HasBacking))
        {
            CLog.i(nameof(TabAudio), "add backAudioPath = " + audioPath);
            bgAudioTypeIndex[trackAudioType] = sound.BackingCount - 1;
        }
        resetAudioES();
    }

    public void clearAllTracks()
    {
        bgAudioTypeIndex.Clear();
        sound.ClearBacking();
    }

    public void resetAudioES() => StripSound.TellEar(sound.HasBacking, sound.HasBacking);

    /// <summary>The child's own part is heard only when they listen.</summary>
    public void reseuAudioTrackSlient(bool isListening)
    {
        foreach ((TrackAudioType kind, int track) in bgAudioTypeIndex)
            sound.TurnBacking(track, isListening || kind == TrackAudioType.Accompaniment);
    }

    /// <summary>The two recordings of a library score: where they were put, or else in the audio folder. Null without either.</summary>
    public static (string Performance, string Accompaniment)? Find(string performance, string accompaniment)
    {
        if (File.Exists(performance) || File.Exists(accompaniment)) return (performance, accompaniment);
        (performance, accompaniment) = (LessonUtil.SharedPath("audio", performance), LessonUtil.SharedPath("audio", accompaniment));
        return File.Exists(performance) || File.Exists(accompaniment) ? (performance, accompaniment) : null;
    }
}
