using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>The material of the fruit kitchen. Each note value has a fruit.</summary>
public sealed class RhythmFruitGameJsonData
{
    public string bgMusicUrl = "", bgtUrl = "", showLyric = "", showNote = "", instrument = "", peachUrl = "";
    public string pearUrl = "", cherry_1Url = "", cherry_2Url = "", grapeUrl = "", wholeUrl = "";
}

/// <summary>
/// The fruit kitchen: fruit comes along a belt in the rhythm of a song, and who taps in time catches it, for the juice of a bee or for
/// a basket.
/// </summary>
public sealed class GRhythm_RhythmFruitGame : StripTapGame
{
    const string Folder = "GRhythm_RhythmFruitGame/Prefabs/RhythmFruitGame/", FruitPool = "FruitGameBeatNote", RestPool = "FruitGameMonster";
    const float baseBeatWidth = 110, UsualCursor = 545, CursorOfBelt = 497, NodeHeight = 143, BeltStep = 80, StemWidth = 4;
    const float EmptyBottle = 0.2f, FullBottle = 1;
    const int BasketGame = 95, CatchesForFruit = 2;

    [TemplateField] SceneObject lanzi, belt, strawFull, water;
    [TemplateField] SceneObject bottlePos, flyPos, drinkPos, dropDownPos_1, dropDownPos_2, dropUpPos;
    [TemplateField] SceneObject light, mark, hint;
    /// <summary>Offers a way on when the recording is gone.</summary>
    [TemplateField] SceneObject endPanel;
    [TemplateField] ClipPlayer beeAnim;
    [TemplateField] SceneObject[] basketFruits = [];
    /// <summary>Behind the bottle and behind the basket.</summary>
    [TemplateField] Sprite[] backgrounds = [];
    [TemplateField] Image background;
    /// <summary>Whole, half and all shorter notes.</summary>
    [TemplateField] Sprite[] notePictures = [];
    [TemplateField] AudioClip beeSpeak, drinkSound, failBeeSpeak;

    RhythmFruitGameJsonData jsonData = new();
    SceneObject fruitPre, beatNotePre;
    PerformanceRecorder recorder;
    int passRate, gameType, gameIndex;
    string isBeatNote = "";
    float cursorOffset = CursorOfBelt, conveyorSpace, scaleY;

    bool HasBasket => gameType == BasketGame;

    protected override void OnCreated()
    {
        base.OnCreated();
        ObjectPool.getInstance().createPool(FruitPool, 10, Template("RhythmFruitGameBeatNote"));
        fruitPre = Template("FruitPre");
        beatNotePre = Template("BeatNote");
        recorder = PerformanceRecorder.On(this, new RecordingOptions(base._BranchPlay)
        {
            LookEvery = 2,
            Looks = 5,
            StartsAtConsent = true,
            AsksInShow = false,
            EndsAfterFailedUpload = true,
            FileMissing = () => endPanel.Active = true,
        });
    }

    static SceneObject Template(string name) => LittleGameAssetsTools.Load<SceneObject>(Folder + name);
    static string Local(string url) => LessonUtil.URLtoLessonPath(url, false);

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode game = node.At("game_data").At(0), material = game.At("material_data").At(0);
        passRate = node.Int("passRate");
        bool isDog = false;
        if (material != null)
        {
            gameType = game.Int("game_type");
            jsonData = new()
            {
                bgMusicUrl = material.Text("bgMusic"),
                bgtUrl = material.Text("bgt"),
                showLyric = material.Text("showLyric"),
                showNote = material.Text("showNote"),
                peachUrl = material.Text("peach"),
                pearUrl = material.Text("pear"),
                cherry_1Url = material.Text("cherry1"),
                cherry_2Url = material.Text("cherry2"),
                grapeUrl = material.Text("grape"),
            };
            isBeatNote = material.Text("isBeatNote");
            isDog = material.Flag("emptyIsDog");
            cursorOffset = (float)material.Number("cursorOffset") is var given && given == 0 ? UsualCursor : given;
            // Not again when the child plays again.
            opening = ++gameIndex == 1 ? Local(material.Text("startMusic")) : "";
        }
        conveyorSpace = cursorOffset - CursorOfBelt;
        ObjectPool.getInstance().createPool(RestPool, 10, Template(isDog ? "RhythmFruitGameMonster" : "RhythmFruitGameMonster2"));
        InitGameData();
        LayStrip(Local(jsonData.bgtUrl), Local(jsonData.bgMusicUrl), 140, cursorOffset, jsonData.showLyric == "1", jsonData.showNote == "1");
        scaleY = (FullBottle - EmptyBottle) / Math.Max(1, allBeatCount);
        recorder.Reset(material.Flag("is_have_record"), () =>
        {
            rightCount = allBeatCount;
            SubmitResult();
        });
    }

    void InitGameData()
    {
        foreach (SceneObject place in (SceneObject[])[dropDownPos_2, dropUpPos])
            foreach (SceneObject left in place.getChildren()) left.Recycle();
        background.Sprite = backgrounds[HasBasket ? 1 : 0];
        bottlePos.Active = !HasBasket;
        lanzi.Active = HasBasket;
        light.Active = endPanel.Active = false;
        foreach (SceneObject fruit in basketFruits) fruit.Active = false;
        Tween.Kill(water.Transform);
        Tween.Kill(flyPos.Transform);
        water.Transform.LocalScale = new Vector3(1, EmptyBottle, 1);
        strawFull.Transform.LocalScale = new Vector3(1, 0, 1);
        flyPos.Transform.LocalPosition = Vector3.zero;
        hint.Active = true;
        mark.Rect.AnchoredPosition = mark.Rect.AnchoredPosition with { x = cursorOffset };
        Feel("");
    }

    protected override void _BranchPlay() => recorder.RequestPlay();
    protected override void _BranchBack() => gameIndex = 0;
    protected override void SetMoving(bool isMoving) => beeAnim.Speed = isMoving ? 1 : 0;

    /// <summary>The bee shows one thing at a time; nothing: it hovers.</summary>
    void Feel(string flag)
    {
        foreach (string name in (string[])["isDrink", "isFail", "isWin"]) beeAnim.SetFlag(name, name == flag);
    }

    // Beats

    protected override SceneObject MakeNode(in BeatRender beat)
    {
        SceneObject node = Object.clone<SceneObject>(true, beat.isEmpty == 1 ? RestPool : FruitPool);
        node.Rect.Pivot = Vector2.zero;
        node.Rect.AnchoredPosition = new Vector2(-node.Rect.Size.x / 2, NodeHeight);
        if (beat.isEmpty == 1) return node;

        node.Get<Image>().Enabled = true;
        BeatRender[] all = mnLayer.getTrackRender(0).beatRenderArr;
        int index = beat.beatRenderIndex;
        bool goesOn = index > 0 && AreBeamed(all[index - 1], beat), isContinued = index + 1 < all.Length && AreBeamed(beat, all[index + 1]);
        string address = beat.duration switch
        {
            2 => jsonData.peachUrl,
            4 => jsonData.pearUrl,
            8 => goesOn ? jsonData.cherry_2Url : jsonData.cherry_1Url,
            16 => jsonData.grapeUrl,
            1 => jsonData.wholeUrl,
            _ => null
        };
        if (address == null) log("没有音符对应图片");
        else if (address != "") ImageLoader.Instance.LoadImage(Local(address), node.Get<Image>());
        if (isBeatNote != "false") Write(node, beat, goesOn ? all[index - 1].beatWidth / 2 : 0, isContinued ? beat.beatWidth / 2 : 0);
        return node;
    }

    static bool AreBeamed(in BeatRender first, in BeatRender second) =>
        first.isEmpty != 1 && second.isEmpty != 1 && first.duration >= 8 && second.duration >= 8 && first.groupNum == second.groupNum;

    /// <summary>The note below its fruit. Its beams reach half way to those beside it.</summary>
    void Write(SceneObject node, in BeatRender beat, float left, float right)
    {
        SceneObject note = Copy(beatNotePre, node.Transform);
        Image picture = note.Get<Image>();
        picture.Sprite = notePictures[beat.duration switch { 1 => 0, 2 => 1, _ => 2 }];
        picture.SetNativeSize();
        foreach ((string name, float width) in (ReadOnlySpan<(string, float)>)[("Left", left), ("Right", right)])
            for (int beam = 1; beam <= 2; beam++)
            {
                SceneObject bar = note.getChildByName(name + beam);
                bar.Active = width > 0 && beat.duration >= (beam == 1 ? 8 : 16);
                bar.setContentSizeX(width + StemWidth);
            }
        note.getChildByName("Flag").Active = left + right == 0 && beat.duration >= 8;
    }

    /// <summary>As long as the fruit is on the mark, at its own speed.</summary>
    protected override float WindowOf(in BeatRender beat) =>
        (conveyorSpace > 50 ? conveyorSpace + baseBeatWidth : baseBeatWidth) * beat.beatTime / beat.beatWidth;

    protected override void OnFrame()
    {
        base.OnFrame();
        belt.setPositionX(mnLayer.getCurOffset().x % BeltStep);
    }

    protected override void Catch(SceneObject node)
    {
        hint.Active = false;
        SceneObject fruit = TakeOff(node, dropDownPos_2);
        Feel("isWin");
        Tween.Scale(fruit.Transform, HasBasket ? 0.5f : 0.2f, 0.5f);
        Tween.Move(fruit.Transform, dropDownPos_1.Transform.Position, 0.3f).SetEase(Ease.Linear).OnEnd(() =>
            Tween.MoveLocal(fruit.Transform, Vector3.zero, 0.2f).SetEase(Ease.Linear).OnEnd(() => Land(fruit)));
        if (HasBasket) SetFruitActive();
    }

    void Land(SceneObject fruit)
    {
        fruit.Recycle();
        Feel("");
        float level = Math.Min(FullBottle, EmptyBottle + rightCount * scaleY);
        Tween.Scale(water.Transform, new Vector3(1, level, 1), 0.2f);
    }

    /// <summary>Every second catch is seen in the basket.</summary>
    void SetFruitActive()
    {
        if (rightCount % CatchesForFruit == 1 && rightCount / CatchesForFruit < basketFruits.Length) basketFruits[rightCount / CatchesForFruit].Active = true;
        Tween.Kill(light);
        light.Active = true;
        Tween.Delay(0.2f, () => light.Active = false, light);
    }

    protected override void Miss(SceneObject node)
    {
        SceneObject fruit = TakeOff(node, dropUpPos);
        Feel("isFail");
        Tween.MoveLocal(fruit.Transform, Vector3.zero, 0.5f).SetEase(Ease.Linear).OnEnd(() =>
        {
            fruit.Recycle();
            Feel("");
        });
    }

    /// <summary>A fruit leaves the belt; its note travels on.</summary>
    SceneObject TakeOff(SceneObject node, SceneObject goal)
    {
        Image picture = node.Get<Image>();
        SceneObject fruit = fruitPre.Spawn(goal.Transform);
        fruit.Get<Image>().Sprite = picture.Sprite;
        fruit.Transform.Position = node.Transform.ToWorldPoint(node.Rect.Size / 2);
        fruit.Transform.LocalScale = Vector3.one;
        picture.Enabled = false;
        return fruit;
    }

    // The end

    protected override void EndRound()
    {
        if (rightCount == 0 || HasBasket) CallLater(ShowResult, 1);
        else CallLater(Drink, 0.6f);
    }

    /// <summary>The bee drinks what was pressed.</summary>
    void Drink()
    {
        Feel("isDrink");
        Tween.Move(flyPos.Transform, drinkPos.Transform.Position, 0.5f).SetEase(Ease.Linear).OnEnd(() =>
        {
            Tween.Scale(strawFull.Transform, Vector3.one, 0.2f);
            Get<AudioSource>().PlayOnce(drinkSound);
            Tween.Scale(water.Transform, new Vector3(1, EmptyBottle, 1), 1).SetEase(Ease.Linear).OnEnd(() =>
            {
                Feel("isWin");
                Get<AudioSource>().PlayOnce(beeSpeak);
                CallLater(ShowResult, 0.6f);
            });
        });
    }

    void ShowResult() => recorder.Finish(SubmitResult);

    public void OnAgain() => onReplayCallback?.Invoke();

    public void OnContinue()
    {
        gameIndex = 0;
        _onResultCallback(0, 0, 0, 0, 0, 6, "", "", -1, 0);
    }

    void SubmitResult()
    {
        int stars = StarsFor(correctRate);
        bool isPassed = allBeatCount > 0 && rightCount * 100f / allBeatCount >= passRate;
        if (rightCount == 0) Get<AudioSource>().PlayOnce(failBeeSpeak);
        GameEnd(new GameResultInfo
        {
            isCanNext = false,
            isPostToServer = true,
            isShowDefaultPanel = false,
            showIntegralTime = showIntegralTime,
            passCut = isPassed ? 0 : 1,
            postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
            mode = ApplicationData.Instance.isChallenge ? 10 : 0,
            getStar = stars,
            integral = stars,
            status = 0,
        });
    }
}
