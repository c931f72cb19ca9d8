namespace CSGames;

/// <summary>Templates that every pool knows.</summary>
public static class PrefabsPath
{
    public const string flyStarPath = "Common/Prefabs/Prefabs/StarImg", scoreTextPath = "Common/Prefabs/Prefabs/AddScore";
}

/// <summary>
/// Objects that a game has stopped showing, by kind: whoever asks for one of a kind gets the one given back longest ago, else a new copy.
/// It stands on a game's own object; the pool created last serves.
/// </summary>
public sealed class GameObjectPool : Component
{
    const string Stored = "clone";

    public static GameObjectPool objPoolInstance { get; private set; }

    readonly KindPool pool = new(nameof(GameObjectPool));

    protected override void OnCreated()
    {
        objPoolInstance = this;
        Init();
    }

    public void Init()
    {
        pool.Templates["star"] = LittleGameAssetsTools.Load<SceneObject>(PrefabsPath.flyStarPath);
        pool.Templates["score"] = LittleGameAssetsTools.Load<SceneObject>(PrefabsPath.scoreTextPath);
    }

    /// <summary>Only has the loader fetch the template of sung words; what is stored and bound stays.</summary>
    public void ResetPool() => LittleGameAssetsTools.Load<SceneObject>("AIGame/Prefabs/LyricsItem");

    /// <param name="path">Counts when the kind is asked for the first time.</param>
    public SceneObject GetGameObject(string objType, string path)
    {
        if (!pool.Templates.ContainsKey(objType)) pool.Templates[objType] = LittleGameAssetsTools.Load<SceneObject>(path);
        return GetGameObject(objType, CreateGameObject);
    }

    /// <param name="funcs">Makes a new one from the template.</param>
    /// <param name="actions">Told about one that is used again.</param>
    public SceneObject GetGameObject(string objType, Func<SceneObject, SceneObject> funcs, Action<SceneObject> actions = null) =>
        pool.Take(objType, funcs, actions);

    public static SceneObject CreateGameObject(SceneObject template)
    {
        SceneObject copy = Copy(template);
        SetObjectParent(copy, null);
        return copy;
    }

    /// <summary>Objects of a kind that nobody asked for stay as they are.</summary>
    public void StoreObj(string objType, SceneObject obj)
    {
        if (pool.Store(objType, obj)) obj.Name = Stored;
    }

    public void DestroyPool(string objType) => pool.Forget(objType);

    public static void SetObjectParent(SceneObject obj, Transform parent)
    {
        obj.Transform.SetParent(parent, false);
        obj.Transform.LocalPosition = Vector3.zero;
        obj.Transform.LocalScale = Vector3.one;
        obj.Transform.LocalRotation = Quaternion.identity;
    }
}
