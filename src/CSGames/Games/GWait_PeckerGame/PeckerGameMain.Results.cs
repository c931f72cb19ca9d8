using System.Globalization;

namespace CSGames;

/// <summary>The material: the scores to peck, in their order.</summary>
public sealed class PeckerGameJsonData
{
    public readonly List<string> bgtList = [];
}

/// <summary>One round as it was played.</summary>
public sealed class PeckerGameUpLoadJson
{
    public int replayTipVoice, correct, clickPeckerTime;
}

// What a round and an attempt were worth. Schools see the game's own page after each round, and an attempt must reach 60 % there.
public sealed partial class PeckerGameMain
{
    const int PassRate = 60, limitReplayCount = 3;

    [TemplateField] SceneObject resultGO;
    [TemplateField] Text curScoreText, curEatNumText;

    readonly List<PeckerGameUpLoadJson> levelDataList = [];
    readonly List<PeckerGameUpLoadJson[]> playerDataList = [];
    int correctUp, replayCount, gameStatus;
    bool isPageLeaving;

    static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    void ForgetAttempts()
    {
        levelDataList.Clear();
        playerDataList.Clear();
        correctUp = replayCount = gameStatus = 0;
        resultGO.Active = isPageLeaving = false;
    }

    void ShowResult()
    {
        peckerClickObj.Active = false;
        prompt.Value = "敲完啦！";
        SetVoiceImage(false);
        ChangeGroupImgStatus(playRoundCount);
        int percent = (int)MathF.Round((float)noteClickRightCount / isHit.Length * 100);
        levelDataList.Add(new() { correct = percent, clickPeckerTime = clickPeckerCount, replayTipVoice = clickTipBtnCount });
        if (percent > PassRate) companion.Cheer();
        else companion.Wonder();

        playRoundCount++;
        if (IsInstitution)
        {
            ShowPage(percent);
            return;
        }
        GameResultInfo result = ResultOf(0, playRoundCount < rhythms.Count ? ResultOnClick : null);
        result.getStar = result.integral = StarsFor(percent);
        GameEnd(result);
    }

    void ShowPage(int percent)
    {
        curScoreText.Value = percent.ToString(CultureInfo.InvariantCulture);
        curEatNumText.Value = noteClickRightCount.ToString(CultureInfo.InvariantCulture);
        resultGO.Active = true;
        resultGO.Transform.LocalScale = Vector3.zero;
        Tween.Scale(resultGO.Transform, 1, 0.5f).SetEase(Ease.OutBack);
    }

    public void ResultOnClick()
    {
        if (!resultGO.Active)
        {
            GoOn();
            return;
        }
        if (IsPaused || isPageLeaving) return;
        isPageLeaving = true;
        Tween.Kill(resultGO.Transform);
        Tween.Scale(resultGO.Transform, 0, 0.3f).SetEase(Ease.Linear).OnEnd(() =>
        {
            resultGO.Active = isPageLeaving = false;
            GoOn();
        });
    }

    void GoOn()
    {
        if (playRoundCount < rhythms.Count) NextRounds();
        else EndAttempt();
    }

    void EndAttempt()
    {
        playerDataList.Add([.. levelDataList]);
        bool isReplay = GameIsCompleted([.. levelDataList.Select(round => (float)round.correct)]);
        levelDataList.Clear();
        isGameEnd = true;
        SetIsHidePauseButton(true);
        if (!baseData.inMiniGame)
        {
            ShowEndScorePanel(!isReplay);
            return;
        }
        gameStatus = isReplay ? 2 : 0;
        ShowEndPanel(isReplay ? ResultMode.StaysOpen : ResultMode.Usual);
    }

    /// <summary>True when the attempt fell short and must be played again.</summary>
    bool GameIsCompleted(float[] scoreList)
    {
        float average = scoreList.Sum() / scoreList.Length;
        correctUp = Math.Max(correctUp, (int)MathF.Round(average));
        return average < PassRate;
    }

    /// <summary>Hands over the summary of all attempts. A game by itself then begins anew when it is to be played again.</summary>
    void ShowEndPanel(int mode)
    {
        isGameEnd = true;
        SetIsHidePauseButton(false);
        _onResultCallback(gameStatus, 0, 0, 0, 0, mode, Summary(), "", -1, 0);
        if (baseData.inMiniGame || mode != ResultMode.StaysOpen) return;
        replayCount = 0;
        playerDataList.Clear();
        RePlayGame();
    }

    // For a host that shows its own page after an attempt

    public void PlayNextGameClick()
    {
        if (IsPaused) return;
        audioSource.Stop();
        ShowEndPanel(ResultMode.Usual);
    }

    public void GamePlayAgainClick()
    {
        if (!IsPaused) ShowEndPanel(ResultMode.StaysOpen);
    }

    public void LevelEndReplayClick()
    {
        if (IsPaused) return;
        SetIsHidePauseButton(false);
        RePlayGame();
    }

    void RePlayGame()
    {
        DropWaits();
        levelDataList.Clear();
        (playRoundCount, isGameEnd, isPassRound) = (0, false, true);
        NextRounds();
    }

    void ShowEndScorePanel(bool isPassGame)
    {
        if (isPassGame) audioSource.PlayOnce(resultClip);
        else replayCount = Math.Min(replayCount + 1, limitReplayCount - 1);
        _onResultCallback(isPassGame ? 0 : 1, 0, 0, 0, 0, 0, "", "", -1, 0);
    }

    string Summary()
    {
        JsonNode Round(PeckerGameUpLoadJson round) => new JsonObject
        {
            ["replayTipVoice"] = round.replayTipVoice,
            ["correct"] = round.correct,
            ["clickTimes"] = round.clickPeckerTime
        };
        string json = new JsonObject
        {
            ["replayTimes"] = replayCount,
            ["percentage"] = (double)(correctUp / 100f),
            ["peckerPlayData"] = new JsonArray([
                .. playerDataList.Select(attempt =>
                    (JsonNode)new JsonObject { ["levelData"] = new JsonArray([.. attempt.Select(Round)]) })
            ]),
        }.ToJsonString();
        log(json);
        return json;
    }
}
