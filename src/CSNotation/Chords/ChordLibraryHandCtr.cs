using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>What stands above the library's diagrams: the hand that holds the chosen chord, or the chords picked for the simulator.</summary>
public sealed class ChordLibraryHandCtr : Component
{
    public const int Split = 0, FullScreen = 1, Hidden = 2, NoChoice = 3;
    /// <summary>What the diagrams give up to the hand, and to the picked chords.</summary>
    const float HandHeight = 256, EntranceHeight = 204, MoveTime = 0.4f;

    [TemplateField] NeckHandView view;
    /// <summary>The two places of the hand.</summary>
    [TemplateField] UiRect splitPlace, fullPlace;
    [TemplateField] UIWarpContent chordwarp;
    [TemplateField] Dropdown show3dDrapdown;
    [TemplateField] SimulateFingerboardEntranceCtr simulateFingerboardEntranceCtr;

    Vector2 gridSize;
    bool isShow3d = true, isfullscreen;

    static bool IsPicking
    {
        get => SimulateFingerboardData.Instance.canAddChordInfor;
        set => SimulateFingerboardData.Instance.canAddChordInfor = value;
    }

    protected override void OnCreated()
    {
        gridSize = chordwarp.Rect.SizeDelta;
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

    public void ShowHand() => ShowIn(splitPlace);
    public void ShowHandFullScreen() => ShowIn(fullPlace);

    void ShowIn(UiRect place)
    {
        isfullscreen = place == fullPlace;
        view.Transform.SetParent(place, false);
        view.Object.Active = true;
        MakeRoom();
    }

    void MakeRoom()
    {
        float taken = view.Object.Active ? HandHeight : IsPicking ? EntranceHeight : 0;
        Tween.Kill(chordwarp.Rect);
        Tween.Size(chordwarp.Rect, gridSize - new Vector2(0, taken), view.Object.Active ? 0 : MoveTime);
    }

    public void SetFinger(ChordNodeInfor chord)
    {
        bool canHold = view.Pose(chord.fretArr, chord.fingerArr);
        show3dDrapdown.Object.Active = canHold;
        if (!canHold) HideHand(true);
        else if (isShow3d && !view.Object.Active && !IsPicking) ShowIn(isfullscreen ? fullPlace : splitPlace);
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
        if (!IsPicking && isShow3d && show3dDrapdown.Object.Active && !view.Object.Active) ShowHand();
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
        // The picked chords take the place of the small hand; over the large one they lie.
        if (!isfullscreen) HideHand(false);
        chordwarp.refreshAllItem();
    }
}
