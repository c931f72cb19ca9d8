using System.Text.Json.Nodes;
using CSGames;

namespace Games;

static class OtherScore
{
    /// <summary>The address of a score as the lesson has fetched it.</summary>
    public static string Fetched(string score)
    {
        const string Address = "http://localhost/other.bgt";
        File.WriteAllText(TimedGame.ConvertLessionUrl(Address), score);
        return Address;
    }

    /// <summary>The game begins anew with a score of the play's own.</summary>
    public static void PlayOther(this TimedGame game, string score, int version = 0, string passScore = "A")
    {
        JsonNode material = JsonNode.Parse(game.jsonDataStr)["game_group"], entry = material["game_data"][0]["material_data"][0];
        (entry["bgt"], entry["version"], entry["passScore"]) = (Fetched(score), version, passScore);
        game.InitData(material);
        game.BranchPlay();
    }
}
