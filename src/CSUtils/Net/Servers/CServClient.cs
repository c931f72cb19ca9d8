using CSUtils;

namespace CServer;

/// <summary>The smallest handler of a <see cref="CTcpClient"/>: it says that something came.</summary>
public class CServClient : CTcpClient.CLogic
{
    public override void _MessageHandle(byte[] payload) => CLog.i("CS_p2p测试.C_Serv客户端", "收到消息_");
}
