namespace CSUtils;

/// <summary>The foundation's commands. Their tools live further up and install themselves here.</summary>
public static class RegisterCmd_CSUtils
{
    public static Action<Dictionary<string, object>> errorStatistics, logServer, md5List, p2pTest, startWebServer, closeWebServer;

    public static void Register()
    {
        Add(() => errorStatistics, "错误日志统计", "CLogCatErrorCalc");
        Add(() => logServer, "CLogCatServer");
        Add(() => md5List, "生成上传md5列表", "CreatAssetsMd5List");
        Add(() => p2pTest, "Test_P2PServer");
        Add(() => startWebServer, "启动web服务", "StartupWebListener");
        Add(() => closeWebServer, "关闭web服务", "CloseCWebListener");
    }

    static void Add(Func<Action<Dictionary<string, object>>> tool, params string[] names) => Command.Register(arguments =>
    {
        if (tool() is { } run) run(arguments);
        else CLog.E("Command", names[0] + ": this tool is not part of the program");
    }, names);
}
