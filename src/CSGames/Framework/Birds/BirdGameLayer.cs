namespace CSGames;

/// <summary>Birds that are put in their places, called by singing, or shot at. Each score must reach the pass rate.</summary>
public sealed class BirdGameLayer : BirdGame
{
    const float ShortestLimit = 5, UsualLimit = 60;
    const int TimedOut = 1;

    /// <summary>Of birds that are put in their places.</summary>
    [TemplateField] AudioClip promptSound;

    /// <summary>Of the last question.</summary>
    int getStarNum;
    /// <summary>In the stage's last question.</summary>
    int? lastMistakes;

    /// <summary>The live game; null when there is none.</summary>
    public static BirdGameLayer birdInstance => SceneObject.FindComponent<BirdGameLayer>();

    bool IsPutBird => gameType == "putBirdGame";
    bool IsTwoBird => gameType == "twoBirdGame";
    bool IsInLesson => littleGameMode is LittleGameMode.In_Class or LittleGameMode.Homework;

    protected override void _InitData(JsonNode node) => setData(node);

    void setData(JsonNode node)
    {
        guideVideo = guide_video_url;
        float countdown = (float)node.At("game_data").At(0).Number("countdown");
        TimeLimit = IsPutBird ? float.MaxValue : countdown < ShortestLimit ? UsualLimit : countdown;
        log($"countDown:{node.Text("countdown")} {TimeLimit}");
        passPercentage = (float)node.Number("passRate") / 100;
        (getStarNum, curGameoverData) = (0, "");
        sourceType = OpernGameData.CourseSource;
        Init(node.At("game_data"));
    }

    /// <summary>For a material that no host has read.</summary>
    public void setGameData(string json)
    {
        JsonNode node = JsonReading.Parse(json);
        (guideVideo, sourceType) = (node.Text("guide_video"), OpernGameData.MiniGameSource);
        Init(node.At("game_data"));
    }

    protected override void _BranchPlay()
    {
        log("Type:" + gameType);
        Pause();
        if (IsPutBird) Play();
        else countDownPanel.Start();
    }

    protected override void _BranchBack() => Pause();

    protected override void EnterNextGame(int index)
    {
        LoadStage(index);
        if (IsPutBird || !IsCourseSource || IsTwoBird && littleGameMode == LittleGameMode.TestLibrary) countDownPanel.Start();
        else
        {
            PanelManager.ShowToast(1, StageOrder.RestWords, Object);
            ContinueGame();
        }
    }

    // Questions: a group of singing birds, or a bird that is put in its place

    /// <summary>The institution edition has no panel between two questions.</summary>
    public void EndGroup(int mistakes, Action next, bool isTimeOut = false)
    {
        getStarNum = StarsAfter(mistakes);
        state = isTimeOut ? TimedOut : 0;
        if (IsInstitution) next();
        else PostToServer(next);
    }

    /// <summary>The last question ends the stage; when another score follows, that is the next question.</summary>
    public void EndLastGroup(int mistakes)
    {
        lastMistakes = mistakes;
        GameOver();
    }

    /// <summary>The next question of birds that are put in their places.</summary>
    public void CreatePutBird()
    {
        if (task is PutBirdGameTouch touch) touch.CreatePutBird();
    }

    /// <summary>
    /// For templates and scripts, which may prompt each new group: the first bird's note, once,
    /// or a sound before a bird is put in its place.
    /// </summary>
    public void TwoBirdGamePlayMidi()
    {
        if (IsPutBird) AudioManager.Instance.Play(promptSound);
        else if (IsTwoBird) ((TouchBird)task).PlayFirstNote();
    }

    /// <summary>The stage ends, whatever has been put in its place.</summary>
    public void PutBirdGameOver() => GameOver();

    protected override void SetGameType()
    {
        int? mistakes = lastMistakes;
        lastMistakes = null;
        if (!IsCourseSource) EnterGame();
        else if (CheckGameNum() is not { } next) EndGame((IsTwoBird || IsPutBird) && !IsInstitution ? mistakes : null);
        else if (mistakes is int number) EndGroup(number, next);
        else next();
    }

    void EnterGame()
    {
        if (GoToNextScore()) return;
        state = CompleteRecord();
        Report(GetGameResultInfoForResultCallback());
    }

    /// <param name="mistakes">Of the last question, when its stars count.</param>
    void EndGame(int? mistakes)
    {
        int stars = run.Rate <= 0.2f ? 1 : run.Rate <= 0.6f ? 2 : 3;
        getStarNum = stages.Length == 1 && mistakes is int number ? StarsAfter(number) : stars;
        if (stages.Length == 2) Report(GetGameResultInfoForResultCallback());
        else PostToServer(null);
    }

    protected override void PlayTimeOut()
    {
        log("游戏时间到");
        if (!IsInLesson && GoToNextScore()) return;
        if (IsInLesson && IsTwoBird)
        {
            getStarNum = 1;
            if (((TouchBird)task).GiveUpGroup()) return;
        }
        state = TimedOut;
        NoteScore();
        Pause();
        PostToServer(null);
    }

    // Results

    void PostToServer(Action nextQuestion) => Report(new()
    {
        status = state,
        score = task.score,
        allCut = stages.Length,
        integral = getStarNum,
        getStar = getStarNum,
        isCanNextQuestion = nextQuestion != null,
        nextQusetion = nextQuestion,
        jsonData = curGameoverData,
        resultCallType = IsInstitution ? EGameResultCallType.onResultCallback : EGameResultCallType.onResultCallback_2021,
    });

    GameResultInfo GetGameResultInfoForResultCallback() => new()
    {
        status = state,
        score = task.score,
        passCut = state,
        allCut = stages.Length,
        jsonData = curGameoverData,
        resultCallType = EGameResultCallType.onResultCallback,
    };
}
