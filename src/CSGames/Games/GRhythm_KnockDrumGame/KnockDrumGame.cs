using System.Globalization;

namespace CSGames;

/// <summary>A score sounds and the child drums along, on each beat of the metre or on each note. What it strikes in time lights up in the picture.</summary>
public sealed class KnockDrumGame : LittleGameBase
{
    public enum PlayMode { beatMode, tampoMode }

    sealed class PlaceData
    {
        public string music_img = "", music_file = "", bgt = "";
        /// <summary>The first area stands for the first of these, in the units of the mode.</summary>
        public int start_beat_index, end_beat_index;
        /// <summary>In percent.</summary>
        public int pass_rate;
        public PlayMode mode;
        public Rect[] target_area = [];
        /// <summary>Areas struck in this attempt.</summary>
        public bool[] real = [];
        /// <summary>Once passed, a question stays so.</summary>
        public bool isRight;
        /// <summary>Of the last attempt, from 0 to 1.</summary>
        public float percent;
    }

    const float HopHeight = 22, HopTime = 0.16f;

    // Set by the template
    public MarkedPicture stave;
    public StrokePad pad;
    public Text scoreText;
    public Image drum;
    public SceneObject listeners;
    public AudioClip drumClip;

    PlaceData[] dataList = [];
    PlaceData curPlaceData;
    MusicPracticeManager mpManager;
    CountIn countIn;
    int curIndex, mode, rightPlaceNum, tempoTimes, bieBeat, nextBieBeatIndex;
    float totalTime;
    bool isPlaying, isAsking;

    protected override void OnCreated()
    {
        mpManager = Get<MusicPracticeManager>();
        countIn = new(this, Begin);
        pad.Down = _ => OnDrumClick();
        mpManager.onBeatCollisionCallback = OnBeat;
        mpManager.onBeatTapCallback = (result, beat) => OnTap(result, beat, beat == nextBieBeatIndex);
        mpManager.onTempoTapCallback = (result, mark) => OnTap(result, mark, false);
        mpManager.onTempoTapGameOverCallBack = GameOver;
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode questions = node is JsonArray ? node : node.At("game_data");
        mode = node is JsonArray ? 1 : 0;
        dataList = [.. questions.Items().Select(question => Read(question.At("material_data").At(0)))];
        totalTime = 0;
        if (dataList.Length > 0) goCustom(0);
        else PanelManager.ShowToast(1, node == null ? "数据为空。。" : "数据异常。。", Object);
    }

    static PlaceData Read(JsonNode material) => new()
    {
        music_img = material.Text("music_img"),
        music_file = material.Text("music_file"),
        bgt = material.Text("bgt"),
        start_beat_index = material.Int("start_beat_index"),
        end_beat_index = material.Int("end_beat_index"),
        pass_rate = material.Int("pass_rate"),
        mode = material.Text("play_mode") == "beat" ? PlayMode.beatMode : PlayMode.tampoMode,
        target_area =
        [
            .. material.At("target_area")
                .Items()
                .Select(area => new Rect(
                    (float)area.Number("x"),
                    (float)area.Number("y"),
                    (float)area.Number("width"),
                    (float)area.Number("height")))
        ],
    };

    void goCustom(int question)
    {
        curIndex = question;
        curPlaceData = dataList[question];
        stave.Show(curPlaceData.music_img, curPlaceData.target_area);
        mpManager.setData(curPlaceData.mode == PlayMode.beatMode ? CSAppScripts.PlayMode.BeatMode : CSAppScripts.PlayMode.TempoMode,
            curPlaceData.start_beat_index, curPlaceData.end_beat_index, LessonUtil.URLtoLessonPath(curPlaceData.bgt, false),
            LessonUtil.URLtoLessonPath(curPlaceData.music_file, false), true);
        ResetData();
    }

    void ResetData()
    {
        mpManager.Reset();
        curPlaceData.real = new bool[curPlaceData.target_area.Length];
        foreach (Image mark in stave.Marks) mark.Color = mark.Color.WithAlpha(0);
        (rightPlaceNum, tempoTimes, bieBeat, nextBieBeatIndex, isPlaying, isAsking) = (0, 0, 0, 0, false, false);
        ShowScore(0);
    }

    void ShowScore(float part) => scoreText.Value = ((int)(part * 100)).ToString(CultureInfo.InvariantCulture) + "分";

    // Playing

    protected override void _BranchPlay()
    {
        if (!isAsking) countIn.Start();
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
        if (isPlaying) totalTime += Time.Delta;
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
        if (curPlaceData.mode == PlayMode.beatMode) mpManager.onBeatTap(); else mpManager.onTempoTap();
    }

    void OnBeat(int beat)
    {
        SceneObject listener = listeners.getChildren()[beat % listeners.getChildrenCount()];
        Tween.Complete(listener.Transform);
        Tween.MoveAnchoredY(listener.Rect, listener.Rect.AnchoredPosition.y + HopHeight, HopTime).SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack);

        int area = beat - curPlaceData.start_beat_index;
        if (area < 0 || area >= curPlaceData.real.Length) return;
        // A note that only goes on needs no stroke of its own.
        if (beat == nextBieBeatIndex && area > 0 && curPlaceData.real[area - 1]) Light(area);
        if (!mpManager.CheckIsBieBeat(beat + 1)) return;
        nextBieBeatIndex = beat + 1;
        bieBeat++;
    }

    void OnTap(int result, int index, bool isTied)
    {
        int area = index - curPlaceData.start_beat_index;
        if (result == 1 && isPlaying && !isTied && area >= 0 && area < curPlaceData.real.Length
            && index <= curPlaceData.end_beat_index && !curPlaceData.real[area])
        {
            Light(area);
            rightPlaceNum++;
        }
        ShowScore(rightPlaceNum / (float)Math.Max(1, Math.Max(curPlaceData.real.Length, tempoTimes)));
    }

    void Light(int area)
    {
        curPlaceData.real[area] = true;
        if (area >= stave.Marks.Count) return;
        Image mark = stave.Marks[area];
        mark.Color = mark.Color.WithAlpha(1);
        mark.Transform.LocalScale = new(0.4f, 0.4f, 1);
        Tween.Scale(mark.Transform, 1, 0.25f).SetEase(Ease.OutBack);
    }

    // The end of a question

    void GameOver()
    {
        isPlaying = false;
        isAsking = true;
        int needed = Math.Max(0, curPlaceData.real.Length - bieBeat), counted = Math.Max(tempoTimes, needed);
        curPlaceData.percent = rightPlaceNum / (float)Math.Max(1, counted);
        curPlaceData.isRight |= curPlaceData.pass_rate * 0.01 <= curPlaceData.percent;
        ShowScore(curPlaceData.percent);

        string colour = curPlaceData.isRight ? "green" : "red", strokes = tempoTimes > needed ? "共敲击了" : "共需要敲击";
        PanelManager.ShowPanel("DialogPanel", null, new Dictionary<object, object>
        {
            [1] = curPlaceData.isRight ? 1 : 2,
            [2] = string.Create(
                CultureInfo.InvariantCulture,
                $"<color={colour}><size=40>{(int)(curPlaceData.percent * 100)}分</size></color>\n{strokes}{counted}次,敲对了{rightPlaceNum}次"),
            [3] = "继续",
            [4] = "再来一次",
            [5] = (Action<int>)(choice =>
            {
                PanelManager.PopPanel();
                if (choice == 2) AgainGame(); else GoNext();
            }),
        });
    }

    void AgainGame()
    {
        ResetData();
        BranchPlay();
    }

    void GoNext()
    {
        if (curIndex == dataList.Length - 1)
        {
            onGameEnd();
            return;
        }
        goCustom(curIndex + 1);
        BranchPlay();
    }

    void onGameEnd() => _onResultCallback(0, dataList.Sum(question => (int)(question.percent * 100)), 0,
        dataList.Count(question => question.isRight), dataList.Length, 0, new JsonObject
        {
            ["total_time"] = totalTime,
            ["game_type"] = baseData.game_Type,
            ["game_id"] = baseData.game_id,
            ["mode"] = mode,
            // 0 stands for passed.
            ["resultArr"] = new JsonArray([.. dataList.Select(question => (JsonNode)(question.isRight ? 0 : 1))]),
        }.ToJsonString(), "", -1, 0);
}
