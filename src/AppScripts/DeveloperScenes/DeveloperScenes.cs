namespace AppScripts;

/// <summary>Scenes for those who work on the program, made in code and opened from the command line.</summary>
public static class DeveloperScenes
{
    static readonly Dictionary<string, Action> All = new(StringComparer.OrdinalIgnoreCase)
    {
        ["Widgets"] = WidgetScene.Build,
        ["Drawing"] = DrawingScene.Build,
        ["Kit"] = KitScene.Build,
        ["Lzma"] = () => new StageEngine.SceneObject("Lzma_demo").Add<StgComm.Lzma_demo>(),
        ["Storage"] = () => new StageEngine.SceneObject("COssDemo").Add<StgComm.COssDemo>(),
    };

    /// <summary>What builds the scene of this name into the active one; null when there is none.</summary>
    public static Action Find(string name) => All.GetValueOrDefault(name);
}
