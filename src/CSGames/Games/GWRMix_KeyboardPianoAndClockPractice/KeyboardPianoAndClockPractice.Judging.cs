using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSNotation;

namespace CSGames;

// The notes at the cursor, and what passes them: keys, bells, the microphone or time.
public sealed partial class KeyboardPianoAndClockPractice
{
    /// <summary>Desk bells sound two octaves above their notes.</summary>
    const int BellShift = 24;
    const int PointsPerPass = 10, ReadingsInARow = 3;
    const float AskAgainAfter = 0.2f;

    static readonly StrokeWindow bellWindow = StrokeWindow.Around(0.3f, StrokeWindow.HalfWay);

    /// <summary>The beats of the last cursor step that the chosen hands play.</summary>
    readonly List<(int Track, BeatRender Beat)> pitchList = [];
    readonly Dictionary<(int Track, int Beat), GameAudioTrack> gameAudioTrackDic = [];
    /// <summary>By their time in the score: a step counts once, however often it is touched.</summary>
    readonly HashSet<float> rightSteps = [];
    /// <summary>Struck since the staff stands, and still down.</summary>
    readonly HashSet<int> wrongKeys = [];
    /// <summary>Struck since the staff stands.</summary>
    readonly HashSet<int> struckKeys = [];
    Stroke[] strokes = [];
    /// <summary>Of the hands that play in this run; null until it is asked.</summary>
    StrokeJudge touches;
    ChordEar chordEar;
    int scoreNum, totalBeatCount, _checkRightCount, awaitedKey, hintsGiven;
    float secondsWaited;
    bool isModePause;

    int rightBeatCount => rightSteps.Count;
    IEnumerable<int> AwaitedPitches => pitchList.SelectMany(note => note.Beat.pitchArr);
    IEnumerable<int> PlayedTracks => Enumerable.Range(0, Layer.CombineFlag ? 2 : 1).Where(IsPlayed).Select(TrackOf);

    protected override void ListenToStaff()
    {
        keys.keyboardManager.onKeyDownToPitch = KeyDownPitch;
        Layer.ChangeBeatColorEvent = ChangeBeatColor;
        mnPractice.OnCombineBeatCollisionEvent = OnCombineBeatCollisionEvent;
        mnPractice.onKeyDownEvent = OnGameKeyDown;
        mnPractice.onGameAudioCallBackEvent = OnGameAudioCall;
        // The bells are asked for here while the staff waits, never in time.
        mnPractice.onOwnQuestionAnswered = (status, key) => { if (!IsRhythm) OnGameAudioCall(status, key); };
        mnPractice.onGameAudioTrackCallBackEvent = GameAudioTrackCall;
        mnPractice.pitchChangeEvent = GetPitchChangeValue;
    }

    /// <summary>What the instrument sounds above the notes, for any beat.</summary>
    public int GetPitchChangeValue(int beatRenderIndex) => IsBells ? BellShift : 0;

    void ForgetRun()
    {
        DelWaitTime();
        (scoreNum, totalBeatCount, isModePause, touches) = (0, 0, false, null);
        scoreText.Value = "0";
        pitchList.Clear();
        rightSteps.Clear();
        gameAudioTrackDic.Clear();
        beatColorsMap = [];
    }

    void OnCombineBeatCollisionEvent(float x, Dictionary<int, BeatRender> beats)
    {
        if (beats.Count == 0) return;
        // The hand that rests is not listened for, nor what no bell has.
        beats.Remove(handMode);
        if (IsBells)
            foreach ((int hand, BeatRender beat) in beats)
                if (BellOf(beat) == RhythmClockType.None) beats.Remove(hand);
        pitchList.Clear();
        pitchList.AddRange(beats.Where(beat => PlayAlongJudge.IsNote(beat.Value)).Select(beat => (TrackOf(beat.Key), beat.Value)));
        if (pitchList.Count > 0) totalBeatCount++;
        if (IsRhythm) return;
        if (pitchList.Count == 0)
        {
            OnPianoIsTuneSure();
            return;
        }
        mnPractice.Pause();
        (isModePause, awaitedKey, secondsWaited, hintsGiven) = (true, (int)-x, 0, 0);
        wrongKeys.Clear();
        struckKeys.Clear();
        if (!IsBells) Await();
    }

    // Waiting

    protected override void OnFrame()
    {
        HideUnderHeader();
        if (!isGamePlay) return;
        if (!isModePause || waitTime <= 0) return;
        secondsWaited += Time.Delta;
        if (passTime > 0 && secondsWaited >= passTime) SetGameStatus(isPlayed: false);
        else if (secondsWaited >= (hintsGiven + 1) * waitTime) GiveHint();
    }

    void GiveHint()
    {
        hintsGiven++;
        // On a single staff the first key of a chord passes it.
        foreach ((_, BeatRender beat) in pitchList) ShowHint(beat, isGrandStaff ? beat.pitchArr : beat.pitchArr[..1]);
    }

    /// <summary>Tells the ear what the staff waits for.</summary>
    void Await()
    {
        if (IsOnScreen) return;
        if (IsBells)
        {
            audioDispatch();
            return;
        }
        startChordTune();
        setChordInfor([.. pitchList.SelectMany(note => note.Beat.soundArr)]);
    }

    void startChordTune() => chordEar.Tune([.. Layer.getTrackRender(0).tuneArr.Select(pitch => (int)pitch)], 0, 0);

    void setChordInfor(int[] soundArr)
    {
        log("____AudioProcess___ audioProcess_setChordFreArr  soundArr=" + string.Join(",", soundArr));
        _checkRightCount = 0;
        chordEar.ExpectSounds(soundArr);
        chordEar.Switch(true);
    }

    void stopChordTuneProcess()
    {
        if (chordEar.IsOn) chordEar.Switch(false);
    }

    void audioDispatch()
    {
        if (!isModePause || !isGamePlay) return;
        DeskBells.Expect(pitchList[0].Beat,
            AudioProcess.convertPitchArrToFreArr([.. AwaitedPitches.Select(pitch => pitch + BellShift)]), awaitedKey);
    }

    void DelWaitTime()
    {
        DropWaits(audioDispatch);
        stopChordTuneProcess();
        HideAllHintImage();
    }

    /// <summary>The notes that the staff waits for are passed, and it goes on.</summary>
    void SetGameStatus(bool isPlayed)
    {
        DelWaitTime();
        foreach ((int track, BeatRender beat) in pitchList)
            Layer.changeBeatNodeColor(BeatVerdict.OnTime, beat.beatRenderIndex, track, true);
        if (isPlayed) rightSteps.Add(pitchList[0].Beat.beatOffsetTime);
        pitchList.Clear();
        isModePause = false;
        OnPianoIsTuneSure();
        log("集合长度为：" + pitchList.Count);
        mnPractice.Play();
    }

    void OnPianoIsTuneSure()
    {
        scoreNum += PointsPerPass;
        scoreText.Value = PracticeResults.Text(scoreNum);
    }

    // A real instrument

    /// <summary>Opens the ear for the staff.</summary>
    public void initAudioProcess() => mnPractice.initAudioProcess();

    void chordTuneCallback(ChordVerdict verdict)
    {
        log($"___AudioProcess___ chordTuneCallback {(verdict.IsRight ? "成功 status=1" : "失败 status=0")}  freArr={string.Join(",", verdict.FreArr ?? [])}");
        _checkRightCount = verdict.IsRight ? _checkRightCount + 1 : 0;
        if (_checkRightCount == ReadingsInARow && isModePause) SetGameStatus(isPlayed: true);
    }

    void GameAudioTrackCall(int status, int beatIndex, int track, int offset)
    {
        log($"---- GameAudioTrackCall 识别结果：{status}         *******************           {track}          offset {offset}");
        gameAudioTrackDic[(track, beatIndex)] = new(status, beatIndex, track, offset);
    }

    void OnGameAudioCall(int status, int key)
    {
        log($"---- OnGameAudioCall status:{status},  beatIndex: {key}");
        if (!isGamePlay) return;
        if (IsRhythm)
        {
            if (status > BeatVerdict.Missed) OnPianoIsTuneSure();
            return;
        }
        // A verdict may come after its note has passed in another way.
        if (!isModePause || key != awaitedKey) return;
        if (status > BeatVerdict.Missed) SetGameStatus(isPlayed: true);
        else if (IsBells) After(AskAgainAfter, audioDispatch);
    }

    // The instrument on the screen

    /// <summary>2 or 3 for keys that all lie in groups of so many black ones, else -1.</summary>
    public static int GetKeyType(int[] keyArr) => KeyData.Of(keyArr).keyGroupType;

    void KeyDownPitch(int[] pitches)
    {
        if (!isGamePlay || !IsOnScreen || pitches is not { Length: > 0 }) return;
        if (IsRhythm) TouchInTime(stroke => stroke.Pitches.Any(pitch => KeyTouches.IsSameKey(pitch, pitches[0])));
        if (!isModePause) return;
        int[] asked = [.. AwaitedPitches];
        // On a single staff the first key of a chord passes it.
        if (!isGrandStaff) asked = asked[..1];
        // On two, a wrong key among them holds it up until it is let go. One that is held from the note before does no harm.
        else if (!asked.Any(pitch => KeyTouches.IsSameKey(pitch, pitches[0]))) wrongKeys.Add(pitches[0]);
        wrongKeys.IntersectWith(pitches);
        struckKeys.Add(pitches[0]);
        // One pointer plays the keys of two hands one after the other.
        if (StageEngine.Touches.PointerIsMouse) pitches = [pitches[0], .. struckKeys];
        if (wrongKeys.Count == 0 && KeyTouches.Of(pitches, asked) == KeyTouch.Right) SetGameStatus(isPlayed: true);
    }

    public void OnClockClickEvent(RhythmClockType bell)
    {
        log("OnClockClickEvent........");
        ClickPlayAnimation(bell);
        DeskBells.Ring((int)bell);
        if (!isGamePlay) return;
        bool IsRung(int track, int beat) => BellOf(Layer.GetBeatRender(track, beat)) == bell;
        if (isModePause && IsRung(pitchList[0].Track, pitchList[0].Beat.beatRenderIndex)) SetGameStatus(isPlayed: true);
        else if (IsRhythm && TouchInTime(stroke => stroke.Beats.Any(note => IsRung(note.Track, note.Beat)))) HideAllHintImage();
    }

    StrokeJudge Touches
    {
        get
        {
            if (touches != null) return touches;
            strokes = Stroke.Of(Layer.MusicScoreRender.trackRenderArr, [.. PlayedTracks]);
            return touches = new StrokeJudge(strokes,
                IsBells ? bellWindow : isGrandStaff ? PlayAlongJudge.TwoStaves : PlayAlongJudge.OneStaff);
        }
    }

    /// <summary>One right touch stands for the notes of both hands that begin together.</summary>
    bool TouchInTime(Func<Stroke, bool> isMeant)
    {
        if (!Touches.TryStrike(Layer.CurPlayTime, out int hit, out _, i => isMeant(strokes[i]))) return false;
        rightSteps.Add(strokes[hit].Time);
        foreach ((int track, int beat) in strokes[hit].Beats) Layer.changeBeatNodeColor(BeatVerdict.OnTime, beat, track, true);
        OnPianoIsTuneSure();
        return true;
    }
}
