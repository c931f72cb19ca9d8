namespace com.quorble.Audio;

[Flags]
public enum APMode
{
    APMode_Flow = 1, APMode_Tune = 2, APMode_Follow = 4, APMode_Control = 8, APMode_Chord = 16, APMode_OnseLoop = 32,
    APMode_RhythmModeFlow = 64, APMode_WaitMode = 128, APMode_RecordVolume = 256, APMode_RecordStream = 512,
}

public enum APCallbackType
{
    APCallbackType_Flow, APCallbackType_Tune, APCallbackType_TrackTune, APCallbackType_Control, APCallbackType_Chord,
    APCallbackType_RhythmModeFlow, APCallbackType_WaitMode, APCallbackType_RecordVolume, APCallbackType_RecordStream,
    APCallbackType_PlayOver, APCallbackType_AudioDelay,
}

// All of these are called on the main thread, at the start of a frame.

/// <summary>
/// One judged event: 0 is a miss; reserve is the event's beat index; the offset counts steps of 32 ms, -9 when not heard.
/// </summary>
public delegate void CallBackDelegate(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex);
/// <summary>The pitch in hertz, 0 for none, and its amplitude.</summary>
public delegate void TuneCallBackDelegate(float fre, float amp);
/// <summary>Native <see cref="ToneData"/> records; see <see cref="AudioProcess.convertToneDataArr"/>.</summary>
public delegate void ChordToneCallBackDelegate(IntPtr toneDataPtr, int length);
/// <summary>Seconds.</summary>
public delegate void AudioDelayCallbackDelegate(float audioDelay);
/// <summary>Loudness of the microphone in decibels.</summary>
public delegate void RecordVolumeDelegate(float data);
public delegate void RecordStreamCallBack(IntPtr dataArrPtr, int length);

/// <summary>One musical event that the player is expected to sound.</summary>
public struct AudioEvent
{
    /// <summary>When the cursor reached the beat, on the clock of <see cref="AudioProcess.getTimeStamp"/>.</summary>
    public ulong timeStamp;
    public float duration;
    /// <summary>String (from 1) and fret, in turn.</summary>
    public int[] soundArr;
    public int beatIndex;
    public byte[] _tuneArr;
    public int _adKey, preLength, delayLength, sfftFlag, sfft_isFirst;
    public float[] sfft_referFreArr, sfft_tieFreArr, sfft_validFreArr;
    public int sfft_isBeforeSame, sfft_enableDetectEndPoint;

    public override readonly string ToString() =>
        $"index={beatIndex} timeStamp={timeStamp} duration={duration} tuneArr={List(_tuneArr)} adKey={_adKey} "
        + $"soundArr={List(soundArr)} sfftFlag={sfftFlag} isFirst={sfft_isFirst} referFreArr={List(sfft_referFreArr)} "
        + $"tieFreArr={List(sfft_tieFreArr)} validFreArr={List(sfft_validFreArr)} isBeforeSame={sfft_isBeforeSame} detectPoint={sfft_enableDetectEndPoint}";

    static string List<T>(T[] values) => values == null ? "null" : "[" + string.Concat(values.Select(v => v + ",")) + "]";
}

/// <summary>A reading of the pitch or of the expected chord.</summary>
public struct ToneData
{
    public float fre, fre1, freAmp, correctFre, power;
    /// <summary>For each expected tone: how strongly it is heard (0 to 7) and its frequency, 0 when missing.</summary>
    public int[] chord_statusArr;
    public float[] chord_freArr;
    /// <summary>1 when the whole chord is heard.</summary>
    public int chord_status;
    public int chord_length;
    /// <summary>0 when the sound was played since the chord was asked for.</summary>
    public int chord_validStatus;
}
