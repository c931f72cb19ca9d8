using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>
/// Fast and slow music on the black keys of a piano. Animals sit on water lilies, one for each note; as each has its turn, the child plays
/// the group of keys that lights up. Which key of the group, and in which octave, does not matter.
/// </summary>
public sealed partial class ExperienceRhythmGameLayer : LittleGameBase
{
    public enum AnimalType { rabbit = 0, tortoise = 1, cicadaFat = 2, cicadaThis = 3 }

    const int FirstWhiteKey = 23, WhiteKeys = 7, PointsOfNote = 10, Quarter = 4, Half = 2;
    const float Spacing = 300, RowWidth = 1080, ReportDelay = 1;
    /// <summary>An answer comes after its note, and before the next one.</summary>
    static readonly StrokeWindow answerTime = new(0, 0.5f, Share: 1);
    /// <summary>Parts of all notes from which on there are two and three stars.</summary>
    const float TwoStars = 0.1f, ThreeStars = 0.6f;

    /// <summary>In the order of the pictures.</summary>
    static readonly string[] animalSounds = ["rabbit_tip", "tortoise_tip", "cicada_long", "cicada_short"];

    sealed record Item(string Score, string Music, string Intro, AnimalType Animal);

    /// <summary>Rabbit, tortoise, long cicada, short cicada, rest.</summary>
    [TemplateField] Sprite[] fruitDefaultSpriteArr = [], fruitSelectSpriteArr = [];
    /// <summary>By <see cref="AnimalType"/>.</summary>
    [TemplateField] string[] hints = [];
    /// <summary>For a note that lights no key, which any white one answers.</summary>
    [TemplateField] string whiteHint;
    /// <summary>The material's "countdown" limits the game.</summary>
    [TemplateField] bool isTimer;
    [TemplateField] SceneObject fruitContent, animalItem, effectObj;
    [TemplateField] Text scoreText, timeText, hint;
    [TemplateField] KeyboardManager keyboardManager;
    [TemplateField] StrokePad clickBg;

    MusicPracticeManager engine;
    CountIn countIn;
    Item[] items = [];
    BeatRender[] beats = [];
    readonly List<SceneObject> row = [];
    /// <summary>Notes of the item by the place of their picture in its row.</summary>
    readonly Dictionary<int, int> effectIndexDic = [];
    int RhythmIndex, rowEnd, totalScore, rightFruitNumber, totalFruitNumber;
    float tempoTime;
    bool isPlay, isPause;
    /// <summary>Nothing is left to play until the material comes again.</summary>
    bool isOver;

    Item Current => items[RhythmIndex];
    RoundClock Clock => RoundClock.Of(this);

    protected override void OnCreated()
    {
        engine = Get<MusicPracticeManager>();
        engine.BeatWindow = answerTime;
        (engine.onBeatTapCallback, engine.onBeatCollisionCallback, engine.onTempoTapGameOverCallBack) =
            (ClickRhythm, ChangeAnimalStatus, GameOver);
        countIn = new CountIn(this, Resume);
        keyboardManager.onKeyDownToPitch = OnKeyDownCallBack;
        clickBg.Down = _ => engine.onBeatTap();
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    // The items

    protected override void _InitData(JsonNode node) => SetData(node.AsText());

    public void SetData(string material)
    {
        JsonNode node = JsonReading.Parse(material);
        items = [.. ReadItems(GameMaterial.EntryOf(node).At("itemList"))];
        if (items.Length == 0) throw new InvalidDataException("The material has no items.");
        SetClock(node.Int("countdown") / 60);
        engine.Pause();
        DropWaits();
        countIn.Stop();
        (RhythmIndex, isPlay, isPause, isOver, Turn) = (0, false, false, false, default);
        effectObj.Transform.LocalScale = Vector3.zero;
        keyboardManager.InitKeyboard(FirstWhiteKey, WhiteKeys);
        ClearRow();
        ShowScore(0);
        SetIsHidePauseButton(false);
    }

    /// <summary>An unknown animal is the one before it. Only cicadas sing to music.</summary>
    static IEnumerable<Item> ReadItems(JsonNode list)
    {
        AnimalType animal = AnimalType.rabbit;
        foreach (JsonNode item in list.Items())
        {
            if (Enum.IsDefined((AnimalType)item.Int("animal_type"))) animal = (AnimalType)item.Int("animal_type");
            yield return new(PathOf(item, "bgt"), animal >= AnimalType.cicadaFat ? PathOf(item, "bgMusic") : "",
                PathOf(item, "audio_url"), animal);
        }
    }

    static string PathOf(JsonNode item, string key) => LessonUtil.URLtoLessonPath(item.Text(key), false) ?? "";

    protected override void _BranchPlay()
    {
        if (items.Length == 0 || isOver) return;
        Clock.Go();
        bool goesOn = isPause && isPlay;
        // Still in the pause, so that the end of an introduction begins no music.
        if (!goesOn) AudioManager.Instance.StopMp3();
        isPause = false;
        if (goesOn) countIn.Start();
        else PlayIntro();
    }

    protected override void _BranchPause()
    {
        isPause = true;
        Clock.Rest();
        countIn.Stop();
        engine.Pause();
    }

    void Resume()
    {
        isPlay = true;
        engine.Play();
    }

    /// <summary>Tells of the animal; its music begins after that.</summary>
    void PlayIntro()
    {
        int item = RhythmIndex;
        initData();
        if (engine.Strokes.Length > 0) ShowHint(engine.Strokes[0].Pitches);
        AudioManager.Instance.PlayMp3(Current.Intro, null, () =>
        {
            if (this != null && !isPause && item == RhythmIndex && !isPlay) ClickCallBack();
        });
    }

    void ShowHint(int[] pitches) => hint.Value = GetKeyType(pitches) < 0 ? whiteHint : hints[(int)Current.Animal];

    void initData()
    {
        string path = File.Exists(Current.Score) ? Current.Score : Platform.PackagedFolder + "/bgt/demo.bgt";
        SharedEngine.Scores.Claim(this);
        engine.setData(PlayMode.BeatMode, 0, int.MaxValue, path, Current.Music, false);
        beats = engine.musicScoreRender.trackRenderArr[0].beatRenderArr;
        tempoTime = 60f / engine.musicScoreRender.tempo;
        if (tempoTime > 0.1f) tempoTime -= 0.1f;
        (rightFruitNumber, totalFruitNumber, curPitchArr) = (0, engine.Strokes.Length, null);
        ShowScore(0);
        PlayNextMeasure(0);
    }

    void ClickCallBack()
    {
        engine.Reset();
        isPlay = true;
        engine.Play();
    }

    // The row of animals

    /// <summary>The pictures of a measure: two eighths or four sixteenths share one. Measures of rests are passed over.</summary>
    void PlayNextMeasure(int from)
    {
        ClearRow();
        int first = Array.FindIndex(beats, from, beat => beat.isEmpty != 1);
        if (first < 0) return;
        int measure = beats[first].measureRenderIndex, shared = 0;
        first = Array.FindIndex(beats, beat => beat.measureRenderIndex == measure);
        for (int i = first; i < beats.Length && beats[i].measureRenderIndex == measure; i++)
        {
            bool joins = shared > 0 && ValueOf(i) == ValueOf(i - 1) && shared < ValueOf(i) / Quarter;
            shared = joins ? shared + 1 : 1;
            if (!joins) AddPicture(ValueOf(i));
            effectIndexDic[i] = row.Count - 1;
            if (beats[i].isEmpty != 1) rowEnd = i;
        }
        float spacing = MathF.Min(Spacing, RowWidth / Math.Max(1, row.Count - 1));
        for (int i = 0; i < row.Count; i++) row[i].Rect.AnchoredPosition = new Vector2((i - (row.Count - 1) / 2f) * spacing, 0);
    }

    void AddPicture(int value)
    {
        SceneObject animal = animalItem.Spawn(fruitContent.Transform);
        animal.Name = "FruitItem" + row.Count.ToString(CultureInfo.InvariantCulture);
        ResetAnimalStatus(Picture(animal), value, fruitDefaultSpriteArr, hops: false);
        Tween.Scale(Picture(animal).Transform, 0.3f, 0.15f).From();
        row.Add(animal);
    }

    /// <summary>0 for a rest.</summary>
    int ValueOf(int beat) => beats[beat].isEmpty == 1 ? 0 : beats[beat].duration;

    int LookOf(int value) => value switch
    {
        1 or Half => Current.Animal == AnimalType.tortoise ? 1 : 2,
        Quarter => Current.Animal == AnimalType.rabbit ? 0 : 3,
        8 => 2,
        16 => 3,
        _ => fruitDefaultSpriteArr.Length - 1,
    };

    static Image Picture(SceneObject animal) => animal.getChildByName("Picture").Get<Image>();

    void ClearRow()
    {
        foreach (SceneObject animal in row) animal.Recycle();
        row.Clear();
        effectIndexDic.Clear();
        ClearHighLight();
    }

    /// <summary>The music has reached a note.</summary>
    void ChangeAnimalStatus(int beat)
    {
        // After a short note the next measure begins before its row was due.
        if (!effectIndexDic.ContainsKey(beat))
        {
            DropWaits(NextRow);
            PlayNextMeasure(beat);
        }
        foreach ((int other, int place) in effectIndexDic)
            ResetAnimalStatus(Picture(row[place]), ValueOf(other), fruitDefaultSpriteArr, hops: false);
        ResetAnimalStatus(Picture(row[effectIndexDic[beat]]), ValueOf(beat), fruitSelectSpriteArr, hops: true);
        if (!engine.CheckIsBieBeat(beat)) Ask(beat);
        if (beat == rowEnd && Array.FindIndex(beats, beat + 1, b => b.isEmpty != 1) >= 0) After(tempoTime, NextRow);
    }

    void Ask(int beat)
    {
        PlayAnimalAudio(ValueOf(beat));
        ClearHighLight();
        curPitchArr = beats[beat].pitchArr;
        Turn = (Turn.Count + 1, curPitchArr[0]);
        ShowHint(curPitchArr);
        ShowHighLight();
    }

    /// <summary>Only rabbits hop, and only on quarter notes.</summary>
    void ResetAnimalStatus(Image animal, int value, Sprite[] pictures, bool hops)
    {
        animal.Sprite = pictures[LookOf(value)];
        if (!hops || value != Quarter || Current.Animal != AnimalType.rabbit) return;
        Tween.Complete(animal.Rect);
        Tween.MoveAnchoredY(animal.Rect, 20, 0.2f).By().Loops(2, LoopKind.ThereAndBack);
    }

    void PlayAnimalAudio(int value)
    {
        if (value is Quarter or Half)
            AudioManager.Instance.PlayMp3($"{Platform.PackagedFolder}/mp3/Game/PianoGame/{animalSounds[LookOf(value)]}.mp3");
    }

    void NextRow()
    {
        if (isPlay) PlayNextMeasure(rowEnd + 1);
    }

    // Answers

    /// <param name="result">1 for a press in time.</param>
    void ClickRhythm(int result, int beat)
    {
        if (!isPlay || !effectIndexDic.TryGetValue(beat, out int place)) return;
        ClearHighLight();
        if (result != 1) return;
        rightFruitNumber++;
        scoreText.CountUp(totalScore, totalScore += PointsOfNote);
        Tween.Kill(effectObj.Transform);
        effectObj.Transform.Position = row[place].Transform.Position;
        effectObj.Transform.LocalScale = Vector3.zero;
        Tween.Scale(effectObj.Transform, 1, 0.5f).Loops(2, LoopKind.ThereAndBack);
    }

    void ShowScore(int score)
    {
        totalScore = score;
        Tween.Kill(scoreText);
        scoreText.Value = score.ToString(CultureInfo.InvariantCulture);
    }

    // The clock

    /// <param name="minutes">Whole ones; the rest of the material's seconds doesn't count.</param>
    void SetClock(int minutes)
    {
        bool isLimited = isTimer && minutes > 0;
        timeText.Transform.Parent.Object.Active = isLimited;
        if (isLimited) Clock.Set(minutes * 60, left => timeText.Value = ClockText.Of(left), TimeIsUp);
        else Clock.Drop();
    }

    void TimeIsUp()
    {
        isOver = true;
        _BranchPause();
        DropWaits();
        _onResultCallback(1, 0, 0, 0, 0, 0, "", "", -1, 0);
    }

    // The end

    void GameOver()
    {
        isPlay = false;
        DropWaits();
        ClearRow();
        if (RhythmIndex + 1 < items.Length)
        {
            RhythmIndex++;
            PlayIntro();
            return;
        }
        SetIsHidePauseButton(true);
        isOver = true;
        Clock.Drop();
        After(ReportDelay, ShowResult);
    }

    void ShowResult()
    {
        float share = totalFruitNumber == 0 ? 0 : (float)rightFruitNumber / totalFruitNumber;
        int stars = share > ThreeStars ? 3 : share > TwoStars ? 2 : 1;
        PostToServer(stars, null, false, stars, new JsonObject
        {
            ["score"] = -1,
            ["percentage"] = share,
            ["time_consumed"] = -1,
        }.ToJsonString());
    }

    public void PostToServer(int starNumber, Action endAction, bool isCanNextQuestion, int integral, string gameoverData)
    {
        GameResultInfo result = ResultOf(0, endAction);
        (result.getStar, result.integral, result.isCanNextQuestion, result.jsonData) =
            (starNumber, integral, isCanNextQuestion, gameoverData);
        GameEnd(result);
    }

    /// <summary>How many notes have had their turn, and the last one's pitch; for those who play by the clock.</summary>
    public (int Count, int Pitch) Turn { get; private set; }
}
