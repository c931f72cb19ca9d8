using Games;
using Xunit;

namespace Fair;

/// <summary>Who plays right gets the best grade, a little early or late too; who plays wrong or not at all gets the lowest.</summary>
/// <remarks>With SCORES=all in the environment every score is played; `bench fair` does that and prints the shares.</remarks>
[Collection("stage")]
public sealed class FairTests(Classroom room) : IClassFixture<Classroom>
{
    static readonly string[] always = ["mixed lengths", "ties, rests and chords", FairScores.TwoHands];

    public static TheoryData<string, string> Rounds
    {
        get
        {
            bool isAll = Environment.GetEnvironmentVariable("SCORES") == "all";
            TheoryData<string, string> rounds = [];
            foreach (FairGame game in FairSession.All.Where(game => isAll || !game.IsLong))
                foreach (string score in isAll ? FairScores.All.Select(score => score.Name) : always)
                    if (game.Takes(score)) rounds.Add(game.Name, score);
            return rounds;
        }
    }

    [Theory, MemberData(nameof(Rounds))]
    public void Right_playing_earns_the_best_grade_and_silence_the_lowest(string name, string score)
    {
        FairGame game = FairSession.All.First(game => game.Name == name);
        using FairSession session = new(room);
        var faults = Enum.GetValues<Manner>()
            .Where(manner => manner != Manner.Wrong || game.HasWrong)
            .Where(manner => manner is not (Manner.Early or Manner.Late) || !game.Waits)
            .Select(manner => (manner, Fault: session.Judge(game, score, manner)))
            .Where(round => round.Fault != null)
            .Select(round => $"{round.manner}: {round.Fault}")
            .ToList();
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }
}
