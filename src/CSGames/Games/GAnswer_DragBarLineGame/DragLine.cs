namespace CSGames;

/// <summary>A bar line that the child takes out of its slot and puts on the staff.</summary>
public sealed class DragLine : Component
{
    const float MoveTime = 0.5f;

    [TemplateField] Image bar, knob;

    Transform slot;

    /// <summary>Where it stands on the staff; null in its slot.</summary>
    public float? Place { get; private set; }

    protected override void OnCreated() => slot = Transform.Parent;

    public void PutOn(Transform staff, float x)
    {
        Place = x;
        knob.Object.Active = false;
        MoveTo(staff, new Vector3(x, 0));
    }

    public void GoHome()
    {
        Place = null;
        knob.Object.Active = true;
        MoveTo(slot, Vector3.zero);
    }

    void MoveTo(Transform parent, Vector3 place)
    {
        if (Transform.Parent != parent) Transform.SetParent(parent, true);
        Tween.MoveLocal(Transform, place, MoveTime).SetEase(Ease.OutQuad);
    }

    /// <summary>A judged line can't be taken any more.</summary>
    public void Show(Color color, bool isFree)
    {
        bar.Color = color;
        Get<Image>().CatchesPointer = isFree;
    }
}
