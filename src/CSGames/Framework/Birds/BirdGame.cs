using System.Globalization;
using System.Text.Json;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>Scores whose notes are birds, one score after another. What the child does with the birds is the task's.</summary>
public abstract class BirdGame : LittleGameBase
{
    const float NoteWidth = 60, StaffSpace = 40;
    static readonly JsonSerializerOptions asItStands = new() { IncludeFields = true };
    static readonly string[] syllables = ["", "Do", "Re", "Mi", "Fa", "Soul", "La", "Si"];

    [TemplateField] protected BirdTask task;
    /// <summary>Shown when there is a guide video.</summary>
    [TemplateField] SceneObject videoplay;
    /// <summary>The clock of games that are limited in time.</summary>
    [TemplateField] Text timeText;
    [TemplateField] Image background, gun;

    protected JsonNode[] stages = [];
    protected int stage { get; private set; }
    protected int passCut;
    protected float passPercentage;
    protected CountDownPanel countDownPanel { get; private set; }
    protected GameOverData1 gameOverDatas { get; private set; } = new();
    readonly LiveGameData liveGameData = new();
    /// <summary>Stages in the record.</summary>
    int gameNums;
    float curTime;

    /// <summary>Seconds for one score.</summary>
    protected float TimeLimit = float.MaxValue;
    protected bool IsTimeOver => curTime >= TimeLimit;

    protected bool HasNextStage => stage + 1 < stages.Length;

    protected override void OnFirstFrame() => PrepareCountDown();

    void PrepareCountDown()
    {
        if (countDownPanel == null) countDownPanel = CountDownPanel.Create(Object, new(3, 1, Play));
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode groups = (node.At("game_data") == null ? node.At("game_group") : node).At("game_data");
        stages = [.. groups.Items().SelectMany(group => group.At("material_data").Items())];
        passCut = gameNums = 0;
        gameOverDatas = new() { game_type = baseData.game_Type, game_id = baseData.game_id ?? "", resultOldArr = new int[stages.Length] };
        liveGameData.name = groups.At(0).Text("name");
        videoplay.Active = guide_video_url != "";
        ShowPicture(groups.At(0).At("material_data").At(0).Text("bg"), background);
        ShowPicture(groups.At(0).At("material_data").At(0).Text("cannonBg"), gun);
        if (stages.Length > 0) LoadStage(0); else logError("The material holds no score.");
    }

    static void ShowPicture(string url, Image place)
    {
        if (url != "" && place != null) ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(url, false), place);
    }

    protected void LoadStage(int index)
    {
        stage = index;
        RestartClock();
        Pause();
        string path = LessonUtil.URLtoLessonPath(stages[index].Text("bgt"), false);
        if (!File.Exists(path)) path = Platform.PackagedFolder + "/bgt/demo.bgt";
        SharedEngine.Scores.Claim(this);
        VandrelScoreData score = VDMiDiManager.Instance.GetMusicScoreRenderData(path, 0, NoteWidth, StaffSpace, 1334, 4 * StaffSpace, 1);
        BeatRender[] birds = [.. score.trackRenderArr[0].beatRenderArr.Where(beat => beat.isEmpty != 1 && FilterOverLimtePitch(beat))];
        liveGameData.options = [.. birds.Select(GetNoteName)];
        task.Begin(this, stages[index], birds);
    }

    /// <summary>Whether this note becomes a bird.</summary>
    protected virtual bool FilterOverLimtePitch(BeatRender beat) => true;

    /// <summary>As the record has it: the syllable, and how many octaves up or down.</summary>
    static string GetNoteName(BeatRender bird)
    {
        NoteRender note = bird.noteRenderArr[0];
        string octave = note.octave1 == 0 ? "" : (note.octave1 > 0 ? "高" : "低") + Math.Abs(note.octave1).ToString(CultureInfo.InvariantCulture);
        return note.numbered1 < syllables.Length ? octave + syllables[note.numbered1] : "";
    }

    // Playing

    protected override void _BranchPlay()
    {
        if (stages.Length == 0) return;
        if (!task.CountsIn) Play();
        else
        {
            PrepareCountDown();
            countDownPanel.Play(0);
        }
    }

    protected void Play() => task.Play();

    protected void Pause()
    {
        if (countDownPanel != null) countDownPanel.Reset();
        task.Pause();
    }

    protected override void _BranchPause() => Pause();
    protected override void _BranchBack() => Pause();
    public void VideoRePlay() => PlayGuideVideo(guide_video_url);

    protected override void OnFrame()
    {
        if (!task.IsClockRunning) return;
        curTime += Time.Delta;
        ShowTime();
        if (!IsTimeOver) return;
        log("游戏时间到");
        task.TimeIsOver();
    }

    public void RestartClock()
    {
        curTime = 0;
        ShowTime();
    }

    void ShowTime()
    {
        if (timeText != null) timeText.Value = string.Create(CultureInfo.InvariantCulture, $"{(int)curTime / 60:D2}:{(int)curTime % 60:D2}");
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    // Results

    /// <summary>Every bird of the stage has been answered.</summary>
    public abstract void GameOver();

    /// <summary>Reports one question. Without a next one in this stage the next stage follows, if there is any.</summary>
    public void PostToServer(int mistakes, Action next)
    {
        if (next == null)
        {
            Pause();
            ScoreStage();
            if (HasNextStage) next = () => EnterNextGame(stage + 1);
        }
        EndQuestion(mistakes, next, task.score, JsonSerializer.Serialize(gameOverDatas, asItStands), passCut, stages.Length);
    }

    protected void EnterNextGame(int index)
    {
        LoadStage(index);
        _BranchPlay();
    }

    /// <summary>Writes down how the stage went, and says whether it is passed.</summary>
    protected bool ScoreStage()
    {
        bool isPassed = task.Rate >= passPercentage;
        if (isPassed) passCut++;
        gameOverDatas.resultOldArr[stage] = isPassed ? 1 : 0;
        if (gameNums < gameOverDatas.material_datasArr.Length)
            gameOverDatas.material_datasArr[gameNums++] = new() { use_time = curTime, correct_rate = task.Rate };
        gameOverDatas.min_time = gameOverDatas.time_consumed = liveGameData.timeCost = curTime;
        gameOverDatas.max_rate = gameOverDatas.percentage = task.Rate;
        return isPassed;
    }

    /// <summary>The result of the whole game, for those that don't report each question.</summary>
    protected virtual void ReportGame(int status, int stars) => GameEnd(ResultOfGame(status, stars));

    protected GameResultInfo ResultOfGame(int status, int stars) => new()
    {
        status = status,
        score = task.score,
        passCut = passCut,
        allCut = stages.Length,
        getStar = stars,
        integral = stars,
        showIntegralTime = showIntegralTime,
        postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
        isPostToServer = true,
        isShowDefaultPanel = false,
        isCanNext = false,
        jsonData = JsonSerializer.Serialize(gameOverDatas, asItStands),
        liveResultData = JsonSerializer.Serialize(liveGameData, asItStands),
    };
}
