using System.Net;
using System.Net.Sockets;
using System.Text;
using CSUtils;

namespace CSWeb;

/// <summary>Asks a server for a path as a browser would, but inside a T2L4 frame, and logs the answer.</summary>
public sealed class CWebReq : TcpProbe
{
    const string tag = "CWebReq", Scheme = "http://";
    const int DefaultPort = 8080;

    /// <param name="_interfac">The path, with its leading slash.</param>
    public sealed record CParameter(string ip, int port, string _interfac, int waitTimeout = 2000);

    public readonly CParameter parameter;

    public CWebReq(CParameter parameter) : base(tag)
    {
        this.parameter = parameter;
        Connect(parameter.ip, parameter.port, parameter.waitTimeout, SendHttp);
    }

    /// <summary>"http://host:port/path". Returns at once.</summary>
    public static void Send(string url)
    {
        if (URLParsing(url, out string ip, out int port, out string path)) return;
        new Thread(() => _ = new CWebReq(new CParameter(ip, port, path))) { IsBackground = true, Name = tag }.Start();
    }

    /// <summary>True when the address is rejected: it needs a port and a path.</summary>
    public static bool URLParsing(string url, out string ip, out int port, out string _interface)
    {
        (ip, port, _interface) = ("", DefaultPort, "");
        if (!url.StartsWith(Scheme, StringComparison.Ordinal) || url.StartsWith(Scheme + "/", StringComparison.Ordinal))
        {
            CLog.E(tag, "错误的url....不是http开头...." + url);
            return true;
        }
        string rest = url[Scheme.Length..];
        int colon = rest.IndexOf(':'), slash = rest.IndexOf('/');
        if (colon < 0 || slash < colon) return true;

        if (ushort.TryParse(rest[(colon + 1)..slash], out ushort named)) port = named;
        _interface = rest[slash..];
        ip = Resolve(rest[..colon]);
        return false;
    }

    public static void GetIp(string url, out string ip) => ip = Resolve(new Uri(url).DnsSafeHost);

    /// <summary>The connection is IPv4, so only such an address helps. The name itself when there is none.</summary>
    static string Resolve(string host)
    {
        try
        {
            if (Dns.GetHostAddresses(host, AddressFamily.InterNetwork) is not [IPAddress first, ..]) return host;
            CLog.i(tag, $"域名解析....0.....{first}/{host}");
            return first.ToString();
        }
        catch (Exception e) when (e is SocketException or ArgumentException)
        {
            CLog.Ee(tag, "域名解析 错误", e);
            return host;
        }
    }

    public void SendHttp()
    {
        string request = $"GET {WebUtility.UrlEncode(parameter._interfac)} HTTP/1.1\r\n"
            + $"Host: {parameter.ip}:{parameter.port}\r\n"
            + "Connection: keep-alive\r\n"
            + "Upgrade-Insecure-Requests: 1\r\n"
            + "User-Agent: Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 (KHTML, like Gecko) "
            + "Chrome/102.0.0.0 Safari/537.36\r\n"
            + "Accept: text/html,application/xhtml+xml,application/xml;q=0.9,image/avif,image/webp,image/apng,*/*;q=0.8,"
            + "application/signed-exchange;v=b3;q=0.9\r\n"
            + "Accept-Encoding: gzip, deflate\r\n"
            + "Accept-Language: zh-CN,zh;q=0.9\r\n\n";
        CLog.i(tag, "发送消息..........\n" + request);
        SendMessage(request);
    }

    public bool SendMessage(string msg) => _SendMessage(CBytes.MessageSerialize(msg));
    public bool SendMessage(byte[] bytes) => _SendMessage(CBytes.Framed(bytes));

    private protected override void Received(byte[] bytes, int count) =>
        CLog.E(tag, "收到消息......................\n" + Encoding.UTF8.GetString(bytes, 0, count));

    private protected override void ReadingEnded(Exception error)
    {
        if (error == null) CLog.E(tag, "玩家>...." + parameter.ip + "....离开....信息长度没有超过2");
        else CLog.Ee(tag, "链接中断4992 ", error);
    }
}
