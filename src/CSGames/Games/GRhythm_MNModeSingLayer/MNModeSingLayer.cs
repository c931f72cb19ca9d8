using System.Collections;
using System.Globalization;
using com.quorble.Audio;
using CSNotation;

namespace CSGames;

/// <summary>
/// Sight-singing: a score scrolls past a cursor, and each note is judged as the child sings it, whole or segment by segment.
/// </summary>
public sealed partial class MNModeSingLayer : LittleGameBase
{
    public enum PlayMode { TeacherDemo = 0, Sing = 1 }
    public enum RecognizeMode { Pitch = 0, Rhythm = 1 }

    const string Template = "GRhythm_MNModeSingLayer/Prefabs/MNModeSingLayer";
    const float UsualPassShare = 0.6f;
    const int PlainCount = 4;

    /// <summary>The game that the ear answers.</summary>
    public static MNModeSingLayer mnLayer;
    /// <summary>Beats of a count-in measure.</summary>
    public static int COUNTDOWN_TIME = PlainCount;

    static MNModeSingLayer() => FrameLoop.Beginning += () => (mnLayer, COUNTDOWN_TIME) = (null, PlainCount);

    [TemplateField] SingStaff staff;
    [TemplateField] SceneObject countdownContentNode, videoplay, singer;
    [TemplateField] Text countdownText;
    [TemplateField] Image gameBgImage;

    /// <summary>No host has opened the microphone.</summary>
    public bool isAlone;
    /// <summary>The child sings the whole song.</summary>
    public bool enableAudioRecord => run != Run.Segment && curPlayMode == PlayMode.Sing;

    readonly VoiceTake voice = new();
    PerformanceRecorder recorder;
    Routine countIn;
    string curJsonData, bgt_url = "";
    float bitPassPrecent = UsualPassShare;

    [NotCopied] public PlayMode curPlayMode { get; private set; } = PlayMode.Sing;
    [NotCopied] public bool isCountingDown { get; private set; }
    [NotCopied] public bool isGameEnd { get; private set; }
    [NotCopied] public bool enableScroll { get; private set; }
    public int IsRun => staff.isRun;
    public int Tempo => staff.Tempo;
    public float curPlayTime => staff.curPlayTime;
    public bool isHaveRecord => recorder.isHaveRecord;
    /// <summary>A second staff is shown.</summary>
    public bool combineFlag => staff.combineFlag;

    public static MNModeSingLayer Create() => CreateHidden<MNModeSingLayer>(Template);

    protected override void OnCreated()
    {
        mnLayer = this;
        sound = new StripSound(staff.Clock);
        score = new StripScore(OnGameScoreUpdate);
        replay = new ScrollReplay(progress => staff.GoTo(progress * staff.totalWidth));
        recorder = PerformanceRecorder.On(this, new RecordingOptions(PlayGame)
        {
            Asking = new() { Again = AskAgain.AfterRefusal, ShowsCameraFirst = true },
            Filming = new()
            {
                SignWaits = true,
                WaitingToast = "请稍等",
                LookEvery = 2,
                Looks = 10,
                FailureToast = _ => "录屏失败，请确认是否授权",
            },
            Ending = new() { SavedToast = wasSaved => wasSaved ? "已经保存到相册" : "成功保存到相册", FollowsFailure = true },
        });
        staff.Scrolled = OnDragged;
        (resultPanel.onButtonClickCallback, resultPanel.onPanelClosedCallback) = (OnResultButton, TakeStaffBack);
        resultPanel.onDefaultCallBack = () =>
        {
            if (OffersSegments) GoOn();
        };
        score.Init();
        BackgroundWork.ReadAhead(Enumerable.Range(1, PlainCount).Select(SpokenNumber));
        if (isAlone) initAudioProcess();
    }

    protected override void OnEnabled() => score.Resume();
    protected override void OnDisabled() => Pause();
    protected override void OnLeft() => ForgetSegmentPractice();

    protected override void OnDestroyed()
    {
        ApplicationData.Instance.isInitRecordTip = false;
        voice.Free();
        sound.ClearBacking();
        sound.Release();
        score.Release();
        freeAudioProcess();
        base.OnDestroyed();
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        if (node is JsonArray) SetGameData(node);
        else setData(node);
    }

    /// <param name="node">The games of a material.</param>
    public void SetGameData(JsonNode node) => _dealGameData(node);
    /// <param name="node">What a host reads: the games among other things.</param>
    public void setData(JsonNode node) => _dealGameData(node.At("game_data"));

    void _dealGameData(JsonNode games)
    {
        JsonNode item = games.At(0).At("material_data").At(0);
        MaterialPicture.ShowBackdrop(item.Text("bg"), gameBgImage);
        videoplay.Active = guide_video_url != "";
        // A challenge counts its games in that corner.
        singer.Active = !LoadNextGameData.isChallenge;
        resultPanel.shareInfo = item.At("share_info");
        isCurSection = item.Int("isNeedSection");
        resultPanel.Object.Active = resultPanel.inResultPanel = false;

        string text = games.ToJsonString();
        bool isNew = text != curJsonData, isLast = item.Flag("has_whole_play") || !isNew && run == Run.LastWhole;
        if (isNew) Load(item);
        curJsonData = text;
        EnterWhole(isLast ? Run.LastWhole : Run.Whole);
        demoButton.Active = recognizeMode == RecognizeMode.Pitch && !baseData.israplayKit;
        recorder.Reset(isHomeWork && baseData.israplayKit,
            recognizeMode == RecognizeMode.Rhythm ? EndOfferedRhythm : showResultPanel);
    }

    void Load(JsonNode item)
    {
        static string FileOf(string url) => url == "" ? "" : LessonUtil.URLtoLessonPath(url, false);

        Pause();
        bgt_url = item.Text("bgt");
        bitPassPrecent = (float)item.Number("passPrecent", UsualPassShare);
        bitPlayTimes = eachSegmentPlayTimes = 0;
        staff.initData(FileOf(bgt_url));
        int numerator = staff.Track(0).measureRenderArr[0].numerator;
        COUNTDOWN_TIME = numerator == 6 ? 3 : numerator;
        modePlaySpeed = item.Int("speed") > 0 ? item.Int("speed") / (float)Tempo : 1;
        LoadBacking(FileOf(item.Text("modelVoice")), FileOf(item.Text("teacherDemoVoice")));

        if (item.Int("playMode") is 1 or 2) setRecognizeMode(item.Int("playMode") == 1 ? RecognizeMode.Pitch : RecognizeMode.Rhythm);
        initSegment(item);
    }

    public void VideoRePlay() => PlayGuideVideo(guide_video_url);

    // Starting and stopping

    protected override void _BranchPlay()
    {
        if (!resultPanel.Object.Active) recorder.RequestPlay();
    }

    protected override void _BranchPause()
    {
        // A verdict that is on its way still brings its result.
        afterTip = null;
        Pause();
    }

    /// <summary>Goes on by itself, after a result or a spoken tip, and lets the host know.</summary>
    void ContinuePlay()
    {
        if (resultPanel.inResultPanel) OnBranchPlayStatesChange(true);
        resultPanel.inResultPanel = false;
        BranchPlay();
    }

    public void PlayGame()
    {
        if (staff.IsMoving || verdictWait != null || afterTip != null) return;
        OnClassBtnPlayOrPause?.Invoke(true);
        CountdonwStart(COUNTDOWN_TIME);
    }

    /// <param name="countTime">Beats of a measure.</param>
    public void CountdonwStart(int countTime)
    {
        CountdownStop();
        if (IsRunning) countIn = StartRoutine(DisplayGameStartCountDown(countTime));
    }

    public void CountdownStop()
    {
        countdownContentNode.Active = isCountingDown = false;
        if (countIn != null) StopRoutine(countIn);
        countIn = null;
    }

    static string SpokenNumber(int number) => FormattableString.Invariant($"{Platform.PackagedFolder}/mp3/number/{number}.mp3");

    IEnumerator DisplayGameStartCountDown(int beats)
    {
        countdownContentNode.Active = isCountingDown = isPlayGame = true;
        int empty = staff.EmptyMeasures(0);
        int measures = beats >= 3 ? 1 : beats == 2 && empty >= 3 ? 2 : empty;
        int counts = isCurSection == 0 ? PlainCount : measures * beats;
        for (int i = 0; i < counts; i++)
        {
            int number = isCurSection == 0 ? PlainCount - i : i % beats + 1;
            countdownText.Value = number.ToString(CultureInfo.InvariantCulture);
            if (run == Run.Segment && number <= PlainCount)
                AudioManager.Instance.PlayMp3(SpokenNumber(number));
            yield return Wait.Seconds(isCurSection == 0 ? 1 : 60f / Tempo);
        }
        countdownContentNode.Active = isCountingDown = false;
        Play();
    }

    public void Play()
    {
        if (!staff.HasScore) return;
        if (isGameEnd) Reset();
        staff.isShowResultPanel = false;
        // Another practice of the lesson may have used recordings of its own since.
        sound.TakeBacking();
        setRecognizeEnable(true);
        resetPlaySpeed();
        staff.Run(true);
        log("开始游戏.............");
        sound.PlaysMidi = enableMIDIPlay;
        sound.PlayMidi();
        sound.PlayBacking();
        if (enableAudioRecord && recognizeMode == RecognizeMode.Pitch) voice.Start();
        if (recognizeMode == RecognizeMode.Pitch && curPlayMode == PlayMode.Sing) startAudioStreamRec();
        AudioProcess.enableRecordVolumeCal(1);
        setEnableScroll(false);
    }

    public void Pause()
    {
        replay.Stop();
        CountdownStop();
        if (!staff.IsMoving) return;
        staff.Run(false);
        sound.Stop();
        voice.Pause();
        stopAudioStreamRec();
        AudioProcess.enableRecordVolumeCal(0);
        Tween.Kill(microImage);
        microImage.FillAmount = 1;
    }

    public void Reset()
    {
        if (!staff.HasScore) return;
        if (isMoveMusicScore) TakeStaffBack();
        marks.Highlight(-1);
        ResetSegment(0);
    }

    /// <summary>Stops, forgets all results and puts a place of the score under the cursor.</summary>
    void ResetSegment(float place)
    {
        Pause();
        StopWaitingForVerdicts();
        voice.Drop();
        isGameEnd = isOpenTeacher = false;
        ForgetAnswers();
        staff.reload(place);
        curMeasureIndex = RowSearch.IndexAt(staff.Track(0).measureWidthOffsetArr, place);
    }

    protected override void OnFrame()
    {
        if (!staff.IsMoving)
        {
            replay.Step();
            return;
        }
        bool isOver = staff._moveContent();
        if (run == Run.Segment && StepSegment(isOver)) return;
        _collision();
        sound.Step();
        if (isOver) onGameOver();
    }

    public void setEnableScroll(bool enable)
    {
        logError("MNModeSingLayer setEnableScroll enable=" + enable);
        enableScroll = enable;
        staff.setEnableScroll(enable);
    }
}
