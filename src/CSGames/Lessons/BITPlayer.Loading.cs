/*
 * Gets the data of a single lesson and turns it into a video, a list of events and their
 * resources. AskForLesson takes the lesson from the service or from stored text, and both ways end
 * in the same callback. UseLesson then reads the lesson, lets OnAPIDataOK open the video and parse
 * the document, and finally lays the service's materials over the parsed resources.
 */
namespace CSGames;

// From the service's answer to a lesson that is ready to play.
public sealed partial class BITPlayer
{
    static Appersion Edition => ApplicationData.Instance.appType;

    void AskForLesson()
    {
        string stored = LessonData.Instance.responseTextStr;
        string id = Uri.EscapeDataString(lessonId);
        // The institution edition asks even when text is stored; other editions ask only if there
        // is none, and an empty url stands for using the stored text.
        string url = Edition == Appersion.InstitutionEdition ? $"lessons/{id}?with_material=true"
            : string.IsNullOrEmpty(stored) ? $"lessons/{id}?include_children=true"
            : "";
        CLog.i(_tag, "BITPlayer-------------url >" + url);
        if (url == "")
        {
            onLessonDataCallback(null, true, stored);
            return;
        }
        ShowWaiting();
        Ask(url, onLessonDataCallback);
    }

    protected override void UseLesson(JsonNode data)
    {
        JsonNode materials = data.At("materials");
        ReadLesson(data);
        LessonData.Instance.video_url = LessonUtil.URLtoLessonPath(data.Text("video_url"), lessonId, true);
        ReadCourse(data);
        materialId = data.Text("id");
        ReadProperties(data);
        initAudio();
        // Fills _bitResources, which the two calls after it change, so it cannot move below them.
        OnAPIDataOK(LessonData.Instance.video_url, LessonData.Instance.event_data, LessonData.Instance.caption_url, materials);
        dealctivityNodeData(materials);
        dealMaterialsRemarks(materials);
        _dealResourceObject();
    }

    /// <summary>Opens the video, then reads the document: the dots are set when the video's length is known.</summary>
    void OnAPIDataOK(string videoPath, string jsonStr, string caption_url, JsonNode materials)
    {
        titleText.Value = LessonData.Instance.lessonName;
        OpenVideoFile(videoPath);
        _mediaPlayer.AudioVolume = isLoud ? 1 : 0.7f;
        if (!string.IsNullOrEmpty(caption_url)) _mediaPlayer.EnableSubtitles(caption_url);
        resetVideoSubtitlesText();
        _bitEvents = BITPlayerData.ReadEvents(jsonStr, out _bitResources, true);
        // Materials are null when a lesson is opened without the service, so this call must accept
        // that.
        AppendJsonBit_MedalState(materials);
        (_curEventIndex, _eventsEnd) = (0, false);
    }

    void dealctivityNodeData(JsonNode materials)
    {
        foreach (JsonNode material in materials.Items())
            if (material.Text("type") == "game"
                && LittleGameTypeList.Of(material.Int("game_type")).TakesServiceMaterial
                && _bitResources.TryGetValue(material.Int("id"), out BITResource resource))
                resource.data = new SampleData { url = material.ToJsonString() };
    }

    void dealMaterialsRemarks(JsonNode materials)
    {
        _bitMaterials = [];
        foreach (JsonNode material in materials.Items())
        {
            if (material == null) continue;
            BITResource parsed = BITParse.ParseAPIResource(material);
            // With a repeated id the first material stays in the map, yet later ones still update
            // the resource below.
            _bitMaterials.TryAdd(parsed.id, parsed);
            // Materials that the document does not mention remain in the map but change nothing
            // else.
            if (!_bitResources.TryGetValue(parsed.id, out BITResource resource)) continue;
            if (!string.IsNullOrEmpty(parsed.remarks)) resource.remarks = parsed.remarks;
            // Only the remark and the game type come from the service, the rest from the document,
            // and only if both sides hold the same kind of data.
            if (resource.data is StaveData score && parsed.data is StaveData newScore)
                resource.data = score with { remark = newScore.remark, inClassGameType = newScore.inClassGameType };
            else if (resource.data is VideoStaveData demo && parsed.data is VideoStaveData newDemo)
                resource.data = demo with { remark = newDemo.remark, inClassGameType = newDemo.inClassGameType };
        }
    }
}
