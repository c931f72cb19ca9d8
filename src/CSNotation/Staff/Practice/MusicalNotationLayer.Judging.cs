using com.quorble.Audio;
using CSAppScripts;
using CSUtils;

// Right or wrong: by ear and by keys.
public sealed partial class MusicalNotationLayer
{
    /// <summary>Seconds after a beat at which its keys are looked at, and for how long a press is remembered.</summary>
    const float KeyDelay = 0.3f, KeyMemory = 0.4f;

    readonly StripEar ear = new();
    readonly StripScore score;
    readonly HashSet<int> keyInDownList = [], _waitKeysArr = [];
    readonly List<(float Time, int Note)> presses = [];
    bool _waitForKey;
    int _waitIndex;

    /// <summary>Beats are sent to the ear.</summary>
    public bool enableAudioProcess = true;

    /// <summary>The child only listens: every beat is right.</summary>
    public bool IsShown => isTeacherPlayMode || _mnGameMode is MNGameMode.Listen or MNGameMode.BITEditor or MNGameMode.BITMaster;

    void Judge(in StripMoment moment)
    {
        if (IsShown)
        {
            dealAudioCallBack(BeatVerdict.OnTime, moment.Key, 0, 0);
            score.AddUnjudged();
        }
        else if (_mnGameMode > MNGameMode.BITBranch) return;
        else if (ChecksKeys) checkKeyDown(moment.Key, moment.Pitches);
        else if (HasKeys) waitKeyDown(moment.Pitches, moment.Key);
        else
        {
            ear.Expect(moment, Main);
            ear.SendForAll(Main);
        }
    }

    /// <summary>Colours the beats of a moment, tells the host and counts the points.</summary>
    /// <param name="reserve">The moment's key.</param>
    public void dealAudioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime)
    {
        if (!ear.TryGetBeats(reserve, out var beats) || !ear.IsFinal(reserve, status)) return;
        changeBeatNodeColor(status, beats.Upper, 0, true);
        changeBeatNodeColor(status, beats.Lower, 1, true);
        bool hasLower = beats.Lower >= 0;
        staveDataCallback?.Invoke(null, hasLower ? beats.Lower : beats.Upper, status, (int)score.Current.curTotalScore, hasLower ? 1 : 0);
        updateGameScore(status);
    }

    public void updateGameScore(int status) => score.Add(status);

    // The ear

    public void initAudioProcess() =>
        ear.Open(APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume, audioCallBack);

    public void startAudioProcess()
    {
        mnLayer = this;
        StripEar.Listen(audioCallBack);
        // After a drum game any sound would be right.
        AudioProcess.setRecognizeType(0);
        AudioProcess.enableCal(1);
        resetAudioES();
    }

    public void freeAudioProcess() => ear.Release();

    /// <summary>Switched off, the ear goes on listening and is only told of no more beats.</summary>
    public void setRecognizeEnable(bool enable)
    {
        enableAudioProcess = enable;
        if (!enable) return;
        showPlaybackData = false;
        startAudioProcess();
    }

    public void dispatchGameAudioEvent(AudioEvent audioEvent) => AudioProcess.audioDispatch(audioEvent);

    /// <summary>An answer of the ear, on the main thread.</summary>
    public static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (mnLayer == null) return;
        try { mnLayer.dealAudioCallBack(AudioProcess.getNewStatus(status, offsetTime), reserve, isExistEndPoint, offsetTime); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    // Keys

    public void onKeyDown(int note)
    {
        keyInDownList.Add(note);
        if (isRun != 1) return;
        if (_waitForKey) checkWaitKeyIsDown();
        else if (ChecksKeys) presses.Add((curPlayTime, note));
    }

    public void onKeyUp(int note) => keyInDownList.Remove(note);

    /// <summary>Each key of a moment must have been pressed once since shortly before it; other keys do no harm.</summary>
    /// <param name="beatIndex">The moment's key.</param>
    public void checkKeyDown(int beatIndex, int[] pitchArr)
    {
        presses.RemoveAll(press => curPlayTime - press.Time >= KeyMemory);
        var counted = presses.FindAll(press => pitchArr.Contains(press.Note) && !IsForNextBeat(press));
        presses.RemoveAll(counted.Contains);

        bool isComplete = pitchArr.All(pitch => counted.Count(press => press.Note == pitch) == 1);
        float off = isComplete && counted.Count > 0 ? curPlayTime - counted[^1].Time - KeyDelay : 0;
        int verdict = !isComplete ? BeatVerdict.Missed : off switch
        {
            < -0.1f => BeatVerdict.Early,
            > 0.1f => BeatVerdict.Late,
            _ => BeatVerdict.OnTime,
        };
        dealAudioCallBack(verdict, beatIndex, 0, 0);
    }

    /// <summary>Of quickly repeated notes the next may be struck before this one is looked at.</summary>
    bool IsForNextBeat((float Time, int Note) press)
    {
        for (int slot = 0; slot < SlotCount; slot++)
        {
            int track = TrackIn(slot);
            if (nextBeatIndexArr[track] >= TrackOf(track).beatRenderLength || NextBeat(track).pitchArr?.Contains(press.Note) != true)
                continue;
            if (press.Time > (curPlayTime - KeyDelay + NextBeat(track).beatOffsetTime) / 2) return true;
        }
        return false;
    }

    /// <summary>The score stands until these keys are held.</summary>
    /// <param name="index">The moment's key.</param>
    public void waitKeyDown(int[] pitchArr, int index)
    {
        _waitKeysArr.Clear();
        _waitKeysArr.UnionWith(pitchArr);
        _waitIndex = index;
        if (checkWaitKeyIsDown()) return;
        _waitForKey = true;
        sound.StopMidi();
    }

    public bool checkWaitKeyIsDown()
    {
        _waitKeysArr.ExceptWith(keyInDownList);
        if (_waitKeysArr.Count > 0) return false;
        goOn();
        return true;
    }

    public void goOn()
    {
        bool hasWaited = _waitForKey;
        _waitForKey = false;
        dealAudioCallBack(BeatVerdict.OnTime, _waitIndex, 0, 0);
        Clock.Time -= 0.01f;
        sound.PlayMidi();
        // The accompaniment has gone on meanwhile, and the score would hurry after it.
        if (hasWaited) _playBG();
    }
}
