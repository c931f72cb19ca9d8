using System.Globalization;

namespace CSGames;

// The end of a run, its record, and what the buttons of the result lead to.
public sealed partial class MNModeSingLayer
{
    const int Passed = 0, Failed = 1, Skipped = 2;
    /// <summary>An onset less far off is in time.</summary>
    const int InTime = 5;

    [TemplateField] MNMSResultPanel resultPanel;
    [TemplateField] SceneObject staffHome;

    /// <summary>A run is handed to the host without a result of its own and without a second try.</summary>
    public bool isMiniGame;

    int bitPlayTimes;
    /// <summary>The staff is lent to the result panel.</summary>
    bool isMoveMusicScore;

    int Involved => score.Current.involveCount;
    float RightShare => Involved == 0 ? 0 : score.Current.statusExclusiveCountArr.Take(3).Sum() / (float)Involved;
    IEnumerable<int> Onsets => staff.beatPitchResultDict.SelectMany(track => track.Values).Where(offset => offset != NoOnset);

    void Report(int status, int points, int mode, string data = "", string live = "") =>
        _onResultCallback(status, points, 0, 1, 1, mode, data, live, -1, 0);

    void onGameOver()
    {
        Pause();
        isGameEnd = true;
        if (run == Run.LastWhole && curPlayMode == PlayMode.TeacherDemo) NoteListeningTime();
        voice.Finish();
        if (recognizeMode == RecognizeMode.Rhythm) AfterVerdicts(EndRhythm);
        else if (curPlayMode == PlayMode.TeacherDemo || isOpenTeacher) EndDemonstration();
        else if (enableASR) AfterVerdicts(() => StartRoutine(DealyDealASR(EndSinging)));
        else AfterVerdicts(EndSinging);
    }

    void EndRhythm()
    {
        float share = RightShare;
        int points = (int)score.Current.curScore;
        if (Involved > 0 && share >= bitPassPrecent) Finish(Passed);
        else if (isMiniGame || ++bitPlayTimes > MostAttempts) Finish(Skipped);
        else
        {
            PanelManager.ShowToast(1, MNMSResultPanel.TryAgain, Object);
            Reset();
            BranchPlay();
            Report(Skipped, (int)(share * 100), ResultMode.StaysOpen);
        }

        void Finish(int status)
        {
            GameResultInfo earned = new() { status = status, score = points };
            recorder.Finish(() =>
            {
                if (IsEnterStageShow()) GameEnd(earned);
                else Report(status, points, ResultMode.WithPanel);
            }, earned);
        }
    }

    void EndOfferedRhythm()
    {
        FilmedRound offered = TakeOfferedRound() ?? new();
        // Only the newer form can say that the round has counted already.
        if (offered.HasCounted) GameEnd(new GameResultInfo { status = offered.Status, isPostToServer = false });
        else Report(offered.Status, offered.Score, ResultMode.WithPanel);
    }

    void EndDemonstration()
    {
        if (!OffersSegments)
        {
            Reset();
            Play();
            return;
        }
        EnterSegment(0);
        marks.AllowPoints(false);
        Say("segmenttip", ContinuePlay);
    }

    void EndSinging()
    {
        if (isMiniGame) Report(Skipped, (int)score.Current.curScore, ResultMode.WithPanel);
        else
        {
            SingGrade grade = Grade;
            GameResultInfo earned = new()
            {
                jsonData = ResultData(grade).ToJsonString(),
                pitchRightPercent = grade.Pitch,
                rhythmRightPercent = grade.Rhythm,
                recordAudioUrl = voice.Mp3Path,
            };
            recorder.Finish(showResultPanel, earned);
        }
    }

    SingGrade Grade
    {
        get
        {
            float rhythm = Involved == 0 ? 0 : MathF.Min(1, Onsets.Count(offset => Math.Abs(offset) < InTime) / (float)Involved);
            return new(RightShare, RightShare, rhythm);
        }
    }

    bool IsPlainPass(SingGrade grade) => !OffersSegments && grade.Score > 59;

    void showResultPanel()
    {
        log("游戏结束，展示结果页");
        FilmedRound offered = TakeOfferedRound();
        SingGrade grade = offered == null ? Grade : new(offered.Pitch, offered.Pitch, offered.Rhythm);
        if (offered != null) voice.TakeUp(offered.Voice);
        SetIsHidePauseButton(true);
        OnClassBtnPlayOrPause?.Invoke(false);
        resultPanel.isSection = OffersSegments ? 1 : 0;
        if (OffersSegments) PrepareWhatFollows(grade);
        string data = offered?.Data ?? ResultData(grade).ToJsonString();

        int attempt = ++bitPlayTimes;
        ShowWhenRead(baseData.game_Type, () =>
        {
            // A child who left while its homework was handed in still gets the result.
            if (this != null) ShowPanel(grade, attempt);
        });
        if (bitPlayTimes >= MostAttempts) bitPlayTimes = 0;
        integral = grade.Stars;
        bool counts = offered is not { HasCounted: true };
        if (ApplicationData.Instance.appType == Appersion.InstitutionEdition)
        {
            string live = FormattableString.Invariant($"{SingGrade.Levels[grade.Level]} {grade.Score} {Involved} ");
            if (counts) Report(OffersSegments || IsPlainPass(grade) ? Passed : Failed, (int)grade.Score, ResultMode.StaysOpen, data, live);
        }
        else if (ApplicationData.Instance.appType == Appersion.StandardEdition)
            PostToServer(grade.Stars, resultPanel.OnResultCallBack, run != Run.LastWhole && OffersSegments, data, counts);
        log("视唱互动结束，获得积分：" + grade.Stars);
    }

    void PrepareWhatFollows(SingGrade grade)
    {
        marks.ShowBars(false);
        if (run == Run.Segment) return;
        bool isWeak = grade.Score <= SingGrade.PassAbove;
        if (!isWeak)
        {
            run = Run.LastWhole;
            Say("passtip");
        }
        else if (run == Run.Whole)
        {
            marks.ShowPoints(true);
            marks.AllowPoints(false);
            Say("segmenttip");
        }
    }

    void ShowPanel(SingGrade grade, int attempt)
    {
        resultPanel.ResultIsRecord(baseData.israplayKit);
        resultPanel.showPanel(grade, voice, attempt, run != Run.Segment, 0, bgt_url, staff.totalTime);
        isMoveMusicScore = staff.showPlaybackData = true;
        staff.isShowResultPanel = run != Run.Segment;
        resultPanel.showStave(staff.Object, staff.combineFlag);
        staff.ShowAsResult(true);
        staff.reload(run == Run.Segment ? eachSegmentContentPosXArr[curSegmentIndex] : 0);
        setEnableScroll(true);
        if (ApplicationData.Instance.appType != Appersion.StandardEdition) return;
        // The host's own panel is the result here, with the sung score behind it.
        resultPanel.Object.Active = false;
        staff.Transform.SetParent(staffHome.Transform, false);
    }

    JsonObject ResultData(SingGrade grade)
    {
        static JsonArray ListOf(IEnumerable<float> numbers) => [.. numbers.Select(number => (JsonNode)number)];

        int judged = Math.Max(1, Onsets.Count());
        return new JsonObject
        {
            ["level"] = SingGrade.Levels[grade.Level],
            ["score"] = grade.Score,
            ["totalCount"] = Involved,
            ["rightCount"] = judged,
            ["percentage"] = Involved / (float)judged,
            ["pitchRightPercent"] = grade.Pitch,
            ["rhythmRightPercent"] = grade.Rhythm,
            ["asrRightPercent"] = grade.Syllables,
            ["pitchScore"] = 35 * grade.Pitch,
            ["rhythmScore"] = 35 * grade.Rhythm,
            ["asrScore"] = 20 * grade.Syllables,
            ["completionScore"] = 10 * grade.Pitch,
            ["isPlayAll"] = run == Run.LastWhole,
            ["twoSegmentStandsrd"] = 0,
            ["touchSegment"] = touchSegment,
            ["touchTeacher"] = 0,
            ["game_type"] = baseData.game_Type,
            ["teachePlayTimeList"] = ListOf(teachePlayTimeList),
            ["segMentPercentage"] = new JsonArray([.. eachSegmentPercentageList.Select(ListOf)]),
            ["resultArr"] = new JsonArray(IsPlainPass(grade) ? 1 : 0),
        };
    }

    void PostToServer(int stars, Action endAction, bool isCanNextQuestion, string gameData, bool counts) => GameEnd(new GameResultInfo
    {
        isPostToServer = counts,
        getStar = stars,
        integral = stars,
        nextQusetion = endAction,
        jsonData = gameData,
        isCanNextQuestion = isCanNextQuestion,
        postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
    });

    void OnResultButton(MNMSResultPanel.ButtonType button, int points)
    {
        if (button == MNMSResultPanel.ButtonType.PlayAgain)
        {
            if (!OffersSegments && baseData.israplayKit) onReplayCallback?.Invoke();
            else SingAgain();
        }
        else if (OffersSegments && (run == Run.Segment || button == MNMSResultPanel.ButtonType.GoNext)) GoOn();
        else
        {
            bool isSkip = button == MNMSResultPanel.ButtonType.Skip;
            if (!isSkip) log("---------进入倒计时");
            Report(isSkip ? Skipped : Passed, points, ResultMode.Usual);
        }
    }

    void TakeStaffBack()
    {
        isMoveMusicScore = false;
        SetIsHidePauseButton(false);
        staff.Transform.SetParent(staffHome.Transform, false);
        staff.ShowAsResult(false);
        setEnableScroll(false);
    }
}
