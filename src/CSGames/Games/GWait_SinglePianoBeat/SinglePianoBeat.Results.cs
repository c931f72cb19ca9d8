/*
 * Reports to the host. NextBeat calls PostGameResultToServer after each note, with ChangeNextBeat
 * as the action unless it was the last; CalculateScore sums up the whole game from Score, AllCount
 * and the seconds that TimeAdd counts.
 */
using System.Text.Json;

namespace CSGames;

// Each note is reported by itself. A template may also end the game as a whole.
public partial class SinglePianoBeat
{
    const int PassMark = 60;

    /// <param name="total_time">Seconds.</param>
    public readonly record struct GameInfo(int percentage, int total_time);

    int AllCount, TotalUseTime;

    void TimeAdd() => TotalUseTime++;

    public void PostGameResultToServer(bool isLast, Action action, int AllScore = 0, int passCut = 0, int allCut = 0, string json = "")
    {
        GameResultInfo result = ResultOf(level, action);
        result.isCanNextQuestion = !isLast;
        (result.score, result.passCut, result.allCut, result.jsonData) = (AllScore, passCut, allCut, json);
        bool isTest = CSceneManager.GetCurrentScene().Name == nameof(TestLibraryScene);
        // Here the callback takes the place of the report, and the result is dropped.
        if (isTest && baseData.isEnterStageShow && captureVideoCallBack != null)
        {
            captureVideoCallBack();
            return;
        }
        if (!isTest && ApplicationData.Instance.isChallenge) result.mode = ResultMode.ChallengeGoesOn;
        GameEnd(result);
    }

    public void StartCountDown() => countIn.Start();

    public void EndGame()
    {
        Pipeline.stopTune();
        IsGameStart = false;
        log("游戏结束");
        // Sent before the clean-up below, while level still holds the present note's mistakes.
        PostGameResultToServer(false, null);
        DropWaits();
        RemoveNote();
        beatInfoList.Clear();
        ResetScore();
    }

    public void CalculateScore()
    {
        // Whole-number division rounds down: 7 of 12 gives 58 and fails, 3 of 5 gives 60 and
        // passes. An empty score divides by 1. A challenge does not fail.
        int percentage = Score * 100 / Math.Max(1, AllCount);
        bool isChallenge = ApplicationData.Instance.isChallenge, hasFailed = !isChallenge && percentage < PassMark;
        string info = JsonSerializer.Serialize(new GameInfo(percentage, TotalUseTime));
        int mode = isChallenge || hasFailed ? ResultMode.ChallengeGoesOn : ResultMode.Usual;
        _onResultCallback(hasFailed ? 1 : 0, percentage, 0, 0, AllCount, mode, info, "", -1, 0);
    }
}
