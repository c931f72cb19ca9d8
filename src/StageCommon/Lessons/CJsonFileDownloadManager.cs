/*
 * Downloads the files of one lesson at a time and tells the caller how far it is. Making a DFile
 * queues it in a shared table; DownloadLessonData takes that table over, empties it and hands the
 * files to a LessonDownload. That run calls back into OnSizeKnown, OnProgress and at last
 * _AllDownloadEnd, which lists the lesson and tells the result. The lesson's id, course and name
 * are fields that these steps share, so they must be set before DownloadLessonData is called. A
 * new download cancels the one that is running.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>For scripts: fetches every file that a lesson's document names. Without an end callback it reports through an event and toasts.</summary>
public sealed partial class CJsonFileDownloadManager : StgSingleton<CJsonFileDownloadManager>
{
    const string logTag = "CJsonFileDownloadManager";
    /// <summary>What the progress may reach before the end is certain.</summary>
    const float Almost = 0.995f;

    /// <summary>
    /// While loading it gets false with a share from 0 to 0.995. The last call is (true, 1) for
    /// success, (false, -1) for failure and (true, -1) for a cancel, so the flag alone does not
    /// tell success.
    /// </summary>
    public delegate void DownloadProgressDelegate(bool isSuccess, float progress);

    DownloadProgressDelegate onDownloadProgress;
    /// <summary>
    /// Also chooses the way of reporting: while it is null, events are sent.
    /// </summary>
    Action<bool> onAllDownloadEnd;
    /// <summary>
    /// Null when nothing is being downloaded; isDownloading rests on this.
    /// </summary>
    LessonDownload run;
    /// <summary>
    /// Set only while an invented progress is shown in place of the real one.
    /// </summary>
    UIFakeProgress _uiFakeProgress;
    DFile[] _downloadArr;
    string lessonId = "", lessonName = "", currCourseId = "";
    string[] extend_lessonArr;
    double _reqStartTime;

    /// <summary>
    /// At least 1, because LessonDownload makes that many slots at most, and with none it would ask
    /// for nothing and never end.
    /// </summary>
    public static int reqMaxLimit => Math.Max(1, AppConfig.GetInt("lessonFile_reqMaxLimit", 1));
    public bool isDownloading => run != null;
    /// <summary>
    /// Bytes of the latest run; 0 while the sizes are still being asked.
    /// </summary>
    public int allSize { get; private set; }
    public float allProgress { get; private set; }

    protected override void OnFrame()
    {
        if (isDownloading && AppConfig.isDebug && Keys.IsHeld("A")) Cancel();
    }

    /// <summary>The files that are queued, and the archive that the description names.</summary>
    public void DownloadLessonDataSimple(string description)
    {
        CLog.E(logTag, "开始下载课程.............." + description);
        JsonObject lesson;
        // Null, broken text and JSON that is not an object all end in the same catch and the same
        // toast.
        try { lesson = JsonNode.Parse(description ?? "") as JsonObject ?? throw new JsonException("A lesson is an object"); }
        catch (JsonException e)
        {
            Platform.Log(LogKind.Log, "JsonException " + e.Message + "  data:" + description);
            SystemTipsUI.Toast(" 无法下载，数据解析出错", EToastType.Fixed);
            CLog.Ex("", "无法下载，数据解析出错", e);
            return;
        }
        TakeNames(lesson);
        extend_lessonArr = [.. lesson.At("extend_lessonList").Items().Select(entry => entry.AsText())];
        foreach (var (index, entry) in extend_lessonArr.Index()) CLog.i(logTag, $"extend_lessonList...........{index}.......{entry}");
        string zip = lesson.Text("zip_url"), zipPath = lesson.Text("zip_savaPath");
        // The constructor queues the file, so the object itself isn't needed. A save path outside
        // the lesson folder is replaced by one made from the address.
        if (zip != "") _ = new DFile(zip, CLessonUtil.IsLessonPath(zipPath) ? zipPath : CLessonUtil.URLtoLessonPath(zip));
        // Without callbacks the outcome goes out as event and toast. Files that are already here
        // are fetched again, since the download is forced.
        DownloadLessonData(null, null, true, lesson.Int("lessonFileTotalSize"), true);
    }

    /// <summary>
    /// Text that can't be parsed throws to the caller, unlike in DownloadLessonDataSimple.
    /// </summary>
    public void ParseDownloadStr(string json, string jsonId, DownloadProgressDelegate onProgress, Action<bool> onEnd,
        bool forceDownload, int totalSize, bool isHasFakerProgress) =>
        ParseDownload(JsonNode.Parse(json), jsonId, onProgress, onEnd, forceDownload, totalSize, isHasFakerProgress);

    public void ParseDownload(JsonNode node, string jsonId, DownloadProgressDelegate onProgress, Action<bool> onEnd,
        bool forceDownload, int totalSize, bool isHasFakerProgress)
    {
        // The lesson may be wrapped in a "data" member or be the node itself.
        node = node.At("data") ?? node;
        TakeNames(node);
        ParseJsonFile.Instance.SetDataForGame(node, true);
        // Reads the queued files, so it must come before DownloadLessonData, which empties the
        // queue.
        DJsonIdFileManage.SaveFileArr(jsonId);
        DownloadLessonData(onProgress, onEnd, forceDownload, totalSize, isHasFakerProgress);
    }

    void TakeNames(JsonNode lesson) =>
        (lessonId, currCourseId, lessonName) = (lesson.Text("id"), lesson.Text("course_id"), lesson.Text("name"));

    /// <summary>Takes over every queued file.</summary>
    /// <param name="totalSize">Below 1: each file's size is asked first.</param>
    public void DownloadLessonData(DownloadProgressDelegate onProgress, Action<bool> onEnd, bool forceDownload, int totalSize,
        bool isHasFakerProgress)
    {
        // Comes before the callbacks are replaced, so that the final -1 reaches the listener of
        // the earlier download.
        if (isDownloading) Cancel();
        _downloadArr = [.. DFile.url_dFileDic.Values.Where(file => forceDownload || !WebStore.Has(file.url, file.savePath))];
        DFile.url_dFileDic.Clear();
        // With nothing left to fetch the lesson counts as downloaded, under a random size between
        // 5 and 100 MiB, and the callbacks are called before this method returns.
        if (_downloadArr.Length == 0)
        {
            addLesson(lessonId, currCourseId, lessonName, RandomSource.Range(5 << 20, 100 << 20));
            onProgress?.Invoke(true, 1);
            onEnd?.Invoke(true);
            return;
        }
        CLog.E(
            logTag,
            $"课程数据下载.开始..........lessonId={lessonId}....{currCourseId}....{lessonName}..."
                + $"lessonFileTotalSize={totalSize}...isHasFakerProgress={isHasFakerProgress}");
        (onDownloadProgress, onAllDownloadEnd, _reqStartTime, allProgress) = (onProgress, onEnd, Time.RealNow, 0);
        // Assigned before Start, because a run can end within Start, for example when each address
        // is refused. The null that _AllDownloadEnd sets must then be the last assignment.
        run = new LessonDownload(_downloadArr, reqMaxLimit, totalSize)
        {
            Progress = OnProgress,
            Ended = _AllDownloadEnd,
            SizeKnown = OnSizeKnown,
        };
        allSize = run.AllSize;
        if (isHasFakerProgress) StartFakeProgress();
        // One save path outside the lesson folder fails the whole lesson before anything is
        // fetched.
        if (Array.TrueForAll(_downloadArr, file => CLessonUtil.IsLessonPath(file.savePath))) run.Start();
        else _AllDownloadEnd(false);
    }

    void OnSizeKnown(int size)
    {
        allSize = size;
        // Reached only when no total was given and the sizes had to be asked one by one. The sum
        // is then reported to the service.
        if (lessonId != "" && onAllDownloadEnd == null) LessonDownload.ReportSize(lessonId, size);
    }

    void Tell(params object[] what)
    {
        if (onAllDownloadEnd == null) CEventManager.Instance.Send(nameof(AIEventType.OnLessonDownloading), what);
    }

    void StartFakeProgress()
    {
        _uiFakeProgress = new UIFakeProgress();
        _uiFakeProgress.Start(lessonId, 5, (_, progress, _) =>
        {
            Tell(false, progress, lessonId);
            // Whoever got the event may have cancelled, which clears the field; the check keeps a
            // share from following the final -1.
            if (_uiFakeProgress != null) onDownloadProgress?.Invoke(false, progress);
        });
    }

    void StopFakeProgress()
    {
        _uiFakeProgress?.End(false);
        _uiFakeProgress = null;
    }

    void OnProgress(float share)
    {
        // A share of 1 gives 0.995. The full 1 is left to _AllDownloadEnd, since archives may
        // still be unpacking.
        allProgress = share * Almost;
        // The real share stays untold until it passes the invented one, so the display does not
        // jump back. With 0.40 shown, 0.38 is held back; 0.41 stops the invention, and the next
        // call is told.
        if (_uiFakeProgress == null)
        {
            Tell(false, allProgress);
            onDownloadProgress?.Invoke(false, allProgress);
        }
        else if (allProgress > _uiFakeProgress.currProgress) StopFakeProgress();
    }

    /// <summary>Logs the files that are not there.</summary>
    public bool CheckFileEx(DFile[] files)
    {
        // Archives are passed over, because LessonDownload deletes them after unpacking.
        foreach (DFile file in files)
            if (!file.IsArchive && !File.Exists(file.savePath)) CLog.E(logTag, $"文件下载失败..请检查网络....{file.url}......{file.savePath}");
        return true;
    }

    void _AllDownloadEnd(bool isSuccess)
    {
        // Cleared first, so that a listener that starts the next download does not cancel this
        // ended run.
        run = null;
        CLog.E(
            logTag,
            $"课程数据下载.结束..........isSuccess={isSuccess}......{lessonId}.....{lessonName}......{currCourseId}......"
                + $"{APIRequest._ReqEndTime(_reqStartTime)}.....大小={CString.GetFileSizeStr(allSize)}");
        StopFakeProgress();
        if (isSuccess)
        {
            CheckFileEx(_downloadArr);
            addLesson(lessonId, currCourseId, lessonName, allSize);
            addLessonArr(extend_lessonArr);
            // Used up, so that the next lesson does not list these again.
            extend_lessonArr = null;
        }
        // Whoever is told may start the next download.
        (DownloadProgressDelegate progress, Action<bool> end) = (onDownloadProgress, onAllDownloadEnd);
        (onDownloadProgress, onAllDownloadEnd) = (null, null);
        progress?.Invoke(isSuccess, isSuccess ? 1 : -1);
        end?.Invoke(isSuccess);
        // Asks the local copy, because the field is already null or may belong to the next
        // download.
        if (end != null) return;
        CEventManager.Instance.Send(nameof(AIEventType.OnLessonDownloading), isSuccess, isSuccess ? 1 : -1);
        SystemTipsUI.Toast(isSuccess ? "课程下载完成" : "课程下载失败");
    }

    /// <summary>The end is not told, only a last progress of -1.</summary>
    public void Cancel()
    {
        CLog.E(logTag, $"课程数据下载.取消下载..........lessonId={lessonId}....{currCourseId}....{lessonName}");
        // The run drops answers that come later and does not call _AllDownloadEnd, so the lesson
        // is not listed.
        run?.Cancel();
        run = null;
        StopFakeProgress();
        Tell(true, -1);
        onDownloadProgress?.Invoke(true, -1);
    }
}
