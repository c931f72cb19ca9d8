/*
 * Plays a scrolling tab score, has each beat judged by ear and turns the judgements into points
 * and a final status. Both setData and SetData lead to AccessController, which resets the score,
 * loads the strip and starts listening. As beats come up, _dispatchGameBeatRender describes the
 * expected sound to the ear, updateGameScore feeds the score, and OnEnd reports through
 * ShowResult. GameScoreClass.LevelRuleArr is static and shared with other code, so this class
 * installs its own grades while it is active and puts the usual ones back when disabled.
 */
using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSNotation;

namespace CSGames;

/// <summary>The tab strip that listens to the child, keeps the points and decides the result.</summary>
public sealed partial class CourseFishGameLayer : FishStrip
{
    const string _tag = "CourseFishGameLayer";
    /// <summary>The strip's height below a video.</summary>
    public const float LowHeight = 390;
    const int MostPlays = 3;

    /// <summary>Kinder than the app's own: nobody who plays gets less than a "C".</summary>
    static readonly float[][] grades = [[0.8f, 1, 1, 0.6f, 0], [0.6f, 0.8f, 3, 0.6f, 2], [0, 0.6f, 5, 0.6f, 4]];
    static readonly float[] starSeconds = [0.1f, 0.2f, 0.2f, 0.1f, 0.1f, 0.2f];

    /// <summary>
    /// A static constructor runs only once, so the handler is subscribed once however many strips
    /// are made.
    /// </summary>
    static CourseFishGameLayer() => FrameLoop.Beginning += () => GameScoreClass.LevelRuleArr = GameScoreClass.UsualLevelRules;

    // Set by the host
    /// <summary>A second accompaniment, played in place of the material's when it exists.</summary>
    [NotCopied] public string bgMusicPath;
    /// <summary>The host evaluates the run itself.</summary>
    [NotCopied] public bool isBranchTimeLine;
    /// <summary>
    /// isGuitarRecord makes the strip low even without a film. isRecording counts only together
    /// with isBranchTimeLine: gameOverAction then fires even after a run that may be tried again.
    /// </summary>
    [NotCopied] public bool isRecording, isGuitarRecord;
    [NotCopied] public Action playAfterCountdownCallback;

    /// <summary>
    /// Set by Pause and cleared by Play, BranchPlayNew and Restart. The segment buttons ignore
    /// clicks while it is true.
    /// </summary>
    [NotCopied] public bool isPause;
    [NotCopied] public OnStaveGameScoreChangedEvent onGameScoreChanged { get; } = new();
    [NotCopied] public OnStaveGameOverEvent onStaveGameOverEvent { get; } = new();

    [NotCopied] readonly StripScore score;
    /// <summary>Null when the material has no such key.</summary>
    string videoUrl;
    float passPercentage;
    /// <summary>Given by the host, in place of the usual ones.</summary>
    float? gameScreenHeight;

    public CourseFishGameLayer() => score = new StripScore(OnGameScoreUpdate)
    {
        Points = [40, 50, 60],
        Rules = [[1, 5, 40, 50, 60], [1, 10, 40, 50, 60]],
    };

    public GameScore _curGameScore => score.Current;
    /// <summary>It leaves room for a film above it.</summary>
    bool IsLow => videoUrl != null || isGuitarRecord;
    public int totalScore => (int)_curGameScore.curTotalScore;
    public bool GetRunStatus() => isRun;

    protected override APMode EarModes => APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_RecordVolume | APMode.APMode_RecordStream;
    protected override float[] StarSeconds => starSeconds;
    protected override (float Chords, float Lyrics) GuitarHeights =>
        string.IsNullOrEmpty(videoUrl) && !isGuitarRecord ? (178, -170) : (135, -150);

    /// <summary>Hidden, and without a parent.</summary>
    public static CourseFishGameLayer Create() => Make<CourseFishGameLayer>("CourseFishGame");

    // Taking a score

    public override void setData(string json)
    {
        // The same material again needs no new load: score, place and listening are set back and
        // the strip is kept.
        if (!string.IsNullOrEmpty(json) && json == curJson)
        {
            initGameScore();
            Restart();
            startAudioProcess();
            return;
        }
        var material = GameMaterial.Read(json);
        JsonNode entry = material.Entry;
        // A percentage becomes a fraction that can be compared with RightShare: 60 gives 0.6.
        passPercentage = (float)material.Content.Number("passRate") / 100;
        // IsLow reads this, so it must be set before anything sizes the strip for the new
        // material.
        videoUrl = entry.Text("video", null);
        (isInBranchTimeLine, curJson) = (true, null);
        // An absent or empty "bgMusic" falls back to "mp3".
        AccessController(Local(entry.Text("bgt")), Local(entry.Text("bgMusic") is { Length: > 0 } music ? music : entry.Text("mp3")));
        // Remembered only after loading has succeeded. If AccessController throws, curJson stays
        // null and the same material is loaded in full next time.
        curJson = json;
        // Segments are cut from the measure offsets and widths of curTrackRender, so the score has
        // to be loaded first.
        calMusicSegment(entry);
    }

    /// <summary>A score file outside any lesson.</summary>
    public void SetData(string bgtPath, string musicPath)
    {
        (isInBranchTimeLine, bgMusicPath, curJson) = (false, musicPath, null);
        // The music is not passed on here: it sits in bgMusicPath, from where Restart adds it as a
        // track.
        AccessController(bgtPath, "");
    }

    public override void AccessGameObject()
    {
        base.AccessGameObject();
        buttonParent.Active = false;
        _SetSize();
    }

    public override void AccessController(string bgtPath, string musicPath)
    {
        initGameScore();
        base.AccessController(bgtPath, musicPath);
        startAudioProcess();
    }

    public void _SetSize()
    {
        CLog.i(_tag, $"设置画面..分辨率大小...........{videoUrl}.....{CCanvas.uiScreenSize}");
        // The host's height wins, then LowHeight for a low strip, then the whole screen. With a
        // film and no height from the host this gives 390.
        Object.setContentSizeY(gameScreenHeight ?? (IsLow ? LowHeight : CCanvas.uiScreenSize.y));
    }

    public void SetGameScreenHeight(float height)
    {
        // Kept in a field, so that later sizing, as on the first frame, does not undo the host's
        // choice.
        gameScreenHeight = height;
        _SetSize();
    }

    /// <summary>By now the strip has its place in the host.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (IsLoaded) _SetSize();
    }

    protected override void OnEnabled()
    {
        // Before loading there is nothing to judge; initGameScore installs the grades when a score
        // is loaded into a visible strip.
        if (!IsLoaded) return;
        GameScoreClass.LevelRuleArr = grades;
        if (!isBranchTimeLine) startAudioProcess();
    }

    protected override void OnDisabled()
    {
        Halt();
        // Without this, whatever is graded next would still use this strip's kinder rules.
        GameScoreClass.LevelRuleArr = GameScoreClass.UsualLevelRules;
    }

    protected override void OnDestroyed()
    {
        score.Release();
        base.OnDestroyed();
    }

    // Playing

    public override void Restart()
    {
        if (!IsLoaded) return;
        // Stops the run before its state is cleared. Dropping curSegmentData also returns the
        // strip to the whole piece, so CheckSegment no longer ends it early.
        Halt();
        (isPause, curSegmentData, isSegmentEnd) = (false, null, false);
        base.Restart();
        score.Reset();
        onGameScoreChanged.Raise(_curGameScore);
        if (!string.IsNullOrEmpty(bgMusicPath)) addAudioTrackName(bgMusicPath);
    }

    public override void Play()
    {
        isPause = false;
        // After a passage has ended, displacement still lies beyond its end, and CheckSegment
        // would halt the new run at once. Going back to the start also clears the flag.
        if (isSegmentEnd) CalCulateSegment(curSegmentData);
        base.Play();
    }

    /// <summary>At once, without the count-down.</summary>
    public void BranchPlayNew()
    {
        isPause = false;
        if (IsLoaded) Run();
    }

    public override void Pause()
    {
        isPause = true;
        base.Pause();
    }

    /// <summary>A chord that has begun already is not asked for: nobody could play it.</summary>
    protected override void _updateCurBeatIndex()
    {
        float reached = Reached;
        // Finds the first beat at or after the place reached, then steps over tied ones, which
        // have no stroke of their own. With offsets 0, 100 and 200 and 120 reached it is beat 2,
        // or beat 3 if beat 2 is tied.
        int index = Array.FindIndex(curTrackRender.beatWidthOffsetArr, offset => offset >= reached);
        while (Stroke.IsTied(curTrackRender, index)) index++;
        // FindIndex answers -1 when every beat lies behind; the length then means that no beat is
        // left.
        collisionIndex = index < 0 ? curTrackRender.beatRenderLength : index;
    }

    protected override void OnCountedDown()
    {
        playAfterCountdownCallback?.Invoke();
        base.OnCountedDown();
    }

    // Judging

    public override void startAudioProcess()
    {
        if (StripEar.Exists) AudioProcess.setRecognizeType(0);
        base.startAudioProcess();
    }

    protected override void TakeEar()
    {
        base.TakeEar();
        startAudioProcess();
        // Another strip of this class may have put the usual rules back when it was disabled, so
        // they are installed again before the score resumes.
        GameScoreClass.LevelRuleArr = grades;
        score.Resume();
    }

    protected override void Arrive(int index)
    {
        CLog.E(_tag, "音符名称：Beat" + index);
        base.Arrive(index);
    }

    protected override void ShowMiss(in BeatRender beat, SceneObject beatNode)
    {
        base.ShowMiss(beat, beatNode);
        // Only logs; the nodes stay as they are. Each child is expected to have a "FretX" part
        // with an image.
        for (int i = 0; i < beatNode.Transform.ChildCount; i++)
        {
            SceneObject note = beatNode.Transform.Child(i).Object;
            CLog.E(_tag, $"子物体数量：  {note.Transform.ChildCount}   组件状态：   {Part(note, "FretX").Get<Image>().Enabled}");
        }
    }

    protected override void _dispatchGameBeatRender(int index)
    {
        if (ApplicationData.Instance.sfftFlag) ear.ExpectStrings(curTrackRender, index);
        else ear.Fill(StripMoment.Of(BeatAt(index)), curTrackRender);
        // Cleared after the event has been filled, so that nothing the filling left in these three
        // is dispatched.
        ear.Event.sfft_isFirst = ear.Event.sfft_isBeforeSame = ear.Event.sfft_enableDetectEndPoint = 0;
        dispatchGameAudioEvent(ear.Event);
    }

    public void initGameScore()
    {
        // A hidden strip leaves the shared rules alone; OnEnabled installs the grades once a
        // loaded strip is shown.
        if (Object.ActiveInScene) GameScoreClass.LevelRuleArr = grades;
        score.Init();
    }

    /// <summary>
    /// The constructor hands OnGameScoreUpdate to the score, which is how a change made here
    /// reaches onGameScoreChanged.
    /// </summary>
    protected override void updateGameScore(int status) => score.Add(status);
    void OnGameScoreUpdate(GameScore gameScore) => onGameScoreChanged.Raise(gameScore);

    protected override void OnEnd()
    {
        ShowResult();
        onStaveGameOverEvent.Raise(_curGameScore);
    }

    /// <summary>Status 0 has passed, 3 may try again, and 2 has used up its plays.</summary>
    public void ShowResult()
    {
        // While playTimes is below 3 the share decides, and it must be above the limit: with a
        // limit of 0.6, a share of 0.7 gives 0 and 0.5 gives 3.
        int status = playTimes >= MostPlays ? 2 : RightShare > passPercentage ? 0 : 3;
        // The next round counts its plays from the beginning.
        if (status == 2) playTimes = 0;
        string text = new JsonObject { ["score"] = totalScore, ["percentage"] = -1, ["time_consumed"] = -1 }.ToJsonString();
        int points = status == 2 ? 0 : totalScore;
        if (!isBranchTimeLine) gameResultCallback?.Invoke(status, points, 0, 0, 0, ResultMode.PostAndLeave, text, "", -1, 0);
        // The && binds first: status 3 ends the game only when isRecording and isBranchTimeLine
        // are both true.
        if (status != 3 || isRecording && isBranchTimeLine) gameOverAction?.Invoke();
    }
}
