namespace DravikMusical;

public sealed class Djembe() : Musical(EMusicalType.Djembe, 0, 116, loudTrack: null)
{
    int[] curPitch;

    protected override void Press(Transform part, TouchFinger finger) => Sound(curPitch = [part.SiblingIndex * 30 + 60], 1);

    protected override void Lift(Transform part, TouchFinger finger)
    {
        if (part != null && curPitch != null) Silence(curPitch);
    }
}
