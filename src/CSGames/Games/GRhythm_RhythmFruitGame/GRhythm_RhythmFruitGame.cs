/*
 * Runs a tap-along song in which fruit rides a scrolling strip and a tap inside the catch zone
 * sends it to a bottle or a basket. _InitData reads the material, then NewRound lays the strip.
 * StripTapGame's overrides do the rest: MakeNode dresses a beat, PassingTime gives the catch
 * window, SetPoolObjPosition shows a catch and Miss a failure. rightCount and allBeatCount feed
 * the water level and the pass mark, rightCount also the basket. EndRound plays the drinking and
 * then submits, unless the recorder does the submitting. The layout depends on cursorOffset, so
 * the material has to be read before a strip is laid.
 */
using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>The material of the fruit kitchen. Each note value has a fruit.</summary>
public sealed class RhythmFruitGameJsonData
{
    /// <summary>
    /// An empty fruit address makes MakeNode load no picture. showLyric and showNote are on only at
    /// "1".
    /// </summary>
    public string bgMusicUrl = "", bgtUrl = "", showLyric = "", showNote = "", instrument = "", peachUrl = "";
    public string pearUrl = "", cherry_1Url = "", cherry_2Url = "", grapeUrl = "", wholeUrl = "";
}

/// <summary>
/// The fruit kitchen: fruit comes along a belt in the rhythm of a song, and who taps in time catches it, for the juice of a bee or for
/// a basket.
/// </summary>
public sealed class GRhythm_RhythmFruitGame : StripTapGame
{
    const string Folder = "GRhythm_RhythmFruitGame/Prefabs/RhythmFruitGame/",
        FruitPool = "FruitGameBeatNote", RestPool = "FruitGameMonster";
    /// <summary>
    /// UsualCursor replaces a cursorOffset of 0. conveyorSpace is measured from CursorOfBelt, so
    /// the usual cursor gives 545 - 497 = 48.
    /// </summary>
    const float baseBeatWidth = 110, UsualCursor = 545, CursorOfBelt = 497, BeltStep = 80;
    /// <summary>Where fruit stands on the strip, and the two kinds of sleepers.</summary>
    const float FruitHeight = 143, DogHeight = 104, SleeperHeight = 130, NoteHeight = -188;
    /// <summary>
    /// Vertical scales of the water. A round starts at 0.2, and scaleY shares the other 0.8 among
    /// the beats.
    /// </summary>
    const float EmptyBottle = 0.2f, FullBottle = 1;
    const int BasketGame = 95, CatchesForFruit = 2;

    [TemplateField] SceneObject lanzi, belt, strawFull, water;
    [TemplateField] SceneObject bottlePos, flyPos, drinkPos, dropDownPos_1, dropDownPos_2, dropUpPos;
    [TemplateField] SceneObject light, hint, catcher;
    /// <summary>Offers a way on when the recording is gone.</summary>
    [TemplateField] SceneObject endPanel;
    [TemplateField] ClipPlayer beeAnim;
    [TemplateField] SceneObject[] basketFruits = [];
    /// <summary>Behind the bottle and behind the basket.</summary>
    [TemplateField] Sprite[] backgrounds = [];
    [TemplateField] Image background;
    /// <summary>By <see cref="NotePicture"/>.</summary>
    [TemplateField] Sprite[] notePictures = [];
    [TemplateField] AudioClip beeSpeak, drinkSound, failBeeSpeak;

    /// <summary>
    /// The order is the index into both notePictures and notePlaces. FirstSixteenth must stay last:
    /// PictureOf adds 0 to 3 to it and so reaches 7 to 10, of which only 7 has a name. Both arrays
    /// therefore need eleven entries.
    /// </summary>
    enum NotePicture { Half, Quarter, Whole, Eighth, Sixteenth, FirstEighth, NextEighth, FirstSixteenth }

    /// <summary>Beamed notes stand aside, so that their pictures meet.</summary>
    static readonly float[] notePlaces = [0, 0, 0, 0, 0, 22, -30, 0, -52, -100, -145];

    RhythmFruitGameJsonData jsonData = new();
    SceneObject fruitPre, beatNotePre, conveyorPre;
    PerformanceRecorder recorder;
    /// <summary>
    /// gameIndex decides about the opening recording: _InitData raises it from 0 to 1, the start of
    /// play sets it to 2, and leaving, going back or continuing returns it to 0.
    /// </summary>
    int passRate, gameType, gameIndex;
    string isBeatNote = "", localMp3 = "";
    bool emptyIsDog, isHaveRecordInitData, wasLeft;
    float cursorOffset = CursorOfBelt, conveyorSpace, scaleY;

    bool HasBasket => gameType == BasketGame;
    /// <summary>Juice, bee and straw.</summary>
    Transform[] Drinking => [water.Transform, flyPos.Transform, strawFull.Transform];
    /// <summary>0 passed, 1 failed.</summary>
    int state => allBeatCount > 0 && rightCount * 100f / allBeatCount >= passRate ? 0 : 1;

    /// <summary>The live game; null when there is none.</summary>
    public static GRhythm_RhythmFruitGame instance => SceneObject.FindComponent<GRhythm_RhythmFruitGame>();

    public static GRhythm_RhythmFruitGame Create() => CreateHidden<GRhythm_RhythmFruitGame>(58);

    protected override void OnCreated()
    {
        base.OnCreated();
        // One template serves whatever the material is, so this pool is made here. The pool for
        // rests waits for _InitData, where emptyIsDog picks its template.
        ObjectPool.getInstance().createPool(FruitPool, 10, Template("RhythmFruitGameBeatNote"));
        fruitPre = Template("FruitPre");
        beatNotePre = Template("BeatNote");
        conveyorPre = Template("Conveyor");
        recorder = PerformanceRecorder.On(this, new RecordingOptions(StartPlayGame)
        {
            Asking = new() { InShow = false, StartsAtOnce = true },
            Filming = new() { SignInShow = true, LookEvery = 2, Looks = 5 },
            Ending = new() { Unsent = UnsentTake.Goes, FollowsFailure = true, FileMissing = () => endPanel.Active = true },
        });
    }

    protected override void OnLeft()
    {
        (gameIndex, isGaming, endPanel.Active) = (0, false, false);
        StopDrinking();
        SetIsHidePauseButton(false);
        wasLeft = true;
    }

    /// <summary>A round that was left begins anew. Not at the leaving: the strip may be on its way out with the scene.</summary>
    protected override void OnEnabled()
    {
        // Without beats there is nothing to rewind, and wasLeft stays set for the next time the
        // game is enabled.
        if (!wasLeft || beats.Length == 0) return;
        wasLeft = false;
        InitGameData();
        Rewind();
    }

    static SceneObject Template(string name) => LittleGameAssetsTools.Load<SceneObject>(Folder + name);

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode game = node.At("game_data").At(0), material = game.At("material_data").At(0);
        passRate = node.Int("passRate");
        // Without a material entry these fields keep the values they had, and a round is still
        // laid with them.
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
            emptyIsDog = material.Flag("emptyIsDog");
            // An offset of 0 becomes 545, which makes conveyorSpace 48; a given 597 makes it 100.
            cursorOffset = (float)material.Number("cursorOffset") is var given && given == 0 ? UsualCursor : given;
            localMp3 = Local(material.Text("startMusic")) ?? "";
            isHaveRecordInitData = material.Flag("is_have_record");
        }
        // CatchWidth and the conveyor's place depend on this, so it has to be set before NewRound.
        conveyorSpace = cursorOffset - CursorOfBelt;
        ObjectPool.getInstance().createPool(RestPool, 10, Template(emptyIsDog ? "RhythmFruitGameMonster" : "RhythmFruitGameMonster2"));
        gameIndex++;
        NewRound();
    }

    /// <summary>
    /// The strip is laid before PlaceConveyor, which builds on the strip's cursor node, and before
    /// scaleY is worked out from allBeatCount.
    /// </summary>
    void NewRound()
    {
        InitGameData();
        StripLayout layout = new(140, cursorOffset) { ShowsWords = jsonData.showLyric == "1", ShowsNotes = jsonData.showNote == "1" };
        LayStrip(Local(jsonData.bgtUrl), Local(jsonData.bgMusicUrl), layout);
        PlaceConveyor();
        // Math.Max keeps a song without beats from dividing by zero. With 40 beats a catch is
        // worth 0.8 / 40 = 0.02 of the water's scale.
        scaleY = (FullBottle - EmptyBottle) / Math.Max(1, allBeatCount);
        recorder.Reset(isHaveRecordInitData, () =>
        {
            // Credits all beats before submitting, so that state compares a full 100 with
            // passRate, whatever was tapped.
            rightCount = allBeatCount;
            SubmitResult();
        });
    }

    void InitGameData()
    {
        // Caught and missed fruit is spawned below these two places and recycled when its flight
        // ends. What is still in the air goes back to the pool here.
        foreach (SceneObject place in (SceneObject[])[dropDownPos_2, dropUpPos])
            foreach (SceneObject left in place.getChildren()) left.Recycle();
        background.Sprite = backgrounds[HasBasket ? 1 : 0];
        bottlePos.Active = !HasBasket;
        lanzi.Active = HasBasket;
        light.Active = endPanel.Active = false;
        foreach (SceneObject fruit in basketFruits) fruit.Active = false;
        // Running tweens have to go first, or they would write over the scales and the position
        // set below.
        StopDrinking();
        water.Transform.LocalScale = new Vector3(1, EmptyBottle, 1);
        strawFull.Transform.LocalScale = new Vector3(1, 0, 1);
        flyPos.Transform.LocalPosition = Vector3.zero;
        // Sung words pass where the hint stands.
        hint.Active = jsonData.showLyric != "1";
        Feel("");
    }

    /// <summary>
    /// In place of the strip's cursor, over the middle of the way on which a fruit can be caught. Bottle and basket stand below.
    /// </summary>
    void PlaceConveyor()
    {
        // The cursor node serves as the conveyor's parent, so only its image is disabled. Its
        // children are removed before the copy is made, or each replay would add another conveyor.
        SceneObject cursor = mnLayer.GetCursorNode();
        mnLayer.hiddenCursorNode(false);
        cursor.Get<Image>().Enabled = false;
        cursor.removeAllChildren();
        SceneObject conveyor = Copy(conveyorPre, cursor.Transform);
        // At the usual cursor CatchWidth is 110 and left is 55 - (48 + 50) = -43. With a
        // cursorOffset of 597 it is 105 - 150 = -45.
        float left = CatchWidth / 2 - (conveyorSpace + 50);
        conveyor.setPosition(left, 0);
        // Moves the catcher to the middle of the conveyor. UsualCursor is the zero point: at 545
        // the shift is just left plus half the conveyor's width.
        catcher.setPositionX(cursorOffset + left + conveyor.Rect.Size.x / 2 - UsualCursor);
    }

    void StopDrinking()
    {
        foreach (Transform moved in Drinking) Tween.Kill(moved);
    }

    protected override void _BranchPlay()
    {
        // A finished round ignores a request to play. Otherwise the recorder stands between the
        // request and StartPlayGame, which it was given in OnCreated.
        if (isGameEnd) return;
        Feel("");
        recorder.RequestPlay();
    }

    public override void StartPlayGame()
    {
        // Has to be set before the base call starts the round. Once play has begun gameIndex is 2,
        // so a replay through OnAgain has no opening.
        opening = gameIndex == 1 ? localMp3 : "";
        base.StartPlayGame();
    }

    protected override void GameCountDown()
    {
        // The base call may switch isGaming on. Only that step from off to on is the start of
        // play, so the beat is dropped once for a start and not at each count.
        bool wasGaming = isGaming;
        base.GameCountDown();
        if (wasGaming || !isGaming) return;
        gameIndex = 2;
        DropOpenBeat();
    }

    /// <summary>
    /// From 0 the next _InitData brings gameIndex to 1, and the opening is heard again.
    /// </summary>
    protected override void _BranchBack() => gameIndex = 0;

    protected override void SetMoving(bool isMoving)
    {
        beeAnim.Speed = isMoving ? 1 : 0;
        // The result waits for the bee, which therefore drinks up.
        if (isGameEnd) return;
        foreach (Transform moved in Drinking)
        {
            if (isMoving) Tween.Resume(moved);
            else Tween.Pause(moved);
        }
    }

    /// <summary>The bee shows one thing at a time; nothing: it hovers.</summary>
    void Feel(string flag)
    {
        // All three flags are written, so setting one clears the other two, and "" clears them
        // all.
        foreach (string name in (string[])["isDrink", "isFail", "isWin"]) beeAnim.SetFlag(name, name == flag);
    }

    // Beats

    protected override SceneObject MakeNode(in BeatRender beat)
    {
        bool isRest = beat.isEmpty == 1;
        SceneObject node = FromPool(Object, isRest ? RestPool : FruitPool);
        // With the pivot at the lower left corner, half the node's size is its centre, on which
        // TakeOff relies.
        node.Rect.Pivot = Vector2.zero;
        // Only eighths are as wide as their beat; rests and the other values get 110.
        node.setContentSizeX(!isRest && beat.duration == 8 ? beat.beatWidth : baseBeatWidth);
        node.Rect.AnchoredPosition = isRest ? new Vector2(-40, emptyIsDog ? DogHeight : SleeperHeight)
            : new Vector2(beat.duration switch { 4 => -28, 8 => -40, 16 => -26, _ => 0 }, FruitHeight);
        if (isRest) return node;

        // A pooled node may come back with its picture switched off, because TakeOff disables it
        // when the fruit flies away.
        node.Get<Image>().Enabled = true;
        int index = beat.beatRenderIndex;
        // In a run of eighths with one groupNum, the first beat gets the cherry_1 picture and the
        // later ones cherry_2.
        bool goesOn = index > 0 && beats[index - 1].groupNum == beat.groupNum;
        string address = beat.duration switch
        {
            2 => jsonData.peachUrl,
            4 => jsonData.pearUrl,
            8 => goesOn ? jsonData.cherry_2Url : jsonData.cherry_1Url,
            16 => jsonData.grapeUrl,
            1 => jsonData.wholeUrl,
            _ => null
        };
        // null is a duration without a fruit: it is logged and gets no written note. "" is a known
        // duration without a picture address: nothing is loaded, but the note can still be
        // written.
        if (address == null) log("没有音符对应图片");
        else if (address != "") ImageLoader.Instance.LoadImage(Local(address), node.Get<Image>());
        // The staff's own notes would stand in the same place.
        if (address != null && isBeatNote != "false" && jsonData.showNote != "1") Write(node, index);
        return node;
    }

    /// <summary>Whether a beam joins a beat to the one before it. Notes of different values, and dotted ones, have flags instead.</summary>
    bool IsJoined(int index)
    {
        // Two plain eighths of one group are joined; a dotted eighth and a sixteenth are not. The
        // range check lets PictureOf ask about index + 1 at the last beat and ends its backward
        // count at beat 0.
        if (index <= 0 || index >= beats.Length || beats[index].duration < 8) return false;
        BeatRender first = beats[index - 1], second = beats[index];
        return first.groupNum == second.groupNum && first.duration == second.duration
            && first.isEmpty + second.isEmpty + first.isDotted + second.isDotted == 0;
    }

    NotePicture PictureOf(int index)
    {
        // run counts the joined beats before this one. Four joined sixteenths have runs 0 to 3 and
        // get pictures 7 to 10; a fifth would start again at 7. Eighths need only a first and a
        // next picture.
        int run = 0;
        while (IsJoined(index - run)) run++;
        bool isAlone = run == 0 && !IsJoined(index + 1);
        return beats[index].duration switch
        {
            1 => NotePicture.Whole,
            2 => NotePicture.Half,
            4 => NotePicture.Quarter,
            8 when !isAlone => run == 0 ? NotePicture.FirstEighth : NotePicture.NextEighth,
            8 => NotePicture.Eighth,
            _ => isAlone ? NotePicture.Sixteenth : NotePicture.FirstSixteenth + run % 4,
        };
    }

    /// <summary>The note below its fruit, and those that hold it on.</summary>
    void Write(SceneObject node, int first)
    {
        // Held beats become children of the first beat's node, placed at their distance from it,
        // so they travel along with it.
        int last = Stroke.LastBeatOf(mnLayer.getTrackRender(0), first);
        for (int beat = first; beat <= last; beat++)
            Write(node, beat, beats[beat].beatOffsetWidth - beats[first].beatOffsetWidth, beat > first);
    }

    void Write(SceneObject node, int index, float x, bool isHeld)
    {
        NotePicture kind = PictureOf(index);
        SceneObject note = Copy(beatNotePre, node.Transform);
        Image picture = note.Get<Image>();
        picture.Sprite = notePictures[(int)kind];
        picture.SetNativeSize();
        // For beamed sixteenths the x below means the left edge of the picture; the other kinds
        // keep the pivot of the template.
        if (kind >= NotePicture.FirstSixteenth) note.Rect.Pivot = new Vector2(0, 0.5f);
        note.setPosition(x + notePlaces[(int)kind], NoteHeight);
        SceneObject tie = note.getChildByName("Tie");
        tie.Active = isHeld;
        // The tie spans the way from the beat just before, even if that one is held too: beats at
        // 0, 110 and 220 give two ties of 110.
        if (isHeld) tie.setContentSizeX(beats[index].beatOffsetWidth - beats[index - 1].beatOffsetWidth);
        note.getChildByName("Dot").Active = beats[index].isDotted == 1;
        NoteSigns.WriteTuplet(
            note.getChildByName("Tuplet").Get<Text>(), mnLayer.getTrackRender(0), index, last =>
                beats[last].beatOffsetWidth - beats[index].beatOffsetWidth);
    }

    /// <summary>
    /// The window lasts as long as the strip needs for CatchWidth at the time of the stroke. A
    /// cursor farther from the belt thus gives more time for a tap.
    /// </summary>
    protected override float PassingTime(Stroke stroke) => SecondsFor(CatchWidth, stroke.Time);

    /// <summary>Of the way on which a fruit passes the conveyor, in layout units.</summary>
    float CatchWidth => conveyorSpace > 50 ? conveyorSpace + baseBeatWidth : baseBeatWidth;

    protected override void OnFrame()
    {
        base.OnFrame();
        // The remainder lets the belt run with the strip and yet stay in place: an offset of -170
        // gives -10. This needs a belt picture that repeats every 80 units.
        belt.setPositionX(mnLayer.getCurOffset().x % BeltStep);
    }

    protected override void SetPoolObjPosition(SceneObject node)
    {
        hint.Active = false;
        SceneObject fruit = TakeOff(node, dropDownPos_2, "Fruit");
        Feel("isWin");
        // Shrinking takes 0.5 seconds, as long as the two legs of the flight, 0.3 and 0.2, so the
        // fruit is gone when Land recycles it.
        Tween.Scale(fruit.Transform, 0, 0.5f);
        Tween.Move(fruit.Transform, dropDownPos_1.Transform.Position, 0.3f).SetEase(Ease.Linear).OnEnd(() =>
            Tween.MoveLocal(fruit.Transform, Vector3.zero, 0.2f).SetEase(Ease.Linear).OnEnd(() => Land(fruit)));
        if (HasBasket) SetFruitActive();
    }

    void Land(SceneObject fruit)
    {
        fruit.Recycle();
        // After the end of the round the flags belong to the drinking, which a late fruit must not
        // clear.
        if (!isGameEnd) Feel("");
        // Worked out at the landing, so catches made during the flight are in it. With a scaleY of
        // 0.02, ten catches give 0.2 + 0.2 = 0.4.
        float level = Math.Min(FullBottle, EmptyBottle + rightCount * scaleY);
        Tween.Scale(water.Transform, new Vector3(1, level, 1), 0.2f);
    }

    /// <summary>Every second catch is seen in the basket.</summary>
    void SetFruitActive()
    {
        // Counts 1, 3 and 5 show fruits 0, 1 and 2. Even counts show none, and neither does a
        // count beyond the last fruit.
        if (rightCount % CatchesForFruit == 1 && rightCount / CatchesForFruit < basketFruits.Length)
            basketFruits[rightCount / CatchesForFruit].Active = true;
        SetLight();
    }

    void SetLight()
    {
        // Drops the delay of an earlier catch, which would otherwise put out the light too soon.
        Tween.Kill(light);
        light.Active = true;
        Tween.Delay(0.2f, () => light.Active = false, light);
    }

    protected override void Miss(SceneObject node)
    {
        SceneObject fruit = TakeOff(node, dropUpPos, "DropUp");
        Feel("isFail");
        // The fruit is a child of dropUpPos, so the local zero it moves to is that place.
        Tween.MoveLocal(fruit.Transform, Vector3.zero, 0.5f).SetEase(Ease.Linear).OnEnd(() =>
        {
            fruit.Recycle();
            if (!isGameEnd) Feel("");
        });
    }

    /// <summary>A fruit leaves the belt; its note travels on.</summary>
    SceneObject TakeOff(SceneObject node, SceneObject goal, string name)
    {
        Image picture = node.Get<Image>();
        SceneObject fruit = fruitPre.Spawn(goal.Transform);
        fruit.Name = name;
        fruit.Get<Image>().Sprite = picture.Sprite;
        fruit.Transform.Position = node.Transform.ToWorldPoint(node.Rect.Size / 2);
        // The spawned fruit may be one that an earlier catch shrank to nothing.
        fruit.Transform.LocalScale = Vector3.one;
        picture.Enabled = false;
        return fruit;
    }

    // The end

    protected override void EndRound()
    {
        bool isFilmed = recorder.isHaveRecord && !IsEnterStageShow();
        if (isFilmed) recorder.Finish(SubmitResult);
        // The recorder submits a filmed round itself, so the drinking gets nothing to call
        // afterwards; otherwise the result would go out twice.
        Action then = isFilmed ? null : SubmitResult;
        // With no correct beat there is nothing to drink, and the result is submitted at once.
        if (correctRate > 0) Drink(then);
        else then?.Invoke();
    }

    /// <summary>The bee drinks what was pressed.</summary>
    void Drink(Action then)
    {
        // Flight, straw and emptying follow one another in 0.5, 0.2 and 1 second, so then is
        // called after about 1.7 seconds. A basket game goes through the same steps without the
        // sounds.
        Feel("isDrink");
        Tween.Move(flyPos.Transform, drinkPos.Transform.Position, 0.5f).SetEase(Ease.Linear).OnEnd(() =>
            Tween.Scale(strawFull.Transform, Vector3.one, 0.2f).OnEnd(() => EmptyTheBottle(then)));
    }

    void EmptyTheBottle(Action then)
    {
        if (!HasBasket) Get<AudioSource>().PlayOnce(drinkSound);
        // Land may still be raising the water, and two tweens on one scale would work against each
        // other.
        Tween.Kill(water.Transform);
        Tween.Scale(water.Transform, new Vector3(1, EmptyBottle, 1), 1).SetEase(Ease.Linear).OnEnd(() =>
        {
            Feel("");
            Tween.MoveLocal(flyPos.Transform, Vector3.zero, 0.3f);
            if (!HasBasket) Get<AudioSource>().PlayOnce(beeSpeak);
            then?.Invoke();
        });
    }

    public void OnAgain()
    {
        // The last round's pictures are cleared and the strip is laid anew before play is
        // requested. gameIndex is not raised here, unlike in _InitData.
        NewRound();
        _BranchPlay();
    }

    /// <summary>The older report, for a host that asks for it.</summary>
    public void UploadData()
    {
        // Reports state and correctRate through the callback alone; stars and GameEnd belong to
        // SubmitResult.
        string json = new JsonObject { ["replayTimes"] = 0, ["playTimes"] = 1, ["correctRate"] = correctRate }.ToJsonString();
        _onResultCallback(state, 0, 0, 0, 0, 0, json, "", -1, 0);
    }

    public void OnContinue()
    {
        // The first 0 in the callback is the value state has for a pass; here it does not depend
        // on the score.
        gameIndex = 0;
        _onResultCallback(0, 0, 0, 0, 0, ResultMode.PostAndLeave, "", "", -1, 0);
    }

    void SubmitResult()
    {
        // Stars come from correctRate, passCut from state and so from passRate. With 7 of 10 beats
        // and a passRate of 80, 70 is below 80 and passCut is 1.
        int stars = StarsFor(correctRate);
        if (rightCount == 0 && !HasBasket) Get<AudioSource>().PlayOnce(failBeeSpeak);
        GameEnd(new GameResultInfo
        {
            isCanNext = false,
            isPostToServer = true,
            isShowDefaultPanel = false,
            showIntegralTime = showIntegralTime,
            passCut = state,
            postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
            mode = ApplicationData.Instance.isChallenge ? ResultMode.ChallengeGoesOn : ResultMode.Usual,
            getStar = stars,
            integral = stars,
            status = 0,
        });
    }
}
