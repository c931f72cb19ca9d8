/*
 * Runs the scores of a lesson or mini-game as stages in which a child picks up pictures under the
 * judged pulses. Init flattens the material into stages, LoadStage lays one through LayStrip, and
 * the base class calls OnGameOver when it ends. A course then asks StageRun which stage comes
 * next, while a mini-game goes on to the following one, until the result is posted or handed to
 * the callback. The pass percentage has to be set before Init builds the StageRun, and the picture
 * before a stage is laid, because new nodes take it over.
 */
using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// Several scores may follow each other. What stands in the first measures, as long as they are
/// empty, is only counted in; in six-eight time each third pulse counts.
/// </summary>
public sealed partial class RhythmBirdGameLayer : RunnerGame
{
    const int CompoundTime = 6, Group = 3;
    const float baseNoteWidth = 118, spaceHeight = 30;
    /// <summary>Layout units on both sides of a pulse in which its picture can be picked up, and further ones after which it turns red.</summary>
    const float PickUpWay = 60, MarkWay = 30;

    [TemplateField] BirdControls controls;
    [TemplateField] Text allNumText;

    OpernGameData[] opernGameDatasArr = [];
    (string Bgt, string Voice)[] stages = [];
    StageRun<GameOverData> run = new(0, 0, 0, "");
    PerformanceRecorder recorder;
    string sourceType = OpernGameData.CourseSource, bgtPaths = "";
    /// <summary>
    /// The index of the stage now laid, and two values from SetField that ShowPianoResultPanel
    /// hands on unchanged.
    /// </summary>
    int stage, curIntegral, curShowIntegralTime;

    /// <summary>
    /// The base class passes a time of the score in seconds, not a pulse number. The way is turned
    /// into seconds at that moment, so the window can differ from pulse to pulse.
    /// </summary>
    protected override float PickUpTime(float pulse) => mnLayer.Clock.SecondsFor(PickUpWay, pulse);
    protected override float MarkDelay => mnLayer.Clock.SecondsFor(MarkWay, mnLayer.CurPlayTime);
    protected override bool HasScrollBar => true;
    protected override (float Depth, float Seconds) Dip => (50, 0.25f);
    /// <summary>
    /// Goes by the first measure's numerator alone, so the score must be loaded before this is
    /// read; the denominator plays no part.
    /// </summary>
    bool IsCompound => mnLayer.GetMeasureRender(0, 0).numerator == CompoundTime;
    static bool IsInstitution => BirdGame.IsInstitution;

    protected override void OnCreated()
    {
        base.OnCreated();
        recorder = PerformanceRecorder.On(this, new(StartCountDown)
        {
            Asking = new() { Again = AskAgain.AfterRefusal, InShow = false, ShowsCameraFirst = true },
            Filming = new() { SignWaits = true, WaitingToast = "请稍等", LookEvery = 2, Looks = 5 },
        });
        (controls.onPlayButton, controls.onNext, controls.onRestart) = (OnPlayBtnClick, () => EnterNextGame(stage), Reset);
        // A picture to start with, kept when the material names no kind from 0 to 2.
        ShowPictureKind(2);
    }

    protected override void OnDisabled()
    {
        if (recorder != null && recorder.isHaveRecord && recorder.IsFilming) logError("暂停；录屏；删除摄像头");
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        ApplicationData.Instance.isInitRecordTip = false;
    }

    public void SetField(int integral, int showIntegralTime) => (curIntegral, curShowIntegralTime) = (integral, showIntegralTime);

    // The material

    protected override void _InitData(JsonNode node)
    {
        if (baseData.inMiniGame) setGameData(node);
        else setData(node);
        SetIsHidePauseButton(false);
        controls.ShowOver(false);
        // A filmed run is handed in as homework.
        baseData.isJob |= baseData.israplayKit;
        // The run is read when the callback is called, not here, so the posted Json holds the
        // results up to then.
        recorder.Reset(baseData.israplayKit, () => PostToServer(3, null, false, 3, run.Json));
    }

    /// <summary>A course, whose scores must reach its pass rate.</summary>
    public void setData(JsonNode node)
    {
        // The next material asks anew whether it may film.
        (sourceType, ApplicationData.Instance.isInitRecordTip) = (OpernGameData.CourseSource, false);
        // A rate of 80 becomes 0.8. It must stand before Init, which gives it to the new StageRun.
        passPercentage = (float)node.Number("passRate") / 100;
        Init(node.At("game_data"));
    }

    /// <summary>A mini-game. It has no pass rate, and may be nothing but its games.</summary>
    public void setGameData(JsonNode node)
    {
        (sourceType, passPercentage) = (OpernGameData.MiniGameSource, 0);
        // Bare games come as an array, otherwise they lie under game_data. With a pass percentage
        // of 0, IsPassed holds whatever the rate.
        Init(node is JsonArray ? node : node.At("game_data"));
    }

    public void Init(JsonNode games)
    {
        opernGameDatasArr = OpernGameData.ReadAll(games);
        // Scores and voices are paired by position, and Zip stops at the shorter list: three
        // scores with two voices give two stages.
        stages = [.. opernGameDatasArr.SelectMany(game => game.bgtUrlArr.Zip(game.voiceUrlArr))];
        JsonNode last = games.Items().LastOrDefault();
        run = new(stages.Length, passPercentage, last.Int("game_type"), last.Text("game_id"), stages.Length == 1 ? 0 : 2);
        MaterialPicture.ShowOwnBackdrop(background);
        // The games write to the same background and picture, so a later one replaces an earlier
        // one. This must precede LoadStage, whose nodes take curSprite and pictureSize.
        foreach (JsonNode game in games.Items())
        {
            ShowBackground(game.At("material_data").At(0).Text("bg"));
            ShowPictureKind(game.At("material_data").At(0).Int("picture_type"));
        }
        if (stages.Length > 0) LoadStage(0);
        else logError("The material holds no score.");
    }

    void ShowPictureKind(int pictureType)
    {
        if (pictureType is < 0 or > 2) return;
        (curSprite, pictureSize) = BGBeatNode.PictureOf(pictureType);
        tipImg.Sprite = curSprite;
        tipImg.Rect.SizeDelta = pictureType switch { 0 => new(92, 83), 1 => new(71, 99), _ => new(56, 94) };
        tipImg.Rect.AnchoredPosition = new(-76, 0);
    }

    public static string URLtoLessonPath(string url, bool isMp4) => LessonUtil.URLtoLessonPath(url, isMp4);

    void LoadStage(int index)
    {
        stage = index;
        initData(bgtPaths = URLtoLessonPath(stages[index].Bgt, false), URLtoLessonPath(stages[index].Voice, false));
    }

    public void initData(string bgtPath, string backAudioPath)
    {
        // Cursor and pick-up place coincide at a third of the width: 1200 units put both 400 from
        // the left edge.
        float cursorOffsetWidth = Object.Rect.Size.x / 3;
        LayStrip(bgtPath, backAudioPath, baseNoteWidth, spaceHeight, cursorOffsetWidth, cursorOffsetWidth);
        // Counts the beats of track 0 that are not empty, so it must follow LayStrip. In six-eight
        // time each stands for three: 8 beats give 0/24.
        allNumText.Value = "0/" + mnLayer.getTrackRender(0).beatRenderArr.Count(beat => beat.isEmpty != 1) * (IsCompound ? Group : 1);
    }

    /// <summary>The stage goes back to its start and waits there.</summary>
    public void Reset()
    {
        // Laying the stage pauses it and clears its picked-up pulses; what run has noted of other
        // stages stays.
        if (stages.Length > 0) LoadStage(stage);
    }

    // Playing

    protected override void _BranchPlay() => recorder.RequestPlay();

    void StartCountDown()
    {
        if (isRun) return;
        DropWaits();
        countDownPanel.Start();
    }

    public override void Play()
    {
        // Pause stops a count-in still under way. It also shows the controls as not playing, so
        // ShowPlaying(true) has to come after it.
        Pause();
        controls.ShowPlaying(true);
        base.Play();
    }

    public override void Pause()
    {
        // The base returns early when nothing runs; controls and waits are put in order even then.
        base.Pause();
        controls.ShowPlaying(false);
        DropWaits();
    }

    public void OnPlayBtnClick()
    {
        // The button starts the score at once, without a count-in.
        if (!isRun)
        {
            Play();
            return;
        }
        Pause();
        controls.SlideIn();
    }

    // What is judged

    int GetFirstCollisionBeatIndex()
    {
        // One measure of six pulses is counted in, whether it is empty or not.
        if (IsCompound) return CompoundTime;
        TrackRender track = mnLayer.getTrackRender(0);
        bool isEmptyMeasure(MeasureRender measure) =>
            track.beatRenderArr.Skip(measure.beatOffsetLength).Take(measure.length).All(beat => beat.isEmpty == 1);
        // Two empty four-four measures give 8, so pulse 8 is the first that can be judged. If all
        // measures are empty, nothing is judged and the stage passes.
        return track.measureRenderArr.TakeWhile(isEmptyMeasure).Sum(measure => measure.numerator);
    }

    /// <summary>
    /// In six-eight time 6, 9, 12 and so on count. LayStrip picks the judged times by this and the
    /// node handler the visible pictures, so both agree.
    /// </summary>
    protected override bool Counts(int pulse) => pulse >= GetFirstCollisionBeatIndex() && !HideMonster(pulse);

    /// <summary>In six-eight time only each third pulse has a picture.</summary>
    bool HideMonster(int pulse) => IsCompound && pulse % Group != 0;

    // From stage to stage

    protected override void OnGameOver()
    {
        if (stages.Length == 0) return;
        if (sourceType == OpernGameData.MiniGameSource) EnterGame();
        else CheckGameNum();
    }

    void CheckGameNum()
    {
        // GoOn takes in this stage's result first, so Order.Current is read only afterwards. It
        // may name a failed stage again.
        if (!run.GoOn(IsPassed, Rate))
        {
            ShowResult();
            return;
        }
        EnterNextGame(run.Order.Current);
        run.Order.Announce(Object);
    }

    void EnterGame()
    {
        // The rate does not decide the way: with two stages, index 0 leads to 1 and index 1 to the
        // result.
        run.Record.Mark(stage, IsPassed);
        run.Note(Rate);
        if (stage + 1 < stages.Length) EnterNextGame(stage + 1);
        else ShowPianoResultPanel();
    }

    void EnterNextGame(int index)
    {
        // Laying a stage stops the count-in, so a new one can start only after it.
        LoadStage(index);
        if (sourceType == OpernGameData.MiniGameSource) countDownPanel.Start();
        else After(StageOrder.Rest, countDownPanel.Start);
    }

    // Results

    void ShowResult()
    {
        End();
        // The && binds first: the callback gets the result in the institution edition, or for
        // several stages without a recording. Otherwise it is posted.
        recorder.Finish(IsInstitution || stages.Length > 1 && !recorder.isHaveRecord ? ShowPianoResultPanel : PostResult);
    }

    void End()
    {
        SetIsHidePauseButton(true);
        controls.ShowOver(true);
    }

    void PostResult() => PostToServer(run.Stars, null, false, run.Stars, run.Json);

    /// <param name="endAction">Run by the host when the child goes on to the next question.</param>
    public void PostToServer(int starNumber, Action endAction, bool isCanNextQuestion, int integral, string gameoverData) => GameEnd(new GameResultInfo
    {
        status = run.Status,
        score = correctNum,
        getStar = starNumber,
        integral = integral,
        allCut = stages.Length,
        isCanNextQuestion = isCanNextQuestion,
        nextQusetion = endAction,
        jsonData = gameoverData,
    });

    void ShowPianoResultPanel()
    {
        End();
        // A single stage reports 0 here even when it was passed.
        int passCut = stages.Length > 1 ? run.Order.Passed : 0;
        string rate = run.Rate.ToString(CultureInfo.InvariantCulture);
        // correctNum covers just the stage laid last, because LayStrip clears the count.
        _onResultCallback(run.Status, correctNum, 0, passCut, stages.Length, 0, run.Json, rate, curShowIntegralTime, curIntegral);
    }
}
