namespace CSGames;

/// <summary>
/// Questions with several options. Each right answer lays a stone on the road, and ZAZE walks on to it; behind the last one stands
/// the house. Two games are played this way; they differ in how they report, and in how ZAZE is welcomed.
/// </summary>
public abstract partial class ZAZEGoHomeBase : LittleGameBase
{
    const int timeAddScore = 10;
    /// <summary>From so many stones on the road is longer than the screen, and is shown to its end first.</summary>
    const int LongRoad = 9;
    const float StartX = 185, LongRoadSpacing = 36;

    // Set by the template
    public List<Sprite> listSpriteZAZE = [], spriteHome = [];
    public AudioClip[] audioClipRightEffects = [];
    public Sprite padBgSprite, mobileBgSriet;
    public SpriteAnimation spriteAnimation;
    [TemplateField] QuestionBoard board;
    [TemplateField] Color rightColor, wrongColor, plainColor;

    protected ZAZEGoHomeJson curZAZEGoHomeData;
    protected ListSelect _curListSelect;
    /// <summary>Counted from 1; one more than there are questions when all are answered.</summary>
    protected int _curQueIndex = 1;
    protected int score;
    /// <summary>The last tap of each question: was it right?</summary>
    protected readonly Dictionary<int, Dictionary<bool, ListSelect>> dictQueList = [];
    /// <summary>What was made for this round: stones, options, flowers.</summary>
    protected readonly List<SceneObject> _listBuffer = [];
    protected SceneObject curOptionButton, buttonReplay;
    protected PlayBtnVoice replayBtnAni;
    protected SceneObject transZAZE, transHome;
    bool isFristStart, isQuestionCut;
    CanvasGroup inputGate;
    ScrollView scrollRoad;
    SceneObject buttonOptionCell, imageStone, transEffectFlower, transRedFlag, transScore, transMessage;

    protected int QuestionCount => curZAZEGoHomeData?.selectList?.Length ?? 0;

    // What differs

    /// <summary>Stars are counted by the wrong taps of a question.</summary>
    protected virtual void Missed() { }
    protected abstract void GoOn(Action next);
    protected abstract void WelcomeHome();
    protected virtual void PlayFanfare() { }
    protected abstract void Report();
    protected abstract int FlowerSpread { get; }
    protected abstract void ListenTo(SceneObject toggle, string address);

    // Setting up

    protected override void _InitData(JsonNode node)
    {
        log(node?.ToJsonString() ?? "");
        InitUI();
        curZAZEGoHomeData = ZAZEGoHomeJson.GetCreationCard(node) ?? throw new InvalidDataException("The questions cannot be read.");
        // Nobody could give an answer that is none of the options.
        curZAZEGoHomeData.selectList =
        [
            .. (curZAZEGoHomeData.selectList ?? []).Where(question => question.answer >= 0 && question.answer < question.options?.Length),
        ];
        if (QuestionCount == 0) throw new InvalidDataException("No question can be answered.");
        InitSetting();
        isFristStart = true;
        BranchPause();
    }

    protected virtual void InitUI()
    {
        inputGate = Object.GetOrAdd<CanvasGroup>();
        SceneObject area = Object.getChildByName("Background/GameArea"), widgets = Object.getChildByName("Background/PanelWidget");
        buttonOptionCell = area.getChildByName("PanelOptions/ButtonOptionCell");
        scrollRoad = area.getChildByName("PanelRoad").Get<ScrollView>();
        imageStone = scrollRoad.Viewport.Object.getChildByName("PanelStone");
        SceneObject road = scrollRoad.Content.Object, home = road.getChildByName("PanelHome");
        transZAZE = road.getChildByName("ZAZE");
        transHome = home.getChildByName("ImageHome");
        transEffectFlower = home.getChildByName("EffectFlower");
        transRedFlag = home.getChildByName("ImageRedFlag");
        buttonReplay = widgets.getChildByName("ButtonReplay");
        replayBtnAni = buttonReplay.Get<PlayBtnVoice>();
        transScore = widgets.getChildByName("PanelScore");
        transMessage = widgets.getChildByName("PanelMessage");
        if (road.Get<Image>() is Image picture) picture.Sprite = PlatformUtil._isIpad ? padBgSprite : mobileBgSriet;
    }

    void InitSetting()
    {
        StopMoving();
        ClearBuffer("");
        dictQueList.Clear();
        if (spriteAnimation == null) spriteAnimation = transZAZE.GetOrAdd<SpriteAnimation>();
        transRedFlag.Rect.SizeDelta = Vector2.zero;
        transZAZE.setVisible(true);
        foreach (SceneObject template in (SceneObject[])[imageStone, buttonOptionCell, transEffectFlower, transMessage])
            template.setVisible(false);
        transHome.Get<Image>().Sprite = spriteHome[0];
        ShowScore(0);
        _curQueIndex = 1;
        transZAZE.Transform.LocalPosition = new Vector3(StartX, transZAZE.Transform.LocalPosition.y);
        transZAZE.Transform.LocalScale = Vector3.one;
        Liveliness.Breathe(transZAZE.Transform);
        if (listSpriteZAZE.Count > 1)
        {
            spriteAnimation.frameRate = 20;
            spriteAnimation.isLoop = true;
            spriteAnimation.Init(listSpriteZAZE);
            spriteAnimation.Stop();
        }
        else logError("请确认ZAZE序列帧动画是否正确");
        Button replay = buttonReplay.Get<Button>();
        replay.Clicked.RemoveAll();
        replay.Clicked.Add(OnReplay);
        buttonReplay.setVisible(false);
        LayRoad();
        board.HideTitle(false);
        board.Say("出发啦！", false);
        board.Close();
    }

    /// <summary>The places of the stones, spread from ZAZE to the house. A long road grows with them.</summary>
    void LayRoad()
    {
        UiRect road = scrollRoad.Content;
        LineLayout places = road.Get<LineLayout>();
        bool isLong = QuestionCount >= LongRoad;
        places.Spacing = isLong ? LongRoadSpacing : 0;
        places.Enabled = road.Get<SizeFitter>().Enabled = true;
        for (int i = 1; i <= QuestionCount; i++)
        {
            SceneObject stone = Copy(imageStone, road);
            stone.Name = "Stone" + i;
            stone.Get<Image>().Color = new Color(1, 1, 1, 0);
            stone.setVisible(true);
            PushBuffer(stone);
        }
        if (isLong) road.Get<SizeFitter>().Width = true;
        else
        {
            road.Get<SizeFitter>().Width = false;
            road.SizeDelta = new Vector2(scrollRoad.Viewport.Size.x, road.SizeDelta.y);
        }
        Layout.RebuildNow(road);
        // From now on the stones fly, and nothing may put them back.
        places.Enabled = road.Get<SizeFitter>().Enabled = false;
        transZAZE.Transform.SetLast();
        scrollRoad.NormalizedPosition = Vector2.zero;
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        OpenInput(true);
        if (!isFristStart && isQuestionCut) PlayQuestion();
        isQuestionCut = false;
        if (!isFristStart) return;
        isFristStart = false;
        StartAnswer();
    }

    protected override void _BranchPause()
    {
        isQuestionCut |= replayBtnAni.isCanPlay;
        OpenInput(false);
        Silence();
    }

    protected override void _BranchBack()
    {
        StopMoving();
        ClearBuffer("");
        Silence();
        OpenInput(false);
        log("释放完毕");
    }

    protected override void OnLeft() => StopMoving();

    void OpenInput(bool isOpen) => inputGate.BlocksHits = inputGate.Interactable = isOpen;
    bool IsInputOpen => inputGate.BlocksHits;

    protected void Silence()
    {
        if (replayBtnAni != null) replayBtnAni.Stop();
        AudioManager.Instance.StopMp3();
    }

    /// <summary>Steps of the story that are still to come belong to the round that is over.</summary>
    void StopMoving()
    {
        StopAllRoutines();
        Tween.Kill(this);
        if (transZAZE == null) return;
        Tween.Kill(transZAZE.Transform);
        Tween.Kill(transRedFlag.Transform);
    }

    // On the road

    /// <summary>The stone comes out of the answer and falls into its place.</summary>
    void SpawnStone(int number, Action then)
    {
        SceneObject stone = GetInBufferByName("Stone" + number);
        Transform place = stone.Transform;
        Vector3 home = place.LocalPosition;
        if (stone.getChildByName("Place") is SceneObject free) free.setVisible(false);
        place.Position = curOptionButton.Transform.Position;
        stone.Get<Image>().Color = Color.white;
        Tween.PunchScale(place, new Vector3(0.25f, 0.25f, 0), 0.4f, 6).SetId(this);
        Tween.MoveLocal(place, home, 1).SetEase(Ease.InOutQuad).SetId(this).OnEnd(then);
    }

    void WalkOn()
    {
        ZAZEMoveFront();
        MoveMapViewPos();
        After(1.2f, () =>
        {
            buttonReplay.setVisible(!string.IsNullOrEmpty(curZAZEGoHomeData.selectList[_curQueIndex - 1].question));
            GoOn(ShowQueIndex);
        });
    }

    void ZAZEMoveFront()
    {
        WalkTo(GetInBufferByName("Stone" + (_curQueIndex - 1)).Transform.LocalPosition.x, () => spriteAnimation.Stop());
        Silence();
    }

    void WalkTo(float x, Action then)
    {
        Transform zaze = transZAZE.Transform;
        spriteAnimation.Play();
        zaze.SetLast();
        Tween.Kill(zaze);
        zaze.LocalScale = Vector3.one;
        Tween.MoveLocal(zaze, zaze.LocalPosition with { x = x }, 1).SetEase(Ease.InOutSine).OnEnd(() =>
        {
            Liveliness.Breathe(zaze);
            then();
        });
    }

    /// <summary>The view runs ahead: it is at the road's end when half the questions are answered.</summary>
    void MoveMapViewPos() => ScrollTo(MathF.Min(2f * (_curQueIndex - 1) / QuestionCount, 1), 1);

    // The end

    protected bool HasWrongAnswer => dictQueList.Values.Any(tap => tap.ContainsKey(false));

    void AnswerOver()
    {
        log("答题结束");
        ShowMessage("答题结束", plainColor);
        Silence();
        ZAZEGetHome();
        ScrollTo(1, 1);
        PlayFanfare();
        ShowSucceesEffect();
        After(2, Report);
    }

    void ZAZEGetHome()
    {
        Transform road = scrollRoad.Content;
        WalkTo(road.ToLocalPoint(transHome.Transform.Position).x - 2, () =>
        {
            spriteAnimation.Stop();
            transHome.Get<Image>().Sprite = spriteHome[1];
            Tween.PunchScale(transHome.Transform, new Vector3(0.06f, 0.06f, 0), 0.4f, 5);
            board.Say("到家啦！", buttonReplay.isVisible());
            WelcomeHome();
        });
    }

    void ShowSucceesEffect()
    {
        Tween.Size(transRedFlag.Rect, new Vector2(65, 160), 1).SetEase(Ease.OutBack).SetId(this);
        for (int i = 0; i < 2; i++)
        {
            SceneObject flower = Copy(transEffectFlower, transEffectFlower.Transform.Parent);
            Transform place = flower.Transform;
            flower.Name = "flower";
            place.LocalScale = Vector3.zero;
            place.LocalPosition -= new Vector3(RandomSource.Range(0, FlowerSpread), 0);
            flower.setVisible(true);
            Tween.Scale(place, 1, RandomSource.Range(1f, 2f)).Loops(-1);
            Tween.MoveLocal(place, place.LocalPosition with { y = 700 }, RandomSource.Range(1f, 2f)).SetEase(Ease.Linear).Loops(-1);
            PushBuffer(flower);
        }
    }

    // What is shown

    void ShowScore(int points)
    {
        score = points;
        Text text = transScore.GetInChildren<Text>();
        text.Value = points.ToString(System.Globalization.CultureInfo.InvariantCulture);
        if (points > 0) Tween.PunchScale(text.Transform, new Vector3(0.4f, 0.4f, 0), 0.4f, 5);
    }

    protected void ShowMessage(string text, Color color, float seconds = 3)
    {
        CanvasGroup group = transMessage.Get<CanvasGroup>();
        transMessage.setVisible(true);
        board.HideTitle(true);
        Tween.Kill(group);
        group.Alpha = 1;
        transMessage.Get<Image>().Color = color;
        transMessage.GetInChildren<Text>().Value = text;
        Tween.Fade(group, 0, seconds).SetEase(Ease.InCubic).OnEnd(() =>
        {
            transMessage.setVisible(false);
            board.HideTitle(false);
        });
    }

    // What was made

    void PushBuffer(SceneObject made) { if (!_listBuffer.Contains(made)) _listBuffer.Add(made); }

    /// <summary>Those whose name contains the word, or all.</summary>
    void ClearBuffer(string word)
    {
        foreach (SceneObject made in _listBuffer)
        {
            if (made == null || !made.Name.Contains(word)) continue;
            // Gone for the layouts at once.
            made.setVisible(false);
            Destroy(made);
        }
        _listBuffer.RemoveAll(made => made == null || made.Name.Contains(word));
    }

    protected SceneObject GetInBufferByName(string name) => _listBuffer.Find(made => made != null && made.Name == name);
}
