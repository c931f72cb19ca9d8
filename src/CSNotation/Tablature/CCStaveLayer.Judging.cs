using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using static CSNotation.GameMode;

namespace CSNotation;

// What the ear is asked, what its answers do, and the ways of playing.
public sealed partial class CCStaveLayer
{
    /// <summary>A beat that begins within so many seconds is let come before the strip stops.</summary>
    const float SoonAfter = 0.1f;

    [NotCopied]
    public GameMode curGameMode
    {
        get;
        private set => (field, Clock.StopsAtNotes) = (value, value is GameMode_ErrorWait1 or GameMode_ErrorWait2);
    }

    /// <summary>The beat that must be played right next, and the last one before the strip goes on.</summary>
    [NotCopied] public int curErrorBeatIndex, stopBeatIndex;
    /// <summary>A wrong beat was heard and has not been made good.</summary>
    [NotCopied] public bool practiceWillStop;

    [NotCopied] readonly FretLights lights = new();
    /// <summary>The strip has stopped by itself, and a right beat starts it again.</summary>
    bool isWaiting;

    public void initAudioWarp()
    {
        staveLayer = this;
        audio.Open(audioCallBack);
    }

    /// <summary>Other views of a lesson listen too; each takes the answers when its turn comes.</summary>
    void TakeEar()
    {
        if (!audio.IsOpen) initAudioWarp();
        staveLayer = this;
        StripEar.Listen(audioCallBack);
        AudioProcess.setRecognizeType(0);
    }

    public void startAudioProcess()
    {
        TakeEar();
        audio.resetAudioES();
        audio.reseuAudioTrackSlient(curGameMode == GameMode_Listen);
    }

    public void setRecognizeEnable(bool enable)
    {
        enableAudioProcess = enable;
        if (!enable) return;
        showPlaybackData = false;
        startAudioProcess();
    }

    public void setGameMode(GameMode gameMode)
    {
        CLog.i(tag, "setGameMode=" + gameMode);
        bool wasListening = curGameMode == GameMode_Listen;
        curGameMode = gameMode;
        Reset();
        audio.reseuAudioTrackSlient(gameMode == GameMode_Listen);
        if (gameMode is GameMode_Challenge or GameMode_ErrorWait2) return;

        SetScrollEnable(gameMode is GameMode_Practice or GameMode_Listen or GameMode_TeacherPlay);
        enableAudioProcess = gameMode is GameMode_Practice or GameMode_Score or GameMode_ErrorWait1;
        enableSelectBeat = false;
        sound.TurnAllTracks(gameMode == GameMode_Listen && !sound.IsBackingOn);
        if (gameMode == GameMode_Score) setSpeed(1);
        if (gameMode == GameMode_Listen) AudioProcess.enableCal(0);
        if (gameMode == GameMode_ErrorWait1 && !wasListening) return;

        bool needsPulse = gameMode == GameMode_Score && isGuitar && !sound.IsBackingOn;
        sound.TurnMetronome(gameMode != GameMode_Listen && (isMetronomeOn || needsPulse));
    }

    // Beats at the cursor

    void _collision()
    {
        if (curGameMode == GameMode_ErrorWait1 && practiceWillStop && StopsForError()) return;
        if (!IsDue(curTrackIndex)) return;

        int index = nextBeatIndex;
        bool hasNotes = NextBeat(curTrackIndex).isEmpty != 1, isSilent = Stroke.IsSilent(NextBeat(curTrackIndex));
        if (!isSilent && curGameMode == GameMode_ErrorWait1 && practiceWillStop && index == stopBeatIndex)
        {
            WaitForError();
            return;
        }
        PassBeat(curTrackIndex);
        LightFrets(index, hasNotes);
        if (!hasNotes) return;

        ShowStored(0, index);
        if (curGameMode == GameMode_TeacherPlay) Paint(0, index, 1);
        if (isSilent) return;
        if (curGameMode == GameMode_ErrorWait2)
        {
            curErrorBeatIndex = index;
            WaitForError();
        }
        else if (enableAudioProcess) Send(index);
    }

    bool StopsForError()
    {
        bool hasNext = nextBeatIndex < beatCount;
        if (hasNext && !Stroke.IsSilent(NextBeat(curTrackIndex)) && NextBeat(curTrackIndex).beatOffsetTime - curPlayTime < SoonAfter)
        {
            stopBeatIndex = nextBeatIndex;
            return false;
        }
        stopBeatIndex = hasNext ? curBeatIndex : curErrorBeatIndex;
        WaitForError();
        return true;
    }

    void WaitForError()
    {
        Pause();
        isWaiting = true;
        Send(curErrorBeatIndex);
    }

    void LightFrets(int index, bool hasNotes)
    {
        if (!FretLights.CanShow(Main) || BLEHelper.instance.isVolumeCosplaMode) return;
        if (hasNotes) lights._turnOnBeatRenderLight(Main, index, false);
        lights._findAndTurnOnNextBeatToFlash(Main, index + 1);
    }

    void Send(int index)
    {
        if (ApplicationData.Instance.sfftFlag) ear.ExpectStrings(Main, index);
        else
        {
            ear.Fill(StripMoment.Of(beatRenderArr[index]), Main);
            audioEvent.sfftFlag = 0;
        }
        // A wrong result that a tie hands on could never be made good.
        bool isHeld = StripEar.TryGetTiedResult(Main, index, beatResultDict, out int status) && (status > 0 || !isWaiting);
        if (isHeld) dealAudioCallBack(status, index);
        else ear.Send();
    }

    // Answers

    public static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        CLog.i(tag, $"audioCallBack status={status} index={reserve} isExistEndPoint={isExistEndPoint} offsetTime={offsetTime} "
            + $"packageLength={packageLength} collisionIndex={collisionIndex}");
        Deliver(staveLayer, status, reserve, offsetTime);
    }

    public override void dealAudioCallBack(int status, int reserve)
    {
        if (StripEar.TryGetTiedResult(Main, reserve, beatResultDict, out int held) && (held > 0 || !isWaiting)) status = held;
        beatResultDict[reserve] = status;
        bool waitsForErrors = curGameMode is GameMode_ErrorWait1 or GameMode_ErrorWait2;
        if (waitsForErrors && !CountsWhileWaiting(status, reserve)) return;

        Paint(0, reserve, status);
        updateGameScore(status);
        Item.staveDataCallback?.Invoke(this, reserve, status, totalScore, -1);
        PlayData.Instance.play_beats_status_arr.Add(status);
        if (isWaiting) GoOnAfter(reserve);
    }

    /// <summary>Where the strip waits, only right beats count; a wrong one is asked for again.</summary>
    bool CountsWhileWaiting(int status, int beat)
    {
        if (curGameMode == GameMode_ErrorWait1 && !practiceWillStop)
        {
            if (status == 0) (curErrorBeatIndex, practiceWillStop) = (beat, true);
            return status != 0;
        }
        // A strip that the child has paused stays paused, whatever is played.
        if (beat != curErrorBeatIndex || !isWaiting) return false;
        if (status == 0) Send(curErrorBeatIndex);
        return status != 0;
    }

    void GoOnAfter(int rightBeat)
    {
        int next = rightBeat + 1;
        while (next <= stopBeatIndex && next < beatCount && Stroke.IsSilent(beatRenderArr[next])) next++;
        if (practiceWillStop && next <= stopBeatIndex)
        {
            Send(curErrorBeatIndex = next);
            return;
        }
        // The beat that the strip stopped in front of has just been played.
        if (practiceWillStop && nextBeatIndex == stopBeatIndex) PassBeat(curTrackIndex);
        practiceWillStop = false;
        StartWithHost();
    }

    protected override void Paint(int slot, int beatIndex, int status) => CCBeatNode.ShowStatus(BeatNode(0, beatIndex), status, isGuitar);

    public static void changeBeatNode(CCStaveLayer layer, int status, int beatIndex) => layer.Paint(0, beatIndex, status);
}
