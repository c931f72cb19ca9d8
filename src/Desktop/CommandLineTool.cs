using System.Runtime.InteropServices;
using CSUtils;

namespace Desktop;

/// <summary>Runs one developer command as a console program: no window, no frames, and the log on the terminal.</summary>
sealed class CommandLineTool : ILog
{
    bool hasFailed;

    /// <summary>The command's name, then its arguments, which also count as settings. The exit code.</summary>
    public static int Run(string[] arguments)
    {
        var console = new CommandLineTool();
        CLog.Init(console);
        RegisterCmd_CSUtils.Register();
        if (Command.GetCmd_ParaArr(arguments, 1, out List<string> parts)) return 2;
        foreach ((string key, string value) in FieldGet_Dictionary.ToDic(parts, 1)) CSConfig.RegisterData(key, value);

        // Servers are ended from outside, with log lines still waiting.
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, _ => CLogTxtSave.SaveAllLogData());
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, _ => CLogTxtSave.SaveAllLogData());
        return Command._Invoke(parts) && !console.hasFailed ? 0 : 1;
    }

    public void _SLog(byte type, string tag, string time, string log, LogStack stackTrace, string colorStr)
    {
        // Commands also tell at the level of plain errors where they have put their files.
        bool isFault = type is TLogType.Exception or TLogType.ExceptionError;
        hasFailed |= isFault;
        (isFault || type == TLogType.Error ? Console.Error : Console.Out).WriteLine($"{tag}.....{CString.GetLogColor(log, out _)}");
    }
}
