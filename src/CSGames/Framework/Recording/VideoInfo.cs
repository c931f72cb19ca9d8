/*
 * Holds what an upload needs to know of one video and turns it into JSON and back, with the values
 * of paramsDict as strings.
 */
namespace CSGames;

/// <summary>A recorded video, as a game hands it to its host.</summary>
public sealed class VideoInfo
{
    public int gameId = -1;
    public string name, path;
    /// <summary>Goes with the request for its upload.</summary>
    public Dictionary<string, string> paramsDict = [];

    public VideoInfo()
    {
        if (ApplicationData.Instance.isChallenge) paramsDict["type"] = "100";
    }

    public VideoInfo(int gameId, string name, string path) : this() => (this.gameId, this.name, this.path) = (gameId, name, path);

    public JsonObject ToJson() => new()
    {
        ["gameId"] = gameId,
        ["name"] = name,
        ["path"] = path,
        ["paramsDict"] = new JsonObject(paramsDict.Select(field => KeyValuePair.Create(field.Key, (JsonNode)field.Value))),
    };

    public static VideoInfo FromJson(JsonNode node)
    {
        if (node == null) return null;
        var info = new VideoInfo(node.Int("gameId", -1), node.Text("name"), node.Text("path"));
        // The constructor has already run, so a type in the JSON replaces the one it set for a
        // challenge. Without a paramsDict object nothing is added.
        foreach ((string key, JsonNode value) in node.At("paramsDict") as JsonObject ?? []) info.paramsDict[key] = value.AsText();
        return info;
    }
}
