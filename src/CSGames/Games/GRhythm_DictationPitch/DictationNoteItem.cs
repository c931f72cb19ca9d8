namespace CSGames;

/// <summary>A note that the child carries onto the staff. It sings the step under the finger and judges itself.</summary>
public sealed class DictationNoteItem : Component, IBeginDrag, IDrag, IEndDrag
{
    public const string Correct = "correct", Mistake = "mistake", Click = "click";
    /// <summary>Above this staff position the stem points down.</summary>
    const int beatRotateIndex = 3;
    const float TravelTime = 1, TurnTime = 1, GrowTime = 0.5f;

    // Set by the template: the figure for low and for high notes, and the turns that lead to each.
    public ClipPlayer beatDownObj, beatUpObj, beatRotateGraphicDownAnim, beatRotateGraphicUpAnim;
    public SceneObject beatLineBelow;

    [NotCopied] public int durationNum { get; private set; }
    /// <summary>The slot it stands on.</summary>
    [NotCopied] public int placeIndex { get; private set; } = -1;
    /// <summary>Its step; -1 off the staff.</summary>
    [NotCopied] public int placeNumbered { get; private set; }
    [NotCopied] public Vector2 correctPos { get; private set; }
    /// <summary>Judged right, and fixed from then on.</summary>
    [NotCopied] public bool _isDragCorrect { get; private set; }
    [NotCopied] public bool isPlace { get; private set; }
    GRhythm_DictationPitch dictationCtrl;
    DictationBGTData myBeatdata;
    ClipPlayer currectGraphicAnim;
    Tween travel;
    Vector2 dropPos;
    Vector3 _touchOffset;
    /// <summary>From the start of a drag until the piece has arrived.</summary>
    bool isSureDrag;
    bool isStartDrag;
    int dragLineIndex;

    bool IsSecondPlacement => dictationCtrl.resultJudgmentNum == 1;

    public void InitData(GRhythm_DictationPitch game, DictationBGTData note)
    {
        (dictationCtrl, myBeatdata, durationNum, placeNumbered, placeIndex) = (game, note, note.duration, note.numbered, -1);
        _isDragCorrect = isPlace = isSureDrag = false;
    }

    public void SetPos(Vector2 place)
    {
        Rect.AnchoredPosition = correctPos = place;
        currectGraphicAnim = FigureOf(placeNumbered);
        ShowFigure();
        ShowHideBelow(placeNumbered);
    }

    // Looks

    ClipPlayer FigureOf(int step) => step - 3 > beatRotateIndex ? beatUpObj : beatDownObj;
    void ShowHideBelow(int step) => beatLineBelow.Active = step == 1;
    void ShowFigure() => ShowOnly(currectGraphicAnim);

    void ShowOnly(ClipPlayer shown)
    {
        foreach (ClipPlayer figure in (ClipPlayer[])[beatDownObj, beatUpObj, beatRotateGraphicDownAnim, beatRotateGraphicUpAnim])
            figure.Object.Active = figure == shown;
    }

    /// <summary>Turns to the figure of its step, unless it shows that already.</summary>
    void BeatRotate()
    {
        if (currectGraphicAnim == FigureOf(placeNumbered)) return;
        StopBeatAnim();
        currectGraphicAnim = FigureOf(placeNumbered);
        bool isUp = currectGraphicAnim == beatUpObj;
        ClipPlayer turn = isUp ? beatRotateGraphicUpAnim : beatRotateGraphicDownAnim;
        ShowOnly(turn);
        turn.Play(isUp ? "up" : "down");
        CancelCalls();
        CallLater(ShowFigure, TurnTime);
    }

    public void PlayBeatAnim(string name, bool loops) => GRhythm_DictationPitch.PlayAnimation(currectGraphicAnim, name, loops, !loops);
    public void StopBeatAnim() => currectGraphicAnim.Rest();

    // Ways

    void Travel(int step, Vector2 place, Action arrived = null)
    {
        placeNumbered = step;
        ShowHideBelow(-1);
        BeatRotate();
        travel?.Kill();
        travel = Tween.MoveAnchored(Rect, place, TravelTime).SetEase(Ease.OutQuart).OnEnd(() =>
        {
            isSureDrag = false;
            ShowHideBelow(placeNumbered);
            arrived?.Invoke();
        });
    }

    /// <summary>Falls off the staff.</summary>
    public void BeatDrop(Vector2 place)
    {
        dropPos = place;
        GoBack();
        PlayBeatAnim(Click, false);
    }

    public void GoBack()
    {
        isPlace = false;
        StopBeatAnim();
        Travel(-1, dropPos);
    }

    public void Settle(int slot, int step, Vector2 place)
    {
        (placeIndex, isPlace) = (slot, true);
        if (!IsSecondPlacement) StopBeatAnim();
        Travel(step, place, IsSecondPlacement ? () => JdgeResult(true) : null);
    }

    public void ShowAnswer(int place, BeatPosData slot)
    {
        (placeIndex, _isDragCorrect) = (place, true);
        Travel(slot.correctBeredNum, slot.correctPos);
        PlayBeatAnim(Click, false);
    }

    // Judging

    bool Belongs(int slot, int step) => dictationCtrl.GetBeatScaleNum(slot) == new PlaceIndexData(step, durationNum);

    void JdgeResult(bool keepsCheering)
    {
        _isDragCorrect = dictationCtrl.beatPosDataList[placeIndex].isCorrect = Belongs(placeIndex, placeNumbered);
        if (_isDragCorrect) dictationCtrl.correctBeatNum++;
        PlayBeatAnim(_isDragCorrect ? Correct : Mistake, keepsCheering || !_isDragCorrect);
    }

    /// <summary>The moving line has reached it.</summary>
    public void OnSwept()
    {
        dictationCtrl.PlayVoice(placeNumbered, false);
        if (dictationCtrl.isDragComplete) JdgeResult(false);
        else PlayBeatAnim(Correct, false);
    }

    // Carrying

    public void OnBeginDrag(PointerEvent e)
    {
        if (dictationCtrl.isPause || dictationCtrl.isDragComplete || _isDragCorrect || isSureDrag) return;
        Transform.SetLast();
        if (!UiSpace.ScreenToWorld(Rect, e.PressPosition, e.PressCamera, out Vector3 finger)) return;
        isStartDrag = isSureDrag = true;
        travel?.Kill();
        dictationCtrl.GetCurrentPlaceData(isPlace ? myBeatdata.beatPlaceIndex : -1);
        SingStep();
        _touchOffset = Rect.Position - finger;
        Tween.Scale(Transform, 1.1f, GrowTime).SetEase(Ease.OutQuart);
        dictationCtrl.ShowDottedLine();
        ShowHideBelow(-1);
        PlayBeatAnim(Click, true);
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isStartDrag || !UiSpace.ScreenToWorld(Rect, e.Position, e.PressCamera, out Vector3 finger)) return;
        Rect.Position = finger + _touchOffset;
        dictationCtrl.ShowLedgerFor(Rect.AnchoredPosition.y);
        SingStep();
        dictationCtrl.CorrectTips(IsSecondPlacement && Belongs(dictationCtrl.currentPlaceIndex, dragLineIndex));
    }

    void SingStep()
    {
        int step = GRhythm_DictationPitch.GetBeatPosY(Rect.AnchoredPosition.y).Step;
        if (step == dragLineIndex) return;
        dragLineIndex = step;
        if (step == 0) dictationCtrl.StopVoice();
        else dictationCtrl.PlayVoice(step, true);
    }

    public void OnEndDrag(PointerEvent e) => Release();

    public void Release()
    {
        if (!isStartDrag) return;
        (isStartDrag, dragLineIndex) = (false, 0);
        dictationCtrl.CorrectTips(false);
        Tween.Scale(Transform, 1, GrowTime).SetEase(Ease.OutQuart);
        dictationCtrl.StopVoice();
        dictationCtrl.AnimDragEnd(myBeatdata.beatPlaceIndex);
    }
}
