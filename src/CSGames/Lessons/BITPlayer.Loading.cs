using static CSAppScripts.ResourceType;

namespace CSGames;

// From the service's answer to a lesson that is ready to play.
public sealed partial class BITPlayer
{
    /// <summary>Of these games the material of the service counts, not that of the document.</summary>
    static readonly int[] gamesFromMaterials = [8, 14, 24, 26, 47, 56];

    static Appersion Edition => ApplicationData.Instance.appType;

    void AskForLesson()
    {
        string name = CSceneManager.GetStrParams("lessonName"), stored = LessonData.Instance.responseTextStr;
        Tipsmanager.ShowTips(TipType.TipType_wait, Object, name == "" ? "正在加载" : "正在加载:" + name);
        string url = Edition == Appersion.InstitutionEdition ? $"lessons/{lessonId}?with_material=true"
            : string.IsNullOrEmpty(stored) ? $"lessons/{lessonId}?include_children=true"
            : "";
        CLog.i(_tag, "BITPlayer-------------url >" + url);
        if (url == "") onLessonDataCallback(null, true, stored);
        else APIRequest.Create().Send(APIRequest.kHttpMethodGET, url, null, onLessonDataCallback);
    }

    void onLessonDataCallback(APIRequest apiRequest, bool isSuccess, string responseText)
    {
        if (this == null) return;
        Tipsmanager.HideTips();
        if (!isSuccess)
        {
            PanelManager.ShowToast(1, "课程数据获取失败");
            return;
        }
        try { ReadAnswer(JsonReading.Parse(responseText), apiRequest?.url); }
        catch (Exception e)
        {
            CLog.Ex(_tag, "课程解析异常", e);
            PanelManager.ShowToast(1, "课程解析异常");
        }
    }

    void ReadAnswer(JsonNode answer, string url)
    {
        if (answer.Int("error") != 0)
        {
            string failure = $"onLessonDataCallback 请求报错 {answer.Int("error")} - {answer.Text("msg")}";
            LogTracker.LogWithURL(url, failure, LogTrackerType.NetworkError);
            CLog.E(_tag, failure);
            return;
        }
        JsonNode data = answer.At("data"), property = data.At("property"), materials = data.At("materials");
        ReadLesson(data);
        ReadCourse(data);
        materialId = data.Text("id");
        showIntegralTimes = property.Int("show_intrgral_time");
        ShowTeacher();
        SetBottomControlNodeState(property.Int("is_show_bottom_progress", 1));
        initAudio();
        OnAPIDataOK(LessonData.Instance.video_url, LessonData.Instance.event_data, LessonData.Instance.caption_url, materials);
        UseGameMaterials(materials);
        UseRemarks(materials);
        _dealResourceObject();
    }

    void ReadLesson(JsonNode data)
    {
        LessonData lesson = LessonData.Instance;
        (lesson.type, lesson.lessonId, lesson.currentLessonId) = (0, lessonId, lessonId);
        // What is played was fetched before this screen opened.
        lesson.video_url = LessonUtil.URLtoLessonPath(data.Text("video_url"), lessonId, true);
        lesson.caption_url = data.Text("caption") is { Length: > 0 } captions ? LessonUtil.URLtoLessonPath(captions, lessonId, false) : "";
        LessonAnswer.ReadHead(lessonId, data);
    }

    static void ReadCourse(JsonNode data)
    {
        LessonAnswer.ReadProgress(data);
        CourseData course = LessonData.Instance.courseData;
        course.courseId = data.Text("course_id");
        course.game_audio_list = JSONUtil.ConvertStringArr(data.At("game_audio_list")) ?? [];
        (course.started_at, course.graduated_at) = (data.At("course").Long("started_at"), data.At("course").Long("graduated_at"));
    }

    /// <summary>Some courses have a teacher to ask.</summary>
    void ShowTeacher()
    {
        UserData teacher = LessonData.Instance.courseData.teacherUserData;
        showGetHelp = !string.IsNullOrEmpty(teacher.wechat_id);
        if (showGetHelp) ImageLoader.Instance.LoadImage(teacher.avatar_url, Node("helpButton/Mask/Avatar").Get<Image>(), false, null, true);
    }

    /// <summary>Opens the video, then reads the document: the dots are set when the video's length is known.</summary>
    void OnAPIDataOK(string videoPath, string jsonStr, string caption_url, JsonNode materials)
    {
        titleText.Value = LessonData.Instance.lessonName;
        if (!_mediaPlayer.OpenMedia(videoPath, false)) LogTracker.LogException("打开视频失败", Environment.StackTrace, videoPath);
        _mediaPlayer.AudioVolume = isLoud ? 1 : 0.7f;
        string missing = string.IsNullOrEmpty(videoPath) ? "视频地址为空"
            : videoPath.StartsWith("http", StringComparison.Ordinal) || File.Exists(videoPath) ? ""
            : "视频文件不存在";
        if (missing != "")
        {
            PanelManager.ShowToast(1, missing);
            LogTracker.LogException(missing, Environment.StackTrace, videoPath);
        }
        if (!string.IsNullOrEmpty(caption_url)) _mediaPlayer.EnableSubtitles(caption_url);
        _bitEvents = BITParse.ParseEvents(jsonStr, out _bitResources, true);
        AppendJsonBit_MedalState(materials);
        (_curEventIndex, _eventsEnd) = (0, false);
    }

    void UseGameMaterials(JsonNode materials)
    {
        foreach (JsonNode material in materials.Items())
            if (material.Text("type") == "game"
                && gamesFromMaterials.Contains(material.Int("game_type"))
                && _bitResources.TryGetValue(material.Int("id"), out BITResource resource))
                resource.data = new SampleData { url = material.ToJsonString() };
    }

    void UseRemarks(JsonNode materials)
    {
        _bitMaterials = [];
        foreach (JsonNode material in materials.Items())
        {
            if (material == null) continue;
            BITResource parsed = BITParse.ParseAPIResource(material);
            _bitMaterials.TryAdd(parsed.id, parsed);
            if (!_bitResources.TryGetValue(parsed.id, out BITResource resource)) continue;
            resource.remarks = parsed.remarks;
            if (resource.data is StaveData score && parsed.data is StaveData newScore)
                resource.data = score with { remark = newScore.remark, inClassGameType = newScore.inClassGameType };
            else if (resource.data is VideoStaveData demo && parsed.data is VideoStaveData newDemo)
                resource.data = demo with { remark = newDemo.remark, inClassGameType = newDemo.inClassGameType };
        }
    }

    // Views

    /// <summary>Kinds that take over the view of another one, the likeliest first.</summary>
    static readonly Dictionary<ResourceType, ResourceType[]> relatives = new()
    {
        [ResourceType_Stave] = [ResourceType_VideoStaveInternal, ResourceType_VideoStaveExternal, ResourceType_VideoStaveExternalGuitar],
        [ResourceType_VideoStaveInternal] = [ResourceType_Stave, ResourceType_VideoStaveExternal, ResourceType_VideoStaveExternalGuitar],
        [ResourceType_VideoStaveExternal] = [ResourceType_VideoStaveInternal, ResourceType_Stave],
        [ResourceType_VideoStaveExternalGuitar] = [ResourceType_VideoStaveInternal, ResourceType_Stave],
        [ResourceType_DrumStave] = [ResourceType_DrumStavePractice],
        [ResourceType_DrumStavePractice] = [ResourceType_DrumStave],
        [ResourceType_NumberedScore] = [ResourceType_NumberedScoreVideo],
        [ResourceType_NumberedScoreVideo] = [ResourceType_NumberedScore],
        [ResourceType_MusicalNotation] = [ResourceType_MusicalNotationVideo],
        [ResourceType_MusicalNotationVideo] = [ResourceType_MusicalNotation],
    };

    void _dealResourceObject()
    {
        _bitResourceObjects = [];
        foreach (BITResource resource in _bitResources.Values)
        {
            ResourceType type = resource.type;
            if (relatives.TryGetValue(type, out ResourceType[] others)
                && others.FirstOrDefault(_bitResourceObjects.ContainsKey, ResourceType_Null) is var other and not ResourceType_Null)
            {
                _bitResourceObjects[type] = _bitResourceObjects[other];
                continue;
            }
            // Every game is made ahead of time; they share one host.
            if (type == ResourceType_MusicalBasisGame) LittleGameAssetsTools.LoadAssetBundle(resource.sub_type);
            if (type == ResourceType_MusicalBasisGame || !_bitResourceObjects.ContainsKey(type))
            {
                IBITResourceObject view = BITResourceObjectFactory.CreateObject(type, resource.sub_type);
                if (view == null) continue;
                view.GetGameObject().Transform.SetParent(Transform, false);
                _bitResourceObjects[type] = view;
            }
            resource.obj = _bitResourceObjects[type];
        }
    }
}
