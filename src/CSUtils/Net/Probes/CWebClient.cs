using System.Net;
using System.Net.Sockets;
using System.Text;
using CSUtils;

namespace CServer;

/// <summary>A test server's connection: logs the bytes of every read and answers each with the same text.</summary>
public sealed class CWebClient
{
    const string tag = "CWebClient", Answer = "dddddddddddddddddddddddddddddd";

    /// <summary>The caller's state for one connection; each gets a copy of the one that is given.</summary>
    public class CLogic : ICloneable
    {
        public CWebClient m_webClient;

        public virtual object Clone() => MemberwiseClone();
        public virtual CLogic GetNewObj() => (CLogic)MemberwiseClone();
        public virtual void _MessageHandle(ushort z消息类型, string msg, byte[] zData) => CLog.i(tag, $"拷贝失败____TCP——收到--{z消息类型}_____{msg}");

        public virtual void Close()
        {
            m_webClient?.Close();
            m_webClient = null;
        }

        public CLogic GetNewObj(CWebClient webClient)
        {
            CLogic copy = GetNewObj();
            copy.m_webClient = webClient;
            return copy;
        }
    }

    readonly SocketLink link;

    public readonly EndPoint m_remoteEndPoint;
    public readonly CLogic m_login;

    public CWebClient(TcpClient tcpClient, CLogic logicCode)
    {
        link = new SocketLink(tcpClient);
        m_remoteEndPoint = tcpClient.Client.RemoteEndPoint;
        m_login = logicCode.GetNewObj(this);
        CLog.i(tag, m_remoteEndPoint + PeerLog.Accepted);
        link.Read(_ReceiveMessage, ReadingEnded);
    }

    public TcpClient m_tcpClient => link.Client;

    /// <summary>Null when the port cannot be had.</summary>
    public static Acceptor StartListener(int port, CLogic logicCode) =>
        CTcpClient.Listen(tag, port, client => _ = new CWebClient(client, logicCode), e => CLog.Ee(tag, "端口出错uuu", e));

    void _ReceiveMessage(byte[] bytes, int count)
    {
        try
        {
            CLog.i(tag, $"收到消息__{count}......_{string.Join('_', bytes.Take(count))}");
            SendMessage(Answer);
        }
        catch (Exception e) { CLog.Ee(tag, "消息处理出错4244: ", e); }
    }

    void ReadingEnded(Exception error)
    {
        if (error == null) CLog.i(tag, "信息长度没有超过2");
        else CLog.Ee(tag, "接收链接异常", error);
        link.Close();
    }

    public void SendMessage(string msg)
    {
        CLog.i(tag, "==>>Tcp发送_____" + m_remoteEndPoint + "___" + msg);
        SendMessage(Encoding.UTF8.GetBytes(msg));
    }

    public void SendMessage(byte[] data)
    {
        try
        {
            if (link.IsClosed) CLog.i(tag, PeerLog.NotConnected);
            else link.Write(data);
        }
        catch (Exception e) { CLog.Ee(tag, "发送出错", e); }
    }

    public void Close()
    {
        CLog.i(tag, PeerLog.Closing);
        link.Close();
    }
}
