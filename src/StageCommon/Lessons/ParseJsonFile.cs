using System.Text.Json.Nodes;
using CSUtils;
using StgUtils;

namespace StgComm;

/// <summary>Finds the files that a lesson's document names, wherever they stand in it.</summary>
public sealed class ParseJsonFile : Singleton<ParseJsonFile>
{
    const string tag = "DealGameData";

    /// <summary>Every web address at any depth, but those of pages. One that was copied may have blanks around it.</summary>
    public static IEnumerable<string> FilesIn(JsonNode node) => node switch
    {
        JsonObject members => members.SelectMany(member => FilesIn(member.Value)),
        JsonArray items => items.SelectMany(FilesIn),
        JsonValue value when value.TryGetValue(out string url) && IsFile(url.Replace("\"", "").Trim()) => [url.Trim()],
        _ => [],
    };

    static bool IsFile(string url) =>
        WebCall.IsWebAddress(url) && Path.GetExtension(url.Split('?')[0]) is not (".html" or ".php");

    /// <summary>Queues the files for the next download.</summary>
    /// <param name="checkFileExit">Leaves out those that are here already.</param>
    public void SetDataForGame(JsonNode node, bool checkFileExit)
    {
        if (node == null) return;
        CLog.i(tag, "Json数据........" + node.ToJsonString());
        foreach (string url in FilesIn(node).Distinct())
        {
            string path = CLessonUtil.URLtoLessonPath(url);
            if (CLessonUtil.IsLessonPath(path) && !(checkFileExit && WebStore.Has(url, path))) _ = new DFile(url, path);
        }
    }

    public static void DownloadAllHttpFileObj(JsonObject node, Dictionary<string, string> files)
    {
        foreach (string url in FilesIn(node)) files[url] = "Other";
    }

    /// <summary>The files in the documents that a lesson's resources hold as text. One that can't be read costs only itself.</summary>
    public static void dealLessResource_eventData(string document, Dictionary<string, string> files)
    {
        if (string.IsNullOrEmpty(document)) return;
        JsonNode lesson = JsonReading.Parse(document);
        if (lesson == null) CLog.Ex(tag, "不能下载...event_data--json数据有问题..." + document);
        foreach (var (index, resource) in lesson.At("resources").Items().Index())
        {
            string text = resource.At("data").Text("url");
            if (JsonReading.Parse(text) is JsonObject inner) DownloadAllHttpFileObj(inner, files);
            else if (text != "") CLog.Ex(tag, $"不能下载...event_data--json数据有问题.....{index}....{text}");
        }
    }
}
