using System.Diagnostics;
using System.Text.RegularExpressions;

namespace Bench;

/// <summary>
/// How fairly each judged game counts ordinary songs: all scores of tests/Fair are played, some 950 rounds. That needs a build of the tests
/// and takes an hour, so it is measured only when asked for by name; with TEST_SHARD=0/10 in the environment it plays a tenth of them.
/// </summary>
sealed partial class FairFigures : IFigures
{
    const string Row = "fair with songs: scores that are judged as they should be";

    [GeneratedRegex(@"^\s*(?<verdict>Passed|Failed) Fair\.FairTests\.\w+\(name: ""(?<game>[^""]*)""", RegexOptions.Multiline)]
    private static partial Regex Verdict();

    public void Measure(Table table)
    {
        if (!table.WantsExpressly(Row)) return;
        Match[] verdicts = Verdict().Matches(PlayAll()).ToArray();
        table.Add(Row, Share(verdicts), "%", "100");
        foreach (var game in verdicts.GroupBy(verdict => verdict.Groups["game"].Value).OrderBy(game => game.Key, StringComparer.Ordinal))
            table.Add("  type " + game.Key, Share([.. game]), "%");
    }

    static string PlayAll()
    {
        string tests = Path.Combine(PackagedContent.Root, "tests", "bin", "Release", "net10.0", "Tests.dll");
        string[] words = ["test", tests, "--filter", "FairTests", "--logger", "console;verbosity=normal"];
        ProcessStartInfo start = new("dotnet", words) { RedirectStandardOutput = true };
        start.Environment["SCORES"] = "all";
        using Process run = Process.Start(start);
        return run.StandardOutput.ReadToEnd();
    }

    static double Share(Match[] verdicts) =>
        100.0 * verdicts.Count(verdict => verdict.Groups["verdict"].Value == "Passed") / Math.Max(1, verdicts.Length);
}
