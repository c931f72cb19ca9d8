using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using CSAppScripts;
using StageEngine;
using Tests.Foundation;
using Xunit;

namespace Games;

/// <summary>Ordinary scores, such as any teacher writes, in games that lay them out in a way of their own.</summary>
[Collection("stage")]
public sealed class ScoreInViewTests(Classroom room) : IClassFixture<Classroom>, IDisposable
{
    /// <summary>All but the flats begin with an empty measure. What lies highest or lowest comes first, so that the first picture shows it.</summary>
    static readonly Dictionary<string, string> scores = new()
    {
        ["piano"] = Score("C", "`1 `,o; `4 4 4 4 `,c c g g; `4 4 2 `,a a g;")
            + "@Stave{\\program 0 \\clef 2}\n`1 `,o; `2 2 `,c,+g, c,+g,; `2 2 `,c,+g, c,+g,;",
    };

    static string Score(string key, string notes, int clef = 1) =>
        $"@Stave{{\\program 0 \\clef {clef}}}\n@M{{\\time 4/4 \\tempo 96 \\key {key}}},\n{notes}\n";

    readonly TempFolder folder = new();
    Child Child => room.Child;

    public void Dispose() => folder.Dispose();

    void Open(int type, string card, string score)
    {
        room.Enter();
        File.WriteAllText(folder.Path + "/score.bgt", scores[score]);
        room.Service.AddFolder("view", folder.Path);
        string text = File.ReadAllText(GameCatalog.Find(type, card).File);
        JsonNode sample = JsonNode.Parse(Regex.Replace(text, "(\"bgt(Url)?\": *)\"[^\"]*\"", "$1\"${base}/view/score.bgt\""));
        JsonNode entry = sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0];
        entry.AsObject().Remove("is_max_stave");
        // No film comes first.
        if (entry["parts"]?[0]["mode"] != null) entry["parts"] = JsonNode.Parse("""[{"mode":4,"next":[{"index":-1}]}]""");
        GameCatalog.OpenSample(sample.ToJsonString());
    }

    [Theory]
    [InlineData(109, "双手弹小星星", "piano")]
    [InlineData(132, "口风琴", "piano")]
    [InlineData(134, "跟着谱子弹", "piano")]
    [InlineData(138, "钢琴陪练", "piano")]
    [InlineData(110, "峡谷滑索", "piano")]
    [InlineData(135, "彩色琴键", "piano")]
    public void A_score_can_be_read_in_the_first_picture(int type, string card, string names)
    {
        foreach (string name in names.Split(' '))
        {
            Open(type, card, name);
            Child.Wait(3);
            room.TakePicture($"{type} {card} {name}");
            Assert.False(Child.Sees("part2ContentNode"), $"{name}: there is a second staff.");
            room.Leave();
        }
        Assert.Empty(room.Faults);
    }

    static readonly (float, int)[] melody = LittleStar.Melody[..7];

    [Theory]
    [InlineData(93, "来视唱啦")]
    [InlineData(134, "跟着谱子弹")]
    public void The_melody_of_a_piano_part_is_all_that_is_asked_for(int type, string card)
    {
        Open(type, card, "piano");
        room.Journal.Clear();
        Child.WaitUntil(() => LittleStar.Staff != null, "staff");
        if (type == 93) SingFruitGame.Sing(Child, melody);
        else Child.InTime(Child.Sound, melody);
        Child.AwaitPost("getStar=3");
        Child.AwaitPanel();
        room.TakePicture($"{type} result of a melody");
        Assert.Empty(room.Faults);
    }
}
