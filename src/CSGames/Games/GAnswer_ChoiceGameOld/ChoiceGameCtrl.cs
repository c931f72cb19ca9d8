namespace CSGames;

/// <summary>
/// Questions with two to four options. The child carries an option to the space ship; a wrong one comes back and the same question stays,
/// or, in the linear mode, the next one follows.
/// </summary>
public sealed partial class ChoiceGameCtrl : LittleGameBase
{
    const string Folder = "GAnswer_ChoiceGameOld/Prefabs/Prefabs/";
    const string FirstEnter = "isFirstEnterChoiceGame";

    public static ChoiceGameCtrl instance;

    // Set by the template
    /// <summary>The linear mode.</summary>
    public bool isGame;
    /// <summary>Shows the guide video.</summary>
    public Button btn;
    public SceneObject RightUI, WrongUI, LeftImg, RightImg;
    public ChoiceGameResponse ResponseArea;
    public Image BGImg;
    public Companion companion;
    /// <summary>Says how many chances are left.</summary>
    public Text chanceText;

    public ChoiceGameData gameData;
    readonly ResultDataClass result = new() { game_type = 8 };
    /// <summary>All questions, and those still open; the first of these is on the stage.</summary>
    public readonly List<SceneObject> Choice = [];
    public readonly Queue<SceneObject> Games = [];
    /// <summary>Options may be dropped.</summary>
    [NotCopied] public bool isDrag = true;
    public bool isPause => IsPaused;
    [NotCopied] public int RightCount, choiceQusetionCount = 1, audioTag;
    float timer;
    [NotCopied] public int finalScore;
    string guideVideo = "", medalUrl = "";
    /// <summary>Of the material, with those that are not played.</summary>
    int entryCount, firstEntry;
    [NotCopied] public readonly Random rm = new(RandomSource.Range(0, int.MaxValue));
    JsonNode curJsonNode;
    public AudioSource audio;
    public AudioClip rightClip, wrongClip, onechanceClip, twochanceClip;
    SceneObject ChoicePre;

    public ChoiceGameState Open => Games.Count > 0 ? Games.Peek().Get<ChoiceGameState>() : null;

    public static ChoiceGameCtrl Create() => CreateHidden<ChoiceGameCtrl>(Folder + "GAnswer_ChoiceGameOld");

    protected override void OnCreated()
    {
        instance = this;
        ChoicePre = LittleGameAssetsTools.Load<SceneObject>(Folder + "ChoicePre");
        audio = Get<AudioSource>();
        AudioClip Clip(string name) => MainAssetsManager.Load<AudioClip>("Audios/" + name);
        (rightClip, wrongClip, onechanceClip, twochanceClip) = (Clip("Right"), Clip("Wrong"), Clip("onechance"), Clip("twochance"));
    }

    protected override void OnFirstFrame()
    {
        btn.Clicked.Add(VideoRePlay);
        if (!Preferences.Has(FirstEnter)) Preferences.Set(FirstEnter, 1);
    }

    protected override void OnEnabled() => Platform.MultiTouch = false;
    protected override void OnDisabled() => Platform.MultiTouch = true;

    protected override void _InitData(JsonNode node)
    {
        if (baseData.inMiniGame) setGameData(node); else setData(node);
    }

    protected override void _BranchPlay() => SetIsPause(false);
    protected override void _BranchPause() => SetIsPause(true);

    /// <summary>Points for each right answer of the linear mode.</summary>
    public int Factor => TimeFactor(timer / Choice.Count);

    public void ReStart() => SetIsPause(false);
    public void Pause() => SetIsPause(true);

    public void SetIsPause(bool isPaused)
    {
        IsPaused = isPaused;
        if (choiceGameAud.instance is choiceGameAud voice) voice.PlayStatusChanged();
    }

    // Setting up

    /// <summary>From a lesson: an object that holds the questions.</summary>
    public void setData(JsonNode node)
    {
        reset();
        GetData(node);
        InitGame();
    }

    /// <summary>From the list of mini-games: the questions themselves.</summary>
    public void setGameData(JsonNode node)
    {
        reset();
        GetGameData(node);
        InitGame();
    }

    public void RePlay()
    {
        if (baseData.inMiniGame) setGameData(curJsonNode); else setData(curJsonNode);
    }

    void GetData(JsonNode node)
    {
        medalUrl = node.At("game_data").At(0).Text("medal_url");
        Read(node, node.At("game_data"), node.Int("rate"));
    }

    void GetGameData(JsonNode node) => Read(node, node is JsonArray ? node : node.At("game_data"), 0);

    void Read(JsonNode node, JsonNode entries, int rate)
    {
        curJsonNode = node;
        guideVideo = guide_video_url;
        btn.Object.setVisible(guideVideo != "");
        gameData = new ChoiceGameData { Rate = rate };
        (entryCount, firstEntry) = (0, choiceGameGoOnIndex);
        foreach (JsonNode entry in entries.Items())
        {
            int place = entryCount++;
            if (place >= firstEntry && !gameData.Add(entry.At("material_data").At(0), place))
                logError("A question without a right answer among two to four options is left out.");
        }
        log(gameData.Answer.Count.ToString(System.Globalization.CultureInfo.InvariantCulture));
    }

    void InitGame()
    {
        for (int i = 0; i < gameData.Answer.Count; i++)
        {
            SceneObject made = Copy(ChoicePre, BGImg.Transform);
            made.Transform.SiblingIndex = 1;
            made.Get<ChoiceGameState>().ParseData(gameData, i);
            made.setVisible(false);
            Choice.Add(made);
            Games.Enqueue(made);
        }
        logError($"从第几个题开始的，choiceGameGoOnIndex：{choiceGameGoOnIndex} ");
        if (Games.Count > 0) Games.Peek().setVisible(true);
        else PanelManager.ShowToast(1, "还没有题目哦");
    }

    public void reset()
    {
        SetIsPause(true);
        DropWaits();
        (isDrag, choiceQusetionCount) = (true, 1);
        HideVerdict();
        ResponseArea.Rest();
        foreach (SceneObject question in Choice)
        {
            question.setVisible(false);
            Destroy(question);
        }
        foreach (ChoiceGameDrag left in BGImg.Object.GetAllInChildren<ChoiceGameDrag>()) Destroy(left.Object);
        clearData();
    }

    void clearData()
    {
        Choice.Clear();
        Games.Clear();
        gameData = null;
        (timer, RightCount) = (0, 0);
    }

    protected override void OnFrame()
    {
        if (Games.Count == 0) return;
        if (!IsPaused) timer += Time.Delta;
        if (Keys.WentDown("V")) ChoosePause(true);
        if (Keys.WentDown("B")) ChoosePause(false);
    }

    void ChoosePause(bool isPaused)
    {
        if (IsRoundOver) return;
        Choose(!isPaused);
        SetIsPause(isPaused);
    }

    public void ShowVerdict(bool isRight)
    {
        SceneObject sign = isRight ? RightUI : WrongUI;
        sign.setVisible(true);
        sign.Transform.LocalScale = Vector3.zero;
        Tween.Scale(sign.Transform, 1, 0.3f).SetEase(Ease.OutBack);
        LeftImg.setVisible(false);
        RightImg.setVisible(false);
        if (isRight) companion.Cheer(); else companion.Wonder();
    }

    public void HideVerdict()
    {
        RightUI.setVisible(false);
        WrongUI.setVisible(false);
        LeftImg.setVisible(true);
        RightImg.setVisible(true);
    }

    public void Say(string text)
    {
        SceneObject pill = chanceText.Transform.Parent.Object;
        chanceText.Value = text;
        pill.setVisible(true);
        Tween.Kill(pill.Transform);
        pill.Transform.LocalScale = Vector3.zero;
        new TweenSequence().Append(Tween.Scale(pill.Transform, 1, 0.3f).SetEase(Ease.OutBack))
            .Wait(1.6f).Append(Tween.Scale(pill.Transform, 0, 0.2f));
    }

    public void VideoRePlay() => PlayGuideVideo(guideVideo, playsOn: true);

    public static string URLtoLessonPath(string url, bool isMp4) => LessonUtil.URLtoLessonPath(url, isMp4);
}
