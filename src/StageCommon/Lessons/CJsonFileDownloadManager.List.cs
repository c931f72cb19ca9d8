/*
 * Keeps the list of downloaded lessons in memory and stores it as JSON in the preferences.
 * OnCreated reads it back, and the methods that change the list write it out again as a whole
 * through updateJson. Rows are found by the key that KeyOf builds from lesson and course. A
 * download that ends well adds its lesson here, with the size and name the downloader holds as
 * fallbacks.
 */
using System.Text.Encodings.Web;
using System.Text.Json;
using CSUtils;
using StageEngine;

namespace StgComm;

// The lessons that can be opened without a network.
public sealed partial class CJsonFileDownloadManager
{
    const string ListKey = "Download_New_List";
    /// <summary>A usual lesson in bytes, for those whose size nobody knows.</summary>
    const int UsualSize = 58 << 20;
    /// <summary>
    /// Rows and Wrapper hold their data in public fields, which the serializer skips unless told
    /// otherwise. The relaxed encoder keeps Chinese names readable instead of escaping them.
    /// </summary>
    static readonly JsonSerializerOptions withFields = new()
    {
        IncludeFields = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    /// <summary>
    /// Keeps the order in which lessons were added, which is also the order stored and handed out.
    /// </summary>
    readonly OrderedDictionary<string, CJsonFileItemData> downloadItemDatasDic = [];

    /// <summary>
    /// Lesson "12" in course "7" gives "12-7"; without a course it is "12".
    /// </summary>
    static string KeyOf(string lessonId, string courseId) => string.IsNullOrEmpty(courseId) ? lessonId : lessonId + "-" + courseId;

    protected override void OnCreated()
    {
        base.OnCreated();
        string text = Preferences.GetText(ListKey);
        if (string.IsNullOrEmpty(text)) return;
        try
        {
            // JSON null or an object without items counts as an empty list.
            CJsonFileItemData[] rows = JsonSerializer.Deserialize<Wrapper<CJsonFileItemData>>(text, withFields)?.items ?? [];
            CLog.i(logTag, $"保存到本地的下载列表______{rows.Length}.....{text}");
            // Null rows, rows in another state and rows without a size are dropped. Of two rows
            // with the same key the later one wins, in the place of the first.
            foreach (CJsonFileItemData row in rows)
                if (row is { stateInt: 0, allSize: > 0 }) downloadItemDatasDic[KeyOf(row.lessonId, row.courseid)] = row;
        }
        catch (JsonException e) { CLog.Ex(logTag, "The stored list of lessons can't be read", e); }
    }

    public void addLesson(string lessonId, string courseId, string lessonName, long size)
    {
        if (string.IsNullOrEmpty(lessonId)) return;
        CLog.E(logTag, $"开始..添加到下载列表.addLesson....lessonId={lessonId}..courseId={courseId}...lessonName={lessonName}.....allSize={size}");
        if (size < 1) size = allSize;
        var row = new CJsonFileItemData(lessonName ?? this.lessonName, 0, allProgress, CString.GetFileSizeStr(size), size);
        (row.lessonId, row.courseid) = (lessonId, courseId);
        // A lesson that is already listed keeps its old row.
        downloadItemDatasDic.TryAdd(KeyOf(lessonId, courseId).Trim(), row);
        updateJson();
    }

    /// <summary>Each entry is id, course and name, joined by ▅.</summary>
    public void addLessonArr(string[] entries)
    {
        // Half the limit up to the limit: after a lesson of 10 MiB the sizes are drawn from 29 to
        // 58 MiB, after one of 100 MiB from 50 to 100. Entries with fewer than three parts are
        // skipped.
        int limit = Math.Max(allSize, UsualSize);
        foreach (string entry in entries ?? [])
            if (entry.Split('▅') is [string id, string courseId, string name, ..])
                addLesson(id, courseId, name, RandomSource.Range(limit / 2, limit));
    }

    public void addLessonDownLoadData(string lessonId, string lessonName, long size, string courseId, string[] ids, int type)
    {
        var row = new CJsonFileItemData(lessonName, 0, 1, CString.GetFileSizeStr(size), size);
        (row.lessonId, row.courseid, row.ids, row.type) = (lessonId, courseId, ids ?? [], type);
        // Here too a listed lesson keeps its old row, and the new ids and type are then not taken
        // over.
        bool isNew = downloadItemDatasDic.TryAdd(KeyOf(lessonId, courseId), row);
        CLog.E(logTag, $"添加到下载列表.addLessonDownLoadData.....是否添加成功={isNew}...{lessonId}.......{courseId}......{lessonName}.....{size}");
        updateJson();
    }

    public void deleteLesson(string lessonId, string courseId)
    {
        downloadItemDatasDic.Remove(KeyOf(lessonId, courseId));
        updateJson();
    }

    public void clearList()
    {
        // Cancelled first, because a run that ended well afterwards would put its lesson back into
        // the cleared list.
        if (isDownloading) Cancel();
        downloadItemDatasDic.Clear();
        updateJson();
    }

    /// <summary>
    /// The array is new but the rows are those of the list: a change to one shows here at once and
    /// is stored with the next updateJson.
    /// </summary>
    public CJsonFileItemData[] getDownloadList() => [.. downloadItemDatasDic.Values];

    public bool CheckIsDownLoad(string lessonId, string courseId)
    {
        CLog.E(logTag, $"检查是否下载完成.lessonId={lessonId}.......{courseId}");
        // Goes by the list alone; the files on the device are not looked at.
        return downloadItemDatasDic.ContainsKey(KeyOf(lessonId, courseId));
    }

    public void updateJson()
    {
        // Rows in another state stay in memory but are not stored.
        var kept = new Wrapper<CJsonFileItemData> { items = [.. downloadItemDatasDic.Values.Where(row => row.stateInt == 0)] };
        Preferences.Set(ListKey, downloadItemDatasDic.Count == 0 ? "" : JsonSerializer.Serialize(kept, withFields));
        Preferences.Save();
    }
}
