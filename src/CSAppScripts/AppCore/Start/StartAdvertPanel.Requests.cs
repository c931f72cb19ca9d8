using System.Text.Json.Nodes;
using CSAdapter;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>
/// Keeps the requests for the advert of the start more than five seconds apart. Coming back from a web page asks for none.
/// </summary>
public sealed partial class StartAdvertPanel
{
    const int SecondsBetween = 5;

    /// <summary>Unix seconds of the last request.</summary>
    public static long lastTime;
    public static bool canOpen = true;

    static StartAdvertPanel() => FrameLoop.Beginning += () => (instance, lastTime, canOpen) = (null, 0, true);

    static long Now => DateTimeOffset.UtcNow.ToUnixTimeSeconds();

    public static void CheckStartAdverTime() => lastTime = Now;
    public static void CloseOpenState(bool state) => canOpen = state;

    /// <summary>Whether a request may go out now; then it counts as sent.</summary>
    static bool MayAsk()
    {
        long now = Now;
        bool isRefused = !canOpen || now - lastTime <= SecondsBetween;
        canOpen = true;
        if (!isRefused) lastTime = now;
        return !isRefused;
    }

    /// <param name="isopen">The app has just been opened.</param>
    public static void CheckStartAdver(bool isopen)
    {
        if (!MayAsk()) return;
        Dictionary<string, string> fields = new() { ["isopen"] = isopen ? "1" : "0" };
        APIRequest.Create().Quiet().SetFailRepeatReqCount(0)
            .Send(APIRequest.kHttpMethodGET, "advertising/open_screen/get", fields, (_, isSuccess, text) =>
        {
            if (isSuccess && !string.IsNullOrEmpty(text)) Answered(JsonReading.Parse(text));
        });
    }

    static void Answered(JsonNode answer)
    {
        JsonNode data = answer.At("data");
        int error = answer.Int("error", -1);
        if (data == null || error != 0) CLog.E(tag, "ERROR：数据异常！" + error);
        else if (data.Int("second") != 0 && instance != null) instance.ShowPanel(data);
        else CLog.W(tag, "warn：数据为空！");
    }

    /// <summary>Tells the statistics service that the advert was seen or tapped.</summary>
    public static void SendPV(string jump_url, string action, string action_info, string ext)
    {
        Dictionary<string, string> fields = new()
        {
            ["app"] = "Pelloran",
            ["url"] = jump_url,
            ["action"] = action,
            ["action_info"] = action_info,
            ["category"] = $"{ApplicationData.Instance.instrumentTypeInt}",
            ["account"] = UserHelper.Instance.TELPHONE,
        };
        if (!string.IsNullOrEmpty(ext)) fields["ext"] = ext;
        APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodPOST,
            CommParameterAdapter.kAPIStatsUrl + "app/point", fields, (_, _, _) => { });
    }
}
