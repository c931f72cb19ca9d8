using StageEngine;

namespace CSNotation;

/// <summary>A string that is lit from both ends to where it is pressed. Its two children are rods of one unit along z.</summary>
public sealed class StringLine : Component
{
    Vector3[] ends;

    public void Show(Vector3[] stringEnds, Vector3 pressed)
    {
        ends = stringEnds;
        Bend(pressed);
    }

    public void Bend(Vector3 pressed)
    {
        for (int i = 0; i < ends.Length; i++)
        {
            Transform rod = Transform.Child(i);
            (rod.Position, rod.Forward) = ((ends[i] + pressed) / 2, pressed - ends[i]);
            rod.LocalScale = new Vector3(1, 1, Vector3.Distance(ends[i], pressed));
        }
    }
}
