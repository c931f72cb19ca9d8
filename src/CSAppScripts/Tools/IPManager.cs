using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace CSAppScripts;

public static class IPManager
{
    /// <summary>The last address of that family over all network interfaces.</summary>
    public static string GetIP(ADDRESSFAM Addfam)
    {
        if (Addfam == ADDRESSFAM.IPv6 && !Socket.OSSupportsIPv6) return null;

        AddressFamily family = Addfam == ADDRESSFAM.IPv4 ? AddressFamily.InterNetwork : AddressFamily.InterNetworkV6;
        return NetworkInterface.GetAllNetworkInterfaces()
            .SelectMany(i => i.GetIPProperties().UnicastAddresses)
            .Where(a => a.Address.AddressFamily == family)
            .Select(a => a.Address.ToString())
            .LastOrDefault("");
    }
}
