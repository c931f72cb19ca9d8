using com.quorble.common;
using CSUtils;
using MusicEngine.Analysis;
using StageEngine;

namespace com.quorble.Audio;

/// <summary>
/// The way to the microphone and everything that listens to it: pitch, chords, judged events, loudness.
/// One engine at a time; all calls come from the main thread. Operations that need an engine do nothing without one.
/// </summary>
public static unsafe partial class AudioProcess
{
    internal const string Prefix = "____AudioProcess___ ";

    static IntPtr audioProcessPtr;
    static int audioTrackCount;
    static float androidAudioDelayTime = -1;

    static AudioProcess()
    {
        FrameLoop.Beginning += () =>
        {
            End();
            androidAudioDelayTime = -1;
        };
        StgComm.CSceneManager.NoteEar = () => AudioProcess_Internal.Engine(audioProcessPtr)?.Note();
    }

    /// <summary>The live engine or latency test, which share this place.</summary>
    public static IntPtr AudioPtr => audioProcessPtr;
    public static int AudioTrackCount => audioTrackCount;
    /// <summary>Measured seconds, -1 when nothing was measured.</summary>
    public static float AndroidAudioDelayTime => androidAudioDelayTime;
    public static float AudioLatency => 0;
    public static float BufferLatency => 0;

    static void Log(string text, LogKind kind = LogKind.Log) => Platform.Log(kind, Prefix + text);

    /// <summary>Ends what the backing tracks hold of an engine that is going.</summary>
    static partial void FreeTracks();

    public static int create(float rate, int mode)
    {
        if (audioProcessPtr != 0)
        {
            Log("create 重复创建！！" + Stack(), LogKind.Error);
            return 1;
        }
        Log("create " + (APMode)mode);
        audioProcessPtr = AudioProcess_Internal.audioProcess_new((int)rate, mode);
        AudioProcess_Internal.setFilterDB(audioProcessPtr, -48);
        if (androidAudioDelayTime > 0) setAudioDelay(androidAudioDelayTime);
        audioTrackCount = 0;
        return 1;
    }

    public static int create(float rate, APMode mode) => create(rate, (int)mode);

    public static void free()
    {
        // For the log pages: nothing is wrong that a console should tell.
        CLog.E("", $"{Prefix}audioProcess_free {Stack()}");
        if (audioProcessPtr == 0) CLog.E("", $"{Prefix}already free {Stack()}");
        End();
    }

    static void End()
    {
        IntPtr engine = audioProcessPtr;
        audioProcessPtr = 0;
        FreeTracks();
        AudioProcess_Internal.audioProcess_free(engine);
        audioTrackCount = 0;
    }

    static string Stack() => "StackTrace=[" + Environment.StackTrace + "]";

    public static void start() => AudioProcess_Internal.audioProcess_start(audioProcessPtr);
    public static void pause() => AudioProcess_Internal.audioProcess_pause(audioProcessPtr);

    /// <summary>Remembers the measured delay, in seconds, for this engine and all that follow.</summary>
    public static void setAudioDelay(float delayTime)
    {
        androidAudioDelayTime = delayTime;
        AudioProcess_Internal.audioProcess_setAudioDelay(audioProcessPtr, delayTime);
    }

    public static void createDeviceAudioDelayTest(string path)
    {
        // An engine that nobody can reach any more would keep the microphone, and its accompaniments their numbers.
        End();
        audioProcessPtr = AudioProcess_Internal.audioProcess_createAudioDelayTest(path);
    }

    /// <summary>Null while there is none.</summary>
    public static LatencyTest DelayTest => AudioProcess_Internal.DelayTest(audioProcessPtr);
    public static void startDeviceAudioDelayTest() => AudioProcess_Internal.audioProcess_startAudioDelayTest(audioProcessPtr);

    public static void destroyDeviceAudioDelayTest()
    {
        AudioProcess_Internal.audioProcess_destroyAudioDelayTest(audioProcessPtr);
        End();
    }

    // Only other systems need these; screens call them around the creation.
    public static void audioInit() { }
    public static void resetAudioSession(int mode) { }
    public static void setAudioLatency(float latency) { }
    public static void debugFree(int flag) { }
    public static void debugFree(bool flag) { }

    /// <summary>Sets the receiver of one kind of result; the latest wins.</summary>
    public static void audioCallBackWith<T>(T handler, APCallbackType type) where T : Delegate =>
        AudioProcess_Internal.audioProcess_audioCallBackWith(audioProcessPtr, handler, (int)type);

    public static void audioCallBackWith(CallBackDelegate handler, APCallbackType type) =>
        audioCallBackWith<CallBackDelegate>(handler, type);
    public static void audioCallBackWith(TuneCallBackDelegate handler, APCallbackType type) =>
        audioCallBackWith<TuneCallBackDelegate>(handler, type);
    public static void audioCallBackWith(ChordToneCallBackDelegate handler, APCallbackType type) =>
        audioCallBackWith<ChordToneCallBackDelegate>(handler, type);
    public static void audioCallBackWith(AudioDelayCallbackDelegate handler, APCallbackType type) =>
        audioCallBackWith<AudioDelayCallbackDelegate>(handler, type);

    public static void audioCallBackWith(RecordStreamCallBack handler, APCallbackType type) =>
        audioCallBackWith<RecordStreamCallBack>(handler, type);
    public static void setRecordVolumeCallback(RecordVolumeDelegate callback) =>
        AudioProcess_Internal.audioProcess_setRecordVolumeCallBack(audioProcessPtr, callback);

    /// <summary>Judges expected events (1) or forgets them (0).</summary>
    public static void enableCal(int flag)
    {
        Log("enableCal " + flag);
        AudioProcess_Internal.audioProcess_enableCal(audioProcessPtr, flag);
    }

    /// <summary>Drops the events that have no answer yet; those that come are judged as before.</summary>
    public static void beginRun() => AudioProcess_Internal.audioProcess_beginRun(audioProcessPtr);
    /// <summary>Drops those of one beat.</summary>
    public static void forget(int beatIndex) => AudioProcess_Internal.audioProcess_forget(audioProcessPtr, beatIndex);

    /// <summary>For who judges the pitch or loudness itself: a sound is due.</summary>
    public static void ask() => AudioProcess_Internal.audioProcess_ask(audioProcessPtr);
    /// <summary>The run has asked for sounds, but the microphone is missing or switched off.</summary>
    public static bool isDeaf() => AudioProcess_Internal.audioProcess_isDeaf(audioProcessPtr);
    /// <summary>The run was heard, but too faintly to be judged.</summary>
    public static bool isFaint() => AudioProcess_Internal.audioProcess_isFaint(audioProcessPtr);

    public static void enableTuneCal(int flag)
    {
        Log("enableTuneCal " + flag);
        AudioProcess_Internal.audioProcess_enableTuneCal(audioProcessPtr, flag);
    }

    public static void enableChordCal(int flag)
    {
        Log("enableChordCal " + flag);
        AudioProcess_Internal.audioProcess_enableChordCal(audioProcessPtr, flag);
    }

    public static void enableRecordVolumeCal(int flag)
    {
        Log("enableRecordVolumeCal " + flag);
        AudioProcess_Internal.audioProcess_enableRecordVolumeCal(audioProcessPtr, flag);
    }

    /// <summary>Delivers the microphone's raw samples to the receiver of that kind (1) or stops doing so (0).</summary>
    public static void enableRecordStreamCal(int flag)
    {
        Log("enableRecordStreamCal " + flag);
        AudioProcess_Internal.audioProcess_enableRecordStreamCal(audioProcessPtr, flag);
    }

    public static void enableCal(bool flag) => enableCal(flag ? 1 : 0);
    public static void enableTuneCal(bool flag) => enableTuneCal(flag ? 1 : 0);
    public static void enableChordCal(bool flag) => enableChordCal(flag ? 1 : 0);
    public static void enableRecordVolumeCal(bool flag) => enableRecordVolumeCal(flag ? 1 : 0);

    /// <summary>0 keys and strings, 1 bells and mouth organ, 2 drums: any beat.</summary>
    public static void setRecognizeType(int type)
    {
        Log("setRecognizeType " + type);
        AudioProcess_Internal.audioProcess_setRecognizeType(audioProcessPtr, &type);
    }

    /// <summary>One analyser serves both types that screens name.</summary>
    public static void setTuneType(int type) => Log("setTuneType " + type);

    // The matching enable... call is what starts the results.
    public static void startTune() => Log("startTune");
    public static void startChordTune() => Log("startChordTune");

    public static void startRecordVolume()
    {
        Log("startRecordVolume");
        AudioProcess_Internal.audioProcess_startRecordVolume(audioProcessPtr);
    }

    /// <summary>Microseconds that only grow; works without an engine.</summary>
    public static ulong getTimeStamp() => AudioProcess_Internal.audioProcess_getTimeStamp();

    /// <summary>Sends one expected event; it is answered exactly once unless judging is switched off before.</summary>
    public static void audioDispatch(AudioEvent audioEvent)
    {
        Log(audioEvent.ToString());
        AudioProcess_Internal.audioProcess_audioDispatch(audioProcessPtr, audioEvent);
    }

    /// <summary>The <see cref="BeatVerdict"/> on a judged event.</summary>
    public static int getNewStatus(int status, int offsetTime) => status == BeatVerdict.Missed ? BeatVerdict.Missed : offsetTime switch
    {
        > 3 => BeatVerdict.Late,
        < -3 => BeatVerdict.Early,
        _ => BeatVerdict.OnTime,
    };

    /// <summary>The open strings of the instrument whose chords are expected, from string 1 on.</summary>
    public static void setChordInfor(int[] tuneArr, int capo, int key)
    {
        fixed (int* tuning = tuneArr)
            AudioProcess_Internal.audioProcess_setChordInfor(audioProcessPtr, tuning, tuneArr?.Length ?? 0, capo, key);
    }

    /// <summary>Sets the expected chord from pairs of string (from 0) and fret, and returns a frequency for each pair.</summary>
    /// <param name="validUKEmptyString">On a ukulele the engine also gets the <see cref="UkuleleAlternatives"/>.</param>
    public static float[] setChordFreArr(int[] dataArr, bool validUKEmptyString)
    {
        int[] alternatives = validUKEmptyString ? UkuleleAlternatives(dataArr) : [];
        fixed (int* pairs = dataArr, others = alternatives)
            return PtrConvert.convertFloatArr(
                (IntPtr)AudioProcess_Internal.audioProcess_setChordFreArr(
                    audioProcessPtr, pairs, dataArr.Length, others, alternatives.Length),
                dataArr.Length / 2);
    }

    public static float[] setChordFreArr(int[] dataArr, int validUKEmptyString = 0) => setChordFreArr(dataArr, validUKEmptyString != 0);

    static readonly int[] ukulele = [9, 4, 0, 7];

    /// <summary>What the pressed strings, if there are one or two, sound at other frets: pairs that the chord has nowhere.</summary>
    public static int[] UkuleleAlternatives(int[] pairs)
    {
        var pressed = Enumerable.Range(0, pairs.Length / 2)
            .Where(i => pairs[2 * i + 1] >= 1)
            .Select(i => (String: pairs[2 * i], Fret: pairs[2 * i + 1]))
            .ToList();
        var found = new List<int>();
        if (pressed.Count is < 1 or > 2) return [];
        foreach (var (s, f) in pressed)
            for (int fret = 0; fret <= 2; fret++)
                if (fret != f && !IsSounded(pairs, s, fret)) found.AddRange([s, fret]);
        return [.. found];
    }

    static bool IsSounded(int[] pairs, int s, int fret)
    {
        if (s < 0 || s >= ukulele.Length) return false;
        for (int i = 0; i + 1 < pairs.Length; i += 2)
            if (pairs[i] >= 0 && pairs[i] < ukulele.Length && ukulele[s] + fret == ukulele[pairs[i]] + pairs[i + 1]) return true;
        return false;
    }

    public static ToneData[] convertToneDataArr(IntPtr ptr, int length) =>
        PtrConvert.convertGenericArr<ToneData, AudioProcess_Internal.ToneData>(ptr, length, convertToneData);

    public static ToneData convertToneData(IntPtr ptr)
    {
        var n = (AudioProcess_Internal.ToneData*)ptr;
        return new()
        {
            fre = n->fre,
            fre1 = n->fre1,
            freAmp = n->freAmp,
            correctFre = n->correctFre,
            power = n->power,
            chord_statusArr = PtrConvert.convertIntArr((IntPtr)n->chord_statusArr, n->chord_length),
            chord_freArr = PtrConvert.convertFloatArr((IntPtr)n->chord_freArr, n->chord_length),
            chord_status = n->chord_status,
            chord_length = n->chord_length,
            chord_validStatus = n->chord_validStatus,
        };
    }

    public static void resetWriteRecordFile() => AudioProcess_Internal.audioProcess_resetWriteRecordFile(audioProcessPtr);
    public static void enableWriteRecordFile(int flag) => AudioProcess_Internal.audioProcess_enableWriteRecordFile(audioProcessPtr, flag);
}
