using StageEngine;

namespace StgUtils;

/// <summary>Destroys and scales objects for code that does not know the engine.</summary>
public static class CObject
{
    public static void Destroy(EngineObject obj, float t = 0) => EngineObject.Destroy(obj, t);
    public static void DestroyImmediate(EngineObject obj, bool allowDestroyingAssets = false) =>
        EngineObject.DestroyNow(obj, allowDestroyingAssets);
    public static void SetDestroy(EngineObject obj) => DestroyImmediate(obj);

    /// <summary>Sprites are drawn a hundred times smaller than UI.</summary>
    public static void SetScale(SceneObject gameObj, float scale)
    {
        if (gameObj.Get<SpriteRenderer>() != null) scale *= 100;
        gameObj.Transform.LocalScale = new Vector3(scale, scale, 1);
    }
}
