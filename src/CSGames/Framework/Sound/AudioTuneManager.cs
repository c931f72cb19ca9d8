using System.Globalization;
using com.quorble.Audio;

namespace CSGames;

public delegate void AudioTuneEvent(float fre);
public delegate void AudioTuneChordToneCall();

/// <summary>Hands the steady pitches and the chords that the ear hears to the game that listens.</summary>
public sealed class AudioTuneManager : Singleton<AudioTuneManager>
{
    const string tag = "AudioTuneManager", ErrorTag = "错误";

    /// <summary>The one listener; it is called on the main thread.</summary>
    public AudioTuneEvent OnAudioTuneCall;
    public static AudioTuneChordToneCall OnAudioChordToneCall;
    /// <summary>The ear listens.</summary>
    public bool isDoTunering;
    /// <summary>What it hears is passed on; games open and close this for each note.</summary>
    public bool isStartTune;
    public bool isNeedFilterData;
    public float currentFre, effectiveFre;
    /// <summary>While this card shows a match nothing counts.</summary>
    public SinglePictureNode ddSinglePictureNode = new();
    /// <summary>Whether it did at the last sample.</summary>
    public bool isShowMatch;
    /// <summary>For the chord: the open strings, and a fret for each, -1 for one that is not played.</summary>
    public int[] turnArr, fretArr;
    public float maxVolume = -90, minVolume = -150;
    readonly ToneWindow toneDataQueue = new(4);
    /// <summary>Hertz; samples, of which one comes every 16 ms; and by how much a new stroke is louder than what still rings.</summary>
    const float SameTone = 10, Attack = 10, Louder = 1.3f;
    /// <summary>For so many samples a new tone may sound like the old one, only louder. The filter would call that steady.</summary>
    const int FilterLag = 6;
    /// <summary>The tone that has had its answer, how long ago in samples, and the softest it has been since.</summary>
    float answered, sinceAnswer, softest;
    int louder;

    // The filter, see there

    public float instrumentMaxFre { get => toneDataQueue.Highest; set => toneDataQueue.Highest = value; }
    public float instrumentMinFre { get => toneDataQueue.Lowest; set => toneDataQueue.Lowest = value; }
    public int CHECK_MAX_COUNT { get => toneDataQueue.Size; set => toneDataQueue.Size = value; }
    public int CHECK_MIN_COUNT { get => toneDataQueue.Enough; set => toneDataQueue.Enough = value; }
    public int SOUND_MAX { get => toneDataQueue.Loudness; set => toneDataQueue.Loudness = value; }

    static void Guard(Action work)
    {
        try { work(); }
        catch (Exception e) { CLog.Ee(ErrorTag, e); }
    }

    public void StartAudioTune() => startTune();

    public void startTune()
    {
        CLog.i(tag, "startTune-----");
        isDoTunering = isStartTune = true;
        AudioProcess.startRecordVolume();
        AudioProcess.audioCallBackWith((TuneCallBackDelegate)tuneCallBack, APCallbackType.APCallbackType_Tune);
        AudioProcess.setTuneType(0);
        AudioProcess.enableChordCal(0);
        AudioProcess.enableTuneCal(1);
        AudioProcess.enableCal(1);
        AudioProcess.enableES(0);
    }

    public void stopTune()
    {
        AudioProcess.enableTuneCal(0);
        AudioProcess.enableRecordVolumeCal(0);
        isDoTunering = false;
    }

    /// <summary>What sounds now has had its answer. The same tone counts again when it is struck anew.</summary>
    public void TakeTone() => (answered, sinceAnswer, softest) = (effectiveFre, 0, float.MaxValue);

    void FollowAnswered(ToneData data)
    {
        louder = sinceAnswer++ > Attack && data.freAmp > Louder * softest ? louder + 1 : 0;
        if (answered != 0 && (louder > (isNeedFilterData ? FilterLag : 0) || MathF.Abs(data.fre - answered) >= SameTone))
        {
            answered = 0;
            // Samples of the old tone say nothing about the new one.
            toneDataQueue.Clear();
        }
        softest = sinceAnswer > Attack ? MathF.Min(softest, data.freAmp) : data.freAmp;
    }

    public static void tuneCallBack(float fre, float amp) => Guard(() =>
    {
        if (Instance.isDoTunering) Instance.dealWithFre(fre, amp);
    });

    public void dealWithFre(float fre, float amp) => dealWithFreData(new ToneData { fre = fre, freAmp = amp });

    public void dealWithFreData(ToneData data)
    {
        FollowAnswered(data);
        if (isNeedFilterData) data = filterToneData(data);
        isShowMatch = ddSinglePictureNode.isShowMatch;
        if (isShowMatch) toneDataQueue.Clear();
        if (isShowMatch || !checkToneData(data)) return;
        effectiveFre = data.fre;
        DebugLogErr($"effectiveFre======{UploadChain.Text(effectiveFre)}***********{isStartTune}", false);
        if (isStartTune && answered == 0) JudgeCurFre(effectiveFre);
    }

    public void JudgeCurFre(float fre)
    {
        currentFre = fre;
        OnAudioTuneCall?.Invoke(fre);
    }

    public static bool checkToneData(ToneData data) => data.fre > 0;

    public ToneData filterToneData(ToneData data) => toneDataQueue.Add(data);

    /// <summary>What a full window agrees on; a tone of 0 hertz when nothing.</summary>
    public ToneData getEffectData(List<ToneData> tones) => toneDataQueue.Judge([.. tones.Select(tone => tone.fre)]);

    public static void recordVolumeCallback(float _) => (Instance.maxVolume, Instance.minVolume) = (-10, -40);

    public static void DebugLogErr(string text, bool needTimestamp) =>
        CLog.E(tag, needTimestamp ? DateTime.Now.ToString("T", CultureInfo.InvariantCulture) + ": " + text : text);

    // Chords

    public void StartchordTune()
    {
        AudioProcess.audioCallBackWith((ChordToneCallBackDelegate)chordTuneCallback, APCallbackType.APCallbackType_Chord);
        AudioProcess.startChordTune();
        AudioProcess.enableChordCal(0);
        AudioProcess.enableCal(0);
        AudioProcess.setChordInfor(turnArr, 0, 0);
    }

    public void InitChordTune()
    {
        AudioProcess.setChordFreArr(AudioProcess.fretArrToDataArr(fretArr, 0, -1), 1);
        AudioProcess.enableChordCal(1);
        AudioProcess.enableCal(1);
    }

    public static void chordTuneCallback(IntPtr toneDataArrPtr, int length) => Guard(() =>
    {
        ToneData tone = AudioProcess.convertToneDataArr(toneDataArrPtr, length)[0];
        bool isRight = tone.chord_status == 1 && tone.chord_validStatus == 0;
        CLog.i(tag, isRight ? "chordTuneCallback 成功 status=1" : "chordTuneCallback 失败 status=0  freArr");
        if (isRight) OnAudioChordToneCall?.Invoke();
    });
}
