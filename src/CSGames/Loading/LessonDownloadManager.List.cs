/*
 * Keeps the lessons held for offline use in a dictionary and mirrors them to the preferences as
 * JSON text. initDownloadList fills the dictionary when the component is created; the methods that
 * add, delete or clear then change it and call updateJson, so that memory and storage stay in
 * step. A lesson is found by the key that KeyOf builds from lesson and course.
 */
namespace CSGames;

// The lessons that can be opened without a network.
public sealed partial class LessonDownloadManager
{
    const string DownloadTag = "Download_List";
    const char Join = '▅';
    /// <summary>A usual lesson in bytes, for those whose size nobody knows.</summary>
    const int UsualSize = 58 << 20;

    readonly Dictionary<string, DownloadItemData> downloadItemDatasDic = [];

    /// <summary>
    /// The same lesson can be listed once for each course: lesson 12 in course 7 has the key
    /// "12-7", and without a course just "12".
    /// </summary>
    static string KeyOf(string lessonId, string courseId) => string.IsNullOrEmpty(courseId) ? lessonId : lessonId + "-" + courseId;

    void initDownloadList()
    {
        string text = Preferences.GetText(DownloadTag);
        if (string.IsNullOrEmpty(text)) return;
        DownloadItemData[] rows = JSONUtil.FromJson<DownloadItemData>(text);
        CLog.i(_tag, $"保存到本地的下载列表______{rows.Length}.....{text}");
        foreach (DownloadItemData row in rows)
            if (row.stateInt == 0) downloadItemDatasDic[KeyOf(row.lessonId, row.courseid)] = row;
    }

    public void addLesson(string lessonId, string courseId, string lessonName, int allSize)
    {
        (bool isNew, string size) = List(lessonId, lessonName, allSize, courseId, null, 0);
        CLog.E(_tag, $"添加到下载列表.addLesson....是否添加成功={isNew}..{lessonId}..{courseId}...{lessonName}.....{size}");
    }

    public void addLessonDownLoadData(string lessonId, string lessonName, long size, string courseId, string[] ids, int type)
    {
        bool isNew = List(lessonId, lessonName, size, courseId, ids, type).IsNew;
        CLog.E(_tag, $"添加到下载列表.addLessonDownLoadData.....是否添加成功={isNew}...{lessonId}.......{courseId}......{lessonName}.....{size}");
    }

    (bool IsNew, string Size) List(string lessonId, string lessonName, long size, string courseId, string[] ids, int type)
    {
        var row = new DownloadItemData(lessonName, 0, 1, CString.GetFileSizeStr(size))
        {
            lessonId = lessonId,
            courseid = courseId,
            type = type,
        };
        if (ids is { Length: > 0 }) row.ids = ids;
        // An earlier row under the same key stays as it is, so a repeated lesson keeps its first
        // name and size. The size text returned belongs to the new row even then.
        bool isNew = downloadItemDatasDic.TryAdd(KeyOf(lessonId, courseId), row);
        updateJson();
        return (isNew, row.sizeStr);
    }

    public void addLessonArr(string[] lessons) => addLessonArr(lessons, 0);

    void addLessonArr(string[] lessons, int allSize)
    {
        // The size shown for an extra lesson is an estimate. With allSize 0 it is drawn at random
        // between 30408704 and 60817408 bytes.
        int size = Math.Max(allSize, UsualSize);
        // An entry needs at least id, course and name; shorter ones are skipped and further parts
        // are ignored.
        foreach (string lesson in lessons ?? [])
            if (lesson.Split(Join) is [string id, string courseId, string name, ..])
                addLesson(id, courseId, name, RandomSource.Range(size / 2, size));
    }

    public void deleteLesson(string lessonId, string courseId)
    {
        if (string.IsNullOrEmpty(lessonId)) return;
        downloadItemDatasDic.Remove(KeyOf(lessonId, courseId));
        updateJson();
    }

    public void clearList()
    {
        // A lesson run that ended well after the clearing would put its lesson back on the list.
        if (isDownloading) Cancel();
        downloadItemDatasDic.Clear();
        updateJson();
    }

    public DownloadItemData[] getDownloadList() => [.. downloadItemDatasDic.Values];

    /// <summary>
    /// Answers from the list alone, whatever the row's state; the files are not looked at.
    /// </summary>
    public bool CheckIsDownLoad(string lessonId, string courseId)
    {
        CLog.E(_tag, "检查是否下载完成.lessonId=" + lessonId + "......." + courseId);
        return downloadItemDatasDic.ContainsKey(KeyOf(lessonId, courseId));
    }

    public void updateJson()
    {
        // Rows in another state stay in memory but are not saved. An empty list is stored as empty
        // text, which initDownloadList takes for nothing saved.
        DownloadItemData[] rows = [.. downloadItemDatasDic.Values.Where(row => row.stateInt == 0)];
        Preferences.Set(DownloadTag, rows.Length == 0 ? "" : JSONUtil.ToJson(rows));
        Preferences.Save();
    }
}
