/*
 * Stands between the layer, which moves through the score, the ear, the counter of points and the
 * sound. OnCreated hooks into the layer, so a micro-beat it reaches goes to ExpectBeat; the ear's
 * answers come back through msPractice into playResultDict and the score. In PlayWait the layer
 * stands still while _curTuneAudioEvent is set, and a right answer lets it go on; in Play and
 * Section it runs through. initData must come before initMIDIPlayer, which needs the loaded score;
 * setPlayMode then decides what listens and what sounds, and Play starts.
 */
using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.Midi;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;

namespace MultiScore;

/// <summary>
/// Practises a score on a <see cref="MultiScoreLayer"/>: tells the ear what it must hear, keeps and colours the results, counts
/// the points, and plays score, metronome and accompaniment in step.
/// </summary>
public sealed partial class MultiScorePractice : Component, ISounding
{
    const string tag = "MultiScorePractice";

    /// <summary>Waiting at each beat for its notes, straight through, line by line, or only listening.</summary>
    public enum PlayMode { UnSet, PlayWait, Play, Section, Listen }

    public delegate void PractiveGameOverDelegate(GameScore gameScore);
    public delegate void BeatCollisionDelegate(AudioEvent audioEvent, int[] pitchArr);
    public delegate void AudioCallbackDelegate(int microBeatIndex, int status);

    /// <summary>The one that hears.</summary>
    public static MultiScorePractice msPractice;

    /// <summary>By "track-beat", and for further voices by "line-track-measure-voice-beat".</summary>
    public readonly Dictionary<string, PlayResult> playResultDict = [];
    public VoidDelegate onGamePausedDelegate, onGameWaitedDelegate, onGameGoOnDelegate;
    public PractiveGameOverDelegate onGameSectionOverDelegate, onGameOverDelegate, onGameScoreUpdateDelegate;
    public BeatCollisionDelegate onBeatCollisionDelegate;
    public AudioCallbackDelegate onAudioCallbackDelegate;
    [TemplateField] public MultiScoreLayer msLayer;
    /// <summary>It opens and closes the ear itself.</summary>
    public bool needInitAudioProcess = true;
    /// <summary>Beats are sent to the ear.</summary>
    public bool enableAudioProcess = true;

    readonly StripScore score;
    StripSound sound;
    PlayMode _curPlayMode;
    /// <summary>
    /// isPause marks a run stopped by setPause, the only kind that Resume starts again.
    /// _showPlayResultMode lets results colour the notes in Play mode too.
    /// </summary>
    bool _showPlayResultMode, isPause;

    /// <summary>
    /// The lambda reads the delegate at each update, so a host may set it long after construction.
    /// </summary>
    public MultiScorePractice() => score = new StripScore(now => onGameScoreUpdateDelegate?.Invoke(now));

    /// <summary>
    /// Made on first use, because msLayer is not yet filled in when the constructor runs.
    /// </summary>
    public StripSound Sound => sound ??= new StripSound(msLayer.Clock);
    [NotCopied] public bool enableMIDIPlay { get => Sound.PlaysMidi; set => Sound.PlaysMidi = value; }
    [NotCopied] public bool enableBackAudioPlay { get => Sound.PlaysBacking; set => Sound.PlaysBacking = value; }
    [NotCopied] public bool EnableAudioProcess { get => enableAudioProcess; set => enableAudioProcess = value; }
    public bool hasBackAudioFile => Sound.HasBacking;
    public bool isMetronomeOn => Sound.IsMetronomeOn;
    public float TotalTime => msLayer.TotalTime;

    protected override void OnCreated()
    {
        // The ear's callbacks are static and find their practice here; the one created last
        // receives the answers.
        msPractice = this;
        msLayer.onGamePausedDelegate = () => FallSilent(onGamePausedDelegate);
        msLayer.onGameWaitDelegate = () => FallSilent(onGameWaitedDelegate);
        msLayer.onGameGoOnDelegate = OnGoOn;
        msLayer.onSectionOverDelegate = () => onGameSectionOverDelegate?.Invoke(score.Current);
        msLayer.onGameOverDelegate = () => onGameOverDelegate?.Invoke(score.Current);
        msLayer.onMicroBeatCollisionDelegate = (microBeat, _) => ExpectBeat(microBeat);
        // The zeros for measure and voice lose nothing: for voice 0 KeyOf uses track and beat
        // alone, so beat 12 of track 0 is "0-12".
        msLayer.onMNBeatCreateDelegate = (track, beat, node) => ShowResult(KeyOf(track, 0, 0, beat), node);
        msLayer.onVoiceBeatCreateDelegate = (track, measure, voice, beat, node) => ShowResult(KeyOf(track, measure, voice, beat), node);
        // Lets the layer hold back its end until the last beat has been answered or the time
        // allowed for that is over.
        msLayer.holdsEnd = AwaitsLastAnswer;
        if (needInitAudioProcess) initAudioProcess();
    }

    protected override void OnFirstFrame() => score.Init();

    protected override void OnFrame()
    {
        // While the layer stands waiting, a play time other than waitedAt means that the place was
        // changed, and the awaited beat is given up.
        if (msLayer.IsRun == 1)
        {
            Sound.Step();
            ListenAhead();
        }
        else if (IsWaiting && msLayer.CurPlayTime != waitedAt) LeaveAwaitedBeat();
    }

    protected override void OnDestroyed()
    {
        CLog.i(tag, "MultiScorePractice OnDestroy");
        if (needInitAudioProcess) sound?.StopBacking();
        // Uses the field and not the property, which would create a sound just to release it.
        sound?.Release();
        ear.Release();
        score.Release();
        AudioManager.Instance.StopMp3();
    }

    // Setting up

    public void initData(string bgtPath, string audioPath, int isTieLyrics, bool isStaves, int headNum)
    {
        msLayer.initData(bgtPath, audioPath, isTieLyrics, isStaves, headNum);
        ForgetRun();
        Sound.ClearBacking();
        if (string.IsNullOrEmpty(audioPath)) return;
        Sound.AddBacking(audioPath, alone: false);
        TellEarOfBacking();
    }

    public void initUI(ShowMode showMode, ScoreType scoreType, int mainTrackIndex, bool showJianpu, bool showLyrics) =>
        msLayer.initUI(showMode, scoreType, mainTrackIndex, showJianpu, showLyrics);

    public void setTitle(string title) => msLayer.SetTitle(title);

    public void initMIDIPlayer(bool metronomeOn, bool curTrackOn, bool tuneAllOn)
    {
        if (msLayer.musicScoreRenderPtr == 0)
        {
            CLog.E(tag, "initMidiPlayer Error");
            return;
        }
        Sound.LoadMidi(msLayer.musicScoreRenderPtr, msLayer.trackNum);
        Sound.TurnMetronome(metronomeOn);
        // All tracks are switched first and the displayed ones after; the other way round, a false
        // tuneAllOn would silence them again.
        Sound.TurnAllTracks(tuneAllOn);
        if (curTrackOn) msLayer.trackInforList.ForEach(row => Sound.TurnTrack(row.trackIndex, true));

        int[] instruments = msLayer.bgtInfor.instrumentArr;
        // Needs at least two tracks and looks at the second only: [0, 73] matches, [73] does not.
        if (instruments is [_, >= 72 and <= 75, ..])
        {
            CLog.W(tag, $"midi_changeTrackInstrument track=1  instrument={instruments[1]} -> 25");
            MidiPlayer.midi_changeTrackInstrument(1, 25, 0);
        }
        for (int track = 0; track < instruments.Length; track++)
            if (instruments[track] == MultiScoreLayer.DrumInstrument) MidiPlayer.midi_changeTrackInstrument(track, 0, 126);
    }

    public void setPlayMode(PlayMode mode)
    {
        // Choosing the current mode again changes nothing, so an awaited beat and sound switches
        // set since then are kept.
        if (mode == _curPlayMode) return;
        msLayer.CurPlayMode = _curPlayMode = mode;
        msLayer.Clock.StopsAtNotes = mode == PlayMode.PlayWait;
        if (mode == PlayMode.UnSet) return;
        _curTuneAudioEvent = null;
        // Chord listening is off in every mode at first; in PlayWait it is turned on only when a
        // beat is near or awaited.
        AudioProcess.enableChordCal(0);
        bool isJudged = mode is PlayMode.Play or PlayMode.Section;
        if (isJudged) startAudioProcess();
        else if (mode == PlayMode.PlayWait) startChordProcess();
        Sound.TurnAllTracks(mode == PlayMode.Listen);
        Sound.TurnMetronome(isJudged);
    }

    // Playing

    public void Play()
    {
        // While a beat is awaited the layer is not started, only the ear. startChordProcess turns
        // the calculation off, so setChordInfor must follow to hand over the notes and turn it on;
        // the run goes on once they are heard.
        if (_curPlayMode == PlayMode.PlayWait && _curTuneAudioEvent is { } awaited)
        {
            isWaitPaused = false;
            startChordProcess();
            setChordInfor(awaited.soundArr);
            return;
        }
        // Results are dropped only when starting again after the end; going on from a pause keeps
        // them.
        if (msLayer.IsGameEnd) playResultDict.Clear();
        msLayer.Play();
        StartSound();
        isPause = false;
    }

    public void Pause()
    {
        msLayer.Pause();
        // Makes LeaveAwaitedBeat drop the beat without starting the run, if the place is changed
        // during the pause.
        isWaitPaused = true;
        if (_curPlayMode == PlayMode.PlayWait) AudioProcess.enableChordCal(0);
    }

    /// <summary>Pauses a run so that <see cref="Resume"/> takes it up again.</summary>
    public void setPause()
    {
        if (msLayer.IsRun != 1) return;
        isPause = true;
        Pause();
    }

    public void Resume()
    {
        if (isPause) Play();
    }

    void StartSound()
    {
        Sound.PlayMidi();
        Sound.SetBackingSpeed(msLayer.speedValue);
        Sound.PlayBacking();
    }

    /// <summary>
    /// Forgetting listensAheadFor makes ListenAhead ask again after a pause, which had switched
    /// chord listening off. It also runs inside msLayer.Wait, so HandToEar must read that field
    /// before the call.
    /// </summary>
    void FallSilent(VoidDelegate host)
    {
        (secondsAtEnd, listensAheadFor) = (0, -1);
        Sound.Stop();
        host?.Invoke();
    }

    void OnGoOn()
    {
        _curTuneAudioEvent = null;
        StartSound();
        onGameGoOnDelegate?.Invoke();
    }

    void ForgetResults(bool marksFirst = true)
    {
        ear.BeginRun(marksFirst);
        playResultDict.Clear();
        // Otherwise the end of the next run could be held up for an answer to a beat of the
        // dropped one.
        unanswered = -1;
        score.Reset();
    }

    /// <summary>
    /// Goes further than ForgetResults: it also drops the awaited beat and the last sounds, so the
    /// first beat of the new run is not taken for a repetition.
    /// </summary>
    void ForgetRun()
    {
        isPause = _showPlayResultMode = false;
        (_curTuneAudioEvent, lastSoundArr) = (null, null);
        ForgetResults();
    }

    public void Reset()
    {
        // Results go before the layer is reset, since notes drawn from then on take their colours
        // from playResultDict.
        ForgetRun();
        msLayer.Reset(false);
    }

    public void ResetCurrentLine()
    {
        isPause = false;
        ForgetResults();
        msLayer.ResetCurrentLine();
    }

    public void GoOnNextLineSection()
    {
        ForgetResults();
        msLayer.GoOnNextLineSection();
    }

    public void ResetCurrentMeasureSection()
    {
        isPause = false;
        ForgetResults(marksFirst: false);
        msLayer.ResetCurrentMeasureSection();
    }

    public void SetProgress(float progress) => msLayer.SetProgress(progress);

    /// <summary>Goes to the start, and shows or hides the colours of all results.</summary>
    public void showPlayResultMode(bool isOn)
    {
        _showPlayResultMode = isOn;
        msLayer.Reset(isOn);
    }

    public void setHandMode(HandMode handMode)
    {
        msLayer.setHandMode(handMode);
        // The coming beat may already have been asked for with the notes of the former hand, so it
        // has to be asked for anew.
        listensAheadFor = -1;
        if (_curPlayMode != PlayMode.PlayWait || _curTuneAudioEvent is not { } awaited) return;
        // Fills the awaited event again with the notes of the new hand, or leaves it null if that
        // hand strikes nothing here.
        ExpectBeat(awaited.beatIndex);
        // A beat that the new hand has no part in is passed as soon as the run goes on.
        if (_curTuneAudioEvent == null) msLayer.GoOn();
    }

    // What is heard

    public void SetSpeed(float speed)
    {
        msLayer.speedValue = speed;
        MidiPlayer.setSpeed(speed);
        Sound.SetBackingSpeed(speed);
    }

    /// <summary>
    /// For a score of tempo 120, a wish for 90 gives 0.75; without a known tempo the speed stays 1.
    /// </summary>
    float SpeedOf(int tempo) => msLayer.tempo > 0 ? (float)tempo / msLayer.tempo : 1;

    public void SetTempo(int tempo) => SetSpeed(SpeedOf(tempo));
    /// <summary>
    /// Changes the MIDI player alone, while SetTempo also takes the layer and the backing along.
    /// </summary>
    public void _setMidiTempo(int tempo) => MidiPlayer.setSpeed(SpeedOf(tempo));

    public void _turnMetronomeOn(bool isOn) => Sound.TurnMetronome(isOn);
    public void SetMidiPlayState(bool isOn) => enableMIDIPlay = isOn;
    public void SetBackAudioPlayState(bool isOn) => enableBackAudioPlay = isOn;
    public void setBackAudioEnable(bool enable) => Sound.EnableBacking(enable);
    public void turnAudioTrackOn(int trackIndex, bool isOn) => Sound.TurnBacking(trackIndex, isOn);
}
