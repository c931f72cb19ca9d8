namespace CSGames;

/// <summary>A picture that is carried to the place it belongs to.</summary>
public sealed class NineGameDragLamp : Component, IBeginDrag, IDrag, IEndDrag
{
    const float CatchTime = 0.1f, SlideTime = 0.2f;
    /// <summary>World units for each unit of its height: it hangs above the finger.</summary>
    const float Lift = 0.005f;

    /// <summary>It may still be carried.</summary>
    bool isDrag = true, isCarried;
    Transform dragParent, originTrans;
    /// <summary>The place that has grown under it.</summary>
    SceneObject tempObj;

    static NineGameController Game => NineGameController.instance;
    bool MayMove => isDrag && !Game.isPause;

    protected override void OnFirstFrame() => dragParent = Transform.Parent.Parent;

    public void OnBeginDrag(PointerEvent e)
    {
        if (!MayMove) return;
        isCarried = true;
        originTrans = Transform.Parent;
        Tween.Kill(Transform);
        Transform.LocalScale = Vector3.one;
        Transform.SetParent(dragParent, true);
        Transform.SetLast();
        CatchPointer(false);
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isCarried || !MayMove || !UiSpace.ScreenToWorld(Rect, e.Position, e.PressCamera, out Vector3 world)) return;
        Transform.Position = world + Vector3.up * (Rect.Size.y / 2 * Lift);
        SceneObject place = PlaceUnder(e);
        if (place == tempObj) return;
        Grow(tempObj, 1);
        Grow(tempObj = place, 1.1f);
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!isCarried) return;
        isCarried = false;
        // A pause that came in between sends it home too.
        SceneObject place = MayMove ? PlaceUnder(e) : null;
        Grow(tempObj, 1);
        tempObj = null;
        CatchPointer(true);
        bool isRight = place != null && Game.Belong(Name, place.Name);
        Transform.SetParent(isRight ? place.Transform : originTrans, true);
        Tween.MoveLocal(Transform, Vector3.zero, SlideTime);
        if (isRight) Stay(place);
        else if (place != null) Game.Missed();
    }

    void Stay(SceneObject place)
    {
        isDrag = false;
        List<SceneObject> shown = place.getChildren();
        Rect.SizeDelta = shown[1].Rect.SizeDelta;
        // It lies where the picture or the speaker was.
        shown[1].setVisible(false);
        shown[2].setVisible(false);
        Tween.Kill(place.Transform);
        place.Transform.LocalScale = Vector3.one;
        Tween.PunchScale(place.Transform, new Vector3(0.1f, 0.1f, 0), 0.4f, 6);
        Game.Placed(Name, place.Name);
    }

    /// <summary>A place that has its picture holds four things.</summary>
    static SceneObject PlaceUnder(PointerEvent e) =>
        e.Under != null && e.Under.Name.Contains('_') && e.Under.getChildrenCount() < 4 ? e.Under : null;

    static void Grow(SceneObject place, float size)
    {
        if (place != null) Tween.Scale(place.Transform, size, CatchTime);
    }

    /// <summary>While it is carried the finger must feel the places, not what they show.</summary>
    void CatchPointer(bool isOn)
    {
        Get<Image>().CatchesPointer = isOn;
        foreach (SceneObject place in dragParent.Object.getChildren())
        {
            if (!place.Name.StartsWith('_')) continue;
            foreach (SceneObject shown in place.getChildren().Take(3)) if (shown.Active) shown.Get<Graphic>().CatchesPointer = isOn;
        }
    }
}
