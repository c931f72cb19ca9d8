namespace CSGames;

/// <summary>Something that the child carries with a finger. The game decides what happens where it is put down.</summary>
public sealed class Carried : Component, IPointerDown, IPointerUp, IBeginDrag, IDrag, IEndDrag
{
    const float GrowTime = 0.2f;

    [NotCopied] public Action<PointerEvent> Dropped;

    public void OnPointerDown(PointerEvent e)
    {
        Transform.SetLast();
        Tween.Scale(Transform, 1.1f, GrowTime);
    }

    /// <summary>On its way home a mere touch does not stop it.</summary>
    public void OnBeginDrag(PointerEvent e)
    {
        Tween.Kill(Transform);
        Tween.Scale(Transform, 1.1f, GrowTime);
    }

    public void OnPointerUp(PointerEvent e) => Tween.Scale(Transform, 1, GrowTime);

    public void OnDrag(PointerEvent e) => Follow(Rect, e);
    public void OnEndDrag(PointerEvent e) => Dropped?.Invoke(e);

    /// <summary>A piece that was moved no farther was only touched, which is no answer.</summary>
    public static bool IsTouch(Vector2 way) => way.Length < Platform.ScreenWidth / 24;

    /// <summary>To the place under the finger, in the plane where it lies.</summary>
    public static void Follow(UiRect thing, PointerEvent e)
    {
        if (UiSpace.ScreenToWorld(thing, e.Position, e.PressCamera, out Vector3 place)) thing.Position = place;
    }
}
