namespace CServer;

/// <summary>The console entry of the peer test server: checks the database once, then stays.</summary>
public static class Test_P2PServer
{
    /// <summary>Through which <see cref="C_Udp管理器"/> answers; made by whoever wants that.</summary>
    public static CUdpClient o_Udp;

    public static void __Main(Dictionary<string, object> paraDic)
    {
        CMySql.S_Find();
        if (CSUtils.CSConfig.isStage3d) return;
        while (Console.Read() >= 0) { }
    }
}
