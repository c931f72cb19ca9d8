using CSUtils;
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
    /// <summary>A kind is here once an object of it has been asked for.</summary>
    [NotCopied] readonly Dictionary<string, Queue<SceneObject>> gameObjPoolDic = [];
    [NotCopied] readonly Dictionary<string, SceneObject> objCloneDic = [];

    static DrumGameObjectPool() => FrameLoop.Beginning += () => objPoolInstance = null;

    protected override void OnCreated()
    {
        objPoolInstance = this;
        Init();
    }

    public void Init()
    {
        foreach ((string key, string path) in DrumGamePrefabsPathManager.Pooled) objCloneDic[key] = MainAssetsManager.Load<SceneObject>(path, "", true);
    }

    /// <param name="funcs">Makes a new one from the kind's template.</param>
    /// <param name="actions">Is given one that was used before.</param>
    public SceneObject GetGameObject(string objType, Func<SceneObject, SceneObject> funcs, Action<SceneObject> actions = null)
    {
        if (gameObjPoolDic.TryGetValue(objType, out Queue<SceneObject> free) && free.Count > 0)
        {
            SceneObject used = Oldest(free);
            actions?.Invoke(used);
            return used;
        }
        if (!objCloneDic.TryGetValue(objType, out SceneObject template))
        {
            CLog.E(nameof(DrumGameObjectPool), "路径字典中不包含该键");
            return null;
        }
        gameObjPoolDic.TryAdd(objType, []);
        return funcs(template);
    }

    /// <summary>An object of a kind that was never asked for stays as it is.</summary>
    public void StoreObj(string objType, SceneObject obj)
    {
        if (gameObjPoolDic.TryGetValue(objType, out Queue<SceneObject> free)) Store(free, obj);
    }

    /// <summary>Forgets the kind's objects without destroying them.</summary>
    public void DestroyPool(string objType) => gameObjPoolDic.Remove(objType);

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
        gameObjPoolDic.Clear();
    }
}
