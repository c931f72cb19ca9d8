using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>Where the device is.</summary>
public static class CGPS
{
    /// <summary>Latitude and longitude, (0, 0) when nobody can tell. A desktop can't.</summary>
    public static void GetUserPosi(Component component, Action<float, float> callback)
    {
        CLog.i("CGPS", "开始获取GPS信息");
        CLog.i("CGPS", "位置服务不可用");
        callback(0, 0);
    }
}
