using com.quorble.BGT.structs;
using com.quorble.Midi;

namespace CSGames;

// A measure: listening, answering, the hint, and its result.
public sealed partial class PlayBellSpiritZAZE
{
    const float Patience = 10;
    const int Passed = 3;
    /// <summary>Seconds in which the bells of a chord are rung together.</summary>
    const float ChordTime = 0.2f;

    /// <summary>That are still to come in this measure.</summary>
    readonly List<Routine> steps = [];
    /// <summary>The measure, and the note in it.</summary>
    int NodeCount, RenderCount;
    /// <summary>The other bells or keys of the chord before it, of which one was enough, and until when they belong to that one.</summary>
    (List<int> Places, double Until) chord = ([], 0);
    int eggCoins = Passed;
    bool IsGameInit, IsUserSelect, isMidiPlayerPlaying, isSecond;
    /// <summary>Bells or keys since the last mistake in this measure, or since an early beginning; null without either.</summary>
    List<int> played;
    /// <summary>The voice asks for the measure from its beginning.</summary>
    bool isSentBack;
    /// <summary>A result is with the host, who says when to go on.</summary>
    bool awaitsHost;

    /// <summary>Answers are taken.</summary>
    public bool IsCanCheck { get; private set; }

    MeasureRenderData Measure => list_MeasureTime[NodeCount];
    int[] AskedPitches => Measure.Strokes[RenderCount].Pitches;

    void AskFor(int note) => (RenderCount, chord) = (note, ([], 0));

    void TimePlayNode(float seconds, Action then) => steps.Add(After(seconds, then));
    void TimeSelectTip(Action then) => TimePlayNode(Patience, then);
    void TimeClockTip(Action then) => TimePlayNode(Patience, then);
    void TimeGoNext(Action then) => TimePlayNode(Patience, then);
    void WaitForSomeTime(float seconds, Action then) => AddTweenr(Tween.Delay(seconds, then, this));

    void CancleTimeInvoke()
    {
        foreach (Routine step in steps) StopRoutine(step);
        steps.Clear();
    }

    /// <summary>What was to follow the voice happens at once.</summary>
    static void Hush() => AudioManager.Instance.StopMp3();

    void Say(string clip, string words, Action then = null)
    {
        Hush();
        prompt.Value = words;
        AudioManager.Instance.Play(spriteGetter.GetPack(clip), then);
    }

    // Listening

    void GameStart()
    {
        if (list_MeasureTime.Length == 0) return;
        log("游戏开始");
        if (IsPiano) IsGamePlayed_Piano = true;
        else IsGamePlayed_Clock = true;
        (IsCanCheck, IsGameInit) = (false, true);
        SetMaskState(true);
        SetProgressState(isPassed: false);
        WaitForSomeTime(1, () => PlayMusicByMeasure(true));
    }

    /// <param name="canCheck">The first wait follows; false for the second hearing.</param>
    void PlayMusicByMeasure(bool canCheck)
    {
        AskFor(0);
        (IsCanCheck, isMidiPlayerPlaying, played) = (false, true, null);
        prompt.Value = IsPiano ? "听一听，琴怎么响？" : "听一听，按钟怎么响？";
        MidiPlayer.startAtTime(Measure.startTime - 0.01f);
        animationController.SetCompleteReset(true);
        animationController.PlayAni("Play", 2);
        SetProgressState(isPassed: false);
        SetClockStateByMeasure();
        TimePlayNode(Measure.endTime - Measure.startTime, () =>
        {
            Image_Playing.Color = Color.white;
            MidiPlayer.stop();
            // Who begins while the voice still speaks has begun.
            (played, isSentBack) = ([], true);
            Say("youTurn", IsPiano ? "轮到你啦，照样弹出来！" : "轮到你啦，照样敲出来！", () =>
            {
                (isMidiPlayerPlaying, played, isSentBack) = (false, played is { Count: > 0 } ? played : null, false);
                if (canCheck) MeasureComplete();
                else IsCanCheck = true;
            });
        });
    }

    /// <summary>Only what the measure needs can be played, and what the material mixes in.</summary>
    void SetClockStateByMeasure()
    {
        IEnumerable<int> own = Measure.Strokes.SelectMany(stroke => PlacesOf(stroke.Pitches));
        int[] allowed = [.. own, .. mixed.GetValueOrDefault(Measure.measureIndex, [])];
        if (!IsPiano)
        {
            foreach (SceneObject bell in Item_Clocks.getChildren()) SetClockState(allowed.Contains(NumberOf(bell)), bell);
            return;
        }
        keyboardManager.HideHighlight();
        keyboardManager.AddkeyOnClickListener(OnPianoKeyClick);
        keyboardManager.SetKeyColorByOther(allowed, grey);
        keyboardManager.RemoveOnClickListenerByOther(allowed);
    }

    // Waiting for the child

    void MeasureComplete()
    {
        SetMaskState(false);
        (IsCanCheck, IsUserSelect) = (true, false);
        CancleTimeInvoke();
        TimeSelectTip(() =>
        {
            log("IsUserSelect:" + IsUserSelect);
            if (IsUserSelect) TimeClockTip(() => Hint(closesAnswers: true));
            else PlayOnceMore();
        });
    }

    void PlayOnceMore()
    {
        Hush();
        IsCanCheck = false;
        (string clip, string words) = IsPiano ? ("zazeWaitForPiano", "我在等你弹琴，再听一遍！") : ("zazeWaitForClock", "我在等你敲按钟，再听一遍！");
        Say(clip, words, () =>
        {
            PlayMusicByMeasure(false);
            TimeClockTip(() => Hint(closesAnswers: false));
        });
    }

    /// <param name="closesAnswers">When the measure then fails.</param>
    void Hint(bool closesAnswers)
    {
        IsCanCheck = true;
        ShowClockTip();
        if (!AudioManager.Instance.isPlaying && !isMidiPlayerPlaying) Say("TryAgain", "试试这一个！");
        TimeGoNext(() => Fail(closesAnswers));
    }

    void Fail(bool closesAnswers)
    {
        WrongRenderMeasure();
        MidiPlayer.stop();
        React("Wrong");
        Hush();
        CancleTimeInvoke();
        if (closesAnswers) IsCanCheck = false;
        CalEggCoins(false);
        Say("ComeOn", "没关系，加油！", PostGameResultToServer);
    }

    // Answers

    void OnPlayClockClick(SceneObject bell)
    {
        log("按钟点击事件");
        BeginAnew(NumberOf(bell));
        if (!IsCanCheck) return;
        PlayMidiToolBoxNode(NumberOf(bell));
        IsUserSelect = true;
        Answer(NumberOf(bell));
    }

    /// <summary>After a mistake the last notes count as far as they begin the measure, also while the voice still speaks.</summary>
    void BeginAnew(int place)
    {
        if (played == null || IsCanCheck && chord.Places.Contains(place)) return;
        played.Add(place);
        if (IsCanCheck && PlacesOf(AskedPitches).Contains(place)) return;
        int begun = Math.Min(played.Count, Measure.Strokes.Length);
        while (begun > 0 && !IsBeginning(played.TakeLast(begun))) begun--;
        if (begun == 0) return;
        if (isSentBack) Hush();
        AskFor(begun - 1);
    }

    bool IsBeginning(IEnumerable<int> places) =>
        Measure.Strokes.Zip(places).All(note => PlacesOf(note.First.Pitches).Contains(note.Second));

    /// <summary>One bell or key of a chord stands for all. The others may be played with it, and cost nothing.</summary>
    void Answer(int place)
    {
        int[] asked = PlacesOf(AskedPitches);
        bool isRight = asked.Contains(place), wasLeft = chord.Places.Remove(place);
        if (wasLeft && (!isRight || Time.Now < chord.Until)) return;
        // One that the chord before has too may have been meant for that, and then comes once more.
        List<int> left = wasLeft ? [.. chord.Places, .. asked] : [.. asked.Except([place])];
        ShowEffect(isRight);
        if (isRight) chord = (left, wasLeft ? 0 : Time.Now + ChordTime);
    }

    /// <summary>Rings a bell.</summary>
    public void PlayMidiToolBoxNode(int numbered) => DeskBells.Ring(numbered, CurrentClockTrackIndex);

    public bool CheckClockAnswer(int mySelect, in BeatRender beat) => BellsOf(beat.pitchArr).Contains(mySelect);

    void OnPianoKeyClick(int pitch)
    {
        BeginAnew(pitch);
        if (IsCanCheck) Answer(pitch);
    }

    void ShowEffect(bool isRight)
    {
        log("ShowEffect。。。" + isRight);
        React(isRight ? "Right" : "Wrong");
        Hush();
        // The voice that was cut off has just ended the measure.
        if (awaitsHost) return;
        if (isRight)
        {
            RightByMease();
            return;
        }
        (IsCanCheck, isSentBack, played) = (false, true, []);
        AskFor(0);
        Say("ThinkAgain", IsPiano ? "再想一想，从头弹！" : "再想一想，从头敲！", () =>
        {
            (IsCanCheck, isSentBack, CanPlayEffect) = (true, false, true);
            WrongRenderMeasure();
        });
    }

    /// <summary>Back to the first note.</summary>
    public void WrongRenderMeasure()
    {
        HideClockTip();
        AskFor(0);
    }

    /// <summary>What the measure earns.</summary>
    public void CalEggCoins(bool isRight) => eggCoins = isRight ? Passed : isSecond ? 1 : 0;
    /// <summary>The measure counts as played for the first time.</summary>
    public void ResetSecond() => isSecond = false;

    void RightByMease()
    {
        HideClockTip();
        CancleTimeInvoke();
        if (RenderCount + 1 < Measure.Strokes.Length)
        {
            AskFor(RenderCount + 1);
            (IsCanCheck, CanPlayEffect) = (true, true);
            TimeClockTip(() =>
            {
                Hush();
                Hint(closesAnswers: false);
            });
            return;
        }
        log("RightByMease。。。");
        Say("YouAreGreat", "太棒了！");
        ShowScoreImage();
        ShowSaHua();
        AskFor(0);
        CalEggCoins(true);
        PostGameResultToServer();
    }

    // Going on

    /// <summary>A measure that failed comes a second time, and then no more.</summary>
    void PostGameResultToServer()
    {
        (IsCanCheck, awaitsHost, isSecond) = (false, true, eggCoins == 0);
        if (eggCoins > 0) SetProgressState(isPassed: true);
        bool isLast = NodeCount + 1 == list_MeasureTime.Length && eggCoins > 0;
        GameResultInfo result = ResultOf(0, isLast ? null : GoOn);
        if (isLast && ApplicationData.Instance.isChallenge) result.mode = ResultMode.ChallengeGoesOn;
        result.getStar = result.integral = eggCoins;
        result.isSecondTry = eggCoins == 0;
        if (isLast)
        {
            log("游戏结束");
            EndAudioTune();
        }
        GameEnd(result);
    }

    void GoOn()
    {
        if (this == null || !awaitsHost) return;
        awaitsHost = false;
        log(isSecond ? "重复当前这一节" : eggCoins == Passed ? "答对了，下一节" : "下一节");
        if (isSecond) PlayMusicByMeasure(true);
        else GoNextMeasure();
    }

    void GoNextMeasure()
    {
        log("GoNextMeasure。。。");
        (IsUserSelect, CanPlayEffect) = (false, true);
        NodeCount++;
        log("GoNextMeasure222。。。");
        Action<bool, Action> move = IsPiano ? PianoMouveout : ClockMoveout;
        move(true, () =>
        {
            if (IsPiano) keyboardManager.SetKeyColorByOther(Color.white);
            SetMaskState(true);
            move(false, PlaySoon);
        });
    }

    void PlaySoon() => WaitForSomeTime(2, () =>
    {
        log("PlayMusicByMeasure111。。。");
        PlayMusicByMeasure(true);
    });

    void OnRePlayClick()
    {
        if (Image_Playing.Color == grey || !IsGameInit) return;
        PauseTimeInvoke();
        if (awaitsHost) return;
        Image_Playing.Color = grey;
        if (NodeCount == 0) GameStart();
        else SetMaskState(true, PlaySoon);
    }

    // Pauses

    void PauseTimeInvoke()
    {
        // First, so that a step which follows the voice is stopped with the others.
        Hush();
        AudioManager.Instance.ClearData();
        StopSteps();
        IsCanCheck = false;
    }

    void StopSteps()
    {
        CancleTimeInvoke();
        if (isMidiPlayerPlaying) MidiPlayer.stop();
        isMidiPlayerPlaying = false;
        ClearTween();
    }

    void ResumeTimeInvoke() => PlayMusicByMeasure(true);

    protected override void OnFrame()
    {
        if (!AppConfig.isDebug || !Keys.WentDown("Space")) return;
        ShowScoreImage();
        ShowSaHua();
    }
}
