using StageEngine;

namespace CSNotation;

/// <summary>What a pose moves of one finger.</summary>
[TemplateField]
public sealed class Finger
{
    /// <summary>The fingertip follows it.</summary>
    public Transform fingerTip;
    /// <summary>Its local rotation is the finger's bend.</summary>
    public Transform fingerMidJoint;
}
