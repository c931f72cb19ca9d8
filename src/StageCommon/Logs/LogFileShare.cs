using System.Globalization;
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Packs the logs of all versions into one zip and hands it to the host: on a long press, quick clicks or a gesture.</summary>
public static class LogFileShare
{
    const string tag = "LogFileShare";
    const int StoragePermission = 1, LongestName = 60;

    static readonly int[] sharePath = [3, 2, 3, 2];
    static readonly string[] archives = [".zip"];
    /// <summary>The service's dumped answers lie among the logs, and tell more about the user than a log should.</summary>
    static readonly string[] archivesAndDumps = [".zip", ".json"];

    public static Func<int, bool> onNativeBridgeHelper_requestPermission;
    public static Action<string> onNativeBridgeHelper_shareFile;

    static double shareLog_pressTime;
    static int shareLog_clickCount;

    static LogFileShare() => FrameLoop.Beginning += () =>
    {
        (shareLog_pressTime, shareLog_clickCount) = (0, 0);
        (onNativeBridgeHelper_requestPermission, onNativeBridgeHelper_shareFile) = (null, null);
    };

    static string LogFolder => CLogCat.GetInstance().logCurrSaveDir;

    public static void _Init()
    {
        ListenerScreenFingerPos.AddEvent("分享log压缩包", (corners, _) =>
        {
            if (corners.AsSpan().StartsWith(sharePath)) ShareLog();
        });
        CLogFileUploadUtil.CParameter.onUploadLogFileZip = UploadLogFileZip;
    }

    /// <summary>Holding the object for longer than so many seconds uploads the logs and shares them.</summary>
    public static void ShareLogFileClick(SceneObject go, float pressTime)
    {
        CStgUI pointer = CStgUI.Get(go);
        pointer.onPress = _ =>
        {
            CLog.E(tag, $"分享日志..长安......按下........{shareLog_pressTime:0.###}");
            shareLog_pressTime = Time.Now;
        };
        pointer.onLift = _ =>
        {
            float held = (float)(Time.Now - shareLog_pressTime);
            CLog.E(tag, $"分享日志..长安......抬起........{shareLog_pressTime:0.###}.....{held}");
            if (held <= pressTime) return;

            CLog.E(tag, "分享日志..开始........." + held);
            shareLog_pressTime = Time.Now;
            CLogFileUploadUtil.UploadLogFile(false, false);
            ShareLog();
        };
    }

    /// <summary>One click. Two more than totalCount, each within defDeff seconds of the one before, share the logs.</summary>
    public static void ShareLogClickButton(int totalCount, float defDeff)
    {
        CLog.E(tag, "点击.........");
        bool isLate = Time.Now - shareLog_pressTime > defDeff;
        string state = $"totalCount={totalCount}.....defDeff={defDeff}.........clickCount={shareLog_clickCount}..";
        CLog.E(tag, (isLate ? "连续点击..点击失败........." : "连续点击..点击次数........") + state);
        shareLog_pressTime = Time.Now;
        shareLog_clickCount = isLate ? 0 : shareLog_clickCount + 1;
        if (shareLog_clickCount <= totalCount) return;

        shareLog_clickCount = 0;
        ShareLog();
    }

    /// <param name="callback">Gets the zip's path; without one the host shares it.</param>
    public static void ShareLog(Action<string> callback = null)
    {
        try
        {
            if (onNativeBridgeHelper_requestPermission?.Invoke(StoragePermission) == false)
            {
                CLog.E(tag, "没有读写......权限....无法分享log");
                return;
            }
            string source = SafePath.Full(LogFolder + "/../../");
            CLog.E(tag, "分享log路径......." + source + "\n" + LogFolder);
            CLogTxtSave.SaveAllLogData();

            string folder = Platform.DataFolder + "/logListZip";
            CFile.DeleteDir(folder);
            CFile.CreateDir(folder);
            Pack(source, folder + "/" + ZipName(), archivesAndDumps, callback ?? onNativeBridgeHelper_shareFile);
        }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    static string ZipName()
    {
        string name = $"{UserHelper.Instance.UID}_{Platform.AppVersion}_{Platform.DeviceModel}_{Platform.DeviceName}".Replace(' ', '-');
        if (name.Length > LongestName) name = name[..LongestName];
        string time = DateTime.Now.ToString("yyyy年MM月dd号HH点mm分ss秒", CultureInfo.InvariantCulture);
        return SafePath.Name($"logList_{name}_{time}.zip");
    }

    public static void ShareFile(string sourceDir, string targetFile, Action<string> callback) =>
        Pack(sourceDir, targetFile, archives, callback);

    static void Pack(string sourceDir, string targetFile, string[] leftOut, Action<string> callback)
    {
        if (!Directory.Exists(sourceDir))
        {
            SystemTipsUI.TipsView("不能分享", "要分享的文件不存在", "知道了");
            return;
        }
        ZipManager.Instance.MakeZipFile(sourceDir, targetFile, (status, message, _) =>
        {
            if (status != ZipManager.ZipStatusType.Finish) return;
            CLog.E(tag, "压缩完成...开始分享..." + message + "..." + targetFile);
            callback?.Invoke(targetFile);
        }, leftOut);
    }

    /// <summary>Leaves a zip in the log folder, where the next batch finds it.</summary>
    public static void UploadLogFileZip() => ShareLog(zip => CFile.CopyFile(zip, LogFolder + "/" + Path.GetFileName(zip)));
}
