/*
 * Runs the chord screen in two modes. In lookup mode, taps on roots, rules and alterations change
 * one shared `choice`, and OnRuleChanged repaints the lists and shows its chord; in fingerboard
 * mode, frets tapped on the plate go through ChordRecognize and the matches are listed. Both ways
 * meet in ShowChord, which builds `shapes`, and ShowDifficulty, which fills the grid and passes
 * the first diagram to the hand and the lights. OnCreated settles the instrument before
 * OnFirstFrame wires the lists and calls SetInstrument, which must set `strings` before a chord is
 * shown. OnDestroyed gives the instrument back.
 */
using com.quorble.Chord;
using com.quorble.Midi;
using CSAppScripts;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>
/// Serves both as a request and as a mode: OnFirstFrame turns None and Virtualfingerboard into the
/// ChordLibrary mode, so from then on the screen is in ChordLibrary or ChordEgging.
/// </summary>
public enum ChordLibraryType { None, ChordLibrary, ChordEgging, Virtualfingerboard }

/// <summary>Chords of guitar and ukulele: how one is played and how it sounds, or which one some frets are.</summary>
public sealed class ChordLibraryScene : Component
{
    const int GuitarSound = 25, UkuleleSound = 24;
    /// <summary>The screen is laid out on a width of 800; this is one such unit on the canvas.</summary>
    public const float Unit = 1334 / DesignWidth;
    internal const float DesignWidth = 800, TopBar = 40, ListsWidth = 225, NeckWidth = 325;
    const float ItemWidth = 100, ItemHeight = 108, ItemGap = 10, MatchHeight = 36;
    const int RowsInSight = 12;
    static readonly Color chosen = Color.Parse("#4DA3FF"), pale = Color.Parse("#E8F2FD"), ink = Color.Parse("#666666");
    /// <summary>The names of difficulties and matches stand on dark tabs.</summary>
    static readonly Color selectColor = Color.white, unSelectColor = Color.Parse("#A7A7A7");

    /// <summary>What whoever opens it wants to see first.</summary>
    public static ChordLibraryType openType;
    public static ChordLibraryType currentType { get; private set; }

    /// <summary>
    /// Static values would carry over from one run of the frame loop to the next, so both go back
    /// to None when it begins.
    /// </summary>
    static ChordLibraryScene() => FrameLoop.Beginning += () => openType = currentType = ChordLibraryType.None;

    [TemplateField] SceneObject roots, rules, alterations, difficulties, addButton;
    [TemplateField] SceneObject leftPanel, eggingPanel, matches;
    [TemplateField] UiRect chordPanel, rootArea;
    [TemplateField] SceneObject hint, loginMask, titleBar;
    [TemplateField] Text chordNameText, switchText;
    [TemplateField] ChordLibraryHandCtr hand;
    [TemplateField] UIWarpContent grid;
    [TemplateField] DrawGuitarPlate plate;

    readonly ChordChoice choice = new();
    /// <summary>
    /// Null while no chord is shown, which ShowDifficulty takes as no diagrams at any difficulty.
    /// </summary>
    ChordShapes shapes;
    /// <summary>
    /// This and the next two are parallel arrays from the last fret search: the name, intervals and
    /// root of match i share the index i.
    /// </summary>
    string[] searchNameArr = [];
    int[][] searchArrArr = [];
    int[] searchRootArr;
    /// <summary>
    /// `strings` is 0 until SetInstrument runs. curSelectedItemIndex is the outlined diagram,
    /// pickedIndex the one last tapped while chords are being added.
    /// </summary>
    int strings, diffIndex, curSelectedItemIndex, pickedIndex;
    ClickGuard picks;
    InstrumentType lastInstrument;

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(false);
        // A card of the menu says what to show first, and may lend the app another instrument meanwhile.
        if (Enum.TryParse(CSceneManager.GetStrParams("openType"), out ChordLibraryType wanted)) openType = wanted;
        // Read before Lend changes it, as OnDestroyed hands this value back.
        lastInstrument = ApplicationData.Instance.instrumentType;
        if (Enum.TryParse(CSceneManager.GetStrParams("instrument_type"), out InstrumentType lent))
            ApplicationData.Instance.Lend(lent);
    }

    protected override void OnDestroyed()
    {
        if (HasLights) BLEHelper.instance.TurnOnAILight(false);
        ApplicationData.Instance.Lend(lastInstrument);
        openType = ChordLibraryType.None;
    }

    /// <summary>
    /// Lights are driven for four strings only. Before SetInstrument has run, `strings` is 0 and
    /// this is false without asking for the connection.
    /// </summary>
    bool HasLights => strings == 4 && BLEHelper.instance.isConnected;

    protected override void OnFrame()
    {
        if (Keys.WentDown("A")) ClearGuitarLine();
    }

    protected override void OnFirstFrame()
    {
        ChordRecognize.create();
        ChordFretboard.create();
        grid.onInitializeItem = onInitializeItem;
        plate.onClickCall = OnGuitarClickCall;
        roots.FillWith(ChordUtil.Instance.baseName.Length, (button, i) =>
            SetUp(button, ChordUtil.Instance.baseName[i], () => onBaseRuleClick(i)));
        rules.FillWith(ChordUtil.Instance.chordRuleBuildInArr.Length, (button, i) =>
            SetUp(button, ChordUtil.Instance.chordRuleBuildInArr[i].ruleName, () => onRuleClick(i)));
        // A twelfth of the visible area, so twelve rows are in sight and further ones are reached
        // by scrolling.
        float rowHeight = rootArea.Size.y / RowsInSight;
        Stack(roots, ChordUtil.Instance.baseName.Length, rowHeight);
        Stack(rules, ChordUtil.Instance.chordRuleBuildInArr.Length, rowHeight);
        ForEach(alterations, (button, _) =>
        {
            // Declared inside the callback, so each button has its own guard and a tap on one is
            // not taken for the second tap on another.
            ClickGuard clicks = default;
            SetUp(button, null, () =>
            {
                if (!clicks.IsSecondClick()) onRuleParamsClick(button);
            });
        });
        ForEach(difficulties, (button, i) => SetUp(button, null, () =>
        {
            AudioManager.Instance.PlayOpenSound();
            ShowDifficulty(i);
        }));
        ClickListener.Get(loginMask).onClick = _ => onCheckLogin();
        currentType = openType == ChordLibraryType.ChordEgging ? openType : ChordLibraryType.ChordLibrary;
        // Fills the whole screen through Init, so it comes after the handlers are set and the mode
        // is chosen. The instrument asked for here may be the lent one.
        SetInstrument(ApplicationData.isGuitar ? 6 : 4);
        if (openType == ChordLibraryType.Virtualfingerboard) hand.OnSimulateFingerboardButtonClick();
        // A ChordLibrary request stays readable until the screen closes; the others end here, once
        // they have been served.
        if (openType != ChordLibraryType.ChordLibrary) openType = ChordLibraryType.None;
    }

    // The buttons of a degree are named "5-", "5+" and so on.
    static int DegreeOf(SceneObject button) => int.Parse(button.Name[..^1]);
    /// <summary>
    /// "5+" gives 1 and "11-" gives -1, the same signs that OnRuleChanged compares with
    /// choice.Altered.
    /// </summary>
    static int SignOf(SceneObject button) => button.Name[^1] == '+' ? 1 : -1;

    /// <summary>
    /// The add button is recognised by reference first, so its name is not parsed as a degree.
    /// </summary>
    bool IsOffered(SceneObject alteration) => alteration == addButton ? choice.CanAdd : choice.CanAlter(DegreeOf(alteration));

    static void ForEach(SceneObject list, Action<SceneObject, int> action)
    {
        for (int i = 0; i < list.Transform.ChildCount; i++) action(list.Transform.Child(i).Object, i);
    }

    static void SetUp(SceneObject button, string name, Action clicked)
    {
        // A null name leaves the template's name and label alone. The alteration buttons need
        // that, because DegreeOf and SignOf read their names.
        if (name != null) (button.Name, button.GetInChildren<Text>(true).Value) = (name, name);
        // Assigned, not added, so setting a row up again replaces its handler instead of running
        // two.
        ClickListener.Get(button).onClick = _ => clicked();
    }

    /// <summary>Puts a list's rows below each other and lets it scroll as far as they reach.</summary>
    static void Stack(SceneObject list, int count, float rowHeight, float gap = 0)
    {
        list.Transform.Parent.Object.setContentSizeY(count * rowHeight);
        float width = list.Rect.Size.x;
        // Rows are placed by their centres: with a row height of 60, row 0 sits at 30 and row 2 at
        // 150. The gap makes a row lower but leaves the distance between centres as it is.
        ForEach(list, (row, i) => row.PlaceFromCorner(width / 2, (i + 0.5f) * rowHeight, width, rowHeight - gap));
    }

    static void Mark(SceneObject button, bool isChosen, Color otherwise)
    {
        button.setColor(isChosen ? chosen : otherwise);
        button.GetInChildren<Text>(true).Color = isChosen ? Color.white : ink;
    }

    static void SelectText(SceneObject tab, bool isChosen)
    {
        tab.GetInChildren<Text>(true).Color = isChosen ? selectColor : unSelectColor;
        tab.getChildByName("Selected").Active = isChosen;
    }

    void onCheckLogin()
    {
        // If the user has logged in since the mask was shown, a repaint is enough: OnRuleChanged
        // takes the mask away and brings the alterations back.
        if (UserHelper.Instance.isLogin) OnRuleChanged();
        else PanelManager.ShowPanel("LoginPanel", Transform);
    }

    // Instrument and mode

    void SetInstrument(int stringNum)
    {
        // Comes first because the sound, the tuning, the plate and the shapes below are chosen by
        // the number of strings.
        strings = stringNum;
        if (strings == 6) (plate.RIGHT_DIS, plate.pointWidth) = (20 * Unit, 30 * Unit);
        MidiToolbox.create(SoundFonts.Default, 0, strings == 6 ? GuitarSound : UkuleleSound);
        // The recogniser gets the strings in the reverse of TuningOf's order. It is tuned again
        // for each instrument, since the same frets make other chords on another tuning.
        ChordRecognize.setTune(ChordUtil.ReverseArr(ChordUtil.TuningOf(strings)));
        Init();
    }

    public void ChangeChordLibraryType()
    {
        AudioManager.Instance.PlayOpenSound();
        hand.LeaveFullScreen();
        currentType = currentType == ChordLibraryType.ChordLibrary ? ChordLibraryType.ChordEgging : ChordLibraryType.ChordLibrary;
        Init();
    }

    void Init()
    {
        bool isLookup = currentType == ChordLibraryType.ChordLibrary;
        switchText.Value = isLookup ? "和弦反查" : "和弦库";
        leftPanel.Active = isLookup;
        eggingPanel.Active = !isLookup;
        // Lookup leaves 225 units free at the left for the lists, fingerboard mode 325 at the
        // right for the neck. Both offsets must be set before SetChordItemSize, which works out
        // the panel's width from them.
        chordPanel.OffsetMin = new Vector2(isLookup ? ListsWidth : 0, 0) * Unit;
        chordPanel.OffsetMax = new Vector2(isLookup ? 0 : -NeckWidth, -TopBar) * Unit;
        SetChordItemSize();
        if (isLookup)
        {
            OnRuleChanged();
            return;
        }
        // In lookup mode OnRuleChanged sets these two by the login state. It does not run on this
        // path, so they are hidden here.
        alterations.Active = loginMask.Active = false;
        plate.Init(strings);
        plate.ResetChordInfor();
        ShowNothing();
    }

    /// <summary>As many diagrams in a line as fit, each in the middle of its cell.</summary>
    void SetChordItemSize()
    {
        // OffsetMax.x is zero or negative, so it is added. Lookup gives 800 - 225 = 575 units: 575
        // / 110 makes 5 per line, in cells 115 wide with 7.5 of padding. Fingerboard mode gives
        // 475 units, so 4 per line.
        float width = DesignWidth * Unit - chordPanel.OffsetMin.x + chordPanel.OffsetMax.x;
        grid.ClearWarpItem();
        grid.maxPerLine = (int)(width / ((ItemWidth + ItemGap) * Unit));
        (grid.cellWidth, grid.cellHeight) = (width / grid.maxPerLine, ItemHeight * Unit);
        grid.paddingLeft = (grid.cellWidth - ItemWidth * Unit) / 2;
    }

    // Looking up

    void onBaseRuleClick(int root)
    {
        choice.Root = root;
        OnRuleChanged();
    }

    void onRuleClick(int rule)
    {
        choice.Choose(rule);
        OnRuleChanged();
    }

    void onRuleParamsClick(SceneObject button)
    {
        // Alterations that are not on offer are merely dimmed by OnRuleChanged, so a tap on one
        // has to be turned away here.
        if (!IsOffered(button)) return;
        if (button == addButton) choice.ToggleAdd();
        else choice.ToggleAltered(DegreeOf(button), SignOf(button));
        OnRuleChanged();
    }

    void OnRuleChanged()
    {
        alterations.Active = UserHelper.Instance.isLogin;
        loginMask.Active = !alterations.Active;
        ForEach(roots, (button, i) => Mark(button, i == choice.Root, Color.white));
        ForEach(rules, (button, i) => Mark(button, i == choice.Rule, Color.white));
        ForEach(alterations, (button, _) =>
        {
            bool isAdd = button == addButton;
            button.GetOrAdd<CanvasGroup>().Alpha = IsOffered(button) ? 1 : 0.3f;
            // "5-" is lit when Altered(5) is -1 and "5+" when it is 1, so the two cannot be lit
            // together.
            Mark(button, isAdd ? choice.isAddOn : choice.Altered(DegreeOf(button)) == SignOf(button), pale);
        });
        ShowChord(choice.Name, choice.Root, choice.Intervals);
    }

    void ShowChord(string name, int root, int[] intervals)
    {
        chordNameText.Value = name;
        shapes = new ChordShapes(name, strings, root, intervals);
        // Starts on the first difficulty that has diagrams: counts of 0, 0, 4 and 1 give index 2.
        // The search stops at 3 without testing it, so if all are empty ShowDifficulty(3) finds no
        // diagrams and hides the hand.
        int first = 0;
        while (first < 3 && shapes.Of(first).Count == 0) first++;
        ShowDifficulty(first);
    }

    void ShowDifficulty(int index)
    {
        // Set before grid.Init, as is curSelectedItemIndex, because onInitializeItem reads both to
        // choose a cell's chord and outline.
        diffIndex = index;
        ForEach(difficulties, (button, i) =>
        {
            button.Active = shapes != null && shapes.Of(i).Count > 0;
            SelectText(button, i == index);
        });
        curSelectedItemIndex = 0;
        int count = shapes?.Of(index).Count ?? 0;
        hint.Active = shapes == null && currentType == ChordLibraryType.ChordEgging;
        titleBar.GetOrAdd<CanvasGroup>().Alpha = hint.Active ? 0 : 1;
        grid.ClearWarpItem();
        grid.content.Object.setPositionY(0);
        if (count == 0)
        {
            hand.HideHand(true);
            hand.ForgetChoice();
            return;
        }
        grid.Init(count);
        ShowOnInstruments(shapes.Of(index)[0]);
    }

    void ShowOnInstruments(ChordNodeInfor chord)
    {
        hand.SetFinger(chord);
        // The signed byte keeps the -1 of a silent string.
        if (HasLights) BLEHelper.instance.TurnOnLight(strings, Array.ConvertAll(chord.fretArr, fret => (sbyte)fret), false, 0);
    }

    void OnDiagramClick(ChordNodeInfor chord, int index)
    {
        ChordUtil.PlayChordSound(chord);
        if (SimulateFingerboardData.Instance.canAddChordInfor)
        {
            // While chords are being collected, a tap adds the diagram instead of selecting it.
            // The guard is asked before the index is compared, so it hears of each such tap; a
            // second tap is dropped only on the same diagram, so quick taps on 2 and then 3 both
            // count.
            bool isPicked = picks.IsSecondClick() && index == pickedIndex;
            pickedIndex = index;
            if (isPicked) return;
            if (!SimulateFingerboardData.Instance.AddChordNodeInfor(chord, chordNameText.Value)) PanelManager.ShowToast(1, "特殊和弦无法使用");
            return;
        }
        curSelectedItemIndex = index;
        // Updates the cells the grid holds now; cells filled later take their outline from
        // curSelectedItemIndex in onInitializeItem.
        foreach (UIWarpContentItem shown in grid.GetListItem) shown.Get<ChordNodeItem>().showOutLine(shown.Index == index);
        ShowOnInstruments(chord);
    }

    void onInitializeItem(SceneObject cell, int index)
    {
        ChordNodeItem item = cell.Get<ChordNodeItem>();
        item.showOutLine(index == curSelectedItemIndex);
        // Callback and button type go in before configUI, which wires taps only if there is a
        // callback and picks the sign by the type. The handler ignores the type it is given, so
        // the add sign acts just like the diagram. setChordData comes last and draws with these
        // settings.
        item.ChordClickCallback = (_, chord, _) => OnDiagramClick(chord, index);
        item.EXTEND_BUTTON_TYPE = SimulateFingerboardData.Instance.canAddChordInfor
            ? ChordNodeItem.ExtendButtonType.Add
            : ChordNodeItem.ExtendButtonType.Hidden;
        item.configUI();
        item.setChordData(shapes.Of(diffIndex)[index]);
    }

    // Looking up by frets

    void OnGuitarClickCall(int[] frets, Vector2 point)
    {
        ChordRecognize.search(frets, 0);
        ChordRecognize.getSearchData(strings, out searchNameArr, out searchArrArr, out searchRootArr, out _);
        AudioManager.Instance.PlayOpenSound();
        // No match empties the list and the diagrams, so results of earlier frets do not stay
        // beside the new ones. ShowMatch(0) below therefore has at least one match to show.
        if (searchNameArr.Length == 0)
        {
            ShowNothing();
            return;
        }
        matches.FillWith(searchNameArr.Length, onEggingInitializeItem);
        Stack(matches, searchNameArr.Length, MatchHeight * Unit, gap: 4);
        matches.Transform.Parent.Object.setPositionY(0);
        ShowMatch(0);
    }

    void onEggingInitializeItem(SceneObject match, int index) => SetUp(match, searchNameArr[index], () =>
    {
        AudioManager.Instance.PlayOpenSound();
        ShowMatch(index);
    });

    void ShowMatch(int index)
    {
        ForEach(matches, (button, i) => SelectText(button, i == index));
        ShowChord(searchNameArr[index], searchRootArr[index], searchArrArr[index]);
    }

    void ShowNothing()
    {
        // With zero rows there is nothing to call the null callback for. `shapes` must be null
        // before ShowDifficulty, which then hides the tabs and the hand and, in fingerboard mode,
        // shows the hint.
        matches.FillWith(0, null);
        chordNameText.Value = "";
        shapes = null;
        ShowDifficulty(0);
    }

    /// <summary>
    /// ShowNothing clears the results but not the tapped frets, so the plate is reset as well.
    /// </summary>
    public void ClearGuitarLine()
    {
        AudioManager.Instance.PlayOpenSound();
        plate.ResetChordInfor();
        ShowNothing();
    }

    public void OnBackClick()
    {
        ScreenResolution.resetDesignRatio();
        CSceneManager.BackScene();
    }
}
