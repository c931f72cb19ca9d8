using System.Net.NetworkInformation;
using StageEngine;

namespace StgComm;

public static class StagePingTool
{
    /// <summary>Seconds.</summary>
    public static int s_timeout = 3;

    /// <summary>Milliseconds there and back, -1 without an answer, on the main thread.</summary>
    public static void SendPing(string domain, string ip, Action<string, string, int> callback) => Task.Run(async () =>
    {
        int time = -1;
        try
        {
            using var ping = new Ping();
            PingReply reply = await ping.SendPingAsync(ip, s_timeout * 1000).ConfigureAwait(false);
            if (reply.Status == IPStatus.Success) time = (int)reply.RoundtripTime;
        }
        catch (Exception e) when (e is PingException or PlatformNotSupportedException or InvalidOperationException) { }
        FrameLoop.Post(() => callback(domain, ip, time));
    });
}
