using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// The frame, the background and the end of the program for code without a component of its own. Owners of handlers are
/// any objects; when one is destroyed, its handlers go too. Main thread only: other threads use <see cref="FrameLoop.Post"/>.
/// </summary>
public sealed class CMonoMonitor : StgSingleton<CMonoMonitor>
{
    const string tag = "CMonoMonitor";

    /// <summary>A callback called every so many real seconds, or once when the interval is negative.</summary>
    public sealed class CEvent(string eventKey, float internalTime, object gameObj, Action onEvent)
    {
        public string eventKey = eventKey;
        public float internalTime = internalTime;
        public object gameObj = gameObj;
        public Action onEvent = onEvent;
        public double lastTime = Time.RealNow;
        public override string ToString() => eventKey;
    }

    // Listeners in an array that is replaced on change: calling them allocates nothing, and each is guarded on its own.
    static Action[] update = [], fixedUpdate = [], lateUpdate = [];
    public static event Action onUpdateEvent { add => update = [.. update, value]; remove => Remove(ref update, value); }
    public static event Action onFixedUpdateEvent
    {
        add => fixedUpdate = [.. fixedUpdate, value];
        remove => Remove(ref fixedUpdate, value);
    }
    public static event Action onLateUpdateEvent { add => lateUpdate = [.. lateUpdate, value]; remove => Remove(ref lateUpdate, value); }

    static readonly Dictionary<Action, object> _appQuit_objDic = [];
    static readonly Dictionary<Action<bool>, object> _appIsBackRunEvent_objDic = [];
    static readonly Dictionary<string, CEvent> eventKey_updateEventDic = [];
    static CEvent[] _eventArr = [];

    public static bool isBackRun { get; private set; }
    public static bool isQuit { get; private set; }

    int frameCount, lastAppQuitFrameCount = -1;

    static CMonoMonitor() => FrameLoop.Beginning += () =>
    {
        update = fixedUpdate = lateUpdate = [];
        _appQuit_objDic.Clear();
        _appIsBackRunEvent_objDic.Clear();
        eventKey_updateEventDic.Clear();
        _eventArr = [];
        isBackRun = isQuit = false;
    };

    public static void __Init() => _ = Instance;
    public static Component mono => Instance;

    public static CEvent UpdateEventAdd(string eventKey, float internalTime, object gameObj, Action onEvent)
    {
        __Init();
        if (eventKey_updateEventDic.ContainsKey(eventKey))
            CLog.E(tag, $"错误_UpdateEventAdd_已经存在.将被覆盖........{internalTime}......{eventKey}");
        CLog.i(tag, $"添加Update事件...............{internalTime}......{eventKey}.....Count={eventKey_updateEventDic.Count}");
        var added = new CEvent(eventKey, internalTime, gameObj, onEvent);
        eventKey_updateEventDic[eventKey] = added;
        _eventArr = [.. eventKey_updateEventDic.Values];
        return added;
    }

    public static void UpdateEventRemove(string eventKey)
    {
        if (eventKey_updateEventDic.Remove(eventKey)) _eventArr = [.. eventKey_updateEventDic.Values];
        else CLog.E(tag, "错误_UpdateEventRemove_不存在 无法删除");
    }

    /// <summary>Once, when the hub next looks at its timed events; that may still be in this frame.</summary>
    public static void ToMainTherad(string eventKey, Action onEvent) => ToMainTherad(eventKey, -1, onEvent);
    public static void ToMainTherad(string eventKey, float internalTime, Action onEvent) =>
        UpdateEventAdd(eventKey, internalTime, "obj", onEvent);

    public static void RegisterAppIsBackRunEvent(object obj, Action<bool> call) { __Init(); _appIsBackRunEvent_objDic[call] = obj; }
    public static void RegisterAppQuitEvent(object obj, Action call) { __Init(); _appQuit_objDic[call] = obj; }

    public static void RefresTime()
    {
        CLog.currTime = Time.RealNow;
        CLog.frameCount = Time.Frame;
    }

    protected override void OnCreated() => __Init();

    protected override void OnFrame()
    {
        frameCount = Time.Frame;
        Call(update);
        foreach (CEvent e in _eventArr)
        {
            if (Time.RealNow - e.lastTime <= e.internalTime
                || !eventKey_updateEventDic.TryGetValue(e.eventKey, out CEvent current)
                || current != e)
                continue;
            e.lastTime = Time.RealNow;
            bool isAlive = e.gameObj.IsAlive();
            // Removed before it runs, so that the action may use its key again.
            if (!isAlive || e.internalTime < 0) eventKey_updateEventDic.Remove(e.eventKey);
            if (isAlive) Call(e.onEvent, "错误___");
        }
        if (eventKey_updateEventDic.Count != _eventArr.Length) _eventArr = [.. eventKey_updateEventDic.Values];
    }

    protected override void OnFixedStep() => Call(fixedUpdate);
    protected override void OnLateFrame() => Call(lateUpdate);

    protected override void OnAppPause(bool paused)
    {
        RefresTime();
        CLog.i(tag, $"OnApplicationPause(bool hasFocus) _____________是否暂停={paused}");
        AppIsBackRun(paused);
    }

    protected override void OnAppFocus(bool focused)
    {
        RefresTime();
        CLog.i(tag, $"OnApplicationFocus(bool focus) ___________app切换到.<{(isBackRun ? "后台运行" : "前台运行")}>");
        AppIsBackRun(!focused);
    }

    protected override void OnAppQuit()
    {
        RefresTime();
        CLog.i(tag, "----OnApplicationQuit()----app退出---");
        AppQuit();
    }

    protected override void OnDestroyed()
    {
        CLog.i(tag, "----OnDestroy()----app退出---");
        AppQuit();
    }

    // Pause and focus both tell of the same change.
    static void AppIsBackRun(bool _isBackRun)
    {
        if (_isBackRun == isBackRun)
        {
            CLog.i(tag, $"_AppIsBackRun(bool _isBackRun) ___________不需要重复执行....._isBackRun={_isBackRun}");
            return;
        }
        isBackRun = _isBackRun;
        Dispatch(_appIsBackRunEvent_objDic, call => call(_isBackRun));
    }

    void AppQuit()
    {
        isQuit = true;
        if (frameCount == lastAppQuitFrameCount)
        {
            CLog.i(tag, $"_AppQuit() __跳过执行_______{lastAppQuitFrameCount}/{frameCount}");
            return;
        }
        lastAppQuitFrameCount = frameCount;
        CLog.i(tag, "_AppQuit() ___________执行回调事件");
        Dispatch(_appQuit_objDic, call => call());
    }

    static void Dispatch<T>(Dictionary<T, object> handlers, Action<T> run)
    {
        foreach (var (handler, owner) in handlers.ToArray())
            if (owner.IsAlive()) Call(() => run(handler), "错误__");
            else handlers.Remove(handler);
    }

    static void Call(Action[] listeners)
    {
        foreach (Action listener in listeners) Call(listener, "错误__");
    }

    static void Call(Action action, string error)
    {
        try { action?.Invoke(); }
        catch (Exception e) { CLog.Ex(tag, error, e); }
    }

    static void Remove(ref Action[] listeners, Action listener)
    {
        int at = Array.LastIndexOf(listeners, listener);
        if (at >= 0) listeners = [.. listeners[..at], .. listeners[(at + 1)..]];
    }
}
