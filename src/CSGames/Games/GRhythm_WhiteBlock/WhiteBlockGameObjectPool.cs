namespace CSGames;

/// <summary>Rows and tiles that have left the board wait here, hidden where they stood.</summary>
public sealed class WhiteBlockGameObjectPool : Component
{
    public const string Row = "WhiteBlockBeat", Tile = "WhiteBlockNote";

    [TemplateField] SceneObject beatItem, noteItem;
    readonly Dictionary<string, Queue<SceneObject>> gameObjPoolDic = new() { [Row] = [], [Tile] = [] };

    /// <param name="create">Makes a new one from the template.</param>
    /// <param name="reused">Told about one that is used again.</param>
    public SceneObject GetGameObject(string key, Func<SceneObject, SceneObject> create, Action<SceneObject> reused = null)
    {
        if (!gameObjPoolDic.TryGetValue(key, out Queue<SceneObject> idle))
        {
            Platform.Log(LogKind.Error, "路径字典中不包含该键");
            return null;
        }
        if (!idle.TryDequeue(out SceneObject again)) return create(key == Row ? beatItem : noteItem);
        again.Active = true;
        reused?.Invoke(again);
        return again;
    }

    public void StoreObj(string key, SceneObject done)
    {
        if (!gameObjPoolDic.TryGetValue(key, out Queue<SceneObject> idle)) return;
        idle.Enqueue(done);
        done.Active = false;
    }
}
