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
    const float Spacing = 230, ReportDelay = 1;
    /// <summary>Parts of all notes from which on there are two and three stars.</summary>
    const float TwoStars = 0.1f, ThreeStars = 0.6f;

    sealed record Item(string Score, string Music, string Intro, AnimalType Animal);

    [TemplateField]
    sealed class Animal
    {
        public Sprite waiting, lit;
        public AudioClip quick, slow;
        public string hint;
        /// <summary>Units that it hops when it has its turn.</summary>
        public float hop;
    }

    /// <summary>By <see cref="AnimalType"/>.</summary>
    [TemplateField] List<Animal> animals = [];
    [TemplateField] SceneObject fruitContent, animalItem, effectObj;
    [TemplateField] Text scoreText, hint;
    [TemplateField] KeyboardManager keyboardManager;
    [TemplateField] StrokePad clickBg;
    [TemplateField] AudioSource voice;

    MusicPracticeManager engine;
    CountIn countIn;
    Item[] items = [];
    BeatRender[] beats = [];
    readonly List<SceneObject> row = [];
    /// <summary>Notes of the item by the place of their picture in its row.</summary>
    readonly Dictionary<int, int> effectIndexDic = [];
    readonly HashSet<int> curBeatIndexList = [];
    int RhythmIndex, rowEnd, totalScore, rightFruitNumber, totalFruitNumber;
    float tempoTime;
    bool isPlay, isPause, isCreate;

    Item Current => items[RhythmIndex];
    Animal Now => animals[(int)Current.Animal];

    protected override void OnCreated()
    {
        engine = Get<MusicPracticeManager>();
        (engine.onBeatTapCallback, engine.onBeatCollisionCallback, engine.onTempoTapGameOverCallBack) = (ClickRhythm, ChangeAnimalStatus, GameOver);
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

    protected override void _InitData(JsonNode node)
    {
        items = [.. node.At("game_data").At(0).At("material_data").At(0).At("itemList").Items().Select(item => new Item(
            PathOf(item, "bgt"), PathOf(item, "bgMusic"), PathOf(item, "audio_url"), (AnimalType)Math.Clamp(item.Int("animal_type"), 0, animals.Count - 1)))];
        engine.Pause();
        CancelCalls();
        countIn.Stop();
        (RhythmIndex, isPlay, isPause, isCreate, Turn) = (0, false, false, false, default);
        effectObj.Transform.LocalScale = Vector3.zero;
        keyboardManager.InitKeyboard(FirstWhiteKey, WhiteKeys);
        ClearRow();
        ShowScore(0);
        SetIsHidePauseButton(false);
    }

    static string PathOf(JsonNode item, string key) => LessonUtil.URLtoLessonPath(item.Text(key), false) ?? "";

    protected override void _BranchPlay()
    {
        if (items.Length == 0) return;
        if (isPause && isCreate) countIn.Start();
        else PlayIntro();
        isPause = false;
    }

    protected override void _BranchPause()
    {
        isPause = true;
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
        hint.Value = Now.hint;
        LayOut();
        AudioManager.Instance.PlayMp3(Current.Intro, null, () =>
        {
            if (this != null && !isPause && item == RhythmIndex && !isPlay) ClickCallBack();
        });
    }

    void LayOut()
    {
        string path = File.Exists(Current.Score) ? Current.Score : Platform.PackagedFolder + "/bgt/demo.bgt";
        SharedEngine.Scores.Claim(this);
        engine.setData(PlayMode.BeatMode, 0, int.MaxValue, path, Current.Music, false);
        beats = engine.musicScoreRender.trackRenderArr[0].beatRenderArr;
        tempoTime = MathF.Max(0.1f, 60f / engine.musicScoreRender.tempo - 0.1f);
        (rightFruitNumber, totalFruitNumber) = (0, beats.Count(beat => beat.isEmpty != 1));
        curBeatIndexList.Clear();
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

    /// <summary>One animal for each note of the measure; measures of rests are passed over.</summary>
    void PlayNextMeasure(int from)
    {
        ClearRow();
        int first = Array.FindIndex(beats, from, beat => beat.isEmpty != 1);
        if (first < 0) return;
        int measure = beats[first].measureRenderIndex;
        int[] notes = [.. Enumerable.Range(0, beats.Length).Where(i => beats[i].measureRenderIndex == measure && beats[i].isEmpty != 1)];
        for (int i = 0; i < notes.Length; i++)
        {
            SceneObject animal = animalItem.Spawn(fruitContent.Transform);
            animal.Name = "FruitItem" + i.ToString(CultureInfo.InvariantCulture);
            animal.Rect.AnchoredPosition = new Vector2((i - (notes.Length - 1) / 2f) * Spacing, 0);
            Picture(animal).Sprite = Now.waiting;
            Tween.Scale(Picture(animal).Transform, 0.3f, 0.15f).From();
            effectIndexDic[notes[i]] = row.Count;
            row.Add(animal);
        }
        rowEnd = notes[^1];
        isCreate = true;
    }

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
        if (!effectIndexDic.TryGetValue(beat, out int place)) return;
        foreach (SceneObject other in row) Picture(other).Sprite = Now.waiting;
        Image animal = Picture(row[place]);
        animal.Sprite = Now.lit;
        Tween.Complete(animal.Transform);
        Tween.MoveAnchoredY(animal.Rect, animal.Rect.AnchoredPosition.y + Now.hop, 0.16f).SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack);
        if (beats[beat].duration is Quarter or Half) voice.PlayOnce(beats[beat].duration == Quarter ? Now.quick : Now.slow);
        ClearHighLight();
        curPitchArr = beats[beat].pitchArr;
        Turn = (Turn.Count + 1, curPitchArr[0]);
        ShowHighLight();
        if (beat == rowEnd && Array.FindIndex(beats, beat + 1, b => b.isEmpty != 1) >= 0)
            CallLater(NextRow, tempoTime * (beats[beat].duration == Half ? 1.5f : 0.7f));
    }

    void NextRow()
    {
        if (isPlay) PlayNextMeasure(rowEnd + 1);
    }

    // Answers

    /// <param name="result">1 for a press in time.</param>
    void ClickRhythm(int result, int beat)
    {
        if (!isPlay || !effectIndexDic.TryGetValue(beat, out int place) || !curBeatIndexList.Add(beat)) return;
        ClearHighLight();
        if (result != 1) return;
        rightFruitNumber++;
        ShowScore(totalScore + PointsOfNote);
        Tween.Kill(effectObj.Transform);
        effectObj.Transform.Position = row[place].Transform.Position;
        effectObj.Transform.LocalScale = Vector3.zero;
        Tween.Scale(effectObj.Transform, 1, 0.22f).Loops(2, LoopKind.ThereAndBack);
    }

    void ShowScore(int score)
    {
        totalScore = score;
        scoreText.Value = score.ToString(CultureInfo.InvariantCulture);
    }

    // The end

    void GameOver()
    {
        isPlay = isCreate = false;
        CancelCalls();
        ClearRow();
        if (RhythmIndex + 1 < items.Length)
        {
            RhythmIndex++;
            PlayIntro();
            return;
        }
        SetIsHidePauseButton(true);
        CallLater(ShowResult, ReportDelay);
    }

    void ShowResult()
    {
        float share = totalFruitNumber == 0 ? 0 : (float)rightFruitNumber / totalFruitNumber;
        EndWithStars(
            share > ThreeStars ? 3 : share > TwoStars ? 2 : 1,
            new JsonObject { ["score"] = -1, ["percentage"] = share, ["time_consumed"] = -1 }.ToJsonString());
    }

    /// <summary>How many notes have had their turn, and the last one's pitch; for those who play by the clock.</summary>
    public (int Count, int Pitch) Turn { get; private set; }
}
