using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>
/// The stack of screens. Each opens on top of the one in front, which is switched off but kept; going back removes the top one.
/// Every open brings its own parameters, which are read as long as the screen is in front. Who comes back to a screen finds the device
/// as it stood there.
/// </summary>
public static class CSceneManager
{
    const string tag = "AISceneManager";
    const string MainScene = "MainUIScene", LoadingScene = "LoadResourceScene", PlayerScene = "BITPlayer", EyeCanvas = "SafeEyeCanvas";

    /// <summary>What a screen was opened with, and how device and ear stood on the screen that it covers.</summary>
    readonly record struct Opening(Dictionary<string, object> Parameters, bool WasUpright, Action PutEarBack);

    static readonly Stack<Opening> _openings = [];
    /// <summary>How the device stood below a screen that is being replaced.</summary>
    static bool? _uprightBelow;
    static readonly Stack<Scene> _loadedSceneStack = [];
    static Dictionary<string, object> _currentParamsDict = [];
    static Scene _lastScene;

    /// <summary>1 when an open is asked for, 2 when it goes ahead; scene name and parameters.</summary>
    public static Action<int, string, Dictionary<string, object>> onOpenSceneEvent;
    /// <summary>Cached pictures that nobody shows any more may go.</summary>
    public static event Action FreeingMemory;
    /// <summary>
    /// Notes what the ear listens for. All screens share it, so whoever is uncovered gets it back by the action that this returns.
    /// </summary>
    public static Func<Action> NoteEar { private get; set; }
    public static bool isSafeEye;

    static CSceneManager() => FrameLoop.Beginning += Forget;

    static void Forget()
    {
        _openings.Clear();
        _uprightBelow = null;
        _loadedSceneStack.Clear();
        _currentParamsDict = [];
        _lastScene = default;
        onOpenSceneEvent = null;
        FreeingMemory = null;
        isSafeEye = false;
    }

    /// <summary>Once, before the first screen change.</summary>
    public static void Init()
    {
        KeepOneDispatcher();
        Scenes.Loaded -= _SceneManager_secneLoaded;
        Scenes.Loaded += _SceneManager_secneLoaded;
        CMonoMonitor.RegisterAppIsBackRunEvent(tag, isBehind => TellFront(screen => screen.Follow(!isBehind)));
    }

    /// <summary>Stops what runs in the screen in front.</summary>
    public static void Interrupt() => TellFront(screen => screen.Interrupt());

    /// <summary>In the screen in front something runs in time.</summary>
    public static bool IsPlaying => InterruptiblesInFront.Any();

    static void TellFront(Action<IInterruptible> message)
    {
        foreach (IInterruptible screen in InterruptiblesInFront) message(screen);
    }

    static IEnumerable<IInterruptible> InterruptiblesInFront =>
        GetCurrentScene().Roots.SelectMany(root => root.GetAllInChildren<IInterruptible>());

    static void KeepOneDispatcher()
    {
        PointerDispatcher dispatcher = PointerDispatcher.Current;
        if (dispatcher == null) dispatcher = new SceneObject("EventSystem").Add<PointerDispatcher>();
        if (dispatcher.Transform.Parent == null) EngineObject.KeepAcrossScenes(dispatcher.Object);
    }

    /// <summary>Replaces all open scenes.</summary>
    public static void OpenScene(string sceneName)
    {
        CLog.i(tag, "CSceneManager.加载场景..........Open Scene : " + sceneName);
        MainAssetsManager.LoadScene(sceneName, LoadMode.Single, null);
    }

    /// <summary>Parameters as k1=v1&amp;k2=v2, without any escapes: pass a dictionary for values that others wrote.</summary>
    public static void Open(string sceneName, string paramsUrl = "")
    {
        CLog.i(tag, "Open。加载场景.........." + sceneName + "........." + paramsUrl);
        var parameters = new Dictionary<string, object>();
        foreach (string piece in (paramsUrl ?? "").Split('&'))
            if (piece.Split('=') is [string key, string value, ..]) parameters[key] = value;
        Open(sceneName, parameters);
    }

    /// <summary>Dropped without a message while another screen is on its way in.</summary>
    public static void Open(string sceneName, Dictionary<string, object> paramsDict)
    {
        ScreenResolution.isUseOriginalResolution = false;
        CLog.i(tag, "Open。加载场景.........." + sceneName + "........." + CString.ToStr(paramsDict));
        onOpenSceneEvent?.Invoke(1, sceneName, paramsDict);
        Scene front = Newest;
        if (!front.IsLoaded || sceneName == PlayerScene && front.Name == PlayerScene) return;
        if (sceneName == MainScene) ScreenResolution.isUseOriginalResolution = true;
        onOpenSceneEvent?.Invoke(2, sceneName, paramsDict);

        // Before the new screen comes to life: what both use, such as the ear, is then the new one's.
        TellFront(screen => screen.Cover(true));
        Dictionary<string, object> coveredParams = _currentParamsDict;
        Scene coveredLast = _lastScene;
        _lastScene = front;
        _currentParamsDict = paramsDict ?? [];
        _openings.Push(new(_currentParamsDict, _uprightBelow ?? ScreenResolution.isPortrait, NoteEar?.Invoke()));
        _uprightBelow = null;

        if (MainAssetsManager.LittleGame.HasScene(sceneName)) MainAssetsManager.LittleGame.LoadScene(sceneName);
        else MainAssetsManager.LoadSceneAsync(sceneName, LoadMode.Additive, null, null);
        Mono.mono.StartRoutine(UndoIfItFails(
            Newest == front ? default : Newest,
            _currentParamsDict,
            () => (_lastScene, _currentParamsDict) = (coveredLast, coveredParams)));
    }

    static Scene Newest => Scenes.At(Scenes.Count - 1);

    /// <summary>A screen that cannot be built leaves the one in front as it was.</summary>
    static System.Collections.IEnumerator UndoIfItFails(Scene opening, Dictionary<string, object> parameters, Action undo)
    {
        while (opening.IsValid && !opening.IsLoaded) yield return null;
        if (opening.IsLoaded || _openings.Count == 0 || !ReferenceEquals(_openings.Peek().Parameters, parameters)) yield break;
        _openings.Pop();
        undo();
        TellFront(screen => screen.Cover(false));
    }

    static void _SceneManager_secneLoaded(Scene scene, LoadMode mode)
    {
        if (mode == LoadMode.Single)
        {
            // Nothing is left to go back to.
            _loadedSceneStack.Clear();
            _openings.Clear();
        }
        else _DisableScene(_lastScene);
        _loadedSceneStack.Push(scene);
        Scenes.Active = scene;
        RemoveDispatchers(scene);
        CLog.i(tag, "SceneManager_secneLoaded [" + scene.Name + "] Loaded. ");
    }

    static void RemoveDispatchers(Scene scene)
    {
        foreach (SceneObject root in scene.Roots)
        {
            if (root.Get<PointerDispatcher>() is not PointerDispatcher extra || extra == PointerDispatcher.Current) continue;
            CLog.E(tag, "批量删除多余的...EventSystem...." + root.Name);
            EngineObject.DestroyNow(extra);
        }
    }

    static void _DisableScene(Scene scene, bool isClosed = false)
    {
        if (!scene.IsValid) return;
        foreach (SceneObject root in scene.Roots)
        {
            if (root.Get<PointerDispatcher>() != null) continue;
            if (isClosed) root.Active = false;
            else root.Suspend();
        }
        CLog.i(tag, "=================DisableScene " + scene.Name);
    }

    static void _EnableScene(Scene scene)
    {
        foreach (SceneObject root in scene.Roots)
        {
            root.Active = root.Name != EyeCanvas || isSafeEye;
            if (root.Get<PointerDispatcher>() is PointerDispatcher dispatcher) dispatcher.Enabled = true;
        }
        CLog.i(tag, "=================EnableScene " + scene.Name);
    }

    /// <summary>Closes the screen in front, and with it the loading screen that opened it. The last screen stays.</summary>
    public static void BackScene()
    {
        if (Close() is not { } wasUpright) return;
        if (wasUpright != ScreenResolution.isPortrait) ScreenResolution.setOrientation(wasUpright);
        TellFront(screen => screen.Cover(false));
    }

    /// <summary>The same for a screen in whose place another opens. The device is not turned in between.</summary>
    public static void CloseForNext() => _uprightBelow = Close();

    /// <summary>Whether the device stood upright on the screen that is in front now. Null when nothing was closed.</summary>
    static bool? Close()
    {
        bool? wasUpright = null;
        bool isLoading = true;
        while (isLoading && _loadedSceneStack.Count > 1)
        {
            if (_openings.Count > 0) wasUpright = _openings.Peek().WasUpright;
            isLoading = CloseTop().Name == LoadingScene;
        }
        return wasUpright;
    }

    static Scene CloseTop()
    {
        ScreenResolution.isUseOriginalResolution = false;
        Scene closed = _loadedSceneStack.Pop();
        Action putEarBack = _openings.Count > 0 ? _openings.Pop().PutEarBack : null;
        Scene uncovered = _loadedSceneStack.Peek();
        if (uncovered.Name == MainScene)
        {
            ScreenResolution.isUseOriginalResolution = true;
            ScreenResolution.resetRealRatio();
            ScreenResolution.SetRealAppropriateResolution();
        }
        if (uncovered.IsValid) Scenes.Active = uncovered;
        bool isGame = MainAssetsManager.LittleGame.HasScene(closed.Name) || MainAssetsManager.LittleGame.HasScene(uncovered.Name);
        _DisableScene(closed, isClosed: true);
        Scenes.Unload(closed);
        putEarBack?.Invoke();
        _lastScene = default;

        if (uncovered.IsValid) _EnableScene(uncovered);
        else CLog.E(tag, uncovered.Name + "....这是无效的场景");
        if (uncovered.Name == LoadingScene) ScreenResolution.SetRealAppropriateResolution();
        else if (!isGame) MainAssetsManager.LittleGame.UnLoadAssetBundle();
        FreeMemory();
        return uncovered;
    }

    static void FreeMemory()
    {
        FreeingMemory?.Invoke();
        Scenes.UnloadUnusedAssets();
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Optimized, false);
    }

    // What the screen in front was opened with

    public static Dictionary<string, object> currentParamsDict => _openings.Count > 0 ? _openings.Peek().Parameters : _currentParamsDict;

    /// <summary>Null when the key is missing.</summary>
    public static string GetParams(string key) => GetStrParams(key, null);
    public static string GetStrParams(string key, string defaultValue = "") =>
        currentParamsDict.TryGetValue(key, out object value)
            ? Convert.ToString(value, System.Globalization.CultureInfo.InvariantCulture)
            : defaultValue;
    public static object GetObjParams(string key, object defaultValue = null) =>
        currentParamsDict.ContainsKey(key) ? GetStrParams(key) : defaultValue;

    /// <summary>Nothing lies over the menu, or over the launch screen before it, and nothing is on its way there.</summary>
    public static bool IsFirstInFront => _openings.Count == 0;

    public static Scene GetCurrentScene() => _loadedSceneStack.Count > 0 ? _loadedSceneStack.Peek() : Scenes.Active;
}
