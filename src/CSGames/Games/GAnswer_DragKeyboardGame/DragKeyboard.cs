namespace CSGames;

/// <summary>The field over which the loose groups of keys are carried, and who judges where they are let go.</summary>
public sealed class DragKeyboard : Component, IPointerDown, IDrag, IPointerUp
{
    const string ohYeahAudioPath = "/mp3/Game/PianoGame/ohYeah.mp3", uhOhAudioPath = "/mp3/Game/PianoGame/uhOh.mp3";
    /// <summary>So near a group must be to its gap, across and upwards.</summary>
    const float Reach = 100;
    const float HomeTime = 0.5f, SlideTime = 0.3f;

    sealed record Gap(Vector2 Place, int Size)
    {
        public bool IsFilled;
    }

    /// <summary>Called with the number of mistakes when all gaps are filled; with null when there was none.</summary>
    [NotCopied] public Action<int?> OnGameResultCallBack;

    readonly Dictionary<SceneObject, (Vector2 Home, int Size)> loose = [];
    readonly List<Gap> gaps = [];
    UiRect touched;
    /// <summary>From the finger to the middle of the group.</summary>
    float offset;
    int landed, mistakes;
    bool isPlay, isAnswered;

    UiRect Field => (UiRect)Transform.Parent;

    public void Clear()
    {
        loose.Clear();
        gaps.Clear();
        touched = null;
        landed = mistakes = 0;
        isAnswered = false;
        CancelCalls();
    }

    public void AddKey(UiRect key, int size) => loose[key.Object] = (key.AnchoredPosition, size);
    public void AddGap(Vector2 place, int size) => gaps.Add(new(place, size));

    public void Play(bool isPlaying)
    {
        isPlay = isPlaying;
        if (!isPlaying && touched != null) SendHome();
        SetNextGame();
    }

    /// <summary>A keyboard without a gap is done as soon as the game plays; the host first ends the call that started it.</summary>
    public void SetNextGame()
    {
        CancelCalls();
        if (isPlay && !isAnswered && gaps.Count == 0) CallLater(AnswerGapless, 0.1f);
    }

    void AnswerGapless()
    {
        isAnswered = true;
        CLog.i(nameof(DragKeyboard), "进行下一次操作");
        OnGameResultCallBack(null);
    }

    // Carrying

    public void OnPointerDown(PointerEvent e)
    {
        touched = null;
        if (!isPlay || !loose.ContainsKey(e.Under)) return;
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
        int size = loose[touched.Object].Size;
        Vector2 place = touched.AnchoredPosition;
        Gap gap = gaps.Find(g => !g.IsFilled && g.Size == size && MathF.Abs(place.x - g.Place.x) <= Reach && MathF.Abs(place.y - g.Place.y) <= Reach);
        if (gap != null) PutIn(gap);
        else
        {
            mistakes++;
            AudioManager.Instance.PlayMp3(Platform.PackagedFolder + uhOhAudioPath);
            SendHome();
        }
        touched = null;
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
            bool isLast = ++landed == gaps.Count;
            if (isLast) CLog.i(nameof(DragKeyboard), " 播放音频 进行下一次操作");
            AudioManager.Instance.PlayMp3(Platform.PackagedFolder + ohYeahAudioPath, null, () =>
            {
                // The question may have been laid out anew during the cheer.
                if (isLast && this != null && gaps.Exists(other => ReferenceEquals(other, gap))) OnGameResultCallBack(mistakes);
            });
        });
    }
}
