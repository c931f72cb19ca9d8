using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>The material of the little train.</summary>
public sealed class RhythmInstrumentGameJsonData
{
    public string bgmUrl = "", bgtUrl = "", showLyric = "", showNote = "", instrument = "";
}

/// <summary>
/// The little train: instruments travel along a cableway in the rhythm of a song. Tapped at the signal, they drop into the wagons; at the
/// end the train takes them away.
/// </summary>
public sealed class GRhythm_RhythmInstrumentGame : StripTapGame
{
    const string Folder = "GRhythm_RhythmInstrumentGame/Prefabs/RhythmInstrumentGame/",
        PadPool = "BeatNote_Instrument", RestPool = "InstruMonster";
    const string KnownKey = "isFirstEnterRhythmInstrumentGame";
    const float cursorOffset = 223, NodeHeight = 110, ChairMiddle = 65, FlightTime = 0.5f, TrainGoal = 1200, DriveTime = 2;
    /// <summary>Sung words pass below the train, where the hint stands.</summary>
    const float WordsRise = -183;
    const int PassRate = 60;

    [TemplateField] SceneObject lamPolePre, trainMoveTrans, dropDownTrans, tranInstrumentPosList;
    [TemplateField] SceneObject light, effectObj, missPosTrans, hint, wordsPath;
    [TemplateField] ClipPlayer trainAnim;
    [TemplateField] Sprite lamPoleWaitSpr, lamPoleRightSpr, lamPoleMissSpr;

    readonly BeatInstruments instruments = new(Folder, "Instrument", "Sand_egg_redIns", "Sand_egg_shakerIns", "Fish_instrument_red");
    RhythmInstrumentGameJsonData jsonDataClass = new();
    SceneObject curDropBeatObj;
    Image lamPoleImage;
    float beatNodeX;
    int createInstruCount;

    bool ShowsWords => jsonDataClass.showLyric == "1";
    protected override float StartDelay => 0.2f;

    public static GRhythm_RhythmInstrumentGame Create() => CreateHidden<GRhythm_RhythmInstrumentGame>(62);

    protected override void OnCreated()
    {
        base.OnCreated();
        ObjectPool pools = ObjectPool.getInstance();
        SceneObject pad = Template("RhythmInstrumentGameBeatNote");
        beatNodeX = pad.Rect.Size.x / 2 + 10;
        pools.createPool(PadPool, 10, pad);
        pools.createPool(RestPool, 10, Template("RhythmInstrumentGameMonster"));
        curDropBeatObj = Template("RightInstrument");
        lamPoleImage = lamPolePre.Transform.Child(0).Get<Image>();
    }

    protected override void OnFirstFrame()
    {
        if (!Preferences.Has(KnownKey)) Preferences.Set(KnownKey, 1);
    }

    static SceneObject Template(string name) => LittleGameAssetsTools.Load<SceneObject>(Folder + name);

    // The material

    public void SetData(string json) => _InitData(JsonReading.Parse(json));

    protected override void _InitData(JsonNode node)
    {
        if (GameMaterial.EntryOf(node) is { } material) GetJsonData(material);
        string mp3Path = Local(jsonDataClass.bgmUrl);
        log("----mp3Path------" + mp3Path);
        instruments.MakePools();
        InitGameData();
        StripLayout layout = new(180, cursorOffset)
        {
            ShowsWords = ShowsWords,
            WordsRise = WordsRise,
            ShowsNotes = jsonDataClass.showNote == "1",
            NamesThings = true,
        };
        LayStrip(Local(jsonDataClass.bgtUrl), mp3Path, layout);
        // Notes and words stand below their instruments.
        foreach (SceneObject row in (SceneObject[])[mnLayer.GetbeatContentNode(0), mnLayer.GetMeasureNode1(), mnLayer.GetLyricsContentNode()])
            row.setPositionX(ChairMiddle - mnLayer.BeatMiddle);
    }

    void GetJsonData(JsonNode material)
    {
        jsonDataClass = new()
        {
            bgmUrl = material.Text("bgMusic"),
            bgtUrl = material.Text("bgt"),
            showLyric = material.Text("showLyric"),
            showNote = material.Text("showNote"),
            instrument = material.Text("instrument"),
        };
        instruments.Read(material);
        opening = LessonUtil.URLtoLessonPath(material.Text("guide_audio"), false) ?? "";
    }

    public override void StartPlayGame()
    {
        // The host tells of its own guide only when the game has its material.
        if (ishaveGuideAudio) opening = "";
        base.StartPlayGame();
    }

    /// <summary>The train stands empty at its place.</summary>
    void InitGameData()
    {
        Tween.Kill(trainMoveTrans.Transform);
        trainMoveTrans.setPositionX(0);
        foreach (SceneObject place in (SceneObject[])[.. tranInstrumentPosList.getChildren(),
            dropDownTrans.getChildByName("Pos"), missPosTrans])
            foreach (SceneObject left in place.getChildren()) left.Recycle();
        createInstruCount = 0;
        light.Active = effectObj.Active = false;
        hint.Active = !ShowsWords;
        wordsPath.Active = ShowsWords;
        ShowSignal(lamPoleWaitSpr, 0);
        trainAnim.Speed = 0;
    }

    // Beats

    protected override SceneObject MakeNode(in BeatRender beat)
    {
        SceneObject node = FromPool(Object, beat.isEmpty == 1 ? RestPool : PadPool);
        if (beat.isEmpty == 1) instruments.DressRest(node.Get<Image>());
        else
        {
            log("customNode:" + node.Name);
            log("pitch:" + beat.pitchArr[0]);
            instruments.PutOn(node, beat.pitchArr[0]);
        }
        // It is inside the signal when it sounds.
        node.Rect.Pivot = Vector2.zero;
        node.Rect.AnchoredPosition = new Vector2(0, NodeHeight);
        return node;
    }

    /// <summary>As long as the pad touches the signal, at the speed that the score begins with.</summary>
    protected override float PassingTime(Stroke stroke) => SecondsFor(2 * beatNodeX, 0);

    protected override void TapInVain() => ShowSignal(lamPoleMissSpr, 0.3f);

    void ShowSignal(Sprite picture, float seconds)
    {
        Tween.Kill(lamPoleImage);
        lamPoleImage.Sprite = picture;
        if (seconds > 0) Tween.Delay(seconds, () => lamPoleImage.Sprite = lamPoleWaitSpr, lamPoleImage);
    }

    protected override void Miss(SceneObject node)
    {
        ShowSignal(lamPoleMissSpr, 0.2f);
        SceneObject flyer = TakeOff(node, missPosTrans);
        Tween.MoveLocal(flyer.Transform, Vector3.zero, FlightTime).SetEase(Ease.InCirc).OnEnd(flyer.Recycle);
    }

    protected override void SetPoolObjPosition(SceneObject node)
    {
        hint.Active = false;
        ShowSignal(lamPoleRightSpr, 0.3f);
        SceneObject flyer = TakeOff(node, dropDownTrans.getChildByName("Pos"));
        light.Active = true;
        Tween.MoveLocal(flyer.Transform, Vector3.zero, FlightTime).SetEase(Ease.InCirc).OnEnd(() => Load(flyer));
    }

    /// <summary>The instrument leaves its pad, which travels on unseen.</summary>
    SceneObject TakeOff(SceneObject node, SceneObject goal)
    {
        SceneObject instrument = node.Transform.Child(0).Object, flyer = curDropBeatObj.Spawn(goal.Transform);
        flyer.Get<Image>().Sprite = instrument.Get<Image>().Sprite;
        flyer.Transform.Position = instrument.Transform.Position;
        flyer.Transform.LocalScale = Vector3.one;
        node.Active = false;
        return flyer;
    }

    /// <summary>The first ones ride where everybody sees them, the others below.</summary>
    void Load(SceneObject flyer)
    {
        effectObj.Active = true;
        Tween.Kill(light);
        Tween.Delay(0.3f, () => light.Active = effectObj.Active = false, light);
        if (createInstruCount < tranInstrumentPosList.Transform.ChildCount)
        {
            Transform seat = tranInstrumentPosList.Transform.Child(createInstruCount);
            seat.LocalEulerAngles = new Vector3(0, 0, RandomSource.Range(0, 360));
            flyer.Transform.SetParent(seat, true);
            Tween.MoveLocal(flyer.Transform, Vector3.zero, 0.3f).SetEase(Ease.OutQuad);
        }
        else flyer.Recycle();
        createInstruCount++;
    }

    protected override void SetMoving(bool isMoving) => trainAnim.Speed = isMoving ? 1 : 0;

    // The end

    protected override void EndRound()
    {
        log("游戏结束");
        trainAnim.Speed = 1;
        Tween.MoveLocal(trainMoveTrans.Transform, trainMoveTrans.Transform.LocalPosition with { x = TrainGoal }, DriveTime)
            .SetEase(Ease.InQuart)
            .OnEnd(ShowEndView);
    }

    void ShowEndView()
    {
        int rate = correctRate, stars = StarsFor(rate);
        log($"答对题数：{rightCount},  总音符数：{allBeatCount},   通过率：{rate}");
        log("是否过关：" + (rate >= PassRate));
        GameEnd(new GameResultInfo
        {
            status = 0,
            score = int.Parse(scoreText.Value, CultureInfo.InvariantCulture),
            allCut = allBeatCount,
            passCut = 0,
            getStar = stars,
            integral = stars,
            jsonData = new JsonObject { ["replayTimes"] = 0, ["playTimes"] = 1, ["correctRate"] = rate }.ToJsonString(),
            showIntegralTime = showIntegralTime,
            isPostToServer = true,
            mode = ApplicationData.Instance.isChallenge ? ResultMode.ChallengeGoesOn : ResultMode.Usual,
            postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
        });
    }
}
