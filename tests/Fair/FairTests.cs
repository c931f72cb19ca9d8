/*
 * Turns the list of games into test cases, one for each game and score or for each timed game, and
 * plays each case in several manners. Play runs the manners one after another in a single session
 * and reports their faults together, so one failure does not hide the rest.
 */
using Games;
using Xunit;

namespace Fair;

/// <summary>Who plays right gets the best grade, a little early or late too; who plays wrong or not at all gets the lowest.</summary>
/// <remarks>With SCORES=all in the environment every score is played; `bench fair` does that and prints the shares.</remarks>
[Collection("stage")]
public sealed class FairTests(Classroom room) : IClassFixture<Classroom>
{
    static readonly string[] always = ["mixed lengths", "ties, rests and chords", FairScores.TwoHands];

    static bool IsAll => Environment.GetEnvironmentVariable("SCORES") == "all";

    /// <summary>
    /// Cases carry names, not games, and the tests look the game up again by name; of two games
    /// with the same name only the first would be played.
    /// </summary>
    public static TheoryData<string, string> Rounds
    {
        get
        {
            TheoryData<string, string> rounds = [];
            foreach (FairGame game in FairSession.All.Where(game => IsAll || !game.IsLong))
                foreach (string score in IsAll ? FairScores.All.Select(score => score.Name) : always)
                    if (game.Takes(score)) rounds.Add(game.Name, score);
            return rounds;
        }
    }

    [Theory, MemberData(nameof(Rounds))]
    public void Right_playing_earns_the_best_grade_and_silence_the_lowest(string name, string score)
    {
        FairGame game = FairSession.All.First(game => game.Name == name);
        // A game that waits for the player has no early or late, so those manners are left out.
        Manner[] manners = game.Waits ? [Manner.Exact, Manner.Silent] : [Manner.Exact, Manner.Early, Manner.Late, Manner.Silent];
        Play(game, score, game.HasWrong ? [.. manners, Manner.Wrong] : manners);
    }

    /// <summary>
    /// Without SCORES=all, only games with rough results that are not long remain.
    /// </summary>
    public static TheoryData<string> TimedGames =>
    [
        .. FairSession.All.Where(game => !game.Waits && !game.IsExact && game.Screen == null && (IsAll || game.Rough != null && !game.IsLong))
            .Select(game => game.Name),
    ];

    [Theory, MemberData(nameof(TimedGames))]
    public void A_tenth_of_a_second_is_forgiven_and_taps_between_the_notes_are_not(string name)
    {
        FairGame game = FairSession.All.First(game => game.Name == name);
        Manner[] manners = [Manner.VeryEarly, Manner.VeryLate];
        Play(game, FairScores.Steady, game.Rough != null ? [.. manners, Manner.Between, Manner.AtRandom] : manners);
    }

    void Play(FairGame game, string score, Manner[] manners)
    {
        using FairSession session = new(room);
        // A manner without a wanted result is skipped. The query is lazy, but ToList runs each
        // round once, before the session deletes its folder.
        var faults = manners
            .Where(manner => game.Wanted(manner) != null)
            .Select(manner => (manner, Fault: session.Judge(game, score, manner)))
            .Where(round => round.Fault != null)
            .Select(round => $"{round.manner}: {round.Fault}")
            .ToList();
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }
}
