/*
 * Plays game 46 once with three rising tones and once in silence, and checks the best height that
 * is posted.
 */
using System.Text.Json.Nodes;
using Xunit;

namespace Games;

sealed class PitchTest : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(46, "sings the chick into the sky", Sing, "completed=0 getStar=3"),
        new(46, "keeps quiet", child => child.Wait(40.5f), "completed=0 getStar=3 result_data={\"maxAudioValue\":\"0\"}"),
    ];

    static void Sing(Child child)
    {
        foreach (int hertz in (int[])[262, 392, 523])
        {
            child.Sing(hertz);
            child.Wait(3);
            child.Pose($"{hertz}");
        }
        child.Hush();
        child.Wait(1);
        child.Pose("falling");
        // Singing 9 seconds, falling 1 and these 31 make 41, enough for the round to run out
        // before the post is awaited.
        child.Wait(31);
        child.AwaitPost("getStar=3");
        // Four metres for each hertz, less a little for a loud voice.
        Assert.InRange(int.Parse((string)JsonNode.Parse(Classroom.Posted("result_data"))["maxAudioValue"]), 1950, 2150);
    }
}
