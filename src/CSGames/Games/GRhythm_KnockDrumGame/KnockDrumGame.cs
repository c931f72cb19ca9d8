using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>
/// A score sounds and the child drums along, on each beat of the metre or on each note.
/// What it strikes in time lights up in the picture.
/// </summary>
public sealed class KnockDrumGame : LittleGameBase
{
    public enum PlayMode { beatMode, tampoMode }

    /// <param name="Place">In parts of the picture, from its lower left corner.</param>
    sealed record TargetArea(Rect Place)
    {
        /// <summary>Struck in this attempt.</summary>
        public bool real;
    }

    struct DataEntity
    {
        public string music_img, music_file, bgt;
        /// <summary>The first area stands for the first of these, in the units of the mode.</summary>
        public int start_beat_index, end_beat_index;
        /// <summary>In percent.</summary>
        public int pass_rate;
        public PlayMode mode;
        public TargetArea[] target_area;
    }

    sealed class PlaceData
    {
        public DataEntity data;
        /// <summary>Once passed, a question stays so.</summary>
        public bool isRight;
        /// <summary>Of the last attempt, from 0 to 100.</summary>
        public int percent;
    }

    const float HopHeight = 22, HopTime = 0.16f;

    // Set by the template
    public MarkedPicture stave;
    public StrokePad pad;
    public Text task, scoreText;
    public Image drum;
    public SceneObject listeners;
    public AudioClip drumClip;
    public Button nextBtn;
    public Text nextText;

    PlaceData[] dataList = [];
    PlaceData curPlaceData;
    MusicPracticeManager mpManager;
    CountIn countIn;
    int curIndex, mode, rightPlaceNum, tempoTimes;
    /// <summary>Seconds played, in all and in this attempt, and those of the score.</summary>
    float totalTime, currentGameTime, totalGameTime;
    bool isPlaying, isAsking;

    TargetArea[] Areas => curPlaceData.data.target_area;

    public static KnockDrumGame Create() => CreateHidden<KnockDrumGame>("GRhythm_KnockDrumGame/Prefabs/KnockDrumGame");

    protected override void OnCreated()
    {
        bool isTablet = PlatformUtil.isIpad();
        stave.Rect.SizeDelta = isTablet ? new(1050, 550) : new(840, 440);
        if (isTablet)
        {
            stave.Rect.AnchoredPosition += new Vector2(0, 45);
            drum.Rect.AnchoredPosition -= new Vector2(0, 60);
        }
        mpManager = Get<MusicPracticeManager>();
        // Beside the score, or below the listeners where it is wide.
        countIn = new(this, Begin, -545, isTablet ? -390 : 135);
        pad.Down = _ => OnDrumClick();
        mpManager.onBeatCollisionCallback = OnBeat;
        mpManager.onBeatTapCallback = mpManager.onTempoTapCallback = OnTap;
        mpManager.onTempoTapGameOverCallBack = GameOver;
    }

    // The material

    protected override void _InitData(JsonNode node) => setData(node);
    public void setData(JsonNode material) => initData(material, 0);
    public void setGameData(JsonNode questions) => initData(questions, 1);

    void initData(JsonNode node, int form)
    {
        mode = form;
        if (node == null) throw new BadMaterialException("数据为空。。");
        JsonNode[] all = [.. (mode == 1 ? node : node.At("game_data")).Items().Select(question => question.At("material_data").At(0))];
        dataList = [.. all.TakeWhile(content => content.At("target_area") is JsonArray)
            .Select(content => new PlaceData { data = Read(content) })];
        if (dataList.Length == 0) throw new BadMaterialException("数据异常。。");
        // Whatever stands before the fault is played all the same.
        if (dataList.Length < all.Length)
        {
            CLog.E("错误", $"Question {dataList.Length} is missing or has no target_area.");
            PanelManager.ShowToast(1, "数据异常。。", Object);
        }
        (totalTime, curPlaceData) = (0, null);
        countIn.Stop();
        goCustom(0);
    }

    static DataEntity Read(JsonNode material) => new()
    {
        music_img = material.Text("music_img"),
        music_file = material.Text("music_file"),
        bgt = material.Text("bgt"),
        start_beat_index = material.Int("start_beat_index"),
        end_beat_index = material.Int("end_beat_index"),
        pass_rate = material.Int("pass_rate"),
        mode = material.Text("play_mode") == "beat" ? PlayMode.beatMode : PlayMode.tampoMode,
        target_area = [.. material.At("target_area").Items().Select(area => new TargetArea(CSGames.TargetArea.Read(area).Place))],
    };

    void goCustom(int question)
    {
        curIndex = question;
        curPlaceData = dataList[question];
        DataEntity data = curPlaceData.data;
        setUp();
        SetBgtData(data);
        ResetData();
    }

    void SetBgtData(DataEntity data)
    {
        mpManager.setData(data.mode == PlayMode.beatMode ? CSAppScripts.PlayMode.BeatMode : CSAppScripts.PlayMode.TempoMode,
            data.start_beat_index, data.end_beat_index, LessonUtil.URLtoLessonPath(data.bgt, false),
            LessonUtil.URLtoLessonPath(data.music_file, false), true);
        totalGameTime = mpManager.getTotalTime;
        task.Value = PulsesBefore(data) is > 0 and int heard && heard < counts.Length ? $"先听{counts[heard]}下，再一起敲鼓" : "听着音乐，一起敲鼓";
    }

    static readonly string[] counts = ["", "一", "两", "三", "四", "五", "六", "七", "八"];

    /// <summary>What the child hears before its first stroke: a waltz leads in with three.</summary>
    int PulsesBefore(DataEntity data)
    {
        if (data.mode == PlayMode.tampoMode || mpManager.musicScoreRender.trackRenderArr is not [var track, ..]) return data.start_beat_index;
        Stroke first = mpManager.Strokes.FirstOrDefault(stroke => stroke.Beat >= data.start_beat_index);
        return first == null ? 0 : track.tempoWidthOffsetArr.Count(pulse => pulse < track.beatRenderArr[first.Beat].beatOffsetWidth - 1);
    }

    public void setUp() => stave.Show(curPlaceData.data.music_img, [.. Areas.Select(area => area.Place)]);
    public void MPReset() => mpManager.Reset();

    void ResetData()
    {
        MPReset();
        nextBtn.Object.Active = false;
        foreach (TargetArea area in Areas) area.real = false;
        foreach (Image mark in stave.Marks) mark.Color = mark.Color.WithAlpha(0);
        (rightPlaceNum, tempoTimes, isPlaying, isAsking) = (0, 0, false, false);
        currentGameTime = 0;
        scoreText.Value = "0";
    }

    int AreaOf(int index) => index - curPlaceData.data.start_beat_index;
    bool HasArea(int index) => AreaOf(index) >= 0 && AreaOf(index) < Areas.Length;

    /// <summary>A note that only goes on needs no stroke of its own: it lights up with the one before.</summary>
    bool IsHeld(int beat) => curPlaceData.data.mode == PlayMode.beatMode && HasArea(beat) && mpManager.CheckIsBieBeat(beat);

    /// <summary>Each mark of the metre wants its stroke; of the notes, those that begin something.</summary>
    int NeededStrokes =>
        curPlaceData.data.mode == PlayMode.beatMode ? mpManager.Strokes.Count(stroke => HasArea(stroke.Beat)) : Areas.Length;
    int CountedStrokes => Math.Max(tempoTimes, NeededStrokes);
    int Percent => 100 * rightPlaceNum / Math.Max(1, CountedStrokes);

    // Playing

    protected override void _BranchPlay()
    {
        if (!isAsking && curPlaceData != null) countIn.Start();
    }

    void Begin()
    {
        isPlaying = true;
        mpManager.Play();
    }

    protected override void _BranchPause()
    {
        isPlaying = false;
        countIn.Stop();
        mpManager.Pause();
    }

    protected override void OnFrame()
    {
        // The last sound rings on while the child reads its result.
        if (!isPlaying && !isAsking || currentGameTime >= totalGameTime + 1) return;
        currentGameTime += Time.Delta;
        totalTime += Time.Delta;
    }

    void OnDrumClick()
    {
        Get<AudioSource>().PlayOnce(drumClip);
        Tween.Kill(drum.Transform);
        drum.Transform.LocalScale = new(1.08f, 0.9f, 1);
        Tween.Scale(drum.Transform, 1, 0.2f).SetEase(Ease.OutBack);
        if (!isPlaying)
        {
            if (!isAsking) PanelManager.ShowToast(1, "同学，游戏还没开始哦~");
            return;
        }
        tempoTimes++;
        if (curPlaceData.data.mode == PlayMode.beatMode) mpManager.onBeatTap(); else mpManager.onTempoTap();
    }

    void OnBeat(int beat)
    {
        SceneObject listener = listeners.getChildren()[beat % listeners.getChildrenCount()];
        Tween.Complete(listener.Transform);
        Tween.MoveAnchoredY(listener.Rect, listener.Rect.AnchoredPosition.y + HopHeight, HopTime)
            .SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack);

        if (IsHeld(beat) && HasArea(beat - 1) && Areas[AreaOf(beat - 1)].real) Light(AreaOf(beat));
    }

    void OnTap(int result, int index)
    {
        if (result == 1 && isPlaying && HasArea(index) && index <= curPlaceData.data.end_beat_index)
        {
            rightPlaceNum++;
            Light(AreaOf(index));
            // After a late stroke the note may have gone on already.
            for (int held = index + 1; held <= mpManager.curBeatIndex && IsHeld(held); held++) Light(AreaOf(held));
        }
        scoreText.Value = string.Create(CultureInfo.InvariantCulture, $"{Percent}分");
    }

    void Light(int area)
    {
        Areas[area].real = true;
        if (area >= stave.Marks.Count) return;
        Image mark = stave.Marks[area];
        mark.Color = mark.Color.WithAlpha(0.5f);
        mark.Transform.LocalScale = new(0.4f, 0.4f, 1);
        Tween.Scale(mark.Transform, 1, 0.25f).SetEase(Ease.OutBack);
    }

    // The end of a question

    void GameOver()
    {
        log("GameOver");
        isPlaying = false;
        isAsking = true;
        CheckScore();
        showResult();
    }

    void CheckScore()
    {
        curPlaceData.percent = Percent;
        curPlaceData.isRight |= curPlaceData.data.pass_rate <= curPlaceData.percent;
        scoreText.Value = curPlaceData.percent.ToString(CultureInfo.InvariantCulture);
    }

    void showResult()
    {
        string colour = curPlaceData.isRight ? "green" : "red", strokes = tempoTimes > NeededStrokes ? "共敲击了" : "共需要敲击";
        new ResultPanel(-1, GoNext, AgainGame, curIndex == dataList.Length - 1 ? NextStep.None : NextStep.Question, default)
        {
            IsPassed = curPlaceData.isRight,
            Words = string.Create(
                CultureInfo.InvariantCulture,
                $"<color={colour}><size=40>{curPlaceData.percent}分</size></color>\n{strokes}{CountedStrokes}次,敲对了{rightPlaceNum}次"),
            GoOnText = "继续",
            Leave = Object.GetInParents<GameHost>() is { } host ? host.onBackClick : null,
        }.ShowWords("DialogPanel");
    }

    void AgainGame()
    {
        ResetData();
        BranchPlay();
    }

    /// <summary>Counts down on the next button, and presses it.</summary>
    public IEnumerator GameCountDown(int seconds, string label)
    {
        nextBtn.Object.Active = true;
        for (; seconds > 0; seconds--)
        {
            nextText.Value = string.Create(CultureInfo.InvariantCulture, $"{label}({seconds})");
            yield return Wait.Seconds(1);
        }
        GoNext();
    }

    public void GoNext()
    {
        if (curIndex == dataList.Length - 1)
        {
            onGameEnd();
            return;
        }
        goCustom(curIndex + 1);
        BranchPlay();
    }

    void onGameEnd() => _onResultCallback(0, dataList.Sum(question => question.percent), 0,
        dataList.Count(question => question.isRight), dataList.Length, 0, getResultData(), "", -1, 0);

    public string getResultData() => new JsonObject
    {
        ["total_time"] = totalTime,
        ["game_type"] = 17,
        ["game_id"] = mode == 0 ? baseData.game_id : "",
        ["mode"] = mode,
        // 0 stands for passed.
        ["resultArr"] = new JsonArray([.. dataList.Select(question => (JsonNode)(question.isRight ? 0 : 1))]),
    }.ToJsonString();
}
