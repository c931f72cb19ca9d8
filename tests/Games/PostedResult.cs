using System.Text.Json.Nodes;
using Xunit;

namespace Games;

static class PostedResult
{
    /// <summary>Waits for the result, and compares fields of the game's own part of it, such as "missCount=0 percentage=100".</summary>
    public static void Reports(this Child child, string fields, int status = 0)
    {
        child.WaitUntil(() => Classroom.HasPosted($"completed={status}"), "result at the service", 90);
        JsonNode data = JsonNode.Parse(Classroom.Posted("result_data"));
        Assert.Equal(fields, string.Join(' ', fields.Split(' ').Select(field => field.Split('=')[0]).Select(key => $"{key}={data[key]}")));
    }
}
