using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>Asks whether the chords are to be played freely or in time, and opens the simulator.</summary>
public sealed class SimulateFBSelectModePanel : Component
{
    /// <summary>The label of the mode that is not chosen, and of the chosen one.</summary>
    static readonly Color c1 = Color.Parse("#838EF6"), c2 = Color.white;

    [TemplateField] Text freeBtnText, fixBtnText;

    static SimulateFingerboardData Data => SimulateFingerboardData.Instance;

    protected override void OnCreated()
    {
        foreach (Button button in Object.GetAllInChildren<Button>()) button.Clicked.Add(() => OnBtnClick(button.Object));
    }

    void OnBtnClick(SceneObject button)
    {
        AudioManager.Instance.PlayOpenSound();
        switch (button.Name)
        {
            case "close": Object.Active = false; break;
            case "freedom": Choose(SimulateFingerboardType.FREEDOM, freeBtnText, fixBtnText); break;
            case "fixation": Choose(SimulateFingerboardType.FIXATION, fixBtnText, freeBtnText); break;
            case "ok" when Data.currentType != SimulateFingerboardType.NULL: CSceneManager.Open("SimulateFingerboard", []); break;
        }
    }

    static void Choose(SimulateFingerboardType mode, Text chosen, Text other)
    {
        (Data.currentType, chosen.Color, other.Color) = (mode, c2, c1);
        chosen.Transform.Parent.Object.setColor(c1);
        other.Transform.Parent.Object.setColor(Color.Parse("#EEF0FF"));
    }
}
