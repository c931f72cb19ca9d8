using StageEngine;

namespace CSNotation;

/// <summary>One string's row of the pose panel.</summary>
public sealed class MyInputField : Component
{
    public int stringIndex;
    /// <summary>The fret and the finger.</summary>
    public InputField[] inp;
}
