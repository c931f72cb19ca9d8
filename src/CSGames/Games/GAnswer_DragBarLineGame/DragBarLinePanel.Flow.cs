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

    void BeginFlow()
    {
        (currNumber, chances, levelScoreCount) = (0, Retries, 0);
        errorNumberList.Clear();
    }

    void Offer(Step next)
    {
        step = next;
        bottomText.Value = next switch { Step.Submit => "提交", Step.Again => "再来一次", _ => "下一题" };
        CanvasGroup look = bottomButton.Object.GetOrAdd<CanvasGroup>();
        if (bottomButton.Object.Active && look.BlocksHits) return;
        buttonFade?.Kill();
        bottomButton.Object.Active = look.BlocksHits = true;
        look.Alpha = 0;
        buttonFade = Tween.Fade(look, 1, 0.5f);
    }

    void HideButton()
    {
        CanvasGroup look = bottomButton.Object.GetOrAdd<CanvasGroup>();
        look.BlocksHits = false;
        buttonFade?.Kill();
        buttonFade = Tween.Fade(look, 0, 0.2f).OnEnd(() => bottomButton.Object.Active = false);
    }

    void onBottomButtonClick()
    {
        HideButton();
        if (step == Step.Submit) Submit();
        else if (step == Step.Again) Again();
        else
        {
            chances = Retries;
            Prepare(scores[currNumber < scores.Count ? currNumber : errorNumberList[0]]);
        }
    }

    void Again()
    {
        foreach (DragLine line in lines) line.GoHome();
        ClearHints();
        dragMnCommonLayer.Reset();
        BeginAnswer();
    }

    void GoOn(bool isRight, int score)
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
        End(0, levelScoreCount, 0);
    }

    void TryAgain(bool isRight, int score)
    {
        if (!isRight && chances > 0)
        {
            chances--;
            Offer(Step.Again);
        }
        else if (IsLast) End(isRight ? 0 : 2, score, 1);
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
        if (IsLast && rate >= Enough) End(0, score, 0);
        else Next();
    }

    void End(int status, int score, float delay) => ending = Tween.Delay(delay, () =>
    {
        ClearLines();
        BeginFlow();
        (starText.Value, timeText.Value) = ("00", "00:00");
        _onResultCallback(status, score, 0, 2, 2, 0, "", "", -1, 0);
    });
}
