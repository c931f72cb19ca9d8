using CSGames;
using CSUtils;
using StageEngine;

namespace AppScripts;

/// <summary>Templates that the games share, by name.</summary>
public sealed class LoadPrefab : Singleton<LoadPrefab>
{
    public SceneObject getPrefab(string name) => LittleGameAssetsTools.Load<SceneObject>("Common/Prefabs/Prefabs/" + name);
}
