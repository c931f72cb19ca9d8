namespace CSUtils;

/// <summary>The foundation's developer commands.</summary>
public static class RegisterCmd_CSUtils
{
    public static void Register()
    {
        Command.Register(CLogCatTools.CLogCatTools_CSMain.__Main, "错误日志统计", "CLogCatErrorCalc");
        Command.Register(CS_LogCatServer.CLogCatServer.__Main, "CLogCatServer");
        Command.Register(AssetsUpdateTools.FileMd5Util.___GenFileMd5List, "生成上传md5列表", "CreatAssetsMd5List");
        Command.Register(CServer.Test_P2PServer.__Main, "Test_P2PServer");
        Command.Register(CSWeb.CWebServer.__StartupWebListener, "启动web服务", "StartupWebListener");
        Command.Register(CSWeb.CWebServer.CloseCWebListener, "关闭web服务", "CloseCWebListener");
    }
}
