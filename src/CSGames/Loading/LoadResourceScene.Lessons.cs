using StgComm;

namespace CSGames;

// A lesson is asked for here, and all its files are fetched before its player opens.
public sealed partial class LoadResourceScene
{
    void PrepareLesson(string mode)
    {
        bitLessonId = CSceneManager.GetStrParams("lessonId");
        if (CSceneManager.GetStrParams("mode") != mode) return;
        isbitCombineLesson = 0;
        loadLessonResource(bitLessonId);
    }

    static string LessonAddress(string lessonId)
    {
        ApplicationData app = ApplicationData.Instance;
        string url = $"lessons/{lessonId}?include_children=true";
        if (app.appType == Appersion.InstitutionEdition) return $"lessons/{lessonId}?with_material=true";
        if (app.appType == Appersion.Plumvey) return (app.instrumentTypeInt is 13 or 14 ? "lessons/" : "lessons/origin/") + lessonId + "?with_material=true";
        LessonData.GetLessonMaterialtype(lessonId, app.GetLessonType(), ref url);
        return url;
    }

    public void loadLessonResource(string lessonId) => APIRequest.Create()
        .SetTimeOut(10, 10)
        .Send(APIRequest.kHttpMethodGET, LessonAddress(lessonId), null, (request, isSuccess, text) =>
    {
        if (this == null) return;
        JsonNode answer = isSuccess ? JsonReading.Parse(text) : null;
        if (answer == null) FailLesson("网络出错.课程数据请求失败!");
        else if (answer.Int("error") != 0)
        {
            string message = answer.Text("message", answer.Text("msg"));
            LogTracker.LogWithURL(request.url, $"加载课程数据失败 error={answer.Int("error")},message={message}", LogTrackerType.NetworkError);
            FailLesson("课程出错." + message);
        }
        else OpenLesson(lessonId, answer.At("data"), text);
    });

    void FailLesson(string message)
    {
        LessonData.Instance.lessonId = "";
        loadingText.Value = message;
        progressText.Value = "";
        CallLater(BackScene, 3);
    }

    void OpenLesson(string lessonId, JsonNode data, string text)
    {
        if (data.Text("video_url") == "" && redirectScene != "class/record")
        {
            Fail("课件视频都没有！");
            return;
        }
        ReadLesson(lessonId, data, text);
        _redirectParams["mainVideoPath"] = LessonData.Instance.video_url;
        _redirectParams["event_data"] = LessonData.Instance.event_data;
        LessonUtil.CreateLessonPath(lessonId);
        File.WriteAllText(LessonUtil.lessonPath(lessonId) + "main.json", LessonData.Instance.event_data);

        Add(lessonId, data, DFileType.Video, "video_url", "profile_video");
        Add(lessonId, data, DFileType.Other, "caption");
        dealLessResource(lessonId, data.At("materials") as JsonArray);
        var files = new Dictionary<string, DFileType>();
        DealGameData.dealLessResource_eventData(LessonData.Instance.event_data, files);
        foreach ((string url, DFileType type) in files) addDownloadQueue(lessonId, url, type);
        if (data.Flag("is_use_zip")) Add(lessonId, data, DFileType.Zip, "zip_src");
        startDownloadFile();
    }

    void ReadLesson(string lessonId, JsonNode data, string text)
    {
        LessonData lesson = LessonData.Instance;
        lesson.responseTextStr = text;
        (lesson.type, lesson.lessonId, lesson.currentLessonId) = (0, lessonId, lessonId);
        lesson.video_url = LessonUtil.URLtoLessonPath(data.Text("video_url"), lessonId, true);
        lesson.event_data = data.Text("event_data");
        lesson.lessonName = bitLessonName = data.Text("name");
        lesson.profile_video = data.Text("profile_video");
        lesson.is_next_combine = data.Flag("is_next_combine");
        lesson.materialsJsonNode = data.At("materials");
        lesson.courseData.courseName = data.At("course").Text("name");
        lesson.courseData.courseId = data.At("course").Text("id");
        bitCourseId = data.Text("course_id");
        bitCombinIds = [];
    }
}
