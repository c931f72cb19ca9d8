using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace CSUtils;

/// <summary>
/// Announces this device every two seconds and notes who else does. It broadcasts only when "listenAddress" opens our ports
/// to the network; otherwise it talks to this machine alone.
/// </summary>
public static class LANNetwork
{
    const string tag = "LANNetwork.局域网互联";
    const int LongestAnnouncement = 1024, PauseMilliseconds = 2000;

    /// <summary>One announcement that was heard.</summary>
    public sealed class DeviceInfo
    {
        const string _tag = "net..DeviceInfo";
        const int MostDevices = 1024;

        /// <summary>The first record of each sender; the oldest make room. Receiving thread only.</summary>
        public static readonly OrderedDictionary<IPEndPoint, DeviceInfo> deviceIpDic = [];

        public readonly bool isOtherDeviceIp;
        public readonly string localDeviceInfo, localEpStr, recvMsg;
        public readonly IPEndPoint remoteEp;
        /// <summary>Seconds since start-up.</summary>
        public readonly float linkTime = CTimeUtil.GetCurrTime();

        public DeviceInfo(bool isOtherDeviceIp, string localDeviceInfo, string localEpStr, string recvMsg, IPEndPoint remoteEp)
        {
            this.isOtherDeviceIp = isOtherDeviceIp;
            this.localDeviceInfo = localDeviceInfo;
            this.localEpStr = localEpStr;
            this.recvMsg = recvMsg;
            this.remoteEp = remoteEp;

            string time = linkTime.ToString("0.00", CultureInfo.InvariantCulture);
            CLog.i(_tag, deviceIpDic.TryAdd(remoteEp, this) ? $"新设备......{this}.......{time}" : $"重复链接......{this}....{time}");
            if (deviceIpDic.Count > MostDevices) deviceIpDic.RemoveAt(0);
        }

        public override string ToString() => $"{isOtherDeviceIp}...{localDeviceInfo}/{localEpStr}.............{recvMsg}/{remoteEp}";
    }

    /// <summary>Called on the receiving thread for every announcement, our own too.</summary>
    public static Action<DeviceInfo> callback;
    public static volatile string localIpStr, localEpStr;

    static CancellationTokenSource run = new();

    public static bool isRun => !run.IsCancellationRequested;

    static bool IsOpen => !IPAddress.IsLoopback(Acceptor.ListenAddress());

    public static void Start(int udpPort, string localDeviceInfo)
    {
        CLog.i(tag, "启动......");
        Interlocked.Exchange(ref run, new()).Cancel();
        try
        {
            localIpStr = IsOpen ? LocalIP.GetLocalIP(false) : IPAddress.Loopback.ToString();
            UdpClient_BroadcastIP(udpPort, localDeviceInfo);
            UdpServer_Receive(udpPort, localDeviceInfo);
        }
        catch (Exception e) { Report(e); }
    }

    public static void Stop()
    {
        CLog.i(tag, "停止运行.......");
        run.Cancel();
    }

    public static void UdpClient_BroadcastIP(int udpPort, string localDeviceInfo)
    {
        var target = new IPEndPoint(IsOpen ? IPAddress.Broadcast : IPAddress.Loopback, udpPort);
        var sender = new DatagramPort(0);
        sender.Client.EnableBroadcast = true;
        localEpStr = localIpStr + ":" + sender.Port;
        CancellationToken stop = run.Token;
        _ = Task.Run(async () =>
        {
            while (!stop.IsCancellationRequested)
            {
                try { sender.Send(DatagramPort.Message(localDeviceInfo), target); }
                catch (SocketException e) { Report(e); }
                await Task.Delay(PauseMilliseconds, stop).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            }
            sender.Close();
        });
    }

    public static void UdpServer_Receive(int udpPort, string localDeviceInfo)
    {
        void Heard(byte[] bytes, IPEndPoint sender)
        {
            string text = Encoding.UTF8.GetString(bytes, 0, Math.Min(bytes.Length, LongestAnnouncement));
            var device = new DeviceInfo(sender.ToString() != localEpStr, localDeviceInfo, localEpStr, text, sender);
            callback?.Invoke(device);
        }

        // Broadcasts reach only a socket that is bound to all addresses.
        var receiver = new DatagramPort(udpPort, IsOpen ? IPAddress.Any : IPAddress.Loopback);
        run.Token.Register(receiver.Close);
        receiver.Receive(null, Heard, Report, Report);
    }

    static void Report(Exception e) => CLog.Ex(tag, "错误..", e);
}
