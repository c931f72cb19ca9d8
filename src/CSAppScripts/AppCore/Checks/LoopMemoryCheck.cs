using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Looks at memory, processor and disk about every five seconds, and whenever another game begins.</summary>
public sealed partial class LoopMemoryCheck : Component
{
    const string _tag = "LoopMemoryCheck";
    const int TickMilliseconds = 50, TicksBetweenSamples = 101;

    public static volatile bool isUse = true;
    /// <summary>The latest sample, as text.</summary>
    public static volatile string infoStr;
    static volatile bool appIsQuit, isBackstageRun;
    static volatile LoopMemoryCheck _instance;

    /// <summary>The game that is running; null after one was left.</summary>
    public string gameName = "mainScene0";

    DeviceInfo m_deviceInfo;
    Thread checkThread;
    int ticks;

    static LoopMemoryCheck() =>
        FrameLoop.Beginning += () => (_instance, infoStr, isUse, appIsQuit, isBackstageRun) = (null, null, true, false, false);

    bool IsOver => appIsQuit || !ReferenceEquals(_instance, this);

    public static LoopMemoryCheck GetInstance()
    {
        if (_instance != null) return _instance;
        SceneObject holder = new(_tag);
        KeepAcrossScenes(holder);
        return _instance = holder.Add<LoopMemoryCheck>();
    }

    protected override void OnFirstFrame()
    {
        if (!isUse) return;
        CLog.i(_tag, $"LoopMemoryCheck..当前线程.....{Thread.CurrentThread.Name}......{Environment.CurrentManagedThreadId}");
        // With a made clock the frames do the ticking, so that every run is the same.
        if (BackgroundWork.IsClockMade)
        {
            Every(TickMilliseconds / 1000f, TickInFrame);
            return;
        }
        checkThread = new Thread(Watch) { IsBackground = true, Name = _tag };
        checkThread.Start();
    }

    void TickInFrame()
    {
        if (!Tick()) DropWaits();
    }

    void Watch()
    {
        try
        {
            do Thread.Sleep(TickMilliseconds);
            while (Tick());
        }
        catch (Exception e) { CLog.Ee(_tag, "app退出.线程终止错误....正在执行后台操作", e); }
    }

    /// <summary>Whether the watch goes on.</summary>
    bool Tick()
    {
        if (IsOver) return false;
        m_deviceInfo ??= new DeviceInfo();
        if (!isUse || !m_deviceInfo.IsUsedHere)
        {
            CLog.i(_tag, "LoopMemoryCheck.....不使用性能监测.");
            return false;
        }

        string game = Volatile.Read(ref gameName);
        if (m_deviceInfo.lastGameName != game)
        {
            if (ticks < TicksBetweenSamples) CLog.i(_tag, $"LoopMemoryCheck.....gameName改变了......{m_deviceInfo.lastGameName} != {game}.");
            ticks = TicksBetweenSamples;
        }
        else ticks = Math.Min(ticks + 1, TicksBetweenSamples);
        if (ticks < TicksBetweenSamples || isBackstageRun) return true;

        // A name that a game writes at this very moment wins.
        m_deviceInfo.MemoryCheck(Interlocked.CompareExchange(ref gameName, "mainScene", null) ?? "mainScene");
        ticks = 0;
        return true;
    }

    protected override void OnAppFocus(bool focused)
    {
        if (!isUse) return;
        isBackstageRun = !focused;
        CLog.E(_tag, $"LoopMemoryCheck.....OnApplicationFocus.....是否切换到后台运行={isBackstageRun}.");
    }

    protected override void OnAppQuit() => End("LoopMemoryCheck.....app关闭..销毁线程对象....OnApplicationQuit...");
    protected override void OnDestroyed() => End("LoopMemoryCheck.. app关闭..销毁线程对象 。。。。。。。.checkThread.Abort();......");

    void End(string line)
    {
        if (!isUse || !ReferenceEquals(_instance, this)) return;
        appIsQuit = true;
        CLog.E(_tag, line);
    }
}
