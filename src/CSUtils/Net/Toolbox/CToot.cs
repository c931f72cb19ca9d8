using System.Diagnostics;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using CSUtils;

namespace CServer;

/// <summary>Odds and ends of the developer servers.</summary>
public static partial class CToot
{
    const string tag = "CUdpClient.CToot";

    static readonly DateTime ownEpoch = new(2017, 1, 1);

    /// <summary>Seconds since 1970.</summary>
    public static long S_Get时间搓long() => Convert.ToInt64((DateTime.UtcNow - DateTime.UnixEpoch).TotalSeconds);

    /// <summary>Seconds since 2017.</summary>
    public static int S_Get时间搓int() => Convert.ToInt32((DateTime.UtcNow - ownEpoch).TotalSeconds);

    public static IEnumerable<string> S_模糊查询(IEnumerable<string> z集合, string z关键词) => z集合.Where(item => item.Contains(z关键词));

    public static int S_当前行号([CallerLineNumber] int line = 0) => line;

    /// <summary>The last IPv4 address; empty without one.</summary>
    public static string S_获取本机IP()
    {
        IPAddress[] all = LocalIP.HostAddresses();
        foreach (IPAddress address in all) CLog.i(tag, address + "_____________" + address.AddressFamily);
        return all.LastOrDefault(address => address.AddressFamily == AddressFamily.InterNetwork)?.ToString() ?? "";
    }

    /// <summary>The system's network cards with their addresses, for reading.</summary>
    public static string S_GetIP()
    {
        if (OperatingSystem.IsWindows()) return OutputOf("ipconfig.exe", "/all");
        return string.Concat(NetworkInterface.GetAllNetworkInterfaces().Select(card =>
            $"{card.Name} {card.OperationalStatus} {card.GetPhysicalAddress()}\n"
            + string.Concat(card.GetIPProperties().UnicastAddresses.Select(unicast => $"    {unicast.Address}/{unicast.PrefixLength}\n"))));
    }

    internal static string OutputOf(string program, string argument)
    {
        var start = new ProcessStartInfo(program, [argument])
        {
            CreateNoWindow = true,
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        };
        using Process process = Process.Start(start);
        string output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        return output;
    }

    public static class CCPU数量
    {
        static uint o_数量;

        [StructLayout(LayoutKind.Sequential)]
        public struct CPU_INFO
        {
            public uint dwOemId, dwPageSize;
            public nuint lpMinimumApplicationAddress, lpMaximumApplicationAddress, dwActiveProcessorMask;
            public uint dwNumberOfProcessors, dwProcessorType, dwAllocationGranularity;
            public ushort dwProcessorLevel, dwProcessorRevision;
        }

        [DllImport("kernel32")]
        public static extern void GetSystemInfo(ref CPU_INFO info);

        /// <summary>Asked for once.</summary>
        public static uint S_CPU数量()
        {
            if (o_数量 == 0) o_数量 = OperatingSystem.IsWindows() ? Ask() : (uint)Environment.ProcessorCount;
            return o_数量;
        }

        static uint Ask()
        {
            var info = new CPU_INFO();
            GetSystemInfo(ref info);
            return info.dwNumberOfProcessors;
        }
    }

    /// <summary>Calls back on another thread after so many seconds, once or again and again.</summary>
    public sealed class C定时任务
    {
        public delegate void Del_定时事件();

        CSWait wait;

        public C定时任务(int z延时时间, bool z是否循环, Del_定时事件 z定时事件) => S_多线程_循环事件(z延时时间, z是否循环, z定时事件);

        /// <summary>Takes the place of what the task did before.</summary>
        public void S_多线程_循环事件(int z延时时间, bool z是否循环, Del_定时事件 z定时事件)
        {
            wait?.isStopDelay = true;
            wait = CSWait.Delay(z延时时间, z是否循环);
            wait.onDelayCallback = _ =>
            {
                z定时事件?.Invoke();
                // A task that runs is not finalised, whether or not its maker holds on to it.
                GC.KeepAlive(this);
            };
        }

        public void S_Stop() => wait.isStopDelay = true;
    }
}
