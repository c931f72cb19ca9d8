using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace CSUtils;

/// <summary>This device's address on its local network.</summary>
public static class LocalIP
{
    /// <summary>The loopback address when there is no network. Asks the interfaces, not the name service, which can take seconds.</summary>
    public static string GetLocalIP() => GetLocalIP(false) ?? "127.0.0.1";

    public static string GetLocalIP(bool isIPv6)
    {
        AddressFamily family = isIPv6 ? AddressFamily.InterNetworkV6 : AddressFamily.InterNetwork;
        return NetworkInterface.GetAllNetworkInterfaces()
            .Where(i => i.OperationalStatus == OperationalStatus.Up && i.NetworkInterfaceType != NetworkInterfaceType.Loopback)
            .SelectMany(i => i.GetIPProperties().UnicastAddresses)
            .FirstOrDefault(a => a.Address.AddressFamily == family)?.Address.ToString();
    }
}
