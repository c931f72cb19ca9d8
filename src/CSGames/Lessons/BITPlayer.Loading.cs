namespace CSGames;

// From the service's answer to a lesson that is ready to play.
public sealed partial class BITPlayer
{
    /// <summary>Of these games the material of the service counts, not that of the document.</summary>
    static readonly int[] gamesFromMaterials = [8, 14, 24, 26, 47, 56];

    static Appersion Edition => ApplicationData.Instance.appType;

    void AskForLesson()
    {
        string stored = LessonData.Instance.responseTextStr;
        ShowWaiting(CSceneManager.GetStrParams("lessonName"));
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
        JsonNode data = answer.At("data"), materials = data.At("materials");
        ReadLesson(data);
        ReadCourse(data);
        materialId = data.Text("id");
        ReadProperties(data);
        initAudio();
        OnAPIDataOK(LessonData.Instance.video_url, LessonData.Instance.event_data, LessonData.Instance.caption_url, materials);
        UseGameMaterials(materials);
        UseRemarks(materials);
        _dealResourceObject();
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
        resetVideoSubtitlesText();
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
}
