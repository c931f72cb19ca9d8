namespace CSGames;

/// <summary>Sings its note when it is touched, and is carried to a pillar. Whoever sat there changes places with it.</summary>
public class PutPitchPlayerCtrl : Component, IPointerClick, IBeginDrag, IDrag, IEndDrag
{
    const float TravelTime = 0.3f, HopHeight = 26, HopTime = 0.22f;
    /// <summary>The mouth closes while the sound fades.</summary>
    const float Fade = 0.5f, ShortestSong = 0.3f;
    static readonly Vector2 aboveFinger = new(0, 20);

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
    bool isCarried;
    Tween travel;

    /// <summary>The later version lets only one sing at a time, and shows no shadow in flight.</summary>
    protected virtual bool SingsAlone => false;

    public bool IsOnPillar => pillar != null;
    public float Length => Currentsource.Clip.Length;
    bool MayMove => game != null && game.IsOpen && Touches.Count <= 1 && travel is not { IsRunning: true };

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
        time = 0;
        IsSinging = true;
        picture.Sprite = stateBg[1];
        notes.Active = true;
        Currentsource.Play();
        Hop();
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
        if (!IsSinging) return;
        time += Time.Delta;
        if (time >= Math.Max(ShortestSong, Length - Fade)) EndSong();
    }

    void SingForChild()
    {
        if (IsSinging) return;
        if (SingsAlone) game.Silence();
        SingSong();
    }

    public void OnPointerClick(PointerEvent e)
    {
        if (MayMove) SingForChild();
    }

    // Carrying

    public void OnBeginDrag(PointerEvent e)
    {
        if (MayMove) SingForChild();
        isCarried = MayMove && !isTheone;
        if (!isCarried) return;
        Transform.SetParent(game.TempParent.Transform, true);
        shadow.Enabled = false;
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isCarried) return;
        Vector2 screen = new(Platform.ScreenWidth, Platform.ScreenHeight), finger = e.Position;
        if (finger.x < 0 || finger.y < 0 || finger.x > screen.x || finger.y > screen.y)
        {
            PutDown(null);
            return;
        }
        // The layer of whoever is carried fills the screen.
        Rect.AnchoredPosition = (finger - screen / 2) * (game.TempParent.Rect.Size.y / screen.y) + aboveFinger - new Vector2(0, Rect.Size.y / 2);
        game.Highlight(game.PillarAt(Middle));
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (isCarried) PutDown(game.PillarAt(Middle));
    }

    Vector3 Middle => Transform.ToWorldPoint((Vector3)Rect.LocalRect.Center);

    void PutDown(PutPitchSuitScance target)
    {
        isCarried = false;
        game.Highlight(null);
        PutPitchSuitScance before = pillar;
        PutPitchPlayerCtrl occupant = target == null ? null : target.TargeObj;
        if (!SingsAlone) shadow.Enabled = true;
        GoTo(target);
        if (occupant != null && occupant != this) occupant.Settle(before);
    }

    /// <summary>To a pillar, or home.</summary>
    public void GoTo(PutPitchSuitScance target)
    {
        if (pillar != null && pillar.TargeObj == this) pillar.TargeObj = null;
        Settle(target);
    }

    void Settle(PutPitchSuitScance target)
    {
        pillar = target;
        if (target != null) target.TargeObj = this;
        IsRight = false;
        picture.Sprite = stateBg[IsSinging ? 1 : 0];
        Transform.SetParent(target == null ? home : target.seat.Transform, true);
        travel = Tween.MoveAnchored(Rect, Vector2.zero, TravelTime).SetEase(Ease.OutCubic).OnEnd(() => shadow.Enabled = true);
    }

    public void ShowResult(bool isRight)
    {
        EndSong();
        IsRight = isRight;
        picture.Sprite = stateBg[isRight ? 2 : 3];
        if (baseBg.Length > 0) shadow.Sprite = baseBg[isRight ? 2 : 1];
        else shadow.Enabled = false;
    }
}

public sealed class NewPutPitchPlayerCtrl : PutPitchPlayerCtrl
{
    protected override bool SingsAlone => true;
}
