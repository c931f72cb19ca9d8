using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;

namespace CSNotation;

// Notes are announced to the judge of the keys, or to the ear; the verdicts of both go to the scorer.
public abstract partial class BlockStream
{
    public const int OnScreenKeys = 0, Microphone = 1;

    public int recognizeMode;
    /// <summary>Seconds by which a note is announced ahead.</summary>
    public float earlyTime = 0.3f;
    public PianoGameMgr.OnCollisionCallback onCollisionCallback;

    readonly StripEar ear = new();
    readonly StripScore score;
    int currKeyRecognizeIndex;

    /// <summary>After each judged note.</summary>
    protected abstract void OnGameScoreUpdate(GameScore gameScore);

    protected virtual void resetGameScore() => score.Reset();
    protected virtual void updateGameScore(int status) => score.Add(status);
    public void dealKeyCallback(int status) => updateGameScore(status);

    void earlyPointCollision()
    {
        if (currKeyRecognizeIndex >= usePointList.Count) return;
        PointBean point = usePointList[currKeyRecognizeIndex];
        float arrival = clock.TimeAt(point.startPiont);
        if (curPlayTime < arrival - earlyTime) return;
        currKeyRecognizeIndex++;
        foreach (var ((beat, pitch), block) in point.Notes.Zip(point.pitchGameObjectArr))
        {
            if (!IsPlayed(beat)) continue;
            onCollisionCallback?.Invoke(new KeyEvent
            {
                pitch = pitch,
                blockObj = block,
                startTime = (long)(arrival * 1000),
                duration = beat.beatTime,
            });
        }
    }

    // A real piano

    public void initAudio()
    {
        ear.Open(APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume, audioCallBack);
        AudioProcess.enableCal(1);
        AudioProcess.setRecognizeType(0);
        resetAudioES();
    }

    public static float[] convertPitchArrToFreArr(int[] pitchArr) =>
        AudioProcess.WithoutDoublings(AudioProcess.convertPitchArrToFreArr(pitchArr));

    void createAudioEvent(PointBean point)
    {
        BeatRender[] beats =
            [.. point.beatRenderArr.Where(beat => beat.isEmpty == 0 && beat.pitchArr.Length > 0 && IsPlayed(beat)).Take(2)];
        if (beats.Length == 0) return;
        int[] sounds = [.. beats.SelectMany(beat => beat.soundArr)], pitches = [.. beats.SelectMany(beat => beat.pitchArr)];
        var moment = new StripMoment((int)point.startPiont, beats.Min(beat => beat.beatTime), sounds, pitches);
        ear.Expect(moment, piece.RightHand, convertPitchArrToFreArr(pitches));
        ear.SendForAll(piece.RightHand);
    }

    void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (this == null) return;
        CLog.i(GetType().Name, $"audioCallBack status={status} index={reserve} isExistEndPoint={isExistEndPoint} offsetTime={offsetTime}");
        int heard = AudioProcess.getNewStatus(status, offsetTime);
        if (!ear.IsFinal(reserve, heard)) return;
        try { dealAudioCallBack(heard, reserve); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    /// <param name="startPiont">The whole part of the judged point's start.</param>
    public void dealAudioCallBack(int status, int startPiont)
    {
        PointBean point = isCollidedPointList.Find(arrived => (int)arrived.startPiont == startPiont);
        if (point == null) return;
        changePointRecognizeStatus(status < 1 ? 2 : 1, point);
        updateGameScore(status);
    }

    /// <param name="status">1 right, 2 wrong.</param>
    protected virtual void changePointRecognizeStatus(int status, PointBean point)
    {
        foreach (var block in point.pitchGameObjectArr) block.setColor(status == 2 ? errorColor : correctColor);
    }
}
