using CSUtils;
using StageEngine;

/// <summary>The smallest hot-fix module: it logs, and adds a component of its own.</summary>
public static class StgHotFixMain
{
    sealed class Patch : Component
    {
        protected override void OnFirstFrame() => Platform.Log(LogKind.Error, "The patch lives.");
    }

    public static void Init()
    {
        CLog.i("Patch", "The patch begins.");
        SceneObject.Find("Nowhere").Add<Patch>();
        new SceneObject("Patch").Add<Patch>();
    }

    public static string Greet(string name) => "你好，" + name;
}
