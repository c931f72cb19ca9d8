using System.Text.Json;
using System.Text.Json.Nodes;
using static StageEngine.DevLog;

namespace AppScripts;

public sealed partial class @testg
{
    /// <summary>The segments of a tuner's guide video for six strings, in milliseconds: six rows of starts, six of lengths.</summary>
    static readonly int[][] Segments =
    [
        [1150, 89200, 89200, 182200, 400600, 182200, 182200, 257500, 11700, 89200, 11700, 400600, 341700, 257500],
        [1150, 75600, 75600, 165000, 391500, 165000, 165000, 245500, 11700, 75600, 11700, 391500, 327700, 245500],
        [1150, 59500, 59500, 148200, 382800, 148200, 148200, 233900, 11700, 59500, 11700, 382800, 312400, 233900],
        [1150, 43300, 43300, 133000, 375100, 133000, 133000, 221200, 11700, 43300, 11700, 375100, 299000, 221200],
        [1150, 29000, 29000, 118900, 364500, 118900, 118900, 209500, 11700, 29000, 11700, 364500, 285800, 209500],
        [1150, 15200, 15200, 105000, 354800, 105000, 105000, 196800, 11700, 15200, 11700, 354800, 271900, 196800],
        [9050, 12800, 12800, 10600, 2000, 10600, 10600, 10000, 2400, 12800, 2400, 2000, 10000, 10000],
        [9050, 10800, 10800, 13800, 7100, 13800, 13800, 8100, 2400, 10800, 2400, 7100, 11500, 8100],
        [9050, 12700, 12700, 10700, 6500, 10700, 10700, 8100, 2400, 12700, 2400, 6500, 11800, 8100],
        [9050, 12500, 12500, 11800, 5900, 11800, 11800, 8600, 2400, 12500, 2400, 5900, 10900, 8600],
        [9050, 11000, 11000, 10800, 8700, 10800, 10800, 8300, 2400, 11000, 2400, 8700, 10700, 8300],
        [9050, 11400, 11400, 10700, 7500, 10700, 10700, 8500, 2400, 11400, 2400, 7500, 10900, 8500],
    ];

    public static string list2String(IEnumerable<int> list) => "{" + string.Join(",", list ?? []) + "}";

    public void replace()
    {
        int[] order = [0, 4, 2, 5, 10, 7, 5, 8, 12, 2];
        foreach (int[] row in Segments) LogError(list2String([.. order.Select(place => row[place]), 0, 0, 0, 0]));
    }

    /// <summary>Joins five blocks of offsets, each raised by the lengths of those before it.</summary>
    public void test()
    {
        int[] steps = [200, 2000, 20000, 200000, 2000000], joined = new int[50];
        for (int block = 0, raised = 0; block < steps.Length; raised += steps[block++])
            for (int i = 0; i < 10; i++) joined[block * 10 + i] = 10 * i + block + 1 + raised;
        LogError(joined);
    }

    /// <summary>A list in a text in an object in a text must survive the way there and back. Only a failure is logged.</summary>
    public void testJson()
    {
        JsonObject inner = new() { ["json"] = """[{"id":10,"name":"入门学习"},{"id":10,"name":"入门学习"}]""", ["int"] = 10 };
        string outer = new JsonObject { ["json2"] = inner.ToJsonString(), ["tt"] = "111" }.ToJsonString();
        try
        {
            string list = (string)JsonNode.Parse((string)JsonNode.Parse(outer)["json2"])["json"];
            foreach (JsonNode item in JsonNode.Parse(list)?.AsArray() ?? []) _ = (string)item["name"];
        }
        catch (JsonException e)
        {
            Log("JsonException " + e.Message);
        }
    }
}
