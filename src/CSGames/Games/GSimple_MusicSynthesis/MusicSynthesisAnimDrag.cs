namespace CSGames;

/// <summary>A player that the child carries between list and stage. A tap on the stage sends it home.</summary>
public class MusicSynthesisAnimDrag : Component, IBeginDrag, IDrag, IEndDrag, IPointerClick
{
    [NotCopied] public MusicSynthesisController game;
    bool _isDragAnim, isScrolling;
    Vector3 _touchOffset;

    bool IsInList => Transform.Parent == game.List.Content;

    public void OnBeginDrag(PointerEvent e)
    {
        _isDragAnim = isScrolling = false;
        if (game._isPause) return;
        Vector2 way = e.Position - e.PressPosition;
        // A finger that sets off sideways in the list pushes that.
        isScrolling = IsInList && MathF.Abs(way.y) <= MathF.Abs(way.x);
        _isDragAnim = !isScrolling;
        if (isScrolling)
        {
            game.List.OnBeginDrag(e);
            return;
        }
        _touchOffset = UiSpace.ScreenToWorld(Rect, e.PressPosition, e.PressCamera, out Vector3 place)
            ? Rect.Position - place
            : Vector3.zero;
        game.AniBeginDrag(Object);
    }

    public void OnDrag(PointerEvent e)
    {
        if (game._isPause) return;
        // A finger that leaves the list takes the player along.
        if (isScrolling && UiSpace.ScreenToLocal(game.List.Rect, e.Position, e.PressCamera, out Vector2 at)
            && at.y > game.List.Rect.LocalRect.yMax + 50)
        {
            game.List.OnEndDrag(e);
            (isScrolling, _isDragAnim, _touchOffset) = (false, true, Vector3.zero);
        }
        if (!_isDragAnim)
        {
            game.List.OnDrag(e);
            return;
        }
        // A pause in the middle has sent it back to the list.
        if (IsInList) game.AniBeginDrag(Object);
        Carried.Follow(Rect, e);
        Rect.Position += _touchOffset;
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!_isDragAnim) game.List.OnEndDrag(e);
        else if (!game._isPause) game.AnimDragEnd(Object, e);
        _isDragAnim = isScrolling = false;
    }

    /// <summary>A drag ends with a click too.</summary>
    public void OnPointerClick(PointerEvent e)
    {
        if (!_isDragAnim && !isScrolling && !game._isPause && !IsInList) game.GoBackPos(Object);
    }
}
