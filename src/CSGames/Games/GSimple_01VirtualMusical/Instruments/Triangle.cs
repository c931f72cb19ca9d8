namespace DravikMusical;

public sealed class Triangle() : Musical(EMusicalType.Triangle, 0, 14, loudTrack: null)
{
    /// <summary>The beater.</summary>
    public Transform rapper;
    int[] curPitch;

    protected override void Press(Transform part, TouchFinger finger)
    {
        Sound(curPitch = [part.SiblingIndex + 84], 1);
        rapper.Position = part.Position;
    }

    protected override void Lift(Transform part, TouchFinger finger)
    {
        if (curPitch != null) Silence(curPitch);
    }
}
