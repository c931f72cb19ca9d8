using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Seconds since 1970 by the device's own clock, told to listeners every ten seconds.</summary>
public sealed class CGetNetworkTime
{
    const string tag = "CGetNetworkTime";
    const float FirstTick = 3, TickInterval = 10, AnswerDelay = 2, RequestTimeout = 2;

    static CGetNetworkTime instance;

    static CGetNetworkTime() => FrameLoop.Beginning += () => instance = null;

    public event Action<uint> d_GetNetworkTime;

    /// <summary>The last tick's value; 0 before the first.</summary>
    public uint systemTime { get; private set; }

    static uint Now => Convert.ToUInt32((DateTime.UtcNow - DateTime.UnixEpoch).TotalSeconds);

    /// <summary>The first caller's component runs the ticker, for as long as it lives.</summary>
    public static CGetNetworkTime GetInstance(Component mono)
    {
        if (instance != null) return instance;
        instance = new CGetNetworkTime();
        mono.StartRoutine(instance.Tick());
        return instance;
    }

    IEnumerator Tick()
    {
        for (float pause = FirstTick; ; pause = TickInterval)
        {
            yield return Wait.Seconds(pause);
            systemTime = Now;
            d_GetNetworkTime?.Invoke(systemTime);
        }
    }

    public void S_GetNetWorkTime(Component mono, Action<bool, uint> callback) =>
        CDelay.Delay(AnswerDelay).onDelayCallback = _ => callback?.Invoke(true, Now);

    /// <summary>A short GET for a caller who wants to read a time from the answer. The callback gets null when it fails.</summary>
    public void S_StageWebRequest(Component mono, string url, Action<WebCall> callback)
    {
        var call = new WebCall("GET", url) { Timeout = RequestTimeout };
        CLog.W(tag, "开始RequestGoogle----");
        mono.StartRoutine(call.SendInRoutine(mono, () =>
        {
            if (call.IsSuccess) CLog.W(tag, $"RequestGoogle---success---{call.Code}......{call.Text}");
            else if (call.Error != null || call.Code >= 400)
                CLog.W(tag, "RequestGoogle----Fail--" + (call.Error?.Message ?? call.StatusMessage));
            else CLog.W(tag, $"RequestGoogle----Fail---{call.Code}");
            callback(call.IsSuccess ? call : null);
        }));
    }
}
