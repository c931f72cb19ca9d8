namespace CSGames;

/// <summary>The result that games with questions send along.</summary>
public sealed class ResultDataClass
{
    public int total_time, game_type;
    public float max_rate;
    public int[] resultArr;
    public float percentage;

    public string ToJson() => new JsonObject
    {
        ["total_time"] = total_time,
        ["game_type"] = game_type,
        ["max_rate"] = max_rate,
        ["resultArr"] = new JsonArray([.. (resultArr ?? []).Select(result => (JsonNode)result)]),
        ["percentage"] = percentage,
    }.ToJsonString();
}
