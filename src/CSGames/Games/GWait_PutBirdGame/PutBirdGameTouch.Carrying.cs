namespace CSGames;

// The second bird in the child's hand, and what lights up under it.
public sealed partial class PutBirdGameTouch : IPointerDown, IBeginDrag, IDrag, IEndDrag
{
    const int HelpAfter = 3, LedgerStep = -2, Nowhere = int.MinValue;
    /// <summary>Staff positions between which a wrong drop is heard.</summary>
    const float HeardFrom = 0, HeardTo = 280 / 38f;
    static readonly Color correctColor = Color.Parse("#00D36B");
    static readonly Color errorColor = Color.Parse("#EE4747");
    static readonly Color moveingColoc = Color.Parse("#FFFFFF28");
    static readonly Color hintColor = Color.Parse("#FFC93C");

    /// <summary>What lights up under the bird: a line or a space.</summary>
    [TemplateField] Image tipString, tipStringImg;
    /// <summary>Shows the place after several mistakes.</summary>
    [TemplateField] Image tipAnswer;

    Transform touched;
    Vector3 originalPos;
    bool isDragged;
    /// <summary>What is lit under the carried bird.</summary>
    int litStep = Nowhere;

    /// <summary>Of the carried piece, in half spaces above the lowest line.</summary>
    float Position => (touched.LocalPosition.y - bottomLine) / Step;

    public void OnPointerDown(PointerEvent e)
    {
        if (!isPlaying || isDragged || waiting.Count == 0) return;
        int dragBirdIndex = Array.FindIndex(pair, one => e.Under.Transform.IsChildOf(one.Transform));
        if (dragBirdIndex < 0) return;
        touched = e.Under.Transform;
        HideFingerTip();
        if (!isPlayHornAudio) PlayNote(dragBirdIndex);
    }

    public void OnBeginDrag(PointerEvent e)
    {
        if (touched == null || !waiting.Contains(touched)) return;
        if (isPlayHornAudio) PanelManager.ShowToast(1, "听完题干再拖拽哦", game.Object);
        isDragged = IsOpen;
        if (!isDragged) return;
        Tween.Complete(touched);
        originalPos = touched.LocalPosition;
        touched.Parent.SetLast();
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isDragged) return;
        Carried.Follow((UiRect)touched, e);
        ShowResultTip(moveingColoc, false);
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!isDragged) return;
        if (MathF.Abs(PositionOf(1) - Position) < 0.5f) Settle();
        else if (Carried.IsTouch(e.Position - e.PressPosition))
        {
            ShowResultTip(Color.clear, true);
            GoBack();
        }
        else Refuse();
    }

    void Refuse()
    {
        errorNum++;
        ShowResultTip(errorColor, true);
        if (Position is > HeardFrom and < HeardTo) AudioManager.Instance.PlayMp3(Platform.PackagedFolder + "/mp3/Wrong.mp3");
        companion.Wonder();
        Show(1, sad);
        GoBack();
        if (errorNum >= HelpAfter && !BirdGame.IsInstitution) ShowAnswerTip();
    }

    void GoBack()
    {
        isDragged = false;
        Transform piece = touched;
        Tween.MoveLocal(piece, originalPos, 0.5f).SetEase(Ease.OutCirc).OnEnd(() =>
        {
            if (waiting.Contains(piece)) Show(1, silent);
        });
    }

    void Settle()
    {
        isDragged = false;
        waiting.Remove(touched);
        correctBirdList.Add(touched);
        // It stays where the child has let it go along the staff. Only its own place has ledger lines.
        Transform first = IsBird(correctBirdList[0]) ? correctBirdList[0] : touched;
        float x = IsOnLedgerLines(PositionOf(1)) ? 0 : first.LocalPosition.x - Beside(first);
        foreach (Transform piece in correctBirdList)
            Tween.MoveLocal(piece, new Vector3(x + Beside(piece), Height(1), 0), 0.15f).SetEase(Ease.OutBack);
        if (waiting.Count > 0) return;
        ShowResultTip(correctColor, true);
        Show(1, glad);
        companion.Cheer();
        HideAnswer();
        StartRoutine(Solved());
    }

    /// <summary>The spaces next to the staff are as long as its lines.</summary>
    static bool IsOnLedgerLines(int step) => step is < -1 or > TopStep + 1;
    static bool IsBird(Transform piece) => piece.Name == "imageNode";
    static float Beside(Transform piece) => IsBird(piece) ? 0 : SignBeside;

    // Lights

    void PlaceLight(Image light, int step)
    {
        bool isOutside = IsOnLedgerLines(step);
        light.Rect.AnchoredPosition = new(isOutside ? BirdSpace / 2 : 0, bottomLine + step * Step);
        light.Rect.SizeDelta = new(isOutside ? ShortLine : 1130, step % 2 == 0 ? 16 : 2 * Step - 8);
    }

    /// <summary>The line or space that the bird is on, for a moment or as long as it is there.</summary>
    void ShowResultTip(Color color, bool isBrief)
    {
        int step = (int)MathF.Round(Position);
        if (step < Math.Min(LedgerStep, lowest) || step > highest) step = Nowhere;
        if (step == litStep && !isBrief) return;
        litStep = isBrief ? Nowhere : step;
        Image light = step == Nowhere ? null : step % 2 == 0 ? tipString : tipStringImg;
        foreach (Image one in (Image[])[tipString, tipStringImg])
        {
            Tween.Kill(one);
            if (one != light) Tween.Fade(one, 0, 0.1f);
        }
        if (light == null) return;
        PlaceLight(light, step);
        Tween.Color(light, color, 0.1f);
        if (isBrief) Tween.Fade(light, 0, 0.1f).SetDelay(0.5f);
    }

    void ShowAnswerTip()
    {
        if (Tween.Running(tipAnswer)) return;
        tipAnswer.Color = hintColor.WithAlpha(0);
        Tween.Fade(tipAnswer, 1, 0.5f).Loops(-1, LoopKind.ThereAndBack);
    }

    void HideAnswer() => Hide(tipAnswer);

    void ShowPerchHand()
    {
        Tween.Kill(handsUp.Transform);
        handsUp.Active = levelNum == 0;
        handsUp.Rect.AnchoredPosition = new(BirdSpace / 2 + 60, Perch - 30);
        Tween.MoveAnchoredY(handsUp.Rect, Perch + 70, 2).SetEase(Ease.InOutBack).Loops(-1);
    }

    void HideFingerTip()
    {
        Tween.Kill(handsUp.Transform);
        handsUp.Active = false;
    }
}
