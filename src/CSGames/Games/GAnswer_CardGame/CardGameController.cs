using System.Globalization;

namespace CSGames;

/// <summary>
/// Each card shows a topic and an answer. The child swipes it to the left when the answer is right and to the right when it is wrong.
/// In a lesson, cards that were judged wrongly show the right answer and come again, twice at most.
/// </summary>
public sealed class CardGameController : LittleGameBase
{
    public delegate void GameCallback(bool pass, int score);

    const string Folder = "GAnswer_CardGame/";
    const string KnownPicture = "konw";
    /// <summary>How far a finger must go, in pixels of the screen.</summary>
    const int SlidingDistance = 300;
    /// <summary>A finger that has gone further than this swipes.</summary>
    const int Tremor = 10;
    /// <summary>How far a card leans when the finger is beside its foot, in degrees.</summary>
    const int rotateSpeed = 30;
    const int MostPasses = 3;
    static readonly Color green = Color.Parse("#2FA873"), red = Color.Parse("#E4572E");
    static readonly Vector2 PileStep = new(5, 5);

    // Set by the template
    [TemplateField] UiRect rightGoal, wrongGoal;

    CardGameData gameData;
    /// <summary>What is still to be judged in this pass, the top card first.</summary>
    Queue<SceneObject> Card = [];
    readonly List<List<SceneObject>> card = [];
    readonly List<SceneObject> Custom = [];
    readonly Queue<SceneObject> CustomPre = [];
    /// <summary>Judged wrongly in this pass.</summary>
    readonly List<SceneObject> missed = [];
    /// <summary>Passes that are over in this level.</summary>
    int chance;
    float score, time, finalScore;
    int custom = 1, mistakes;
    bool isDrag = true, isEnterNextCustom, IsGame = true;
    /// <summary>A guide still lies or speaks over the cards.</summary>
    bool waitsForHost;
    /// <summary>A finger came down while cards could be judged; the tap that deals the next card is none.</summary>
    int? heldBy;
    Vector2 touchFirst, touchSecond;
    GameCallback gameCallback;

    SceneObject classPanel, workPanel;
    SceneObject leftImg, rightImg, mousePos;
    SceneObject promptText, promptImg;
    SceneObject cardTemplate, levelTemplate;
    Image scoreImg, scoreTens;
    Text clock, counter;
    Sprite[] digits;
    Sprite smile, tear, known, cardRight, cardWrong, cardNormal, tick, cross;

    public static CardGameController Create() => CreateHidden<CardGameController>(Folder + "Prefabs/GAnswer_CardGame");

    protected override void OnCreated()
    {
        SceneObject table = Object.getChildByName("BGImg");
        classPanel = table.getChildByName("class");
        workPanel = table.getChildByName("work");
        leftImg = table.getChildByName("leftImg");
        rightImg = table.getChildByName("rightImg");
        mousePos = table.getChildByName("mousePos");
        promptText = table.getChildByName("promptText");
        promptImg = table.getChildByName("promptImg");
        scoreImg = workPanel.getChildByName("ScoreBGImg/ScoreImg").Get<Image>();
        scoreTens = workPanel.getChildByName("ScoreBGImg/Tens").Get<Image>();
        clock = workPanel.getChildByName("TimeImg/Text").Get<Text>();
        counter = workPanel.getChildByName("CustomImg/Text").Get<Text>();
        promptImg.Get<Button>().Clicked.Add(NextCard);
        foreach (SceneObject hidden in (SceneObject[])[leftImg, rightImg, promptText, promptImg]) hidden.setVisible(false);

        cardTemplate = LittleGameAssetsTools.Load<SceneObject>(Folder + "Prefabs/card");
        levelTemplate = LittleGameAssetsTools.Load<SceneObject>(Folder + "Prefabs/CustomPre");
        digits = [.. Enumerable.Range(0, 10).Select(i => Picture(i.ToString(CultureInfo.InvariantCulture)))];
        (smile, tear, known) = (Picture("smileface_g"), Picture("tearface"), Picture(KnownPicture));
        (cardRight, cardWrong, cardNormal) = (Picture("card_correct"), Picture("card_incorrect"), Picture("card_nm"));
        (tick, cross) = (Picture("right"), Picture("wrong"));
    }

    static Sprite Picture(string name) => LittleGameAssetsTools.Load<Sprite>(Folder + "Sprites/" + name);

    // Material

    protected override void _InitData(JsonNode node)
    {
        waitsForHost = true;
        setData(node);
    }

    protected override void _BranchPlay() => waitsForHost = false;

    public void setData(JsonNode data)
    {
        IsGame = false;
        gameData = CardGameData.GetData(data);
        setup();
    }

    public void setMiniGameData(JsonNode data)
    {
        IsGame = true;
        gameData = CardGameData.GetGameData(data);
        setup();
    }

    public void RePlay()
    {
        log("RePlay");
        gameCallback = GameCall;
        gameCallback(true, (int)finalScore);
        setup();
    }

    void GameCall(bool pass, int score)
    {
        log(pass.ToString());
        log("////////");
        log(score.ToString(CultureInfo.InvariantCulture));
    }

    public void setup()
    {
        StopAllRoutines();
        Tween.Kill(this);
        foreach (SceneObject level in Custom) if (level != null) Destroy(level);
        Custom.Clear();
        CustomPre.Clear();
        card.Clear();
        missed.Clear();
        Card.Clear();
        (time, custom, chance, mistakes, isEnterNextCustom, isDrag) = (0, 1, 0, 0, false, true);
        foreach (SceneObject hidden in (SceneObject[])[leftImg, rightImg, promptText, promptImg]) hidden.setVisible(false);
        ShowScore(0);
        if (gameData.Count.Count == 0)
        {
            PanelManager.ShowToast(1, "还没有题目哦");
            return;
        }
        Init();
        StartRoutine(CardContents.LoadSource(gameData, card));
        InitCustom();
    }

    void Init()
    {
        bool isWork = gameData.Is_Work != 0;
        workPanel.setVisible(isWork);
        classPanel.setVisible(!isWork);
        SceneObject panel = isWork ? workPanel : classPanel;
        for (int i = 0; i < gameData.Count.Count; i++)
        {
            SceneObject level = Copy(levelTemplate, panel.Transform);
            level.setVisible(true);
            if (!isWork) level.Transform.SetFirst();
            Custom.Add(level);
            CustomPre.Enqueue(level);
            card.Add(Deal(level, gameData.Count[i], gameData.Status[i]));
        }
        TakePile(0);
    }

    List<SceneObject> Deal(SceneObject level, int count, List<string> status)
    {
        List<SceneObject> cards = [];
        // The last one lies on top, with its face up.
        for (int i = 0; i < count; i++)
        {
            SceneObject made = Copy(cardTemplate, level.Transform);
            CardTurnOver turn = made.Get<CardTurnOver>();
            turn.mCardState = i < count - 1 ? CardState.Back : CardState.Front;
            turn.mCardRoW = status[i] == "true" ? CardRoW.right : CardRoW.wrong;
            turn.Init();
            made.setVisible(true);
            made.Rect.AnchoredPosition += PileStep * (count - 1 - i);
            cards.Add(made);
        }
        return cards;
    }

    void TakePile(int level)
    {
        if (level < card.Count) Card = new(Enumerable.Reverse(card[level]));
    }

    void InitCustom()
    {
        for (int i = 1; i < Custom.Count; i++) Custom[i].setVisible(false);
        SlideIn();
        if (Card.Count > 0) ShowTheWay(Card.Peek().Transform);
    }

    /// <summary>The first card leans to one side and the other, as it can be swiped.</summary>
    void ShowTheWay(Transform top)
    {
        Tween Lean(float angle) =>
            Tween.Rotate(top, new Vector3(0, 0, angle), 0.35f).SetEase(Ease.InOutSine).Loops(2, LoopKind.ThereAndBack).SetId(this);
        Lean(9).SetDelay(0.9f).OnEnd(() => Lean(-9));
    }

    // Each frame

    protected override void OnFrame()
    {
        PutAt(mousePos, Touches.PointerPosition);
        if (Card.Count == 0) return;
        clock.Value = TimeFormat((int)time);
        counter.Value = $"{custom}/{CardsOfLevel}";
        if (waitsForHost) return;
        time += Time.Delta;
        Swipe();
    }

    int CardsOfLevel => CustomPre.Count > 0 ? CustomPre.Peek().Transform.ChildCount : 0;

    public static string TimeFormat(int seconds) => seconds < 61 ? $"{seconds:00}" : ClockText.Of(seconds).Replace(":", " : ");

    /// <summary>The root fills the screen.</summary>
    float UnitsPerPixel => Rect.Size.y / Platform.ScreenHeight;
    Vector2 OnTable(Vector2 screen) => (screen - new Vector2(Platform.ScreenWidth, Platform.ScreenHeight) / 2) * UnitsPerPixel;
    void PutAt(SceneObject o, Vector2 screen) => o.Rect.AnchoredPosition = OnTable(screen);
    bool IsOn(UiRect goal, Vector2 finger) => goal.LocalRect.Contains(OnTable(finger) - goal.AnchoredPosition);

    void Swipe()
    {
        // The finger that came last: a hand may rest on the edge of the screen.
        for (int i = 0; i < Touches.Count && isDrag; i++)
        {
            Touch finger = Touches.At(i);
            if (finger.Phase == TouchPhase.Began && !IsSwipedByAnother(finger.Id))
            {
                (touchFirst, heldBy) = (finger.Position, finger.Id);
                Tween.Kill(Card.Peek().Transform);
            }
            if (heldBy != finger.Id) continue;
            if (finger.Phase is TouchPhase.Ended or TouchPhase.Cancelled) Release(finger.Position, finger.Phase == TouchPhase.Ended);
            else Lean(finger.Position);
        }
    }

    /// <summary>A hand may also come to rest in the middle of a swipe. One that leans on the screen settles, and then hardly moves.</summary>
    bool IsSwipedByAnother(int id)
    {
        for (int i = 0; i < Touches.Count; i++)
        {
            Touch finger = Touches.At(i);
            if (finger.Id != heldBy || finger.Id == id) continue;
            bool isMoving = (finger.Delta * UnitsPerPixel).LengthSquared > 4;
            return Vector2.Distance(finger.Position, touchFirst) > (isMoving ? Tremor : SlidingDistance / 4);
        }
        return false;
    }

    /// <summary>The card leans after the finger about its foot, and the goal ahead grows.</summary>
    void Lean(Vector2 finger)
    {
        Transform top = Card.Peek().Transform;
        // A finger that only rests, wherever that is, does not move it.
        Vector2 way = finger - touchFirst;
        float height = finger.y - Platform.ScreenHeight / 2f - top.LocalPosition.y / UnitsPerPixel;
        float quarters = MathF.Atan2(MathF.Abs(way.x), MathF.Max(height, 1)) / (MathF.PI / 2);
        top.LocalEulerAngles = new Vector3(0, 0, -MathF.Sign(way.x) * quarters * rotateSpeed);
        Grow(rightGoal, way.x < -SlidingDistance);
        Grow(wrongGoal, way.x > SlidingDistance);
    }

    static void Grow(UiRect goal, bool isNear)
    {
        float size = isNear ? 1.18f : 1;
        goal.LocalScale = Vector3.Lerp(goal.LocalScale, new Vector3(size, size, 1), 0.25f);
    }

    void Release(Vector2 finger, bool counts)
    {
        heldBy = null;
        touchSecond = finger;
        float dx = touchFirst.x - touchSecond.x;
        touchFirst = touchSecond;
        rightGoal.LocalScale = wrongGoal.LocalScale = Vector3.one;
        if (!counts || MathF.Abs(dx) <= SlidingDistance)
        {
            // A tap on a goal judges nothing, but shows the way.
            int lean = MathF.Abs(dx) > Tremor ? 0 : IsOn(rightGoal, finger) ? 1 : IsOn(wrongGoal, finger) ? -1 : 0;
            if (lean != 0) Card.Peek().Transform.LocalEulerAngles = Vector3.zero;
            Tween way = Tween.Rotate(Card.Peek().Transform, new Vector3(0, 0, lean * 15), 0.3f).SetEase(Ease.OutBack).SetId(this);
            if (lean != 0) way.Loops(2, LoopKind.ThereAndBack);
            return;
        }
        isDrag = false;
        CardRoW said = dx > 0 ? CardRoW.right : CardRoW.wrong;
        bool isCorrect = Card.Peek().Get<CardTurnOver>().mCardRoW == said;
        ShowMarker(said == CardRoW.right ? leftImg : rightImg, isCorrect);
        if (isCorrect || IsGame) FlyOff(Card.Peek().Transform, -MathF.Sign(dx));
        if (isCorrect) IsAnswerTrue(); else IsAnawerFalse();
    }

    void ShowMarker(SceneObject marker, bool isCorrect)
    {
        marker.setSprite(isCorrect ? tick : cross, false);
        Pop(marker);
        After(1, () => marker.setVisible(false));
    }

    void Pop(SceneObject o)
    {
        o.setVisible(true);
        o.Transform.LocalScale = Vector3.zero;
        Tween.Scale(o.Transform, 1, 0.3f).SetEase(Ease.OutBack).SetId(this);
    }

    // Judged

    void IsAnswerTrue()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Right);
        ShowPrompt("回答正确！+1", green, smile);
        After(1, HidePrompt);
        Face(cardRight);
        ShowScore(score + 1);
        Hop(Card.Peek().Transform);
        After(1, ShowAnswerRightCardUI);
    }

    void IsAnawerFalse()
    {
        mistakes++;
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Wrong);
        ShowPrompt("回答错误！", red, tear);
        if (IsGame) After(1, HidePrompt);
        Face(cardWrong);
        Liveliness.Shake(Card.Peek().Transform).SetId(this);
        After(1, ShowAnswerWrongCardUI);
    }

    /// <summary>Just before the next card is dealt.</summary>
    void FlyOff(Transform top, float side) =>
        Tween.MoveLocal(top, new Vector3(side * 1000, 0, 0), 0.22f).By().SetDelay(0.76f).SetEase(Ease.InQuad).SetId(this);

    void Hop(Transform top) =>
        Tween.MoveLocal(top, new Vector3(0, 26, 0), 0.18f).By().SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack).SetId(this);

    void Face(Sprite background) => Card.Peek().Transform.Child(0).Get<Image>().Sprite = background;

    void ShowPrompt(string text, Color color, Sprite picture)
    {
        promptText.setVisible(true);
        Text words = promptText.GetInChildren<Text>();
        words.Value = text;
        words.Color = color;
        promptImg.Get<Image>().Sprite = picture;
        promptImg.getChildByName("Text").setVisible(picture == known);
        Pop(promptImg);
    }

    void HidePrompt()
    {
        promptText.setVisible(false);
        promptImg.setVisible(false);
    }

    void ShowAnswerWrongCardUI()
    {
        if (IsGame)
        {
            ShowAnswerRightCardUI();
            return;
        }
        ShowPrompt("正确答案提示", green, known);
        Transform top = Card.Peek().Transform;
        Tween.Rotate(top, Vector3.zero, 0.3f).SetId(this);
        Face(cardRight);
        ShowRightAnswer(top, true, 0.6f);
    }

    void ShowRightAnswer(Transform top, bool isShown, float seconds)
    {
        (Transform proposed, Transform right) = (top.Child(0).Child(1), top.Child(0).Child(2));
        // A quick child goes on while the answers still change places.
        Tween.Kill(proposed);
        Tween.Kill(right);
        Tween.Scale(proposed, isShown ? 0 : 1, seconds).SetId(this);
        Tween.Scale(right, isShown ? 1 : 0, seconds).SetId(this);
    }

    // Dealing on

    void ShowAnswerRightCardUI()
    {
        CountOn();
        Card.Dequeue().setVisible(false);
        DealOn();
    }

    /// <summary>The child has seen the right answer; the card goes below the pile and comes again.</summary>
    public void NextCard()
    {
        if (promptImg.Get<Image>().Sprite != known || Card.Count == 0) return;
        CountOn();
        HidePrompt();
        SceneObject top = Card.Peek();
        Face(cardNormal);
        top.Transform.LocalEulerAngles = Vector3.zero;
        ShowRightAnswer(top.Transform, false, 0.5f);
        top.Get<CardTurnOver>().Show(false);
        // What it plays ends.
        top.setVisible(false);
        top.Transform.SetFirst();
        top.setVisible(true);
        missed.Add(Card.Dequeue());
        DealOn();
    }

    void CountOn() { if (custom < CardsOfLevel) custom++; }

    void DealOn()
    {
        isDrag = true;
        JungleChance();
        NextCustom();
        if (Card.Count > 0) Card.Peek().Get<CardTurnOver>().StartFront();
    }

    /// <summary>At the end of a pass: once more with the cards that were judged wrongly, or on to the next level.</summary>
    void JungleChance()
    {
        if (Card.Count > 0) return;
        bool isPassed = score * 100 > gameData.Rate * CardsOfLevel;
        chance++;
        isEnterNextCustom = IsGame || isPassed || chance == MostPasses || missed.Count == 0;
        if (!isEnterNextCustom) Card = new(missed);
        missed.Clear();
    }

    void NextCustom()
    {
        if (!isEnterNextCustom) return;
        (isEnterNextCustom, chance, custom) = (false, 0, 1);
        Card.Clear();
        CustomPre.Dequeue().setVisible(false);
        if (CustomPre.Count == 0)
        {
            GameOver();
            return;
        }
        ShowScore(0);
        CustomPre.Peek().setVisible(true);
        TakePile(Custom.Count - CustomPre.Count);
        SlideIn();
    }

    void SlideIn()
    {
        if (CustomPre.Count == 0) return;
        UiRect pile = CustomPre.Peek().Rect;
        Tween.MoveAnchoredY(pile, pile.AnchoredPosition.y - 700, 0.45f).From().SetEase(Ease.OutBack).SetId(this);
    }

    void GameOver()
    {
        float secondsPerCard = time / gameData.Count[0];
        finalScore = score * (secondsPerCard > 30 ? 5 : secondsPerCard > 20 ? 8 : 10);
        log("Game Over!");
        EndQuestion(mistakes, null, (int)finalScore);
    }

    void ShowScore(float points)
    {
        score = points;
        scoreImg.Sprite = digits[(int)points % 10];
        scoreTens.Object.Active = points >= 10;
        scoreTens.Sprite = digits[(int)points / 10 % 10];
    }
}
