/*
 * Decides what follows when a run is over. OnGameOver stops the run, rates it with
 * CalculateRightPercentage and then goes on to another part, to a second run through SingOnceMore,
 * or to the end of the material. OnMaterialEnd lets the recorder finish first and hands it
 * GameResult, which picks the result to show. The flags isPlaySecond and isRePlay outlive the run:
 * _InitData reads them at the next load and then resets them.
 */
using com.quorble.BGT;

namespace CSGames;

// The end of a run: another part, a second run after a prompt, or one of the three kinds of result.
public sealed partial class SingFruitGameLayer
{
    [TemplateField] SingResultPanel singResultPanel;
    /// <summary>Lies over the screen while the prompt before a second run is heard.</summary>
    [TemplateField] SceneObject bgMask;

    /// <summary>Runs that have ended, and whether the host's replay brings the second one or one from the result panel.</summary>
    int playTimes;
    bool isPlaySecond, isRePlay;
    /// <summary>Who has not passed sings the second run with coloured notes, who has with plain ones.</summary>
    bool? secondGameMode;
    float rightPercent;
    int getStarNum;

    /// <summary>
    /// Only the share of right notes counts here, not the timing: a passrate of 60 asks for a
    /// rightPercent of at least 0.6.
    /// </summary>
    bool HasPassed => rightPercent >= (float)moreTimesJsonNode.Number("passrate") / 100;

    /// <summary>65 points for the right notes and 35 for those in time.</summary>
    public float CalculateRightPercentage(GameScore heard)
    {
        int[] counts = heard.statusExclusiveCountArr ?? [];
        // The first three counts are right notes, and the third of them is also in time. With 20
        // beats and counts 4, 2, 10, right is 16 / 20 = 0.8 and inTime is 0.5, so the total is 52
        // + 17.5 = 69.5. At least one beat is assumed, so an empty run gives 0 and no division by
        // zero; missing counts are 0 as well.
        float beats = Math.Max(1, heard.involveCount), right = counts.Take(3).Sum() / beats, inTime = counts.ElementAtOrDefault(2) / beats;
        log($"CalculateRightPercentage total: {heard.involveCount}, rightPercent: {right}");
        ResultData data = ResultData.Instance;
        (data.pitchRightPercent, data.rhythmRightPercent, data.totalScore) = (right, inTime, 65 * right + 35 * inTime);
        integral = getStarNum = PlayAlongScore.ResultStars(data.totalScore);
        return right;
    }

    protected override float PartScore => score;

    protected override void OnGameOver(GameScore heard)
    {
        Halt();
        ShowPlaying();
        rightPercent = CalculateRightPercentage(heard);
        // Counted before PromptAfterRun, which takes 1 as the first run and allows a prompt only
        // then.
        playTimes++;
        if (IsMoreTimes && !IsEnterStageShow())
        {
            // After the teacher's demo the same part is set up again, since the index has not
            // moved; it is then the child's turn.
            if (curPlayMode == PlayMode.TeacherDemo) DealGameData(ruleControl.curModeIndex);
            else EndPart();
        }
        else if (PromptAfterRun() is { Length: > 0 } prompt) SingOnceMore(prompt);
        else ruleGameover(true, false);
    }

    /// <summary>
    /// The address of the prompt, or an empty text for no second run. Mode 0 prompts only a child
    /// that has not passed. Mode 1 prompts after either outcome, but only if both prompts exist.
    /// </summary>
    string PromptAfterRun()
    {
        if (playTimes > 1 || isFollowSing || IsEnterStageShow()) return "";
        string notPassed = moreTimesJsonNode.Text("not_pass_audio_url"), passed = moreTimesJsonNode.Text("pass_url");
        return moreTimesJsonNode.Int("mode") switch
        {
            0 when !HasPassed => notPassed,
            1 when notPassed != "" && passed != "" => HasPassed ? passed : notPassed,
            _ => "",
        };
    }

    void SingOnceMore(string prompt)
    {
        // The game is over for the host's pause and play, which must not start the finished score again.
        (phase, secondGameMode) = (Phase.Over, !HasPassed);
        voice.Drop();
        bgMask.Active = true;
        PlaySound(LessonUtil.SourceOf(prompt), () =>
        {
            // Set before the host replays, because _InitData would otherwise set playTimes back to
            // 0 and the second run would count as a first.
            isPlaySecond = isRePlay = true;
            // If the game is paused when the prompt ends, the replay waits: _BranchPlay sees
            // isPlaySecond and asks for it then.
            if (!IsPaused) onReplayCallback?.Invoke();
        });
    }

    protected override void OnMaterialEnd()
    {
        flash.Clear();
        if (IsEnterStageShow())
        {
            pasueCaptureCallBack?.Invoke();
            isPlayGame = false;
        }
        // The notes would lie over the film's preview.
        if (recorder.isHaveRecord && !IsEnterStageShow()) mnPractice.Object.Active = false;
        recorder.Finish(GameResult);
    }

    void GameResult()
    {
        // Sight-singing goes before a challenge, and the stage has the ordinary result even within
        // a challenge.
        if (isAIRecital) ShowAISingMusicResultPanel();
        else if (ApplicationData.Instance.isChallenge && !IsEnterStageShow()) EndChallenge();
        else ShowPianoResultPanel();
    }

    void EndChallenge()
    {
        // The score is rounded up, 69.5 to 70, but passing still follows HasPassed and not this
        // score.
        var result = new GameResultInfo
        {
            score = (int)MathF.Ceiling(ResultData.Instance.totalScore),
            passCut = HasPassed ? 0 : 1,
            isShowDefaultPanel = false,
            mode = ResultMode.ChallengeGoesOn,
            resultCallType = EGameResultCallType.onResultCallback_new,
        };
        logError("resultInfo.status:" + result.status);
        GameEnd(result);
    }

    /// <summary>
    /// Also reached without a run, from PrepareEnding, when the material already has a recording.
    /// </summary>
    public void ShowPianoResultPanel()
    {
        animationContent.Active = false;
        SetIsHidePauseButton(true);
        var result = new GameResultInfo { score = score, getStar = getStarNum, integral = integral };
        if (baseData.isEnterStageShow) (result.mode, result.isCanNext) = (ResultMode.Leave, false);
        GameEnd(result);
    }

    // Sight-singing

    AISingMusic SingStep => AISingMusicScene.Instance == null ? AISingMusic.none : AISingMusicScene.Instance.aiType;

    public void ShowAISingMusicResultPanel()
    {
        mnPractice.Object.Active = false;
        singResultPanel.trackType = _trackType;
        singResultPanel.initUI(70, 22, 60, 0, false, 200);
        singResultPanel.ChangeBeatColor(beatColorsMap);
        singResultPanel.initData(FileOf(moreTimesJsonNode.Text("bgt")), true);
        singResultPanel.mnLayer.ShowTune();
        // replayAction sets isRePlay so that _InitData keeps the notation the child chose.
        GameEnd(new GameResultInfo
        {
            ResulType = 3,
            isShowButton = 1,
            getStar = getStarNum,
            musicLayerObj = singResultPanel.Object,
            nextBtnContentStr = SingStep switch { AISingMusic.modelMusic => "进入视唱", AISingMusic.singMusic => "分享", _ => null },
            replayAction = _ => isRePlay = true,
            shareBtnAction = _ => GoOnOrShare(),
            panelShowAction = panel => logError(panel == null ? "o是空的" : "页面展示回调," + panel.Name),
            recordAudioUrl = voice.Mp3Path,
            resultDataArr = SingResultPanel.Ratings(),
        });
    }

    void GoOnOrShare()
    {
        // SingStep is none without a scene, so past this point AISingMusicScene.Instance exists.
        if (SingStep != AISingMusic.modelMusic)
        {
            ShareRecording();
            return;
        }
        logError("这是 分享 按钮的回调时间 也可以是加载下一个游戏");
        PanelManager.PopPanel();
        CloseResultStaff();
        AISingMusicScene.Instance.SetBtnsState(true);
        AISingMusicScene.Instance.nextGameAction(AISingMusic.singMusic, null);
    }

    /// <summary>
    /// Undoes what a result leaves behind, including the hidden staff. _InitData calls it at each
    /// load, before PrepareEnding, which may hide the staff again.
    /// </summary>
    void CloseResultStaff()
    {
        singResultPanel.Close();
        ResultData.Instance.Clear();
        mnPractice.Object.Active = true;
    }
}
