namespace CSGames;

/// <summary>Small bells ride the staff in place of notes; each one that is struck in time goes away and scores.</summary>
public sealed class RhythmPressClockMain : StripBellGame
{
    /// <summary>The preference that is 1 while the medal is still to be won.</summary>
    const string MedalIsOpen = "isFirstEnterRhythmPressClock";
    const float cursorOffset = 350;

    string medalUrl = "";
    bool isCountedIn;

    protected override float lineSpaceHeight => 50;
    protected override bool TakesHeardStroke => gameMode == RhythmGameMode.GameAndPressClock;

    public static RhythmPressClockMain Create() => CreateHidden<RhythmPressClockMain>("GRhythm_RhythmPressClock/Prefabs/Prefabs/RhythmPressClockMainPre");

    protected override void OnFirstFrame()
    {
        if (!Preferences.Has(MedalIsOpen)) Preferences.Set(MedalIsOpen, 1);
    }

    protected override void _InitData(JsonNode node) => setData(node);

    public void setData(JsonNode node)
    {
        if (node.At("game_data").At(0) is not { } game) return;
        ReadGame(game);
        ReadFilesAndMode(game.At("material_data").At(0));
        (medalUrl, isCountedIn) = (game.Text("medal_url"), false);
        ResetRound();

        mnPractice.initUI(80, lineSpaceHeight, 120, 0, false, cursorOffset, false, true, false);
        ShowSmallBells();
        // Of a chord the highest note decides.
        mnPractice.pitchChangeEvent = beat => BellsAbove(allBeatRenders[beat].pitchArr.Max());
        mnPractice.onGameAudioTrackCallBackEvent = CorrectColour;
        LoadScore();
        // Their heads would stand above the screen.
        if (IsDrawnLower) mnLayer.hiddenBeatNode(true);
        Canvas bells = mnLayer.GetPart1ContentNode.getChildByName("customContentNode").GetOrAdd<Canvas>();
        // Over the heads of notes that are shown; else a lesson's play button lies over the bells.
        (bells.OverrideSorting, bells.SortingLayer, bells.Order) = (isShowBeatNote && !IsDrawnLower, SortingLayers.Get("MNSprite"), 2);
        mnLayer.hiddenCursorNode(true);
        mnLayer.setLyricsOffset(-20);
        ShowHint(StrokeAfter(-1), true);
    }

    // Playing

    protected override void _BranchPlay()
    {
        if (IsOver) return;
        if (isCountedIn) StartStrip();
        else countIn.Start();
    }

    protected override void OnCountedIn()
    {
        isCountedIn = true;
        StartStrip();
    }

    protected override void _BranchPause()
    {
        if (!IsOver) StopStrip();
    }

    protected override int LowestDo => IsDrawnLower ? DeskBells.PitchOf(1) : IsOctaveHigher ? HighC : base.LowestDo;

    protected override void JudgeTap(RhythmClockType bell)
    {
        if (TryTap(bell, _ => true, out Stroke stroke)) JudgeHeard(stroke.Beat);
    }

    protected override void JudgeHeard(int beat)
    {
        log("Right");
        TakeSmallBell(beat);
        Score(beat);
    }

    /// <summary>What the ear has not heard is painted as missed, also where the child has tapped, or has only a film to watch.</summary>
    void CorrectColour(int status, int beat, int track, int offsetTime)
    {
        if (gameMode == RhythmGameMode.GameAndVideo) mnLayer.changeBeatNodeColor(-1, beat, track, true);
        else if (status < 1 && HasScored(beat)) mnLayer.changeBeatNodeColor(1, beat, track, true);
    }

    protected override void ChangeClockHintImage(int beatIndex)
    {
        ShowHint(beatIndex, false);
        ShowHint(StrokeAfter(beatIndex), true);
    }

    void ShowHint(int beatIndex, bool isShown)
    {
        if (beatIndex < 0) return;
        foreach (RhythmClockType bell in BellsOf(beatIndex)) hintImgObjDic[bell].Active = isShown;
    }

    // The end

    protected override void OnReportPlayData()
    {
        bool hasPassed = totalScore > 0 && gameOverData.correctRate > passRate;
        resultStatus = hasPassed ? RhythmResultStatus.Passed : RhythmResultStatus.NotPassed;
        bool winsMedal = hasPassed && gameMode == RhythmGameMode.GameAndPressClock
            && medalUrl != "" && Preferences.GetInt(MedalIsOpen) == 1;
        if (!winsMedal || onMedalResultCallback == null)
        {
            SubmitResult();
            return;
        }
        onMedalResultCallback(medalUrl, SubmitResult);
        Preferences.Set(MedalIsOpen, 0);
    }

    void SubmitResult()
    {
        GameResultInfo result = ResultOf(0, null);
        result.getStar = result.integral = gameOverData.correctRate switch { > 60 => 3, > 10 => 2, _ => 1 };
        result.score = score;
        GameEnd(result);
    }
}
