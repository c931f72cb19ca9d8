using System.Text.Json.Nodes;
using CSAdapter;
using CSAppScripts;
using Xunit;

namespace Games;

public sealed partial class SessionTests
{
    [Theory, InlineData(35), InlineData(104)]
    public void A_bar_line_game_tells_the_question_bank_how_long_it_took(int type)
    {
        Enter();
        string sample = File.ReadAllText(GameCatalog.Find(type).File).Replace("${base}", CommParameterAdapter.LocalService);
        JsonNode question = JsonNode.Parse(sample)["data"]["materials"][0]["game_group"]["game_data"][0];
        question["game_type"] = type;
        string bank = $$"""{"data":[{"game_id":"77","game_data":[{"game_type":{{type}}},{{question.ToJsonString()}}]}]}""";
        GameCatalog.Open(0, "游戏题库", new Dictionary<string, object> { ["jsonData"] = bank, ["gameType"] = $"{type}", ["curIndex"] = "0" });
        Child.Find("Marks/hint0");
        Child.Wait(2);
        PlaceBarLines.Divide(Child, type == 35 ? PlaceBarLines.kitchen[0] : PlaceBarLines.road[0]);
        Press("View/Right");
        ExpectMenu();
        JsonNode result = JsonNode.Parse(room.Journal.For("new_question/submit").Single()["result_data"]);
        Assert.Equal((35, "77"), ((int)result["game_type"], (string)result["game_id"]));
        Assert.InRange((float)result["time_consumed"], 1, 10);
    }

    [Fact]
    public void The_question_bank_also_asks_with_tiles()
    {
        Enter();
        string sample = File.ReadAllText(GameCatalog.Find(30).File).Replace("${base}", CommParameterAdapter.LocalService);
        string question = JsonNode.Parse(sample)["data"]["materials"][0]["game_group"].ToJsonString();
        GameCatalog.Open(0, "游戏题库", new Dictionary<string, object> { ["jsonData"] = $$"""{"data":[{{question}}]}""", ["gameType"] = "30", ["curIndex"] = "0" });
        Child.Find("WhiteBlockBeatItem0");
        Child.Tap("Canvas/Back");
        ExpectMenu();
    }
}
