namespace CSGames;

// How a group, a round and a challenge end.
public sealed partial class InstrumentClassify
{
    /// <summary>From 2 on, a material of version 1 is played so many times in a row.</summary>
    public static int totalIndex;
    static InstrumentClassify() => FrameLoop.Beginning += () => totalIndex = 0;

    int gameCount;

    static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    public void ShowPassResultView(bool isGameOver) => OnGameEnd(isGameOver);

    void OnGameEnd(bool isGameOver)
    {
        if (IsStageShow)
        {
            (captureVideoCallBack ?? OnCaptureResultCallBack)?.Invoke();
            pasueCaptureCallBack?.Invoke();
            return;
        }
        bool isRepeated = Shared.version == 1 && totalIndex >= 2;
        if (isRepeated && ++gameCount < totalIndex)
        {
            Hush();
            SetData(curData);
            BranchPlay();
            return;
        }
        gameCount = 0;
        bool leadsOn = isRepeated || isGameOver && Shared.version == 1 && ApplicationData.Instance.isChallenge;
        GameResultInfo result = leadsOn ? LeadingOn() : Question(isGameOver);
        result.jsonData = Details();
        GameEnd(result);
    }

    GameResultInfo Question(bool isGameOver)
    {
        GameResultInfo result = ResultOf(Shared.choiceQusetionCount - 1, isGameOver ? null : NextQusetion);
        result.isShowDefaultPanel = true;
        if (Shared.version == 0 && IsInstitution) result.resultCallType = EGameResultCallType.onResultCallback;
        return result;
    }

    /// <summary>The host goes on to its next game without a panel.</summary>
    GameResultInfo LeadingOn()
    {
        GameResultInfo result = ResultOf(0, null);
        (result.getStar, result.integral, result.isCanNext) = (-1, integral, true);
        result.resultCallType = EGameResultCallType.onResultCallback_new;
        return result;
    }

    /// <summary>In a challenge the first wrong instrument boards too, and that ends the game. Elsewhere it fails at once.</summary>
    public void SubmitData(SceneObject item)
    {
        Hush();
        OpenGroup(false);
        if (!ApplicationData.Instance.isChallenge)
        {
            ReportError();
            return;
        }
        _trainCompartment.PutTrainCompartment(item, ReportError);
    }

    void ReportError()
    {
        GameResultInfo result = LeadingOn();
        result.passCut = 1;
        if (!ApplicationData.Instance.isChallenge) (result.status, result.isCanNext, result.postToServerId) = (1, false, null);
        GameEnd(result);
    }

    string Details() => new JsonObject
    {
        ["total_time"] = (int)MathF.Round(_totalTime),
        ["game_type"] = 25,
        ["game_id"] = baseData.inMiniGame ? "" : baseData.game_id,
        ["mode"] = baseData.inMiniGame ? 1 : 0,
        ["clickNum"] = Shared.clickNum,
        ["dragNum"] = Shared.dragNum,
        ["wrongNum"] = Shared.wrongNum,
        ["percentage"] = (int)Math.Round((1 - Shared.wrongNum / (double)Math.Max(Shared.dragNum, 1)) * 100),
        ["time_consumed"] = _totalTime,
    }.ToJsonString();
}
