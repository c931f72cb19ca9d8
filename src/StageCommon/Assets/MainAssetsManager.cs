/*
 * Holds the AssetBundleData of the current run and forwards asset, scene and bundle requests to
 * it. Begin creates an empty one and hooks the UI and scene loaders to this class. StartUpdate
 * then brings the bundles up to date, or skips that when bundles are switched off, and ReadIndex
 * fills data from the folder. ForceEnter reads the index without a successful update, and
 * ClearABData drops both the index and the files. The forwarding methods look data up at each
 * call, so replacing it redirects them at once.
 */
using CSUtils;
using StageEngine;
using StgUtils;
using UI00;

namespace StgComm;

/// <summary>Through this every screen, game and script loads its assets and scenes.</summary>
public static partial class MainAssetsManager
{
    const string tag = "MainAssetsManager";

    /// <summary>
    /// Begin and ClearABData replace the whole object, so a reference kept elsewhere would go on
    /// using the old index. Read it anew through this property.
    /// </summary>
    public static AssetBundleData data { get; private set; }
    public static readonly Type type_gameObject = typeof(SceneObject);
    public static readonly CInt4 e_nullArt = CInt4.Get(0, 0, 0, 1);
    /// <summary>The start-up update has succeeded in this run.</summary>
    public static bool isUpdate { get; private set; }

    /// <summary>
    /// The updater is given this folder, ReadIndex reads it and ClearABData deletes it, so the
    /// three must go on sharing one path.
    /// </summary>
    static string BundleFolder => Platform.DataFolder + "/AssetBundles";

    /// <summary>
    /// Runs before the first use of any member, so the hooks are set by then. Static state outlives
    /// a run of the frame loop, hence Begin is called again on Beginning.
    /// </summary>
    static MainAssetsManager()
    {
        Begin();
        FrameLoop.Beginning += Begin;
    }

    static void Begin()
    {
        data = new AssetBundleData();
        isUpdate = false;
        artIndexArr = [];
        LittleGame.Forget();
        ClearPools();
        Scenes.Source = FindScene;
        Scenes.Loaded += AssetBundleData.OnSceneLoaded;
        // These hooks end in methods that read data when called, so they stay valid after
        // ClearABData has put a new object there.
        UIParemer.onLoadEvent = (path, type, noExistIsError) => Load(path, type, "", noExistIsError);
        // Loads through the pools until AssetsUpdateEnd_Init swaps this hook. The third argument,
        // whether a missing asset is an error, is dropped here.
        UIParemer.onLoadGo = (path, parent, _) => LoadGo(path, 1, parent);
        UIParemer.onCint4LoadEvent = Load;
    }

    static SceneMaker FindScene(string name)
    {
        // The launch scene opens before there is an index.
        bool hasIndex = data.m_assetsPath_abDic.Count > 0;
        // The first answer that isn't null wins: the little game's hook, then the built-in scenes,
        // then the index. Once the index has entries the built-in scenes are skipped, so a name
        // found in both comes from the bundles.
        return LittleGame.onFindSceneEvent?.Invoke(name) ?? (hasIndex ? null : BuiltIn.GetScene(name)) ?? data.FindScene(name);
    }

    // Start-up

    /// <summary>From here on panels come as fresh copies, no longer from the pools.</summary>
    static void AssetsUpdateEnd_Init() => UIParemer.onLoadGo = (path, parent, noExistIsError) => LoadGo(path, parent, noExistIsError);

    /// <summary>Brings the bundles up to date and reads their index. Once a run, unless forced or failed.</summary>
    public static void StartUpdate(bool isForceCheckMd5, string downloadUrl, Action<float, string> onProgress,
        Action<int, bool> onUpdateEndEvent)
    {
        if (isUpdate && !isForceCheckMd5)
        {
            // A repeated start still gets full progress and a success with state 0, so the caller
            // can wait for the same two callbacks as on the first start.
            CLog.i(tag, $"StartUpdate..已经更新完成不需要更新......{isUpdate}....{isForceCheckMd5}..._downloadUrl=={downloadUrl}.....");
            onProgress?.Invoke(1, "");
            onUpdateEndEvent?.Invoke(0, true);
            return;
        }
        try
        {
            APIRequest.SetDowmloadUpdateCall();
            onProgress?.Invoke(0, "");
            AssetsUpdateTools.UpdatePart.CParameter.updateTitle = AppConfig.GetStr("main_updateTitle", "app资源下载 ");
            AssetsUpdateTools.UpdatePart.CParameter.updateTipsTitle = AppConfig.GetStr("main_updateTipsTitle", "");
            // The fallback is the text already in place, so without this setting it stays as it
            // is.
            AssetsUpdateTools.UpdatePart.CParameter.updateTipsContent = AppConfig.GetStr(
                "main_updateTipsContent", AssetsUpdateTools.UpdatePart.CParameter.updateTipsContent);
            // The setting "main_ABsUrl" goes before the caller's address. The placeholder is
            // filled with the platform's name, so one setting can serve several platforms; a null
            // address stays null. The exception thrown below for a refused address ends in this
            // method's own catch, so the caller hears updateFail and false.
            string url = AppConfig.GetStr("main_ABsUrl", downloadUrl)?.Replace("${currPlatform}", CSystemInfo.currPlatformName);
            // The bundles hold scripts.
            if (AppConfig.isUseNetworkUpdate && !string.IsNullOrEmpty(url) && !WebCall.IsSafeSource(url))
                throw new InvalidOperationException("Bundles are fetched over https only, not from " + url);
            CLog.E(tag, "ab包更新开始..............._downloadUrl==" + url);
            if (!AppConfig.isUseAssetBundleLoad)
            {
                // Without bundles there is nothing to fetch, and ReadIndex answers true in this
                // mode, so the run counts as updated.
                isUpdate = ReadIndex();
                AssetsUpdateEnd_Init();
                onUpdateEndEvent?.Invoke(0, true);
                return;
            }
            // A null address is handed over when network updates are switched off; the folder and
            // the callbacks are the same either way.
            new StgUpdateTools().Start(
                AppConfig.isUseNetworkUpdate ? url : null,
                BundleFolder,
                isForceCheckMd5,
                onProgress,
                (state, isSuccess, message) =>
                {
                    CLog.E(tag, $"ab包更新结束....是否成功={isSuccess}.....{message}");
                    if (isSuccess)
                        isUpdate = ReadIndex();
                    // Done after a failed update too, so panels stop coming from the pools
                    // whichever way it ended.
                    AssetsUpdateEnd_Init();
                    // Success needs the update and a filled index: if the download succeeds but
                    // the index has 0 paths, the answer is false. isSuccess is tested as well
                    // because isUpdate may still be true from an earlier update when a forced
                    // check fails.
                    onUpdateEndEvent?.Invoke((int)state, isSuccess && isUpdate);
                });
        }
        catch (Exception e)
        {
            CLog.Ex(tag, "main资源更新错误", e);
            onUpdateEndEvent?.Invoke((int)AssetsUpdateTools.EState.updateFail, false);
        }
    }

    /// <summary>The way in when updates keep failing: with what the package brought.</summary>
    public static void ForceEnter(Action<float, string> onProgress, Action onComplete)
    {
        if (AppConfig.isUseAssetBundleLoad) StgUpdateTools.ForceEnter(BundleFolder, onProgress, Enter);
        else Enter();

        void Enter()
        {
            // The answer is ignored on purpose of entering anyway: onComplete follows even when
            // the index is empty. isUpdate isn't touched, so a later StartUpdate still does its
            // work.
            ReadIndex();
            onComplete?.Invoke();
        }
    }

    static bool ReadIndex()
    {
        // With bundles the index is read from their folder and must hold at least one path to
        // count as read. Without them "Assets" is the root and the answer is true whatever was
        // found.
        data.Init(AppConfig.isUseAssetBundleLoad ? BundleFolder : "Assets", AppConfig.isUseAssetBundleLoad, true);
        return !AppConfig.isUseAssetBundleLoad || data.m_assetsPath_abDic.Count > 0;
    }

    /// <summary>The next start brings everything anew.</summary>
    public static void ClearABData()
    {
        // Without this reset the next StartUpdate would return early and leave the deleted folder
        // empty.
        isUpdate = false;
        data = new AssetBundleData();
        CFile.DeleteDir(BundleFolder, "清理AssetBundles数据");
        CFile.DeleteDir(Platform.DataFolder + "/AssetBundle_LittleGames", "清理AssetBundle_LittleGames数据");
        SystemTipsUI.Toast("数据清除成功");
    }

    public static string versionStr() => data.m_versionStr;

    // Assets

    public static EngineObject Load(string path, Type type, string subName = "", bool noExistIsError = true) =>
        data.Load(path, type, subName, noExistIsError);
    public static EngineObject Load(string path, bool noExistIsError = true) => data.Load(path, typeof(EngineObject), "", noExistIsError);
    public static EngineObject Load(CInt4 onlyPath, Type type, bool noExistIsError = true) => data.Load(onlyPath, type, noExistIsError);
    public static T Load<T>(string path, string subName = "", bool noExistIsError = true)
        where T : EngineObject => data.Load<T>(path, subName, noExistIsError);
    public static EngineObject GetBuiltinResource(Type type, string path) => data.GetBuiltinResource(type, path);
    public static T GetBuiltinResource<T>(string path) where T : EngineObject => data.GetBuiltinResource<T>(path);
    public static T[] FindObjectsOfTypeAll<T>() where T : EngineObject => data.FindObjectsOfTypeAll<T>();
    public static CSpriteAtlas GetSpriteAtlas(string spriteAtlasPath) => CSpriteAtlas.GetSpriteAtlas(spriteAtlasPath, data);
    /// <summary>
    /// The cast gives null, not an exception, when the asset found is of another type.
    /// </summary>
    public static T Load<T>(CInt4 onlyPath, bool noExistIsError = true)
        where T : EngineObject => data.Load(onlyPath, typeof(T), noExistIsError) as T;
    public static T Load<T>(int a, int b, int c, int d) where T : EngineObject => Load<T>(CInt4.Get(a, b, c, d));
    public static EngineObject[] LoadAll(string path, Type type, bool noExistIsError = true) => data.LoadAll(path, type, noExistIsError);
    public static T[] LoadAll<T>(string path, bool noExistIsError = true) where T : EngineObject => data.LoadAll<T>(path, noExistIsError);
    /// <summary>
    /// An empty path gives null without a lookup, and an asset that comes back as null gives null
    /// too.
    /// </summary>
    public static string LoadStr(string path) => string.IsNullOrEmpty(path) ? null : Load<TextAsset>(path)?.Text;

    public static string GetAssetsPath(CInt4 onlyPath, Type type) => data.GetAssetsPath(onlyPath, type);
    public static string GetAssetsPath(CInt4 onlyPath) => data.GetAssetsPath(onlyPath);
    public static Bundle LoadAssetBundle(string fileName) => data.LoadAssetBundle(fileName);
    public static void UnLoadAssetBundle() => data.UnLoadAssetBundle();
    public static void UnloadUnusedAssets() => data.UnloadUnusedAssets();
    public static void UnloadAsset(EngineObject obj) => data.UnloadAsset(obj);

    // Scenes: who wants to know when one is in place is called once, by whichever load ends next.

    public static SceneLoad LoadScene(string sceneName, LoadMode loadSceneMode, Action callback) =>
        data.LoadScene(sceneName, loadSceneMode, callback);
    public static SceneLoad LoadSceneAsync(string sceneName, LoadMode loadSceneMode, Action<float> progress, Action callback) =>
        data.LoadSceneAsync(sceneName, loadSceneMode, progress, callback);

    // Folders

    public static string GetCopyDirPath(string path, bool isFullPath) => PathIn(BundleFolder, path, isFullPath);
    /// <summary>
    /// With bundles isFullPath has no effect: "a.txt" becomes the unpack folder plus "/a.txt".
    /// Without them the path comes back unchanged, or set beside the program's data folder when a
    /// full path is asked for.
    /// </summary>
    public static string GetZipDirPath(string path, bool isFullPath) => PathIn(StgFile.unZipDir, path, isFullPath);
    /// <summary>
    /// Ends in a slash because LocalTestServer appends its path directly.
    /// </summary>
    public static string LocalTestServerPath(bool isFullPath) => GetZipDirPath("Packages/com.stg.local-test-server/", isFullPath);
    public static string LocalTestServer(string path, bool isFullPath) => LocalTestServerPath(isFullPath) + path;

    /// <summary>Without bundles nothing is copied or unpacked: files lie beside the program.</summary>
    static string PathIn(string folder, string path, bool isFullPath) =>
        AppConfig.isUseAssetBundleLoad ? folder + "/" + path : isFullPath ? StgFile.DataPathFix("${App_dataPath}/../") + path : path;
}
