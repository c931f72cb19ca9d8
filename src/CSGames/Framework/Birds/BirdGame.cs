using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>Scores whose notes are birds, one score after another. What the child does with the birds is the task's.</summary>
public abstract partial class BirdGame : LittleGameBase
{
    /// <summary>Canvas units.</summary>
    public const float NoteWidth = 60;
    const float StaffSpace = 40;
    static readonly string[] syllables = ["", "Do", "Re", "Mi", "Fa", "Soul", "La", "Si", "GDo"];

    /// <summary>"birdGame", "twoBirdGame", "fiveBirdGame", "putBirdGame", "voiceGame" or "rhythmGame".</summary>
    public string gameType = "birdGame";
    /// <summary>Where 3, 2, 1 leaves the birds to be seen.</summary>
    [TemplateField] Vector2 countInPlace;
    [TemplateField] protected BirdTask task;
    [TemplateField] protected BirdControls controls;
    /// <summary>Shown when there is a guide video.</summary>
    [TemplateField] SceneObject videoplay;
    /// <summary>The clock of games that are limited in time.</summary>
    [TemplateField] Text timeText;
    [TemplateField] Image background;

    /// <summary>"courseSource": the scores must reach the pass rate. "gmaeSource": each is played, whatever comes of it.</summary>
    protected string sourceType = OpernGameData.CourseSource;
    protected JsonNode[] stages = [];
    protected StageRun<GameOverData1> run = new(0, 0, 0, "");
    protected int stage, state;
    protected float passPercentage;
    protected string guideVideo = "", curGameoverData = "", liveGameOverData = "";
    protected CountIn countDownPanel;
    float curGameTime;

    [NotCopied] public readonly LiveGameData liveGameData = new();
    [NotCopied] public float curTime { get; private set; }
    /// <summary>The first entry of the last group, which says how the game looks.</summary>
    [NotCopied] public JsonNode Skin { get; private set; }
    /// <summary>The same of the last group that brings a background of its own. Null when none does.</summary>
    [NotCopied] public JsonNode Backdrop { get; private set; }
    public bool isChangeBg => Backdrop != null;

    /// <summary>Seconds for one score.</summary>
    protected float TimeLimit = float.MaxValue;
    protected bool IsCourseSource => sourceType == OpernGameData.CourseSource;
    protected bool IsPassed => task.Rate >= passPercentage;
    protected bool HasNextStage => stage + 1 < stages.Length;
    public bool IsCountDownSounding => countDownPanel.IsSounding;
    public static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;

    protected override void OnCreated()
    {
        ScreenResolution.SetAppropriateResolution();
        countDownPanel = new(this, Play, countInPlace.x, countInPlace.y);
        (controls.onPlayButton, controls.onNext, controls.onRestart) = (OnPlayButtonClick, GoOn, StartAnew);
    }

    // The material

    protected void Init(JsonNode groups)
    {
        stages = [.. groups.Items().SelectMany(group => group.At("material_data").Items())];
        IEnumerable<JsonNode> skins = groups.Items().Select(group => group.At("material_data").At(0));
        (Skin, Backdrop) = (skins.LastOrDefault(), skins.LastOrDefault(skin => skin.At("bg") != null));
        (run, state) = (new(stages.Length, passPercentage, baseData.game_Type, baseData.game_id ?? ""), 0);
        liveGameData.name = groups.At(0).Text("name");
        foreach (JsonNode _ in stages.SelectMany(entry => entry.At("musicList").Items())) log("服务端音频文件加入集合");
        videoplay.Active = guideVideo != "";
        controls.ShowOver(false);
        MaterialPicture.ShowOwnBackdrop(background);
        ShowPicture(Backdrop.Text("bg"), background);
        if (stages.Length > 0) LoadStage(0);
        else logError("The material holds no score.");
    }

    public static void ShowPicture(string url, Image place, Action shown = null)
    {
        if (url != "" && place != null) ImageLoader.Instance.LoadImage(URLtoLessonPath(url, false), place, false, shown);
    }

    public static string URLtoLessonPath(string url, bool isMp4) => LessonUtil.URLtoLessonPath(url, isMp4);

    protected void LoadStage(int index)
    {
        if (index >= stages.Length) return;
        stage = index;
        RestartClock();
        Pause();
        initData(URLtoLessonPath(stages[index].Text("bgt"), false));
    }

    /// <summary>Lays out a score, which waits at its start.</summary>
    public void initData(string bgtPath)
    {
        if (!File.Exists(bgtPath)) bgtPath = Platform.PackagedFolder + "/bgt/demo.bgt";
        SharedEngine.Scores.Claim(this);
        VandrelScoreData score = VDMiDiManager.Instance.GetMusicScoreRenderData(bgtPath, 0, NoteWidth, StaffSpace, 1334, 4 * StaffSpace, 1);
        WrittenPitch.Take(score.trackRenderArr);
        TrackRender track = score.trackRenderArr[0];
        BeatRender[] birds = [.. Stroke.Of(track).Select(stroke => track.beatRenderArr[stroke.Beat]).Where(IsShown)];
        bool IsShown(BeatRender beat) => FilterOverLimtePitch(beat, track.measureRenderArr[beat.measureRenderIndex]);
        (liveGameData.options, liveGameData.userOptions) = ([.. birds.Select(GetNoteName)], new string[birds.Length]);
        task.Begin(this, stages.ElementAtOrDefault(stage), track, birds);
    }

    /// <summary>The stage goes back to its start and waits there.</summary>
    public virtual void Reset() => LoadStage(stage);

    /// <summary>Whether this note becomes a bird.</summary>
    protected virtual bool FilterOverLimtePitch(BeatRender beat, MeasureRender measure) => true;

    /// <summary>As the record has it: the syllable, and how many octaves up or down.</summary>
    static string GetNoteName(BeatRender bird)
    {
        NoteRender note = bird.noteRenderArr[0];
        string octave = note.octave1 == 0
            ? ""
            : (note.octave1 > 0 ? "高" : "低") + Math.Abs(note.octave1).ToString(CultureInfo.InvariantCulture);
        return note.numbered1 > 0 && note.numbered1 < syllables.Length ? octave + syllables[note.numbered1] : "";
    }

    // Playing

    public void Play()
    {
        if (stages.Length == 0) return;
        Pause();
        controls.ShowPlaying(true);
        task.Play();
    }

    public virtual void Pause()
    {
        controls.ShowPlaying(false);
        countDownPanel.Stop();
        DropWaits();
        task.Pause();
    }

    void GoOn()
    {
        Choose(true);
        EnterNextGame(stage);
    }

    void StartAnew()
    {
        Choose(false);
        Reset();
    }

    public void OnPlayButtonClick()
    {
        Choose(!task.isPlaying);
        if (!task.isPlaying)
        {
            Play();
            return;
        }
        Pause();
        controls.SlideIn();
    }

    protected void ContinueGame() => After(StageOrder.Rest, countDownPanel.Start);
    protected override void _BranchPause() => Pause();
    public void VideoRePlay() => PlayGuideVideo(guideVideo);

    protected override void OnFrame() => Timer();

    void Timer()
    {
        if (task.IsClockRunning) curTime += Time.Delta;
        if (!task.IsGameTimeRunning) return;
        curGameTime = MathF.Min(curGameTime + Time.Delta, TimeLimit);
        ShowTime();
        if (curGameTime >= TimeLimit && task.IsClockRunning) PlayTimeOut();
    }

    protected abstract void PlayTimeOut();

    public void RestartClock()
    {
        curTime = curGameTime = 0;
        ShowTime();
    }

    void ShowTime()
    {
        if (timeText != null) timeText.Value = ClockText.Of(curGameTime);
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    // From stage to stage

    /// <summary>Every bird of the stage has been answered.</summary>
    public void GameOver()
    {
        Pause();
        if (stages.Length > 0) SetGameType();
    }

    /// <summary>Goes on as the material's source has it.</summary>
    protected abstract void SetGameType();

    /// <summary>Loads a score and lets it begin.</summary>
    protected abstract void EnterNextGame(int index);

    /// <summary>
    /// Tallies a stage under the pass rule. Gives what leads on to the same score or to another, or null when the game is over;
    /// <see cref="state"/> then says how.
    /// </summary>
    protected Action CheckGameNum()
    {
        // Nothing can be done better in a score without birds.
        bool goesOn = run.GoOn(IsPassed || task.allBeatNum == 0, task.Rate, curTime);
        WriteRecord();
        if (goesOn) return run.Order.IsRetry ? CheckCurrentGamePlayNum : () => EnterNextGame(run.Order.Current);
        state = run.Status;
        return null;
    }

    void CheckCurrentGamePlayNum()
    {
        Reset();
        run.Order.Announce(Object);
        ContinueGame();
    }

    // The record

    /// <summary>How the present score went.</summary>
    protected void NoteScore()
    {
        run.Note(task.Rate, curTime);
        WriteRecord();
    }

    void WriteRecord()
    {
        liveGameData.timeCost = curTime;
        (curGameoverData, liveGameOverData) = (run.Json, BirdRecords.ToJson(liveGameData));
    }

    protected void GetLittleGameResult()
    {
        if (stages.Length > 0) run.Record.Mark(stage, IsPassed);
    }

    /// <summary>A score follows whatever came of this one. False after the last.</summary>
    protected bool GoToNextScore()
    {
        if (!HasNextStage) return false;
        GetLittleGameResult();
        NoteScore();
        EnterNextGame(stage + 1);
        return true;
    }

    /// <summary>After the last of such scores. 0 when enough of them were passed, else 1.</summary>
    protected int CompleteRecord()
    {
        GetLittleGameResult();
        run.Record.completed_status = (float)run.Record.resultOldArr.Sum() / stages.Length < passPercentage ? 1 : 0;
        NoteScore();
        return run.Record.completed_status;
    }

    protected void Report(GameResultInfo result)
    {
        controls.ShowOver(!result.isCanNextQuestion);
        GameEnd(result);
    }
}
