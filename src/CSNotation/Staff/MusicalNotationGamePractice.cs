using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSUtils;
using StageEngine;
using StgUtils;

namespace com.quorble.MusicalNotation;

/// <summary>A beat that must be played has reached the cursor: 0 is the upper staff's hand, 1 the lower one's.</summary>
public delegate void GameKeyEvent(int hand, int beatIndex, int[] pitchArr);
/// <summary>One judged moment; beatIndex is the key that it was sent to the ear with.</summary>
public delegate void GameAudioCallBackEvent(int status, int beatIndex);
/// <summary>One judged beat of one track.</summary>
public delegate void GameAudioTrackdIndexEvent(int status, int beatIndex, int trackIndex, int offsetTime);
/// <summary>By how many semitones a beat is played higher than written.</summary>
public delegate int PitchChangeDelegate(int beatRenderId);

/// <summary>
/// Drives a staff strip for a game: tells the ear which beats it must hear, colours them as they are judged, counts the score and
/// plays the piece, the metronome and the accompaniment in step.
/// </summary>
public sealed partial class MusicalNotationGamePractice : Component
{
    public CombineBeatCollisionDelegate OnCombineBeatCollisionEvent;
    public GameScoreUpdateEvent onGameScoreUpdateEvent, onGameOverEvent;
    public ScrollViewChangedDelegate onScrollViewChangedEvent;
    public GameKeyEvent onKeyDownEvent;
    public GameAudioCallBackEvent onGameAudioCallBackEvent;
    public GameAudioTrackdIndexEvent onGameAudioTrackCallBackEvent;
    [TemplateField] public MusicalNotationGameLayer mnLayer;
    /// <summary>The game needs the ear made for it.</summary>
    public bool needInitAudio;
    /// <summary>Every score that is loaded can also be heard.</summary>
    public bool needInitMidiPlayer;
    /// <summary>0 keys and strings, 1 bells and mouth organ, 2 drums: any beat.</summary>
    public int recognizeType;
    public PitchChangeDelegate pitchChangeEvent;

    /// <summary>While false, what the ear hears is dropped.</summary>
    public static bool needAudioCallBack = true;
    /// <summary>The driver that hears: the one created or enabled last.</summary>
    public static MusicalNotationGamePractice thisPractice;

    static MusicalNotationGamePractice() => FrameLoop.Beginning += () => (needAudioCallBack, thisPractice, playerOwner) = (true, null, null);

    GameScore _curGameScore;
    bool _isFirstBeat;
    AudioEvent audioEvent;
    /// <summary>Beats of both staves by the key of their moment; -1 where a staff has none.</summary>
    readonly Dictionary<int, (int Main, int Combined)> beatIndexMap = [];

    /// <summary>Beats are sent to the ear.</summary>
    public bool EnableAudioProcess { get; set; } = true;

    protected override void OnCreated()
    {
        thisPractice = this;
        mnLayer.onCombineBeatCollisionEvent = OnBeatCollisionEvent;
        mnLayer.onGameOverEvent = OnGameOverEvent;
        mnLayer.onScrollViewChangedEvent = (offset, progress) => onScrollViewChangedEvent?.Invoke(offset, progress);
        initGameScore();
    }

    protected override void OnEnabled()
    {
        thisPractice = this;
        initGameScore();
    }

    protected override void OnFirstFrame()
    {
        if (needInitAudio) initAudioProcess();
        startAudioProcess();
    }

    protected override void OnDestroyed()
    {
        if (ReferenceEquals(thisPractice, this)) thisPractice = null;
        SharedEngine.Ear.Release(this);
        SharedEngine.ScorePlayer.Release(this);
        SharedEngine.Scorer.Release(this);
    }

    public void initUI(
        float baseNoteWidth, float lineSpaceHeight, float trackSpace, int headMeasureNum, bool multipleMode,
        float cursorOffset, bool gameMode, bool _isDrawNoteTail, bool haveSectionTip) =>
        mnLayer.initUI(baseNoteWidth, lineSpaceHeight, trackSpace, headMeasureNum, multipleMode, cursorOffset, gameMode, _isDrawNoteTail, haveSectionTip);

    public void initData(string bgtPath)
    {
        mnLayer.initData(bgtPath);
        if (needInitMidiPlayer) initMIDIPlayer(false, true);
    }

    public void initMSData(string msString)
    {
        mnLayer.initMSData(msString);
        if (needInitMidiPlayer) initMIDIPlayer(false, true);
    }

    public void initRender() => mnLayer.initRender();

    public void Play()
    {
        _isFirstBeat = true;
        mnLayer.Play();
        _playBG();
        _playMIDI();
    }

    public void Pause()
    {
        mnLayer.Pause();
        if (hasBackAudioFile) AudioProcess.stopAllTracks();
        _stopMIDI();
    }

    public void PlayOrPause()
    {
        if (mnLayer.IsRun == 1) Pause();
        else Play();
    }

    public void Reset()
    {
        _resetGameScore();
        mnLayer.Reset();
    }

    protected override void OnFrame()
    {
        if (mnLayer.IsRun != 1) return;
        _skipBgAudioTime();
        if (IsHeard) mnLayer.KeepStep(Midi.MidiPlayer.curTime);
        else if (hasBackAudioFile && AudioProcess.TrackTime(0) is { } heard) mnLayer.KeepStep(mnLayer.BgtHeadTime + heard);
    }

    // ---- the ear ----

    public void initAudioProcess()
    {
        if (PlatformUtil.isEditor()) return;
        AudioProcess.resetAudioSession(12);
        if (needInitAudio) SharedEngine.Ear.Claim(this);
        if (needInitAudio && AudioProcess.AudioPtr == 0) AudioProcess.create(32000, APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_RecordVolume);
        AudioProcess.audioInit();
        AudioProcess.audioCallBackWith(audioCallBack, APCallbackType.APCallbackType_Flow);
        AudioProcess.start();
        AudioProcess.debugFree(1);
    }

    /// <summary>To be called again whenever the game goes on listening.</summary>
    public void startAudioProcess()
    {
        if (AudioProcess.AudioPtr == 0 || PlatformUtil.isEditor()) return;
        AudioProcess.audioCallBackWith(audioCallBack, APCallbackType.APCallbackType_Flow);
        AudioProcess.setRecognizeType(recognizeType);
        AudioProcess.enableCal(1);
        resetAudioES();
    }

    /// <summary>The ear goes on listening.</summary>
    public void stopAudioProcess() { }

    /// <summary>Sounding beats have reached the cursor: asks the game for their keys and the ear for their sound.</summary>
    void OnBeatCollisionEvent(float x, Dictionary<int, BeatRender> beats)
    {
        OnCombineBeatCollisionEvent?.Invoke(x, beats);
        if (beats.Count == 0) return;

        bool hasMain = beats.TryGetValue(0, out BeatRender main), hasCombined = beats.TryGetValue(1, out BeatRender combined);
        int key = (int)MathF.Abs(MathF.Ceiling(x));
        beatIndexMap[key] = (hasMain ? main.beatRenderIndex : -1, hasCombined ? combined.beatRenderIndex : -1);
        int[] pitches = [.. hasMain ? main.pitchArr : [], .. hasCombined ? combined.pitchArr : []];
        if (hasMain) onKeyDownEvent?.Invoke(0, main.beatRenderIndex, main.pitchArr);
        if (hasCombined) onKeyDownEvent?.Invoke(1, combined.beatRenderIndex, combined.pitchArr);

        int higher = pitchChangeEvent == null ? 0 : pitchChangeEvent(hasMain ? main.beatRenderIndex : combined.beatRenderIndex);
        if (higher != 0) pitches = Array.ConvertAll(pitches, pitch => pitch + higher);

        TrackRender track = mnLayer.getTrackRender(mnLayer.CurTrackIndex);
        audioEvent.duration = !hasCombined ? main.beatTime : !hasMain ? combined.beatTime : MathF.Min(main.beatTime, combined.beatTime);
        audioEvent.soundArr = [.. hasMain ? main.soundArr : [], .. hasCombined ? combined.soundArr : []];
        (audioEvent.beatIndex, audioEvent._tuneArr, audioEvent._adKey) = (key, track.tuneArr, track._adKey);
        (audioEvent.sfftFlag, audioEvent.sfft_isFirst) = (1, _isFirstBeat ? 1 : 0);
        audioEvent.sfft_referFreArr = AudioProcess.convertPitchArrToFreArr(pitches);
        (audioEvent.sfft_tieFreArr, audioEvent.sfft_validFreArr) = (null, []);
        _isFirstBeat = false;
        if (PlatformUtil.isEditor())
        {
            dealAudioCallBack(5, key, 0, 0);
            return;
        }
        audioEvent.timeStamp = AudioProcess.getTimeStamp();
        if (EnableAudioProcess && AudioProcess.AudioPtr != 0) AudioProcess.audioDispatch(audioEvent);
    }

    /// <summary>An answer of the ear, on the main thread.</summary>
    public static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (!needAudioCallBack || thisPractice == null) return;
        try { thisPractice.dealAudioCallBack(AudioProcess.getNewStatus(status, offsetTime), reserve, isExistEndPoint, offsetTime); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    public void dealAudioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime)
    {
        if (beatIndexMap.TryGetValue(reserve, out var beats))
        {
            Show(beats.Main, mnLayer.CurTrackIndex);
            Show(beats.Combined, mnLayer.CombineTrackIndex);
        }
        if (needAudioCallBack && !mnLayer.isFollowSing) onGameAudioCallBackEvent?.Invoke(status, reserve);
        if (!mnLayer.isAIRecital || !mnLayer.isFollowSing) updateGameScore(status);

        void Show(int beat, int track)
        {
            if (beat < 0) return;
            mnLayer.changeBeatNodeColor(status, beat, track, true);
            onGameAudioTrackCallBackEvent?.Invoke(status, beat, track, offsetTime);
        }
    }

    /// <summary>The beat behind the key of a moment.</summary>
    /// <param name="trackIndex">0 for the upper staff, 1 for the lower one.</param>
    /// <returns>An empty record when that staff had no beat there.</returns>
    public BeatRender getBeatRenderWithCombineIndex(int trackIndex, int index)
    {
        if (!beatIndexMap.TryGetValue(index, out var beats)) return default;
        (int beat, int track) = trackIndex == 0 ? (beats.Main, mnLayer.CurTrackIndex) : (beats.Combined, mnLayer.CombineTrackIndex);
        return beat < 0 || track < 0 ? default : mnLayer.GetBeatRender(track, beat);
    }

    // ---- the score ----

    void initGameScore()
    {
        SharedEngine.Scorer.Claim(this);
        GameScoreClass.init([20, 40, 60]);
        GameScoreClass.addRule([[1, 5, 30, 40, 70], [1, 10, 35, 45, 70]], 0);
        GameScoreClass.OnGameScoreUpdate = OnGameScoreUpdate;
    }

    void OnGameScoreUpdate(GameScore gameScore)
    {
        _curGameScore = gameScore;
        onGameScoreUpdateEvent?.Invoke(gameScore);
    }

    public void updateGameScore(int status) => GameScoreClass.update(status switch { 1 => 20, 2 or 3 or 5 => 60, 4 => 40, _ => 0 });

    void _resetGameScore()
    {
        _curGameScore = default;
        GameScoreClass.resetData();
        onGameScoreUpdateEvent?.Invoke(_curGameScore);
    }

    void OnGameOverEvent()
    {
        if (hasBackAudioFile) AudioProcess.stopAllTracks();
        onGameOverEvent?.Invoke(_curGameScore);
    }
}
