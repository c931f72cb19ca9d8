/*
 * Runs a round in which cards from a row are dragged into the slots of a grid, and a looping timer
 * sounds the grid cell by cell. _InitData clears the last round, builds cards and cells and leaves
 * all at rest until _BranchPlay. The TogglePlay switch is the one way to start or stop the piece:
 * code that wants silence turns it off, and PlayOrStop does the rest. Slots work likewise, since
 * changing a slot's toggle leads to FillOrFree, which keeps listPitchCells and the buttons in
 * step. The clock ends the round through End.
 */
using System.Globalization;
using InstrumentType = CSGames.AnimalAnimat.InstrumentType;

namespace CSGames;

/// <summary>
/// The child puts instruments on a grid, and three animals play it round and round.
/// Nothing is judged; the game ends with its time.
/// </summary>
public sealed class RhythmCreation_Mono : RhythmCreation
{
    const int PartsOfWhole = 16;
    const float SlotWidth = 88, CardSpace = 184, CardRowWidth = 640;

    [TemplateField] CanvasGroup canvasGroup;
    [TemplateField] SceneObject transBeatCell, transInstrument, transOperationArea, hint, speedPanel, transMessage;
    [TemplateField] Text textCountDown, textSpeed;
    [TemplateField] Button buttonClear, buttonSpeed1, buttonSpeed2;
    [TemplateField] ArcSlider sliderSpeed;
    [TemplateField] Image speedLight;
    [TemplateField] Toggle TogglePlay;
    [TemplateField] ScrollBar scrollbarProcess;
    [TemplateField] AnimalAnimat animalFox, animalRabbit, animalRaccoon;
    [TemplateField] AudioClip audioClipMetronome;
    [TemplateField] Sprite spriteBell, spriteGuiro, spriteTriangle, spriteCastanet, spriteHandDrum;
    [TemplateField] Sprite spriteEggShaker, spriteTwinToneBlock, spriteCandy;
    [TemplateField] Sprite spriteQuarterRest, spriteQuaver, spriteDemiquaver, spriteMinim;

    static readonly Color red = new(1, 0, 0), yellow = new(1, 0.922f, 0.016f), blue = new(0, 0, 1);

    /// <summary>
    /// The cards in the row, the cells in the order of time, and the highlights now shining.
    /// </summary>
    readonly List<SceneObject> listBuffer = [], listBeatGroup = [], lit = [];
    /// <summary>
    /// The filled slots. FillOrFree adds and removes them, so a slot is changed through its toggle
    /// and not through this list.
    /// </summary>
    readonly List<Toggle> listPitchCells = [];
    CSTimer process, meter;
    /// <summary>
    /// The copy that follows the finger, and the card it was taken from. Both are null when nothing
    /// is dragged.
    /// </summary>
    SceneObject transCurDragCell, draggedCard;
    /// <summary>
    /// The next cell to sound in this round of the measure; equal to the number of cells when all
    /// have sounded.
    /// </summary>
    int curBeatIndex;
    RhythmCreation_MonoJson curRCMData;
    float curSpeed;
    /// <summary>A pause or the choice of the speed has stopped the child's piece.</summary>
    bool isPLayingMode;

    RoundClock Clock => RoundClock.Of(this);
    AnimalAnimat[] Animals => [animalFox, animalRabbit, animalRaccoon];
    /// <summary>In the order of <see cref="InstrumentType"/>.</summary>
    Sprite[] InstrumentPictures =>
        [spriteBell, spriteGuiro, spriteTriangle, spriteCastanet, spriteHandDrum, spriteEggShaker, spriteTwinToneBlock, spriteCandy];

    /// <summary>A cell lasts one beat of the metronome.</summary>
    float CellTime => 60 / curSpeed * curRCMData.timeSignData.fenmu / 4;

    /// <summary>
    /// Needs curRCMData, whose limits turn the speed into the dial's part: with 60 to 120, a speed
    /// of 90 gives 0.5. The dial's value is a plain field, so setting it neither moves the handle
    /// nor calls ChangeSpeed back.
    /// </summary>
    [NotCopied]
    public float CurSpeed
    {
        get => curSpeed;
        set
        {
            curSpeed = value;
            sliderSpeed.value = (value - curRCMData.speedMin) / (curRCMData.speedMax - curRCMData.speedMin);
            textSpeed.Value = value.ToString("00", CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Seconds left.</summary>
    [NotCopied]
    public int CurCountDown
    {
        get;
        set
        {
            field = value;
            textCountDown.Value = ClockText.Of(value);
        }
    }

    protected override void OnCreated()
    {
        TogglePlay.Changed.Add(PlayOrStop);
        buttonClear.Clicked.Add(Reset);
        buttonSpeed1.Clicked.Add(OpenSpeed);
        buttonSpeed2.Clicked.Add(CloseSpeed);
        sliderSpeed.onValueChanged = ChangeSpeed;
        sliderSpeed.Init();
    }

    protected override void OnFirstFrame() => Time.TargetFrameRate = 60;

    public void ShowMessage(string message, float duration) => FadingMessage.Show(transMessage, message, duration);

    protected override void _InitData(JsonNode node)
    {
        // Material may arrive while an earlier round still stands; its cards, cells and timers
        // must go before new ones are made.
        _BranchBack();
        isPLayingMode = false;
        // Must be set before InitSetting, because CurSpeed and CellTime read this field.
        curRCMData = GetRhythmCreation_Mono(node);
        InitSetting(curRCMData);
        BranchPause(false);
    }

    static RhythmCreation_MonoJson GetRhythmCreation_Mono(JsonNode node) => new(GameMaterial.EntryOf(node));

    void InitSetting(RhythmCreation_MonoJson material)
    {
        CurSpeed = material.speedDefault;
        // CurSpeed has set only the dial's value; this moves the handle to match.
        sliderSpeed.ReSet(sliderSpeed.value);

        foreach (RhythmCreation_MonoJson.InstrumentList entry in material.instrumentList) AddCard(entry.instrument, entry.note);
        // As wide as there is room beside the buttons.
        Layout.Shrink(transInstrument.Transform.Parent, CardSpace * listBuffer.Count, CardRowWidth);
        SetViewNoteCell(material.timeSignData);
        // The grid is still empty, so this shows the hint and locks the play and clear buttons.
        ShowWhatIsLeftToDo();
        scrollbarProcess.Value = 0;

        // The clock is only set here; _BranchPlay lets it run.
        Clock.Set(material.countdown, left => CurCountDown = (int)left, End);
    }

    protected override void _BranchPlay()
    {
        Clock.Go();
        canvasGroup.BlocksHits = true;
        foreach (AnimalAnimat animal in Animals) animal.PlayIdle();
        // Takes up a piece that was interrupted, unless the child chose the pause. The flag is
        // used once and then cleared, so a later start does not repeat it.
        TogglePlay.IsOn |= isPLayingMode && !IsPauseChosen;
        isPLayingMode = false;
    }

    protected override void _BranchPause()
    {
        HideSpeed();
        // Read before the base call, which turns the toggle off. The |= keeps what OpenSpeed
        // noted: with the speed panel open the toggle is already off, yet the piece should go on
        // later.
        isPLayingMode |= TogglePlay.IsOn;
        base._BranchPause();
    }

    public override void BranchPause(bool isInteractable)
    {
        // Runs PlayOrStop, which drops the timer and puts out the lights.
        TogglePlay.IsOn = false;
        foreach (AnimalAnimat animal in Animals) animal.StopSequence();
        Clock.Rest();
        // While choosing the speed the child must still reach the dial and its button, so hits are
        // let through then.
        canvasGroup.BlocksHits = isInteractable;
    }

    /// <summary>
    /// Takes the round down to an empty stage and may be called when there is none. The cells go
    /// without their toggles being turned off, so listPitchCells has to be cleared by hand.
    /// </summary>
    protected override void _BranchBack()
    {
        HideSpeed();
        BranchPause(false);
        Clock.Drop();
        StopTimers();
        PutDown();
        ClearBuffer();
        foreach (SceneObject cell in listBeatGroup) Destroy(cell);
        listBeatGroup.Clear();
        listPitchCells.Clear();
    }

    // A lesson may go on without a word, and must not get a sound later.
    protected override void OnDisabled()
    {
        Stop(ref process);
        Stop(ref meter);
    }

    protected override void OnDestroyed()
    {
        StopTimers();
        base.OnDestroyed();
    }

    void StopTimers()
    {
        Stop(ref process);
        Stop(ref meter);
    }

    /// <summary>
    /// Also empties the field, so stopping twice does no harm and an old timer is not kept.
    /// </summary>
    static void Stop(ref CSTimer timer)
    {
        timer?.Stop();
        timer = null;
    }

    /// <summary>
    /// Reached when the clock runs out. The stage is cleared before the result is sent; curRCMData
    /// survives that, so its countdown can still be reported. The stars are three whatever was
    /// made.
    /// </summary>
    void End()
    {
        BranchBack();
        EndWithStars(3, $"{{\"countdown\":{curRCMData.countdown.ToString(CultureInfo.InvariantCulture)}}}");
    }

    // Cards

    void AddCard(string instrument, int note)
    {
        // TryParse also accepts numbers such as 99, hence the second test. An unknown instrument
        // is logged and gets no card, so the cards after it move up one place and go to other
        // animals.
        if (!Enum.TryParse(instrument, out InstrumentType type) || !Enum.IsDefined(type))
        {
            logError($"There is no instrument '{instrument}'.");
            return;
        }
        SceneObject card = Copy(transInstrument, transInstrument.Transform.Parent);
        card.Name = type.ToString();
        card.getChildByName("Picture").Get<Image>().Sprite = InstrumentPictures[(int)type];
        Image symbol = card.getChildByName("Note").Get<Image>();
        // A note of 0 hides the symbol; a number without a picture below keeps the one of the
        // pattern card.
        symbol.Object.Active = note != 0;
        symbol.Sprite = note switch
        {
            2 => spriteMinim,
            8 => spriteQuaver,
            16 => spriteDemiquaver,
            -4 => spriteQuarterRest,
            _ => symbol.Sprite,
        };
        var touch = card.Get<EventTrigger>();
        touch.Entries.Add((EventTrigger.Kind.Down, _ => PickUp(card)));
        // Another finger may press a second card, which PickUp ignores. The test keeps that finger
        // from moving or dropping the first card.
        touch.Entries.Add((EventTrigger.Kind.Drag, e => { if (draggedCard == card) Carried.Follow(transCurDragCell.Rect, e); }));
        touch.Entries.Add((EventTrigger.Kind.Up, e => { if (draggedCard == card) Drop(e); }));
        card.Active = true;
        PushBuffer(card);
    }

    public void PushBuffer(SceneObject card)
    {
        if (!listBuffer.Contains(card)) listBuffer.Add(card);
    }

    /// <summary>Drops the cards whose names contain the flag; without one, all.</summary>
    public void ClearBuffer(string flag = "")
    {
        // The search returns a new list, so cards can be taken out of listBuffer during the loop.
        foreach (SceneObject card in GetInBuffersByName(flag ?? ""))
        {
            Destroy(card);
            listBuffer.Remove(card);
        }
    }

    public SceneObject GetInBufferByName(string name) => listBuffer.Find(card => card.Name == name);
    public List<SceneObject> GetInBuffersByName(string flag) =>
        listBuffer.FindAll(card => card.Name.Contains(flag, StringComparison.Ordinal));

    void PickUp(SceneObject card)
    {
        if (draggedCard != null) return;
        draggedCard = card;
        transCurDragCell = Copy(card, Transform);
        transCurDragCell.Transform.Position = card.Transform.Position;
        // The copy hangs outside the row, which may have been shrunk to fit; taking over the row's
        // scale keeps it the same size as the card.
        transCurDragCell.Transform.LocalScale = card.Transform.Parent.LocalScale;
    }

    void PutDown()
    {
        if (transCurDragCell != null) Destroy(transCurDragCell);
        transCurDragCell = draggedCard = null;
    }

    /// <summary>Into the free place under the finger. The animal plays either way, so a tap lets the child hear the instrument.</summary>
    void Drop(PointerEvent e)
    {
        // The hidden pattern of all cards comes first, so the first card is 1.
        int position = draggedCard.Transform.SiblingIndex;
        List<PointerHit> hits = [];
        PointerDispatcher.Current.CastAll(e.Position, hits);
        // Of all that lies under the finger, only toggles inside the grid count. The result is
        // null when the card is let go elsewhere.
        Toggle slot = hits.Select(hit => hit.Object.Get<Toggle>())
            .LastOrDefault(toggle => toggle != null && toggle.Transform.IsChildOf(transOperationArea.Transform));
        // A free slot is not interactable; a filled one is, so that a tap can empty it. A card
        // dropped on a filled slot therefore changes nothing there.
        if (slot != null && !slot.Interactable)
        {
            // The name is what PlayInstrument later reads: the second card, a hand drum, gives
            // 2_HandDrum.
            slot.Name = $"{position}_{draggedCard.Name}";
            SceneObject picture = slot.Object.getChildByName("Picture"), symbol = picture.getChildByName("Note"),
                from = transCurDragCell.getChildByName("Note");
            picture.Get<Image>().Sprite = transCurDragCell.getChildByName("Picture").Get<Image>().Sprite;
            symbol.Get<Image>().Sprite = from.Get<Image>().Sprite;
            symbol.Active = from.Active;
            // Comes last, since it runs FillOrFree, which shows the picture prepared above and
            // lists the slot.
            slot.IsOn = true;
        }
        // Must precede PutDown, which forgets the dragged card.
        PlayInstrument($"{position}_{draggedCard.Name}");
        PutDown();
    }

    /// <param name="name">The place of the card and the instrument: 1_Bell.</param>
    void PlayInstrument(string name)
    {
        // 2_HandDrum gives animal 1, counted from 0, and the hand drum.
        string[] parts = name.Split('_');
        int animal = int.Parse(parts[0], CultureInfo.InvariantCulture) - 1;
        // There are three animals, so a fourth card and those after it play nothing.
        if (animal < Animals.Length) Animals[animal].PlaySequence(Enum.Parse<InstrumentType>(parts[1]));
    }

    // Grid

    /// <summary>A cell for each sixteenth of the measure; every other beat is coloured.</summary>
    void SetViewNoteCell((int fenzi, int fenmu) metre)
    {
        // A 3/4 measure has 16 / 4 = 4 cells per beat and 12 in all; 6/8 has 2 per beat and also
        // 12.
        int cellsPerBeat = PartsOfWhole / metre.fenmu, count = metre.fenzi * cellsPerBeat;
        float width = transOperationArea.Rect.LocalRect.width / Math.Max(1, count);
        for (int i = 0; i < count; i++)
        {
            SceneObject cell = Copy(transBeatCell, transOperationArea.Transform);
            cell.Name = i.ToString(CultureInfo.InvariantCulture);
            cell.Rect.SetSize(new Vector2(width, cell.Rect.LocalRect.height));
            // Centres the row on 0: twelve cells of width 50 run from (0.5 - 6) * 50 = -275 to
            // 275.
            cell.Transform.LocalPosition = new Vector3((i + 0.5f - count / 2f) * width, 0, 0);
            cell.Active = true;
            listBeatGroup.Add(cell);

            Color[] colors = i / cellsPerBeat % 2 == 0 ? [Color.white, Color.white, Color.white] : [red, yellow, blue];
            List<Toggle> slots = cell.GetAllInChildren<Toggle>();
            for (int k = 0; k < slots.Count; k++)
            {
                Toggle slot = slots[k];
                slot.Get<Image>().Color = colors[k % colors.Length];
                // Pictures shrink in cells narrower than SlotWidth but are not enlarged in wider
                // ones.
                slot.Object.getChildByName("Picture").Transform.LocalScale = Vector3.one * Math.Min(1, width / SlotWidth);
                slot.Changed.Add(on => FillOrFree(slot, on));
            }
        }
    }

    void FillOrFree(Toggle slot, bool isFilled)
    {
        SceneObject picture = slot.Object.getChildByName("Picture");
        slot.Interactable = isFilled;
        picture.Active = isFilled;
        if (isFilled)
        {
            listPitchCells.Add(slot);
            Tween.PunchScale(picture.Transform, new Vector3(0.25f, 0.25f, 0), 0.3f);
        }
        else
        {
            listPitchCells.Remove(slot);
            // The slot may be emptied while it sounds, and its light must not stay on.
            slot.Object.getChildByName("HighLight").Active = false;
        }
        ShowWhatIsLeftToDo();
    }

    void ShowWhatIsLeftToDo()
    {
        bool isEmpty = listPitchCells.Count == 0;
        // Emptying the grid also stops the piece. The button is still locked only when the first
        // slot has just been filled, so it bounces once and not for every card.
        if (isEmpty) TogglePlay.IsOn = false;
        else if (!TogglePlay.Interactable) Tween.PunchScale(TogglePlay.Transform, new Vector3(0.15f, 0.15f, 0), 0.5f, 4);
        TogglePlay.Interactable = buttonClear.Interactable = !isEmpty;
        hint.Active = isEmpty;
    }

    public void Reset()
    {
        TogglePlay.IsOn = false;
        scrollbarProcess.Value = 0;
        // Turning a slot off removes it from listPitchCells, so the loop runs over a copy.
        foreach (Toggle slot in listPitchCells.ToArray()) slot.IsOn = false;
    }

    // Playing

    void PlayOrStop(bool isPlaying)
    {
        // Both ways begin from nothing: a start after a stop plays from the first cell, not from
        // where it was.
        Stop(ref process);
        Unlight();
        curBeatIndex = 0;
        if (isPlaying) StartMoveScrollbar();
    }

    /// <summary>
    /// One turn lasts the whole measure: at speed 120 with a lower number of 4 a cell takes 0.5 s,
    /// so 16 cells take 8 s. The length is fixed when the timer is made, so a new speed needs a new
    /// start.
    /// </summary>
    void StartMoveScrollbar() => process = CSTimer.AddTimer(CellTime * listBeatGroup.Count, "Process", loop: true, ignorTimescale: false)
        .OnUpdated(Advance)
        .OnCompleted(() => curBeatIndex = 0);

    /// <summary>A cell sounds when the bar has reached its middle, however long the frame was.</summary>
    void Advance(float part)
    {
        scrollbarProcess.Value = part;
        // With 16 cells, a slow frame that jumps to part 0.1 gives 1.6, which passes 0.5 and 1.5,
        // so cells 0 and 1 both sound in that frame.
        while (curBeatIndex < listBeatGroup.Count && part * listBeatGroup.Count >= curBeatIndex + 0.5f)
            PlayMIDIToolBoxByKey(listBeatGroup[curBeatIndex++]);
    }

    void PlayMIDIToolBoxByKey(SceneObject cell)
    {
        // Only the current cell shines, and an empty cell still puts out the one before.
        Unlight();
        List<Toggle> filled = listPitchCells.FindAll(slot => slot.Transform.IsChildOf(cell.Transform));
        foreach (Toggle slot in filled)
        {
            SceneObject light = slot.Object.getChildByName("HighLight");
            light.Active = true;
            lit.Add(light);
        }
        // The same card may fill several slots of a cell; all of them light up, but its animal
        // plays once.
        foreach (string name in filled.Select(slot => slot.Name).Distinct()) PlayInstrument(name);
    }

    void Unlight()
    {
        // A light may have been destroyed with its cell since it was lit.
        foreach (SceneObject light in lit) if (light != null) light.Active = false;
        lit.Clear();
    }

    // Speed

    void OpenSpeed()
    {
        // Noted before BranchPause turns the toggle off, or the piece would be forgotten.
        isPLayingMode = TogglePlay.IsOn;
        BranchPause(true);
        speedPanel.Active = true;
        PlayMeterAudio();
    }

    void CloseSpeed()
    {
        HideSpeed();
        // _BranchPlay turns the toggle on again if OpenSpeed found it on, and the timer made then
        // uses the new speed.
        BranchPlay();
    }

    void HideSpeed()
    {
        speedPanel.Active = false;
        Stop(ref meter);
    }

    void ChangeSpeed(float value)
    {
        // With limits of 60 and 120, a dial at 0.25 gives 75.
        float speed = curRCMData.speedMin + (curRCMData.speedMax - curRCMData.speedMin) * value;
        bool showsTheSame = MathF.Round(speed) == MathF.Round(CurSpeed);
        CurSpeed = speed;
        // A finger that rests would begin the beat anew in each frame, and nothing would be heard.
        if (!showsTheSame) PlayMeterAudio();
    }

    void PlayMeterAudio()
    {
        Stop(ref meter);
        // The first click comes after one full beat. The lamp changes colour with each click, so
        // it shows the beat as well.
        meter = CSTimer.AddTimer(CellTime, "Meter", loop: true).OnCompleted(() =>
        {
            Get<AudioSource>().PlayOnce(audioClipMetronome);
            speedLight.Color = speedLight.Color == yellow ? Color.white : yellow;
        });
    }
}
