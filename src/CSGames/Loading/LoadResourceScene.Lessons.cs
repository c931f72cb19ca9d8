/*
 * Fetches a lesson's description and queues the files it names, so that the player can work from
 * local copies. PrepareLesson picks one of three routes: a plain lesson, a block lesson, or
 * several lessons combined. Each route sends its request, reads the answer into LessonData and the
 * fields of this class, queues files through Add and its relatives, and calls startDownloadFile
 * last. On a failure it shows a message and does not start the download.
 */
namespace CSGames;

// A lesson is asked for here, and all its files are fetched before its player opens.
public sealed partial class LoadResourceScene
{
    /// <summary>
    /// The caller names the modes it accepts; any other mode fails before a request is sent.
    /// </summary>
    void PrepareLesson(params string[] modes)
    {
        bitLessonId = CSceneManager.GetStrParams("lessonId");
        bool isBlock = redirectScene == "BITMediaBlockPlayer";
        // The block player takes precedence, so its combine parameter is ignored.
        isbitCombineLesson = !isBlock && Parameter("combine") == "1" ? 1 : 0;
        // An answer about another lesson must not be taken for this one's.
        LessonData.Instance.responseTextStr = "";
        if (!modes.Contains(Parameter("mode"))) Fail(CannotOpen);
        else if (isBlock) loadLessonBlockResource(bitLessonId);
        else if (isbitCombineLesson == 1) loadCombineLessonResource(bitLessonId, Parameter("courseId"));
        else loadLessonResource(bitLessonId);
    }

    /// <summary>
    /// The address depends on the edition of the app. The id is escaped first because every form
    /// below puts it into the path.
    /// </summary>
    static string LessonAddress(string lessonId)
    {
        ApplicationData app = ApplicationData.Instance;
        lessonId = Uri.EscapeDataString(lessonId);
        string url = $"lessons/{lessonId}?include_children=true";
        if (app.appType == Appersion.InstitutionEdition) return $"lessons/{lessonId}?with_material=true";
        // Instruments 13 and 14 are read from lessons/, the others from lessons/origin/.
        if (app.appType == Appersion.Plumvey)
            return (app.instrumentTypeInt is 13 or 14 ? "lessons/" : "lessons/origin/") + lessonId + "?with_material=true";
        // The url goes in by reference, so the address built above is a default that this call may
        // replace.
        LessonData.GetLessonMaterialtype(lessonId, app.GetLessonType(), ref url);
        return url;
    }

    public void loadLessonResource(string lessonId) => AskForLesson(
        LessonAddress(lessonId),
        "网络出错.课程数据请求失败!",
        message => "课程出错." + message,
        (data, text) => OpenLesson(lessonId, data, text));

    /// <summary>
    /// Unlike a plain lesson, a refusal here shows a fixed text; the service's own message goes
    /// only to the log.
    /// </summary>
    public void loadLessonBlockResource(string lessonId) => AskForLesson(
        $"lessons/{Uri.EscapeDataString(lessonId)}?include_children=true&with_material=true",
        "请求课程数据失败!",
        _ => "加载课程数据失败!",
        (data, _) => OpenBlocks(lessonId, data));

    void AskForLesson(string address, string unreachable, Func<string, string> refused, Action<JsonNode, string> answered) =>
        Ask().SetTimeOut(10, 10).Send(APIRequest.kHttpMethodGET, address, null, (request, isSuccess, text) =>
        {
            if (this == null) return;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            // No readable answer and a refusal are told apart: the first gets the fixed text, the
            // second is logged with its error number and worded by the caller's function.
            if (answer == null) FailLesson(unreachable);
            else if (!APIRequest.IsAgreed(answer))
            {
                string message = APIRequest.RefusalOf(answer);
                LogTracker.LogWithURL(request.url, $"加载课程数据失败 error={answer.Int("error")},message={message}", LogTrackerType.NetworkError);
                FailLesson(refused(message));
            }
            else answered(answer.At("data"), text);
        });

    /// <summary>
    /// Clears the current lesson id so that the failed lesson does not stay the current one, shows
    /// the message and goes back after a pause.
    /// </summary>
    void FailLesson(string message)
    {
        LessonData.Instance.lessonId = "";
        loadingText.Value = message;
        progressText.Value = "";
        After(3, BackScene);
    }

    /// <summary>
    /// The recording screen may open without a video. For others this reports the failure itself,
    /// so callers just return.
    /// </summary>
    bool HasVideo(JsonNode lesson)
    {
        if (lesson.Text("video_url") != "" || redirectScene == "class/record") return true;
        Fail("课件视频都没有！");
        return false;
    }

    /// <summary>
    /// Also empties the ids of a combined lesson, which would otherwise remain from the one before.
    /// OpenCombined therefore calls this before it fills them.
    /// </summary>
    void ReadLesson(string lessonId, JsonNode data)
    {
        LessonAnswer.ReadHead(lessonId, data);
        (bitLessonName, bitCourseId, bitCombinIds) = (data.Text("name"), data.Text("course_id"), []);
    }

    /// <summary>What a lesson has, whichever player shows it.</summary>
    void QueueLesson(string lessonId, JsonNode data)
    {
        ReadLesson(lessonId, data);
        (LessonData.Instance.profile_video, LessonData.Instance.materialsJsonNode) = (data.Text("profile_video"), data.At("materials"));
        LessonAnswer.KeepDocument(lessonId, data);
        Add(lessonId, data, DFileType.Other, "caption");
        Add(lessonId, data, DFileType.Video, "profile_video");
        dealLessResource(lessonId, data.At("materials") as JsonArray);
    }

    void OpenLesson(string lessonId, JsonNode data, string text)
    {
        // Checked before anything is stored or queued for the lesson.
        if (!HasVideo(data)) return;
        LessonData lesson = LessonData.Instance;
        (lesson.type, lesson.currentLessonId, lesson.responseTextStr) = (0, lessonId, text);
        // LessonData gets the local path where the video will lie, not its web address; without an
        // address it is empty text.
        lesson.video_url = addDownloadQueue(lessonId, data.Text("video_url"), DFileType.Video);
        lesson.is_next_combine = data.Flag("is_next_combine");
        QueueLesson(lessonId, data);
        LessonAnswer.ReadProgress(data);
        (_redirectParams["mainVideoPath"], _redirectParams["event_data"]) = (lesson.video_url, lesson.event_data);
        // The document names further files that are not among the materials, and they are queued
        // as well.
        AddDocumentFiles(lessonId, lesson.event_data);
        // The archive is queued in addition to the single files, and as a Zip, unlike in
        // OpenBlocks.
        if (data.Flag("is_use_zip")) Add(lessonId, data, DFileType.Zip, "zip_src");
        startDownloadFile();
    }

    void OpenBlocks(string lessonId, JsonNode data)
    {
        QueueLesson(lessonId, data);
        // The archive is only kept: the blocks play the files that were queued one by one.
        if (LessonAnswer.ArchiveToFetch(lessonId, data) != "") Add(lessonId, data, DFileType.Other, "zip_src");
        startDownloadFile();
    }

    // Several lessons taught as one; each keeps its own folder.

    public void loadCombineLessonResource(string lessonId, string courseId)
    {
        // Remembered because the text is replaced while the request runs, and put back as soon as
        // the answer is there.
        string label = loadingText.Value;
        // A waiting tip would lie over the way back.
        loadingText.Value = "正在请求资源...";
        string address = $"lessons/lesson_info?lesson_id={Uri.EscapeDataString(lessonId)}&course_id={Uri.EscapeDataString(courseId)}";
        Ask().Send(APIRequest.kHttpMethodGET, address, null, (_, isSuccess, text) =>
        {
            if (this == null) return;
            loadingText.Value = label;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            // A request that failed shows its raw text; an answer that refuses shows the fault
            // read from it.
            if (!isSuccess) FailRequest("请求报错: " + text);
            else if (!APIRequest.IsAgreed(answer)) FailRequest(APIRequest.FaultOf(answer));
            else OpenCombined(lessonId, answer.At("data"));
        });
    }

    void OpenCombined(string lessonId, JsonNode data)
    {
        _redirectParams["lessonId"] = lessonId;
        // A lesson that is no combination queues nothing here and goes straight on to
        // startDownloadFile.
        if (data.Flag("is_combination"))
        {
            ReadLesson(lessonId, data);
            bitLessonTips = data.Text("transfer_tips");
            // The ids keep the order of knowledge_set.
            bitCombinIds = [.. data.At("knowledge_set").Items().Select(lesson => lesson.Text("id"))];
            foreach (JsonNode lesson in data.At("knowledge_set").Items())
            {
                LessonAnswer.KeepDocument(lesson.Text("id"), lesson);
                // One member without a video stops the whole combination, since the return skips
                // startDownloadFile.
                if (!HasVideo(lesson)) return;
                QueueMember(lesson.Text("id"), lesson);
            }
        }
        startDownloadFile();
    }

    static void QueueMember(string lessonId, JsonNode lesson)
    {
        Add(lessonId, lesson, DFileType.Other, "caption");
        Add(lessonId, lesson, DFileType.Video, "video_url");
        dealLessResource(lessonId, lesson.At("practice_materials") as JsonArray);
        // event_data is itself JSON text inside the answer and has to be parsed before its
        // resources can be read.
        foreach (JsonNode resource in JsonReading.Parse(lesson.Text("event_data")).At("resources").Items())
            QueueResource(lessonId, (ResourceType)resource.Int("type"), resource.At("data"));
    }

    /// <summary>
    /// Maps a resource's type to the fields that hold its addresses. Types without a case queue
    /// nothing.
    /// </summary>
    static void QueueResource(string lessonId, ResourceType type, JsonNode data)
    {
        switch (type)
        {
            case ResourceType.ResourceType_Image or ResourceType.ResourceType_Audio:
                Add(lessonId, data, DFileType.Other, "url");
                break;
            case ResourceType.ResourceType_Video:
                Add(lessonId, data, DFileType.Video, "url");
                break;
            case ResourceType.ResourceType_Tuner or ResourceType.ResourceType_KalimbaTuner:
                AddTuner(lessonId, data.At("videoArr"), data.At("voiceArr"));
                break;
            case ResourceType.ResourceType_Stave or ResourceType.ResourceType_NumberedScore or ResourceType.ResourceType_DrumStave
                or ResourceType.ResourceType_MusicalNotation or ResourceType.ResourceType_StaveGame:
                Add(lessonId, data, DFileType.Other, "bgtName", "original_url", "accompaniment_url");
                break;
            // These are scores with a video. The call with the Stave type queues the sheet and its
            // sounds, and the video is added after it, so up to four files come from one resource.
            case ResourceType.ResourceType_VideoStaveInternal or ResourceType.ResourceType_VideoStaveExternal
                or ResourceType.ResourceType_AIGamePractice or ResourceType.ResourceType_NumberedScoreVideo
                or ResourceType.ResourceType_DrumGamePractice or ResourceType.ResourceType_DrumStavePractice
                or ResourceType.ResourceType_MusicalNotationVideo or ResourceType.ResourceType_VideoStaveExternalGuitar:
                QueueResource(lessonId, ResourceType.ResourceType_Stave, data);
                Add(lessonId, data, DFileType.Video, "videoUrl");
                break;
            case ResourceType.ResourceType_Quiz:
                // For a quiz the url field holds a JSON document, not an address.
                AddQuestions(lessonId, JsonReading.Parse(data.Text("url")));
                break;
            case ResourceType.ResourceType_MusicalBasisGame:
                JsonNode game = JsonReading.Parse(data.Text("url"));
                dealMiniGameResource(lessonId, game);
                // dealMiniGameResource queues the game's data and guides but no bundles, so they
                // are added here.
                AddBundles(game.Int("game_type"));
                break;
        }
    }
}
