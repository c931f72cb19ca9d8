/*
 * Runs one download at a time and reports on it to callbacks, or by event and toast.
 * DownloadLessonData empties the shared queue into a LessonDownload, whose callbacks lead to
 * OnProgress and finally to _AllDownloadEnd. Whether onAllDownloadEnd is set separates the two
 * uses: a caller with an end callback is answered through it, while a lesson fetched for offline
 * use has none and is entered in the download list instead. DownloadLessonDataSimple prepares the
 * second kind from a description.
 */
namespace CSGames;

/// <summary>
/// Fetches all files that were queued as <see cref="DFile"/>: for a screen that is
/// about to open, or a whole lesson for use without a network.
/// </summary>
public sealed partial class LessonDownloadManager : Component
{
    const string _tag = "LessonDownloadManager", EventName = nameof(AIEventType.OnLessonDownloading);
    /// <summary>What the progress may reach before the end is certain.</summary>
    const float Almost = 0.995f;

    /// <summary>
    /// The pair has to be read together: (false, share) while running, (true, 1) when done, (false,
    /// -1) when failed and (true, -1) when cancelled.
    /// </summary>
    public delegate void DownloadProgressDelegate(bool isSuccess, float progress);

    static LessonDownloadManager _instance;

    public static LessonDownloadManager Instance
    {
        get
        {
            if (_instance != null) return _instance;
            var holder = new SceneObject("LessonDownloadManager");
            KeepAcrossScenes(holder);
            return _instance = holder.Add<LessonDownloadManager>();
        }
    }

    /// <summary>
    /// A configured limit of 0 or less would let no request run, so at least 1 is used.
    /// </summary>
    public static int reqMaxLimit => Math.Max(1, AppConfig.GetInt("lessonFile_reqMaxLimit", 1));

    public DownloadProgressDelegate onDownloadProgress;
    /// <summary>
    /// Null during a lesson download for offline use. Tell, _AllDownloadEnd and the size report
    /// decide by this.
    /// </summary>
    Action<bool> onAllDownloadEnd;
    LessonDownload run;
    UIFakeProgress _uiFakeProgress;
    string lessonId = "", lessonName = "", currentCourseId = "";
    string[] extend_lessonArr = [];
    double _reqStartTime;

    public bool isDownloading => run != null;
    /// <summary>What was wanted last has not all come, though the service may have it.</summary>
    public bool IsCutShort { get; private set; }
    /// <summary>Nothing came any more. Otherwise it is missing at the service alone.</summary>
    public bool IsLineDown { get; private set; }

    protected override void OnCreated() => initDownloadList();

    protected override void OnFrame()
    {
        if (AppConfig.isDebug && isDownloading && Keys.IsHeld("A")) Cancel();
    }

    /// <summary>Takes over every queued file.</summary>
    /// <param name="lessonFileTotalSize">Below 1: each file's size is asked first.</param>
    public void DownloadLessonData(
        DownloadProgressDelegate onProgress, Action<bool> onEnd, bool forceDownload, int lessonFileTotalSize,
        bool isHasFakerProgress)
    {
        // The queue is shared, so whatever was queued up to now belongs to this run. It is copied
        // and emptied first, so that files queued from a callback wait for the next run.
        DFile[] files = [.. DFile.url_dFileDic.Values];
        DFile.url_dFileDic.Clear();
        IsCutShort = IsLineDown = false;
        // Without force, files already on the device drop out here.
        if (!forceDownload) files = [.. files.Where(file => !WebStore.Has(file.url, file.savePath))];
        // Nothing to fetch counts as success at once. This comes before the cancelling below, so a
        // download under way is left running.
        if (files.Length == 0)
        {
            onProgress?.Invoke(true, 1);
            onEnd?.Invoke(true);
            return;
        }
        // Cancel reports to the callback of the old run, so it has to come before the new
        // callbacks are stored.
        if (isDownloading) Cancel();
        CLog.E(
            _tag,
            $"课程数据下载.开始..........lessonId={lessonId}....{currentCourseId}....{lessonName}..."
                + $"lessonFileTotalSize={lessonFileTotalSize}...isHasFakerProgress={isHasFakerProgress}");
        (onDownloadProgress, onAllDownloadEnd, _reqStartTime) = (onProgress, onEnd, Time.RealNow);
        // The simulated progress is sent as an event with the lesson id as a third value; it runs
        // until OnProgress overtakes it or the run ends.
        if (isHasFakerProgress)
        {
            _uiFakeProgress = new UIFakeProgress();
            _uiFakeProgress.Start(lessonId, 5, (_, progress, _) => Tell(false, progress, lessonId));
        }
        run = new LessonDownload(files, reqMaxLimit, lessonFileTotalSize)
        {
            Progress = OnProgress,
            Ended = isSuccess =>
            {
                // Said after a failed run too, since bundles otherwise go on counting as handed
                // out.
                foreach (DFile file in files) LittleGameAssetsTools.HandleDownloadABData.DownloadCompleteSaveMd5(file.savePath);
                _AllDownloadEnd(isSuccess);
            },
            GaveUp = text => GA.Event("error-601", UserHelper.Instance.UID + " - " + text),
            SizeKnown = _UploadLessonFileTotalSize,
        };
        // Started only once run is assigned, because _AllDownloadEnd reads its results from that
        // field.
        run.Start();
    }

    /// <summary>A whole lesson, as the lesson check describes it.</summary>
    public void DownloadLessonDataSimple(string description)
    {
        CLog.E(_tag, "开始下载课程.............." + description);
        if (JsonReading.Parse(description) is not JsonObject lesson)
        {
            PanelManager.ShowToast(1, " 无法下载，数据解析出错", null, 1);
            CLog.Ex("", "无法下载，数据解析出错");
            return;
        }
        (lessonId, lessonName, currentCourseId) = (lesson.Text("id"), lesson.Text("name"), lesson.Text("course_id"));
        extend_lessonArr = [.. lesson.At("extend_lessonList").Items().Select(entry => entry.AsText())];
        foreach ((int index, string entry) in extend_lessonArr.Index()) CLog.E(_tag, $"extend_lessonList...........{index}.......{entry}");
        string zip = lesson.Text("zip_url"), zipPath = lesson.Text("zip_savaPath");
        // The path comes from the description, so an archive is queued only if it would lie inside
        // the data folder.
        if (zip != "" && SafePath.IsInside(Platform.DataFolder, zipPath)) _ = new DFile(zip, zipPath, DFileType.Zip);
        // The null end callback marks this as a lesson for offline use: its end is told by event
        // and toast, and success adds it to the list.
        DownloadLessonData(onDownloadProgress, null, true, lesson.Int("lessonFileTotalSize"), true);
    }

    /// <summary>
    /// Callers with an end callback follow their own progress, so the event is kept from everybody
    /// else during their run.
    /// </summary>
    void Tell(params object[] what)
    {
        if (onAllDownloadEnd == null) CEventManager.Instance.Send(EventName, what);
    }

    void OnProgress(float share)
    {
        // A full share of 1 gives 0.995 and a half gives 0.4975; 1 itself is told only by
        // _AllDownloadEnd.
        float progress = share * Almost;
        // While the simulated value is ahead, no real one is sent as an event, or the display
        // would jump back. With the simulation at 0.3, a share of 0.4 gives 0.398 and stops it;
        // the event carries real values from the next call on. The callback below gets the real
        // value each time.
        if (_uiFakeProgress != null && progress > _uiFakeProgress.currProgress) StopFakeProgress();
        else if (_uiFakeProgress == null) Tell(false, progress);
        onDownloadProgress?.Invoke(false, progress);
    }

    /// <summary>Logs the files that are not there, although their download succeeded.</summary>
    static void CheckFileEx(IEnumerable<PendingFile> files)
    {
        // Archives are left out of the check. A missing file is only logged; the run still counts
        // as successful.
        foreach (PendingFile file in files)
            if (!file.IsArchive && !File.Exists(file.savePath)) CLog.E(_tag, $"文件下载失败..请检查网络....{file.url}......{file.savePath}");
    }

    void StopFakeProgress()
    {
        _uiFakeProgress?.End(false);
        _uiFakeProgress = null;
    }

    void _AllDownloadEnd(bool isSuccess)
    {
        // Size and fault flags must be copied before run is cleared further down.
        int size = run.AllSize;
        (IsCutShort, IsLineDown) = (run.IsCutShort, run.IsLineDown);
        if (isSuccess) CheckFileEx(run.Files);
        CLog.E(
            _tag,
            $"课程数据下载.结束..........isSuccess={isSuccess}......{lessonId}.....{lessonName}......{currentCourseId}......"
                + $"{APIRequest._ReqEndTime(_reqStartTime)}.....大小={CString.GetFileSizeStr(size)}");
        // Cleared before anyone is told, so that isDownloading is already false inside the
        // callbacks.
        run = null;
        StopFakeProgress();
        if (isSuccess && onAllDownloadEnd == null)
        {
            // The extra lessons came with the same description, so they are listed along with the
            // main one; the list of them is then emptied so that a later run does not add them
            // again.
            addLesson(lessonId, currentCourseId, lessonName, size);
            addLessonArr(extend_lessonArr, size);
            extend_lessonArr = [];
        }
        // Whoever is told may start the next download.
        (DownloadProgressDelegate progress, Action<bool> end) = (onDownloadProgress, onAllDownloadEnd);
        (onDownloadProgress, onAllDownloadEnd) = (null, null);
        progress?.Invoke(isSuccess, isSuccess ? 1 : -1);
        // The caller with an end callback shows the result itself, so event and toast are left
        // out.
        if (end != null)
        {
            end(isSuccess);
            return;
        }
        CEventManager.Instance.Send(EventName, isSuccess, isSuccess ? 1 : -1);
        PanelManager.ShowToast(1, isSuccess ? "课程下载完成" : "课程下载失败", SceneObject.Find("UIRoot"));
    }

    /// <summary>The end is not told, only a last progress of -1.</summary>
    public void Cancel()
    {
        CLog.E(_tag, "课程数据下载.取消下载..........lessonId=" + lessonId + "...." + currentCourseId + "...." + lessonName);
        // Bundles count as handed out until this is said of them, arrived or not.
        foreach (PendingFile file in run?.Files ?? []) LittleGameAssetsTools.HandleDownloadABData.DownloadCompleteSaveMd5(file.savePath);
        run?.Cancel();
        run = null;
        StopFakeProgress();
        // The callback fields are still set here, so the event goes out only if the cancelled run
        // had no end callback.
        Tell(true, -1);
        onDownloadProgress?.Invoke(true, -1);
    }

    void _UploadLessonFileTotalSize(int size)
    {
        // The size is reported under a lesson id, so runs for a screen, which have an end
        // callback, are left out.
        if (lessonId != "" && onAllDownloadEnd == null) LessonDownload.ReportSize(lessonId, size);
    }
}
