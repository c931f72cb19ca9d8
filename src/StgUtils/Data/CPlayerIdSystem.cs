using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Storage paths made of device and time ids.</summary>
public static class CPlayerIdSystem
{
    const string tag = "CPlayerIdSystem";
    static readonly DateTime epoch = new(2010, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    public static string GetDeviceIdPath()
    {
        string id = Platform.DeviceId.Replace("-", "");
        string path = $"GameData/{Platform.AppId}/deviceId/{id[..2]}/{id[2..4]}/{id[4..6]}/{id[6..8]}/{id}";
        CLog.i(tag, "生成设备Id路径_______" + path);
        return path;
    }

    public static string GetTimeIdPath(uint intId, string gamePackage)
    {
        string path = $"GameData/{gamePackage}/timeId/{ConvertTimestamp(intId):yyyy'/'MM'/'dd'/'HH}/{intId}.txt";
        CLog.i(tag, "生成时间Id路径______" + path);
        return path;
    }

    public static DateTime ConvertTimestamp(double timestamp) => epoch.AddSeconds(timestamp).ToLocalTime();
    public static uint GenerateTimeId() => Convert.ToUInt32((DateTime.UtcNow - epoch).TotalSeconds);
    public static string GetDeviceTypePath() =>
        $"GameData/{Platform.AppId}/deviceType/{Platform.DeviceModel}/{Platform.DeviceName}/{Platform.DeviceId}.txt";
}
