using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Calls an action again and again while its condition holds, by a routine or by its owner's <see cref="S_Update"/>.</summary>
public sealed class CLoopRefresh(Component mono, float intervalTime, Action d_RefreshEvent, Func<bool> d_isCanRunCondiction)
{
    const string tag = "CLoopRefresh";

    int o_loopId;
    double startTime;
    public float intervalTime = intervalTime;
    public bool isRuning;

    public void S_Rerun()
    {
        isRuning = true;
        mono.StartRoutine(Loop(++o_loopId));
    }

    public void S_Stop()
    {
        isRuning = false;
        o_loopId++;
    }

    public void S_Update()
    {
        if (!isRuning) return;
        if (!d_isCanRunCondiction())
        {
            o_loopId++;
            return;
        }
        if (Time.Now - startTime <= intervalTime) return;
        startTime = Time.Now;
        d_RefreshEvent();
    }

    IEnumerator Loop(int id)
    {
        while (true)
        {
            yield return Wait.Seconds(intervalTime);
            if (o_loopId != id) yield break;
            if (!d_isCanRunCondiction())
            {
                o_loopId++;
                yield break;
            }
            try { d_RefreshEvent(); }
            catch (Exception e) { CLog.Ex(tag, $"错误____{Time.Frame}", e); }
        }
    }
}

public static class CLoopRefresh_Extend
{
    public static CLoopRefresh LoopRefresh(
        this Component mono, float IntervalTime, Action d_RefreshEvent, Func<bool> d_CondictionEvent) =>
        new(mono, IntervalTime, d_RefreshEvent, d_CondictionEvent);
}
