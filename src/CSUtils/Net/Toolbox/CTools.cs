using System.Net;
using System.Net.NetworkInformation;
using System.Runtime.InteropServices;
using System.Text.RegularExpressions;
using CSUtils;

namespace CServer;

/// <summary>The devices of the local network with their hardware addresses, as the system has met them.</summary>
public static partial class CTools
{
    const string tag = "C局域网IP";
    const int ERROR_INSUFFICIENT_BUFFER = 122, NoRows = 232;

    [StructLayout(LayoutKind.Sequential)]
    public struct MIB_IPNETROW
    {
        public int dwIndex, dwPhysAddrLen;
        public byte mac0, mac1, mac2, mac3, mac4, mac5, mac6, mac7;
        public int dwAddr, dwType;
    }

    [DllImport("IpHlpApi.dll")]
    public static extern int GetIpNetTable(byte[] buffer, ref int size, bool order);

    [GeneratedRegex(@"(\d+(?:\.\d+){3}).*?\s([0-9a-f]{1,2}(?::[0-9a-f]{1,2}){5})\s", RegexOptions.IgnoreCase)]
    private static partial Regex TableLine();

    public static void S_获取局域网IP()
    {
        CLog.i(tag, "本地IP:_" + GetIPAddress());
        CLog.i(tag, "本地MAC:_" + GetMacAddress());
        CLog.i(tag, "本地HostName:_" + Dns.GetHostName() + "\n\n");
        foreach ((IPAddress ip, PhysicalAddress mac) in GetAllDevicesOnLAN()) CLog.i(tag, $"IP__{ip}___________ MAC_{mac}\n");
    }

    public static IPAddress GetIPAddress()
    {
        IPAddress[] all = LocalIP.HostAddresses();
        return Array.Find(all, address => !address.IsIPv6LinkLocal) ?? all.FirstOrDefault();
    }

    public static PhysicalAddress GetMacAddress() => NetworkInterface.GetAllNetworkInterfaces()
        .FirstOrDefault(card => card is { NetworkInterfaceType: NetworkInterfaceType.Ethernet, OperationalStatus: OperationalStatus.Up })
        ?.GetPhysicalAddress();

    public static bool IsMulticast(IPAddress ip) => ip.IsIPv6Multicast || ip.GetAddressBytes()[0] >> 4 == 0xE;

    /// <summary>This device first.</summary>
    public static Dictionary<IPAddress, PhysicalAddress> GetAllDevicesOnLAN()
    {
        Dictionary<IPAddress, PhysicalAddress> all = [];
        if (GetIPAddress() is { } own) all[own] = GetMacAddress();
        foreach ((IPAddress ip, PhysicalAddress mac) in Neighbours()) all.TryAdd(ip, mac);
        return all;
    }

    internal static Dictionary<IPAddress, PhysicalAddress> Neighbours()
    {
        if (OperatingSystem.IsWindows()) return Devices(WindowsRows());
        return ReadTable(OperatingSystem.IsLinux() ? File.ReadAllText("/proc/net/arp") : CToot.OutputOf("arp", "-an"));
    }

    /// <summary>The table as Linux keeps it and as "arp" prints it: a line for each address.</summary>
    public static Dictionary<IPAddress, PhysicalAddress> ReadTable(string text) => Devices(
        from Match line in TableLine().Matches(text)
        select (IPAddress.Parse(line.Groups[1].Value), line.Groups[2].Value.Split(':').Select(hex => Convert.ToByte(hex, 16)).ToArray()));

    static Dictionary<IPAddress, PhysicalAddress> Devices(IEnumerable<(IPAddress Ip, byte[] Mac)> rows) => rows
        .Where(row => row.Mac.Any(b => b != 0) && row.Mac.Any(b => b != 0xFF) && !IsMulticast(row.Ip))
        .DistinctBy(row => row.Ip)
        .ToDictionary(row => row.Ip, row => new PhysicalAddress(row.Mac));

    static IEnumerable<(IPAddress, byte[])> WindowsRows()
    {
        int size = 0, answer;
        byte[] table = null;
        while ((answer = GetIpNetTable(table, ref size, false)) == ERROR_INSUFFICIENT_BUFFER) table = new byte[size];
        if (answer == NoRows) return [];
        if (answer != 0) throw new InvalidOperationException($"Unable to retrieve network table. Error code {answer}");

        MIB_IPNETROW[] rows = MemoryMarshal.Cast<byte, MIB_IPNETROW>(table.AsSpan(sizeof(int)))[..BitConverter.ToInt32(table)].ToArray();
        return rows.Select(r => (new IPAddress(BitConverter.GetBytes(r.dwAddr)), new[] { r.mac0, r.mac1, r.mac2, r.mac3, r.mac4, r.mac5 }));
    }
}
