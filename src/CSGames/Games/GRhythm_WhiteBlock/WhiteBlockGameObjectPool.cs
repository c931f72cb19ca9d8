namespace CSGames;

/// <summary>Rows and tiles that have left the board wait here, hidden where they stood.</summary>
public sealed class WhiteBlockGameObjectPool : Component
{
    public const string Row = "WhiteBlockBeat", Tile = "WhiteBlockNote", Cell = "checkNote", Background = "moveBG";

    /// <summary>The one that was created last.</summary>
    public static WhiteBlockGameObjectPool objPoolInstance { get; private set; }

    readonly KindPool pool = new(nameof(WhiteBlockGameObjectPool));

    protected override void OnCreated()
    {
        objPoolInstance = this;
        pool.Templates[Row] = LittleGameAssetsTools.Load<SceneObject>(WhiteBlockGamePrefabsPathManager.WhiteBlockBeatGameObjPath);
        pool.Templates[Tile] = LittleGameAssetsTools.Load<SceneObject>(WhiteBlockGamePrefabsPathManager.WhiteBlockNoteGameObjPath);
        pool.Templates[Cell] = LittleGameAssetsTools.Load<SceneObject>(WhiteBlockGamePrefabsPathManager.CheckNoteGameObjPath);
        pool.Templates[Background] = MainAssetsManager.Load<SceneObject>(WhiteBlockGamePrefabsPathManager.MoveBGGameObjPath, "", true);
    }

    /// <param name="create">Makes a new one from the template.</param>
    /// <param name="reused">Told about one that is used again.</param>
    public SceneObject GetGameObject(string key, Func<SceneObject, SceneObject> create, Action<SceneObject> reused = null) =>
        pool.Take(key, create, reused);

    /// <summary>An object of a kind that nobody asked for stays as it is.</summary>
    public void StoreObj(string key, SceneObject done) => pool.Store(key, done);
}
