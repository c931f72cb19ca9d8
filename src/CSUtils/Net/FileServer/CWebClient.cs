/*
 * Ties one accepted socket to one CWebClient_MsgHandle: the SocketLink passes each block it reads
 * to _ReceiveMsg, the handler gathers and answers the request, and SendMessage writes the answer
 * back. A single delayed call, keyed by tagStr, is the connection's deadline. It is set at the
 * start, moved by ExpectMore and CloseAfter, and removed by Close. The end of reading and an
 * expired deadline both lead to Close.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using CSUtils;

namespace CSWeb;

/// <summary>One connection to the file server. It carries one request.</summary>
public sealed class CWebClient
{
    const string tag = "CWebClient";
    const float LongestSilence = 30;

    readonly SocketLink link;
    readonly CWebClient_MsgHandle msgHanle;

    public CWebClient(TcpClient tcpClient)
    {
        link = new SocketLink(tcpClient);
        endPoint = (IPEndPoint)tcpClient.Client.RemoteEndPoint;
        tagStr = $"((client={tcpClient.GetHashCode()}/{endPoint}))";
        CLog.i(tag, "-------------------tcp建立新链接------------------" + tagStr);
        // The handler must exist before link.Read, whose callback uses it. The deadline also comes
        // first, so a peer that connects and stays silent is closed after 30 seconds.
        msgHanle = new CWebClient_MsgHandle(this);
        ExpectMore();
        link.Read(_ReceiveMsg, ReadingEnded);
    }

    public TcpClient tcpClient => link.Client;
    public bool isConnect => !link.IsClosed;
    public IPEndPoint endPoint { get; }
    /// <summary>Begins every log line of this connection.</summary>
    public string tagStr { get; }

    void _ReceiveMsg(byte[] bytes, int count)
    {
        try { msgHanle.HandleMsg(bytes, count); }
        catch (Exception e) { CLog.Ee(tag, tagStr + "............数据处理出错", e); }
        if (!isConnect) CLog.E(tag, tagStr + ".........不能接收消息..链接已经断开");
    }

    void ReadingEnded(Exception error)
    {
        if (error != null) CLog.Ee(tag, tagStr + ".........接收链接异常.....", error);
        Close(error == null ? "信息长度  msgLen==0" : "接收链接异常");
    }

    /// <summary>Gives the peer its time for the next bytes.</summary>
    internal void ExpectMore() => CloseAfter(LongestSilence, "等待超时");

    /// <summary>Takes the place of an earlier deadline.</summary>
    internal void CloseAfter(float seconds, string closeMsg) => CSWait.Delay(seconds, false, tagStr).onDelayCallback = _ => Close(closeMsg);

    public void SendMessage(string msg) => SendMessage(Encoding.UTF8.GetBytes(msg));

    public void SendMessage(byte[] bytes)
    {
        try
        {
            if (isConnect) link.Write(bytes);
            else CLog.E(tag, tagStr + "-----------------------------链接中断..无法发送---------------");
        }
        catch (Exception e) { CLog.Ee(tag, tagStr + "__发送出错", e); }
    }

    public void Close(string closeMsg)
    {
        // The deadline goes first, so it can't fire for a closed connection. link.Close tells
        // whether this call did the closing; a repeated Close only logs.
        CSWait.RemoveDelay(tagStr);
        if (link.Close()) CLog.E(tag, tagStr + "-==========o_通信对象.Close();================" + closeMsg);
        else CLog.i(tag, tagStr + "-==========o_通信对象.不用重复关闭;================" + closeMsg);
    }
}
