namespace CSGames;

/// <summary>A note that the child carries onto the staff. It sings the step under the finger and judges itself.</summary>
public sealed class DictationNoteItem : Component, IBeginDrag, IDrag, IEndDrag
{
    /// <summary>What a figure can play; the last is its still pose.</summary>
    public const int Correct = 1, Mistake = 2, Click = 3, Still = 4;
    /// <summary>The figures that it can turn to.</summary>
    const int LowFigure = 1, HighFigure = 2;
    static readonly string[] clips = ["", "correct", "mistake", "click"];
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
        travel?.Kill();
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

    /// <summary>Its ledger line, for the step of C4 or the staff position of it.</summary>
    public void ShowHideBelow(int number) => beatLineBelow.Active = number is 1 or -2;

    void ShowFigure() => ShowOnly(currectGraphicAnim);

    void ShowOnly(ClipPlayer shown)
    {
        foreach (ClipPlayer figure in (ClipPlayer[])[beatDownObj, beatUpObj, beatRotateGraphicDownAnim, beatRotateGraphicUpAnim])
            figure.Object.Active = figure == shown;
    }

    /// <summary>Turns to the figure of a step, unless it shows that already.</summary>
    void TurnFor(int step)
    {
        ClipPlayer figure = FigureOf(step);
        if (figure != currectGraphicAnim) BeatRotate(figure == beatUpObj ? HighFigure : LowFigure);
    }

    public void BeatRotate(int kind)
    {
        bool isUp = kind != LowFigure;
        PlayBeatAnim(Still);
        currectGraphicAnim = isUp ? beatUpObj : beatDownObj;
        ClipPlayer turn = isUp ? beatRotateGraphicUpAnim : beatRotateGraphicDownAnim;
        ShowOnly(turn);
        turn.Play(isUp ? "up" : "down");
        DropWaits();
        After(TurnTime, ShowFigure);
    }

    /// <param name="recovers">A loop ends after a second too.</param>
    public void PlayBeatAnim(int type, bool loops = false, bool recovers = false)
    {
        if (type == Still)
        {
            if (currectGraphicAnim != null) currectGraphicAnim.Rest();
        }
        else if (type is Correct or Mistake or Click)
            GRhythm_DictationPitch.PlayAnimation(currectGraphicAnim, clips[type], loops, !loops || recovers);
    }

    // Ways

    void Travel(int step, Vector2 place, Action arrived = null)
    {
        placeNumbered = step;
        ShowHideBelow(-1);
        travel?.Kill();
        travel = Tween.MoveAnchored(Rect, place, TravelTime).SetEase(Ease.OutQuart).OnEnd(() =>
        {
            isSureDrag = false;
            ShowHideBelow(placeNumbered);
            arrived?.Invoke();
        });
    }

    /// <summary>Falls off the staff, and when the answer is shown to the given place. What is right stays.</summary>
    /// <param name="attempt">From the second on it keeps its figure.</param>
    public void BeatDrop(int attempt, Vector2 place)
    {
        if (_isDragCorrect) return;
        bool isAnswer = dictationCtrl.resultJudgmentNum == 2;
        dropPos = isAnswer ? place : new(correctPos.x, dictationCtrl.dropPos);
        isPlace = false;
        if (attempt <= 1) TurnFor(-1);
        Travel(isAnswer ? placeNumbered : -1, dropPos);
        PlayBeatAnim(Click);
    }

    public void GoBack()
    {
        isPlace = false;
        PlayBeatAnim(Still);
        TurnFor(-1);
        Travel(-1, dropPos);
    }

    public void Settle(int slot, int step, Vector2 place)
    {
        (placeIndex, isPlace) = (slot, true);
        if (!IsSecondPlacement) PlayBeatAnim(Still);
        TurnFor(step);
        Travel(step, place, IsSecondPlacement ? JdgeResult : null);
    }

    public void ShowAnswer(int place, BeatPosData slot)
    {
        (placeIndex, placeNumbered) = (place, slot.correctBeredNum);
        TurnFor(placeNumbered);
        BeatDrop(2, slot.correctPos);
        _isDragCorrect = true;
    }

    // Judging

    /// <summary>Half notes alone look different, so any other value is as good as the written one.</summary>
    bool Belongs(int slot, int step)
    {
        (int numbered, int duration) = dictationCtrl.GetBeatScaleNum(slot);
        return numbered == step && GRhythm_DictationPitch.IsHalf(duration) == GRhythm_DictationPitch.IsHalf(durationNum);
    }

    /// <summary>A note that is put right while the child still places others goes on cheering.</summary>
    public void JdgeResult()
    {
        _isDragCorrect = dictationCtrl.beatPosDataList[placeIndex].isCorrect = Belongs(placeIndex, placeNumbered);
        if (_isDragCorrect) dictationCtrl.correctBeatNum++;
        PlayBeatAnim(_isDragCorrect ? Correct : Mistake, !_isDragCorrect || IsSecondPlacement && !dictationCtrl.isPlayDemonstration);
    }

    /// <summary>The moving line has reached it.</summary>
    public void OnSwept()
    {
        dictationCtrl.PlayVoice(placeNumbered, false);
        if (dictationCtrl.isDragComplete) JdgeResult();
        else PlayBeatAnim(Correct);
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
        dictationCtrl.CorrectTips(IsSecondPlacement && Belongs(dictationCtrl.currentPlaceIndex, dragLineIndex) ? 1 : 2);
    }

    void SingStep()
    {
        int step = (int)dictationCtrl.GetBeatPosY(Rect.AnchoredPosition.y, true);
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
        dictationCtrl.CorrectTips(2);
        Tween.Scale(Transform, 1, GrowTime).SetEase(Ease.OutQuart);
        dictationCtrl.StopVoice();
        dictationCtrl.AnimDragEnd(myBeatdata.beatPlaceIndex);
    }
}
