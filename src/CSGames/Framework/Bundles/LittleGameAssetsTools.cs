namespace CSGames;

/// <summary>Finds and loads what the games' bundles hold: templates, pictures, sounds, texts and scenes.</summary>
public static partial class LittleGameAssetsTools
{
    public const string tag = "LittleGameAssetsTools";

    // Asked each time: the configuration may be read after this class.
    public static bool isUseAssetBundleLoad => AppConfig.isUseAssetBundleLoad;
    public static bool isUseNetworkUpdate => AppConfig.isUseNetworkUpdate;
    public static bool editor_isUseLocalRouting = true;
    public static string persistentLoadPath => Platform.DataFolder + "/AssetBundle_LittleGames";

    /// <summary>The bundles of the game type loaded last; where a path fits several assets, theirs comes first.</summary>
    public static List<ABPackage> currMainABList { get; private set; } = [];

    static string CurrentFolder => currMainABList.Count > 0 ? currMainABList[0].gameDirName : null;

    static LittleGameAssetsTools() => FrameLoop.Beginning += () => currMainABList = [];

    /// <summary>Lets the scene stack and the main assets find what lies in the games' bundles.</summary>
    public static void InstallHooks()
    {
        MainAssetsManager.LittleGame.onLoadAssetBundle = LoadAssetBundle;
        MainAssetsManager.LittleGame.onUnLoadAssetBundle = ReleaseIfUnused;
        MainAssetsManager.LittleGame.onHasObjEvent = HasObj;
        MainAssetsManager.LittleGame.onHasSceneEvent = HasScene;
        GameScripts.Offer();
        MainAssetsManager.LittleGame.onLoadSceneEvent = LoadScene;
        MainAssetsManager.LittleGame.onLoadEvent = Load;
        MainAssetsManager.LittleGame.onFindSceneEvent = FindScene;
    }

    /// <summary>A screen that closes above a running game must not take the game's pictures away.</summary>
    static void ReleaseIfUnused()
    {
        if (!LittleGameBase.HasLiveGame) UnLoadAssetBundle();
    }

    // Game types

    /// <summary>Loads every bundle of a game type and makes it the current one.</summary>
    public static void LoadAssetBundle(int gameType)
    {
        if (!isUseAssetBundleLoad) return;
        CLog.E(tag, $".加载小游戏相关ab包.LoadAssetBundle.....................................gameType={gameType}");
        if (CheckGameType(gameType)) return;
        List<ABPackage> packages = ABPackage.m_gameType_abPackageDic[gameType];
        // A score inside a game asks for the common bundles; the game's own files must still be found first.
        if (gameType != 0 || !LittleGameBase.HasLiveGame) currMainABList = packages;
        foreach (ABPackage package in packages) package.LoadAssetBundle("");
    }

    /// <summary>True when the type can NOT be loaded.</summary>
    public static bool CheckGameType(int gameType)
    {
        if (!LittleGameTypeList.gameType_gameInfoDic.ContainsKey(gameType)) CLog.Ex(tag, $"小游戏类型不存在.......{gameType}");
        else if (!ABPackage.m_gameType_abPackageDic.ContainsKey(gameType)) CLog.Ex(tag, $"小游戏类型.不在注册列表中....{gameType}");
        else return false;
        return true;
    }

    // Assets

    public static EngineObject Load(string path) => Load(path, null);

    public static EngineObject Load(string path, Type type)
    {
        if (path == null) return null;
        CLog.i(tag, "小游戏.加载资源.........." + path);
        path = path.ToLowerInvariant();
        if (path == "")
        {
            CLog.E(tag, "无法加载...loadPath==null....");
            return null;
        }
        EngineObject asset = null;
        if (isUseAssetBundleLoad)
        {
            if (ABObj.Find(path, type, CurrentFolder) is ABObj found) asset = found.m_abPackage.Load(found, type);
            else CLog.E(tag, "资源不存在.....无法加载.........loadPath==" + path);
        }
        if (asset == null) CLog.Ex(tag, "加载失败........loadPath==" + path);
        return asset;
    }

    public static T Load<T>(string path) where T : EngineObject => Load(path, typeof(T) == typeof(EngineObject) ? null : typeof(T)) as T;

    public static EngineObject GetBuiltinResource(Type type, string path) => MainAssetsManager.GetBuiltinResource(type, path);

    /// <summary>A copy of a template.</summary>
    public static SceneObject LoadGo(string path, SceneObject parent)
    {
        SceneObject template = Load<SceneObject>(path);
        return template == null ? null : EngineObject.Copy(template, parent == null ? null : parent.Transform);
    }

    public static bool HasObj(string path, Type type) =>
        path != null && (HasScene(path) || ABObj.Find(path.ToLowerInvariant(), type, null) != null);

    // Scenes

    public static bool HasScene(string path) => path != null && ABObj.m_sceneName_abDic.ContainsKey(path.ToLowerInvariant());

    /// <summary>Opens a scene on top of the others; false when it is none of the games'.</summary>
    public static bool LoadScene(string sceneName)
    {
        if (!HasScene(sceneName) || !isUseAssetBundleLoad) return false;
        LoadScene(sceneName, LoadMode.Additive, null);
        return true;
    }

    public static void LoadScene(string sceneName, LoadMode mode, Action callback)
    {
        CLog.E(tag, "小游戏.加载场景.........." + sceneName);
        if (!isUseAssetBundleLoad)
        {
            Scenes.Load(sceneName, mode);
            callback?.Invoke();
        }
        else if (string.IsNullOrEmpty(sceneName)) CLog.E(tag, "无法加载...loadPath==null....");
        else if (ABObj.Find(sceneName.ToLowerInvariant(), typeof(Scene), CurrentFolder) is not { isScene: true } scene)
            CLog.E(tag, "资源不存在.....无法加载.........sceneName==" + sceneName);
        else scene.m_abPackage.LoadSceneBundle(sceneName, mode, callback);
    }

    static SceneMaker FindScene(string sceneName) =>
        ABObj.m_sceneName_abDic.TryGetValue(sceneName.ToLowerInvariant(), out ABObj scene) && isUseAssetBundleLoad
            ? scene.m_abPackage.LoadAssetBundle("")?.GetScene(scene.assetsPath)
            : null;

    // Release

    /// <summary>Closes every bundle. Pictures and sounds that others use as well stay until those let go of them.</summary>
    public static void UnLoadAssetBundle()
    {
        CLog.i(tag, "..UnLoadAssetBundle............");
        foreach (ABPackage package in ABPackage.m_abFileName_abPackageDic.Values) package.UnLoadAssetBundle();
        CSAppScripts.SpriteAtlasUtil.Clear();
    }

    public static void UnloadUnusedAssets() => UnLoadAssetBundle();

    public static void ClearData()
    {
        ABPackage.Clear();
        ABObj.pathRoutingDic.Clear();
        currMainABList = [];
    }
}
