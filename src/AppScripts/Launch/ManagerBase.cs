using com.quorble.Audio;
using CSAdapter;
using CSAppScripts;
using CSGames;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace AppScripts;

public static class ManagerBase
{
    public static void Init()
    {
        CheckSignInStatus.Instance.RegisterEvent();
        LittleGameAssetsTools.InstallHooks();
        AssetBundleManager.onLittleGame_Init = LittleGameAssetsUpdate.InitData;
    }
}
