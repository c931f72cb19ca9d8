using StageEngine;

namespace StgComm;

/// <summary>
/// Brings calls from any thread to the main thread, once a frame, and starts short jobs on the thread pool.
/// Each deriving type is a dispatcher of its own, with its own queues and its own limit of jobs.
/// </summary>
public abstract class MainThreadQueue<T> : Component where T : MainThreadQueue<T>
{
    public static int maxThreads = 8;
    static int numThreads;
    static T current;

    readonly List<Action> actions = [], currentActions = [];
    readonly List<DelayedQueueItem> delayed = [], currentDelayed = [];

    /// <summary>Due once the game's clock has reached that second.</summary>
    public readonly record struct DelayedQueueItem(double time, Action action);

    /// <summary>Called off the main thread while no dispatcher lives: kept here until the next one is made.</summary>
    static readonly List<(float Delay, Action Call)> orphans = [];

    protected abstract bool SurvivesScenes { get; }

    public static T Current
    {
        get { Init(); return current; }
    }

    public static void Init()
    {
        if (current != null || !FrameLoop.OnMainThread) return;

        var made = new SceneObject("Loom").Add<T>();
        if (made.SurvivesScenes) KeepAcrossScenes(made.Object);
    }

    public static void QueueOnMainThread(Action action, float time = 0)
    {
        Init();
        T queue = current;
        if (queue is null)
            lock (orphans) orphans.Add((time, action));
        else
            queue.Enqueue(action, time);
    }

    /// <summary>Waits while as many jobs as allowed are running.</summary>
    public static void RunAsync(Action job)
    {
        Init();
        while (!TakeSlot()) Thread.Sleep(1);
        ThreadPool.QueueUserWorkItem(_ => RunAction(job));
    }

    static bool TakeSlot()
    {
        int running = Volatile.Read(ref numThreads);
        return running < maxThreads && Interlocked.CompareExchange(ref numThreads, running + 1, running) == running;
    }

    static void RunAction(Action job)
    {
        try { job(); }
        catch (Exception e) { Platform.Log(LogKind.Exception, "A background job failed", e); }
        finally { Interlocked.Decrement(ref numThreads); }
    }

    protected override void OnCreated()
    {
        current = (T)this;
        lock (orphans)
        {
            foreach ((float delay, Action call) in orphans) Enqueue(call, delay);
            orphans.Clear();
        }
    }

    protected override void OnDisabled()
    {
        if (ReferenceEquals(current, this)) current = null;
    }

    void Enqueue(Action action, float delay)
    {
        if (delay == 0)
            lock (actions) actions.Add(action);
        else
            lock (delayed) delayed.Add(new DelayedQueueItem(StageEngine.Time.Now + delay, action));
    }

    protected override void OnFrame()
    {
        lock (actions)
        {
            currentActions.Clear();
            currentActions.AddRange(actions);
            actions.Clear();
        }
        foreach (Action action in currentActions) Run(action);

        lock (delayed)
        {
            currentDelayed.Clear();
            if (delayed.Count == 0) return;

            double now = StageEngine.Time.Now;
            foreach (DelayedQueueItem item in delayed)
                if (item.time <= now) currentDelayed.Add(item);
            foreach (DelayedQueueItem item in currentDelayed) delayed.Remove(item);
        }
        foreach (DelayedQueueItem item in currentDelayed) Run(item.action);
    }

    static void Run(Action action)
    {
        try { action(); }
        catch (Exception e) { Platform.Log(LogKind.Exception, "A call from another thread failed", e); }
    }
}
