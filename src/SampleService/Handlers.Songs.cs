using System.Text.Json.Nodes;

namespace SampleService;

// The practice guides of songs, their rankings, and the children's favourites.
sealed partial class Handlers
{
    JsonNode Guide(Request request)
    {
        string song = request["score_id"];
        JsonNode answer = answers.Read("score/guides/" + song) ?? answers.Read("score/guide");
        answer["data"]["collected"] = Caller(request).Favourites.Contains(song) ? 1 : 0;
        return answer;
    }

    /// <summary>A second click takes the song out again.</summary>
    JsonNode ClickFavourite(Request request)
    {
        HashSet<string> favourites = Caller(request).Favourites;
        string song = request["score_id"];
        if (!favourites.Remove(song)) favourites.Add(song);
        return Answers.Success();
    }

    /// <summary>The place of this run. The ranking shows the child's best one.</summary>
    JsonNode RankScore(Request request)
    {
        string song = request["mid"];
        int score = request.Number("score");
        Account account = Caller(request);
        if (score > account.BestScores.GetValueOrDefault(song))
            (account.BestScores[song], account.BestLevels[song]) = (score, request["level"]);
        return Answers.Success(new JsonObject { ["totrank"] = PlaceAmong(Ranking(song), score) });
    }

    /// <summary>0, which is none, without points.</summary>
    static int PlaceAmong(JsonNode ranking, int score) =>
        score <= 0 ? 0 : 1 + ranking["data"]["rank"].AsArray().Count(entry => (int)entry["score"] > score);

    /// <summary>The scores in the file are those of a song with 17 beats; a longer one earns more.</summary>
    JsonNode Ranking(string song)
    {
        JsonNode answer = answers.Read("score/get_rank");
        int beats = (int?)answers.Read("score/" + song)?["data"]?["score"]?["song"]?["beats"] ?? 17;
        foreach (JsonNode entry in answer["data"]["rank"].AsArray()) entry["score"] = (int)entry["score"] * beats / 17;
        return answer;
    }

    /// <summary>One page of it; the cursor is the number of entries before it.</summary>
    JsonNode RankingPage(Request request)
    {
        string song = request["score_id"];
        JsonNode answer = Ranking(song), data = answer["data"];
        Account account = Caller(request);
        int best = account.BestScores.GetValueOrDefault(song), place = PlaceAmong(answer, best);
        (data["my_score"], data["my_rank"]) = (best, place);
        JsonArray all = data["rank"].AsArray();
        // All guests are one account, and see their own place once they sign in.
        if (place > 0 && account.Uid > 0)
        {
            JsonObject profile = ProfileOf(account);
            all.Insert(place - 1, new JsonObject
            {
                ["uid"] = account.Uid,
                ["nickname"] = (string)profile["nickname"],
                ["score"] = best,
                // An earlier version kept no grade with the score; whoever comes next in the list has about the same.
                ["plevel"] = account.BestLevels.GetValueOrDefault(song) ?? (string)all.ElementAtOrDefault(place - 1)?["plevel"] ?? "E",
                ["avatar"] = (string)profile["avatar_url"],
            });
        }
        data["limit_number"] = all.Count;
        foreach ((int i, JsonNode entry) in all.Index()) entry["rank"] = i + 1;
        int first = int.TryParse(request["last_id"], out int cursor) ? cursor : 0;
        int count = int.TryParse(request["count"], out int asked) ? asked : all.Count;
        JsonArray page = [.. all.Skip(first).Take(count).Select(entry => entry.DeepClone())];
        (data["rank"], data["last_id"]) = (page, first + page.Count);
        return answer;
    }
}
