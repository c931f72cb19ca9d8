namespace CSGames;

/// <summary>Sings its note when it is touched, and is carried to a pillar. Whoever sat there changes places with it.</summary>
public class PutPitchPlayerCtrl : Component, IPointerClick, IBeginDrag, IDrag, IEndDrag
{
    /// <summary>A flight covers so many times the remaining way in a second, and ends so near its goal.</summary>
    const float OwnPace = 8, OwnSnap = 22, LedPace = 3.5f, LedSnap = 15;
    const float HopHeight = 26, HopTime = 0.22f;
    /// <summary>The mouth closes while the sound fades.</summary>
    const float Fade = 0.5f, ShortestSong = 0.3f;
    static readonly Vector2 aboveFinger = new(0, 52);

    // Set by the template
    public Image picture, shadow;
    public SceneObject notes;
    /// <summary>The shadow: normal, wrong, right. Without them it vanishes at the judgement.</summary>
    public Sprite[] baseBg = [];
    /// <summary>It sings, but stays where it is.</summary>
    public bool isTheone;

    [NotCopied] public int weight { get; private set; }
    [NotCopied] public bool IsSinging { get; private set; }
    [NotCopied] public bool IsRight { get; private set; }
    PutPitchGame game;
    PutPitchSuitScance pillar;
    Sprite[] stateBg = [];
    Transform home;
    AudioSource Currentsource;
    float time;
    bool isCarried, isMove, isLed;

    /// <summary>The later version lets only one sing at a time, and casts no shadow on a pillar.</summary>
    protected virtual bool SingsAlone => false;

    public bool isOnpillar => pillar != null;
    public float Length => Currentsource.Clip.Length;
    bool MayMove => game != null && game.IsOpen && Touches.Count <= 1 && !isMove;

    public void Begin(PutPitchGame owner, int note, AudioClip clip, Sprite[] states)
    {
        (game, weight, stateBg, home) = (owner, note, states, Transform.Parent);
        Currentsource = Get<AudioSource>();
        Currentsource.Clip = clip;
        picture.Sprite = states[0];
        notes.Active = false;
    }

    // Singing

    public void SingSong()
    {
        game.logError($"{picture.Sprite.Name}    weight   {weight}");
        Sing();
        Hop();
    }

    void Sing()
    {
        time = 0;
        IsSinging = true;
        picture.Sprite = stateBg[1];
        notes.Active = true;
        Currentsource.Play();
    }

    void EndSong()
    {
        if (!IsSinging) return;
        IsSinging = false;
        picture.Sprite = stateBg[0];
        notes.Active = false;
    }

    public void Silence()
    {
        EndSong();
        Currentsource.Stop();
    }

    public void Hop()
    {
        Tween.Kill(picture.Transform);
        picture.Rect.AnchoredPosition = Vector2.zero;
        Tween.MoveAnchoredY(picture.Rect, HopHeight, HopTime).SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack);
    }

    protected override void OnFrame()
    {
        if (isMove) Move(Rect.AnchoredPosition, Vector2.zero);
        if (!IsSinging) return;
        time += Time.Delta;
        if (time >= Math.Max(ShortestSong, Length - Fade)) EndSong();
    }

    public void OnDragSingSong()
    {
        if (IsSinging) return;
        if (SingsAlone) game.Silence();
        Sing();
    }

    public void OnPointerClick(PointerEvent e)
    {
        if (!MayMove || IsSinging) return;
        if (SingsAlone) game.Silence();
        SingSong();
    }

    // Carrying

    public void OnBeginDrag(PointerEvent e)
    {
        if (game != null) game.TellToWait();
        if (MayMove) OnDragSingSong();
        isCarried = MayMove && !isTheone;
        if (!isCarried) return;
        Transform.SetParent(game.TempParent.Transform, true);
        shadow.Enabled = false;
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isCarried || Touches.Count > 1) return;
        Vector2 screen = new(Platform.ScreenWidth, Platform.ScreenHeight), finger = e.Position;
        if (finger.x < 0 || finger.y < 0 || finger.x > screen.x || finger.y > screen.y)
        {
            PutDown(null);
            Move(Vector2.zero, Vector2.zero);
            return;
        }
        Vector3 place = MyPointToworld(e, game.TempParent.Rect);
        Rect.Position = place;
        Rect.AnchoredPosition += aboveFinger - new Vector2(0, Rect.Size.y / 2);
        game.Highlight(game.PillarAt(place));
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (isCarried) PutDown(game.PillarAt(MyPointToworld(e, game.TempParent.Rect)));
    }

    /// <summary>The place under the finger, as deep in the world as another thing.</summary>
    public static Vector3 MyPointToworld(PointerEvent e, UiRect reference)
    {
        UiSpace.ScreenToWorld(reference, e.Position, e.PressCamera, out Vector3 place);
        return place;
    }

    /// <summary>For an event of an animation.</summary>
    public void DelteOpenClick() => game.OpenfaceClick();

    void PutDown(PutPitchSuitScance target)
    {
        isCarried = false;
        game.Highlight(null);
        PutPitchSuitScance before = pillar;
        PutPitchPlayerCtrl occupant = target == null ? null : target.TargeObj;
        GoTo(target);
        CastShadow();
        if (occupant != null && occupant != this)
        {
            if (!SingsAlone && before == null) game.log("dasdasfasfasf");
            occupant.Settle(before);
            occupant.CastShadow();
        }
        game.GetResult();
    }

    void CastShadow()
    {
        shadow.Enabled = !SingsAlone || !isOnpillar;
        if (!SingsAlone || isOnpillar) return;
        shadow.Color = shadow.Color.WithAlpha(0);
        Tween.Fade(shadow, 1, 8 * Time.Delta);
    }

    /// <summary>Slowly, for the child to see who stood wrong.</summary>
    public void LeadHome()
    {
        GoTo(null);
        isLed = true;
    }

    /// <summary>To a pillar, or home.</summary>
    void GoTo(PutPitchSuitScance target)
    {
        if (pillar != null && pillar.TargeObj == this) pillar.TargeObj = null;
        Settle(target);
    }

    void Settle(PutPitchSuitScance target)
    {
        pillar = target;
        if (target != null) target.TargeObj = this;
        Transform.SetParent(target == null ? home : target.seat.Transform, true);
        (isMove, isLed) = (true, false);
    }

    public void Move(Vector2 from, Vector2 to)
    {
        (float pace, float snap) = isLed ? (LedPace, LedSnap) : (OwnPace, OwnSnap);
        Vector2 way = to - from;
        isMove = float.Hypot(way.x, way.y) >= snap;
        Rect.AnchoredPosition = isMove ? from + way * Math.Min(1, pace * Time.Delta) : to;
    }

    public void ShowResult(bool isRight)
    {
        EndSong();
        IsRight = isRight;
        if (isRight || stateBg.Length > 3) picture.Sprite = stateBg[isRight ? 2 : 3];
        if (baseBg.Length > 0) shadow.Sprite = baseBg[isRight ? 2 : 1];
        else shadow.Enabled = false;
    }
}

public sealed class NewPutPitchPlayerCtrl : PutPitchPlayerCtrl
{
    protected override bool SingsAlone => true;
}
