using CSAppScripts;
using StageEngine;
using StgUtils;
using static CSNotation.ChordLibraryScene;

namespace CSNotation;

/// <summary>
/// What stands above the library's diagrams: the hand that holds the chosen chord, and the chords picked for the simulator.
/// </summary>
public sealed class ChordLibraryHandCtr : Component
{
    public const int Split = 0, FullScreen = 1, Hidden = 2, NoChoice = 3;
    /// <summary>
    /// From the top, in the library's units: where the picked chords end, and the title bar's middle without and with them.
    /// </summary>
    const float EntranceBottom = 200, TitleMiddle = 17, PickingTitleMiddle = 177;
    const float LeftPanelRight = 300, FullScreenReach = 330, CardMargin = 5, MoveTime = 0.4f;

    [TemplateField] NeckHandView view;
    [TemplateField] UiRect handPlace, chordTitleTrans, leftPanelTrans, guitarLinePanelTrans;
    [TemplateField] UIWarpContent chordwarp;
    [TemplateField] Dropdown show3dDrapdown;
    [TemplateField] SimulateFingerboardEntranceCtr simulateFingerboardEntranceCtr;

    bool isShow3d = true, isfullscreen;

    static bool IsPicking
    {
        get => SimulateFingerboardData.Instance.canAddChordInfor;
        set => SimulateFingerboardData.Instance.canAddChordInfor = value;
    }

    /// <summary>The share of the height that the diagrams keep below the hand.</summary>
    static float design => PlatformUtil._isIpad ? 0.63f : 0.53f;
    static bool IsEgging => currentType == ChordLibraryType.ChordEgging;
    /// <summary>The height below the top bar.</summary>
    float PanelHeight => Rect.Size.y / Unit - TopBar;

    protected override void OnCreated()
    {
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
        MakeRoom(0);
    }

    public void ShowHand()
    {
        isfullscreen = false;
        Show(new Vector2(0, PanelHeight * design), 0, 0);
        // While chords are picked, they and the title bar lie over the hand.
        chordTitleTrans.SetLast();
    }

    public void ShowHandFullScreen()
    {
        isfullscreen = true;
        if (IsEgging) Show(Vector2.zero, NeckWidth, 0);
        else Show(new Vector2(-FullScreenReach, 0), 0, FullScreenReach - ListsWidth);
        handPlace.SetLast();
    }

    /// <param name="offScreen">How far the place reaches beyond the screen's left edge; the hand's card stays within.</param>
    void Show(Vector2 lowerLeft, float right, float offScreen)
    {
        handPlace.OffsetMin = lowerLeft * Unit;
        handPlace.OffsetMax = new Vector2(right, PanelHeight) * Unit;
        view.Rect.OffsetMin = new Vector2(offScreen + CardMargin, 0) * Unit;
        view.Rect.OffsetMax = new Vector2(-CardMargin, 0) * Unit;
        view.Object.Active = true;
        MakeRoom(0);
    }

    /// <summary>Puts the title bar and the diagrams below the picked chords, below the hand, or at the top.</summary>
    void MakeRoom(float seconds)
    {
        bool isBelowHand = view.Object.Active && !IsPicking;
        float title = IsPicking ? PickingTitleMiddle : TitleMiddle + (isBelowHand ? (1 - design) * PanelHeight : 0);
        Tween.Kill(chordTitleTrans);
        if (seconds > 0) Tween.MoveAnchoredY(chordTitleTrans, -title * Unit, seconds);
        else chordTitleTrans.AnchoredPosition = new Vector2(0, -title * Unit);

        // The picked chords are measured from the panel's top: taken from the share below the hand, they would leave no diagram.
        UiRect grid = chordwarp.Rect;
        float share = isBelowHand ? design - TopBar / PanelHeight : 1;
        float top = grid.OffsetMax.y + (grid.AnchorMax.y - share) * PanelHeight * Unit;
        // No edge of a diagram shows around the large hand.
        grid.Object.GetOrAdd<CanvasGroup>().Alpha = view.Object.Active && isfullscreen ? 0 : 1;
        // On a tall screen the small hand would reach below the picked chords, over the first diagrams.
        bool isInTheWay = IsPicking && !isfullscreen;
        var hand = handPlace.Object.GetOrAdd<CanvasGroup>();
        (hand.Alpha, hand.BlocksHits) = (isInTheWay ? 0 : 1, !isInTheWay);
        grid.AnchorMax = new Vector2(1, share);
        grid.OffsetMin = Vector2.zero;
        grid.OffsetMax = new Vector2(0, top);
        if (isBelowHand) ChangeOffSetMax(grid, Vector2.zero, 0);
        else ChangeOffSetMax(grid, new Vector2(0, IsPicking ? -EntranceBottom : -TopBar), seconds);
    }

    static void ChangeOffSetMax(UiRect rect, Vector2 target, float seconds)
    {
        Tween.Kill(rect);
        Vector2 start = rect.OffsetMax, end = target * Unit;
        if (seconds > 0) Tween.Value(() => 0, part => rect.OffsetMax = start + (end - start) * part, 1, seconds, rect).SetEase(Ease.Linear);
        else rect.OffsetMax = end;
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
        if (IsPicking) Pick(false, 0);
        if (entry == NoChoice) return;
        (isShow3d, isfullscreen) = (entry != Hidden, false);
        if (entry == Split) ShowHand();
        else if (entry == FullScreen) ShowHandFullScreen();
        else HideHand(false);
        view.Camera.SetFullScreenClick(isfullscreen);
    }

    public void OnShowClick() => OnShowDrapDownValueChange(isShow3d ? Hidden : Split);

    /// <summary>The large hand lies over all that could be chosen next.</summary>
    public void LeaveFullScreen()
    {
        if (!isfullscreen) return;
        isfullscreen = false;
        ForgetChoice();
        if (view.Object.Active) ShowHand();
        view.Camera.SetFullScreenClick(false);
    }

    public void OnSimulateFingerboardButtonClick()
    {
        AudioManager.Instance.PlayOpenSound();
        LeaveFullScreen();
        Pick(!simulateFingerboardEntranceCtr.isShow, MoveTime);
    }

    void Pick(bool isOpen, float seconds)
    {
        IsPicking = isOpen;
        if (isOpen)
        {
            ForgetChoice();
            simulateFingerboardEntranceCtr.Show();
            view.Camera.dragAreaVec2 = new Vector2(IsEgging ? 0 : 0.4f, 0.45f);
        }
        else simulateFingerboardEntranceCtr.Hide();
        MakeRoom(seconds);
        float top = isOpen ? -EntranceBottom : -TopBar;
        ChangeOffSetMax(guitarLinePanelTrans, new Vector2(0, top), MoveTime);
        ChangeOffSetMax(leftPanelTrans, new Vector2(LeftPanelRight, top), MoveTime);
        chordwarp.refreshAllItem();
    }
}
