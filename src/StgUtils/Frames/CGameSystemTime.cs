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
    public float CurrentGameSystemTime => lastGameTotalTime + (float)Time.RealNow;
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
