using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>
/// A game clock that runs on while the program does not. It trusts the time since the device started, not the wall clock.
/// </summary>
public sealed class CGameSystemTime
{
    const string tag = "CGameSystemTime";
    static CGameSystemTime instance;

    /// <summary>Seconds since the device started.</summary>
    public static Func<long> bootSeconds = () => Environment.TickCount64 / 1000;

    public sealed class CMono : Component;

    readonly CMono mono;
    readonly CDoubleData o_lastBootUpTime = new("GameSystemTime.lastBootUpTime", 0, false);
    readonly CDoubleData o_LastGameTotalTime = new("GameSystemTime.LastGameTotalTime", 0, false);
    readonly CDoubleData o_offlineTotalTime = new("GameSystemTime.offlineTotalTime", 0, false);
    readonly float lastGameTotalTime;

    public static CGameSystemTime GetInstance => instance != null && instance.mono != null ? instance : instance = new();

    /// <summary>A fresh start with a new count of the time away.</summary>
    public static void Reset()
    {
        if (instance != null && instance.mono != null) CObject.Destroy(instance.mono.Object);
        instance = null;
        _ = GetInstance;
    }

    CGameSystemTime()
    {
        mono = StgUtils.CMono.New<CMono>("CGameSystemTime");
        double boot = bootSeconds(), stored = o_lastBootUpTime.Value;
        CLog.i(tag, $"开机时间___{boot * 1000}(ms)____{boot}(s)");
        if (stored == 0)
        {
            o_lastBootUpTime.Value = boot;
            CLog.i(tag, CString.SetLogColor($"上次开机时间==0 ___被修改为当前开机时间=={boot}", "ff0099"));
        }
        else
        {
            bool isRestarted = boot < stored;
            CLog.i(tag, isRestarted ? "系统重启了____" : "系统没有重启____");
            OffLineTime = (float)(isRestarted ? boot : boot - stored);
        }
        lastGameTotalTime = (float)(o_LastGameTotalTime.Value + OffLineTime);
        OfflineTotalTime = (float)(o_offlineTotalTime.Value + OffLineTime);
        CLog.i(tag, $"当前开机时间currentBootUpTime={boot}____上次开机时间o_lastBootUpTime={stored}");
        CLog.i(tag, $"游戏总时间lastGameTotalTime={lastGameTotalTime}____离线总时间offlineTotalTime={OfflineTotalTime}");
        mono.StartRoutine(SaveEverySecond());
    }

    public void Init() { }
    public float CurrentGameSystemTime => lastGameTotalTime + Time.RealNow;
    /// <summary>How long the program was away before this run.</summary>
    public float OffLineTime { get; }
    public float OfflineTotalTime { get; }

    IEnumerator SaveEverySecond()
    {
        while (true)
        {
            try
            {
                o_lastBootUpTime.Value = bootSeconds();
                o_LastGameTotalTime.Value = CurrentGameSystemTime;
            }
            catch (Exception e) { CLog.E(tag, "保存系统时间失败___" + CLog.GetInfo(e)); }
            yield return Wait.Seconds(1);
        }
    }
}

/// <summary>Counts up or down on the game clock, each frame or, with only a text listener, each second.</summary>
public sealed class CTimer
{
    const string tag = "CTimer";

    public float startTime, endTime, totalTime;
    public bool isCountDown;
    /// <summary>The time as text, when its whole seconds change.</summary>
    public Action<string> onUpdateStringEvent;
    /// <summary>The time and the timer's length.</summary>
    public Action<float, float> onUpdateFloatEvent;
    public Func<bool> onIsStopEvent;
    public Action onEndEvent;

    int bootUpTime, o_runId, frontTimeValue;
    float mmTime;
    public bool isRunning { get; private set; }

    /// <summary>The game clock.</summary>
    public static float GetCurrTime() => CGameSystemTime.GetInstance.CurrentGameSystemTime;

    public void StartExecute(float startTime, float totalTime, bool isCountDown)
    {
        this.isCountDown = isCountDown;
        this.startTime = startTime;
        this.totalTime = totalTime;
        endTime = startTime + totalTime;
        o_runId++;
        Run();
    }

    public void CurrStartExecute(float startTime, float totalTime, bool isCountDown) => StartExecute(GetCurrTime() + startTime, totalTime, isCountDown);

    /// <summary>Goes on after a <see cref="Close"/>.</summary>
    public void ContinueExecute()
    {
        totalTime = (int)(endTime - startTime);
        Run();
    }

    public void Restart()
    {
        Close();
        StartExecute(GetCurrTime(), totalTime, isCountDown);
    }

    public void Close()
    {
        isRunning = false;
        o_runId++;
    }

    void Run()
    {
        isRunning = true;
        bootUpTime = (int)(GetCurrTime() - Time.RealNow);
        CMonoMonitor.mono.StartRoutine(Tick(o_runId));
    }

    IEnumerator Tick(int id)
    {
        while (isRunning && id == o_runId)
        {
            float now = Time.RealNow + bootUpTime;
            mmTime = isCountDown ? endTime - now : now - startTime;
            if (isCountDown ? mmTime < 0 : mmTime > totalTime) isRunning = false;
            if (onIsStopEvent?.Invoke() == true) Close();
            ExeCuteEvent(mmTime);
            if (!isRunning)
            {
                ExeCuteEvent(mmTime);
                onEndEvent?.Invoke();
                yield break;
            }
            yield return onUpdateFloatEvent != null ? null : Wait.Seconds(1);
        }
    }

    public void ExeCuteEvent(float mmTime)
    {
        try
        {
            onUpdateFloatEvent?.Invoke(mmTime, totalTime);
            if ((int)mmTime == frontTimeValue || onUpdateStringEvent == null) return;
            frontTimeValue = (int)mmTime;
            onUpdateStringEvent(CString.TimeToStr(mmTime));
        }
        catch (Exception e) { CLog.Ex(tag, "计时器事件处理错误____", e); }
    }
}

public static class CTimerLog
{
    static readonly Dictionary<string, float> tag_timeDic = [];

    /// <summary>Logs the seconds since the last call with this tag.</summary>
    public static void ShowTime(string tag, bool isClear = false)
    {
        float now = Time.RealNow;
        if (tag_timeDic.Remove(tag, out float last)) Platform.Log(LogKind.Error, $"{tag}....耗时.....{now - last}");
        if (!isClear) tag_timeDic[tag] = now;
    }
}

public static class CTime
{
    public static DateTime GetDateTime(long timestamp) => new DateTime(1970, 1, 1).AddSeconds(timestamp);
}
