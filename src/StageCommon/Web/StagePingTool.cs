/*
 * Measures a round trip on a worker task and posts the result to the frame loop, so the caller
 * isn't held up. The domain is only handed through to the callback; the ip is what gets pinged.
 */
using System.Net.NetworkInformation;
using CSUtils;
using StageEngine;

namespace StgComm;

/// <summary>Times the way to an address and back.</summary>
public sealed class StagePingTool : Singleton<StagePingTool>
{
    const int NoAnswer = -1;

    /// <summary>Seconds.</summary>
    public static int s_timeout = 3;

    /// <summary>Milliseconds there and back, -1 without an answer, on the main thread.</summary>
    public void SendPing(string domain, string ip, Action<string, string, int> callback)
    {
        // Without an ip the callback isn't called at all, so nobody may wait for it.
        if (callback == null || string.IsNullOrEmpty(ip)) return;
        // Offline, the callback runs before SendPing returns.
        if (Platform.Network == NetworkKind.None) callback(domain, ip, NoAnswer);
        else Task.Run(async () =>
        {
            int time = await Measure(ip).ConfigureAwait(false);
            FrameLoop.Post(() => callback(domain, ip, time));
        });
    }

    static async Task<int> Measure(string ip)
    {
        try
        {
            using var ping = new Ping();
            // Seconds to milliseconds: 3 gives 3000.
            PingReply reply = await ping.SendPingAsync(ip, s_timeout * 1000).ConfigureAwait(false);
            return reply.Status == IPStatus.Success ? (int)reply.RoundtripTime : NoAnswer;
        }
        catch (Exception e) when (e is PingException or PlatformNotSupportedException or InvalidOperationException) { return NoAnswer; }
    }
}
