using System.Text;

namespace CSUtils;

/// <summary>
/// Keeps the log on disk as a series of HTML pages of 4000 entries, the newest 100 files of all runs. Who logs only puts
/// the entry into a list; a thread of its own renders and writes.
/// </summary>
public sealed class CLogTxtSave
{
    public const int maxLogNumberLimit = 4000;
    const int batch = 300;

    public static string saveRootDir { get; private set; } = "";
    public static string currLogFilePath { get; private set; } = "";
    public static string titleTag { get; private set; } = "log";
    /// <summary>Write each entry as it comes, or wait until 300 have gathered.</summary>
    public static bool isRealtimeSave { get; private set; } = true;

    static string titleName = "", nowFileName = "";
    static bool isThreadSplitSave;
    static int managedThreadId;
    static readonly Dictionary<string, CLogTxtSave> threadName_logSaveObjDic = [];
    static CLogTxtSave _instance;
    static readonly SemaphoreSlim work = new(0);
    static Thread writing;

    record struct MLog(byte msgType, uint msgIndex, string logStr, string moreLines, LogStack stackTrace, string time, string colorStr);

    readonly string currThreadName;
    /// <summary>Set for a series of its own, outside the process's log folder: its pages' path up to their number.</summary>
    readonly string ownSeries;
    readonly Lock waitingLock = new(), fileLock = new();
    List<MLog> logList = [], spare = [];
    uint logIndex, fileIndex;
    int currFileLogCount;
    bool isEnded;
    StreamWriter streamWriter;

    CLogTxtSave(string threadName, string ownSeries = null)
    {
        currThreadName = threadName;
        this.ownSeries = ownSeries;
        CreateNewLogFile();
    }

    public static void Init(string rootDir, string midDir, bool isRealtimeSave = false, string titleTag = "log")
    {
        managedThreadId = Environment.CurrentManagedThreadId;
        isThreadSplitSave = CSConfig.GetBool("CLogTxtSave_isThreadSplitSave");
        if (string.IsNullOrEmpty(rootDir)) rootDir = AppContext.BaseDirectory + "/logList";
        midDir = string.IsNullOrEmpty(midDir) ? "log" : string.Concat(midDir.Where(c => !"\\:?*\"<>".Contains(c)));
        saveRootDir = SafePath.Full(rootDir + "/" + midDir);
        CLogTxtSave.titleTag = titleTag;
        DateTime now = DateTime.Now;
        nowFileName = SeriesName(now);
        titleName = now.ToString("HH.mm.ss", System.Globalization.CultureInfo.InvariantCulture);
        CLogTxtSave.isRealtimeSave = isRealtimeSave;
        LimiteLogfileNumber();
    }

    static string SeriesName(DateTime start) => start.ToString("yyyy年MM月dd号/HH点mm分ss秒", System.Globalization.CultureInfo.InvariantCulture);

    /// <summary>Begins a series of pages in another folder, for somebody else's entries. <see cref="Clear"/> ends it.</summary>
    public static CLogTxtSave OpenSeries(string folder)
    {
        string series = folder + "/" + SeriesName(DateTime.Now);
        lock (threadName_logSaveObjDic)
        {
            // A device that comes back within the second must not write over its last page.
            string free = series;
            for (int i = 2; File.Exists(free + "-1.html"); i++) free = $"{series}({i})";
            return threadName_logSaveObjDic[free] = new CLogTxtSave("", free);
        }
    }

    /// <summary>An entry from another machine: nothing in it can become markup of the page.</summary>
    public void AddForeign(byte msgType, string tag, string currTime, string logStr, string stackTrace, string colorStr)
    {
        static string Plain(string text) => text.Replace("&", "&amp;").Replace("<", "&lt;");
        Add(msgType, Plain(tag), Plain(currTime), Plain(logStr), stackTrace, colorStr.All(char.IsAsciiHexDigit) ? colorStr : null);
    }

    public static void AddLog(byte msgType, string tag, string currTime, string logStr, LogStack stackTrace, string colorStr) =>
        GetThreadObj().Add(msgType, tag, currTime, logStr, stackTrace, colorStr);

    /// <summary>The writer for the calling thread: a shared one unless every thread has its own series of files.</summary>
    public static CLogTxtSave GetThreadObj()
    {
        if (!isThreadSplitSave && _instance is { } shared) return shared;
        string name = GetThreadName(Environment.CurrentManagedThreadId);
        lock (threadName_logSaveObjDic)
        {
            if (threadName_logSaveObjDic.TryGetValue(name, out CLogTxtSave writer)) return writer;
            threadName_logSaveObjDic[name] = writer = new CLogTxtSave(name);
            if (!isThreadSplitSave) _instance = writer;
            return writer;
        }
    }

    static string GetThreadName(int threadId) =>
        !isThreadSplitSave
            ? ""
            : "/" + (Thread.CurrentThread.Name ?? (threadId == managedThreadId ? "stageMain" : threadId.ToString()));

    static CLogTxtSave[] Writers { get { lock (threadName_logSaveObjDic) return [.. threadName_logSaveObjDic.Values]; } }

    public static void SaveAllLogData()
    {
        foreach (CLogTxtSave writer in Writers) writer._SaveLogData();
    }

    public static void ClearAll(bool isRemove = true)
    {
        foreach (CLogTxtSave writer in Writers)
        {
            try { writer.Clear(isRemove); }
            catch (IOException e) { Console.Error.WriteLine("The log page cannot be ended: " + e.Message); }
        }
    }

    /// <summary>Writes out what waits; with isRemove the next entry begins a new series.</summary>
    public void Clear(bool isRemove = true)
    {
        _SaveLogData();
        lock (fileLock)
        {
            // A series may be ended from two sides at once: by its connection and by the program.
            if (isEnded) return;
            isEnded = isRemove;
            streamWriter.Write('\n' + Environment.NewLine);
            streamWriter.Flush();
            if (isRemove) streamWriter.Dispose();
        }
        if (!isRemove) return;
        lock (threadName_logSaveObjDic)
        {
            threadName_logSaveObjDic.Remove(ownSeries ?? currThreadName);
            if (_instance == this) _instance = null;
        }
    }

    /// <summary>A path for a file that belongs beside the current page.</summary>
    public static string GetCurrNewFilePath(string fileName)
    {
        CLogTxtSave writer = GetThreadObj();
        return $"{saveRootDir}/{nowFileName}{writer.currThreadName}-{writer.fileIndex}_{Path.GetFileName(fileName)}";
    }

    /// <summary>Deletes all but the newest files, then the folders that are empty.</summary>
    public static void LimiteLogfileNumber(int limitNumber = 100)
    {
        var root = new DirectoryInfo(saveRootDir);
        if (saveRootDir == "" || !root.Exists) return;
        FileInfo[] files = root.GetFiles("*", SearchOption.AllDirectories);
        if (files.Length < limitNumber) return;
        foreach (FileInfo file in files.OrderByDescending(file => file.CreationTimeUtc)
            .ThenByDescending(file => file.FullName, StringComparer.Ordinal)
            .Skip(limitNumber))
            file.Delete();
        foreach (DirectoryInfo dir in root.GetDirectories("*", SearchOption.AllDirectories))
            if (!dir.EnumerateFileSystemInfos().Any()) dir.Delete();
    }

    /// <summary>Appends one entry in the form of the log pages.</summary>
    public static void _ToLogStr(
        byte kind, string time, string text, uint index, string stackTrace, string colorStr, StringBuilder page) =>
        LogPage.Append(new StringWriter(page), kind, time, text, index, null, stackTrace, colorStr);

    void Add(byte msgType, string tag, string currTime, string logStr, LogStack stackTrace, string colorStr)
    {
        // The page shows the first line; the others open with the stack.
        int lineEnd = logStr.IndexOf('\n');
        string moreLines = lineEnd > 0 ? logStr[lineEnd..] + "\n" : null;
        if (lineEnd > 0) logStr = logStr[..lineEnd];
        if (!string.IsNullOrEmpty(tag)) logStr = tag + "..........." + logStr;
        stackTrace = stackTrace.Keep();

        int waiting;
        lock (waitingLock)
        {
            logList.Add(new(msgType, ++logIndex, logStr, moreLines, stackTrace, currTime, colorStr));
            waiting = logList.Count;
        }
        // Once is enough to wake the writing thread: it takes everything that waits.
        if (isRealtimeSave && ownSeries == null ? waiting == 1 : waiting == batch + 1) Wake();
    }

    static void Wake()
    {
        if (writing == null
            && Interlocked.CompareExchange(
                ref writing, new Thread(WriteOut) { IsBackground = true, Name = "log pages" }, null) == null)
            writing.Start();
        work.Release();
    }

    static void WriteOut()
    {
        while (true)
        {
            work.Wait();
            foreach (CLogTxtSave writer in Writers)
            {
                // A full disk costs log lines, never the program.
                try { writer._SaveLogData(); }
                catch (Exception e) { Console.Error.WriteLine("The log page cannot be written: " + e.Message); }
            }
        }
    }

    void _SaveLogData()
    {
        lock (fileLock)
        {
            List<MLog> entries;
            lock (waitingLock)
            {
                entries = logList;
                if (entries.Count == 0 || isEnded) return;
                logList = spare;
            }
            try
            {
                foreach (MLog log in entries)
                {
                    if (currFileLogCount == maxLogNumberLimit)
                    {
                        streamWriter.Flush();
                        CreateNewLogFile();
                    }
                    currFileLogCount++;
                    LogPage.Append(streamWriter, log.msgType, log.time, log.logStr, log.msgIndex, log.moreLines, log.stackTrace,
                        log.colorStr);
                }
                streamWriter.Flush();
            }
            finally
            {
                entries.Clear();
                spare = entries;
            }
        }
    }

    void CreateNewLogFile()
    {
        currFileLogCount = 0;
        string path;
        // A writer that was forgotten and made anew must not write over the pages it had.
        do path = (ownSeries ?? $"{saveRootDir}/{nowFileName}{currThreadName}") + $"-{++fileIndex}.html";
        while (File.Exists(path));
        string start = ownSeries == null
            ? LogPage.Start(titleTag, currThreadName, nowFileName, fileIndex, titleName)
            : LogPage.Start("log", "", SeriesName(DateTime.Now), fileIndex, Path.GetFileName(ownSeries));
        // Without a label: a line about this file would ask for the writer that is just being made.
        CFile.WriteAllText(path, start, Encoding.UTF8, null);
        streamWriter?.Dispose();
        // Others may copy, pack or prune the page while it grows.
        streamWriter = new StreamWriter(
            new FileStream(path, FileMode.Append, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete),
            new UTF8Encoding(false),
            1 << 16);
        if (ownSeries == null) currLogFilePath = path;
    }
}
