namespace CSGames;

/// <summary>A bar line that the child takes out of its slot and puts on the staff.</summary>
public sealed class DragLine : Component, IBeginDrag, IDrag, IEndDrag
{
    const float MoveTime = 0.5f, TouchWidth = 92;

    [TemplateField] Image bar, knob;

    /// <summary>What it lies in, and the other of its two places: its slot and the staff.</summary>
    [NotCopied] public UiRect referRt, tragetRt;
    public bool enableDrag = true;
    /// <summary>0 in the tray, 1 on the staff.</summary>
    [NotCopied] public int lineMode { get; private set; }
    [NotCopied] public DragBarLinePanel.OnDragFinish onDragFinish;

    /// <summary>From the finger to the line.</summary>
    Vector3 grip;
    Vector2 startPos;

    /// <summary>Where it stands on the staff; null in its slot.</summary>
    public float? Place { get; private set; }

    /// <summary>Not in a pause, and not once it was judged, even if a finger still holds it.</summary>
    bool MayMove => enableDrag && Get<Image>().CatchesPointer;

    public void switchLineMode(int mode)
    {
        if (mode != lineMode) (lineMode, referRt, tragetRt) = (mode, tragetRt, referRt);
    }

    public void OnBeginDrag(PointerEvent e)
    {
        if (!MayMove) return;
        Tween.Kill(Transform);
        startPos = new Vector2(Place ?? 0, 0);
        grip = UiSpace.ScreenToWorld(Rect, e.PressPosition, e.PressCamera, out Vector3 finger) ? Rect.Position - finger : Vector3.zero;
    }

    public void OnDrag(PointerEvent e)
    {
        if (!MayMove) return;
        Carried.Follow(Rect, e);
        Rect.Position += grip;
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!MayMove) MoveTo(new Vector3(Place ?? 0, 0));
        else if (tragetRt == null) CLog.i(nameof(DragLine), "界外==========");
        else onDragFinish?.Invoke(this, lineMode, startPos, tragetRt.ToLocalPoint(Rect.Position));
    }

    public void PutOn(float x)
    {
        Place = x;
        knob.Object.Active = false;
        switchLineMode(1);
        MoveTo(new Vector3(x, 0));
    }

    public void GoHome()
    {
        Place = null;
        knob.Object.Active = true;
        switchLineMode(0);
        MoveTo(Vector3.zero);
    }

    void MoveTo(Vector3 place)
    {
        if (Transform.Parent != referRt) Transform.SetParent(referRt, true);
        // In a full tray it leaves the next one room to be touched.
        Rect.SetSize(Rect.Size with { x = Place == null ? MathF.Min(TouchWidth, referRt.Size.x) : TouchWidth });
        Tween.MoveLocal(Transform, place, MoveTime).SetEase(Ease.OutQuad);
    }

    /// <summary>A judged line can't be taken any more.</summary>
    public void Show(Color color, bool isFree)
    {
        bar.Color = color;
        Get<Image>().CatchesPointer = isFree;
    }
}
