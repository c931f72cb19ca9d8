namespace CSGames;

// The verdict on a round, and what the host hears of it.
public sealed partial class TiTaGameMain
{
    const int PointsOfNote = 10, passRateNum = 80, maxLevelNum = 3;

    [TemplateField] VerdictPanel resultPanelObj;

    TiTaGameOverStatus gameOverStatus;
    TiTaGameOverData resultData;
    int notArriveNum, replayNum;

    static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    protected override void ShowEndView() => EndGame();

    public void EndGame()
    {
        (isGameing, isGameEnd, Status) = (false, true, TiTaGameStatus.End);
        music.Stop();
        SetIsHidePauseButton(true);
        AudioManager.Instance.PlayMp3(Platform.PackagedFolder + "/mp3/Game/Common/result.mp3");
        resultData = GetGameOverData();
        // A host that takes the result shows its own panel.
        if (!IsHasGameResultType(IsInstitution ? EGameResultCallType.onResultCallback : EGameResultCallType.onResultCallback_2021))
            ShowGameOverDataOnUI(resultData);
        OnReportPlayData(gameOverStatus, resultData);
    }

    /// <summary>Judges the notes that the ball has passed; a failed round is counted.</summary>
    public TiTaGameOverData GetGameOverData()
    {
        TiTaGameNodeData[] passed = nodes[..curNodeIndex];
        int wrong = passed.Count(node => node.isCorrect == TiTaGameNodeCorrectStatus.Wrong), empty = passed.Count(node => node.isEmpty);
        int right = passed.Length - wrong - empty, rate = Percent(right, right + wrong);
        if (rate >= passRateNum) gameOverStatus = TiTaGameOverStatus.Passed_Arrive;
        else gameOverStatus = ++notArriveNum >= maxLevelNum ? TiTaGameOverStatus.Passed_NotArrive : TiTaGameOverStatus.RePlay;
        return new(right * PointsOfNote, right, wrong, empty, rate);
    }

    public void OnReportPlayData(TiTaGameOverStatus gameStatus, TiTaGameOverData data)
    {
        int passCut = gameStatus == TiTaGameOverStatus.None ? 0 : 1;
        GameResultInfo result = IsInstitution
            ? GetGameResultInfoForResultCallback(data.score, passCut, passCut, 0, JsonOf(data))
            : ResultOf(0, null);
        if (!IsInstitution) result.getStar = result.integral = StarsFor(Percent(data.correctNum, data.correctNum + data.wrongNum));
        result.passCut = passCut;
        GameEnd(result);
    }

    string JsonOf(TiTaGameOverData data) => new JsonObject
    {
        ["Node_Wrong"] = data.wrongNum,
        ["Node_Right"] = data.correctNum,
        ["Node_Empty"] = data.emptyNum,
        ["ReplayNum"] = replayNum,
        ["Correct_Rate"] = data.correctRate,
        ["percentage"] = data.correctRate,
        ["time_consumed"] = scoreData.totalTime,
    }.ToJsonString();

    public static GameResultInfo GetGameResultInfoForResultCallback(int score, int passCut, int allCut, int mode, string data)
    {
        var result = GameResultInfo.CreateDefault(0, score, 0, passCut, allCut, mode, data, "", -1, 0);
        result.resultCallType = EGameResultCallType.onResultCallback;
        return result;
    }

    public void ShowGameOverDataOnUI(TiTaGameOverData data)
    {
        bool mustReplay = gameOverStatus == TiTaGameOverStatus.RePlay;
        resultPanelObj.Fill(gameOverStatus == TiTaGameOverStatus.Passed_Arrive, (int)data.correctRate,
            mustReplay, !mustReplay && inLiveMode != 1);
        resultPanelObj.Object.Active = true;
    }

    public void OnContinueGame()
    {
        SetIsHidePauseButton(false);
        resultPanelObj.Object.Active = false;
        OnReportPlayData(gameOverStatus, resultData);
        gameOverStatus = TiTaGameOverStatus.None;
    }

    public void OnRestartPlayGame()
    {
        OnContinueGame();
        replayNum++;
        ResetRound();
        StartPlayGame();
    }
}
