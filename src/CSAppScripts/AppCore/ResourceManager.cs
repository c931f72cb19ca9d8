/*
 * Hands lookups for pictures, templates and texts on to MainAssetsManager through Load<T>, with
 * the asset's path as the only key; a bundle or atlas name passed along with it plays no part.
 */
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>Pictures, templates and texts by path, for scripts and some screens.</summary>
public sealed class ResourceManager : StgSingleton<ResourceManager>
{
    public static T Load<T>(string assetsPath) where T : EngineObject => MainAssetsManager.Load<T>(assetsPath);
    public static T LoadAsset<T>(string abname, string assetname) where T : EngineObject => Load<T>(assetname);
    public static Sprite getSprite(string name) => Load<Sprite>(name);
    public static Sprite getSpriteFromAtlas(string AtlasPath, string spriteName) => Load<Sprite>(spriteName);
    /// <summary>The template itself, not a copy.</summary>
    public static SceneObject getSceneObject(string assetName) => Load<SceneObject>(assetName);
    public static SceneObject getSceneObjectCache(string assetName) => Load<SceneObject>(assetName);

    /// <summary>
    /// A text that is not found comes back as an empty string, so callers need no null check but
    /// cannot tell it from an empty file.
    /// </summary>
    public static string LoadTxt(string assetsPath)
    {
        TextAsset text = Load<TextAsset>(assetsPath);
        return text == null ? "" : text.Text;
    }

    /// <summary>
    /// Opens nothing: whatever the name, it logs and answers null.
    /// </summary>
    public static Bundle loadAssetBundle(string assetbudleName)
    {
        CLog.Ex("ResourceManager", "超级错误...........");
        return null;
    }

    protected override void OnDestroyed() => CLog.i("ResourceManager", "ResourceManager____________________destroy!");
}
