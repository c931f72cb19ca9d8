namespace CSGames;

/// <summary>
/// A ball as heavy as its note is long. It lives in a ring below the scales; the child carries it into the right pan and back.
/// </summary>
public class BalanceDraftingball : Component, IPointerDown, IPointerUp, IBeginDrag, IDrag, IEndDrag
{
    /// <summary>Each second it would go twelve times the way that is left; this near it has arrived.</summary>
    const float Speed = 12, Arrived = 22.5f;
    const float LeanInPan = 4;
    /// <summary>A carried ball stays visible above the finger.</summary>
    internal static readonly Vector2 AboveFinger = new(0, 37.5f);
    /// <summary>Of the screen's height. A ball let go higher up would hang where no finger reaches it.</summary>
    const float HighestRest = 0.75f;
    /// <summary>From the middle of the screen: so deep do the pans come, and so wide is each half of the ground between them.</summary>
    const float LowestPan = -188, HalfBetweenPans = 72;
    static readonly Color pressed = new(0, 1, 0);

    // Set by the template
    public Image picture;
    public AudioClip putdowemClip, endDragClip;

    /// <summary>Its note in beats.</summary>
    [NotCopied] public float owerWight { get; private set; } = 1;
    BalancePoleRoation beam;
    protected Transform home;
    Transform from;
    /// <summary>Where it last lay at home, from the middle of its ring.</summary>
    Vector2 origlPos;
    Color ink;
    bool isCarried, isMove;

    public bool IsHome => Transform.Parent == home;

    public void Show(BalanceGame.MuscialDate note, Sprite colour, BalancePoleRoation scales)
    {
        (beam, home, ink, owerWight) = (scales, Transform.Parent, picture.Color, note.value);
        origlPos = Rect.AnchoredPosition;
        Get<Image>().Sprite = colour;
        MaterialPicture.Show(note.url, picture);
    }

    bool MayMove => beam != null && beam.TakesBalls && !beam.IsGiven(this);

    protected override void OnFrame()
    {
        if (isMove) Move(Rect.AnchoredPosition, IsHome ? origlPos : Vector2.zero);
        else if (!isCarried && beam != null) ChangePos();
    }

    /// <summary>
    /// One step of a journey. The scales wait until it has arrived, and a little longer while balls lie on top of others.
    /// </summary>
    void Move(Vector2 from, Vector2 to)
    {
        isMove = (to - from).Length >= Arrived;
        Rect.AnchoredPosition = isMove ? from + (to - from) * Math.Min(1, Speed * Time.Delta) : to;
        if (!isMove) After(beam.HasBallsOnTop ? 0.5f : 0.01f, TestDelte);
    }

    void TestDelte() => beam.isRoat = true;

    /// <summary>A ball on top of others drops into a place that has become free below.</summary>
    void ChangePos()
    {
        if (beam.PlaceBelow(Transform.Parent) is Transform place) TravelTo(place);
    }

    // The finger

    public void OnPointerDown(PointerEvent e)
    {
        if (Touches.Count > 1 || !MayMove) return;
        Say(putdowemClip);
        picture.Color = pressed;
        CLog.i(nameof(BalanceDraftingball), $"{Object.Name} wight     = {owerWight}");
    }

    public void OnPointerUp(PointerEvent e) => picture.Color = ink;

    public void OnBeginDrag(PointerEvent e)
    {
        isCarried = MayMove;
        if (!isCarried) return;
        from = Transform.Parent;
        OnDrag(e);
    }

    public void OnDrag(PointerEvent e)
    {
        // Who took it while the beam was moving need not take it again.
        if (!isCarried && MayMove) OnBeginDrag(e);
        if (!isCarried || Touches.Count > 1) return;
        Vector2 finger = e.Position;
        if (finger.x >= 0 && finger.y >= 0 && finger.x <= Platform.ScreenWidth && finger.y <= Platform.ScreenHeight)
        {
            Carry(e);
            beam.ShowHover(beam.IsOverPan(e));
        }
        else if (!IsHome)
        {
            // At the edge of the screen it is put back at once. The finger fetches it again when it returns.
            if (from != home) beam.Take(this);
            from = home;
            PutBack(origlPos);
            beam.ShowHover(false);
            Say(endDragClip);
        }
    }

    void Carry(PointerEvent e)
    {
        Transform.SetParent(beam.TempParent.Transform, true);
        if (UiSpace.ScreenToLocal(beam.TempParent.Rect, e.Position, e.PressCamera, out Vector2 finger))
            Rect.AnchoredPosition = finger + AboveFinger;
        ShowRing();
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!isCarried) return;
        isCarried = false;
        beam.ShowHover(false);
        Say(endDragClip);
        bool wasInPan = from != home, isOverPan = beam.IsOverPan(e), isOverRing = beam.IsOverRing(e);
        bool isTooHigh = e.Position.y > HighestRest * Platform.ScreenHeight;
        // There it would seem to weigh.
        bool isAtPan = Rect.AnchoredPosition.y > LowestPan && MathF.Abs(Rect.AnchoredPosition.x) > HalfBetweenPans;
        if (wasInPan && !beam.IsTimeUp) beam.Take(this);
        Transform.SetParent(home, true);
        if (isOverRing) origlPos = Vector2.zero;
        if (isOverPan && beam.TakesBalls && beam.FreePlace() is Transform place) beam.Put(this, place);
        else if (wasInPan || isOverPan || isOverRing || isTooHigh || isAtPan) TravelTo(home);
        // Anywhere else it stays where it was laid.
        else origlPos = Rect.AnchoredPosition;
        ShowRing();
    }

    /// <summary>A new sound ends the old one.</summary>
    void Say(AudioClip clip)
    {
        Get<AudioSource>().Stop();
        Get<AudioSource>().PlayOnce(clip, 0.5f);
    }

    // Its places

    public void TravelTo(Transform place)
    {
        Transform.SetParent(place, true);
        Tween.Scale(Transform, 1, 0.2f);
        if (place != home) Transform.LocalEulerAngles = new(0, 0, LeanInPan);
        isMove = true;
        beam.isRoat = false;
    }

    /// <summary>Into its ring, without a journey, even out of the child's hand.</summary>
    public void GoHome()
    {
        if (isCarried) beam.ShowHover(false);
        isCarried = isMove = false;
        PutBack(origlPos = Vector2.zero);
    }

    void PutBack(Vector2 place)
    {
        Transform.SetParent(home, true);
        Transform.LocalScale = Vector3.one;
        Rect.AnchoredPosition = place;
        ShowRing();
    }

    /// <summary>Jumps from its home into one of the two pans, by chance.</summary>
    public void SetOrageBall()
    {
        if (IsHome && !beam.IsGiven(this)) beam.PutAtOnce(this, isLeft: RandomSource.Range(0, 2) == 0);
        ShowRing();
    }

    /// <summary>It has left its home or come back.</summary>
    protected virtual void ShowRing() { }
}

public sealed class BalanceDraftingball_new : BalanceDraftingball;

public sealed class NewBalanceDraftingball : BalanceDraftingball
{
    protected override void ShowRing() => home.Child(0).Get<Image>().Color = Color.white.WithAlpha(IsHome ? 1 : 0);
}
