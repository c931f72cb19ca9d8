using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using StageEngine;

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
    /// <summary>
    /// Verdicts on what the staff has not asked for: a game may ask the ear by itself, and knows what it still waits for.
    /// </summary>
    public GameAudioCallBackEvent onOwnQuestionAnswered;
    public GameAudioTrackdIndexEvent onGameAudioTrackCallBackEvent;
    [TemplateField] public MusicalNotationGameLayer mnLayer;
    /// <summary>The game needs the ear made for it.</summary>
    public bool needInitAudio;
    /// <summary>Every score that is loaded can also be heard.</summary>
    public bool needInitMidiPlayer;
    /// <summary>0 keys and strings, 1 bells and mouth organ, 2 drums: any beat.</summary>
    public int recognizeType;
    /// <summary>The child sings, which counts in the octave below, too.</summary>
    public bool IsSung { get; set; }
    public PitchChangeDelegate pitchChangeEvent;
    /// <summary>Whether a teacher plays this beat. The ear is not asked for it: it might hear the teacher in the loudspeaker.</summary>
    public Predicate<int> IsTeachers = _ => false;
    /// <summary>
    /// Whether this beat is blown on a melodica, which sounds as written or an octave higher. The ear also takes the octave above what
    /// it is asked for, so a single note is asked for as it is written.
    /// </summary>
    public Predicate<int> IsBlown = _ => false;

    /// <summary>While false, what the ear hears is dropped.</summary>
    public static bool needAudioCallBack = true;
    /// <summary>The driver that hears: the one created or enabled last.</summary>
    public static MusicalNotationGamePractice thisPractice;

    static MusicalNotationGamePractice() => FrameLoop.Beginning += () => (needAudioCallBack, thisPractice) = (true, null);

    readonly StripEar ear = new();
    readonly StripScore score;
    /// <summary>In this run.</summary>
    bool hasToldFirstBeats;

    public MusicalNotationGamePractice() => score = new StripScore(now => onGameScoreUpdateEvent?.Invoke(now));

    /// <summary>Beats are sent to the ear.</summary>
    public bool EnableAudioProcess { get; set; } = true;

    protected override void OnCreated()
    {
        thisPractice = this;
        mnLayer.onCombineBeatCollisionEvent = OnBeatCollisionEvent;
        mnLayer.onGameOverEvent = OnGameOverEvent;
        mnLayer.onScrollViewChangedEvent = (offset, progress) => onScrollViewChangedEvent?.Invoke(offset, progress);
        score.Init();
    }

    protected override void OnEnabled()
    {
        thisPractice = this;
        score.Resume();
    }

    protected override void OnFirstFrame()
    {
        if (needInitAudio) initAudioProcess();
        startAudioProcess();
    }

    protected override void OnDestroyed()
    {
        ear.Release();
        sound?.Release();
        score.Release();
    }

    public void initUI(
        float baseNoteWidth, float lineSpaceHeight, float trackSpace, int headMeasureNum, bool multipleMode,
        float cursorOffset, bool gameMode, bool _isDrawNoteTail, bool haveSectionTip) =>
        mnLayer.initUI(baseNoteWidth, lineSpaceHeight, trackSpace, headMeasureNum, multipleMode,
            cursorOffset, gameMode, _isDrawNoteTail, haveSectionTip);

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
        ear.MarkNext();
        mnLayer.Play();
        Sound.HeadTime = mnLayer.BgtHeadTime;
        Sound.PlayBacking();
        // The player keeps the speed of its last user.
        MidiPlayer.setSpeed(mnLayer.speedValue);
        Sound.PlayMidi();
    }

    public void Pause()
    {
        mnLayer.Pause();
        Sound.Stop();
    }

    public void PlayOrPause()
    {
        if (mnLayer.IsRun == 1) Pause();
        else Play();
    }

    public void Reset()
    {
        ear.BeginRun();
        hasToldFirstBeats = false;
        score.Reset();
        onGameScoreUpdateEvent?.Invoke(score.Current);
        mnLayer.Reset();
    }

    protected override void OnFrame()
    {
        if (mnLayer.IsRun != 1) return;
        Sound.Step();
        if (!hasToldFirstBeats) TellFirstBeats();
    }

    // The ear

    public void initAudioProcess()
    {
        if (needInitAudio)
        {
            ear.Open(APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_RecordVolume, audioCallBack);
            return;
        }
        StripEar.Listen(audioCallBack);
        AudioProcess.start();
    }

    /// <summary>To be called again whenever the game goes on listening.</summary>
    public void startAudioProcess()
    {
        if (!StripEar.Exists) return;
        StripEar.Listen(audioCallBack);
        AudioProcess.setRecognizeType(recognizeType);
        AudioProcess.enableCal(1);
        resetAudioES();
    }

    /// <summary>The ear goes on listening.</summary>
    public void stopAudioProcess() { }

    /// <summary>The staff tells of beats that come to the cursor. Notes that a score begins with stand there already.</summary>
    void TellFirstBeats()
    {
        hasToldFirstBeats = true;
        Dictionary<int, BeatRender> beats = [];
        foreach ((int hand, int track) in new[] { (0, mnLayer.CurTrackIndex), (1, mnLayer.CombineTrackIndex) })
        {
            if (track < 0 || mnLayer.GetCurBeatIndex(track) > 0 || mnLayer.GetBeatRender(track, 0) is not { isEmpty: not 1 } first)
                continue;
            mnLayer.onBeatCollisionEvent?.Invoke(0, track, 0);
            beats[hand] = first;
        }
        if (beats.Count > 0) OnBeatCollisionEvent(0, beats);
    }

    /// <summary>
    /// Sounding beats have reached the cursor: asks the game for their keys and the ear for their sound. Of a note that is only held on
    /// nobody hears: the layer colours it with the one that began it.
    /// </summary>
    void OnBeatCollisionEvent(float x, Dictionary<int, BeatRender> beats)
    {
        foreach ((int hand, BeatRender sounding) in beats)
        {
            int track = hand == 0 ? mnLayer.CurTrackIndex : mnLayer.CombineTrackIndex;
            if (Stroke.IsTied(mnLayer.getTrackRender(track), sounding.beatRenderIndex)) beats.Remove(hand);
        }
        if (beats.Count == 0) return;
        OnCombineBeatCollisionEvent?.Invoke(x, beats);
        if (beats.Count == 0) return;

        bool hasMain = beats.TryGetValue(0, out BeatRender main), hasCombined = beats.TryGetValue(1, out BeatRender combined);
        // On a page x starts anew in each line, so there the time names the moment.
        StripMoment moment = ear.Join(x < 0 ? (int)-x : (int)(mnLayer.CurPlayTime * 1000), beats);
        if (hasMain) onKeyDownEvent?.Invoke(0, main.beatRenderIndex, main.pitchArr);
        if (hasCombined) onKeyDownEvent?.Invoke(1, combined.beatRenderIndex, combined.pitchArr);

        int beat = hasMain ? main.beatRenderIndex : combined.beatRenderIndex;
        if (IsTeachers(beat)) return;
        bool isAsWritten = pitchChangeEvent == null || moment.Pitches.Length == 1 && IsBlown(beat);
        int higher = isAsWritten ? 0 : pitchChangeEvent(beat);
        if (higher != 0) moment = moment with { Pitches = Array.ConvertAll(moment.Pitches, pitch => pitch + higher) };
        TrackRender upper = mnLayer.getTrackRender(mnLayer.CurTrackIndex);
        ear.Expect(moment, upper);
        if (!EnableAudioProcess) return;
        if (IsSung) ear.SendForVoice();
        // A game that has stopped the staff at its notes goes on listening for them as they are written.
        else if (recognizeType == 0 && mnLayer.IsRun == 1) ear.SendForAll(upper);
        else ear.Send();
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
        if (!ear.IsFinal(reserve, status)) return;
        if (!ear.TryGetBeats(reserve, out var beats))
        {
            onOwnQuestionAnswered?.Invoke(status, reserve);
            return;
        }
        Show(beats.Upper, mnLayer.CurTrackIndex);
        Show(beats.Lower, mnLayer.CombineTrackIndex);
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
        if (!ear.TryGetBeats(index, out var beats)) return default;
        (int beat, int track) = trackIndex == 0 ? (beats.Upper, mnLayer.CurTrackIndex) : (beats.Lower, mnLayer.CombineTrackIndex);
        return beat < 0 || track < 0 ? default : mnLayer.GetBeatRender(track, beat);
    }

    // The score

    public void updateGameScore(int status) => score.Add(status);

    void OnGameOverEvent()
    {
        Sound.StopBacking();
        onGameOverEvent?.Invoke(score.Current);
    }
}
