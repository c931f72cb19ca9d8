namespace CSGames;

/// <summary>A ball as heavy as its note is long. It lives in a ring below the scales; the child carries it into the right pan and back.</summary>
public class BalanceDraftingball : Component, IPointerDown, IPointerUp, IBeginDrag, IDrag, IEndDrag
{
    const float TravelTime = 0.25f, LeanInPan = 4;
    /// <summary>A carried ball stays visible above the finger.</summary>
    static readonly Vector2 aboveFinger = new(0, 30);
    static readonly Color pressed = new(0, 1, 0);

    // Set by the template
    public Image picture;
    public AudioClip putdowemClip, endDragClip;

    /// <summary>Its note in beats.</summary>
    [NotCopied] public float owerWight { get; private set; } = 1;
    BalancePoleRoation beam;
    protected Transform home;
    Transform from;
    Color ink;
    bool isCarried;

    public bool IsHome => Transform.Parent == home;

    public void Show(BalanceGame.MuscialDate note, Sprite colour, BalancePoleRoation scales)
    {
        (beam, home, ink, owerWight) = (scales, Transform.Parent, picture.Color, note.value);
        Get<Image>().Sprite = colour;
        MaterialPicture.Show(note.url, picture);
    }

    bool MayMove => Touches.Count <= 1 && beam != null && beam.TakesBalls && !beam.IsGiven(this);

    public void OnPointerDown(PointerEvent e)
    {
        if (!MayMove) return;
        Get<AudioSource>().PlayOnce(putdowemClip, 0.5f);
        picture.Color = pressed;
        CLog.i(nameof(BalanceDraftingball), $"{Object.Name} wight     = {owerWight}");
    }

    public void OnPointerUp(PointerEvent e) => picture.Color = ink;

    public void OnBeginDrag(PointerEvent e)
    {
        isCarried = MayMove;
        if (!isCarried) return;
        from = Transform.Parent;
        Transform.SetParent(beam.TempParent.Transform, true);
        ShowRing();
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isCarried) return;
        Vector2 screen = new(Platform.ScreenWidth, Platform.ScreenHeight), finger = e.Position;
        if (finger.x < 0 || finger.y < 0 || finger.x > screen.x || finger.y > screen.y)
        {
            PutDown(false);
            return;
        }
        // The layer of carried balls fills the screen.
        Rect.AnchoredPosition = (finger - screen / 2) * (beam.TempParent.Rect.Size.y / screen.y) + aboveFinger;
        beam.ShowHover(beam.IsOverPan(this));
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (isCarried) PutDown(beam.IsOverPan(this));
    }

    void PutDown(bool isOnPan)
    {
        isCarried = false;
        beam.ShowHover(false);
        Get<AudioSource>().PlayOnce(endDragClip);
        if (from != home) beam.Take(this);
        if (isOnPan && beam.TakesBalls && beam.FreePlace() is Transform place) beam.Put(this, place);
        else TravelTo(home);
        ShowRing();
    }

    /// <summary>The scales wait until it has arrived.</summary>
    public void TravelTo(Transform place)
    {
        Transform.SetParent(place, true);
        Transform.LocalEulerAngles = new(0, 0, place == home ? 0 : LeanInPan);
        beam.Await(Tween.MoveAnchored(Rect, Vector2.zero, TravelTime).SetEase(Ease.OutCubic));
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
