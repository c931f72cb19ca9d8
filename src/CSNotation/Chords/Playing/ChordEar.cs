using com.quorble.Audio;
using com.quorble.common;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>One look of the ear at the expected chord.</summary>
/// <param name="Status">1 when the whole chord is heard.</param>
/// <param name="ValidStatus">0 when it was struck since it was asked for.</param>
public readonly record struct ChordVerdict(int Status, int[] StatusArr, float[] FreArr, int ValidStatus)
{
    public bool IsRight => Status == 1 && ValidStatus == 0;
}

/// <summary>Listens for one chord at a time. Of several, the one that was switched on last gets the verdicts, on the main thread.</summary>
public sealed class ChordEar(Action<ChordVerdict> heard)
{
    const string tag = nameof(ChordEar);
    const APMode Hearing = APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume;

    int[] tuning = [];
    int capo, key;

    public bool IsOn { get; private set; }
    /// <summary>The frequencies of the strings that sound in the expected chord.</summary>
    public float[] Expected { get; private set; } = [];

    /// <summary>For a screen of its own; in a lesson the microphone is open already.</summary>
    public void Open()
    {
        AudioProcess.resetAudioSession(12);
        SharedEngine.OpenEar(this, Hearing);
        AudioProcess.audioInit();
        AudioProcess.enableES(false);
        AudioProcess.enableChordCal(false);
        AudioProcess.enableTuneCal(false);
        AudioProcess.enableCal(true);
        AudioProcess.start();
        AudioProcess.startChordTune();
        AudioProcess.debugFree(true);
    }

    /// <summary>While a chord is waited for, the screen says that the microphone is dead.</summary>
    public void WatchMicrophone(Component screen) => VoiceMeter.Watch(screen, () => IsOn);

    public void Close()
    {
        if (IsOn) Switch(false);
        SharedEngine.Ear.Release(this);
    }

    /// <summary>A group without a tuning has the usual one of its instrument.</summary>
    public static int[] TuningOf(in ChordGroupData group) =>
        group.tunerInfo.values is { Length: > 0 } given ? given : ChordUtil.TuningOf(ChordNode.StringsOf(group.type));

    public void Tune(in ChordGroupData group) => Tune(TuningOf(group), group.capo, (int)group.addKey);

    /// <param name="openStrings">Pitches, the first string first.</param>
    public void Tune(int[] openStrings, int capoFret, int keyShift) => (tuning, capo, key) = (openStrings, capoFret, keyShift);

    /// <param name="frets">One for each string; -1 is silent.</param>
    public void Expect(int[] frets) => ExpectSounds(AudioProcess.fretArrToDataArr(frets, 0, frets.Length), frets.Length == 4);

    /// <param name="sounds">As the beats of a score hold them.</param>
    public void ExpectSounds(int[] sounds, bool isUkulele = false)
    {
        if (!StripEar.Exists) return;
        // Another view may have tuned the shared ear meanwhile.
        AudioProcess.setChordInfor(tuning, capo, key);
        Expected = AudioProcess.setChordFreArr(sounds, isUkulele) ?? [];
    }

    /// <summary>Notes of any instrument.</summary>
    public void ExpectPitches(int[] pitches)
    {
        Tune(pitches, 0, 0);
        ExpectSounds(AudioProcess.fretArrToDataArr(new int[pitches.Length], 0, pitches.Length));
    }

    public void Switch(bool isOn)
    {
        IsOn = isOn;
        if (!StripEar.Exists) return;
        if (isOn)
        {
            Register();
            AudioProcess.enableTuneCal(false);
        }
        AudioProcess.enableChordCal(isOn);
    }

    /// <summary>From now on the engine answers here.</summary>
    public void Register()
    {
        if (!StripEar.Exists) return;
        CLog.i(tag, "AudioProcess:调用注册事件");
        AudioProcess.audioCallBackWith(new ChordToneCallBackDelegate(audioCallBackWithValid1), APCallbackType.APCallbackType_Chord);
        CLog.i(tag, "AudioProcess:注册事件ChordToneCallBackDelegate成功");
    }

    void audioCallBackWithValid1(IntPtr records, int count)
    {
        if (!IsOn || count < 1) return;
        try
        {
            ToneData tone = AudioProcess.convertToneData(records);
            heard(new ChordVerdict(tone.chord_status, tone.chord_statusArr, tone.chord_freArr, tone.chord_validStatus));
        }
        catch (Exception fault)
        {
            CLog.Ex("错误", fault);
        }
    }

    /// <summary>The same for what was heard elsewhere.</summary>
    public void Take(int[] statusArr, float[] freArr, int status, int count, int validStatus)
    {
        CLog.i(tag, $"status {status}, validStatus {validStatus}");
        if (IsOn && count > 0) heard(new ChordVerdict(status, statusArr, freArr, validStatus));
    }

    /// <summary>Draws a verdict on the expected chord's diagram.</summary>
    public void ShowOn(ChordNode diagram, in ChordVerdict verdict, bool isAccepted) =>
        diagram.updateChordStatus(verdict.Status, verdict.StatusArr, verdict.FreArr, Expected, verdict.ValidStatus, isAccepted);
}
