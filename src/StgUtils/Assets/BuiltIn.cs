using StageEngine;

namespace StgUtils;

/// <summary>What must be at hand before the app's own bundles are copied and checked: read from the packaged folder.</summary>
public static class BuiltIn
{
    static Bundle Main
    {
        get
        {
            string file = Path.Combine(Platform.PackagedFolder ?? "", "AssetBundles", "main.ab");
            return File.Exists(file) ? Bundle.Open(file) : null;
        }
    }

    public static T Load<T>(string path) where T : EngineObject => Load(path, typeof(T)) as T;
    public static EngineObject Load(string path, Type type) => Main?.Get(path, type);

    /// <summary>Null when there is none of that name.</summary>
    public static SceneMaker GetScene(string name) => Main?.GetScene(name);

    public static SceneObject LoadGo(string path, Transform parent, bool noExistIsError = true)
    {
        SceneObject template = Load<SceneObject>(path);
        if (template != null) return EngineObject.Copy(template, parent);
        if (noExistIsError) Platform.Log(LogKind.Error, $"The packaged files hold no template '{path}'.");
        return null;
    }
}
