using StageEngine;

namespace CSAppScripts;

/// <summary>Cuts what its text widget shows to a length.</summary>
public sealed class TextLengthLimit : Component
{
    [TemplateField] Text text;
    [TemplateField] int limitLength;

    protected override void OnLateFrame()
    {
        if (text != null && text.Value != null && text.Value.Length > limitLength) text.Value = text.Value[..limitLength];
    }
}
