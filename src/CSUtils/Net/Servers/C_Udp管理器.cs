using System.Net;

namespace CServer;

/// <summary>Tells a peer the address and port under which it was seen, tagged with its own message type.</summary>
public static class C_Udp管理器
{
    /// <summary>Answers through the peer test server's endpoint, once somebody has given it one.</summary>
    public static void S_接口_消息处理(byte[] zData, IPEndPoint z地址)
    {
        if (zData.Length > 0) Test_P2PServer.o_Udp?.S_发送消息(zData[0], z地址.ToString(), z地址);
    }
}
