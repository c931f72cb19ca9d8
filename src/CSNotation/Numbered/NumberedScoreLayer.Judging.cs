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

        StripMoment moment = combineFlag ? ear.Join((int)MathF.Ceiling(-ContentX), collisionBeatRenders) : StripMoment.Of(collisionBeatRenders[0]);
        collisionBeatRenders.Clear();
        if (isTeacherPlayMode)
        {
            dealAudioCallBack(DemonstratedStatus, moment.Key);
            score.AddUnjudged();
        }
        else if (!combineFlag && StripEar.TryGetTiedResult(Main, moment.Key, beatResultDict, out int held)) dealAudioCallBack(held, moment.Key);
        else dispatchGameAudioEvent(moment);
    }

    void dispatchGameAudioEvent(in StripMoment moment)
    {
        // By pitch: the lower track may have strings of its own.
        ear.Expect(moment, Main);
        audioEvent.sfftFlag = ApplicationData.Instance.sfftFlag ? 1 : 0;
        audioEvent.sfft_isBeforeSame = ApplicationData.Instance.drumTestModeEnable ? 1 : 0;
        ear.Send();
    }

    public static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        CLog.i(tag, $"audioCallBack status={status} index={reserve} isExistEndPoint={isExistEndPoint} offsetTime={offsetTime}");
        Deliver(nsLayer, status, reserve, offsetTime);
    }

    /// <param name="reserve">A beat's index, or with two tracks the key of their moment.</param>
    public override void dealAudioCallBack(int status, int reserve)
    {
        (int Upper, int Lower) beats = (reserve, -1);
        if (!combineFlag)
        {
            if (StripEar.TryGetTiedResult(Main, reserve, beatResultDict, out int held)) status = held;
            beatResultDict[reserve] = status;
        }
        else if (!ear.TryGetBeats(reserve, out beats)) return;

        Paint(0, beats.Upper, status);
        Paint(1, beats.Lower, status);
        updateGameScore(status);
        bool isLower = beats.Lower >= 0;
        staveDataCallback?.Invoke(null, isLower ? beats.Lower : beats.Upper, status, totalScore, isLower ? 1 : 0);
    }

    protected override void Paint(int slot, int beatIndex, int status) => CCBeatNode.ShowStatus(BeatNode(slot, beatIndex), status);

    /// <param name="index">0 for the upper row, anything else for the lower one.</param>
    public void changeBeatNodeColor(int status, int reserve, int index) => Paint(index == 0 ? 0 : 1, reserve, status);
    public void resetBeatsColor() => clearBeatNodeStatus();
}
