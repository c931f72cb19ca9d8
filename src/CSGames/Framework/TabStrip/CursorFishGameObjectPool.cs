using static CSGames.FishGamePrefabsObjManager;

namespace CSGames;

/// <summary>The syllables and, by kind, the diagrams, bar lines and marks that have left a tab strip. Each strip has its own.</summary>
public sealed class CursorFishGameObjectPool : Component
{
    const int lyricsPoolMaxNum = 40;

    static readonly Dictionary<string, string> pathOfKind = new()
    {
        ["chore"] = choreGameObjPath,
        ["fretOne"] = fretOneGameObjPath,
        ["fretTwo"] = fretTwoGameObjPath,
        ["choreXO"] = choreXOGameObjPath,
        ["fingerNum"] = fingerNumGameObjPath,
        ["measure"] = measureItemGameobjPath,
    };

    /// <summary>The one created last.</summary>
    public static CursorFishGameObjectPool objPoolInstance { get; private set; }

    [NotCopied] readonly FishNodeQueue lyricsPoolList = new(), fretNumberPoolList = new(), fretXOPoolList = new();
    [NotCopied] readonly KindPool pool = new(nameof(CursorFishGameObjectPool));

    protected override void OnCreated() => objPoolInstance = this;

    /// <param name="make">Makes a new one from the kind's template.</param>
    /// <param name="reused">Told about one that is used again.</param>
    public SceneObject GetGameObject(string kind, Func<SceneObject, SceneObject> make, Action<SceneObject> reused = null)
    {
        if (pathOfKind.TryGetValue(kind, out string path) && !pool.Templates.ContainsKey(kind))
            pool.Templates[kind] = LittleGameAssetsTools.Load<SceneObject>(path);
        return pool.Take(kind, make, reused);
    }

    /// <summary>A node of a kind that nobody asked for stays as it is.</summary>
    public void StoreObj(string kind, SceneObject node) => pool.Store(kind, node);
    public void DestroyPool(string kind) => pool.Forget(kind);

    public SceneObject GetLyricsObj(SceneObject template, Transform parent)
    {
        SceneObject node = lyricsPoolList.Take(template);
        GameObjectPool.SetObjectParent(node, parent);
        return node;
    }

    public void RecycleLyricsObject(SceneObject node) => lyricsPoolList.Put(node);
    public void ResetPool() => lyricsPoolList.Fill(Template("FIshLyricsItem"), Transform, lyricsPoolMaxNum);

    // For marks of a template that the caller brings.
    public SceneObject GetFretNumberObj(SceneObject template) => fretNumberPoolList.Take(template);
    public SceneObject GetFretXOObj(SceneObject template) => fretXOPoolList.Take(template);
    public void RecycleFretNumberObject(SceneObject node) => fretNumberPoolList.Put(node);
    public void RecycleFretXOObject(SceneObject node) => fretXOPoolList.Put(node);

    /// <summary>Forgets the strip's nodes without destroying them.</summary>
    public void Clear()
    {
        lyricsPoolList.Clear();
        pool.Clear();
    }
}
