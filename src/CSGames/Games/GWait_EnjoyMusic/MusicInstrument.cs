namespace CSGames;

/// <summary>An instrument's card. Pulled up it comes along; pushed sideways it scrolls its list.</summary>
public sealed class MusicInstrument : Component, IBeginDrag, IDrag, IEndDrag, IPointerClick
{
    [NotCopied] public Gwait_EnjoyMusic game;
    [NotCopied] public Gwait_EnjoyMusic.MusicInstrumentData data;
    bool isDrag, isScrolling;

    public void OnBeginDrag(PointerEvent e)
    {
        Vector2 way = e.Position - e.PressPosition;
        isScrolling = MathF.Abs(way.x) >= MathF.Abs(way.y);
        isDrag = !isScrolling && game.Lift(this);
        if (isScrolling) game.List.OnBeginDrag(e);
    }

    public void OnDrag(PointerEvent e)
    {
        if (isDrag) Carried.Follow(Rect, e);
        else if (isScrolling) game.List.OnDrag(e);
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (isDrag) game.Drop(this, e);
        else if (isScrolling) game.List.OnEndDrag(e);
        isDrag = isScrolling = false;
    }

    /// <summary>A drag ends with a click too.</summary>
    public void OnPointerClick(PointerEvent e)
    {
        if (!isDrag && !isScrolling) game.Tap(this);
    }
}
