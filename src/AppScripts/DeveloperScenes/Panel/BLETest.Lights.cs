/*
 * Turns button presses into light commands for the device behind link, which the other half of the
 * class fetches when the panel is enabled. Fixed chords are sent as ready strings. The fret grid
 * is copied from one template, and each copy's name doubles as the text that is sent. A tap either
 * sends its fret at once or, while toggleOn is set, adds it to beatsStr or removes it, until
 * sendCaombination sends the whole list.
 */
using CSUtils;
using StageEngine;

namespace AppScripts;

/// <summary>A light is named by its string and fret, as "2-3".</summary>
public sealed partial class BLETest
{
    const int Strings = 4, Frets = 18;

    static readonly Color Unpicked = new(0.5f, 0.5f, 0.5f);

    [TemplateField] SceneObject beatsPanel, beatButtonsObj, fretButton;

    /// <summary>
    /// Names of the picked frets in the order of tapping. It has to agree with the button colours:
    /// white is picked, grey is not.
    /// </summary>
    readonly List<string> beatsStr = [];
    /// <summary>Taps gather a combination and light nothing yet.</summary>
    bool toggleOn;

    /// <summary>
    /// Strings are counted from 0 in this call, but from 1 in the names that SendCaombination
    /// takes.
    /// </summary>
    public void TurnOnString1() => link.TurnOnLight(Strings, 0);
    public void TurnOnString2() => link.TurnOnLight(Strings, 1);
    public void TurnOnString3() => link.TurnOnLight(Strings, 2);
    public void TurnOnString4() => link.TurnOnLight(Strings, 3);
    public void TurnOnAllLight() => link.TurnAllLight(true);
    public void TurnOffAllLight() => link.TurnAllLight(false);

    public void TurnChordC() => link.SendCaombination("1-3");
    /// <summary>
    /// Lights are parted by commas: here string 2 fret 1, string 3 fret 2 and string 4 fret 2.
    /// </summary>
    public void TurnChordDm() => link.SendCaombination("2-1,3-2,4-2");
    public void TurnChordF() => link.SendCaombination("2-1,4-2");
    public void TurnChordG() => link.SendCaombination("1-2,2-3,3-2");
    public void TurnChordD() => link.SendCaombination("2-2,3-2,4-2");
    public void TurnChordDd() => link.SendCaombination("1-5,2-2,3-2,4-2");
    public void TurnChordD6() => link.SendCaombination("1-2,2-2,3-2,4-2");
    public void TurnChordEm7() => link.SendCaombination("1-2,3-2");
    public void TurnChordC7() => link.SendCaombination("1-1");
    public void TurnChordG7() => link.SendCaombination("1-2,2-1,3-2");
    public void TurnChordGbm() => link.SendCaombination("2-2,3-1,4-2");
    public void TurnChordBm() => link.SendCaombination("1-2,2-2,3-2,4-4");
    public void TurnChordEmin() => link.SendCaombination("1-2,2-3,3-4,4-4");
    public void TurnChordEm() => link.SendCaombination("1-2,2-3,3-4");
    public void TurnChordA() => link.SendCaombination("3-1,4-2");
    public void TurnChordE7() => link.SendCaombination("1-2,3-2,4-1");
    public void TurnChordFm() => link.SendCaombination("1-3,2-1,4-1");

    public void ShowBeatsPanel()
    {
        CLog.i(tag, "ShowBeatsPanel");
        beatsPanel.Active = true;
    }

    public void CloseBeatsPanel() => beatsPanel.Active = false;

    void MakeFretButtons()
    {
        for (int i = 0; i < Strings * Frets; i++)
        {
            SceneObject button = Copy(fretButton, beatButtonsObj.Transform);
            button.Active = true;
            // Runs string by string: i = 0 gives "1-1", 17 gives "1-18", 18 gives "2-1" and 71
            // gives "4-18". TapFret sends this name as it stands, so changing its form changes the
            // command.
            button.GetInChildren<Text>(true).Value = button.Name = $"{i / Frets + 1}-{i % Frets + 1}";
            // The variable is declared inside the loop, so each listener keeps its own button.
            button.Get<Button>().Clicked.Add(() => TapFret(button));
        }
    }

    void TapFret(SceneObject button)
    {
        if (!toggleOn)
        {
            link.SendCaombination(button.Name);
            return;
        }
        // Remove tells whether the name was in the list, so one call both tests and unpicks.
        bool wasPicked = beatsStr.Remove(button.Name);
        if (!wasPicked) beatsStr.Add(button.Name);
        button.Get<Image>().Color = wasPicked ? Unpicked : Color.white;
    }

    public void OnToggleChanged(bool on)
    {
        toggleOn = on;
        // Switching either way drops the combination, and the loop below repaints the buttons to
        // match. Every child of beatButtonsObj must therefore carry an Image.
        beatsStr.Clear();
        Transform buttons = beatButtonsObj.Transform;
        for (int i = 0; i < buttons.ChildCount; i++) buttons.Child(i).Get<Image>().Color = on ? Unpicked : Color.white;
    }

    /// <summary>
    /// Taps on "2-3" and then "1-1" send "2-3,1-1". The list is kept, so the same combination can
    /// be sent again.
    /// </summary>
    public void sendCaombination() => link.SendCaombination(string.Join(',', beatsStr));
}
