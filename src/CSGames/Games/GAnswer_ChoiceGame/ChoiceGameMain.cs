namespace CSGames;

/// <summary>A quiz. Unless more than 60 % of it was right, what was answered wrong is asked again.</summary>
public sealed partial class ChoiceGameMain : LittleGameBase
{
    const float EnoughRight = 0.6f;

    List<ChoiceQuestion> choiceQuestionList = [], errorChoiceQuestionList = [];
    /// <summary>Wrong answers of this pass, as places in the list of all questions.</summary>
    List<int> errorIndexList = [];
    ChoiceQuestion currentQuestion;
    int currentIndex;
    float totalTime;
    bool isReview;
    ChoiceGameLayer screen;

    List<ChoiceQuestion> Pass => isReview ? errorChoiceQuestionList : choiceQuestionList;

    protected override void OnCreated()
    {
        screen = Object.getChildByName("ChoiceGameLayer").Get<ChoiceGameLayer>();
        screen.onSelect = OnSelect;
        screen.onOver = OnSeletOver;
    }

    protected override void _InitData(JsonNode node)
    {
        Clear();
        (choiceQuestionList, errorIndexList, errorChoiceQuestionList) = ([], [], []);
        foreach (JsonNode question in node.At("game_data").Items())
        {
            var made = new ChoiceQuestion(choiceQuestionList.Count, question);
            if (made.rightIndex >= 0 && made.rightIndex < made.choiceItems.Length) choiceQuestionList.Add(made);
            else logError($"Question {made.id} names no right answer among its options and is left out.");
        }
        (currentIndex, isReview, totalTime) = (0, false, 0);
        if (choiceQuestionList.Count > 0) SetQueData(0);
        else PanelManager.ShowToast(1, "还没有题目哦");
    }

    protected override void _BranchPlay() => screen.Play();

    protected override void _BranchBack()
    {
        AudioManager.Instance.StopMp3();
        Clear();
    }

    protected override void OnLeft() => Clear();

    void Clear()
    {
        screen.Clear(true);
        foreach (ChoiceQuestion question in choiceQuestionList) question.Clear();
    }

    protected override void OnFrame()
    {
        if (!IsPaused) totalTime += Time.Delta;
    }

    void SetQueData(int index)
    {
        currentQuestion = choiceQuestionList[index];
        screen.SetData(currentQuestion);
    }

    void OnSelect(int index) { }

    /// <summary>The child moves on from this answer.</summary>
    void OnSeletOver(int index)
    {
        if (currentQuestion.IsRight(index)) currentQuestion.isRight = true;
        else errorIndexList.Add(currentQuestion.index);

        if (currentIndex >= Pass.Count - 1) CheckAnwer();
        else SetQueData(Pass[++currentIndex].index);
    }

    void CheckAnwer()
    {
        int all = choiceQuestionList.Count;
        if ((float)(all - errorIndexList.Count) / all > EnoughRight)
        {
            logError("----------CheckAnwer完犊子");
            IsPaused = true;
            gameOver(0, 0, 0, 0, 0, 0, ResultData(), 1, 3);
            return;
        }
        errorChoiceQuestionList = [.. errorIndexList.Select(i => choiceQuestionList[i])];
        errorIndexList.Clear();
        (currentIndex, isReview) = (0, true);
        SetQueData(errorChoiceQuestionList[0].index);
    }

    string ResultData()
    {
        int all = choiceQuestionList.Count;
        float rate = (all - errorIndexList.Count) * 100f / all;
        return new ResultDataClass
        {
            total_time = (int)totalTime,
            game_type = 63,
            max_rate = rate,
            percentage = rate,
            resultArr = [.. choiceQuestionList.Select(question => question.isRight ? 1 : 0)],
        }.ToJson();
    }

    void gameOver(int status, int score, int level, int passCut, int allCut, int mode, string jsonData, int contentType, int integral) =>
        _onResultCallback(status, score, 0, passCut, allCut, 0, jsonData, "", contentType, integral);
}
