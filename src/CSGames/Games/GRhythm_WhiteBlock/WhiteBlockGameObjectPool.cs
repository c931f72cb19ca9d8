namespace CSGames;

/// <summary>Rows and tiles that have left the board wait here, hidden where they stood.</summary>
public sealed class WhiteBlockGameObjectPool : Component
{
    public const string Row = "WhiteBlockBeat", Tile = "WhiteBlockNote", Cell = "checkNote", Background = "moveBG";

    /// <summary>The one that was created last.</summary>
    public static WhiteBlockGameObjectPool objPoolInstance { get; private set; }
    static WhiteBlockGameObjectPool() => FrameLoop.Beginning += () => objPoolInstance = null;

    readonly Dictionary<string, Queue<SceneObject>> gameObjPoolDic = [];
    readonly Dictionary<string, SceneObject> objCloneDic = [];

    protected override void OnCreated()
    {
        objPoolInstance = this;
        objCloneDic[Row] = LittleGameAssetsTools.Load<SceneObject>(WhiteBlockGamePrefabsPathManager.WhiteBlockBeatGameObjPath);
        objCloneDic[Tile] = LittleGameAssetsTools.Load<SceneObject>(WhiteBlockGamePrefabsPathManager.WhiteBlockNoteGameObjPath);
        objCloneDic[Cell] = LittleGameAssetsTools.Load<SceneObject>(WhiteBlockGamePrefabsPathManager.CheckNoteGameObjPath);
        objCloneDic[Background] = MainAssetsManager.Load<SceneObject>(WhiteBlockGamePrefabsPathManager.MoveBGGameObjPath, "", true);
    }

    /// <param name="create">Makes a new one from the template.</param>
    /// <param name="reused">Told about one that is used again.</param>
    public SceneObject GetGameObject(string key, Func<SceneObject, SceneObject> create, Action<SceneObject> reused = null)
    {
        if (!objCloneDic.TryGetValue(key, out SceneObject template))
        {
            Platform.Log(LogKind.Error, "路径字典中不包含该键");
            return null;
        }
        if (!gameObjPoolDic.TryGetValue(key, out Queue<SceneObject> idle)) gameObjPoolDic[key] = idle = [];
        if (!idle.TryDequeue(out SceneObject again)) return create(template);
        again.Active = true;
        reused?.Invoke(again);
        return again;
    }

    /// <summary>An object of a kind that nobody asked for stays as it is.</summary>
    public void StoreObj(string key, SceneObject done)
    {
        if (!gameObjPoolDic.TryGetValue(key, out Queue<SceneObject> idle)) return;
        idle.Enqueue(done);
        done.Active = false;
    }
}
