using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

// Running, asking the ear, and colouring what it has heard.
public sealed partial class NumberedScoreLayer
{
    const APMode Modes = APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume;
    const int DemonstratedStatus = 4;

    /// <summary>A demonstration: every beat counts as hit.</summary>
    [NotCopied] public bool isTeacherPlayMode;
    /// <summary>Its mode is 1 for a beat of the lower row.</summary>
    [NotCopied] public onStaveDataCallBack staveDataCallback;

    /// <summary>The sounding beats that have reached the cursor in this frame, by row.</summary>
    [NotCopied] readonly Dictionary<int, BeatRender> collisionBeatRenders = [];
    /// <summary>The results of the lower row by beat; the upper one's stand where a single row has them.</summary>
    [NotCopied] readonly Dictionary<int, int> lowerResults = [];
    bool hasEar;

    public void initAudioWarp()
    {
        hasEar = true;
        ear.Open(Modes, audioCallBack);
    }

    public void setRecognizeEnable(bool enable)
    {
        enableAudioProcess = enable;
        if (!enable) return;
        showPlaybackData = false;
        startAudioProcess();
    }

    public void startAudioProcess()
    {
        if (!hasEar) initAudioWarp();
        nsLayer = this;
        StripEar.Listen(audioCallBack);
        AudioProcess.setRecognizeType(ApplicationData.Instance.drumTestModeEnable ? 2 : 1);
        AudioProcess.enableCal(true);
        resetAudioES();
    }

    public void Play() => StartRun();
    public void Pause() => StopRun();

    public override void StartRun()
    {
        // Other views of a lesson may have had the ear since.
        if (enableAudioProcess) startAudioProcess();
        base.StartRun();
    }

    public void Reset()
    {
        if (!IsLoaded) return;
        Pause();
        ear.BeginRun();
        score.Reset();
        beatResultDict.Clear();
        lowerResults.Clear();
        JumpTo(0);
        resetBeatsColor();
    }

    protected override void OnFrame()
    {
        if (isRun == 0)
        {
            replay.Step();
            return;
        }
        if (MoveOn())
        {
            CLog.i(tag, "GameOver");
            Pause();
            onGameOverEvent.Raise(score.Current);
            return;
        }
        _collision();
        sound.Step();
    }

    void _collision()
    {
        for (int slot = 0; slot < SlotCount; slot++)
        {
            int track = TrackIn(slot);
            if (!IsDue(track)) continue;
            ref BeatRender beat = ref NextBeat(track);
            PassBeat(track);
            if (beat.isEmpty == 1) continue;
            CLog.i(tag, $"trackIndex {track} , _collision {beat.beatRenderIndex}");
            ShowStored(slot, beat.beatRenderIndex);
            if (enableAudioProcess || isTeacherPlayMode) collisionBeatRenders[slot] = beat;
        }
        if (collisionBeatRenders.Count == 0) return;

        StripMoment moment = combineFlag
            ? ear.Join((int)MathF.Ceiling(-ContentX), collisionBeatRenders)
            : StripMoment.Of(collisionBeatRenders[0]);
        collisionBeatRenders.Clear();
        if (isTeacherPlayMode)
        {
            dealAudioCallBack(DemonstratedStatus, moment.Key);
            score.AddUnjudged();
        }
        else if (TryGetBeats(moment.Key, out var beats) && TryGetHeldResult(beats, out int held)) dealAudioCallBack(held, moment.Key);
        else dispatchGameAudioEvent(moment);
    }

    void dispatchGameAudioEvent(in StripMoment moment)
    {
        // By pitch: the lower track may have strings of its own.
        ear.Expect(moment, Main);
        audioEvent.sfftFlag = ApplicationData.Instance.sfftFlag ? 1 : 0;
        audioEvent.sfft_isBeforeSame = ApplicationData.Instance.drumTestModeEnable ? 1 : 0;
        ear.SendForAll(Main);
    }

    /// <param name="key">A beat's index, or with two tracks the key of their moment.</param>
    bool TryGetBeats(int key, out (int Upper, int Lower) beats)
    {
        beats = (key, -1);
        return !combineFlag || ear.TryGetBeats(key, out beats);
    }

    /// <summary>Nobody strikes a moment in which all notes are only held on: it has the result of what it holds.</summary>
    bool TryGetHeldResult((int Upper, int Lower) beats, out int status)
    {
        bool isUpperHeld = StripEar.TryGetTiedResult(Main, beats.Upper, beatResultDict, out status);
        if (beats.Lower < 0 || beats.Upper >= 0 && !isUpperHeld) return isUpperHeld;
        bool isLowerHeld = StripEar.TryGetTiedResult(TrackOf(combineTrackIndex), beats.Lower, lowerResults, out int lower);
        status = isUpperHeld ? Math.Min(status, lower) : lower;
        return isLowerHeld;
    }

    public static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        CLog.i(tag, $"audioCallBack status={status} index={reserve} isExistEndPoint={isExistEndPoint} offsetTime={offsetTime}");
        Deliver(nsLayer, status, reserve, offsetTime);
    }

    public override void dealAudioCallBack(int status, int reserve)
    {
        if (!TryGetBeats(reserve, out (int Upper, int Lower) beats) || !ear.IsFinal(reserve, status)) return;
        if (TryGetHeldResult(beats, out int held)) status = held;
        if (beats.Upper >= 0) Paint(0, beats.Upper, StripEar.Keep(Main, beats.Upper, beatResultDict, status));
        if (beats.Lower >= 0) Paint(1, beats.Lower, StripEar.Keep(TrackOf(combineTrackIndex), beats.Lower, lowerResults, status));
        updateGameScore(status);
        bool isLower = beats.Lower >= 0;
        staveDataCallback?.Invoke(null, isLower ? beats.Lower : beats.Upper, status, totalScore, isLower ? 1 : 0);
    }

    protected override void Paint(int slot, int beatIndex, int status) => CCBeatNode.ShowStatus(BeatNode(slot, beatIndex), status);

    /// <param name="index">0 for the upper row, anything else for the lower one.</param>
    public void changeBeatNodeColor(int status, int reserve, int index) => Paint(index == 0 ? 0 : 1, reserve, status);
    public void resetBeatsColor() => clearBeatNodeStatus();
}
