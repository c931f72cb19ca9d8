/*
 * Searches JSON for file links and queues them as downloads. SetDataForGame stores its options,
 * lets the static walkers collect links in a dictionary keyed by address, and hands each to
 * _addDownloadQueue, where constructing a DFile is what enters it in the download table.
 * dealLessResource_eventData uses the same walkers on a lesson document but just fills the
 * caller's dictionary. The options live on the singleton, so _addDownloadQueue follows those of
 * the latest SetDataForGame.
 */
namespace CSGames;

/// <summary>Finds the files that a game's material names, wherever they stand in it.</summary>
public sealed class DealGameData : Singleton<DealGameData>
{
    const string tag = "DealGameData";

    public bool checkFileExit { get; private set; }
    public bool savePathAppendtmp { get; private set; }

    public void SetDataForGame(JsonNode node, string lessonId, int gameType, bool checkFileExit, bool savePathAppendtmp)
    {
        // Returns before the options are stored, so those of the previous call stay in force.
        if (node == null) return;
        (this.checkFileExit, this.savePathAppendtmp) = (checkFileExit, savePathAppendtmp);
        CLog.i(tag, "Json数据........" + node.ToJsonString());
        var files = new Dictionary<string, DFileType>();
        DownloadAllHttpFileObj(node, files, "解析游戏数据");
        foreach ((string url, DFileType type) in files) _addDownloadQueue(lessonId, url, type);
    }

    public static void DownloadAllHttpFileObj(JsonNode node, Dictionary<string, DFileType> files, string log)
    {
        // A mini-game's material may be the bare list of its games.
        if (node is JsonArray games) _DownloadAllHttpFileArr(games, files, log);
        foreach ((string key, JsonNode value) in node as JsonObject ?? []) _DownloadAllHttpFileItem(key, value, files, log);
    }

    public static void _DownloadAllHttpFileArr(JsonArray array, Dictionary<string, DFileType> files, string log)
    {
        for (int i = 0; i < array.Count; i++)
            _DownloadAllHttpFileItem(i.ToString(System.Globalization.CultureInfo.InvariantCulture), array[i], files, log);
    }

    public static void _DownloadAllHttpFileItem(string key, JsonNode value, Dictionary<string, DFileType> files, string log)
    {
        // The query is cut off just for judging the type: "a.mp4?x=1" is tested as "a.mp4", but
        // the full address stays the key.
        foreach (string url in ParseJsonFile.FilesIn(value))
            files[url] = UtilTools.isMediaLink(url.Split('?')[0]) == 1 ? DFileType.Video : DFileType.Other;
    }

    public void _addDownloadQueue(string lessonId, string url, DFileType type)
    {
        if (string.IsNullOrEmpty(url)) return;
        string path = LessonUtil.URLtoLessonPath(url, lessonId, type == DFileType.Video);
        // With checkFileExit false, a file that is already stored is queued again.
        if (!checkFileExit || !WebStore.Has(url, path)) _ = new DFile(url, path, type);
    }

    /// <summary>The files that the resources of a lesson document name. One that can't be read costs only itself.</summary>
    public static void dealLessResource_eventData(string document, Dictionary<string, DFileType> files)
    {
        if (string.IsNullOrEmpty(document)) return;
        JsonNode lesson = JsonReading.Parse(document);
        if (lesson == null) CLog.Ee(tag, "不能下载...event_data--json数据有问题..." + document);
        // The "url" of a resource is parsed as JSON text here, not fetched as an address.
        foreach (JsonNode resource in lesson.At("resources").Items())
            DownloadAllHttpFileObj(JsonReading.Parse(resource.At("data").Text("url")), files, "");
    }
}
