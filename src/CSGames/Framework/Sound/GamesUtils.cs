namespace CSGames;

public static class GamesUtils
{
    /// <summary>What a <see cref="Figure"/> takes as its data: a template with pictures and movements.</summary>
    public static SceneObject BuildSkeletonDataAsset(string path, SceneObject go = null) => LittleGameAssetsTools.Load<SceneObject>(path);
}
