/*
 * Looks up this machine's own unicast addresses of one family and returns the last as text, so the
 * result depends on the order in which the system lists its interfaces.
 */
using System.Net.NetworkInformation;
using System.Net.Sockets;
using StageEngine;

namespace CSAppScripts;

public static class IPManager
{
    /// <summary>The last address of that family over all network interfaces.</summary>
    public static string GetIP(ADDRESSFAM Addfam)
    {
        if (Addfam == ADDRESSFAM.IPv6 && !Socket.OSSupportsIPv6) return null;

        AddressFamily family = Addfam == ADDRESSFAM.IPv4 ? AddressFamily.InterNetwork : AddressFamily.InterNetworkV6;
        string[] found =
        [
            .. NetworkInterface.GetAllNetworkInterfaces()
                .SelectMany(i => i.GetIPProperties().UnicastAddresses)
                .Where(a => a.Address.AddressFamily == family)
                .Select(a => a.Address.ToString())
        ];
        if (Addfam == ADDRESSFAM.IPv4)
            foreach (string address in found) Platform.Log(LogKind.Log, "啊" + address);
        // No match gives an empty string, whereas IPv6 without system support has given null
        // above.
        return found.LastOrDefault("");
    }
}
