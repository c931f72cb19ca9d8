using System.Diagnostics;

namespace CSUtils;

/// <summary>
/// Delays for code that has no frames: they wait on the thread pool and call back there. A new wait under a key stops the
/// one that held it.
/// </summary>
public sealed class CSWait
{
    const string tag = "CSWait";
    const int StepsPerSecond = 60, FramePollMilliseconds = 4;

    static readonly Dictionary<object, CSWait> key_delayObjDic = [];

    /// <summary>What seconds are measured with.</summary>
    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    readonly StackTrace stackTrace = new(1, true);
    readonly TaskCompletionSource callbackGiven = new(TaskCreationOptions.RunContinuationsAsynchronously);
    readonly CancellationTokenSource stopped = new();

    /// <summary>For the caller's own use.</summary>
    public object callbackObj;
    public object key { get; }
    public int currLoopCount { get; private set; }
    /// <summary>0 for no limit.</summary>
    public int loopLimitCount { get; private init; }

    /// <summary>Set on the returned wait. One that is over before that calls back as soon as it is set.</summary>
    public Action<CSWait> onDelayCallback
    {
        get;
        set
        {
            field = value;
            callbackGiven.TrySetResult();
        }
    }

    /// <summary>Once set, the wait never calls back again.</summary>
    public bool isStopDelay
    {
        get => stopped.IsCancellationRequested;
        set
        {
            if (value) stopped.Cancel();
        }
    }

    CSWait(object key)
    {
        this.key = key;
        if (key == null) return;
        lock (key_delayObjDic)
        {
            RemoveDelay(key);
            key_delayObjDic[key] = this;
        }
    }

    public static CSWait Delay(float duration, bool isLoop = false, object key = null) => new CSWait(key).Start(Seconds(duration), isLoop);

    public static CSWait Delay(float duration, int loopCount, object key = null) =>
        new CSWait(key) { loopLimitCount = loopCount }.Start(Seconds(duration), loopCount > 0);

    public static CSWait Wait(float duration, bool isLoop = false, object key = null) => Delay(duration, isLoop, key);

    public static CSWait DelayFrame(int delayFrame, bool isLoop = false, object key = null) =>
        new CSWait(key).Start(Frames(delayFrame), isLoop);

    public static CSWait DelayFrame(int delayFrame, int loopCount, object key = null) =>
        new CSWait(key) { loopLimitCount = loopCount }.Start(Frames(delayFrame), loopCount > 0);

    public static CSWait WaitFrame(int delayFrame, bool isLoop = false, object key = null) => DelayFrame(delayFrame, isLoop, key);

    public static void RemoveDelay(object key)
    {
        lock (key_delayObjDic)
            if (key != null && key_delayObjDic.Remove(key, out CSWait wait)) wait.isStopDelay = true;
    }

    static Func<CancellationToken, Task> Seconds(float duration) =>
        stop => Task.Delay(TimeSpan.FromSeconds(Math.Max(0, duration)), Clock, stop);

    static Func<CancellationToken, Task> Frames(int count) => async stop =>
    {
        int target = Volatile.Read(ref CLog.frameCount) + Math.Max(1, count);
        while (Volatile.Read(ref CLog.frameCount) < target) await Task.Delay(FramePollMilliseconds, stop).ConfigureAwait(false);
    };

    CSWait Start(Func<CancellationToken, Task> pause, bool isLoop)
    {
        _ = RunAsync(pause, isLoop);
        return this;
    }

    async Task RunAsync(Func<CancellationToken, Task> pause, bool isLoop)
    {
        try
        {
            do
            {
                await pause(stopped.Token).ConfigureAwait(ConfigureAwaitOptions.ForceYielding);
                await callbackGiven.Task.WaitAsync(stopped.Token).ConfigureAwait(false);
                if (isStopDelay || onDelayCallback is not { } callback) return;
                callback(this);
                currLoopCount++;
            }
            while (isLoop && currLoopCount != loopLimitCount);
        }
        catch (OperationCanceledException) when (isStopDelay) { }
        catch (Exception e) { CLog.Ex(tag, "超级错误", e, stackTrace); }
        finally { End(); }
    }

    void End()
    {
        onDelayCallback = null;
        lock (key_delayObjDic)
            if (key != null && key_delayObjDic.GetValueOrDefault(key) == this) key_delayObjDic.Remove(key);
    }

    // The count of a gradual change says how many values come, not when: they follow each other at once.

    public static CSWait FloatGradual_fixedTime(
        float startValue, float endValue, float time, Action<float> changeEvent = null, Action endCall = null, object key = null) =>
        _FloatGradual(startValue, endValue, (int)(time * StepsPerSecond), changeEvent, endCall, key);

    public static CSWait FloatGradual_fixedSpeed(
        float startValue, float endValue, float speed, Action<float> changeEvent = null, Action endCall = null) =>
        _FloatGradual(startValue, endValue, speed > 0 ? (int)(Math.Abs(endValue - startValue) * StepsPerSecond / speed) : 0,
            changeEvent, endCall);

    /// <summary>The middles of so many equal steps, then the end value. Stopped, it leaves out the rest but still ends.</summary>
    public static CSWait _FloatGradual(
        float startValue, float endValue, int count, Action<float> changeEvent = null, Action endCall = null, object key = null)
    {
        var wait = new CSWait(key);
        count = Math.Max(1, count);
        _ = Task.Run(() =>
        {
            try
            {
                for (int step = 0; step <= count && !wait.isStopDelay; step++)
                    changeEvent?.Invoke(step == count ? endValue : startValue + (step + 0.5f) / count * (endValue - startValue));
                endCall?.Invoke();
            }
            catch (Exception e) { CLog.Ex(tag, "超级错误", e, wait.stackTrace); }
            finally { wait.End(); }
        });
        return wait;
    }

    /// <summary>Shows on the console that two background delays run side by side.</summary>
    public static async Task Main(string[] args)
    {
        Console.WriteLine("开始");
        await Task.WhenAll(task_YS(3), task_YS(5)).ConfigureAwait(false);
        Console.WriteLine("结束");
    }

    public static async Task task_YS(float seconds)
    {
        await Seconds(seconds)(default).ConfigureAwait(false);
        Console.WriteLine($"延时 {seconds} 秒");
    }
}
