using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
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
/// A score as a clock, without a picture of its own. It walks along the first track in step with the accompaniment, tells which beats it
/// passes, judges taps and, when asked to, lets the ear judge what is played.
/// </summary>
public sealed partial class MusicPracticeManager : Component
{
    const string tag = "MusicPracticeManager";
    static readonly StrokeWindow tempoWindow = StrokeWindow.Around(0.4f);

    /// <summary>The one created last: the ear answers to it.</summary>
    public static MusicPracticeManager _practiceManager { get; private set; }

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
    /// <summary>When a tap counts for a beat.</summary>
    [NotCopied] public StrokeWindow BeatWindow = StrokeWindow.Around(0.5f);

    [NotCopied] public MusicScoreRender musicScoreRender { get; private set; }
    /// <summary>What the piece asks to be struck. A tap answers the beat that begins a stroke.</summary>
    [NotCopied] public Stroke[] Strokes { get; private set; } = [];
    public float currentX => clock.Place;
    public float curPlayTime => clock.Time;
    [NotCopied] public int curBeatIndex { get; private set; }
    [NotCopied] public int nextBeatIndex { get; private set; }
    [NotCopied] public bool isGameEnd { get; private set; }
    public bool runStatus { get; private set; }
    public int IsRun => runStatus ? 1 : 0;
    public float getTotalTime => musicScoreRender.totalTime;

    PlayMode curPlayMode;
    bool enableAudioProcess, hasBackAudioFile;
    int recognizeStartIndex, recognizeEndIndex;
    TrackRender track;
    BeatRender[] beats = [];
    StrokeJudge beatJudge, tempoJudge;
    readonly StripClock clock = new();
    readonly StripEar ear = new();
    readonly StripScore score = new(_ => { });

    protected override void OnCreated()
    {
        _practiceManager = this;
        score.Init();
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
        DropRun();
        voice.Free();
        if (hasBackAudioFile) AudioProcess.clearAllTracks();
        ear.Release();
        score.Release();
    }

    public void initAudioProcess() => ear.Open(APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_RecordVolume, audioCallBack);

    public void startAudioProcess()
    {
        if (!StripEar.Exists) return;
        StripEar.Listen(audioCallBack);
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
        if (mode != PlayMode.BeatMode || !StripEar.Exists) return;
        StripEar.Listen(audioCallBack);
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
        Strokes = Stroke.Of(track);
        clock.Follow(track);
        clock.Time = 0;
        beatJudge = new StrokeJudge(Strokes, BeatWindow);
        tempoJudge = new StrokeJudge(Array.ConvertAll(track.tempoWidthOffsetArr ?? [], place => clock.TimeAt(place)), tempoWindow);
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
        if (StripEar.Exists) TellEar();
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
        setData(PlayMode.BeatMode, 0, 10, Platform.PackagedFolder + "/bgt/lesson16.bgt",
            Platform.PackagedFolder + "/mp3/lesson16-2.mp3", true);
        onTempoTapCallback = (result, index) =>
            CLog.i(tag, result == 1 ? "onTempoTapCallback 敲对了 index=" + index : "onTempoTapCallback 敲错了");
    }

    /// <summary>The beat holds on the notes of the one before.</summary>
    public bool CheckIsBieBeat(int beatIndex) => Stroke.IsTied(track, beatIndex);

    // Running

    public void Play()
    {
        if (isGameEnd) Reset();
        runStatus = true;
        // The ear, which records, may be younger than the piece.
        if (enableAudioRecord && AudioProcess.AudioPtr != 0) voice.Start();
        SetStreaming(true);
        if (speedValue != 1 || !enableBackAudioPlay || !hasBackAudioFile) return;
        AudioProcess.setTrackStartTime(0, curPlayTime);
        AudioProcess.playAllTracks();
    }

    public void Pause()
    {
        runStatus = false;
        voice.Pause();
        SetStreaming(false);
        _stopBG();
    }

    public void Reset()
    {
        if (runStatus) Pause();
        DropRun();
        (curBeatIndex, nextBeatIndex, curMeasureIndex, isGameEnd) = (0, 0, 0, false);
        clock.Time = 0;
        beatJudge?.Begin();
        tempoJudge?.Begin();
        ear.BeginRun();
        score.Reset();
    }

    public void onPlayClick() => Play();
    public void onPauseClick() => Pause();
    public void onResetClick() => Reset();

    protected override void OnFrame()
    {
        if (!runStatus || beats.Length == 0) return;
        clock.Advance(Time.Delta * speedValue);
        if (hasBackAudioFile && AudioProcess.TrackTime(0) is { } heard) clock.KeepStep(heard);
        if (currentX >= track.totalWidth)
        {
            Pause();
            isGameEnd = true;
            FinishRun();
            onTempoTapGameOverCallBack?.Invoke();
            return;
        }
        if (nextBeatIndex < beats.Length && clock.Time > beats[nextBeatIndex].beatOffsetTime) Pass(beats[nextBeatIndex]);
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

    /// <summary>Judges a tap by the tempo marks. One that means none has the index -1.</summary>
    public void onTempoTap()
    {
        if (!runStatus) return;
        bool isHit = tempoJudge.TryStrike(clock.Time, out int mark, out _);
        onTempoTapCallback?.Invoke(isHit ? 1 : 0, mark);
    }

    /// <summary>Judges a tap by the beats that must be struck. One that means none has the index of the beat that has gone by.</summary>
    public void onBeatTap()
    {
        if (!runStatus || beats.Length == 0) return;
        bool isHit = beatJudge.TryStrike(clock.Time, out int stroke, out _);
        onBeatTapCallback?.Invoke(isHit ? 1 : 0, isHit ? Strokes[stroke].Beat : curBeatIndex);
    }

    // The ear

    void SendToEar(in BeatRender beat)
    {
        if (!StripEar.Exists || CheckIsBieBeat(beat.beatRenderIndex)) return;
        ear.Expect(StripMoment.Of(beat), track);
        ear.Send();
    }

    static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (_practiceManager == null || !_practiceManager.enableAudioProcess) return;
        int heard = AudioProcess.getNewStatus(status, offsetTime);
        try
        {
            _practiceManager.beatPitchResultDict[reserve] = offsetTime;
            _practiceManager.onSingIngGameCallBack?.Invoke(heard, reserve, isExistEndPoint, offsetTime);
            _practiceManager.score.Add(heard);
        }
        catch (Exception e) { CLog.Ex("错误", e); }
    }
}
