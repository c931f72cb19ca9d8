using System.Globalization;

namespace CSGames;

/// <summary>
/// At start-up: what the package brings goes into the games' bundle folder, a full update
/// runs if the configuration asks for one, then the index is read.
/// </summary>
public static class LittleGameAssetsUpdate
{
    static readonly StgUpdateTools updater = new();

    /// <summary>The other editions play what came with the program.</summary>
    static bool IsUpdated => AppConfig.isUseNetworkUpdate
        && ApplicationData.Instance.appType is (Appersion.StandardEdition or Appersion.InstitutionEdition or Appersion.Plumvey);

    public static AssetsUpdateTools updateTools => updater.updateTools;

    public static void InitData(Action<float, string> onProgress, Action<bool> onComplete)
    {
        AssetsUpdateTools.UpdatePart.CParameter.updateTitle = AppConfig.GetStr("game_updateTitle", "互动资源下载 ");
        AssetsUpdateTools.UpdatePart.CParameter.updateTipsTitle = AppConfig.GetStr("game_updateTipsTitle", "");
        AssetsUpdateTools.UpdatePart.CParameter.updateTipsContent = AppConfig.GetStr(
            "game_updateTipsContent", AssetsUpdateTools.UpdatePart.CParameter.updateTipsContent);

        string url = Address();
        LittleGameAssetsTools.HandleData.CopyStreamingAssetsFile.Start();
        bool isFull = AppConfig.GetBool("init_is_downloadGameAB2", AppConfig.GetBool("init_is_downloadGameAB"));
        if (!IsUpdated || !isFull)
        {
            LittleGameAssetsTools.HandleData.InitData(IsUpdated ? url : "");
            onComplete?.Invoke(true);
            return;
        }
        updater.Fetch(
            url,
            LittleGameAssetsTools.persistentLoadPath,
            true,
            onProgress,
            (_, isSuccess, _) =>
            {
                onComplete?.Invoke(isSuccess);
                LittleGameAssetsTools.HandleData.InitData(url);
            },
            (byte)AppConfig.GetInt("game_allowloadMaxNumber", 5));
    }

    /// <summary>
    /// An address that ends in a small version number belongs to an older program. Over plain http anybody on the way could replace games.
    /// </summary>
    static string Address()
    {
        string url = AppConfig.GetStr("subArtABUrl", AppConfig.GetStr("game_update_url"));
        int mark = url.LastIndexOf('_');
        bool isOld = mark > 0
            && int.TryParse(url[(mark + 1)..], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int version)
            && version <= 99;
        return isOld || !WebCall.IsSafeSource(url) ? "" : url;
    }
}
