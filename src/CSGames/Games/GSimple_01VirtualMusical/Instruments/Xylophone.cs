namespace DravikMusical;

public sealed class Xylophone() : GuidedMusical(EMusicalType.Xylophone, 13)
{
    /// <summary>The mallet.</summary>
    public Transform rapper;

    protected override void Press(Transform part, TouchFinger finger)
    {
        base.Press(part, finger);
        BringMallet(finger);
    }

    protected override void Drag(Transform[] parts, TouchFinger[] fingers)
    {
        TouchFinger first = Array.Find(fingers, finger => finger.Part != null);
        if (first is { HasReachedPart: true } && SlideTo(first.Part, fingers)) BringMallet(first);
    }

    void BringMallet(TouchFinger finger)
    {
        if (RayOf(finger).Cast(out RayHit hit)) rapper.Position = hit.Point;
    }
}
