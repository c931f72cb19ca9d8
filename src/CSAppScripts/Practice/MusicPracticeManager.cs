using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>What a run follows: tempo marks, beats, or nothing of its own.</summary>
public enum PlayMode { TempoMode = 0, BeatMode = 1, MeterMode = 2 }

/// <summary>1 is a hit, 0 a miss; the index is that of the beat or tempo mark.</summary>
public delegate void TempoTapCallback(int result, int index);
public delegate void BeatCollisionCallback(int beatIndex);
public delegate void SingIngGameCallBack(int status, int reserve, int isExistEndPoint, int offsetTime);
public delegate void SingIngCurrentCheckCallBack(int index);

/// <summary>
/// A score as a clock, without a picture of its own. It walks along the first track at each beat's speed, tells which beats it passes,
/// judges taps, plays the accompaniment and, when asked to, lets the ear judge what is played.
/// </summary>
public sealed partial class MusicPracticeManager : Component
{
    const string tag = "MusicPracticeManager";
    /// <summary>Seconds on both sides of a beat, or a tempo mark, in which a tap counts for it.</summary>
    const float BeatWindow = 0.5f, TempoWindow = 0.4f;

    /// <summary>The one created last: the ear answers to it.</summary>
    public static MusicPracticeManager _practiceManager { get; private set; }

    static MusicPracticeManager() => FrameLoop.Beginning += () => _practiceManager = null;

    public TempoTapCallback onTempoTapCallback, onBeatTapCallback;
    /// <summary>A sounding beat was passed.</summary>
    public BeatCollisionCallback onBeatCollisionCallback;
    public SingIngGameCallBack onSingIngGameCallBack;
    public Action onTempoTapGameOverCallBack;
    /// <summary>A beat was passed, rests too.</summary>
    public SingIngCurrentCheckCallBack onSingIngCurrentCheckCallBack;

    public bool enableBackAudioPlay = true;
    /// <summary>Make an ear when the host has none.</summary>
    public bool outoInitAudioProcess = true;
    public float speedValue = 1;

    [NotCopied] public MusicScoreRender musicScoreRender { get; private set; }
    [NotCopied] public float currentX { get; private set; }
    [NotCopied] public float curPlayTime { get; private set; }
    [NotCopied] public int curBeatIndex { get; private set; }
    [NotCopied] public int nextBeatIndex { get; private set; }
    [NotCopied] public bool isGameEnd { get; private set; }
    public bool runStatus { get; private set; }
    public int IsRun => runStatus ? 1 : 0;
    public float getTotalTime => musicScoreRender.totalTime;

    PlayMode curPlayMode;
    bool enableAudioProcess, hasBackAudioFile, _isFirstBeat;
    int recognizeStartIndex, recognizeEndIndex, curTempoIndex, nextTempoIndex = 1;
    TrackRender track;
    BeatRender[] beats = [];
    float[] beatSpeedArr = [];
    AudioEvent audioEvent;
    GameScore _curGameScore;

    protected override void OnCreated()
    {
        _practiceManager = this;
        SharedEngine.Scorer.Claim(this);
        GameScoreClass.init([20, 40, 60]);
        GameScoreClass.addRule([[1, 5, 30, 40, 70], [1, 10, 35, 45, 70]], 0);
        GameScoreClass.OnGameScoreUpdate = score => _curGameScore = score;
        ScreenResolution.SetRealAppropriateResolution();
    }

    protected override void OnFirstFrame()
    {
        if (!outoInitAudioProcess) return;
        initAudioProcess();
        startAudioProcess();
    }

    protected override void OnDestroyed()
    {
        if (ReferenceEquals(_practiceManager, this)) _practiceManager = null;
        DropRun();
        if (enableAudioRecord && outoInitAudioProcess && AudioProcess.AudioPtr != 0) AudioRecorder.free();
        if (hasBackAudioFile) AudioProcess.clearAllTracks();
        SharedEngine.Ear.Release(this);
        SharedEngine.Scorer.Release(this);
    }

    public void initAudioProcess()
    {
        SharedEngine.Ear.Claim(this);
        if (AudioProcess.AudioPtr != 0) return;
        AudioProcess.resetAudioSession(12);
        AudioProcess.create(32000, APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_RecordVolume);
        AudioProcess.audioInit();
        AudioProcess.start();
        AudioProcess.debugFree(1);
    }

    public void startAudioProcess()
    {
        if (AudioProcess.AudioPtr == 0) return;
        AudioProcess.audioCallBackWith(audioCallBack, APCallbackType.APCallbackType_Flow);
        AudioProcess.setRecognizeType(0);
        AudioProcess.enableCal(1);
        TellEar();
    }

    /// <summary>What else sounds in the room while it listens.</summary>
    void TellEar()
    {
        AudioProcess.setPlayType(hasBackAudioFile ? 1 : 0);
        AudioProcess.enableES(1);
    }

    // The piece

    /// <param name="startIndex">The ear judges the beats from this one to <paramref name="endIdnex"/>.</param>
    /// <param name="useAudio">The ear judges, not only the finger.</param>
    public void setData(PlayMode mode, int startIndex, int endIdnex, string bgtPath, string audioPath, bool useAudio)
    {
        (curPlayMode, recognizeStartIndex, recognizeEndIndex) = (mode, startIndex, endIdnex);
        LoadScore(bgtPath);
        LoadAccompaniment(audioPath);
        enableAudioRecord = enableAudioProcess = mode == PlayMode.BeatMode && useAudio;
        if (mode != PlayMode.BeatMode || AudioProcess.AudioPtr == 0) return;
        AudioProcess.audioCallBackWith(audioCallBack, APCallbackType.APCallbackType_Flow);
        AudioProcess.enableTuneCal(0);
        AudioProcess.setRecognizeType(0);
    }

    void LoadScore(string path)
    {
        BGTParse.parse(path, new BgtConfig(0));
        musicScoreRender = BGTParse.render(
            new RenderInfor { spaceHeight = 30, baseNoteWidth = StgComm.MusicNotationConfig.baseNoteWidth, type = 1 }, null,
            null, -1, 1);
        track = musicScoreRender.trackRenderArr is [TrackRender first, ..] ? first : default;
        beats = track.beatRenderArr ?? [];
        beatSpeedArr = Array.ConvertAll(beats, beat => beat.beatWidth / beat.beatTime);
        currentX = 0;
        GroupBeats();
    }

    void LoadAccompaniment(string path)
    {
        hasBackAudioFile = File.Exists(path);
        if (hasBackAudioFile)
        {
            AudioProcess.clearAllTracks();
            AudioProcess.addAudioTrackFileName(path);
        }
        if (AudioProcess.AudioPtr != 0) TellEar();
    }

    public void setBackAudioEnable(bool enable)
    {
        enableBackAudioPlay = enable;
        int flag = enable && hasBackAudioFile ? 1 : 0;
        AudioProcess.setPlayType(flag);
        AudioProcess.enableES(flag);
    }

    public void _stopBG()
    {
        if (hasBackAudioFile) AudioProcess.stopAllTracks();
    }

    public void clearAllTracks()
    {
        hasBackAudioFile = false;
        AudioProcess.stopAllTracks();
        AudioProcess.clearAllTracks();
    }

    /// <summary>For developers: a packaged piece, with taps told in the log.</summary>
    public void initTestData()
    {
        setData(PlayMode.BeatMode, 0, 10, Platform.PackagedFolder + "/bgt/lesson16.bgt", Platform.PackagedFolder + "/mp3/lesson16-2.mp3", true);
        onTempoTapCallback = (result, index) => CLog.i(tag, result == 1 ? "onTempoTapCallback 敲对了 index=" + index : "onTempoTapCallback 敲错了");
    }

    /// <summary>The beat holds on the notes of the one before.</summary>
    public bool CheckIsBieBeat(int beatIndex) => beatIndex > 1 && beatIndex < beats.Length && UtilTools.isTieBeatRender(beats[beatIndex], beats[beatIndex - 1]);

    // Running

    public void Play()
    {
        if (isGameEnd) Reset();
        runStatus = _isFirstBeat = true;
        if (enableAudioRecord) startAudioRecorder();
        SetStreaming(true);
        if (speedValue != 1 || !enableBackAudioPlay || !hasBackAudioFile) return;
        AudioProcess.setTrackStartTime(0, curPlayTime);
        AudioProcess.playAllTracks();
    }

    public void Pause()
    {
        runStatus = false;
        if (isAudioRecording) AudioRecorder.pauseRecord();
        SetStreaming(false);
        _stopBG();
    }

    public void Reset()
    {
        if (runStatus) Pause();
        DropRun();
        (curBeatIndex, nextBeatIndex, curTempoIndex, nextTempoIndex, curMeasureIndex) = (0, 0, 0, 1, 0);
        (currentX, curPlayTime, isGameEnd) = (0, 0, false);
        _curGameScore = default;
        GameScoreClass.resetData();
    }

    public void onPlayClick() => Play();
    public void onPauseClick() => Pause();
    public void onResetClick() => Reset();

    protected override void OnFrame()
    {
        if (!runStatus || beats.Length == 0) return;
        currentX += beatSpeedArr[curBeatIndex] * Time.Delta * speedValue;
        if (currentX >= track.totalWidth)
        {
            Pause();
            isGameEnd = true;
            FinishRun();
            onTempoTapGameOverCallBack?.Invoke();
            return;
        }
        float x = currentX - 0.01f;
        if (nextBeatIndex < beats.Length && x > track.beatWidthOffsetArr[nextBeatIndex]) Pass(beats[nextBeatIndex]);
        if (curPlayMode == PlayMode.TempoMode
            && nextTempoIndex < track.tempoRenderLength
            && x > track.tempoWidthOffsetArr[nextTempoIndex])
            curTempoIndex = nextTempoIndex++;
        curPlayTime = beats[curBeatIndex].beatOffsetTime + (currentX - track.beatWidthOffsetArr[curBeatIndex]) / beatSpeedArr[curBeatIndex];
    }

    void Pass(in BeatRender beat)
    {
        int index = beat.beatRenderIndex;
        onSingIngCurrentCheckCallBack?.Invoke(index);
        if (beat.isEmpty != 1)
        {
            onBeatCollisionCallback?.Invoke(index);
            if (enableAudioProcess && index >= recognizeStartIndex && index <= recognizeEndIndex) SendToEar(beat);
        }
        curBeatIndex = nextBeatIndex++;
    }

    // The finger

    /// <summary>
    /// Judges a tap by the tempo marks: for the one that has just gone by, else, from the second mark on, for the
    /// one that comes. Silent before the first beat has gone by.
    /// </summary>
    public void onTempoTap()
    {
        if (!runStatus || curBeatIndex == 0) return;
        if (curTempoIndex >= track.tempoRenderLength)
        {
            CLog.Ex(tag, $"数组越界..tempoWidthOffsetArr[_curIndex].......{track.tempoRenderLength}...{curTempoIndex}....");
            return;
        }
        float window = beatSpeedArr[curBeatIndex] * TempoWindow;
        if (currentX - track.tempoWidthOffsetArr[curTempoIndex] < window) onTempoTapCallback?.Invoke(1, curTempoIndex);
        else if (nextTempoIndex > 1 && nextTempoIndex < track.tempoRenderLength && track.tempoWidthOffsetArr[nextTempoIndex] - currentX < window)
            onTempoTapCallback?.Invoke(1, nextTempoIndex);
        else onTempoTapCallback?.Invoke(0, -1);
    }

    /// <summary>Judges a tap by the beats: for the one that has just gone by, else for the one that comes.</summary>
    public void onBeatTap()
    {
        if (!runStatus || beats.Length == 0) return;
        int current = Math.Max(0, nextBeatIndex - 1), next = Math.Min(nextBeatIndex, beats.Length - 1);
        float window = beatSpeedArr[current] * BeatWindow;
        if (currentX - track.beatWidthOffsetArr[current] < window) onBeatTapCallback?.Invoke(1, current);
        else if (nextBeatIndex > 1 && MathF.Abs(track.beatWidthOffsetArr[next] - currentX) < window) onBeatTapCallback?.Invoke(1, next);
        else onBeatTapCallback?.Invoke(0, current);
    }

    // The ear

    void SendToEar(in BeatRender beat)
    {
        if (AudioProcess.AudioPtr == 0) return;
        audioEvent.timeStamp = AudioProcess.getTimeStamp();
        (audioEvent.duration, audioEvent.soundArr, audioEvent.beatIndex) = (beat.beatTime, beat.soundArr, beat.beatRenderIndex);
        (audioEvent._tuneArr, audioEvent._adKey) = (track.tuneArr, track._adKey);
        (audioEvent.sfftFlag, audioEvent.sfft_isFirst) = (1, _isFirstBeat ? 1 : 0);
        audioEvent.sfft_referFreArr = AudioProcess.convertPitchArrToFreArr(beat.pitchArr);
        (audioEvent.sfft_tieFreArr, audioEvent.sfft_validFreArr) = (null, []);
        _isFirstBeat = false;
        AudioProcess.audioDispatch(audioEvent);
    }

    static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (_practiceManager == null || !_practiceManager.enableAudioProcess) return;
        int heard = AudioProcess.getNewStatus(status, offsetTime);
        try
        {
            _practiceManager.beatPitchResultDict[reserve] = offsetTime;
            _practiceManager.onSingIngGameCallBack?.Invoke(heard, reserve, isExistEndPoint, offsetTime);
            GameScoreClass.update(heard switch { 1 => 20, 2 or 3 or 5 => 60, 4 => 40, _ => 0 });
        }
        catch (Exception e) { CLog.Ex("错误", e); }
    }
}
