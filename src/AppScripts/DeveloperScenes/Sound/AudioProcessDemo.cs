/*
 * Draws a panel of buttons that drive the audio engine and labels that show what it last reported.
 * A start button registers a callback and starts an analysis; the engine then calls back into the
 * static methods below, which write the static result fields that the labels read when they are
 * next drawn. Because those fields are static, they are shared by all instances and outlive a
 * destroyed panel.
 */
using com.quorble.Audio;
using CSUtils;
using StageEngine;
using static com.quorble.Audio.APCallbackType;
using static com.quorble.Audio.AudioProcess;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>Tries the audio engine's analyses one by one and shows what each last reported.</summary>
public sealed class AudioProcessDemo : AudioTestPanel
{
    public static float _curFre, _curVolume;
    public static string chordTuneResult, audioEventResult;
    int beatIndexDemo = 1;

    /// <summary>
    /// A static constructor runs once per process, so the handler that clears the results is not
    /// added again with each panel.
    /// </summary>
    static AudioProcessDemo() => FrameLoop.Beginning += () => (_curFre, _curVolume, chordTuneResult, audioEventResult) = (0, 0, null, null);

    protected override void OnFirstFrame() => StartEngine(Analyses | APMode.APMode_RecordStream);

    protected override void DrawPanel()
    {
        DevGui.LabelAlign = TextAlign.MiddleLeft;
        Section("Audio Track播放背景音乐相关 ", DrawTracks);
        Section("Audio RecordVolume录音音量相关", DrawVolume);
        Section("Audio Tune调音相关", DrawTune);
        Section("Audio ChordTune调音相关", DrawChord);
        Section("Audio AudioEvnet识别相关", DrawEvents);
    }

    static void Section(string heading, Action drawRow)
    {
        Group(heading, drawRow);
        DevGui.Space(50);
    }

    void DrawTracks()
    {
        if (Pressed("addAudioTrackFiles")) LoadTracks("/mp3/gameNum1.mp3", "/mp3/gameNum2.mp3");
        if (Pressed("playAllTracks()")) PlayAllTracks();
        // Mute also lets the other track be heard, so these two buttons switch between the tracks.
        if (Pressed("silentTrack(0)")) Mute(0);
        if (Pressed("silentTrack(1)")) Mute(1);
        if (Pressed("setTrackSpeed(0.5f)")) setTrackSpeed(0.5f);
        if (Pressed("stopAllTracks()")) stopAllTracks();
    }

    static void DrawVolume()
    {
        if (Pressed("startRecordVolume()"))
        {
            // Registered before the recording starts, so the first readings already have a
            // receiver.
            setRecordVolumeCallback(recordVolumeCallback);
            startRecordVolume();
            enableRecordVolumeCal(1);
            enableCal(1);
        }
        DevGui.Label("_curVolume=" + _curVolume);
        // Switches off the calculation alone; the label keeps the last volume.
        if (Pressed("stopRecordVolume()")) enableRecordVolumeCal(0);
    }

    static void DrawTune()
    {
        if (Pressed("startTune()"))
        {
            // The cast fixes the delegate type, which has to suit the callback type passed beside
            // it: tune here, chord and flow in the methods below.
            audioCallBackWith((TuneCallBackDelegate)tuneCallBack, APCallbackType_Tune);
            startTune();
            enableTuneCal(1);
            enableCal(1);
        }
        DevGui.Label("_curFre=" + _curFre);
        if (Pressed("stopTune()")) enableTuneCal(0);
    }

    static void DrawChord()
    {
        if (Pressed("startChordTune()"))
        {
            audioCallBackWith((ChordToneCallBackDelegate)chordTuneCallback, APCallbackType_Chord);
            startChordTune();
            // The calculation stays off at first: only the tuning is given here, and the chord to
            // listen for comes with the next button, which then switches the calculation on.
            enableChordCal(0);
            enableCal(0);
            setChordInfor([69, 64, 60, 67], 0, 0);
        }
        if (Pressed("setChordFreArr()"))
        {
            setChordFreArr(fretArrToDataArr([3, 0, 0, 0], 0, -1), true);
            enableChordCal(1);
            enableCal(1);
        }
        DevGui.Label("识别结果" + chordTuneResult);
        if (Pressed("stopChordTune()")) enableChordCal(0);
    }

    void DrawEvents()
    {
        if (Pressed("startAuioTune()"))
        {
            audioCallBackWith((CallBackDelegate)audioEventCallBack, APCallbackType_Flow);
            setPlayType(1);
            enableES(1);
            setRecognizeType(0);
            startTune();
            enableCal(1);
        }
        // The index starts at 1 and rises with each press, so only a panel's first event carries
        // sfft_isFirst = 1.
        if (Pressed("dispatchAudioEvent()")) audioDispatch(ChordEvent(beatIndexDemo++));
        DevGui.Label("识别结果" + audioEventResult);
    }

    /// <summary>A ukulele's C chord. Nothing is tied over, so there are no tied and no valid frequencies.</summary>
    static AudioEvent ChordEvent(int index)
    {
        byte[] tuning = [69, 64, 60, 67];
        // Pairs of string and fret: the first string is held at fret 3 and the other three are
        // open.
        int[] sounds = [1, 3, 2, 0, 3, 0, 4, 0];
        return new AudioEvent
        {
            timeStamp = getTimeStamp(),
            duration = 1,
            soundArr = sounds,
            beatIndex = index,
            _tuneArr = tuning,
            sfftFlag = 1,
            sfft_isFirst = index == 1 ? 1 : 0,
            sfft_referFreArr = convertSoundArrToFreArr(tuning, sounds, 0),
        };
    }

    /// <summary>
    /// A comma follows the last value too: 1 and 2 give "[1,2,]", an empty array "[]". A null array
    /// throws ArgumentNullException.
    /// </summary>
    public static string arrToString<T>(T[] values) => $"[{string.Concat(values.Select(value => value + ","))}]";

    public static void recordVolumeCallback(float data)
    {
        Log("recordVolumeCallback=" + data);
        _curVolume = data;
    }

    public static void tuneCallBack(float fre, float amp)
    {
        Log("tuneCallBack=" + fre);
        _curFre = fre;
    }

    public static void chordTuneCallback(IntPtr toneDataPtr, int length)
    {
        // First throws InvalidOperationException when there is no data, and a null array ends in
        // ArgumentNullException. Both are logged and the previous result stays on the panel, as
        // chordTuneResult is set last; other exceptions pass to the caller.
        try
        {
            ToneData tone = convertToneDataArr(toneDataPtr, length).First();
            string heard = arrToString(tone.chord_freArr);
            // Success takes status 1 together with valid status 0; any other pair is logged as a
            // failure. The panel shows both raw numbers.
            string verdict = tone is { chord_status: 1, chord_validStatus: 0 } ? "成功 status=1" : "失败 status=0";
            Log($"chordTuneCallback {verdict}  freArr={heard}");
            chordTuneResult = $"status={tone.chord_status} valid={tone.chord_validStatus} freArr={heard}";
        }
        catch (Exception e) when (e is InvalidOperationException or ArgumentNullException)
        {
            CLog.Ex("错误", e);
        }
    }

    public static void audioEventCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength,
        int collisionIndex)
    {
        // The argument reserve is shown as index; package length and collision index are left out.
        audioEventResult = $"status={status} index={reserve} isExistEndPoint={isExistEndPoint} offsetTime={offsetTime}";
        Log("audioCallBack " + audioEventResult);
    }
}
