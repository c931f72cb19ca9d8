using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using CServer;

namespace CSUtils;

/// <summary>This device's address on its local network, and who else is there. A home network's address is preferred.</summary>
public static class LocalIP
{
    const string _tag = "局域网.LocalIP", Home = "192.168.";
    const int LastHost = 255;

    /// <summary>
    /// The addresses that this host's name stands for. Asks the interfaces, not the name service, which can take seconds.
    /// </summary>
    public static Func<IPAddress[]> HostAddresses { get; set; } = () =>
    [
        .. NetworkInterface.GetAllNetworkInterfaces()
            .Where(card => card.OperationalStatus == OperationalStatus.Up && card.NetworkInterfaceType != NetworkInterfaceType.Loopback)
            .SelectMany(card => card.GetIPProperties().UnicastAddresses)
            .Select(unicast => unicast.Address),
    ];

    static bool IsHome(IPAddress address) => address.ToString().StartsWith(Home, StringComparison.Ordinal);

    static IEnumerable<(int Index, IPAddress Item)> Numbered(AddressFamily family) =>
        HostAddresses().Index().Where(entry => entry.Item.AddressFamily == family);

    /// <summary>The last home address, else the first IPv4 address, else the loopback address. Never fails.</summary>
    public static string GetLocalIP()
    {
        IPAddress pick = null;
        try
        {
            CLog.i(_tag, "主机名称===" + Dns.GetHostName());
            foreach ((int index, IPAddress address) in Numbered(AddressFamily.InterNetwork))
            {
                if (pick == null || IsHome(address)) pick = address;
                CLog.i(_tag, $"获取本地ip......{index}......{address.AddressFamily}.....{address}");
            }
        }
        catch (Exception e) { CLog.Ee(_tag, "获取Ip出错....", e); }
        return (pick ?? IPAddress.Loopback).ToString();
    }

    /// <summary>Null when there is none. Of the IPv6 addresses the last one wins.</summary>
    public static string GetLocalIP(bool isIPv6)
    {
        if (isIPv6 && !Socket.OSSupportsIPv6) return null;
        IPAddress pick = null;
        foreach ((int index, IPAddress address) in Numbered(isIPv6 ? AddressFamily.InterNetworkV6 : AddressFamily.InterNetwork))
        {
            if (isIPv6 || pick == null || IsHome(address)) pick = address;
            CLog.i(_tag, isIPv6 ? $"获取本地ip_IPv6_____{index}_____{address}" : $"获取本地ip_IPv4_____{index}_____{address}/{pick}");
        }
        return pick?.ToString();
    }

    /// <summary>The first home address, else the last IPv4 address, up to its last dot. Empty without one.</summary>
    public static string _CurrIp()
    {
        string pick = "";
        foreach ((int index, IPAddress address) in HostAddresses().Index())
        {
            CLog.i(_tag, $"当前ip......{index}......{address.AddressFamily}.....{address}");
            if (address.AddressFamily == AddressFamily.InterNetwork) pick = address.ToString();
            if (IsHome(address)) break;
        }
        return pick[..(pick.LastIndexOf('.') + 1)];
    }

    /// <summary>Logs every neighbour of this network that has a name.</summary>
    public static void GetAllLocalIP()
    {
        string prefix = _CurrIp();
        for (int host = 1; prefix != "" && host <= LastHost; host++)
        {
            try
            {
                if (ReadMac(prefix + host) is not { } mac) continue;
                IPHostEntry entry = Dns.GetHostEntry(prefix + host);
                CLog.E(_tag, "主机...." + entry.HostName + "...." + entry + "...." + mac);
            }
            catch (Exception e) { CLog.Ex(_tag, "错误", e); }
        }
    }

    /// <summary>"00-1A-2B-3C-4D-5E" from the system's neighbour table; null for a stranger, or a text that is no address.</summary>
    public static string ReadMac(string ip)
    {
        if (!IPAddress.TryParse(ip, out IPAddress address)) return null;
        return CTools.Neighbours().TryGetValue(address, out PhysicalAddress mac) ? BitConverter.ToString(mac.GetAddressBytes()) : null;
    }
}
