using System.Globalization;

namespace CSGames;

public sealed partial class ChoiceGameCtrl
{
    public const int Passed = 0, MoreToCome = 1, NotPassed = 2;

    Action questionCallBack;

    /// <summary>After a right drop: the question is over, or the whole game.</summary>
    public void ReportRight()
    {
        Action next = Games.Count > 1 ? Open.Verdict.NextCustom : null;
        gameOver(next == null ? Passed : MoreToCome, RightCount * 100, 0, RightCount, Choice.Count, 0, ResultData(), next);
    }

    public void gameOver(int status, int score, int level, int passCut, int allCut, int mode, string jsonData, Action questionBack)
    {
        questionCallBack = questionBack;
        if (status == Passed && medalUrl != "" && Preferences.GetInt(FirstEnter) == 1 && onMedalResultCallback != null)
        {
            Preferences.Set(FirstEnter, 0);
            onMedalResultCallback(medalUrl, ShowResult);
        }
        else SubmitResult(status, score, 0, passCut, allCut, 0, questionBack, jsonData);
    }

    /// <summary>After the medal.</summary>
    public void ShowResult() => SubmitResult(Passed, 100, 0, 1, 1, ResultMode.PostAndLeave, questionCallBack, "");

    public void SubmitResult(int status, int score, int level, int passcut, int allcut, int mode, Action questionBack, string resultData)
    {
        logError("几次选对：" + choiceQusetionCount.ToString(CultureInfo.InvariantCulture));
        GameResultInfo result = ResultOf(choiceQusetionCount - 1, questionBack);
        if (questionBack == null) choiceQusetionCount = 1;
        (result.status, result.score, result.level, result.passCut, result.allCut, result.mode, result.jsonData) =
            (status, score, level, passcut, allcut, mode, resultData);
        GameEnd(result);
    }

    /// <summary>One mark for each entry of the material. Those before the one that the game began with count as right.</summary>
    public string ResultData()
    {
        result.total_time = (int)timer;
        result.max_rate = result.percentage = RightCount * 100f / Choice.Count;
        result.resultArr = [.. Enumerable.Range(0, entryCount).Select(entry => entry < firstEntry ? 1 : 0)];
        for (int i = 0; i < Choice.Count; i++) result.resultArr[gameData.Entry[i]] = Choice[i].Get<ChoiceGameState>().state;
        return result.ToJson();
    }
}
