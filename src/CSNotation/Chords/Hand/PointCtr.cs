using StageEngine;

namespace CSNotation;

/// <summary>The places on a neck at which strings are pressed, and the ends of the strings.</summary>
public sealed class PointCtr : Component
{
    public const int Frets = 18, Strings = 6;

    Transform _pinNulltrans;
    Transform[,] pointArr, lineEndpointArr;

    protected override void OnEnabled()
    {
        _pinNulltrans = Transform.Find("_pinNull");
        (pointArr, lineEndpointArr) = (new Transform[Frets, Strings], new Transform[Strings, 2]);
        foreach (Point place in Object.GetAllInChildren<Point>(true))
        {
            int fret = (int)place.point.x, s = (int)place.point.y - 1;
            if (fret != Point.StringEnd) pointArr[fret, s] = place.Transform;
            else lineEndpointArr[s, lineEndpointArr[s, 0] == null ? 0 : 1] = place.Transform;
        }
    }

    /// <summary>Null off the neck. Fret -1 lies behind the nut; string 6 is the first one.</summary>
    public Transform GetPoint(int fret, int stringIndex)
    {
        if (fret == -1) return _pinNulltrans;
        return fret is >= 0 and < Frets && stringIndex is >= 0 and <= Strings ? pointArr[fret, stringIndex % Strings] : null;
    }

    /// <summary>Both ends of a string; null for none.</summary>
    public Vector3[] GetLinePointPoss(int stringIndex) =>
        stringIndex < 0 ? null : [lineEndpointArr[stringIndex % Strings, 0].Position, lineEndpointArr[stringIndex % Strings, 1].Position];
}
