using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>The free objects of the drum lane by their kind, and its free lyric labels and fret marks.</summary>
public sealed class DrumGameObjectPool : LanePool
{
    /// <summary>The one that was created last.</summary>
    public static DrumGameObjectPool objPoolInstance;

    public int lyricsPoolMaxNum = 40;

    [NotCopied] readonly Queue<SceneObject> lyricsPoolList = [], fretNumberPoolList = [], fretXOPoolList = [];
    [NotCopied] readonly KindPool pool = new(nameof(DrumGameObjectPool));

    protected override void OnCreated()
    {
        objPoolInstance = this;
        Init();
    }

    public void Init()
    {
        foreach ((string key, string path) in DrumGamePrefabsPathManager.Pooled)
            pool.Templates[key] = MainAssetsManager.Load<SceneObject>(path, "", true);
    }

    /// <param name="funcs">Makes a new one from the kind's template.</param>
    /// <param name="actions">Is given one that was used before.</param>
    public SceneObject GetGameObject(string objType, Func<SceneObject, SceneObject> funcs, Action<SceneObject> actions = null) =>
        pool.Take(objType, funcs, actions);

    /// <summary>An object of a kind that was never asked for stays as it is.</summary>
    public void StoreObj(string objType, SceneObject obj) => pool.Store(objType, obj);

    /// <summary>Forgets the kind's objects without destroying them.</summary>
    public void DestroyPool(string objType) => pool.Forget(objType);

    public SceneObject GetLyricsObj(SceneObject template, Transform parentTrans)
    {
        SceneObject label = OldestOrNew(lyricsPoolList, template);
        SetObjectParent(label, parentTrans);
        return label;
    }

    public SceneObject GetFretNumberObj(SceneObject template) => OldestOrNew(fretNumberPoolList, template);
    public SceneObject GetFretXOObj(SceneObject template) => OldestOrNew(fretXOPoolList, template);
    public void RecycleLyricsObject(SceneObject obj) => Store(lyricsPoolList, obj);
    public void RecycleFretNumberObject(SceneObject obj) => Store(fretNumberPoolList, obj);
    public void RecycleFretXOObject(SceneObject obj) => Store(fretXOPoolList, obj);
    public void ResetPool() => Prepare(lyricsPoolList, "LyricsItem", lyricsPoolMaxNum);

    /// <summary>For a restart, which destroys the objects with their parents' children.</summary>
    public void Empty()
    {
        DestroyAll(lyricsPoolList);
        pool.Clear();
    }
}
