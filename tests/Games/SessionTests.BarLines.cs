/*
 * Runs sample games inside the question bank, the challenge and the show. The tests cut a question
 * out of a catalog sample, put it into the JSON that the host expects, open the host and play or
 * wait. They then check the posted result, the host's move onward or just the first tile, and
 * return to the menu.
 */
using System.Text.Json.Nodes;
using CSAdapter;
using CSAppScripts;
using StgComm;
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
        // The bank's game has two entries, a bare one with only the type and then the full
        // question. Both must stay in game_data, as the game reads its question from this
        // structure.
        string bank = $$"""{"data":[{"game_id":"77","game_data":[{"game_type":{{type}}},{{question.ToJsonString()}}]}]}""";
        GameCatalog.Open(0, "游戏题库", new Dictionary<string, object> { ["jsonData"] = bank, ["gameType"] = $"{type}", ["curIndex"] = "0" });
        Child.Find("Marks/hint0");
        Child.Wait(2);
        PlaceBarLines.Divide(Child, type == 35 ? PlaceBarLines.kitchen[0] : PlaceBarLines.road[0]);
        Press("View/Right");
        ExpectMenu();
        // Single also makes sure that the result is submitted just once. Type 104 is expected to
        // be reported as 35 too, and the time to lie between 1 and 10 seconds.
        JsonNode result = JsonNode.Parse(room.Journal.For("new_question/submit").Single()["result_data"]);
        Assert.Equal((35, "77"), ((int)result["game_type"], (string)result["game_id"]));
        Assert.InRange((float)result["time_consumed"], 1, 10);
    }

    /// <summary>No panel offers the second try there.</summary>
    [Theory, InlineData(104, false), InlineData(104, true), InlineData(4, false)]
    public void A_question_whose_time_runs_out_comes_again_in_a_challenge_and_a_truck_also_in_a_show(int type, bool isShow)
    {
        string card = isShow ? "拼图闯关" : "音乐大挑战";
        // A show takes the type and the game data, a challenge the whole material in first place.
        // DeepClone is needed because a JsonNode can't be given a second parent.
        Dictionary<string, object> run = Changed(card, data =>
        {
            string sample = File.ReadAllText(GameCatalog.Find(type).File).Replace("${base}", room.Service.Address);
            JsonNode game = JsonNode.Parse(sample)["data"]["materials"][0];
            if (isShow) (data["game_type"], data["data"][0]["game_data"]) = ($"{type}", game["game_group"]["game_data"].DeepClone());
            else data["materials"][0] = game.DeepClone();
        });
        run["data_type"] = "2";
        Open(card, run);
        if (type == 4) BalanceGame.BalanceLate(Child);
        else
        {
            Child.Find("Marks/hint0");
            // Lets the time run out without a move. DivideAll can then succeed only if the
            // question has come again.
            Child.Wait(123);
            PlaceBarLines.DivideAll(Child, PlaceBarLines.road, () => { });
        }
        // A show ends with its dialog, while the challenge moves on to its second of three games.
        Child.WaitUntil(() => isShow ? Child.Sees("DialogPanel") : Child.Read("Position") == "2/3", "end of the game");
        CSceneManager.BackScene();
        ExpectMenu();
    }

    [Fact]
    public void The_question_bank_also_asks_with_tiles()
    {
        Enter();
        string sample = File.ReadAllText(GameCatalog.Find(30).File).Replace("${base}", CommParameterAdapter.LocalService);
        // Here the sample's whole game_group serves as the bank's only entry, unlike the bar-line
        // test, which builds the group itself.
        string question = JsonNode.Parse(sample)["data"]["materials"][0]["game_group"].ToJsonString();
        GameCatalog.Open(0, "游戏题库", new Dictionary<string, object> { ["jsonData"] = $$"""{"data":[{{question}}]}""", ["gameType"] = "30", ["curIndex"] = "0" });
        // Finding the first tile is the proof that the game opened; it is then left by the Back
        // button without being played.
        Child.Find("WhiteBlockBeatItem0");
        Child.Tap("Canvas/Back");
        ExpectMenu();
    }
}
