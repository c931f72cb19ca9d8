namespace CSGames;

/// <summary>
/// A piano has lost some of its groups of two and three black keys. They lie above; the child puts each into a gap of its size.
/// </summary>
public sealed partial class DragKeyboardGameLayer : LittleGameBase
{
    const int Three = 3;
    const string KeyKind = "key";
    /// <summary>From group to group in the upper row.</summary>
    const float Step = 200;
    /// <summary>The keyboard begins so far to the left of where it would be centred.</summary>
    const float Inset = 21;

    public SceneObject topKeyPrefab, keyboardObj, successObj;
    public Sprite threeKeySprite, twoKeySprite;
    public PlayBtnVoice audioBtn;

    DragKeyboard dragKeyboard;
    UiRect topKeyboardObj, bottomKeyboardObj, inside;
    Image bgImg;
    JsonNode[] questions = [];
    string audioPath = "";
    /// <summary>Of a group's width. All groups of a whole piano fit only when they are narrower.</summary>
    float narrowing = 1;

    protected override void OnCreated()
    {
        topKeyboardObj = Object.getChildByName("TopKeyboard").Rect;
        bottomKeyboardObj = Object.getChildByName("bottomKeyboard").Rect;
        inside = Object.getChildByName("Inside").Rect;
        bgImg = Object.getChildByName("Bg").Get<Image>();
        dragKeyboard = topKeyboardObj.Get<DragKeyboard>();
        dragKeyboard.OnGameResultCallBack = SetGameStutas;
        audioBtn.Get<Button>().Clicked.Add(PlayPrompt);
        UIEventListener.Get(successObj).onClick = _ => logError("播放音频  游戏结束");
    }

    protected override void OnEnabled() => Platform.MultiTouch = false;
    protected override void OnDisabled() => Platform.MultiTouch = true;

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Pools.Instance.DestroyPool(KeyKind);
    }

    protected override void _InitData(JsonNode node)
    {
        keyboardObj.Active = successObj.Active = false;
        JsonNode game = node.At("game_data").At(0);
        MaterialPicture.ShowBackdrop(game.Text("bgImg"), bgImg);
        questions = [.. game.At("material_data").At(0).Items()];
        if (questions.Length == 0) throw new InvalidDataException("The material has no keyboard to mend.");
        dragKeyboard.BeginRound();
        InitGameStatus(0);
    }

    protected override void _BranchPlay() => dragKeyboard.onPlayGameAction(true);
    protected override void _BranchPause() => dragKeyboard.onPlayGameAction(false);

    void PlayPrompt()
    {
        if (audioPath == "") return;
        audioBtn.Play();
        AudioManager.Instance.PlayMp3(audioPath, null, () => { if (audioBtn != null) audioBtn.Stop(); });
    }

    // Laying out

    void InitGameStatus(int index)
    {
        GameOver();
        audioPath = LessonUtil.URLtoLessonPath(questions[index].Text("audio"), false) ?? "";
        audioBtn.Object.Active = audioPath != "";
        int[] loose = [.. questions[index].At("options").Items().Select(size => size.AsInt())];
        (int Size, bool)[] groups = [.. questions[index].At("keyboard").Items().Select(group => (group.Int("name"), group.Int("show") == 1))];
        float widest = 2 * MathF.Max(loose.Sum(HalfWidth), groups.Sum(group => HalfWidth(group.Size)));
        narrowing = MathF.Min(1, (Rect.Size.x - 2 * Inset) / widest);
        InitTopKey(loose);
        InitBottomKey(groups);
        dragKeyboard.SetNextGame();
    }

    /// <summary>Takes all groups away.</summary>
    void GameOver()
    {
        dragKeyboard.resetDataAction();
        foreach (SceneObject key in topKeyboardObj.Object.GetChilds().Where(key => key.Active))
        {
            Tween.Kill(key.Transform);
            Pools.Instance.StoreObj(KeyKind, key);
        }
    }

    void InitTopKey(int[] sizes)
    {
        float step = MathF.Min(Step, topKeyboardObj.Size.x / sizes.Length), left = (topKeyboardObj.Size.x - step * (sizes.Length - 1)) / 2;
        for (int i = 0; i < sizes.Length; i++)
        {
            UiRect key = Lay("TopKey" + i, sizes[i]);
            key.AnchoredPosition = new Vector2(left + step * i, 0);
            dragKeyboard.OnkeyDeleCallBack(key.Object, key.AnchoredPosition, sizes[i]);
        }
    }

    void InitBottomKey((int Size, bool IsThere)[] groups)
    {
        float width = 0;
        for (int i = 1; i < groups.Length; i++) width += HalfWidth(groups[i - 1].Size) + HalfWidth(groups[i].Size);
        float x = (bottomKeyboardObj.Size.x - width * narrowing - Inset) / 2;
        float left = x, right = x;
        for (int i = 0; i < groups.Length; i++)
        {
            UiRect key = Lay("BottomKey" + i, groups[i].Size);
            if (i > 0) x += HalfWidth(groups[i - 1].Size) * narrowing + key.Size.x / 2;
            else left -= key.Size.x / 2;
            key.AnchoredPosition = new Vector2(x, key.Size.y / 2 - Rect.Size.y - topKeyboardObj.AnchoredPosition.y);
            right = x + key.Size.x / 2;
            if (groups[i].IsThere) continue;
            dragKeyboard.showBottomKeyAction(key.Object, key.AnchoredPosition, groups[i].Size);
            Pools.Instance.StoreObj(KeyKind, key.Object);
        }
        // The piano ends with its outermost groups, so that a gap there is a hole like the others.
        (inside.AnchoredPosition, inside.SizeDelta) = (new Vector2(left, 0), new Vector2(right - left, inside.Size.y));
    }

    static float HalfWidth(int size) => size == Three ? 95 : 72;

    UiRect Lay(string name, int size)
    {
        SceneObject key = Pools.Instance.GetGameObject(KeyKind, topKeyPrefab);
        Pools.Instance.SetObjectParent(key, topKeyboardObj);
        key.Name = name;
        key.Active = true;
        key.setSprite(size == Three ? threeKeySprite : twoKeySprite);
        key.Rect.SetSize(key.Rect.Size * new Vector2(narrowing, 1));
        return key.Rect;
    }

    // Results

    /// <summary>A question without a gap earns what the one before it earned.</summary>
    void SetGameStutas(int answered)
    {
        int stars = dragKeyboard.getStarNum;
        bool hasNext = answered < questions.Length;
        PostToServer(stars, hasNext ? () => InitGameStatus(answered) : GameOver, hasNext, stars);
    }

    void PostToServer(int stars, Action next, bool hasNext, int points) =>
        GameEnd(new GameResultInfo { getStar = stars, integral = points, nextQusetion = next, isCanNextQuestion = hasNext });
}
