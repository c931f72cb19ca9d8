using System.Collections;
using System.Globalization;
using BGTAndMidiManager;

namespace CSGames;

/// <summary>One note of the melody. Pitch is <see cref="Rest"/> where nothing sounds.</summary>
public readonly record struct MelodyNote(int Measure, int Beat, int Type, int Pitch, float Seconds)
{
    public const int Rest = -1;
}

/// <summary>The rhythm is given, the child finds the tones: each key sends a bird to the next nest. Every melody is right.</summary>
public sealed class PianoGameMusicCreation : LittleGameBase
{
    const int FirstWhiteKey = 23, RestType = 4, HiddenType = 6;
    const float BeatSpace = 280, PairSpace = 124, HopTime = 0.5f, NoteTime = 0.2f, HopHeight = 100, LeadIn = 1.2f;

    /// <summary>The white keys from C4 to C5, each with a bird of its own.</summary>
    public static readonly int[] pitchArr = [60, 62, 64, 65, 67, 69, 71, 72];

    static readonly Color Grey = new(0.4f, 0.4f, 0.4f, 1);

    sealed record Beat(int Type, float[] Values);

    [TemplateField] KeyboardManager keyboard;
    [TemplateField] PianoGameMusicCreationOver pianoOver;
    [TemplateField] SceneObject birdNode, flock, keyBoradmask;
    [TemplateField] SceneObject beatPrb, nestPrb, birdPrb;
    [TemplateField] SceneObject onceAgainButton, nextButton, gameOverButton, hideButton;
    [TemplateField] Text measureText;
    [TemplateField] Image background;
    [TemplateField] List<Sprite> birdSprite;
    /// <summary>For each type of beat its outline, then its filled form.</summary>
    [TemplateField] List<Sprite> beatNodeSprite;
    /// <summary>World units a second.</summary>
    [TemplateField] float moveSpeed = 80;

    readonly List<Beat[]> noteTimeDic = [];
    readonly List<SceneObject> nests = [], jumpBirdList = [];
    readonly List<int> downPitchList = [];
    CountIn countIn;
    Routine replay;
    string birdImagePath = "";
    int curGameIndex, curPlayPitch;
    bool isMove, isReady, isHideBaseCtr;

    /// <summary>That have left their keys in this measure.</summary>
    public int Birds => jumpBirdList.Count;
    [NotCopied] public List<MelodyNote> melody { get; } = [];
    [NotCopied] public string beatNum1 { get; private set; } = "4";
    [NotCopied] public string beatNum2 { get; private set; } = "4";

    protected override void OnCreated()
    {
        countIn = new CountIn(this, () => isReady = hideButton.Active = true);
        hideButton.Get<Button>().Clicked.Add(TogglePauseControl);
        onceAgainButton.Get<Button>().Clicked.Add(ResetGame);
        nextButton.Get<Button>().Clicked.Add(NextGame);
        gameOverButton.Get<Button>().Clicked.Add(Finish);
    }

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = node.At("game_data").At(0).At("material_data").At(0);
        (beatNum1, beatNum2) = (material.Text("beatNum1", "4"), material.Text("beatNum2", "4"));
        JsonNode types = material.At("list2");
        noteTimeDic.Clear();
        foreach ((int m, JsonNode measure) in material.At("list").Items().Index())
            noteTimeDic.Add([.. measure.Items().Select((beat, b) => BeatOf(beat, types.At(m).At(b)))]);
        noteTimeDic.RemoveAll(measure => !measure.Any(beat => beat.Values.Any(value => value != 0)));
        if (noteTimeDic.Count == 0) throw new InvalidDataException("The rhythm has no note to find a tone for.");
        bool hasTheme = material.Int("theme") is >= 1 and <= 3;
        birdImagePath = hasTheme ? material.Text("birdImage") : "";
        if (hasTheme && material.Text("bgImage") != "") MaterialPicture.Show(material.Text("bgImage"), background);
        MidiToolBoxManager.Instance.CreateMidiToolBox();
        isHideBaseCtr = false;
        if (material.Text("endMusic") != "") LoadMusic(material.Text("endMusic"), () => false);
        keyboard.InitKeyboard(FirstWhiteKey, pitchArr.Length);
        keyboard.onKeyDownToPitch = OnDownKey;
        SetIsHidePauseButton(true);

        ClearPiece();
        SetUpMeasure();
        if (material.Text("yindaoAudio") == "") countIn.Start();
        else AudioManager.Instance.PlayUrl(material.Text("yindaoAudio"), null, () => { if (this != null) countIn.Start(); });
    }

    /// <summary>A hidden beat, or one without a type, takes no bird.</summary>
    static Beat BeatOf(JsonNode values, JsonNode type) => type.AsInt(HiddenType) is >= 0 and < HiddenType and int known
        ? new Beat(known, [.. values.Items().Select(value => known == RestType ? 0 : (float)value.AsNumber())])
        : new Beat(HiddenType, []);

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        MidiToolBoxManager.Instance.freeMidiToolBox();
    }

    protected override void _BranchPlay() => isPlayGame = true;
    protected override void _BranchPause() => isPlayGame = false;

    protected override void _BranchBack()
    {
        countIn.Stop();
        StopReplay();
        pianoOver.Close();
    }

    protected override void OnDisabled() => _BranchBack();

    // A measure

    void ClearPiece()
    {
        pianoOver.Close();
        melody.Clear();
        curGameIndex = 0;
    }

    void SetUpMeasure()
    {
        StopReplay();
        isReady = isMove = hideButton.Active = false;
        foreach (SceneObject bird in jumpBirdList) Destroy(bird);
        for (int i = birdNode.Transform.ChildCount - 1; i >= 0; i--) Destroy(birdNode.Transform.Child(i).Object);
        jumpBirdList.Clear();
        nests.Clear();
        downPitchList.Clear();
        keyBoradmask.Active = false;
        measureText.Value = $"{curGameIndex + 1}/{noteTimeDic.Count}";

        Beat[] beats = noteTimeDic[curGameIndex];
        for (int i = 0; i < beats.Length; i++)
        {
            SceneObject beat = Copy(beatPrb, birdNode.Transform);
            beat.Name = i.ToString(CultureInfo.InvariantCulture);
            beat.Transform.LocalPosition = new Vector3((i - (beats.Length - 1) / 2f) * BeatSpace, 0, 0);
            ShowSymbol(beat, beats[i].Type);
            beat.Active = true;
            float[] values = beats[i].Values;
            for (int slot = 0; slot < values.Length; slot++)
            {
                if (values[slot] == 0) continue;
                SceneObject nest = Copy(nestPrb, beat.Transform);
                nest.Transform.LocalPosition += new Vector3((slot - (values.Length - 1) / 2f) * PairSpace, 0, 0);
                nest.Active = true;
                nests.Add(nest);
            }
        }
    }

    /// <summary>A symbol is an outline until its nests are full.</summary>
    void ShowSymbol(SceneObject beat, int type)
    {
        Image plate = beat.getChildByName("Plate").Get<Image>(), note = beat.getChildByName("Note").Get<Image>();
        if (birdImagePath != "") MaterialPicture.Show(birdImagePath, plate);
        plate.Color = type is RestType or HiddenType ? Grey : Color.white;
        note.Object.Active = type != HiddenType;
        if (type == HiddenType) return;
        note.Sprite = beatNodeSprite[2 * type];
    }

    void OnDownKey(int[] pitches)
    {
        int pitch = pitches.Length > 0 ? pitches[0] : 0, kind = Array.IndexOf(pitchArr, pitch);
        if (!isPlayGame || !isReady || isMove || kind < 0 || jumpBirdList.Count == nests.Count) return;
        SceneObject nest = nests[jumpBirdList.Count], bird = Copy(birdPrb, flock.Transform);
        bird.Name = "bird";
        bird.Get<Image>().Sprite = birdSprite[kind];
        bird.Active = true;
        bird.Transform.Position = keyboard.GetKeyForPitch(pitch).Transform.Position;
        jumpBirdList.Add(bird);
        downPitchList.Add(pitch);
        isMove = true;
        Vector3 targetPoint = nest.getChildByName("Seat").Transform.Position;
        Tween.Move(bird.Transform, targetPoint, Vector3.Distance(bird.Transform.Position, targetPoint) / moveSpeed).SetEase(Ease.Linear).OnEnd(Land);
    }

    void Land()
    {
        isMove = false;
        if (jumpBirdList.Count == 0) return;
        SceneObject taken = nests[jumpBirdList.Count - 1], beat = taken.getParent();
        taken.setAlpha(0);
        int type = noteTimeDic[curGameIndex][int.Parse(beat.Name, CultureInfo.InvariantCulture)].Type;
        bool isBeatFull = !nests.Skip(jumpBirdList.Count).Any(nest => nest.getParent() == beat);
        if (isBeatFull) beat.getChildByName("Note").Get<Image>().Sprite = beatNodeSprite[2 * type + 1];
        if (jumpBirdList.Count < nests.Count) return;
        log("小节结束");
        Record();
        replay = StartRoutine(PlayMeasure());
        bool isLast = curGameIndex + 1 == noteTimeDic.Count;
        if (isLast) log("游戏结束");
        nextButton.Active = !isLast;
        gameOverButton.Active = isLast;
        keyBoradmask.Active = true;
    }

    void Record()
    {
        int played = 0;
        Beat[] beats = noteTimeDic[curGameIndex];
        for (int i = 0; i < beats.Length; i++)
            foreach (float value in beats[i].Values)
                if (value != 0) melody.Add(new(curGameIndex, i, beats[i].Type, downPitchList[played++], value));
                else if (beats[i].Type == RestType) melody.Add(new(curGameIndex, i, RestType, MelodyNote.Rest, 0));
    }

    /// <summary>The birds sing what the child has found.</summary>
    IEnumerator PlayMeasure()
    {
        yield return Wait.Seconds(LeadIn);
        MelodyNote[] notes = [.. melody.Where(note => note.Measure == curGameIndex && note.Pitch != MelodyNote.Rest)];
        for (int i = 0; i < notes.Length; i++)
        {
            Transform bird = jumpBirdList[i].Transform;
            Vector3 seat = bird.LocalPosition;
            Tween.MoveLocal(bird, seat + new Vector3(0, HopHeight, 0), HopTime);
            Sing(notes[i].Pitch);
            yield return Wait.Seconds(NoteTime);
            Tween.Kill(bird);
            Tween.MoveLocal(bird, seat, HopTime);
            Hush();
            yield return Wait.Seconds(notes[i].Seconds);
        }
    }

    public void Sing(int pitch)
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
        if (replay != null) StopRoutine(replay);
        replay = null;
        Hush();
    }

    // On from here

    public void ResetGame()
    {
        ClearPiece();
        SetUpMeasure();
        countIn.Start();
    }

    void NextGame()
    {
        curGameIndex++;
        SetUpMeasure();
        countIn.Start();
    }

    void TogglePauseControl()
    {
        SetIsHidePauseButton(isHideBaseCtr);
        isHideBaseCtr = !isHideBaseCtr;
    }

    void Finish()
    {
        StopReplay();
        pianoOver.GameOver();
    }

    public void ShowEndView() => EndWithStars(3, "");
    public void backView() => _onResultCallback(0, 0, 0, 0, 0, 6, "", "", -1, 0);

    /// <summary>The material's accompaniment, from its beginning.</summary>
    public void PlayAccompaniment()
    {
        StopAccompaniment();
        Get<AudioSource>().Play();
    }

    public void StopAccompaniment() => Get<AudioSource>().Stop();
}
