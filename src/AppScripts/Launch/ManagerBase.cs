/*
 * Connects sign-in events and little-game hooks; the launch screen calls it before loading
 * bundles.
 */
using CSAppScripts;
using CSGames;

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
