using com.quorble.BGT;

namespace CSGames;

// The end of a round: scores, a second round where the material wants one, and the strip as a review.
public sealed partial class RhythmPressClockNew2
{
    const float overMusicScoreTop = 450;

    PressClockGameOver overMgr;
    string passAudioUrl = "", notPassAudioUrl = "";
    /// <summary>mode2: 1 for a material that is played twice. status: 1 below the pass rate.</summary>
    int mode2, status, playTimes, showResultCount, startSiblingIndex;
    bool isPlaySecond, isReviewing;

    PressClockGameOver OverPanel => overMgr ??= new PressClockGameOver(this);

    protected override void OnGameOver(GameScore gameScore)
    {
        log($"OnGameOver.......。。。。。mode2={mode2}.");
        ApplicationData.Instance.isGameEnd = true;
        CalculateRightPercentage(gameScore);
        base.OnGameOver(gameScore);
        if (RecordsScreen) StopReplay();
    }

    void CalculateRightPercentage(GameScore gameScore)
    {
        log("CalculateRightPercentage........");
        (float pitch, float rhythm) = (0, 0);
        if (gameScore is { statusExclusiveCountArr: [int early, int late, int onTime, ..], involveCount: > 0 and int judged })
            (pitch, rhythm) = ((float)(early + late + onTime) / judged, (float)onTime / judged);
        ResultData data = ResultData.Instance;
        (data.pitchRightPercent, data.rhythmRightPercent, data.totalScore) = (pitch, rhythm, 65 * pitch + 35 * rhythm);
    }

    /// <summary>Of the points for the child's own notes.</summary>
    float PercentEarned =>
        strokes.Count(stroke => !IsTeacherDemo(stroke.Beat)) is > 0 and var own ? MathF.Min(100, score * 100f / (PointsForBeat * own)) : 0;

    /// <summary>The points earned, in percent. Also sets the coins by the ear's score.</summary>
    int GetNormalScore()
    {
        log("GetNormalScore........");
        integral = ResultData.Instance.totalScore switch { < 10 => 1, < 60 => 2, _ => 3 };
        return (int)PercentEarned;
    }

    protected override void OnReportPlayData()
    {
        resultStatus = RhythmResultStatus.Passed;
        SetIsHidePauseButton(true);
        int rate = GetNormalScore();
        status = rate < passRate ? 1 : 0;
        log($"最低通过率：{passRate} 正确率：{rate}");
        // Its buttons also serve the host's result panel.
        OverPanel.LendButtons();
        stopAudioRecorder(isKept: !ApplicationData.Instance.isChallenge);

        if (ApplicationData.Instance.isChallenge)
        {
            if (!RecordsScreen) SendChallengeResult();
        }
        else if (!IsEnterStageShow() && (baseData.isJob ? !RecordsScreen : isPass())) ShowPianoResultPanelNew();

        if (IsEnterStageShow())
        {
            pasueCaptureCallBack?.Invoke();
            isPlayGame = false;
            ShowPianoResultPanelNew();
        }
        if (RecordsScreen) HandOverFilm();
    }

    void SendChallengeResult(bool isCanNextQuestion = false) => GameEnd(new GameResultInfo
    {
        passCut = status,
        showIntegralTime = 0,
        isDoReMi = true,
        isCanNextQuestion = isCanNextQuestion,
        resultCallType = EGameResultCallType.onResultCallback_new,
    });

    /// <summary>False when a voice speaks and the material is then played once more.</summary>
    bool isPass()
    {
        log($"isPass........{resultStatus}....{playTimes}......{notPassAudioUrl}");
        playTimes++;
        bool hasFailed = resultStatus == RhythmResultStatus.NotPassed;
        bool playsAgain = playTimes == 1 && notPassAudioUrl != "" && (mode2 == 1 ? passAudioUrl != "" : hasFailed);
        if (!playsAgain) return true;

        (isPlaySecond, bgMaskObj.Active) = (true, true);
        if (mode2 == 1) mnLayer.isGameMode = hasFailed;
        AudioManager.Instance.PlayUrl(LessonUtil.SourceOf(hasFailed ? notPassAudioUrl : passAudioUrl), null, () =>
        {
            // Under another screen it waits until that is gone.
            if (this != null) After(0, PlaySecond);
        });
        return false;

        void PlaySecond()
        {
            if (isPlaySecond && !IsPaused) Again();
        }
    }

    /// <summary>Sends the round's result, once.</summary>
    public void ShowPianoResultPanelNew()
    {
        GetNormalScore();
        if (++showResultCount > 1) return;
        GameResultInfo result = RoundResult();
        if (!baseData.isJob || !File.Exists(replayPath))
        {
            GameEnd(result);
            return;
        }
        // Somebody else may have signed in over the film.
        Outbox.SendFor(OverPanel.FilmOwner, () => GameEnd(result));
        // The teacher may get it another day.
        if (UserHelper.Instance.isLogin) (FilmedRound.Of(result) with { HasCounted = true }).Keep(replayPath);
    }

    GameResultInfo RoundResult()
    {
        // Who changes between bells and voice has it harder, but must have tried.
        int least = audioTypeDataList.Length > 0 && score > 0 ? 2 : 1;
        int stars = Math.Max(StarsFor((int)MathF.Ceiling(PercentEarned)), least);
        ResultData data = ResultData.Instance;
        var result = new GameResultInfo
        {
            mode = baseData.isEnterStageShow ? ResultMode.Leave : ResultMode.Usual,
            isShowPlayBgMusic = NeedRecordAudio,
            isShowShare = isHaveRecord,
            resultPanelParent = Object,
            ResulType = 1,
            // The ear does not hear taps on the screen.
            score = (int)(hasTappedRight ? MathF.Max(data.totalScore, PercentEarned) : data.totalScore),
            rhythmRightPercent = data.rhythmRightPercent,
            pitchRightPercent = data.pitchRightPercent,
            OnShowResultComplete = () => SetmnPracticeHierarchy(0.5f),
            getStar = stars,
            integral = stars,
            BtnOnClickCallBack = ResultData.OnResultButton,
        };
        if (baseData.isEnterStageShow) result.isCanNext = false;
        return result;
    }

    // The review

    void SetmnPracticeHierarchy(float scale)
    {
        if (this == null) return;
        log("SetmnPracticeHierarchy......可以滑动..");
        if (Dic_Result.Count == 0) logError("选择结果集合为空，Dic_Result is empty");
        (isReviewing, clocks.Active, videoContent.Active) = (true, false, false);
        // The card counts in percent, the corner in points.
        Object.getChildByName("scoreObj").Active = false;
        (float top, float bottom) = PlatformUtil.isIpad() ? (540, 40) : (overMusicScoreTop, 30);
        PlaceStrip(top, bottom, scale);
        SceneObject band = bg2Canvas.getChildByName("Image");
        (bg2Canvas.Active, band.Active, noteBg.Active) = (true, true, false);
        const float PaperBelow = 40;
        band.setPositionOffsetBottom(-PaperBelow);
        // On the paper's edge: higher up it would run through the lowest notes.
        mnLayer.GetScrollViewNode().getChildByName("Scrollbar Horizontal").setPositionY(-PaperBelow);
        mnLayer.setPlayProgress(0);
        mnLayer.ReloadStave();
        mnLayer.setEnableScroll(true);
        mnLayer.SetScrollViewNodeState(true);
        Strip.Transform.SetLast();
    }

    public void RewindmnPracticeHierarchy()
    {
        Object.getChildByName("scoreObj").Active = true;
        mnLayer.setEnableScroll(false);
        Strip.Transform.SiblingIndex = startSiblingIndex;
        PlaceStrip(musicScoreTop, musicScoreBottom, 1);
    }

    void PlaceStrip(float top, float bottom, float scale)
    {
        // A smaller strip is still as wide as the screen.
        float side = Rect.Size.x * (1 - 1 / scale) / 2;
        Strip.setPositionOffset(top, side, bottom, side);
        mnLayer.reuseScale = (int)MathF.Ceiling(1 / scale);
        Strip.Transform.LocalScale = new Vector3(scale, scale, 1);
    }
}
