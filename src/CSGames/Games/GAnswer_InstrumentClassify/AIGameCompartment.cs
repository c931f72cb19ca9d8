namespace CSGames;

/// <summary>The train and its seats. They fill from the engine backwards.</summary>
public sealed class AIGameCompartment : Component
{
    const float _moveOffset = 20, LeaveTime = 2, ChangeTime = 1, TimeToLook = 2;

    [TemplateField] UiRect CompartmentGroup;
    [TemplateField] Image Bg;

    int _currentCapacity;
    float _trainOriPos;

    int _maxCapacity => CompartmentGroup.ChildCount;
    /// <summary>Seats that are taken.</summary>
    public int currentCapacity => _currentCapacity;
    public bool IsCompartmentFull => _currentCapacity == _maxCapacity;
    float Away => (((UiRect)Transform.Parent).Size.x + Rect.Size.x) / 2 + _moveOffset;

    protected override void OnCreated() => _trainOriPos = Rect.AnchoredPosition.x;

    public void Dress(Sprite train) => Bg.Sprite = train;

    public void Empty()
    {
        DropWaits();
        Tween.Kill(Transform);
        Rect.AnchoredPosition = new Vector2(_trainOriPos, Rect.AnchoredPosition.y);
        ClearSeats();
    }

    void ClearSeats()
    {
        _currentCapacity = 0;
        foreach (SceneObject seat in CompartmentGroup.Object.GetChilds()) seat.Transform.Child(0).Object.Active = false;
    }

    /// <summary>Do they overlap?</summary>
    public bool IsReachedBy(UiRect thing)
    {
        // Nobody can board a moving train.
        if (Tween.Running(Transform)) return false;
        Rect seats = CompartmentGroup.LocalRect;
        Vector3 middle = CompartmentGroup.ToLocalPoint(thing.ToWorldPoint(new Vector3(
            thing.LocalRect.x + thing.Size.x / 2, thing.LocalRect.y + thing.Size.y / 2)));
        return MathF.Abs(middle.x - seats.x - seats.width / 2) < (seats.width + thing.Size.x) / 2
            && MathF.Abs(middle.y - seats.y - seats.height / 2) < (seats.height + thing.Size.y) / 2;
    }

    /// <param name="then">Comes when the child has seen the new passenger.</param>
    public void PutTrainCompartment(SceneObject item, Action then = null)
    {
        SceneObject passenger = CompartmentGroup.Child(_maxCapacity - 1 - _currentCapacity).Child(0).Object;
        _currentCapacity++;
        passenger.Get<Image>().Sprite = item.Get<Image>().Sprite;
        item.Active = false;
        passenger.Active = true;
        passenger.Transform.LocalScale = new Vector3(0.5f, 0.5f, 1);
        Tween.Scale(passenger.Transform, Vector3.one, 0.3f).SetEase(Ease.OutBack);
        if (then != null) After(TimeToLook, then);
    }

    public void Leave(Action then) => Tween.MoveAnchoredX(Rect, Away, LeaveTime).SetEase(Ease.Linear).OnEnd(then);

    /// <summary>The full train drives off and another one takes its place.</summary>
    public void TrainCompartmentFull() => Tween.MoveAnchoredX(Rect, Away, ChangeTime).SetEase(Ease.Linear).OnEnd(Empty);
}
