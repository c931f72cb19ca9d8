namespace CSGames;

/// <summary>One item of a combined lesson: a lesson of its own with a video, events and perhaps practices at its end.</summary>
public sealed class BITPlayerData
{
    /// <summary>Milliseconds.</summary>
    public int duration;
    public string videoPath = "", subtitle = "", lessonId = "", lessonName = "", lessonTips = "";
    public int curPracticeMaterialId;
    public bool hasPractice, isFinished;
    /// <summary>A practice of it could not be opened: it holds nobody on this visit, and is not finished either.</summary>
    public bool isWaived;
    /// <summary>On the clock of the item's own video.</summary>
    public BITEvent[] eventArr = [];
    public Dictionary<int, BITResource> bitResMap = [], practiceResMap = [];

    public static BITPlayerData Read(JsonNode item)
    {
        string id = item.Text("id");
        var data = new BITPlayerData
        {
            duration = item.Int("duration"),
            videoPath = LessonUtil.URLtoLessonPath(item.Text("video_url"), id, true),
            subtitle = item.Text("caption"),
            lessonId = id,
            lessonName = item.Text("name"),
            lessonTips = item.Text("transfer_tips"),
            curPracticeMaterialId = item.Int("practice_material_id"),
            hasPractice = item.At("practice_materials").Items().Any(),
            isFinished = item.Text("study_status") == "completed",
        };
        data.eventArr = ReadEvents(item.Text("event_data"), out data.bitResMap, false);
        BITParse.ParseAPIResourceArr(item.At("practice_materials"), out data.practiceResMap);
        return data;
    }

    /// <summary>What no material tells more about has its name in a teacher's list.</summary>
    public static BITEvent[] ReadEvents(string document, out Dictionary<int, BITResource> resources, bool parseBGT)
    {
        BITEvent[] events = BITParse.ParseEvents(document, out resources, parseBGT);
        foreach (BITResource resource in resources.Values) resource.remarks = resource.name;
        return events;
    }
}
