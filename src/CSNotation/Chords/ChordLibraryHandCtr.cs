using CSAppScripts;
using StageEngine;
using StgUtils;

namespace CSNotation;

/// <summary>What stands above the library's diagrams: the hand that holds the chosen chord, and the chords picked for the simulator.</summary>
public sealed class ChordLibraryHandCtr : Component
{
    public const int Split = 0, FullScreen = 1, Hidden = 2, NoChoice = 3;
    /// <summary>What the diagrams give up to the picked chords.</summary>
    const float EntranceHeight = 204, MoveTime = 0.4f;
    /// <summary>How far the corner button stands out of a diagram.</summary>
    const float Overhang = 8;
    const int LookupPerLine = 5, EggingPerLine = 4;

    [TemplateField] NeckHandView view;
    /// <summary>The places of the hand: above the diagrams, over them, and beside them while picked chords stand above.</summary>
    [TemplateField] UiRect splitPlace, fullPlace, pickingPlace;
    [TemplateField] UIWarpContent chordwarp;
    [TemplateField] Dropdown show3dDrapdown;
    [TemplateField] SimulateFingerboardEntranceCtr simulateFingerboardEntranceCtr;

    Vector2 gridSize;
    int perLine;
    bool isShow3d = true, isfullscreen;

    static bool IsPicking
    {
        get => SimulateFingerboardData.Instance.canAddChordInfor;
        set => SimulateFingerboardData.Instance.canAddChordInfor = value;
    }

    /// <summary>The share of the height that the diagrams keep below the hand.</summary>
    static float design => PlatformUtil._isIpad ? 0.63f : 0.53f;
    float HandHeight => (1 - design) * gridSize.y;
    bool IsHandBeside => view.Object.Active && IsPicking && !isfullscreen;

    protected override void OnCreated()
    {
        (gridSize, perLine) = (chordwarp.Rect.SizeDelta, LookupPerLine);
        splitPlace.Object.setContentSizeY(HandHeight);
        show3dDrapdown.Options.AddRange(["分屏", "全屏", "隐藏", "手型"]);
        show3dDrapdown.ShowChoice();
        show3dDrapdown.Changed.Add(OnShowDrapDownValueChange);
        HideHand(true);
    }

    /// <param name="isfromRuleClick">There is no chord to show, so the list of ways to show it goes too.</param>
    public void HideHand(bool isfromRuleClick)
    {
        if (isfromRuleClick) show3dDrapdown.Object.Active = false;
        view.Object.Active = false;
        MakeRoom();
    }

    public void ShowHand() => ShowIn(IsPicking ? pickingPlace : splitPlace);
    public void ShowHandFullScreen() => ShowIn(fullPlace);

    void ShowIn(UiRect place)
    {
        isfullscreen = place == fullPlace;
        view.Transform.SetParent(place, false);
        view.Object.Active = true;
        MakeRoom();
    }

    /// <summary>Spreads a line of diagrams over the grid's width.</summary>
    public void SetChordItemSize()
    {
        perLine = ChordLibraryScene.currentType == ChordLibraryType.ChordEgging ? EggingPerLine : LookupPerLine;
        chordwarp.cellWidthSpace = (gridSize.x - Overhang - perLine * chordwarp.cellWidth) / (perLine - 1);
        chordwarp.ClearWarpItem();
        chordwarp.maxPerLine = IsHandBeside ? perLine / 2 : perLine;
    }

    void MakeRoom()
    {
        float taken = IsPicking ? EntranceHeight : view.Object.Active ? HandHeight : 0;
        var size = new Vector2(IsHandBeside ? gridSize.x / 2 : gridSize.x, gridSize.y - taken);
        Tween.Kill(chordwarp.Rect);
        Tween.Size(chordwarp.Rect, size, view.Object.Active ? 0 : MoveTime);
        SetPerLine(IsHandBeside ? perLine / 2 : perLine);
    }

    void SetPerLine(int diagrams)
    {
        if (chordwarp.maxPerLine == diagrams) return;
        int count = chordwarp.SetCount;
        chordwarp.maxPerLine = diagrams;
        chordwarp.ClearWarpItem();
        chordwarp.content.Object.setPositionY(0);
        chordwarp.Init(count);
    }

    public void SetFinger(ChordNodeInfor chord)
    {
        bool canHold = view.Pose(chord.fretArr, chord.fingerArr);
        show3dDrapdown.Object.Active = canHold;
        if (!canHold) HideHand(true);
        else if (isShow3d && !view.Object.Active)
        {
            if (isfullscreen) ShowHandFullScreen();
            else ShowHand();
        }
    }

    /// <summary>Whatever is chosen next counts as a change.</summary>
    public void ForgetChoice() => show3dDrapdown.SetSilently(NoChoice);

    public void OnShowDrapDownValueChange(int entry)
    {
        if (IsPicking) Pick(false);
        if (entry == NoChoice) return;
        (isShow3d, isfullscreen) = (entry != Hidden, false);
        if (entry == Split) ShowHand();
        else if (entry == FullScreen) ShowHandFullScreen();
        else HideHand(false);
    }

    public void OnShowClick() => OnShowDrapDownValueChange(isShow3d ? Hidden : Split);

    public void OnSimulateFingerboardButtonClick()
    {
        AudioManager.Instance.PlayOpenSound();
        Pick(!IsPicking);
    }

    void Pick(bool isOpen)
    {
        IsPicking = isOpen;
        if (isOpen)
        {
            ForgetChoice();
            simulateFingerboardEntranceCtr.Show();
        }
        else simulateFingerboardEntranceCtr.Hide();
        // The small hand steps aside for the picked chords; over the large one they lie.
        if (view.Object.Active && !isfullscreen) ShowHand();
        else MakeRoom();
        chordwarp.refreshAllItem();
    }
}
