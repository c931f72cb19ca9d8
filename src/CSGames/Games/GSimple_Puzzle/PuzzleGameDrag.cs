/*
 * Lets one piece be tapped and dragged. A drag takes the piece out of its tray, colours its
 * outline by what PuzzleGameCtrl finds under the finger, and ends in Settle or GoBack. The
 * controller keeps score; the piece only remembers its home and its own state.
 */
namespace CSGames;

/// <summary>A piece of an instrument: sounds when it is tapped, stays where it fits, else goes back to its tray.</summary>
public sealed class PuzzleGameDrag : Component, IPointerClick, IBeginDrag, IDrag, IEndDrag
{
    const float MoveTime = 0.1f;
    static readonly Color right = Color.Parse("#3DC98A"), wrong = Color.Parse("#FF6B6B");

    /// <summary>Shows whether the piece fits here.</summary>
    [TemplateField] Image outline;
    public string audioUrl;

    Transform tray;
    Vector3 originPos;
    bool isPlaced, isCarried;

    static PuzzleGameCtrl game => PuzzleGameCtrl.Instanse;

    public void OnPointerClick(PointerEvent e)
    {
        if (!isCarried) game.Hear(audioUrl);
    }

    public void OnBeginDrag(PointerEvent e)
    {
        if (!game.IsOpen || isPlaced || isCarried) return;
        isCarried = true;
        // Remembered on the first lift only. A later lift may catch the piece while it still
        // slides home, and its position then would be the wrong one to return to.
        if (tray == null) (tray, originPos) = (Transform.Parent, Transform.LocalPosition);
        Tween.Kill(Transform);
        // Beside the trays and last among them, the piece is drawn over all trays while it is
        // carried.
        Transform.SetParent(tray.Parent, true);
        Transform.SetLast();
        game.Lift();
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isCarried || !game.IsOpen) return;
        if (UiSpace.ScreenToWorld((UiRect)Transform.Parent, e.Position, e.PressCamera, out Vector3 finger)) Transform.Position = finger;
        SceneObject place = game.PlaceUnder(e.Position, e.PressCamera, Object);
        outline.Object.Active = place != null;
        if (place != null) outline.Color = game.Fits(place, Object) ? right : wrong;
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!isCarried) return;
        isCarried = false;
        outline.Object.Active = false;
        // If the game closed during the drag, the piece goes home without counting as a miss, just
        // as when it is dropped outside all places.
        SceneObject place = game.IsOpen ? game.PlaceUnder(e.Position, e.PressCamera, Object) : null;
        if (place != null && game.Fits(place, Object)) Settle(place);
        else GoBack(place != null);
    }

    void Settle(SceneObject place)
    {
        isPlaced = true;
        Transform.SetParent(place.Transform, true);
        Tween.MoveLocal(Transform, Vector3.zero, MoveTime).OnEnd(() => Liveliness.Hop(Transform));
        Rect.SetSize(place.Rect.Size);
        Tween.Fade(tray.Get<Image>(), 0.35f, 0.3f);
        // Comes last, since the final piece makes the controller finish the instrument at once.
        game.Place(Object, place);
    }

    void GoBack(bool isWrong)
    {
        if (isWrong) game.Miss();
        Transform.SetParent(tray, true);
        Tween way = Tween.MoveLocal(Transform, originPos, MoveTime);
        if (isWrong) way.OnEnd(() => Liveliness.Shake(Transform));
    }
}
