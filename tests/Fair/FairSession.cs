/*
 * Opens a game with a test score in place of the one in its sample, lets it be played in a given
 * manner, and compares the result with the wanted one. Judge shifts the notes to suit the manner
 * and prepares the shared room. Then Open patches the sample and the result comes from the room's
 * journal, or, for a game with a screen of its own, Practise reads the grade shown there. Both
 * ways end in null or a text that names the difference.
 */
using System.Diagnostics;
using System.Globalization;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using CSAppScripts;
using Games;
using SampleService;
using StageEngine;
using StgComm;

namespace Fair;

/// <summary>Opens games with scores that are not theirs, and says whether a round was judged as it should.</summary>
public sealed partial class FairSession(Classroom room) : IDisposable
{
    /// <summary>Part of the name of the song that stands in for the material's own: as long as the score, and silent.</summary>
    public const string Song = "fair-song";
    /// <summary>
    /// In seconds. RandomTap is the mean gap between random taps: a first note at 2 and a last one
    /// at 12 give a span of 10.25, thus 41 taps.
    /// </summary>
    const double PlayedAside = 0.04, PlayedFarAside = 0.1, RandomTap = 0.25;

    readonly string folder = Directory.CreateTempSubdirectory("fair").FullName;
    static int rounds;

    [GeneratedRegex(@"""[^""]*/(?<name>[^""/]*)\.bgt""")]
    private static partial Regex ScoreAddress();
    /// <summary>
    /// The key is captured so that the replacement can put it back; values that do not end in .mp3
    /// stay as they are.
    /// </summary>
    [GeneratedRegex(@"(?<key>""(?:slow_)?(?:bgMusic|bgmusic|music|voice)""\s*:\s*)""[^""]+\.mp3""")]
    private static partial Regex SongAddress();

    /// <summary>
    /// Found by reflection, so a class that implements IFairGames is listed without further ado,
    /// but needs a parameterless constructor. The sort is stable: games of one type from one class
    /// keep their order.
    /// </summary>
    public static readonly FairGame[] All =
    [
        .. typeof(FairSession).Assembly.GetTypes()
            .Where(type => type.IsClass && type.IsAssignableTo(typeof(IFairGames)))
            .SelectMany(type => ((IFairGames)Activator.CreateInstance(type)).Games)
            .OrderBy(game => game.Type),
    ];

    /// <summary>Null when the round was judged as it should, else what was wrong.</summary>
    public string Judge(FairGame game, string scoreName, Manner manner)
    {
        FairScore score = game.Score(scoreName);
        FairNote[] notes = [.. AsPlayed(score.Notes, manner)];

        room.Enter();
        RandomSource.Seed(1);
        // Emptied before the game opens, so that a play_score entry found later belongs to this
        // round.
        room.Journal.Clear();
        Child child = room.Child;
        try
        {
            if (game.Screen != null) return Practise(game, new(child, game, score, manner, notes));
            Open(game, score);
            child.WaitUntil(() => SceneObject.FindComponent<CSGames.LittleGameBase>() is { IsRunning: true }, "game");
            game.Play(new(child, game, score, manner, notes));
            string wanted = game.Wanted(manner);
            child.WaitUntil(() => room.Journal.For("play_score").Any(), "result", (float)score.Seconds + 40);
            child.Wait(0.2f);
            var post = room.Journal.For("play_score")[^1];
            // Only the fields named in the wanted text are compared, in its order. If "completed=0
            // missCount=0" is wanted and two were missed, this gives "completed=0 missCount=2".
            string posted = string.Join(' ', wanted.Split(' ').Select(field => field.Split('=')[0]).Select(field => $"{field}={FieldOf(post, field)}"));
            return posted == wanted ? null : $"{posted} in place of {wanted}; score {post["score"]}, pass_cut {post["pass_cut"]} of {post["all_cut"]}";
        }
        catch (Exception stumble) when (stumble is Xunit.Sdk.XunitException)
        {
            // A failed wait or assertion becomes a text, so the caller can go on to the next
            // manner; other exceptions pass through, after the finally block.
            return stumble.Message + string.Concat(room.Faults.Select(fault => "\n" + fault));
        }
        finally
        {
            child.Hush();
            room.Leave();
        }
    }

    static IEnumerable<FairNote> AsPlayed(IReadOnlyList<FairNote> notes, Manner manner)
    {
        // Each tap falls halfway to the next note and keeps the pitches of the earlier one: notes
        // at 1 and 1.5 give a tap at 1.25. The last note gets none.
        if (manner == Manner.Between) return notes.Zip(notes.Skip(1), (note, next) => note with { At = (note.At + next.At) / 2 });
        if (manner == Manner.AtRandom)
        {
            // The fixed seed gives the same taps in each run. Each takes the pitches of the note
            // nearest to it in time.
            var chance = new Random(1);
            double start = notes[0].At - RandomTap, seconds = notes[^1].At - start;
            return Enumerable.Range(0, (int)(seconds / RandomTap)).Select(_ => start + chance.NextDouble() * seconds).Order()
                .Select(at => notes.MinBy(note => Math.Abs(note.At - at)) with { At = at });
        }
        double aside = manner switch
        {
            Manner.Early => -PlayedAside,
            Manner.Late => PlayedAside,
            Manner.VeryEarly => -PlayedFarAside,
            Manner.VeryLate => PlayedFarAside,
            _ => 0,
        };
        // A note at 0 that is played early stays at 0, since no tap can come before the music.
        return notes.Select(note => note with { At = Math.Max(0, note.At + aside) });
    }

    static string Practise(FairGame game, FairRound round)
    {
        string file = $"{Platform.DataFolder}/fair-{++rounds}.bgt";
        File.WriteAllText(file, round.Score.Text);
        (StavePracticeData.Instance.bgt_url, StavePracticeData.Instance.scoreId) = (file, "fair");
        game.Screen.PlugIn?.Invoke();
        CSceneManager.Open(game.Screen.Scene, $"bgtPath={file}{game.Screen.Settings}");
        round.Child.Find(game.Screen.Start);
        round.Child.Wait(1);
        round.Child.Tap(game.Screen.Start);
        game.Play(round);
        round.Child.WaitUntil(() => round.Child.Sees(game.Screen.Grade), "grade", (float)round.Score.Seconds + 40);
        round.Child.Wait(2);
        // Here the manner alone decides: wrong or silent playing must show the lowest grade, every
        // other manner the best.
        string grade = round.Child.Read(game.Screen.Grade), wanted = round.Manner is Manner.Wrong or Manner.Silent ? game.Lowest : game.Best;
        return grade == wanted ? null : $"{grade} in place of {wanted}";
    }

    /// <summary>Of the post, or of the game's own report in it.</summary>
    static string FieldOf(JournalEntry post, string field) =>
        post[field] is { Length: > 0 } said ? said : $"{JsonNode.Parse(post["result_data"] is { Length: > 0 } report ? report : "{}")[field]}";

    void Open(FairGame game, FairScore score)
    {
        // Files are kept by lesson and name, so each round of the whole run has names of its own.
        string name = $"fair-{++rounds}";
        File.WriteAllText(Path.Combine(folder, name + ".bgt"), score.Text);
        // Uses the number that the name above has just counted up; the song lasts a second longer
        // than the score.
        MakeSong(score.Seconds + 1, Path.Combine(folder, $"{Song}-{rounds}.mp3"));
        room.Service.AddFolder("fair", folder);
        string sample = File.ReadAllText(GameCatalog.Find(game.Type, game.Card).File);
        // The pattern has no group called base, so Regex leaves ${base} in the text as it is,
        // while ${key} below is filled in from the match.
        sample = ScoreAddress().Replace(sample, $"\"${{base}}/fair/{name}.bgt\"");
        sample = SongAddress().Replace(sample, $"${{key}}\"${{base}}/fair/{Song}-{rounds}.mp3\"");
        if (game.Change != null)
        {
            JsonNode changed = JsonNode.Parse(sample);
            game.Change(changed["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0]);
            sample = changed.ToJsonString();
        }
        GameCatalog.OpenSample(sample);
    }

    static void MakeSong(double seconds, string path)
    {
        // The invariant culture keeps the decimal point, which ffmpeg expects, where the system
        // would write a comma.
        string length = seconds.ToString(CultureInfo.InvariantCulture);
        string[] words = ["-v", "error", "-nostdin", "-y", "-f", "lavfi", "-i", "anullsrc=r=22050:cl=mono", "-t", length, "-b:a", "16k", path];
        using Process ffmpeg = Process.Start("ffmpeg", words);
        // The game is opened only after this, so it does not meet a half-written song.
        ffmpeg.WaitForExit();
    }

    public void Dispose() => Directory.Delete(folder, true);
}
