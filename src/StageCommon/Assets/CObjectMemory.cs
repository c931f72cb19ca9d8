/*
 * Counts users of textures and sound clips through two dictionaries that mirror each other: from a
 * scene object to its assets, and from an asset to its scene objects. Instantiate copies an object
 * and has SetAdd enter what the copy uses. Destroy and DestroyImmediate call SetRemove first,
 * which takes the user out of both maps and destroys assets left without one, and then destroy the
 * object itself. When FrameLoop raises Beginning, both maps and the log hook are emptied.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Knows which pictures and sounds its copies use, and destroys each with its last user. What a bundle owns stays.</summary>
public static class CObjectMemory
{
    const string tag = "CObject";

    public static Action<string> onLuaStackLog;
    static readonly Dictionary<SceneObject, HashSet<EngineObject>> go_refDic = [];
    static readonly Dictionary<EngineObject, HashSet<SceneObject>> ref_GoDic = [];

    static CObjectMemory() => FrameLoop.Beginning += () =>
    {
        onLuaStackLog = null;
        go_refDic.Clear();
        ref_GoDic.Clear();
    };

    public static EngineObject Instantiate(EngineObject obj, Transform parent = null, bool instantiateInWorldSpace = false) =>
        Instantiate<EngineObject>(obj, parent, instantiateInWorldSpace);

    public static T Instantiate<T>(T obj, Transform parent = null, bool instantiateInWorldSpace = false) where T : EngineObject
    {
        if (obj == null) return null;
        CLog.E(tag, $"克隆物体.............{obj}.....{obj.GetHashCode()}.");
        T copy = EngineObject.Copy(obj, parent, instantiateInWorldSpace);
        SetAdd(copy);
        return copy;
    }

    /// <summary>
    /// Enters the root even when it uses nothing, so that SetRemove finds it later. Whatever is not
    /// a SceneObject is passed over. An asset given to the copy afterwards counts only once _SetAdd
    /// or SetAdd is called for it.
    /// </summary>
    public static void SetAdd(EngineObject obj)
    {
        if (obj is not SceneObject root) return;
        go_refDic.TryAdd(root, []);
        foreach (Image image in root.GetAllInChildren<Image>(true))
            if (image.Sprite != null) _SetAdd(root, image.Sprite.Texture);
        foreach (AudioSource source in root.GetAllInChildren<AudioSource>(true)) _SetAdd(root, source.Clip);
        foreach (RawImage image in root.GetAllInChildren<RawImage>(true)) _SetAdd(root, image.Texture);
    }

    /// <summary>
    /// Both maps must change together, because SetRemove looks up each asset of a user in ref_GoDic
    /// without checking. As they hold sets, a texture shown by three images of one root counts
    /// once.
    /// </summary>
    public static void _SetAdd(SceneObject user, EngineObject asset)
    {
        if (asset == null) return;
        go_refDic.TryAdd(user, []);
        ref_GoDic.TryAdd(asset, []);
        go_refDic[user].Add(asset);
        ref_GoDic[asset].Add(user);
    }

    public static void SetRemove(EngineObject obj)
    {
        if (obj is not SceneObject user) return;
        if (!go_refDic.Remove(user, out HashSet<EngineObject> assets))
        {
            onLuaStackLog?.Invoke($"删除的物体不在列表中...............{user.GetHashCode()}.");
            CLog.E(tag, "超级错误.............要卸载的资源不存在....." + user.Name);
            return;
        }
        // With two copies sharing a texture, removing the first leaves a count of 1 and the
        // texture stays. Removing the second brings it to 0, so the entry goes and the texture is
        // destroyed, unless IsAsset is true.
        foreach (EngineObject asset in assets)
        {
            ref_GoDic[asset].Remove(user);
            if (ref_GoDic[asset].Count > 0) continue;
            ref_GoDic.Remove(asset);
            if (asset.IsAsset) continue;
            CLog.E(tag, $"删除无引用的资源.......................{asset.Name}.....{asset.GetType()}");
            CObject.DestroyImmediate(asset);
        }
    }

    public static void Destroy(EngineObject obj)
    {
        if (obj == null) return;
        CLog.E(tag, $"销毁物体...Destroy........{obj}.....{obj.GetHashCode()}.");
        SetRemove(obj);
        CObject.Destroy(obj);
    }

    public static void DestroyImmediate(EngineObject obj)
    {
        if (obj == null) return;
        CLog.E(tag, $"销毁物体....DestroyImmediate.........{obj}.....{obj.GetHashCode()}.");
        SetRemove(obj);
        CObject.DestroyImmediate(obj);
    }
}
