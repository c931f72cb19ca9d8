namespace CSGames;

// What follows an answer. One or two scores may be tried again; of more, most must be right; in the list of games the points add up.
public sealed partial class DragBarLinePanel
{
    const int Retries = 2;
    const float Enough = 0.6f;

    enum Step { Submit, Again, Next }

    enum Flow { Retry = 1, PassRate, AddUp }

    Step step;
    Flow mode;
    Tween buttonFade;
    int currNumber, chances, levelScoreCount;
    /// <summary>Scores that were answered wrong, to be done again in this order.</summary>
    readonly List<int> errorNumberList = [];

    bool IsLast => currNumber >= scores.Count - 1;

    void resetPassData()
    {
        (currNumber, chances, levelScoreCount) = (0, Retries, 0);
        errorNumberList.Clear();
    }

    void Offer(Step next)
    {
        step = next;
        bottomText.Value = next switch { Step.Submit => "提交", Step.Again => "再来一次", _ => "下一题" };
        showBottomButtonAnim(true);
    }

    void showBottomButtonAnim(bool isShown)
    {
        CanvasGroup look = bottomButton.Object.GetOrAdd<CanvasGroup>();
        if (isShown == (bottomButton.Object.Active && look.BlocksHits)) return;
        buttonFade?.Kill();
        look.BlocksHits = isShown;
        look.Alpha = isShown ? 0 : 1;
        if (isShown) bottomButton.Object.Active = true;
        if (isShown) buttonFade = Tween.Fade(look, 1, 0.5f);
        else buttonFade = Tween.Fade(look, 0, 0.2f).OnEnd(() => bottomButton.Object.Active = false);
    }

    void onBottomButtonClick()
    {
        showBottomButtonAnim(false);
        if (step == Step.Submit) verifyResult();
        else if (step == Step.Again) again();
        else
        {
            chances = Retries;
            initScoreData(scores[currNumber < scores.Count ? currNumber : errorNumberList[0]]);
        }
    }

    void again()
    {
        foreach (DragLine line in lines) line.GoHome();
        ClearHints();
        dragMnCommonLayer.Reset();
        BeginAnswer();
    }

    void modeProcess(bool isRight, int score)
    {
        if (mode == Flow.AddUp) AddUp(score);
        else if (mode == Flow.Retry) TryAgain(isRight, score);
        else CountRight(isRight, score);
    }

    void Next()
    {
        currNumber++;
        Offer(Step.Next);
    }

    void AddUp(int score)
    {
        levelScoreCount += score;
        if (!IsLast)
        {
            Next();
            return;
        }
        log("游戏总得分：" + levelScoreCount);
        gameSuccess(0, levelScoreCount, 0);
    }

    void TryAgain(bool isRight, int score)
    {
        if (!isRight && chances > 0)
        {
            chances--;
            Offer(Step.Again);
        }
        else if (IsLast) gameSuccess(isRight ? 0 : 2, score, 1);
        else Next();
    }

    void CountRight(bool isRight, int score)
    {
        bool isRepeated = currNumber >= scores.Count;
        int number = isRepeated ? errorNumberList[0] : currNumber;
        if (isRepeated) errorNumberList.RemoveAt(0);
        if (!isRight) errorNumberList.Add(number);
        float rate = (scores.Count - errorNumberList.Count) / (float)scores.Count;
        if (IsLast) log("百分比:" + rate);
        if (IsLast && rate >= Enough) gameSuccess(0, score, 0);
        else Next();
    }

    void gameSuccess(int status, int score, float delay) => ending = After(delay, () =>
    {
        HidePictures();
        resetUI();
        resetPassData();
        (starText.Value, timeText.Value) = ("00", "00:00");
        _onResultCallback(status, score, 0, 2, 2, 0, "", "", -1, 0);
    });
}
