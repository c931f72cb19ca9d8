using StageEngine;
using StgComm;

namespace AppScripts;

/// <summary>Scenes for those who work on the program, made in code and opened from the command line.</summary>
public static class DeveloperScenes
{
    static readonly Dictionary<string, Action> All = new(StringComparer.OrdinalIgnoreCase)
    {
        ["Widgets"] = WidgetScene.Build,
        ["Drawing"] = DrawingScene.Build,
        ["Kit"] = KitScene.Build,
        ["Lzma"] = () => new SceneObject("Lzma_demo").Add<Lzma_demo>(),
        ["Storage"] = OpenStorage,
    };

    static void OpenStorage()
    {
        // The storage stands in the settings.
        CommInit.Init();
        new SceneObject("COssDemo").Add<COssDemo>();
    }

    /// <summary>What the command line can open: these, and the scenes of the main bundle.</summary>
    public static IEnumerable<string> Names(string content)
    {
        using FileStream bundle = File.OpenRead(content + "/AssetBundles/main.ab");
        var packed = BundleIndex.Read(bundle, "main").Entries.Where(entry => entry.Kind == BundleKind.Scene).Select(entry => entry.Title);
        return All.Keys.Concat(packed).Order(StringComparer.OrdinalIgnoreCase);
    }

    /// <summary>What builds the scene of this name into the active one; null when there is none.</summary>
    public static Action Find(string name) => All.GetValueOrDefault(name);
}
