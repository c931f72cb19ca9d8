using StageEngine;
using StgUtils;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>A script of a developer scene: it lies on its side and may draw buttons of its own.</summary>
public abstract class DevScript : Component
{
    protected override void OnCreated() => ScreenResolution.setOrientation(false);
    protected override void OnEnabled() => DevGui.Pass += DrawPanel;
    protected override void OnDisabled() => DevGui.Pass -= DrawPanel;

    protected virtual void DrawPanel() { }

    /// <summary>A heading and one row of controls.</summary>
    protected static void Group(string heading, Action drawRow)
    {
        DevGui.Label(heading);
        DevGui.BeginRow();
        drawRow();
        DevGui.EndRow();
    }

    protected static bool Pressed(string label, float width = 200) => DevGui.Button(label, width, 50);

    /// <summary>A typed text that is no such number is logged, and nothing is done.</summary>
    protected static void WithNumber<T>(string typed, Action<T> use) where T : IParsable<T>
    {
        if (T.TryParse(typed, null, out T number)) use(number);
        else LogError($"The input string '{typed}' was not in a correct format.");
    }
}
