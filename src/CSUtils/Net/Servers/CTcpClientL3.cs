using System.Net;
using System.Net.Sockets;
using System.Text;
using CSUtils;

namespace CServer;

/// <summary>One accepted connection of <see cref="CTcpServerL3"/>, with a handler of its own.</summary>
public sealed class CTcpClientL3
{
    const string tag = "CS.TcpClientL3";

    /// <summary>
    /// Handles one connection; the server is given one as a template. Its calls never overlap, but handlers of different
    /// connections run side by side.
    /// </summary>
    public abstract class C2t4lLogic
    {
        /// <summary>The text of the last payload, without module and type, unless a subclass handles payloads itself.</summary>
        public string msg;

        public CTcpClientL3 o_tcp { get; private set; }

        public abstract C2t4lLogic GetNewObj(string callLog);
        public virtual void _TcpMessageHandle(byte[] payload) => TcpMessageHandle(payload);
        public virtual void TcpMessageHandle(byte[] payload) => msg = Encoding.UTF8.GetString(payload.AsSpan(Math.Min(2, payload.Length)));
        public virtual void Close() { }

        public C2t4lLogic Clone(CTcpClientL3 tcp, string callLog)
        {
            CLog.i("", "\n\n\n");
            C2t4lLogic logic = GetNewObj(callLog);
            logic.o_tcp = tcp;
            return logic;
        }
    }

    readonly SocketLink link;
    readonly C2t4lLogic logicCode;

    public CTcpClientL3(TcpClient tcp, C2t4lLogic logic)
    {
        var peer = (IPEndPoint)tcp.Client.RemoteEndPoint;
        CLog.i(tag, $"客户端连接成功 _.......{peer}");
        link = new SocketLink(tcp);
        remoteAddressIp = peer.Address.ToString();
        remotePort = (ushort)peer.Port;
        logicCode = logic.Clone(this, $"Tcp客户端.....{peer}....已经连接到服务器_______");
        link.ReadFrames(logicCode._TcpMessageHandle, e => CLog.Ee(tag, "消息处理出错42", e), ReadingEnded);
    }

    public TcpClient tcpClient => link.Client;
    public string remoteAddressIp { get; }
    public ushort remotePort { get; }

    void ReadingEnded(Exception error)
    {
        if (error != null) CLog.Ee(tag, "玩家>" + remoteAddressIp + "  离开", error);
        Close(error == null ? "信息长度没有超过2" : "接收消息出错");
    }

    public void SendMessageObs(byte moduleType, byte msgType, string msg) =>
        _SendMessage(CBytes.MessageSerialize(moduleType, msgType, msg));
    public void SendMessageObs(byte moduleType, byte msgType, byte[] bytes) =>
        _SendMessage(CBytes.MessageSerialize(moduleType, msgType, bytes));
    public bool SendMessage(string msg) => _SendMessage(CBytes.MessageSerialize(msg));
    public bool SendMessage(byte[] bytes) => _SendMessage(CBytes.MessageSerialize([bytes]));

    bool _SendMessage(byte[] data)
    {
        if (!link.IsConnected)
        {
            CLog.E(tag, "消息发送失败...tcp连接已经断开._____" + remoteAddressIp + "_____" + CBytes.ToStr(data, 10));
            return false;
        }
        link.Write(data);
        return true;
    }

    public void Close(string errorLog)
    {
        if (!link.Close()) return;
        CLog.i(tag, "." + remoteAddressIp + ".===========o_通信对象.Close();================" + errorLog);
        try { logicCode.Close(); }
        catch (Exception e) { CLog.Ee(tag, "关闭player逻辑错误", e); }
    }
}
