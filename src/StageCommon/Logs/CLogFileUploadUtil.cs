using System.Collections;
using System.Globalization;
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>
/// Takes this version's log pages and the crash logs off the device. A mark in the preferences stays until a batch has
/// gone through completely, and is looked at every half minute. Main thread only.
/// </summary>
public static class CLogFileUploadUtil
{
    const string tag = "CLogFileUploadUtil";
    const string chtml = ".html", zip = ".zip", tempHTM = ".temp.HTM";
    const string cstartup_isUploadLogFile = "__startup_isUploadLogFile__";
    const float WatchInterval = 30, SnapshotInterval = 25, LongAgo = -100;
    /// <summary>What still fails after these waits for the watcher.</summary>
    const int MostRetries = 3;
    const int LongestPlainId = 6, IdFolderLength = 4;

    static readonly int[] uploadPath = [1, 4, 2, 3];

    public sealed class UpFile
    {
        public static readonly Dictionary<string, UpFile> upFileDic = [];

        public readonly string localPath, remotePath;

        public UpFile(string localPath, string remotePath)
        {
            this.localPath = localPath;
            this.remotePath = remotePath;
            upFileDic[localPath] = this;
        }
    }

    /// <summary>Installed by the app.</summary>
    public static class CParameter
    {
        /// <summary>Empty while nobody is logged in.</summary>
        public static Func<string> onGetUserId;
        /// <summary>Reports each file once with its local path, later and on the main thread.</summary>
        public static Action<UpFile[], Action<bool, string>> onUploadToCDN;
        public static Func<string, bool> onIsUploading;
        /// <summary>Puts a zip of all logs into the log folder.</summary>
        public static Action onUploadLogFileZip;
    }

    public static bool isShowToast;

    static readonly List<UpFile> isUploadFailList = [];
    /// <summary>By name and not by count: a batch may begin while files of the one before are still on their way.</summary>
    static readonly HashSet<string> unreported = [];
    static int currFileUploadCount, retries;
    static string currLogFilePath, lastCurrLogFilePath;
    static double currLogFilePathLastUpTime = LongAgo;

    static string LogFolder => CLogCat.GetInstance().logCurrSaveDir;

    static void Forget()
    {
        CParameter.onGetUserId = null;
        CParameter.onUploadToCDN = null;
        CParameter.onIsUploading = null;
        CParameter.onUploadLogFileZip = null;
        UpFile.upFileDic.Clear();
        isUploadFailList.Clear();
        unreported.Clear();
        isShowToast = false;
        currFileUploadCount = retries = 0;
        currLogFilePath = lastCurrLogFilePath = null;
        currLogFilePathLastUpTime = LongAgo;
    }

    static CLogFileUploadUtil() => FrameLoop.Beginning += Forget;

    public static void Init()
    {
        CMono.mono.StartRoutine(Watch());
        ListenerScreenFingerPos.AddEvent("上传log文件", AskToUpload);

        string crashes = LogFolder + "/crash_log";
        if (Directory.Exists(crashes) && CFile.GetFiles(crashes, null, false).Count > 0) UploadLogFile(true, false);
        else CheckUploadLogFile();
    }

    static IEnumerator Watch()
    {
        while (true)
        {
            yield return Wait.Seconds(WatchInterval);
            CheckUploadLogFile();
        }
    }

    static void AskToUpload(int[] corners, string path)
    {
        if (!corners.AsSpan().StartsWith(uploadPath)) return;

        Vector2Int ui = CCanvas.uiScreenSizeInt;
        Vector3 ratio = CCanvas.uiScreenRatio;
        string title = $"上传log文件 ({Platform.ScreenWidth}X{Platform.ScreenHeight})/({ui.x}, {ui.y})";
        string ratioText = string.Create(CultureInfo.InvariantCulture, $"({ratio.x:0.000}, {ratio.y:0.000}, {ratio.z:0.000})");
        string message = $"打包信息={BuildInfo.buildTime}\n{path}\nUI比例={ratioText}({CCanvas.m_screenMax}X{CCanvas.m_screenMin})";
        // The title fits on its line.
        SystemTipsUI.TipsView_SetFontSize(28, 32);
        SystemTipsUI.TipsView2(title, message, isYes =>
        {
            if (isYes) UploadLogFile(true, true);
        });
    }

    public static void CheckUploadLogFile()
    {
        if (Preferences.GetInt(CLogCat.cIsUploadLogFile) == 1) UploadLogFile(false, false);
    }

    /// <summary>The switch of the start-up answer. Turning on uploads once; a stored "on" uploads when the field is missing.</summary>
    public static void StartupApp_IsUploadLogFile(string isUploadLogFileStr)
    {
        bool wasOn = Preferences.GetInt(cstartup_isUploadLogFile) == 1;
        if (string.IsNullOrEmpty(isUploadLogFileStr))
        {
            if (wasOn) UploadLogFile(false, false);
            return;
        }
        bool isOn = FieldGet_Dictionary.ToBool(isUploadLogFileStr);
        if (isOn == wasOn) return;

        Preferences.Set(cstartup_isUploadLogFile, isOn ? 1 : 0);
        if (isOn) UploadLogFile(false, false);
    }

    public static void UploadLogFile(bool isShowToast = false, bool isUploadLogFileZip = false)
    {
        CLogFileUploadUtil.isShowToast = isShowToast;
        Preferences.Set(CLogCat.cIsUploadLogFile, 1);
        try
        {
            string remoteRoot = RemoteRoot(CParameter.onGetUserId?.Invoke());
            TakeSnapshot();
            if (isUploadLogFileZip) AddZip();
            UpFile[] batch = MakeBatch(remoteRoot);
            if (batch.Length == 0) return;

            retries = 0;
            unreported.RemoveWhere(path => !IsUploading(path));
            Send(batch);
        }
        catch (Exception e)
        {
            CLog.Ee(tag, "上传log出错....", e);
            if (isShowToast) SystemTipsUI.Toast("日志上传失败");
        }
    }

    static string RemoteRoot(string id)
    {
        string root = $"{Platform.ProductName}/logList{Platform.AppVersion}_{BuildInfo._buildDate}";
        if (string.IsNullOrEmpty(id)) return $"{root}/null/{Platform.DeviceModel}/{Platform.DeviceName}";

        string user = id.Length > LongestPlainId ? id[..IdFolderLength] + "/" + id : id;
        return $"{root}/{user}/{Platform.DeviceModel}__{Platform.DeviceName}";
    }

    /// <summary>The page that is being written goes up as a copy.</summary>
    static void TakeSnapshot()
    {
        if (Time.RealNow - currLogFilePathLastUpTime <= SnapshotInterval) return;

        currLogFilePathLastUpTime = Time.RealNow;
        CLogTxtSave.SaveAllLogData();
        currLogFilePath = CLogCat.GetInstance().currLogFilePath;
        if (currLogFilePath.EndsWith(chtml)) CFile.CopyFile(currLogFilePath, currLogFilePath[..^chtml.Length] + tempHTM);
    }

    static void AddZip()
    {
        try { CParameter.onUploadLogFileZip?.Invoke(); }
        catch (Exception e) { CLog.Ee(tag, "上传压缩包错误", e); }
    }

    static UpFile[] MakeBatch(string remoteRoot)
    {
        List<string> paths = CFile.GetFiles(LogFolder, null, false);
        if (paths.Count == 0)
        {
            CLog.E(tag, "不用上传.1......pathArr.Length == 0");
            return [];
        }
        if (currLogFilePath != lastCurrLogFilePath) currFileUploadCount = 0;
        lastCurrLogFilePath = currLogFilePath;

        // Only below the log folder: the data folder itself may well lie in a hidden one.
        string Relative(string path) => path[LogFolder.Length..];
        string growing = CLogCat.GetInstance().currLogFilePath;
        paths.RemoveAll(path => path == currLogFilePath || path == growing || Relative(path).Contains("/."));
        AddCrashLogs(paths);

        List<UpFile> batch = [];
        foreach (string path in paths.Distinct().Where(path => !IsUploading(path)))
        {
            string name = Relative(path);
            if (name.EndsWith(tempHTM)) name = name.Replace(tempHTM, $"_(临时文件_{currFileUploadCount++}){chtml}");
            batch.Add(new UpFile(path, remoteRoot + name));
        }
        if (batch.Count == 0) CLog.E(tag, "不用上传.2......pathArr.Length == 0");
        return [.. batch];
    }

    static bool IsUploading(string path) => CParameter.onIsUploading?.Invoke(path) == true;

    /// <summary>Moves the crash logs of the cache folder into the log folder and adds their new paths.</summary>
    public static void AddCrashLogs(List<string> pathList)
    {
        string folder = SafePath.Full(Platform.DataFolder + "/cache/crashLogs");
        if (!Directory.Exists(folder)) return;

        foreach (string path in CFile.GetFiles(folder, null, false))
        {
            string target = LogFolder + "/crashLogs" + path[folder.Length..];
            CFile.MoveFile(path, target);
            pathList.Add(target);
        }
    }

    static void Send(UpFile[] batch)
    {
        isUploadFailList.Clear();
        unreported.UnionWith(batch.Select(file => file.localPath));
        CParameter.onUploadToCDN?.Invoke(batch, UploadEnd);
    }

    public static void UploadEnd(bool isUploadSuccsee, string localFilePath)
    {
        string path = localFilePath.Replace('\\', '/');
        bool wasAwaited = unreported.Remove(path);
        // A zip only repeats what the pages say; the next one is made anew.
        if (isUploadSuccsee || path.EndsWith(zip)) PutAway(path);
        else if (UpFile.upFileDic.TryGetValue(path, out UpFile file)) isUploadFailList.Add(file);
        else CLog.Ee(tag, "上传失败文件却不存在......" + path);

        if (wasAwaited && unreported.Count == 0) EndBatch();
    }

    static void PutAway(string path)
    {
        CLog.E(tag, "log上传完成............." + path);
        if (path.EndsWith(zip) || path.EndsWith(tempHTM)) CFile.DeleteFile(path);
        else CFile.MoveFile(path, path.Replace("/currLogList/", "/oldLogList/").Replace("/crashLogs/", "/oldCrashLogs/"));
    }

    static void EndBatch()
    {
        CLog.i(tag, $"上传结束.........上传失败数量={isUploadFailList.Count}");
        if (isUploadFailList.Count == 0)
        {
            UpFile.upFileDic.Clear();
            Preferences.Delete(CLogCat.cIsUploadLogFile);
            if (isShowToast) SystemTipsUI.Toast("日志上传完成");
        }
        else if (retries++ < MostRetries) Send([.. isUploadFailList]);
        else if (isShowToast) SystemTipsUI.Toast("日志上传失败");
    }
}
