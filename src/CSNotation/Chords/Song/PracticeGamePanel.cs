/*
 * Runs one chord level from countdown to result. Init resets ear, strip and labels, then a routine
 * counts down, calls BeginGame and tells the subscriber. Played chords reach Count by two paths:
 * in SimpleTests and TimeTrial through OnVerdict, which also advances the strip; in other types
 * through audioCallBack, which names the beat by index. Steps chooses the path from the shared
 * ScorePracticeData, so the game type must be set before Init. EndLevel stores the outcome there,
 * halts everything and sends ResultEvent.
 */
using System.Collections;
using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;
using static CSNotation.ScorePracticeData.ChordGameType;

namespace CSNotation;

/// <summary>One level of a song's chords: it listens, counts, and decides whether the level is passed.</summary>
public sealed class PracticeGamePanel : Component
{
    const float StartSeconds = 4, FastSecondsPerChord = 3;
    static readonly Color roundOpen = Color.Parse("#C3C3C3"), roundDone = Color.Parse("#CD00D0");

    public static PracticeGamePanel instance { get; private set; }

    [NotCopied] public Action OnPrecticeCutTimeOver;

    [TemplateField] ChordScrollViewMgr strip;
    [TemplateField] ScorePracticeHandCtr hand;
    [TemplateField] SceneObject cuttimepanel, rankNumPn, rankmask, GameCutTimePn, show3d;
    [TemplateField] Text title, rule, cutTime, rankText, realNumlText, timeText, capoText;

    ChordEar ear;
    double roundBegan;
    int lastRanktimes;

    /// <summary>
    /// Made on first use, so that ScorePractice can open it and hand it the microphone before Init
    /// has run.
    /// </summary>
    public ChordEar Ear => ear ??= new ChordEar(OnVerdict);

    static ScorePracticeData Data => ScorePracticeData.Instance;
    static PracticeData Guide => Data.practiceData;
    static bool Steps => Data.currentGameType is SimpleTests or TimeTrial;
    internal static PassRule Goal => Data.curRule.how_pass.FirstOrDefault();

    protected override void OnCreated() => instance = this;
    protected override void OnDisabled() => Halt();
    protected override void OnDestroyed() => Ear.Close();

    protected override void OnFrame()
    {
        // In debug mode the C key stands in for a right chord: status 1 with empty, non-null
        // arrays gets past the checks in OnVerdict.
        if (AppConfig.isDebug && Keys.WentDown("C") && Steps) OnVerdict(new ChordVerdict(1, [], [], 0));
    }

    public void Init(Dictionary<int, ChordData> beatDic)
    {
        // A countdown or clock left from the level before would otherwise run on and could end the
        // new one.
        Halt();
        // An empty tuning is replaced by that of 6 strings for a guitar, else of 4, and goes back
        // into the guide because SendBeatEvent reads it there.
        int[] tuning = Guide.tuner_arr.Length > 0 ? Guide.tuner_arr : ChordUtil.TuningOf(ApplicationData.isGuitar ? 6 : 4);
        Guide.tuner_arr = tuning;
        Ear.Tune(tuning, Guide.capo, 0);
        if (!Steps)
        {
            StripEar.Listen(audioCallBack);
            // The tablature of a section leaves the ear without it.
            AudioProcess.enableCal(true);
        }
        addAudioTrackName(Steps ? null : ScorePractice.BackingPath(Data.tapo));

        (lastRanktimes, roundBegan) = (0, Time.Now);
        capoText.Object.Active = Guide.capo > 0;
        capoText.Value = "变调夹：" + Guide.capo;
        if (Guide.capo > 0) hand.ShowCapo(Guide.capo);
        ShowHand(false);
        show3d.Active = Data.curRule.has3d == 1;
        GameCutTimePn.Active = Data.hasTime == 1;
        // The level of names goes on with the counters of the one before.
        if (Data.currentGameType != AccordingToTheNameGuessChordsPrecisionRate)
            (rankNumPn.Active, realNumlText.Object.Active) = (Data.hastimes == 1, Data.hasRealChordNum == 1);
        (title.Value, rule.Value, realNumlText.Value) = (Data.curRule.stepTitle, Data.curRule.targetTitle, $"{Data.totalRealChord}");
        if (Data.currentGameType == SimpleTests) ShowRounds();
        ShowTime(Goal.limit_time);
        strip.SetScaleItem(1.05f);
        strip.Init(beatDic);
        // Started last, since without a countdown nothing holds the routine back from BeginGame,
        // which needs the strip filled.
        StartRoutine(CutTimePanel());
    }

    /// <summary>
    /// Runs from Init, EndLevel and OnDisabled, so it has to bear being called when all is already
    /// still.
    /// </summary>
    public void Halt()
    {
        StopAllRoutines();
        strip.Stop();
        setRecgnize(false);
        StopBgMusic();
    }

    /// <summary>
    /// A null path, as passed for levels that wait, counts as no file: the old tracks are cleared
    /// all the same and the level runs without a backing.
    /// </summary>
    static void addAudioTrackName(string path)
    {
        bool hasTrack = File.Exists(path);
        AudioProcess.clearAllTracks();
        AudioProcess.enableES(hasTrack);
        if (!hasTrack) return;
        AudioProcess.addAudioTrackFileName(path);
        AudioProcess.setTrackStartTime(0, 0);
    }

    public void StopBgMusic() => AudioProcess.stopAllTracks();

    IEnumerator CutTimePanel()
    {
        cuttimepanel.Active = Data.hasLoadTime == 1;
        // The cast drops the fraction, so 4 shows only at the very start, then 3, 2, 1 and 0. When
        // hasLoadTime is not 1 the panel is inactive and the loop is skipped.
        for (float left = StartSeconds; left >= 0 && cuttimepanel.Active; left -= Time.Delta)
        {
            cutTime.Value = $"{(int)left}";
            yield return null;
        }
        cuttimepanel.Active = false;
        BeginGame();
        OnPrecticeCutTimeOver?.Invoke();
    }

    void BeginGame()
    {
        strip.StartScrollView();
        if (!Steps) AudioProcess.playAllTracks();
        if (Data.currentGameType == TimeTrial) StartRoutine(GameCutTime(Goal.limit_time));
    }

    IEnumerator GameCutTime(float seconds)
    {
        for (float left = seconds; left >= 0; left -= Time.Delta)
        {
            ShowTime((int)left);
            yield return null;
        }
        // Out of time, the count decides: with right_number 10, ten chords pass and nine fail.
        EndLevel(Data.totalRealChord >= Goal.right_number);
    }

    public void EndLevel(bool isPassed)
    {
        // Stored before the event goes out, because the result panel reads it while handling that
        // event.
        Data.success = isPassed;
        Halt();
        ShowHand(false);
        if (Steps) show3d.Active = false;
        CEventManager.Instance.Send(ScorePractice.ResultEvent);
    }

    void ShowTime(int seconds) => timeText.Value = ClockText.Of(seconds);

    void ShowRounds()
    {
        rankText.Value = $"<size=70>{Data.currentTimes}</size>/{Goal.play_times}";
        // With two of three rounds done, markers 0 and 1 get the done colour and marker 2 stays
        // open.
        rankmask.FillWith(Goal.play_times, (marker, i) => marker.setColor(i < Data.currentTimes ? roundDone : roundOpen));
    }

    void ShowHand(bool isShown)
    {
        strip.Rect.AnchoredPosition = new Vector2(0, isShown ? -150 : -50);
        if (isShown) hand.ShowHand();
        else hand.HideHand();
    }

    public void Show3DBtnClick() => ShowHand(!hand.handObj.Active);

    public void OnBackClick()
    {
        StopBgMusic();
        CEventManager.Instance.Send(ScorePractice.BackEvent);
    }

    void Count(int index)
    {
        Data.AddToResultChord(strip.NameOf(index), true);
        realNumlText.Value = $"{Data.totalRealChord}";
    }

    // Levels that wait for each chord

    public void setRecgnize(bool isOn) => Ear.Switch(isOn && Steps);

    /// <summary>Returns the frequencies that are listened for.</summary>
    public float[] setChordFret(int[] frets)
    {
        Ear.Expect(frets);
        return Ear.Expected;
    }

    void OnVerdict(ChordVerdict verdict)
    {
        bool isRight = verdict.Status == 1;
        // A right verdict is dropped during the countdown, while a wrong one is still shown, as &&
        // binds tighter than ||.
        if (!strip.isCheckIng || verdict.StatusArr == null || isRight && cuttimepanel.Active) return;
        Ear.ShowOn(strip.GetChordNodeByIndex(strip.currentCheckIndex), isRight ? verdict with { ValidStatus = 0 } : verdict, isRight);
        if (!isRight) return;
        // Counted before Advance, while the index still names the chord played. The round check
        // follows both calls, so it sees any change they make to currentTimes.
        Count(strip.currentCheckIndex);
        strip.Advance();
        if (Data.currentGameType == SimpleTests && Data.currentTimes != lastRanktimes) UpdateRank();
    }

    /// <summary>One quick round is as good as all.</summary>
    void UpdateRank()
    {
        // For 8 chords the limit is 24 seconds; a round within it passes the level even when
        // rounds remain.
        bool wasFast = Time.Now - roundBegan <= FastSecondsPerChord * Data.totalChord;
        (lastRanktimes, roundBegan) = (Data.currentTimes, Time.Now);
        ShowRounds();
        if (wasFast || Data.currentTimes >= Goal.play_times) EndLevel(true);
    }

    // Levels to the beat

    public void SendBeatEvent(ChordNode chord, int index, float beatTime)
    {
        // The cast keeps the low eight bits, so pitches must lie within 0 to 255. A negative capo
        // is sent as 0.
        byte[] tuning = Array.ConvertAll(Guide.tuner_arr, pitch => (byte)pitch);
        AudioProcess.audioDispatch(StripEar.ChordEvent(index, beatTime, chord.Frets, tuning, Math.Max(0, Guide.capo)));
    }

    /// <summary>
    /// An answer may arrive when the panel is gone, hidden or on another kind of level, hence the
    /// guard. Exceptions are logged here so that they don't travel back into the audio engine.
    /// </summary>
    void audioCallBack(int status, int index, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        try
        {
            if (this != null && Object.Active && !Steps) OnAudioProcessCheckCall(status, index);
        }
        catch (Exception fault)
        {
            CLog.Ex("错误", fault);
        }
    }

    /// <summary>The answer names its chord, since it may come when that has left the line. The row marks those that were missed.</summary>
    public void OnAudioProcessCheckCall(int status, int index)
    {
        // With the line at 5, a late answer for 3 is taken but one for 6 is not.
        if (status < 1 || index > strip.currentCheckIndex || index >= Data.totalChord) return;
        // Only a true return adds to the count; the node is repainted either way.
        if (strip.MarkRecognised(index)) Count(index);
        strip.GetChordNodeByIndex(index).updateChordStatus(1);
    }
}
