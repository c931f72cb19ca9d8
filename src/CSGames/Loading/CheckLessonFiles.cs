/*
 * Turns the service's answer about a lesson into a queue of files and a JSON description of the
 * download. DealLessonData empties the static table in DFile, lets the film, the extra media, the
 * companion lessons, the materials and the document add to it, and counts the entries at the end.
 * On the way it writes the lesson's head into LessonData and its document to disk. Since the table
 * is shared, each call replaces the queue of the one before.
 */
using System.Text.Json;

namespace CSGames;

/// <summary>
/// Queues what a lesson lacks for use without a network, and describes that download for <see cref="LessonDownloadManager"/>.
/// </summary>
public sealed class CheckLessonFiles : Singleton<CheckLessonFiles>
{
    public const string NoVideo = "没有课件视频";
    const string _tag = "CheckLessonFiles", CourseWithoutVideos = "1";

    /// <summary>
    /// NeedDownloadData holds public fields, which the serializer skips by default; without this
    /// option the result would be an empty object.
    /// </summary>
    static readonly JsonSerializerOptions withFields = new() { IncludeFields = true };

    /// <summary>A <see cref="NeedDownloadData"/> as JSON, <see cref="NoVideo"/>, or nothing for a refusal.</summary>
    public string DealLessonData(string answerText, string lessonId, string courseType)
    {
        CLog.E(_tag, "准备下载课程......" + lessonId + "......" + answerText);
        // Cleared before the answer is judged, so a refusal leaves an empty queue and not that of
        // the former lesson.
        DFile.url_dFileDic.Clear();
        JsonNode answer = APIRequest.AnswerOf(true, answerText), data = answer.At("data");
        if (!APIRequest.IsAgreed(answer)) return "";
        // Type "1" may come without a film. For other types a missing film ends the call here,
        // before LessonData or the disk is touched.
        if (courseType != CourseWithoutVideos)
        {
            if (data.Text("video_url") == "")
            {
                CLog.E(_tag, "没有课件视频 不能下载");
                return NoVideo;
            }
            LessonData.Instance.video_url = LessonUtil.URLtoLessonPath(data.Text("video_url"), lessonId, true);
        }
        LessonAnswer.ReadHead(lessonId, data);
        LessonAnswer.KeepDocument(lessonId, data);
        NeedDownloadData need = new()
        {
            id = lessonId,
            course_id = data.Text("course_id"),
            name = data.Text("name"),
            zip_savaPath = LessonAnswer.ArchiveToFetch(lessonId, data),
            lessonFileTotalSize = data.Int("lesson_file_total_size"),
        };
        // ArchiveToFetch returns a path just when zip_src is filled, so address and path are
        // either both set or both empty.
        if (need.zip_savaPath != "") need.zip_url = data.Text("zip_src");

        addDownloadQueue(lessonId, data.Text("video_url"), DFileType.Video);
        foreach (string key in (string[])["caption", "practice_guide_video", "play_url"])
            addDownloadQueue(lessonId, data.Text(key), DFileType.Other);
        Extend_Lessons(data.At("mapping_lessons") as JsonArray, need.extend_lessonList);
        dealLessResource(lessonId, data.At("materials") as JsonArray);
        LoadResourceScene.AddDocumentFiles(lessonId, data.Text("event_data"));
        // Must follow all the queueing above. An address named twice for the same folder counts
        // once, but one needed in two lesson folders counts twice.
        need.downloadCount = DFile.url_dFileDic.Count;
        return JsonSerializer.Serialize(need, withFields);
    }

    public void Extend_Lessons(JsonArray lessons, List<string> entries)
    {
        foreach (JsonNode lesson in lessons.Items())
        {
            string id = lesson.Text("id");
            entries.Add($"{id}▅{lesson.Text("course_id")}▅{lesson.Text("name")}");
            dealLessResource(id, lesson.At("materials") as JsonArray);
            DealGameData.Instance.SetDataForGame(lesson, id, 0, true, false);
            LoadResourceScene.AddDocumentFiles(id, lesson.Text("event_data"));
        }
    }

    public void dealLessResource(string lessonId, JsonArray materials) => LoadResourceScene.dealLessResource(lessonId, materials);

    /// <summary>Empty also for a file that is there already.</summary>
    public string addDownloadQueue(string lessonId, string url, DFileType type)
    {
        string path = LoadResourceScene.addDownloadQueue(lessonId, url, type);
        return WebStore.Has(url, path) ? "" : path;
    }
}
