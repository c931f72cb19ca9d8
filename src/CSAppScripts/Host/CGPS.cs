/*
 * Asks the device for its position once and hands it to a callback. GetUserPosi runs Locate as a
 * routine on the given component; Locate starts the service, polls it once a second while it
 * initializes, and stops it again before answering. Each path that runs to its end calls the
 * callback exactly once, with (0, 0) for a failure, so the callback must not be null.
 */
using System.Collections;
using CSUtils;
using Devices;
using StageEngine;

namespace CSAppScripts;

/// <summary>Where the device is.</summary>
public static class CGPS
{
    const string tag = "CGPS";
    const int MostSeconds = 20;

    /// <summary>Latitude and longitude, (0, 0) when nobody can tell. No answer comes once the component is gone.</summary>
    public static void GetUserPosi(Component component, Action<float, float> callback) => component.StartRoutine(Locate(callback));

    static IEnumerator Locate(Action<float, float> callback)
    {
        ILocationService service = HostDevices.Location;
        // The common end of all failures. The service may be null here, since a missing one is
        // reported this way too.
        void Fail(string reason)
        {
            CLog.i(tag, reason);
            service?.Stop();
            callback(0, 0);
        }

        CLog.i(tag, "开始获取GPS信息");
        // The pattern also matches null, so past this block the service is known to exist.
        if (service is not { IsEnabledByUser: true })
        {
            Fail("位置服务不可用");
            yield break;
        }

        CLog.i(tag, "启动位置服务");
        service.Start();
        int budget = MostSeconds;
        // One unit of budget is one second waited. A service ready after 3 waits leaves 17; after
        // 20 waits 0 is left, which is read below as a timeout.
        for (; service.Status == LocationStatus.Initializing && budget >= 1; budget--)
        {
            CLog.i(tag, $"{service.Status}>>>{budget}");
            yield return Wait.Seconds(1);
        }

        if (budget < 1) Fail("服务初始化超时");
        else if (service.Status == LocationStatus.Failed || service.LastReading is not { } at) Fail("无法确定设备位置");
        else
        {
            CLog.i(tag, $"Location: \r\n纬度：{at.Latitude}\r\n经度：{at.Longitude}\r\n海拔：{at.Altitude}"
                + $"\r\n水平精度：{at.HorizontalAccuracy}\r\n垂直精度：{at.VerticalAccuracy}\r\n时间戳：{at.Timestamp}");
            // The reading is already held in "at", so the service can stop first and is not left
            // running if the callback throws.
            service.Stop();
            callback((float)at.Latitude, (float)at.Longitude);
        }
    }
}
