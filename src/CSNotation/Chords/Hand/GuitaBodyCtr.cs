using StageEngine;

namespace CSNotation;

/// <summary>The wood of an instrument, without which its strings are seen from behind.</summary>
public sealed class GuitaBodyCtr : Component
{
    [TemplateField] SceneObject[] qinshen;

    public void HideTheBody(bool isShown)
    {
        foreach (SceneObject part in qinshen) part.Active = isShown;
    }
}
