namespace CSGames;

/// <summary>One game of a material: its scores, each with its backing track.</summary>
public sealed record OpernGameData(string gameName, string game_type, string game_id, string[] bgtUrlArr, string[] voiceUrlArr)
{
    /// <summary>Where a material comes from decides how its scores follow each other.</summary>
    public const string CourseSource = "courseSource", MiniGameSource = "gmaeSource";

    public static OpernGameData[] ReadAll(JsonNode games) => [.. games.Items().Select(Read)];

    static OpernGameData Read(JsonNode game)
    {
        JsonNode[] scores = [.. game.At("material_data").Items()];
        string[] UrlsOf(string key) => [.. scores.Select(score => score.Text(key))];
        return new(game.Text("name"), game.Text("game_type"), game.Text("game_id"), UrlsOf("bgt"), UrlsOf("voice"));
    }
}
