namespace CSGames;

/// <summary>A lamp that the child drags from its holder to its place on the staff.</summary>
public sealed class LearnStaveGameDragLamp : Component, IBeginDrag, IDrag, IEndDrag
{
    const float HangTime = 0.2f;
    static readonly Color waiting = new(0.9f, 0.63f, 0), shining = Color.Parse("#39D652");

    LearnStaveGameCtrl game;
    Transform holder;
    bool isDrag, isHung;

    public string SlotName => holder.Name + "_";

    protected override void OnCreated()
    {
        holder = Transform.Parent;
        game = Object.GetInParents<LearnStaveGameCtrl>();
    }

    public void OnBeginDrag(PointerEvent e)
    {
        isDrag = !isHung && !game.IsPaused;
        if (!isDrag) return;
        Tween.Kill(Transform);
        // Above all other lamps and slots.
        Transform.SetParent(holder.Parent, true);
        Transform.SetLast();
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isDrag || game.IsPaused) return;
        Carried.Follow(Rect, e);
        game.Hover(this, e);
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (isDrag) game.Drop(this, e);
        isDrag = false;
    }

    public void GoHome(float seconds)
    {
        Show(false);
        MoveInto(holder, Vector3.zero, seconds);
    }

    public void HangIn(SceneObject slot, float x)
    {
        Show(true);
        MoveInto(slot.Transform, new Vector3(x, 0), HangTime);
        Tween.PunchScale(Transform, new Vector3(0.2f, 0.2f, 0), 0.4f, 4).OnEnd(() => Transform.LocalScale = Vector3.one);
    }

    void Show(bool isLit)
    {
        isHung = isLit;
        Get<Image>().Sprite = isLit ? game.litLamp : game.unlitLamp;
        Object.GetInChildren<Outline>().Color = isLit ? shining : waiting;
    }

    void MoveInto(Transform place, Vector3 at, float seconds)
    {
        Tween.Kill(Transform);
        Transform.LocalScale = Vector3.one;
        Transform.SetParent(place, true);
        if (seconds == 0) Transform.LocalPosition = at;
        else Tween.MoveLocal(Transform, at, seconds).SetEase(Ease.OutQuad);
    }
}
