using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>A dot or a barre of a diagram: in its finger's colour, or grey when that is unknown or kept back.</summary>
public sealed class ChordFingerMark : Component
{
    static readonly string[] fingerNameArr = ["T", "1", "2", "3", "4"];
    static readonly Color grey = new(0.5f, 0.5f, 0.5f, 1);

    [TemplateField] Text label;
    Color color = grey;
    string fingerName = "";

    public void SetFinger(int finger, Color[] colors)
    {
        if (finger >= 0 && finger < fingerNameArr.Length) (color, fingerName) = (colors[finger], fingerNameArr[finger]);
        ShowFinger(true);
    }

    public void ShowFinger(bool isShown)
    {
        Object.setColor(isShown ? color : grey);
        if (label != null) label.Value = isShown ? fingerName : "";
    }
}
