using CSUtils;

namespace CS_LogCatServer;

/// <summary>A second, smaller reader of console commands for the log server.</summary>
public sealed class Command
{
    const string tag = "CS_LogCatServer.Command";
    const string help = "\n------------help---------------------------------\n\nfind 查询\n   -458    //458是要查询的消息Id   \n\n"
        + "clear 清空屏幕\n\n------------help----------------------------------\n";

    public void S_Input(string input)
    {
        switch (input)
        {
            case "find":
                CLog.i(tag, "请输入消息ID");
                CLog.i(tag, "您输入的消息ID==" + Console.ReadLine());
                break;
            case "clear":
                if (!Console.IsOutputRedirected) Console.Clear();
                break;
            default:
                CLog.i(tag, "\n你输入的命令 " + input + " 不存在   \n " + help);
                break;
        }
    }
}
