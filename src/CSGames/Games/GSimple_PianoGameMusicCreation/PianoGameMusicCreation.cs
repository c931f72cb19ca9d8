using System.Collections;
using System.Globalization;
using BGTAndMidiManager;

namespace CSGames;

/// <summary>The rhythm is given, the child finds the tones: each key sends a bird to the next nest. Every melody is right.</summary>
public sealed class PianoGameMusicCreation : LittleGameBase
{
    const int FirstWhiteKey = 23, RestType = 4, HiddenType = 6, PairValue = 8;
    const float BeatSpace = 280, RowWidth = 1260, BranchHeight = 45, PairSpace = 124,
        HopTime = 0.5f, NoteTime = 0.2f, HopHeight = 100, LeadIn = 1.2f;

    /// <summary>The white keys from C4 to C5, each with a bird of its own.</summary>
    public static readonly int[] pitchArr = [60, 62, 64, 65, 67, 69, 71, 72];

    static readonly Color Grey = new(0.4f, 0.4f, 0.4f, 1);

    [TemplateField] KeyboardManager keyboard;
    [TemplateField] PianoGameMusicCreationOver pianoOver;
    [TemplateField] SceneObject birdNode, flock, keyBoradmask;
    [TemplateField] SceneObject beatPrb, nestPrb, birdPrb;
    [TemplateField] SceneObject onceAgainButton, nextButton, gameOverButton, hideButton;
    [TemplateField] Text measureText;
    [TemplateField] Image background;
    [TemplateField] List<Sprite> birdSprite;
    /// <summary>
    /// For each type of beat its outline, then its filled form. Types: whole, half, quarter, two eighths, rest, dotted half.
    /// </summary>
    [TemplateField] List<Sprite> beatNodeSprite;
    /// <summary>World units a second.</summary>
    [TemplateField] float moveSpeed = 80;
    [TemplateField] string musicName = "";

    /// <summary>The beats of each measure.</summary>
    readonly Dictionary<int, List<SmallBeat>> noteTimeDic = [];
    readonly List<SmallBeat> musicNoteTypeList = [];
    readonly List<SceneObject> nests = [], jumpBirdList = [];
    readonly List<int> downPitchList = [];
    readonly List<float> delayTimeList = [];
    CountIn countIn;
    Routine playMidiToolCor;
    SceneObject targetObj;
    string birdImagePath = "";
    int curGameIndex, curPlayPitch, lastNum;
    bool isMove, isReady, isHideBaseCtr;
    /// <summary>What the game says before the first count, until it has said it.</summary>
    string startMusic = "";
    /// <summary>The piece goes on with a further measure.</summary>
    bool isNextGame;

    List<SmallBeat> timeList => noteTimeDic[curGameIndex];

    /// <summary>That have left their keys in this measure.</summary>
    public int Birds => jumpBirdList.Count;

    // The whole piece so far, for the sheet.
    [NotCopied] public List<PitchSprite> pitchSpriteList { get; } = [];
    [NotCopied] public List<int> allPitchList { get; } = [];
    [NotCopied] public List<float> allDelayTime { get; } = [];
    /// <summary>8 for a note of a pair, else the note's length.</summary>
    [NotCopied] public List<float> allNoteType { get; } = [];
    [NotCopied] public int beatNum1 { get; private set; }
    [NotCopied] public int beatNum2 { get; private set; }
    /// <summary>Draws the sheet.</summary>
    [NotCopied] public Action<string> OnGameOverCall { get; set; }

    protected override void OnCreated()
    {
        countIn = new CountIn(this, () => isReady = hideButton.Active = true, 0, -165);
        hideButton.Get<Button>().Clicked.Add(TogglePauseControl);
        onceAgainButton.Get<Button>().Clicked.Add(ResetGame);
        nextButton.Get<Button>().Clicked.Add(() =>
        {
            isNextGame = true;
            NextGame(curGameIndex + 1);
        });
        gameOverButton.Get<Button>().Clicked.Add(Finish);
    }

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = GameMaterial.EntryOf(node);
        (beatNum1, beatNum2) = (material.Int("beatNum1"), material.Int("beatNum2"));
        ReadRhythm(material.At("list"), material.At("list2"));
        if (noteTimeDic.Count == 0) throw new InvalidDataException("The rhythm has no note to find a tone for.");
        SetThemeStyle(material);
        MidiToolBoxManager.Instance.CreateMidiToolBox();
        isHideBaseCtr = false;
        LoadMusic(material.Text("endMusic"), () => false);
        keyboard.InitKeyboard(FirstWhiteKey, pitchArr.Length);
        keyboard.onKeyDownToPitch = OnDownKey;
        SetIsHidePauseButton(true);

        pianoOver.Close();
        isNextGame = false;
        ClearAllList();
        SetBirdNodeActive(0);
        startMusic = material.Text("yindaoAudio");
    }

    /// <summary>Only a beat that shows a note takes birds. A measure without any is left out.</summary>
    void ReadRhythm(JsonNode measures, JsonNode types)
    {
        noteTimeDic.Clear();
        musicNoteTypeList.Clear();
        foreach ((int m, JsonNode measure) in measures.Items().Index())
        {
            var kinds = new SmallBeat { curSmallBeat = noteTimeDic.Count };
            List<SmallBeat> beats = [];
            foreach ((int b, JsonNode values) in measure.Items().Index())
            {
                int type = types.At(m).At(b).AsInt(HiddenType) is >= 0 and < HiddenType and int known ? known : HiddenType;
                var beat = new SmallBeat { curSmallBeat = b };
                if (type is RestType or HiddenType) beat.smallOneList.Add(0);
                else beat.smallOneList.AddRange(values.Items().Select(value => (float)value.AsNumber()));
                kinds.smallOneList.Add(type);
                beats.Add(beat);
            }
            if (!beats.Exists(beat => beat.smallOneList.Exists(value => value != 0))) continue;
            musicNoteTypeList.Add(kinds);
            noteTimeDic[noteTimeDic.Count] = beats;
        }
    }

    void SetThemeStyle(JsonNode material)
    {
        bool hasTheme = material.Int("theme") is >= 1 and <= 3;
        birdImagePath = hasTheme ? material.Text("birdImage") : "";
        MaterialPicture.ShowBackdrop(hasTheme ? material.Text("bgImage") : "", background);
    }

    /// <summary>Where none is named, or it cannot be had, the game's own stays.</summary>
    static void LoadPicture(string url, Image image) => ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(url), image);

    protected override void _BranchPlay()
    {
        if (isReady) return;
        if (startMusic == "") StartCountDwon();
        else AudioManager.Instance.PlayUrl(LessonUtil.SourceOf(startMusic), null, () =>
        {
            if (this == null || IsPaused) return;
            startMusic = "";
            StartCountDwon();
        });
    }

    protected override void _BranchPause()
    {
        if (!isReady) countIn.Stop();
    }

    /// <summary>After it the child may play.</summary>
    public void StartCountDwon() => countIn.Start();

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        MidiToolBoxManager.Instance.freeMidiToolBox();
    }

    protected override void _BranchBack() => OnStopGame();
    protected override void OnLeft() => OnStopGame();

    public void OnStopGame()
    {
        countIn.Stop();
        StopReplay();
        pianoOver.Close();
    }

    // A measure

    public void ClearAllList()
    {
        ClearMusicBirdPitch();
        jumpBirdList.Clear();
        downPitchList.Clear();
        if (isNextGame) return;
        pitchSpriteList.Clear();
        allPitchList.Clear();
        allDelayTime.Clear();
        allNoteType.Clear();
    }

    void ClearMusicBirdPitch()
    {
        StopReplay();
        foreach (SceneObject bird in jumpBirdList) Destroy(bird);
        for (int i = birdNode.Transform.ChildCount - 1; i >= 0; i--) Destroy(birdNode.Transform.Child(i).Object);
        nests.Clear();
    }

    /// <summary>Builds the beats of a measure with a nest for each note.</summary>
    void SetBirdNodeActive(int index)
    {
        curGameIndex = index;
        isReady = isMove = hideButton.Active = gameOverButton.Active = false;
        SetButtonActive(false);
        keyBoradmask.Active = false;
        measureText.Value = $"{index + 1}/{noteTimeDic.Count}";

        // Long measures are smaller, and stay on the branch.
        float size = Math.Min(1, RowWidth / (timeList.Count * BeatSpace));
        for (int i = 0; i < timeList.Count; i++)
        {
            SceneObject beat = Copy(beatPrb, birdNode.Transform);
            beat.Name = i.ToString(CultureInfo.InvariantCulture);
            beat.setScale(size);
            beat.Transform.LocalPosition = new Vector3((i - (timeList.Count - 1) / 2f) * BeatSpace * size, BranchHeight * (1 - size), 0);
            int type = TypeOf(i);
            ShowSymbol(beat, type);
            beat.Active = true;
            List<float> values = timeList[i].smallOneList;
            for (int slot = 0; slot < values.Count; slot++)
            {
                pitchSpriteList.Add(PlaceOnSheet(values[slot] == 0 && type != RestType ? HiddenType : type));
                if (values[slot] == 0) continue;
                SceneObject nest = Copy(nestPrb, beat.Transform);
                nest.Transform.LocalPosition += new Vector3((slot - (values.Count - 1) / 2f) * PairSpace, 0, 0);
                nest.Active = true;
                nests.Add(nest);
            }
        }
        pitchSpriteList.Add(new PitchSprite { pitch = PitchSprite.BarLine });
        log($"{noteTimeDic.Count}字典长度      {timeList.Count}");
        GetActiveBirdCount();
    }

    void GetActiveBirdCount()
    {
        lastNum = nests.Count;
        log($"最后一个{nests[^1].Name}    小节鸟数量{lastNum}");
    }

    int TypeOf(int beat) => (int)musicNoteTypeList[curGameIndex].smallOneList[beat];

    /// <summary>The two notes of a pair are written as quarters, which the sheet joins.</summary>
    PitchSprite PlaceOnSheet(int type) => new()
    {
        beatNoteSprite = type == HiddenType ? null : beatNodeSprite[2 * (type == 3 ? 2 : type)],
        pitch = type == RestType ? PitchSprite.Rest : 0,
        noteType = type,
    };

    /// <summary>A symbol is an outline until its nests are full.</summary>
    void ShowSymbol(SceneObject beat, int type)
    {
        Image plate = beat.getChildByName("Plate").Get<Image>(), note = beat.getChildByName("Note").Get<Image>();
        LoadPicture(birdImagePath, plate);
        plate.Color = type is RestType or HiddenType ? Grey : Color.white;
        plate.Object.getChildByName("Veil").Active = type == HiddenType && birdImagePath == "";
        note.Object.Active = type != HiddenType;
        if (type != HiddenType) Show(note, beatNodeSprite[2 * type]);
    }

    static void Show(Image note, Sprite symbol)
    {
        note.Sprite = symbol;
        note.SetNativeSize();
    }

    public void OnDownKey(int[] pitch)
    {
        int pressed = pitch.Length > 0 ? pitch[0] : 0;
        if (IsPaused || !isReady || isMove || lastNum == 0 || !pitchArr.Contains(pressed)) return;
        isMove = true;
        Transform bird = CreateBird(keyboard.GetKeyForPitch(pressed).Object, pressed).Transform;
        downPitchList.Add(pressed);
        allPitchList.Add(pressed);
        Vector3 targetPoint = TargetPosition();
        Tween.Move(bird, targetPoint, Vector3.Distance(bird.Position, targetPoint) / moveSpeed).SetEase(Ease.Linear).OnEnd(Land);
    }

    SceneObject CreateBird(SceneObject keyPoint, int pitch)
    {
        SceneObject bird = Copy(birdPrb, flock.Transform);
        bird.Name = "bird";
        bird.Get<Image>().Sprite = birdSprite[Array.IndexOf(pitchArr, pitch)];
        bird.Active = true;
        bird.Transform.Position = keyPoint.Transform.Position;
        jumpBirdList.Add(bird);
        return bird;
    }

    /// <summary>Takes the next free nest. The bird flies to the beat and hops in from there.</summary>
    Vector3 TargetPosition()
    {
        targetObj = nests[^lastNum--];
        return targetObj.getParent().Transform.Position;
    }

    void Land()
    {
        isMove = false;
        if (jumpBirdList.Count == 0) return;
        SceneObject beat = targetObj.getParent();
        Transform bird = jumpBirdList[^1].Transform;
        (bird.Position, bird.LocalScale) = (targetObj.getChildByName("Seat").Transform.Position, beat.Transform.LocalScale);
        targetObj.setAlpha(0);
        bool isBeatFull = !nests.TakeLast(lastNum).Any(nest => nest.getParent() == beat);
        if (isBeatFull)
            Show(beat.getChildByName("Note").Get<Image>(),
                beatNodeSprite[2 * TypeOf(int.Parse(beat.Name, CultureInfo.InvariantCulture)) + 1]);
        if (lastNum > 0) return;
        log("小节结束");
        DelayTime();
        playMidiToolCor = StartRoutine(PlayMidiToolBox(downPitchList, delayTimeList));
        bool isLast = curGameIndex + 1 == noteTimeDic.Count;
        if (isLast) log("游戏结束");
        SetButtonActive(true);
        nextButton.Active = !isLast;
        gameOverButton.Active = isLast;
        keyBoradmask.Active = true;
    }

    public void SetButtonActive(bool isActive) => onceAgainButton.Active = nextButton.Active = isActive;

    void DelayTime()
    {
        delayTimeList.Clear();
        foreach (List<float> values in timeList.Select(beat => beat.smallOneList))
            foreach (float value in values)
            {
                delayTimeList.Add(value);
                if (value == 0) continue;
                allNoteType.Add(values.Count == 2 ? PairValue : value);
                allDelayTime.Add(value);
            }
    }

    /// <summary>The birds sing what the child has found.</summary>
    IEnumerator PlayMidiToolBox(List<int> pitchList, List<float> delayList)
    {
        yield return Wait.Seconds(LeadIn);
        for (int i = 0; i < pitchList.Count; i++)
        {
            Transform bird = jumpBirdList[i].Transform;
            Vector3 seat = bird.LocalPosition;
            Tween.MoveLocal(bird, seat + new Vector3(0, HopHeight, 0), HopTime);
            Sing(pitchList[i]);
            yield return Wait.Seconds(NoteTime);
            Tween.Kill(bird);
            Tween.MoveLocal(bird, seat, HopTime);
            Hush();
            yield return Wait.Seconds(delayList[i]);
        }
    }

    /// <summary>The whole piece, as the sheet plays it.</summary>
    public IEnumerator GameOverPlayMidiBox(List<int> pitchList, List<float> delayList)
    {
        for (int i = 0; i < pitchList.Count; i++)
        {
            pianoOver.Point(i);
            Sing(pitchList[i]);
            yield return Wait.Seconds(delayList[i]);
            Hush();
        }
        pianoOver.Stop();
    }

    void Sing(int pitch)
    {
        Hush();
        MidiToolBoxManager.Instance.PlayMidiToolBoxNode(curPlayPitch = pitch);
    }

    public void Hush()
    {
        if (curPlayPitch > 0) MidiToolBoxManager.Instance.StopMidiToolBox(curPlayPitch);
        curPlayPitch = 0;
    }

    void StopReplay()
    {
        if (playMidiToolCor != null) StopRoutine(playMidiToolCor);
        playMidiToolCor = null;
        Hush();
    }

    // On from here

    public void ResetGame()
    {
        pianoOver.Close();
        isNextGame = false;
        NextGame(0);
    }

    public void NextGame(int Gameindex)
    {
        ClearAllList();
        SetBirdNodeActive(Gameindex);
        StartCountDwon();
    }

    void TogglePauseControl()
    {
        SetIsHidePauseButton(isHideBaseCtr);
        isHideBaseCtr = !isHideBaseCtr;
    }

    void Finish()
    {
        StopReplay();
        OnGameOverCall(musicName);
    }

    public void ShowEndView() => EndWithStars(3, "");
    public void backView() => _onResultCallback(0, 0, 0, 0, 0, ResultMode.PostAndLeave, "", "", -1, 0);

    /// <summary>The material's accompaniment, from its beginning.</summary>
    public void PlayAccompaniment()
    {
        StopAccompaniment();
        Get<AudioSource>().Play();
    }

    public void StopAccompaniment() => Get<AudioSource>().Stop();
}
