using StageEngine;

namespace StgUtils;

/// <summary>What must be at hand before the app's own bundles are copied and checked: read from the packaged folder.</summary>
public static class BuiltIn
{
    public static T Load<T>(string path) where T : EngineObject
    {
        string file = Path.Combine(Platform.PackagedFolder ?? "", "AssetBundles", "main.ab");
        if (!File.Exists(file)) return null;
        return Bundle.Open(file).Get(path, typeof(T)) as T;
    }

    public static SceneObject LoadGo(string path, Transform parent, bool noExistIsError = true)
    {
        SceneObject template = Load<SceneObject>(path);
        if (template != null) return EngineObject.Copy(template, parent);
        if (noExistIsError) Platform.Log(LogKind.Error, $"The packaged files hold no template '{path}'.");
        return null;
    }
}
