using System.Collections;
using System.Globalization;
using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;

namespace CSGames;

// What the ear is asked, and what becomes of its answers.
public sealed partial class MNModeSingLayer
{
    /// <summary>The timing of a beat that had no onset.</summary>
    const int NoOnset = -9;
    /// <summary>Seconds after which a beat without an answer counts as missed.</summary>
    const float VerdictPatience = 1.5f;

    [TemplateField] Text gameScoreText;
    [TemplateField] Image microImage;

    public bool enableAudioProcess = true;
    /// <summary>The sung syllables are checked too, which changes no score.</summary>
    public bool enableASR;

    readonly StripEar ear = new();
    readonly HashSet<int> unanswered = [];
    /// <summary>Moments at which each staff has a note of its own: one that is sung is enough.</summary>
    readonly HashSet<int> choices = [];
    StripScore score;
    Routine verdictWait;
    int curMeasureIndex;

    [NotCopied] public RecognizeMode recognizeMode { get; private set; }
    [NotCopied] public SungSyllables Syllables { get; } = new();
    /// <summary>By the key of each moment of the last run: 1 when its syllable was sung.</summary>
    [NotCopied] public Dictionary<int, int> beatASRResultDict { get; private set; } = [];

    void initAudioProcess() => ear.Open(APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RhythmModeFlow
        | APMode.APMode_RecordVolume, audioCallBack);

    void freeAudioProcess()
    {
        // The host's ear goes on to other games.
        if (StripEar.Exists) AudioProcess.setRecognizeType(0);
        ear.Release();
    }

    public void setRecognizeMode(RecognizeMode mode)
    {
        (mnLayer, recognizeMode) = (this, mode);
        StripEar.Listen(audioCallBack);
        AudioProcess.enableTuneCal(0);
        AudioProcess.setRecognizeType(mode == RecognizeMode.Rhythm ? 2 : 0);
        AudioProcess.setRecordVolumeCallback(recordVolumeCallback);
        AudioProcess.startRecordVolume();
    }

    public void setRecognizeEnable(bool enable)
    {
        enableAudioProcess = enable;
        if (!enable)
        {
            AudioProcess.enableTuneCal(0);
            AudioProcess.enableRecordVolumeCal(0);
            return;
        }
        staff.showPlaybackData = false;
        setRecognizeMode(recognizeMode);
        AudioProcess.enableCal(1);
        resetAudioES();
    }

    void _collision()
    {
        if (enableASR) CutMeasure();
        Dictionary<int, BeatRender> beats = staff.TakeDueBeats();
        // Nobody sings a held note again: it takes the result of the one that began it.
        foreach ((int slot, BeatRender beat) in beats.ToArray())
            if (Stroke.IsTied(staff.Track(slot), beat.beatRenderIndex)) beats.Remove(slot);
        bool isSimulated = PlatformUtil.isEditor();
        if (beats.Count == 0 || !isSimulated && (curPlayMode != PlayMode.Sing || !enableAudioProcess)) return;
        StripMoment moment = ear.Join((int)MathF.Ceiling(staff.Place), beats);
        if (enableASR)
            foreach (BeatRender beat in beats.Values) Syllables.Expect(curMeasureIndex, moment.Key, beat.numbered);
        unanswered.Add(moment.Key);
        if (isSimulated)
        {
            dealAudioCallBack(BeatVerdict.OnTime, moment.Key, System.Random.Shared.Next(NoOnset, -NoOnset));
            return;
        }
        if (beats.Count > 1) choices.Add(moment.Key);
        foreach (BeatRender beat in beats.Values)
        {
            ear.Expect(StripMoment.Of(moment.Key, [beat]), staff.Track(0));
            if (beats.Count > 1 || recognizeMode == RecognizeMode.Rhythm) ear.Send();
            else ear.SendForVoice();
        }
    }

    static void audioCallBack(int status, int index, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (mnLayer == null) return;
        mnLayer.log($"audioCallBack status={status} index={index} isExistEndPoint={isExistEndPoint} offsetTime={offsetTime}");
        int heard = AudioProcess.getNewStatus(status, offsetTime);
        if (!mnLayer.ear.IsFinal(index, heard)) return;
        try { mnLayer.dealAudioCallBack(heard, index, offsetTime); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    void dealAudioCallBack(int status, int key, int offsetTime)
    {
        // The note of the other staff has an answer too.
        if (status <= 0 && choices.Remove(key)) return;
        if (!unanswered.Remove(key) || !ear.TryGetBeats(key, out var beats)) return;
        if (beats.Upper >= 0) Judge(0, beats.Upper);
        if (beats.Lower >= 0) Judge(1, beats.Lower);
        score.Add(status);

        void Judge(int track, int beat)
        {
            Keep(track, beat);
            staff.beatPitchResultDict[track][beat] = offsetTime;
            for (int held = beat + 1; Stroke.IsTied(staff.Track(track), held); held++) Keep(track, held);
        }

        void Keep(int track, int beat)
        {
            staff.changeBeatNodeColor(status, beat, track);
            staff.beatStatusResultDict[track][beat] = status;
            staveDataCallback?.Invoke(View, beat, status, (int)score.Current.curTotalScore, track);
        }
    }

    void OnGameScoreUpdate(GameScore now) => gameScoreText.Value = now.curTotalScore.ToString(CultureInfo.InvariantCulture);

    void ForgetAnswers()
    {
        ear.BeginRun();
        unanswered.Clear();
        choices.Clear();
        staff.ClearResults();
        Syllables.Clear();
        beatASRResultDict = [];
        score.Reset();
        OnGameScoreUpdate(score.Current);
    }

    /// <summary>Goes on when every beat that was sent has its answer.</summary>
    void AfterVerdicts(Action then)
    {
        if (unanswered.Count == 0) then();
        else verdictWait = StartRoutine(WaitResultBack(then));
    }

    IEnumerator WaitResultBack(Action then)
    {
        for (float waited = 0; unanswered.Count > 0 && waited < VerdictPatience; waited += Time.Delta) yield return Wait.NextFrame;
        choices.Clear();
        foreach (int key in unanswered.ToArray()) dealAudioCallBack(BeatVerdict.Missed, key, NoOnset);
        verdictWait = null;
        then();
    }

    void StopWaitingForVerdicts()
    {
        if (verdictWait != null) StopRoutine(verdictWait);
        verdictWait = null;
    }

    /// <summary>The level is in decibels; the grey that covers the microphone gives way as the voice grows.</summary>
    static void recordVolumeCallback(float level)
    {
        if (mnLayer == null || !mnLayer.staff.IsMoving) return;
        Image meter = mnLayer.microImage;
        float shown = Math.Clamp((-level - 90) / 50, 0, 1);
        Tween.Kill(meter);
        Tween.Value(() => meter.FillAmount, fill => meter.FillAmount = fill, shown, 0.1f, meter);
    }

    // Syllables

    /// <summary>What the microphone hears goes to the recogniser too.</summary>
    public void startAudioStreamRec()
    {
        if (!enableASR) return;
        AudioProcess.audioCallBackWith((RecordStreamCallBack)Syllables.recordStreamCallback, APCallbackType.APCallbackType_RecordStream);
        AudioProcess.enableRecordStreamCal(1);
    }

    public void stopAudioStreamRec()
    {
        if (enableASR) AudioProcess.enableRecordStreamCal(0);
    }

    void CutMeasure()
    {
        float[] starts = staff.Track(0).measureWidthOffsetArr;
        if (curMeasureIndex + 1 < starts.Length && staff.Place > starts[curMeasureIndex + 1])
            Syllables.processRecordStream(curMeasureIndex++);
    }

    IEnumerator DealyDealASR(Action then)
    {
        const int Checks = 10;
        Syllables.processRecordStream(curMeasureIndex);
        PanelManager.ShowToast(2, "正在处理结果", Object);
        for (int i = 0; i < Checks && Syllables.IsWaiting; i++)
        {
            log($"DealyDealASR ===== {Syllables.curSendASRIndex}:{Syllables.curGetASRIndex}");
            yield return Wait.Seconds(1);
        }
        if (!Syllables.IsWaiting) log($"DealyDealASR OK ===== {Syllables.curSendASRIndex}:{Syllables.curGetASRIndex}");
        PanelManager.HideToast();
        beatASRResultDict = Syllables.dealASRResult();
        then();
    }
}
