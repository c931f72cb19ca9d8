using StageEngine;

namespace CSNotation;

/// <summary>Lays frets, strings and their <see cref="Point"/>s on a fingerboard whose nut is at the origin.</summary>
public sealed class NeckModel : Component
{
    const float StringGap = 0.009f, StringHeight = 0.002f;
    /// <summary>How far into its field a string is pressed.</summary>
    const float BehindFret = 0.68f;

    [TemplateField] int strings;
    /// <summary>From the nut to the bridge.</summary>
    [TemplateField] float scaleLength;
    /// <summary>Hidden; the string is one unit long.</summary>
    [TemplateField] SceneObject fretPattern, stringPattern;

    float FretX(float fret) => scaleLength * (1 - MathF.Pow(2, -fret / 12));

    protected override void OnCreated()
    {
        for (int fret = 1; fret <= PointCtr.Frets; fret++) Place(fretPattern, new Vector3(FretX(fret), 0, 0));
        for (int s = 0; s < strings; s++)
        {
            float y = (s - (strings - 1) / 2f) * StringGap, thickness = 1 + 0.2f * s;
            Place(stringPattern, new Vector3(scaleLength / 2, y, StringHeight)).LocalScale = new Vector3(scaleLength, thickness, thickness);
            AddPoint(Point.StringEnd, s, 0, y);
            AddPoint(Point.StringEnd, s, scaleLength, y);
            for (int fret = 0; fret < PointCtr.Frets; fret++) AddPoint(fret, s, FretX(fret + BehindFret), y);
        }
        Object.Add<PointCtr>();
    }

    Transform Place(SceneObject pattern, Vector3 at)
    {
        SceneObject part = Copy(pattern, Transform);
        (part.Transform.LocalPosition, part.Active) = (at, true);
        return part.Transform;
    }

    void AddPoint(int fret, int s, float x, float y)
    {
        var node = new SceneObject("Point");
        node.Transform.SetParent(Transform, false);
        node.Transform.LocalPosition = new Vector3(x, y, StringHeight);
        node.Add<Point>().point = new Vector2(fret, s + 1);
    }
}
