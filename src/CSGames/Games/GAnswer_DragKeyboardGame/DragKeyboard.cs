namespace CSGames;

/// <summary>The field over which the loose groups of keys are carried, and who judges where they are let go.</summary>
public sealed class DragKeyboard : Component, IPointerDown, IDrag, IPointerUp
{
    const string ohYeahAudioPath = "/mp3/Game/PianoGame/ohYeah.mp3", uhOhAudioPath = "/mp3/Game/PianoGame/uhOh.mp3";
    /// <summary>So near a group must be to its gap, across and upwards.</summary>
    const float Reach = 100;
    const float HomeTime = 0.5f, SlideTime = 0.3f;

    sealed class Gap
    {
        public Vector2 Place;
        public int Size;
        public bool IsFilled;
    }

    /// <param name="answered">How many questions of the round are answered now.</param>
    public delegate void gameResultDele(int answered);
    public delegate void keyTouchDele(SceneObject key, Vector2 place, int size);

    [NotCopied] public gameResultDele OnGameResultCallBack;
    // What the game tells this field: a loose group and its home, a gap, the host's play and pause, and that another question comes.
    [NotCopied] public keyTouchDele OnkeyDeleCallBack, showBottomKeyAction;
    [NotCopied] public Action<bool> onPlayGameAction;
    [NotCopied] public Action resetDataAction;

    readonly Dictionary<SceneObject, (Vector2 Home, int Size)> loose = [];
    readonly List<Gap> gaps = [];
    UiRect touched;
    /// <summary>From the finger to the middle of the group.</summary>
    float offset;
    /// <summary>Questions answered in this round, groups that lie in their gaps, and groups let go in this question.</summary>
    int gameNum, dragKeyNum, selectTime;
    bool isAnswered;

    /// <summary>For the question answered last.</summary>
    [NotCopied] public int getStarNum { get; private set; }

    UiRect Field => (UiRect)Transform.Parent;
    bool IsPlaying => Object.GetInParents<DragKeyboardGameLayer>() is { IsPaused: false };

    protected override void OnCreated()
    {
        OnkeyDeleCallBack = keyDeleCallBack;
        showBottomKeyAction = ShowBottomKeyCallBack;
        resetDataAction = ResetData;
        onPlayGameAction = OnPlayGameCallBack;
    }

    void keyDeleCallBack(SceneObject key, Vector2 place, int size) => loose[key] = (place, size);
    void ShowBottomKeyCallBack(SceneObject key, Vector2 place, int size) => gaps.Add(new() { Place = place, Size = size });

    public void BeginRound() => gameNum = getStarNum = 0;

    void ResetData()
    {
        loose.Clear();
        gaps.Clear();
        touched = null;
        dragKeyNum = selectTime = 0;
        isAnswered = false;
        DropWaits();
    }

    void OnPlayGameCallBack(bool isPlaying)
    {
        if (!isPlaying && touched != null) SendHome();
        SetNextGame();
    }

    /// <summary>A keyboard without a gap is done as soon as the game plays; the host first ends the call that started it.</summary>
    public void SetNextGame()
    {
        DropWaits();
        if (IsPlaying && !isAnswered && gaps.Count == 0) After(0.1f, AnswerGapless);
    }

    void AnswerGapless()
    {
        EndQuestion();
        CLog.E(nameof(DragKeyboard), "进行下一次操作");
    }

    void EndQuestion()
    {
        isAnswered = true;
        gameNum++;
        OnGameResultCallBack(gameNum);
    }

    // Carrying

    public void OnPointerDown(PointerEvent e)
    {
        touched = null;
        if (!IsPlaying || isAnswered || !loose.ContainsKey(e.Under)) return;
        touched = e.Under.Rect;
        touched.SetLast();
        Tween.Complete(touched);
        UiSpace.ScreenToLocal(Rect, e.Position, e.PressCamera, out Vector2 finger);
        offset = touched.AnchoredPosition.x - finger.x;
    }

    public void OnDrag(PointerEvent e)
    {
        if (touched == null || !UiSpace.ScreenToLocal(Rect, e.Position, e.PressCamera, out Vector2 finger)) return;
        // It hangs below the finger, so that the child sees its keys, and stays on the field.
        Vector2 half = touched.Size / 2, field = Field.Size;
        float top = -half.y - Rect.AnchoredPosition.y;
        touched.AnchoredPosition = new Vector2(
            Math.Clamp(finger.x + offset, half.x, field.x - half.x),
            Math.Clamp(finger.y - half.y, top - field.y + 2 * half.y, top));
    }

    public void OnPointerUp(PointerEvent e)
    {
        if (touched == null) return;
        Gap gap = CheckDragResult();
        bool isOnlyTouched = gap == null && Carried.IsTouch(e.Position - e.PressPosition);
        if (!isOnlyTouched) selectTime++;
        if (gap != null) PutIn(gap);
        else
        {
            if (!isOnlyTouched) AudioManager.Instance.PlayMp3(Platform.PackagedFolder + uhOhAudioPath);
            SendHome();
        }
        touched = null;
    }

    /// <summary>The open gap, of several the nearest, in which the group was let go.</summary>
    Gap CheckDragResult()
    {
        int size = loose[touched.Object].Size;
        Vector2 place = touched.AnchoredPosition;
        Gap gap = gaps.Where(g => g.Size == size && MathF.Abs(place.x - g.Place.x) <= Reach && MathF.Abs(place.y - g.Place.y) <= Reach)
            .MinBy(g => MathF.Abs(place.x - g.Place.x));
        return gap == null || gap.IsFilled ? null : gap;
    }

    void SendHome()
    {
        Tween.MoveAnchored(touched, loose[touched.Object].Home, HomeTime).SetEase(Ease.OutQuad);
        touched = null;
    }

    void PutIn(Gap gap)
    {
        gap.IsFilled = true;
        loose.Remove(touched.Object);
        touched.Object.Name = "BottomKey";
        Tween.MoveAnchored(touched, gap.Place, SlideTime).SetEase(Ease.OutBack).OnEnd(() =>
        {
            bool isLast = ++dragKeyNum == gaps.Count;
            if (isLast) CLog.E(nameof(DragKeyboard), " 播放音频 进行下一次操作");
            AudioManager.Instance.PlayMp3(Platform.PackagedFolder + ohYeahAudioPath, null, () =>
            {
                // The question may have been laid out anew during the cheer.
                if (isLast && this != null && gaps.Contains(gap)) Answer();
            });
        });
    }

    /// <summary>Each group can be put into its gap at once; more tries were slips.</summary>
    void Answer()
    {
        getStarNum = (selectTime - gaps.Count) switch { <= 0 => 3, 1 => 2, _ => 1 };
        EndQuestion();
    }
}
