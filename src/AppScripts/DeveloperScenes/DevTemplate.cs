using CSGames;

namespace AppScripts;

/// <summary>Puts a game's template into a scene, where no host sets it up.</summary>
public sealed class DevTemplate : DevScript
{
    public int gameType;

    protected override void OnFirstFrame()
    {
        LittleGameAssetsTools.LoadAssetBundle(gameType);
        LittleGameAssetsTools.LoadGo(LittleGameTypeList.gameType_gameInfoDic[gameType].templatePath, Object);
    }
}
