using System.Text.Json.Nodes;

namespace SampleService;

// The practice guides of songs, and their rankings.
sealed partial class Handlers
{
    JsonNode Guide(Request request) => answers.Read("score/guides/" + request["score_id"]) ?? answers.Read("score/guide");

    /// <summary>One page of the ranking in the file; the cursor is the number of entries before it.</summary>
    JsonNode RankingPage(Request request)
    {
        JsonNode answer = answers.Read("score/get_rank");
        if (answer?["data"]?["rank"] is not JsonArray all) return answer;
        int first = int.TryParse(request["last_id"], out int cursor) ? cursor : 0;
        int count = int.TryParse(request["count"], out int asked) ? asked : all.Count;
        JsonArray page = [.. all.Skip(first).Take(count).Select(entry => entry.DeepClone())];
        (answer["data"]["rank"], answer["data"]["last_id"]) = (page, first + page.Count);
        return answer;
    }
}
