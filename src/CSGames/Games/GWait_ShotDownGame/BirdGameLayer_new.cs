using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// The later shooting game: those that were missed come once more before the next score. It is also the trial game, and the first step
/// of sight-singing. As a mini-game it keeps to the pass rate instead.
/// </summary>
public sealed class BirdGameLayer_new : BirdGame
{
    const float UsualLimit = 300;
    const int Left = 3, Points = 3;
    const string OnceMore = "漏掉的小怪兽又来了！";

    [TemplateField] AudioClip onceMore;

    float minPassRate;
    bool isOnceMore, isPrompting;

    [NotCopied] public bool isExperienceGame { get; private set; }
    public bool isAISingMusicScene => littleGameMode == LittleGameMode.AISingMusic;
    /// <summary>The live game; null when there is none.</summary>
    public static BirdGameLayer_new birdInstance => SceneObject.FindComponent<BirdGameLayer_new>();
    static bool IsChallenge => LoadNextGameData.isChallenge;

    protected override void _InitData(JsonNode node)
    {
        SetIsHidePauseButton(true);
        log("STR:" + node?.ToJsonString());
        guideVideo = node.Text("guide_video") is { Length: > 0 } own ? own : guide_video_url;
        isExperienceGame = GameMaterial.EntryOf(node).Flag("isExperienceGame");
        minPassRate = (float)node.Number("passRate") / 100;
        sourceType = littleGameMode == LittleGameMode.MiniGame ? OpernGameData.CourseSource : OpernGameData.MiniGameSource;
        passPercentage = IsCourseSource ? (float)node.Number("passRate") / 100 : 0;
        // The limit is looked at in whole minutes.
        float countdown = (float)node.Number("countdown");
        TimeLimit = IsCourseSource && countdown > 0 ? 60 * MathF.Ceiling(countdown / 60) : UsualLimit;
        if (!IsCourseSource) log("-----------------------------" + node.At("game_data")?.ToJsonString());
        isOnceMore = false;
        Init(node.At("game_data"));
    }

    protected override void _BranchPlay()
    {
        Pause();
        AudioManager.Instance.StopMp3();
        if (isAISingMusicScene) countDownPanel.Start();
        else Play();
    }

    public override void Pause()
    {
        base.Pause();
        if (!isPrompting) return;
        isPrompting = false;
        AudioManager.Instance.StopMp3();
    }

    protected override void _BranchBack()
    {
        Pause();
        // Its result is told already, and may still be on its way.
        if (IsRoundOver) return;
        integral = -1;
        GetLittleGameResult();
        NoteScore();
        _onResultCallback(
            Left, task.score, 0, run.Order.Passed, stages.Length, ResultMode.Leave, curGameoverData, liveGameOverData, -1, 0);
    }

    protected override void EnterNextGame(int index)
    {
        Start(index);
        Play();
    }

    public override void Reset() => Start(stage);

    void Start(int index)
    {
        isOnceMore = false;
        LoadStage(index);
    }

    protected override void SetGameType()
    {
        if (!IsCourseSource) EnterGame();
        else if (baseData.inMiniGame) EndMiniGame();
        else if (CheckGameNum() is { } next) next();
        else ReportCourse(stages.Length <= 2 && run.Order.Passed > 0 ? Points : 0, stages.Length > 2 && IsChallenge);
    }

    protected override void PlayTimeOut()
    {
        log("超时");
        Pause();
        if (!IsCourseSource)
        {
            EnterGame();
            return;
        }
        NoteScore();
        state = 1;
        Report(ResultOfGame(state, integral = 0, EGameResultCallType.onResultCallback_new));
    }

    // Score after score

    void EnterGame()
    {
        if (!isOnceMore && task.correctNum < task.allBeatNum && !IsChallenge) PlayOnceMore();
        else if (!GoToNextScore()) EndGame();
    }

    void PlayOnceMore()
    {
        isOnceMore = true;
        RestartClock();
        ((BGTouch)task).ComeAgain();
        // What plays is stopped first, so that its end is not taken for the prompt's.
        AudioManager.Instance.StopMp3();
        isPrompting = true;
        string onceMorePath = Skin.Text("onceMore_url");
        if (onceMorePath != "")
        {
            AudioManager.Instance.PlayMp3(LessonUtil.URLtoLessonPath(onceMorePath, false), null, EndPrompt);
            return;
        }
        PanelManager.ShowToast(1, OnceMore, Object);
        AudioManager.Instance.Play(onceMore, EndPrompt);
    }

    void EndPrompt()
    {
        if (this == null || !isPrompting) return;
        isPrompting = false;
        Play();
    }

    void EndGame()
    {
        integral = CompleteRecord() == 0 ? Points : 0;
        state = run.Rate < minPassRate ? 1 : 0;
        GameResultInfo result = ResultOfGame(IsChallenge ? 0 : state, run.Stars, EGameResultCallType.onResultCallback_2021);
        result.getStar = run.Stars;
        Report(result);
    }

    // Under the pass rule

    void EndMiniGame()
    {
        NoteScore();
        ReportCourse(IsPassed ? Points : 0, false);
    }

    void ReportCourse(int points, bool cannotFail)
    {
        log($"最低通过率：{minPassRate}  正确率：{task.Rate}");
        state = task.Rate < minPassRate ? 1 : 0;
        GameResultInfo result = ResultOfGame(cannotFail ? 0 : state, integral = points, EGameResultCallType.onResultCallback_new);
        log("info.status:" + result.status);
        Report(result);
    }

    GameResultInfo ResultOfGame(int status, int points, EGameResultCallType callType)
    {
        GameResultInfo result = new()
        {
            status = status,
            passCut = state,
            score = task.score,
            allCut = stages.Length,
            jsonData = curGameoverData,
            liveResultData = liveGameOverData,
            integral = points,
            showIntegralTime = showIntegralTime,
            resultCallType = callType,
        };
        if (isAISingMusicScene && aiSingMusic != AISingMusic.modelMusic) SetGameDataInfoByAISingMusicScene(result);
        return result;
    }

    // As the first step of sight-singing

    /// <summary>There only what a child can sing is read: from the low Soul to the high Mi of the key.</summary>
    protected override bool FilterOverLimtePitch(BeatRender beat, MeasureRender measure)
    {
        // Two octaves above middle c the candies begin to look alike.
        int highest = Math.Min(14, 10 + (BirdNotation.Fifths(measure) * 4 % 7 + 7) % 7);
        return !isAISingMusicScene || BirdNotation.NumberOf(beat, measure) is >= -2 and var number && number <= highest;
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
