namespace CSGames;

/// <summary>The beat nodes that have left a tab strip. Each strip has its own.</summary>
public sealed class CursorFishObjectPool : Component
{
    const int maxPoolNum = 40;

    /// <summary>The one created last.</summary>
    public static CursorFishObjectPool Instance { get; private set; }
    [NotCopied] public FishNodeQueue objPool { get; } = new();

    protected override void OnCreated() => Instance = this;

    public SceneObject GetObj(SceneObject template) => objPool.Take(template);
    public void RecycleObject(SceneObject node) => objPool.Put(node);
    public void ResetPool() => objPool.Fill(FishGamePrefabsObjManager.Template("FishBeatItem"), Transform, maxPoolNum);
}
