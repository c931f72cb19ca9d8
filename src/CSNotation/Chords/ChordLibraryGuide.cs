using StageEngine;

namespace CSNotation;

/// <summary>Explains the chord library to those who look a chord up for the first time. A tap sends it away for good.</summary>
public sealed class ChordLibraryGuide : Component
{
    public const string TipsFlag = "chord_libary_guide_0";

    protected override void OnFirstFrame() =>
        Object.Active = ChordLibraryScene.openType == ChordLibraryType.ChordLibrary && Preferences.GetInt(TipsFlag) != 1;

    public void OnGuideClick()
    {
        Preferences.Set(TipsFlag, 1);
        Object.Active = false;
    }
}
