using System.Net;
using System.Net.Sockets;
using System.Text;
using CSUtils;

namespace CSWeb;

/// <summary>Asks a content server for the configuration template over plain TCP, and logs the answer as it comes.</summary>
public sealed class Test_HttpReq() : TcpProbe(tag)
{
    const string tag = "Test_HttpReq", Rule = "++++++++++++++++++++++++\n";
    const int ConnectMilliseconds = 2000;

    public static void HttpReq(string domainName, int port)
    {
        string ip = Dns.GetHostAddresses(domainName, AddressFamily.InterNetwork)[0].ToString();
        new Thread(() => new Test_HttpReq().TcpConnect(ip, port)) { IsBackground = true }.Start();
    }

    public void TcpConnect(string ip, int port) => Connect(ip, port, ConnectMilliseconds, () => SendHttp(ip, port));

    public void SendHttp(string ip, int port) => SendMessage(
        "GET /ABs/AppConfig_模版.txt HTTP/1.1\r\n"
        + $"Host: {ip}:{port}\r\n"
        + "Upgrade-Insecure-Requests: 1\r\n"
        + "Accept: text/html,application/xhtml+xml,application/xml;q=0.9,*/*;q=0.8\r\n"
        + "User-Agent: Mozilla/5.0 (iPad; CPU OS 12_5_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) "
        + "Version/12.1.2 Mobile/15E148 Safari/604.1\r\n"
        + "Accept-Language: zh-cn\r\n"
        + "Accept-Encoding: gzip, deflate\r\n"
        + "Connection: keep-alive\r\n\r\n");

    public bool SendMessage(string msg)
    {
        CLog.i(tag, "Tcp发送__\n" + msg);
        return SendMessage(Encoding.UTF8.GetBytes(msg));
    }

    public bool SendMessage(byte[] bytes) => _SendMessage(bytes);

    private protected override void Received(byte[] bytes, int count) =>
        CLog.E(tag, "接收消息" + Rule + Encoding.UTF8.GetString(bytes, 0, count) + Rule + "\n");

    private protected override void ReadingEnded(Exception error)
    {
        if (error == null) CLog.E(tag, "玩家>离开....信息长度=0");
        else CLog.Ex(tag, "链接中断ww ", error);
    }
}
