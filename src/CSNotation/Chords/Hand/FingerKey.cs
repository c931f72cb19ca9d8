using StageEngine;

namespace CSNotation;

/// <summary>Where one finger of the left hand is to go.</summary>
public sealed class FingerKey
{
    /// <summary>0 for the first fret, -1 for none.</summary>
    public int _fret = -1;
    /// <summary>The string; for a barre its strings as digits, the first string written as 6. -1 for none.</summary>
    public int _chord = -1;
    public Vector3 fingerPos;
    /// <summary>Of the middle joint.</summary>
    public Quaternion fingerRot = Quaternion.identity;
    public SceneObject fingerIconObj;
    public StringLine fingerLineRender;
    /// <summary>It presses nothing.</summary>
    public bool isNull = true;
    /// <summary>It lies over several strings.</summary>
    public bool isPressureFinger;

    public int LastString => _chord % 10;
}
