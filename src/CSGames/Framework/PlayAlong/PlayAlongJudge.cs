using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using CSNotation;

namespace CSGames;

/// <summary>A note that the staff waits for.</summary>
public readonly record struct PitchInfo(int trackIndex, int beatIndex, int pitch)
{
    /// <summary>Hertz.</summary>
    public float fre => AudioProcess.getFreNew(pitch);
}

/// <summary>The verdict on a beat: right from status 1 on. The offset is counted as the microphone's is; -9 when it has none.</summary>
public readonly record struct GameAudioTrack(int status, int beatIndex, int track, int offset);

/// <summary>
/// Judges one run of a staff: keys in their windows, the microphone's verdicts, and the notes that the staff waits for.
/// Each beat counts once. A game listens to the events here.
/// </summary>
public sealed class PlayAlongJudge(MusicalNotationGamePractice practice)
{
    public const int OwnColor = -1, Untimed = -9, BothHands = -1;
    const int PointsPerHit = 10, MostOffset = 5;
    const float HertzOff = 10;

    /// <summary>For how many seconds around its time a touch counts for a note. Two hands may be earlier.</summary>
    public static readonly StrokeWindow OneStaff = new(0.2f, 0.2f, StrokeWindow.HalfWay), TwoStaves = new(0.4f, 0.2f, StrokeWindow.HalfWay);

    Dictionary<(int Track, int Beat), GameAudioTrack> results = [];
    /// <summary>The notes that have reached the cursor, or were hit just before it.</summary>
    readonly HashSet<(int Track, int Beat)> counted = [];
    /// <summary>The notes that passed by themselves after the waiting time.</summary>
    readonly HashSet<(int Track, int Beat)> unplayed = [];
    int unplayedStops;
    Stroke[] strokes = [];
    /// <summary>Of the hands that play in this run; null until it is asked.</summary>
    StrokeJudge touches;
    /// <summary>Hears notes that sound together, of which the tuner makes one.</summary>
    ChordEar chordEar;

    // The game's numbers

    public StrokeWindow Window = OneStaff;
    /// <summary>Seconds after which a note that is waited for passes by itself; 0 waits for ever.</summary>
    public float waitTime;
    /// <summary>A note that is waited for may be heard an octave higher or lower.</summary>
    public bool HearsOctaves;
    /// <summary>The keys on the screen are played, not an instrument in the room.</summary>
    public bool isVirtualPiano;
    /// <summary>The staff that is played, 0 the upper and 1 the lower one.</summary>
    public int Hand = BothHands;

    /// <summary>A note has reached the cursor.</summary>
    public Action<PitchInfo> NoteArrived;
    /// <summary>The child has played this track's beat right.</summary>
    public Action<int, int> Hit;
    public Action PointsChanged;

    public int Mode { get; private set; }
    public int scoreNum { get; private set; }
    /// <summary>The points without those of the stops that passed by themselves.</summary>
    public int EarnedPoints => scoreNum - PointsPerHit * unplayedStops;
    public List<PitchInfo> pitchList { get; } = [];
    /// <summary>The staff stands and waits for a note.</summary>
    public bool isModePause => pitchList.Count > 0;
    public float SecondsWaited { get; private set; }
    public int EarlyCount => results.Values.Count(result => result.status == BeatVerdict.Early);
    public int LateCount => results.Values.Count(result => result.status == BeatVerdict.Late);

    MusicalNotationGameLayer Layer => practice.mnLayer;

    /// <summary>Takes the practice's beat and audio events.</summary>
    public void Listen()
    {
        Layer.onBeatCollisionEvent = OnBeatCollision;
        practice.OnCombineBeatCollisionEvent = OnBeatCollisionEvent;
        practice.onGameAudioTrackCallBackEvent = GameAudioTrackCall;
        practice.onGameAudioCallBackEvent = OnGameAudioCall;
    }

    /// <summary>Forgets the last run.</summary>
    public void Begin(int mode)
    {
        (Mode, scoreNum, unplayedStops) = (mode, 0, 0);
        Layer.Clock.StopsAtNotes = mode == PlayAlongPart.Waiting;
        results = [];
        counted.Clear();
        unplayed.Clear();
        touches = null;
        pitchList.Clear();
        AudioTuneManager.Instance.currentFre = 0;
        PointsChanged?.Invoke();
    }

    /// <summary>For <see cref="TakeBack"/>: what has been judged so far in this run.</summary>
    public object Verdicts => results;

    /// <summary>The verdicts of an earlier run count again.</summary>
    public void TakeBack(object verdicts) => results = (Dictionary<(int Track, int Beat), GameAudioTrack>)verdicts;

    /// <summary>All verdicts are shown on the staff once more.</summary>
    public void ChangeBeatColor()
    {
        foreach (GameAudioTrack beat in results.Values) Layer.changeBeatNodeColor(beat.status, beat.beatIndex, beat.track, true);
    }

    /// <summary>The judged notes get their own colours back.</summary>
    public void GameOverChangeColor()
    {
        if (results.Count == 0) return;
        foreach (GameAudioTrack beat in results.Values) Layer.changeBeatNodeColor(OwnColor, beat.beatIndex, beat.track, true);
        CLog.i(nameof(PlayAlongJudge), "变回原来的颜色");
    }

    public bool TryGetStatus(int track, int beat, out int status)
    {
        bool isJudged = results.TryGetValue((track, beat), out GameAudioTrack result);
        status = result.status;
        return isJudged;
    }

    bool IsRight(int track, int beat) => TryGetStatus(track, beat, out int status) && status > BeatVerdict.Missed;

    public PlayAlongScore Score(GameScore heard)
    {
        int timed = results.Values.Count(result => result.offset != Untimed);
        int inTime = results.Values.Count(result => result.status > BeatVerdict.Missed && Math.Abs(result.offset) <= MostOffset);
        // Keys and a staff that waits have no verdicts of the microphone.
        int played = counted.Count(note => IsRight(note.Track, note.Beat) && !unplayed.Contains(note));
        return isVirtualPiano || Mode == PlayAlongPart.Waiting
            ? new(played, counted.Count, played, inTime)
            : new(heard.statusExclusiveCountArr?.Take(3).Sum() ?? 0, heard.involveCount, timed, inTime);
    }

    /// <summary>In each frame of a run that is not paused.</summary>
    public void Step(float seconds)
    {
        if (isVirtualPiano && Mode == PlayAlongPart.PlayAlong)
            while (Touches.TryMiss(Layer.CurPlayTime, out int stroke)) MarkAll(strokes[stroke], BeatVerdict.Missed);
        if (!isModePause) return;
        SecondsWaited += seconds;
        if (waitTime <= 0 || SecondsWaited < waitTime) return;
        unplayed.UnionWith(pitchList.Select(note => (note.trackIndex, note.beatIndex)));
        unplayedStops++;
        SetGameStatus(isPlayed: false);
    }

    // The cursor

    public IEnumerable<int> PlayedTracks => new[] { Layer.CurTrackIndex, Layer.CombineTrackIndex }.Where(IsPlayed);
    bool IsPlayed(int track) => track >= 0 && (Hand == BothHands || track == (Hand == 0 ? Layer.CurTrackIndex : Layer.CombineTrackIndex));

    /// <summary>In a run in time nobody is judged where the teacher plays.</summary>
    bool IsTeachers(int beatIndex) => Mode == PlayAlongPart.PlayAlong && practice.IsTeachers(beatIndex);

    public static bool IsNote(in BeatRender beat) => beat.isEmpty != 1 && beat.pitchArr is { Length: > 0 };

    void OnBeatCollision(float x, int track, int beatIndex)
    {
        BeatRender beat = Layer.GetBeatRender(track, beatIndex);
        if (!IsNote(beat) || !IsPlayed(track) || Stroke.IsTied(Layer.getTrackRender(track), beatIndex)) return;
        var note = new PitchInfo(track, beatIndex, Stroke.StruckOf(beat, beat.pitchArr)[0]);
        if (IsTeachers(beatIndex))
        {
            Mark(track, beatIndex, BeatVerdict.Missed);
            NoteArrived?.Invoke(note);
            return;
        }
        counted.Add((track, beatIndex));
        if (Mode == PlayAlongPart.Waiting) WaitTimeModeNote(note);
        else if (Mode == PlayAlongPart.Demonstration)
        {
            Mark(track, beatIndex, BeatVerdict.OnTime);
            AddScore();
        }
        NoteArrived?.Invoke(note);
    }

    /// <summary>The hand that rests is neither shown on the keys nor listened for.</summary>
    void OnBeatCollisionEvent(float x, Dictionary<int, BeatRender> beats)
    {
        if (Hand != BothHands) beats.Remove(1 - Hand);
    }

    void Mark(int track, int beat, int status)
    {
        Keep(status, beat, track, Untimed);
        Layer.changeBeatNodeColor(status, beat, track, true);
    }

    /// <summary>The notes that hold a beat on have its result.</summary>
    void Keep(int status, int beat, int track, int offset)
    {
        results[(track, beat)] = new(status, beat, track, offset);
        int last = Stroke.LastBeatOf(Layer.getTrackRender(track), beat);
        for (int held = beat + 1; held <= last; held++) results[(track, held)] = new(status, held, track, Untimed);
    }

    void AddScore()
    {
        scoreNum += PointsPerHit;
        PointsChanged?.Invoke();
    }

    // Keys

    /// <summary>A key counts in any octave.</summary>
    public void KeyDownPitch(int pitch)
    {
        if (Mode == PlayAlongPart.PlayAlong) OnClickClockObj(pitch);
        else if (pitchList.Exists(note => KeyTouches.IsSameKey(note.pitch, pitch))) SetGameStatus(isPlayed: true);
    }

    StrokeJudge Touches
    {
        get
        {
            if (touches != null) return touches;
            strokes = [.. Stroke.Of(Layer.MusicScoreRender.trackRenderArr, [.. PlayedTracks]).Where(stroke => !IsTeachers(stroke.Beat))];
            return touches = new StrokeJudge(strokes, Window);
        }
    }

    /// <summary>One key stands for a chord, and for the notes of both hands that begin together.</summary>
    void OnClickClockObj(int pitch)
    {
        bool IsIn(int stroke) => strokes[stroke].Pitches.Any(note => KeyTouches.IsSameKey(note, pitch));
        if (!Touches.TryStrike(Layer.CurPlayTime, out int hit, out _, IsIn)) return;
        MarkAll(strokes[hit], BeatVerdict.OnTime);
        AddScore();
    }

    /// <summary>Only the microphone tells how exact a stroke was.</summary>
    void MarkAll(Stroke stroke, int status)
    {
        foreach ((int track, int beat) in stroke.Beats)
        {
            if (Stroke.IsTied(Layer.getTrackRender(track), beat)) continue;
            Mark(track, beat, status);
            if (status == BeatVerdict.Missed) continue;
            counted.Add((track, beat));
            Hit?.Invoke(track, beat);
        }
    }

    // The microphone, in time

    void GameAudioTrackCall(int status, int beat, int track, int offset)
    {
        Keep(status, beat, track, offset);
        if (status > BeatVerdict.Missed) Hit?.Invoke(track, beat);
    }

    void OnGameAudioCall(int status, int moment)
    {
        if (status > BeatVerdict.Missed) AddScore();
    }

    // Waiting

    void WaitTimeModeNote(PitchInfo note)
    {
        practice.Pause();
        pitchList.Add(note);
        SecondsWaited = 0;
        ListenForNotes();
    }

    /// <summary>To the instrument in the room, while the staff waits. After a pause another may have taken the ear.</summary>
    public void ListenForNotes()
    {
        if (!isModePause || isVirtualPiano) return;
        AudioTuneManager.Instance.OnAudioTuneCall = OnAudioTune;
        AudioTuneManager.Instance.startTune();
        chordEar ??= new ChordEar(OnChordHeard);
        int[] pitches = [.. pitchList.SelectMany(StruckPitches).Distinct()];
        chordEar.ExpectPitches(pitches);
        // A single note is also heard as a part of deeper ones, which are wrong.
        chordEar.Switch(pitches.Length > 1);
        // One of the notes alone is enough.
        AudioProcess.enableTuneCal(true);
    }

    public void StopListening()
    {
        chordEar?.Switch(false);
        if (AudioTuneManager.Instance.isDoTunering) AudioTuneManager.Instance.stopTune();
    }

    /// <summary>As the instrument sounds them.</summary>
    IEnumerable<int> StruckPitches(PitchInfo note)
    {
        BeatRender beat = Layer.GetBeatRender(note.trackIndex, note.beatIndex);
        return Stroke.StruckOf(beat, beat.pitchArr).Select(pitch => pitch + HigherAt(note.beatIndex));
    }

    /// <summary>So many semitones above what is written the instrument sounds.</summary>
    int HigherAt(int beatIndex) => practice.pitchChangeEvent?.Invoke(beatIndex) ?? 0;

    void OnChordHeard(ChordVerdict verdict)
    {
        if (verdict.IsRight && isModePause && AudioTuneManager.Instance.isStartTune) SetGameStatus(isPlayed: true);
    }

    public void OnAudioTune(float hertz)
    {
        if (!isModePause || !AudioTuneManager.Instance.isStartTune) return;
        bool isFre = pitchList.Exists(note =>
            IsNear(note.fre, hertz) || IsNear(AudioProcess.getFreNew(note.pitch + HigherAt(note.beatIndex)), hertz)
            || HearsOctaves && (IsNear(note.fre / 2, hertz) || IsNear(note.fre * 2, hertz)));
        if (isFre) SetGameStatus(isPlayed: true);
    }

    static bool IsNear(float fre, float hertz) => hertz > 0 && MathF.Abs(fre - hertz) < HertzOff;

    /// <summary>Compares the first note that is waited for with the pitch that was heard last, in place of the next one.</summary>
    public void DelayStartTune()
    {
        float heard = AudioTuneManager.Instance.currentFre;
        if (!isModePause || !IsNear(pitchList[0].fre, heard)) return;
        CLog.i(nameof(PlayAlongJudge), $"当前fre****************************{pitchList[0].fre}////////接收到的fre{heard}");
        pitchList.RemoveRange(1, pitchList.Count - 1);
        SetGameStatus(isPlayed: false);
    }

    /// <summary>A chord was recognised elsewhere: all notes that are waited for are in it.</summary>
    public void OnAudioChord()
    {
        if (isModePause) SetGameStatus(isPlayed: false);
    }

    /// <summary>The notes that are waited for count as right, and the staff goes on.</summary>
    public void SetGameStatus(bool isPlayed)
    {
        foreach (PitchInfo note in pitchList)
        {
            Mark(note.trackIndex, note.beatIndex, BeatVerdict.OnTime);
            if (isPlayed) Hit?.Invoke(note.trackIndex, note.beatIndex);
        }
        pitchList.Clear();
        CLog.i(nameof(PlayAlongJudge), "集合长度为：" + pitchList.Count);
        AudioTuneManager.Instance.isStartTune = false;
        if (isPlayed) AudioTuneManager.Instance.TakeTone();
        AddScore();
        practice.Play();
    }
}
