/*
 * Copies the service's lesson answer into the LessonData singleton and readies the lesson's files
 * on disk. ReadHead and ReadProgress write into the existing objects, so a field that is skipped
 * keeps its earlier value. KeepDocument stores the event data, and ArchiveToFetch tells whether
 * the archive is still needed. The answer has to be judged before these are called, as
 * DealLessonData does with IsAgreed.
 */
namespace CSGames;

/// <summary>Reads the "data" of the service's answer about a lesson into <see cref="LessonData"/>.</summary>
static class LessonAnswer
{
    /// <summary>What every such answer tells.</summary>
    public static void ReadHead(string lessonId, JsonNode data)
    {
        LessonData lesson = LessonData.Instance;
        (lesson.lessonId, lesson.lessonName, lesson.order) = (lessonId, data.Text("name"), data.Int("order"));
        (lesson.event_data, lesson.cover_url) = (data.Text("event_data"), data.Text("cover_url"));
        (lesson.share_title, lesson.sub_share_title) = (data.Text("share_title"), data.Text("sub_share_title"));
        lesson.share_slogan = data.Text("share_slogan");
        (lesson.previous_lesson_id, lesson.next_lesson_id) = (data.Text("previous_lesson_id"), data.Text("next_lesson_id"));
        lesson.courseData.courseId = data.At("course").Text("id");
        // An answer without voices ends here and leaves the teacher's addresses as they were.
        if (data.At("course").At("user").At("voice") is not { } voice) return;
        UserData teacher = lesson.courseData.teacherUserData;
        (teacher.voiceUrl_A, teacher.voiceUrl_B) = (voice.Text("voice_a_url"), voice.Text("voice_b_url"));
        (teacher.voiceUrl_C, teacher.voiceUrl_D) = (voice.Text("voice_c_url"), voice.Text("voice_d_url"));
        (teacher.voiceUrl_E, teacher.voiceUrl_F) = (voice.Text("voice_e_url"), voice.Text("voice_f_url"));
    }

    /// <summary>The course, and how far the learner is in it.</summary>
    public static void ReadProgress(JsonNode data)
    {
        // Just the exact word "completed" counts; a missing or different status gives false.
        LessonData.Instance.completed = data.Text("study_status") == "completed";
        CourseData course = LessonData.Instance.courseData;
        JsonNode from = data.At("course");
        // An empty address leaves the stored guide video alone, unlike the fields below, which are
        // overwritten in any case.
        if (data.Text("course_complete_guide_video") is { Length: > 0 } video) course.course_complete_guide_video = video;
        (course.courseName, course.type) = (from.Text("name"), from.Text("type"));
        // A missing or unknown level is taken as advanced.
        course.level = from.Text("level") switch
        {
            "template" => CourseLevel.template,
            "tutorial" => CourseLevel.tutorial,
            _ => CourseLevel.advanced,
        };
        (course.is_tutorial, course.diploma) = (from.Flag("is_tutorial"), from.Flag("diploma"));
        (course.share_url, course.share_content) = (from.Text("share_url"), from.Text("share_content"));
        (course.completed_lessons_count, course.lessons_count) = (from.Int("completed_lessons_count"), from.Int("lessons_count"));
        course.allcompleted = from.Text("study_status") == "completed";
    }

    public static void KeepDocument(string lessonId, JsonNode data)
    {
        // The folder must exist first, since WriteAllText creates the file but not its directory.
        // An earlier main.json is replaced.
        LessonUtil.CreateLessonPath(lessonId);
        File.WriteAllText(LessonUtil.lessonPath(lessonId) + "main.json", data.Text("event_data"));
    }

    /// <summary>Where the lesson's archive will lie; empty when it has none or it was unpacked.</summary>
    public static string ArchiveToFetch(string lessonId, JsonNode data)
    {
        if (!data.Flag("is_use_zip") || data.Text("zip_src") == "") return "";
        string path = LessonUtil.URLtoLessonPath(data.Text("zip_src"), lessonId, false);
        // The sign of an unpacked archive is its own path with ".dat" added: for "a.zip" it is
        // "a.zip.dat". The archive itself is not looked for, so one that lies there without that
        // sign is still named for fetching.
        return File.Exists(path + ".dat") ? "" : path;
    }
}
