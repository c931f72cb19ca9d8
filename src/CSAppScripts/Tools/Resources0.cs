/*
 * Forwards asset lookups to MainAssetsManager with their arguments unchanged, so callers depend on
 * this static class instead. The path-only generic Load also writes a warning to the log.
 */
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>Assets by path, from wherever the bundles keep them.</summary>
public static class Resources0
{
    public static EngineObject Load(string path) => MainAssetsManager.Load(path);
    public static EngineObject Load(string path, Type systemTypeInstance) => MainAssetsManager.Load(path, systemTypeInstance);
    public static EngineObject GetBuiltinResource(Type type, string path) => MainAssetsManager.GetBuiltinResource(type, path);
    public static T GetBuiltinResource<T>(string path) where T : EngineObject => MainAssetsManager.GetBuiltinResource<T>(path);

    public static T Load<T>(string path) where T : EngineObject
    {
        // Written before the lookup, so the log shows the call even if loading fails.
        Platform.Log(LogKind.Warning, "Injec__ResLoad_______________________________0");
        return MainAssetsManager.Load<T>(path);
    }
}
