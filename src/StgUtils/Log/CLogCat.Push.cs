/*
 * Sends log entries to a log server over TCP. Push, called on whichever thread logs, puts a
 * finished frame into logList; a background thread for each connection empties the queue and
 * sends. Init schedules _ConnectTcpServer after a short delay, and the connection's callback
 * starts the sender. tcpConnect2T4L holds the current connection: a sender stops once it finds
 * another value there, and Clear sets it to null.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

// With the setting "isSendLog" every entry also goes to the log server at "sendLogIp", this machine unless given.
public sealed partial class CLogCat
{
    internal const string NoServer = "log日志服务器连接失败___如果需要上传log日志，请联系Tolvek 开启log日志服务器--并重启游戏";
    const int MostQueued = 400, MostRetries = 4, IdleMilliseconds = 20;
    /// <summary>By then the settings are read.</summary>
    const float ConnectDelay = 0.2f;

    readonly Queue<byte[]> logList = new();
    volatile CTcpConnectT2L4 tcpConnect2T4L;
    int connectCount;

    void Push(byte type, string tag, string time, string log, LogStack stackTrace, string colorStr)
    {
        byte[] frame = LogFrames.Of(type, tag, time, log, stackTrace.Text, colorStr);
        lock (logList)
        {
            logList.Enqueue(frame);
            // The 401st frame pushes out the oldest, so without a server the queue holds the
            // latest 400.
            if (logList.Count > MostQueued) logList.Dequeue();
        }
    }

    void _ConnectTcpServer(bool isSendLog)
    {
        parameter.isSendLog = AppConfig.GetBool("isSendLog", isSendLog);
        parameter.ipV4 = AppConfig.GetStr("sendLogIp", parameter.ipV4);
        if (Platform.Network != NetworkKind.Local) return;

        // A learner's console stays quiet.
        const string OnWiFi = "当前设备网络==WiFi， WiFi环境下默认上传log日志到log日志服务器---";
        // What goes to the engine's console comes back through OnEngineLog, which stores it; the
        // other branch stores the line directly and leaves the console out.
        if (parameter.isSendLog) Platform.Log(LogKind.Warning, OnWiFi);
        else _SendLog(TLogType.Warning, "", null, OnWiFi, "", null);
        StartConnect();
    }

    /// <summary>Four more attempts follow failed and lost connections, then none.</summary>
    public void StartConnect()
    {
        if (!parameter.isSendLog) return;
        connectCount = 0;
        CTcpConnectT2L4.BeginConnect(new(parameter.ipV4, (ushort)AppConfig.GetInt("sendLogPort", LogFrames.Port), false)
        {
            onConnectResultCallBack = _ConnectResultCallBack,
            onTcpMessageHandleEvent = _TcpMessageHandleEvent,
        });
    }

    void _ConnectResultCallBack(CTcpConnectT2L4 connection, CTcpConnectT2L4.CParameter para)
    {
        // Has to be set before the hello, which reads it, and before the thread starts, whose loop
        // would end at once on another value.
        tcpConnect2T4L = connection;
        if (connection == null)
        {
            Platform.Log(LogKind.Warning, NoServer);
            // The first attempt and four retries make five; success does not reset the count,
            // StartConnect does.
            if (++connectCount <= MostRetries) CTcpConnectT2L4.BeginConnect(para);
            return;
        }
        SayHello();
        new Thread(() => _TcpThreadEvent(connection)) { IsBackground = true, Name = "log push" }.Start();
    }

    void _TcpMessageHandleEvent(byte[] payload)
    {
        if (payload is [LogFrames.Hello, LogFrames.Hello, ..]) SayHello();
    }

    void SayHello()
    {
        // A connection that has broken shows itself to the sender.
        try { tcpConnect2T4L?.SendMessageObs(LogFrames.Hello, LogFrames.Hello, deviceInfo); }
        catch (Exception e) when (e is IOException or InvalidOperationException) { }
    }

    void _TcpThreadEvent(CTcpConnectT2L4 connection)
    {
        while (tcpConnect2T4L == connection)
        {
            byte[][] frames;
            lock (logList)
            {
                // Taking a copy under the lock and sending outside it keeps threads that log from
                // waiting on the network.
                frames = [.. logList];
                logList.Clear();
            }
            foreach (byte[] frame in frames)
            {
                try
                {
                    if (!connection.SendMessage(frame)) return;
                }
                catch (Exception e) when (e is IOException or InvalidOperationException) { Platform.Log(LogKind.Error, "→logCat发送出错...."); }
            }
            // Sleeps only after finding the queue empty, so a backlog goes out without pauses.
            if (frames.Length == 0) Thread.Sleep(IdleMilliseconds);
        }
    }
}
