using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>The later shooting game: those that were missed come once more before the next score.</summary>
public sealed class BirdGameLayer_new : BirdGame
{
    const float UsualLimit = 300;
    const string OnceMore = "漏掉的小怪物又来了！";

    float minPassRate;
    bool isOnceMore;

    protected override void _InitData(JsonNode node)
    {
        minPassRate = (float)node.Number("passRate") / 100;
        isOnceMore = false;
        float countdown = (float)node.Number("countdown");
        (passPercentage, TimeLimit) = baseData.inMiniGame ? (minPassRate, countdown > 0 ? countdown : UsualLimit) : (0, UsualLimit);
        base._InitData(node);
    }

    public override void GameOver()
    {
        Pause();
        if (!isOnceMore && task.Rate < 1 && !IsTimeOver && !baseData.inMiniGame && !ApplicationData.Instance.isChallenge)
        {
            isOnceMore = true;
            ((BGTouch)task).ComeAgain();
            PanelManager.ShowToast(1, OnceMore, Object);
            Play();
            return;
        }
        isOnceMore = false;
        bool isPassed = ScoreStage();
        if (baseData.inMiniGame) ReportGame(isPassed && !IsTimeOver ? 0 : 1, isPassed && !IsTimeOver ? 3 : 0);
        else if (HasNextStage) EnterNextGame(stage + 1);
        else ReportGame(task.Rate < minPassRate ? 1 : 0, task.Rate > 0.6f ? 3 : task.Rate > 0.1f ? 2 : 1);
    }

    // As the first step of sight-singing

    bool isAISingMusicScene => littleGameMode == LittleGameMode.AISingMusic;

    /// <summary>There only what a child can sing is read: from the low Soul to the high Mi.</summary>
    protected override bool FilterOverLimtePitch(BeatRender beat) =>
        !isAISingMusicScene || beat.noteRenderArr[0].octave1 * 7 + beat.noteRenderArr[0].numbered1 is >= -2 and <= 10;

    protected override void ReportGame(int status, int stars)
    {
        GameResultInfo result = ResultOfGame(status, stars);
        if (isAISingMusicScene && aiSingMusic != AISingMusic.modelMusic) SetGameDataInfoByAISingMusicScene(result);
        GameEnd(result);
    }

    static void SetGameDataInfoByAISingMusicScene(GameResultInfo result)
    {
        (result.isCanNextQuestion, result.isShowButton, result.ResulType, result.nextBtnContentStr) = (false, 1, 1, "进入模唱");
        result.shareBtnAction = _ =>
        {
            PanelManager.PopPanel();
            AISingMusicScene.Instance.nextGameAction(AISingMusic.modelMusic, null);
        };
    }
}
