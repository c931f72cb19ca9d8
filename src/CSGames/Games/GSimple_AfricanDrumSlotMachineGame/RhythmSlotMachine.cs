using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// A machine that draws a rhythm by lot. It lays the rhythm out, one item for notes under one beam, plays it, counts in and lets
/// the child tap it back.
/// </summary>
public abstract class RhythmSlotMachine : LittleGameBase
{
    /// <summary>What the machine is doing. The host's pause changes nothing about it.</summary>
    enum Phase { Ready, Spinning, Demo, Prompt, CountIn, Turn, Reporting }

    protected const string Prefabs = "GSimple_AfricanDrumSlotMachineGame/Prefabs/", ItemName = "FruitItem";
    const int PointsForHit = 100;
    /// <summary>A tap for the first note may fall into the end of the count.</summary>
    const float EarlyTime = 0.15f;
    const float WaitForResult = 1, TieGap = 30, HeadBelow = 23, ItemLine = 84, NoteLine = 52;
    const int PlacesInView = 4;

    /// <summary>By <see cref="RhythmFigure.Kind"/>.</summary>
    public List<Sprite> fruitDefaultSpriteArr = [], fruitSelectSpriteArr = [], horseRaceLampSptiteList = [];
    [TemplateField] Sprite goPicture, stopPicture;
    [TemplateField] Text hint;
    [TemplateField] AudioClip tapSound;
    /// <summary>Stands in the window until the first rhythm is drawn.</summary>
    [TemplateField] SceneObject waiting;

    readonly record struct Rhythm(string Score, string Music);
    readonly List<Rhythm> rhythms = [];
    RhythmFigure[] figures = [];
    string curJsonData = "";
    int RhythmIndex, totalScore;
    Phase phase;
    /// <summary>The host lets the game run.</summary>
    bool isPlaying;

    protected int totalFruitNumber, rightFruitNumber;
    /// <summary>Minutes.</summary>
    protected int totalTime = 3;
    protected float tempoTime = 0.75f;
    protected CountDownPanel countDownPanel;
    protected AudioSource audioSource;
    protected SceneObject row, caught;

    SceneObject notes;
    Text scoreText, timeText;
    Button playButton;
    SceneObject touchArea;
    SpriteAnimation lights;
    LoopPlayPicture reel;
    MusicPracticeManager engine;
    Tween invitation, scoreCount;
    double tappedAt = double.MinValue;

    RoundClock Clock => RoundClock.Of(this);

    // What the machines differ in

    protected abstract string RowPath { get; }
    protected abstract string NotesPath { get; }
    protected abstract string ItemKind { get; }
    protected abstract string ItemTemplate { get; }
    protected abstract float ItemDistance { get; }
    protected abstract List<Sprite> NotePictures { get; }
    protected abstract Image PictureOf(SceneObject item);
    protected abstract void PlayTip(string tip);
    /// <summary>Counts, then calls <see cref="BeginTurn"/>. Called again after a pause.</summary>
    protected abstract void CountIn();
    protected abstract void StopCountIn();
    protected abstract void Catch(SceneObject item);
    /// <summary>The child's turn is over, or the time when <paramref name="isLate"/>.</summary>
    protected abstract void ShowResult(bool isLate);
    /// <summary>Whether the child's turn is the last until the host begins another.</summary>
    protected virtual bool LocksAfterTurn => true;
    /// <summary>Whether a pause that the child chose costs the rhythm, and the next press draws another.</summary>
    protected virtual bool DropsPausedRhythm => false;

    protected override void OnCreated()
    {
        SceneObject machine = Object.getChildByName("SlotMachine");
        row = Object.getChildByName(RowPath);
        notes = Object.getChildByName(NotesPath);
        caught = Object.getChildByName("FruitParent");
        scoreText = Object.getChildByName("Score/Text").Get<Text>();
        timeText = machine.getChildByName("Times/Text").Get<Text>();
        audioSource = Object.getChildByName("ScreenScrollTip").Get<AudioSource>();
        lights = machine.getChildByName("bg").Get<SpriteAnimation>();
        lights.Init(horseRaceLampSptiteList);
        reel = machine.getChildByName("bg1").Get<LoopPlayPicture>();
        playButton = machine.getChildByName("PlayButton").Get<Button>();
        playButton.Clicked.Add(ClickCallBack);
        touchArea = machine.getChildByName("TouchImg");
        // A rhythm is judged by when the finger comes down, and a stroke that slides is no drag.
        foreach (SceneObject area in (SceneObject[])[touchArea, machine.getChildByName("ClickBg")])
            WaterfallFlow.EventTriggerListener.Get(area).onDown = _ => Tap();
        engine = Get<MusicPracticeManager>();
        engine.onBeatTapCallback = ClickRhythm;
        engine.onTempoTapGameOverCallBack = GameOver;
        countDownPanel = CountDownPanel.Create(Object, new(3, 1, BeginTurn));
        Invite(null, "");
    }

    // The material

    public void SetData(string jsonData) => _InitData(JsonReading.Parse(jsonData));

    protected override void _InitData(JsonNode node)
    {
        string text = node?.ToJsonString() ?? "";
        if (text != curJsonData)
        {
            curJsonData = text;
            ReadMaterial(node);
            rhythms.Clear();
            foreach (JsonNode item in GameMaterial.EntryOf(node).At("itemList").Items())
                rhythms.Add(new(LessonUtil.URLtoLessonPath(item.Text("bgt"), false),
                    LessonUtil.URLtoLessonPath(item.Text("bgMusic"), false)));
        }
        if (rhythms.Count == 0) throw new InvalidDataException("There is no rhythm to draw.");
        ResetFruit();
    }

    protected virtual void ReadMaterial(JsonNode node) { }

    protected void ResetFruit()
    {
        DropWaits();
        StopAll();
        StoreObj();
        (phase, isPlaying) = (Phase.Ready, false);
        (RhythmIndex, totalFruitNumber, rightFruitNumber) = (0, 0, 0);
        waiting.Active = true;
        playButton.Get<Image>().Sprite = goPicture;
        Clock.Set(totalTime * 60, left => timeText.Value = ClockText.Of(left), () => End(true));
        // The limit is seen once it runs.
        timeText.Value = ClockText.Of(0);
    }

    // The host

    protected override void _BranchPlay()
    {
        // A prompt that came before the host's start is heard anew.
        if (phase == Phase.Prompt) AudioManager.Instance.StopMp3();
        playButton.Interactable = isPlaying = true;
        Clock.Go();
        if (DropsPausedRhythm && IsPauseChosen && phase != Phase.Reporting) phase = Phase.Ready;
        GoOn();
    }

    protected override void _BranchPause()
    {
        playButton.Interactable = isPlaying = false;
        playButton.Get<Image>().Sprite = goPicture;
        Clock.Rest();
        StopAll();
        if (phase == Phase.Prompt) AudioManager.Instance.StopMp3();
    }

    public void Replay()
    {
        ResetFruit();
        _BranchPlay();
    }

    void StopAll()
    {
        StopCountIn();
        engine.Pause();
        reel.Pause();
        lights.Pause();
        audioSource.Pause();
    }

    void GoOn()
    {
        switch (phase)
        {
            case Phase.Ready: Invite(playButton.Object, "按一下按钮，\n摇出一个节奏！"); break;
            case Phase.Spinning: RunReels(); break;
            case Phase.Prompt: PlayStartTip(); break;
            case Phase.CountIn: CountIn(); break;
            case Phase.Demo or Phase.Turn: engine.Play(); break;
        }
    }

    protected override void OnFrame()
    {
        if (phase == Phase.Spinning) RhythmIndex = RandomSource.Range(0, rhythms.Count);
    }

    void End(bool isLate)
    {
        phase = Phase.Ready;
        Clock.Rest();
        DropWaits();
        StopAll();
        isPlaying &= !LocksAfterTurn;
        playButton.Interactable = isPlaying;
        Invite(LocksAfterTurn ? null : playButton.Object, "");
        ShowResult(isLate);
    }

    /// <summary>One thing to do at a time: this is it.</summary>
    void Invite(SceneObject target, string text)
    {
        invitation?.Complete(false);
        foreach (SceneObject o in (SceneObject[])[playButton.Object, touchArea])
        {
            o.Transform.LocalScale = Vector3.one;
            o.GetOrAdd<CanvasGroup>().Alpha = o == target ? 1 : 0.55f;
        }
        if (target != null)
            invitation = Tween.Scale(target.Transform, 1.07f, 0.45f).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack);
        hint.Transform.Parent.Object.Active = text != "";
        hint.Value = text;
    }

    // The reels

    public void ClickCallBack()
    {
        // A turn that is about to be reported keeps its row until then.
        if (phase == Phase.Reporting) return;
        waiting.Active = false;
        // Before the host lets the game run, the first press lays the first rhythm out at once.
        if (phase == Phase.Spinning || phase == Phase.Ready && !isPlaying) Stop(); else Spin();
    }

    void Spin()
    {
        phase = Phase.Spinning;
        AudioManager.Instance.StopMp3();
        StopAll();
        StoreObj();
        RunReels();
    }

    void RunReels()
    {
        playButton.Get<Image>().Sprite = stopPicture;
        audioSource.Clip = SpinSound;
        audioSource.Loop = true;
        audioSource.Play();
        lights.Play();
        reel.Play();
        Invite(playButton.Object, "再按一下，停！");
    }

    protected abstract AudioClip SpinSound { get; }

    void Stop()
    {
        phase = Phase.Demo;
        StopAll();
        playButton.Get<Image>().Sprite = goPicture;
        Rhythm rhythm = rhythms[RhythmIndex];
        // The demo score of the other games is too long for the row.
        string score = File.Exists(rhythm.Score) ? rhythm.Score : Platform.PackagedFolder + "/bgt/fourBeats.bgt";
        engine.setData(CSAppScripts.PlayMode.BeatMode, 0, int.MaxValue, score, rhythm.Music, false);
        figures = engine.musicScoreRender.trackRenderArr is [TrackRender track, ..] ? RhythmFigure.Read(track) : [];
        tempoTime = 60f / Math.Max(1, engine.musicScoreRender.tempo);
        CreateFruits();
        Invite(null, "听一听，\n记住这个节奏");
        Run();
    }

    void Run()
    {
        engine.Reset();
        engine.onBeatCollisionCallback = ChangeFruitStatus;
        engine.Play();
    }

    // The row

    void CreateFruits()
    {
        (totalFruitNumber, rightFruitNumber) = (figures.Count(figure => figure.IsStruck), 0);
        for (int place = 0; place < figures.Length; place++) Put(figures[place], place);
    }

    /// <summary>A held note is written, but nothing waits there to be caught.</summary>
    void Put(RhythmFigure figure, int place)
    {
        // A long rhythm is written in two lines.
        bool isLong = figures.Length > 2 * PlacesInView;
        int columns = isLong ? (figures.Length + 1) / 2 : figures.Length;
        bool isAbove = isLong && place < columns;
        float room = columns <= PlacesInView ? 1 : MathF.Min(isLong ? 0.5f : 1, row.Rect.Size.x / (columns * ItemDistance));
        float distance = ItemDistance * room;
        // A short rhythm begins at the first of four places in the middle of the row.
        float x = (row.Rect.Size.x - (Math.Max(PlacesInView, columns) - 1) * distance) / 2 + distance * (place % columns);
        if (!figure.IsHeld)
        {
            SceneObject item = Take(ItemKind, ItemTemplate, row, isLong ? isAbove ? ItemLine / 2 : -ItemLine / 2 : 0);
            item.Name = ItemName + figure.Last.ToString(CultureInfo.InvariantCulture);
            ResetFruitStatus(PictureOf(item), figure, fruitDefaultSpriteArr);
            ShowSign(item, "Dot", figure.IsDotted);
        }
        // A smaller note still stands on its line.
        float foot = HeadBelow * (room - 1) + (isAbove ? NoteLine : 0);
        SceneObject note = Take("previewNote", Prefabs + "AfricanDrumSlotMachinePrefabs/PreviewNote", notes, foot);
        ResetFruitStatus(note.getChildByName("Image").Get<Image>(), figure, NotePictures);
        ShowSign(note, "Dot", figure.IsDotted);
        ShowSign(note, "Tie", figure.IsHeld);
        note.getChildByName("Tie").setContentSizeX(ItemDistance - TieGap);

        SceneObject Take(string kind, string template, SceneObject parent, float y)
        {
            SceneObject o = GameObjectPool.objPoolInstance.GetGameObject(kind, template);
            GameObjectPool.SetObjectParent(o, parent.Transform);
            o.Transform.LocalPosition = new(x, y, 0);
            o.Transform.LocalScale = Vector3.zero;
            Tween.Scale(o.Transform, room, 0.3f).SetEase(Ease.OutBack).SetDelay(place * 0.06f);
            return o;
        }
    }

    /// <summary>Fruit has no signs.</summary>
    static void ShowSign(SceneObject o, string name, bool isShown)
    {
        if (o.getChildByName(name) is SceneObject sign) sign.Active = isShown;
    }

    static void ResetFruitStatus(Image image, RhythmFigure figure, List<Sprite> pictures)
    {
        image.Sprite = pictures[(int)figure.Look];
        image.SetNativeSize();
    }

    void StoreObj()
    {
        totalScore = 0;
        scoreCount?.Kill();
        scoreText.Value = "0";
        foreach ((SceneObject parent, string kind) in ((SceneObject, string)[])[(row, ItemKind),
            (caught, ItemKind), (notes, "previewNote")])
            foreach (SceneObject o in parent.GetChilds())
            {
                if (!o.Active) continue;
                Tween.Kill(o.Transform);
                GameObjectPool.objPoolInstance.StoreObj(kind, o);
            }
    }

    SceneObject ItemOf(int beat)
    {
        string name = ItemName + beat.ToString(CultureInfo.InvariantCulture);
        return row.GetChilds().Find(o => o.Name == name) ?? caught.GetChilds().Find(o => o.Name == name);
    }

    // The rhythm

    public void ChangeFruitStatus(int beat)
    {
        RhythmFigure figure = Array.Find(figures, figure => beat <= figure.Last);
        if (ItemOf(beat) is SceneObject item)
        {
            ResetFruitStatus(PictureOf(item), figure, fruitSelectSpriteArr);
            Tween.PunchScale(item.Transform, new Vector3(0.15f, 0.15f, 0), 0.25f, 4);
        }
        // One tip holds two quick notes.
        bool isInTip = figure.Size is 2 or 4 && (beat - figure.First) % 2 == 1;
        if (isInTip || !figure.IsStruck) return;
        PlayTip(figure.Look switch
        {
            RhythmFigure.Kind.Sixteenths => "grapeTip",
            RhythmFigure.Kind.Eighths => "cherryTip",
            RhythmFigure.Kind.Half => "peachTip",
            _ => "pearTip",
        });
    }

    public void GameOver()
    {
        foreach (RhythmFigure figure in figures)
            if (figure.IsStruck && ItemOf(figure.Last) is SceneObject item)
                ResetFruitStatus(PictureOf(item), figure, fruitDefaultSpriteArr);
        if (phase == Phase.Demo)
        {
            engine.onBeatCollisionCallback = null;
            phase = Phase.Prompt;
            PlayStartTip();
            return;
        }
        phase = Phase.Reporting;
        playButton.Interactable = !LocksAfterTurn;
        Invite(null, "");
        After(WaitForResult, () => End(false));
    }

    void PlayStartTip()
    {
        Invite(null, "准备好，\n轮到你了！");
        AudioManager.Instance.PlayMp3(Platform.PackagedFolder + "/mp3/SlotMachineGame/startTip.mp3", null, () =>
        {
            // A pause cuts the prompt short; it is heard again when the game goes on.
            if (this == null || phase != Phase.Prompt || !isPlaying) return;
            phase = Phase.CountIn;
            CountIn();
        });
    }

    protected void BeginTurn()
    {
        if (phase != Phase.CountIn) return;
        phase = Phase.Turn;
        rightFruitNumber = 0;
        Invite(touchArea, "跟着节奏\n拍一拍！");
        Run();
        if (Time.Now < tappedAt + EarlyTime) Tap();
    }

    // The child's turn

    void Tap()
    {
        if (phase == Phase.CountIn) tappedAt = Time.Now;
        if (phase != Phase.Turn || !isPlaying) return;
        audioSource.PlayOnce(tapSound);
        engine.onBeatTap();
    }

    public void ClickRhythm(int result, int beat)
    {
        if (result != 1) return;
        SceneObject item = row.GetChilds().Find(o => o.Name == ItemName + beat.ToString(CultureInfo.InvariantCulture));
        if (item == null) return;
        rightFruitNumber++;
        totalScore += PointsForHit;
        scoreCount?.Kill();
        scoreCount = Tween.Value(
            () => int.Parse(scoreText.Value, CultureInfo.InvariantCulture),
            v => scoreText.Value = ((int)v).ToString(CultureInfo.InvariantCulture),
            totalScore,
            0.4f,
            scoreText);
        Catch(item);
    }

    protected string ResultJson => new JsonObject { ["score"] = -1, ["percentage"] = CaughtPart, ["time_consumed"] = -1 }.ToJsonString();
    /// <summary>Nothing to catch is nothing caught.</summary>
    protected float CaughtPart => totalFruitNumber == 0 ? 0 : rightFruitNumber / (float)totalFruitNumber;
}
