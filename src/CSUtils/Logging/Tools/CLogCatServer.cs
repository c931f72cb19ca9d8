using System.Text;
using CServer;
using CSUtils;

namespace CS_LogCatServer;

/// <summary>
/// Receives what devices push: prints each line and keeps it in log pages, in a folder for each device below
/// "logRootDir" (the current folder unless given).
/// </summary>
public static class CLogCatServer
{
    const string tag = "CLogCatServer";
    const int LongestFolderName = 80;

    public static void __Main(Dictionary<string, object> paraDic)
    {
        var template = new CClient("模板", FieldGet_DictionarySO.GetStr(paraDic, "logRootDir", Environment.CurrentDirectory));
        CTcpServerL3.StartListenerIpV4(FieldGet_DictionarySO.GetInt(paraDic, "port", LogFrames.Port), template);
        CLog.i(tag, "LogCat Server____________________");
        CSConsole.WhileCmd();
    }

    public sealed class CClient : CTcpClientL3.C2t4lLogic
    {
        readonly string logRoot;
        CLogTxtSave localLog;
        string deviceName;

        public CClient(string callLog, string logRoot)
        {
            this.logRoot = logRoot;
            CLog.i(tag, "创建log对象....." + callLog);
        }

        public override CTcpClientL3.C2t4lLogic GetNewObj(string callLog) => new CClient(callLog, logRoot);

        public override void _TcpMessageHandle(byte[] payload)
        {
            string text = Encoding.UTF8.GetString(payload.AsSpan(2));
            string[] fields = text.Split(LogFrames.split01);
            switch (payload[0])
            {
                case LogFrames.Hello:
                    Greet(text);
                    break;
                case LogFrames.Line when fields.Length >= 5:
                    // The separator is not escaped; where there are too many, the others belong to the line's text.
                    _5_Log(payload[1], fields[0], fields[1], string.Join(LogFrames.split01, fields[2..^2]), fields[^2], fields[^1]);
                    break;
                case LogFrames.OldLine when fields.Length >= 4:
                    _5_Log(payload[1], "stage", fields[2], fields[0], fields[1], fields[3]);
                    break;
                case LogFrames.Line or LogFrames.OldLine:
                    throw new InvalidDataException($"A log line has only {fields.Length} fields");
            }
        }

        void Greet(string device)
        {
            if (localLog != null && device == deviceName) return;
            Close();
            deviceName = device;
            Print($"\n\n连接成功...........{device}....\n\n", ConsoleColor.White);

            string folder = SafePath.Name(device[..Math.Min(device.Length, LongestFolderName)]).Trim('.', ' ');
            localLog = CLogTxtSave.OpenSeries(SafePath.In(logRoot, (folder == "" ? "_" : folder) + "/log"));
        }

        void _5_Log(byte kind, string tag, string time, string log, string stackTrace, string colorStr)
        {
            Print(log, kind == TLogType.Error ? ConsoleColor.Red : ConsoleColor.White);
            if (localLog != null)
            {
                localLog.AddForeign(kind, tag, time, log, stackTrace, colorStr);
                return;
            }
            o_tcp.SendMessageObs(LogFrames.Hello, LogFrames.Hello, "获取设备信息");
            Console.WriteLine("连接对象已经被销毁.....................localLog==null.");
        }

        public override void Close()
        {
            localLog?.Clear(true);
            localLog = null;
        }

        static void Print(string text, ConsoleColor color)
        {
            if (Console.ForegroundColor != color) Console.ForegroundColor = color;
            // A peer does not get to steer the terminal.
            Console.WriteLine(string.Concat(text.Where(c => c is '\n' or '\t' || !char.IsControl(c))));
        }
    }
}
