namespace DravikMusical;

public sealed class Guitar() : Musical(EMusicalType.Guitar, 0, 24, loudTrack: 1)
{
    static readonly int[] open = [40, 45, 50, 55, 59, 64];
    Transform curKey;

    static int[] NoteOf(Transform guitarString) => [open[guitarString.SiblingIndex]];

    protected override void Press(Transform part, TouchFinger finger) => Sound(NoteOf(curKey = part), 1);

    protected override void Lift(Transform part, TouchFinger finger)
    {
        if (part != null) Silence(NoteOf(part));
        curKey = null;
    }

    protected override void Drag(Transform[] parts, TouchFinger[] fingers)
    {
        if (curKey == null || parts.Length == 0 || parts.Contains(curKey)) return;
        Silence(NoteOf(curKey));
        curKey = null;
    }
}
