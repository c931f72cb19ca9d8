using CSUtils;

namespace CS_LogCatServer;

/// <summary>The log server's console.</summary>
public static class CSConsole
{
    const string tag = "CSConsole";
    const string cmdTag = "\n----------------------------------------------------------------\nlog save   保存本地log\n"
        + "---------------------------------------------------------------------\n";

    /// <summary>Does not return, except inside the app, which has no console.</summary>
    public static void WhileCmd()
    {
        if (CSConfig.isStage3d) return;
        while (Console.ReadLine() is { } line) Run(line);
        // Started without a keyboard, the server still has to serve.
        Thread.Sleep(Timeout.Infinite);
    }

    public static void Run(string line)
    {
        string command = string.Join(",_", line.Trim().ToLowerInvariant().Split([' ', '_'], StringSplitOptions.RemoveEmptyEntries));
        CLog.i(tag, CString.SetLogColor("-----执行输入命令-----------", "ff0066"));
        if (command == "log,_save") CLogTxtSave.SaveAllLogData();
        else if (command is "h" or "help") Console.WriteLine(cmdTag);
    }
}
