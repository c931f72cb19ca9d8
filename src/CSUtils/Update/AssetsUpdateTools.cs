namespace CSUtils;

/// <summary>
/// Brings a local folder up to date with one on a server. New files gather beside the folder; only when all have arrived
/// and match does the folder change, and a change that was interrupted is completed at the next start.
/// </summary>
public partial class AssetsUpdateTools
{
    const string tag = "AssetsUpdateTools";

    public enum EState { e00_null = 0, UpdateSuccess = 1, updateFail = 2, noNeedUpdate = 3, userRefuse = 4 }

    public static readonly string[] EStateStr = ["未知", "下载成功", "网络错误，或资源不存在", "版本相同不需要下载", "用户拒绝更新"];

    /// <summary>What the application puts in: all updaters share it.</summary>
    public static class CParameter
    {
        /// <summary>Where archives among the files are unpacked.</summary>
        public static string unZipDir;
        /// <summary>Address, seconds, then success, code, text, bytes.</summary>
        public static Action<string, int, Action<bool, int, string, byte[]>> onHttpGet;
        public static Action<DownFileData> onStartBigFileDownLoad;
        public static Action<DownFileData> onCancelBigFileDownLoad;
        public static Action<string, string, Action<bool>> onUnZip;
        public static bool isCompareFileMd5;
        public static bool isShowLog;
    }

    public string url { get; private set; }
    public UpdatePart _updatePart { get; private set; }
    public bool isDownLoading { get; set; }

    /// <summary>Ends once, through <paramref name="onEndEent"/>.</summary>
    public void Start(
        string url, string localDir, bool isForceCheckMd5, Action<float, string> onProgreEent,
        Action<EState, bool, string> onEndEent, byte allowloadMaxNumber = 5)
    {
        if (isDownLoading)
        {
            CLog.Ex(tag, "正在下载资源...多次同时更新......." + url);
            return;
        }
        localDir = SafePath.Full(localDir).TrimEnd('/');
        if (!FolderCommit.Finish(localDir))
        {
            onEndEent?.Invoke(EState.updateFail, false, "保存失败");
            return;
        }
        if (string.IsNullOrEmpty(url))
        {
            CLog.E(tag, "更新资源.......//url==null..只拷贝,不网络更新");
            onEndEent?.Invoke(EState.noNeedUpdate, true, "url==null..无法下载");
            return;
        }
        if (!url.StartsWith("http", StringComparison.Ordinal)) url = SafePath.Full(url);
        this.url = url.EndsWith('/') ? url[..^1] : url;
        CLog.E(tag, "更新资源...开始...." + this.url);

        if (isForceCheckMd5) DelectVersion(localDir);
        CParameter.isCompareFileMd5 = CSConfig.GetBool("ABUpdate_isCompareFileMd5", true);
        CParameter.isShowLog = CSConfig.GetBool("ABUpdate_isShowLog", false);

        isDownLoading = true;
        _updatePart = new UpdatePart(new UpdatePart.CParameter
        {
            m_url = this.url,
            m_localSaveDir = localDir,
            allowloadMaxNumber = allowloadMaxNumber == 0 ? (byte)5 : allowloadMaxNumber,
            onDownLoadProgressEvent = (progress, text) => onProgreEent?.Invoke(Math.Clamp(progress, 0, 1), text),
            onDownLoadEndEvent = (state, isSuccess, text) =>
            {
                isDownLoading = false;
                CLog.i(tag, $"更新资源...结束......{isSuccess}.....{this.url}");
                onEndEent?.Invoke(state, isSuccess, EStateStr[(int)state] + "......" + text);
            },
        });
        if (CParameter.onStartBigFileDownLoad != null) _updatePart.CheckVersion();
        else _updatePart.Fail("下载工具==null,无法热更新资源.......");
    }

    /// <summary>Once a frame while <see cref="isDownLoading"/>.</summary>
    public void Update(double realtimeSinceStartup) => _updatePart?.IUpdate(realtimeSinceStartup);

    /// <summary>Without its version a folder is compared file by file.</summary>
    public static void DelectVersion(string localDir) => CFile.DeleteFile(localDir + FileMd5Util.cVersionName);
}
