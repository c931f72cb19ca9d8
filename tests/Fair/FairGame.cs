using System.Text.Json.Nodes;
using Games;
using StageEngine;

namespace Fair;

/// <summary>How a round is played. Early and late are 40 ms, as most people are.</summary>
public enum Manner
{
    Exact, Early, Late, Wrong, Silent,
    /// <summary>A tenth of a second, as small children are.</summary>
    VeryEarly, VeryLate,
    /// <summary>Midway between the notes, or four times a second wherever they are.</summary>
    Between, AtRandom,
}

/// <summary>A judged type or practice, and a child who can play any score on it.</summary>
/// <param name="Type">The game type.</param>
/// <param name="Play">Everything from the running game to its result.
/// Gets the notes as they are to be played, already early or late.</param>
/// <param name="Best">What reaches the service after right playing, such as "getStar=3".</param>
/// <param name="Lowest">The same after wrong playing and silence. Null where the game waits until the child plays.</param>
/// <param name="Card">The sample's name, for a type that has several.</param>
/// <param name="Write">The score as the instrument needs it; else as it stands.</param>
/// <param name="Without">Scores that the game's description does not allow.</param>
/// <param name="HasWrong">False where a tap can't be wrong but only missing.</param>
public sealed record FairGame(
    int Type,
    Action<FairRound> Play,
    string Best = "getStar=3",
    string Lowest = "getStar=1",
    string Card = null,
    Func<string, FairScore> Write = null,
    string[] Without = null,
    bool HasWrong = true)
{
    /// <summary>On which instrument, for a type that has several.</summary>
    public string On { get; init; }
    /// <summary>It waits for each note, so nobody can be early or late.</summary>
    public bool Waits { get; init; }
    /// <summary>It has no result for a child who stays silent.</summary>
    public bool AwaitsVoice { get; init; }
    /// <summary>A tenth of a second off is too far for it.</summary>
    public bool IsExact { get; init; }
    /// <summary>Left out of the usual tests: a quicker game of its family shows the same faults.</summary>
    public bool IsLong { get; init; }
    /// <summary>It shows two staves and is played with both hands.</summary>
    public bool IsForTwoHands { get; init; }
    /// <summary>Changes the material's entry, for a type that can be played in several ways.</summary>
    public Action<JsonNode> Change { get; init; }

    /// <summary>For a practice, which has no type.</summary>
    public FairScreen Screen { get; init; }

    public string Name => string.Join(' ', new[] { Screen == null ? $"{Type}" : null, Card, On }.Where(part => part != null));
    /// <summary>What reaches the service after taps midway between the notes, and after random ones. Without a tap that costs something,
    /// half of the random ones hit. Null where the nearer note is meant, or the ear judges.</summary>
    public (string Between, string AtRandom)? Rough { get; init; }

    public string Wanted(Manner manner) => manner switch
    {
        Manner.Silent when AwaitsVoice => null,
        Manner.Wrong or Manner.Silent => Lowest,
        Manner.Between => Rough?.Between,
        Manner.AtRandom => Rough?.AtRandom,
        _ => Best,
    };

    public bool Takes(string score) => Without?.Contains(score) != true && (IsForTwoHands || score != FairScores.TwoHands);
    public FairScore Score(string name) => Write == null ? FairScore.Write(name) : Write(name);
}

/// <summary>A practice that is a screen of its own.</summary>
/// <param name="Scene">Its name.</param>
/// <param name="Start">The button that begins a run.</param>
/// <param name="Grade">The text that shows the grade.</param>
/// <param name="PlugIn">Before the screen opens.</param>
public sealed record FairScreen(string Scene, string Start, string Grade, Action PlugIn = null)
{
    /// <summary>What it is opened with besides the score, such as "&amp;game_mode=4".</summary>
    public string Settings { get; init; }
}

/// <summary>The games of one family: taps, keys, bells, voice, strings, a real piano. Each stands in a file of its own here.</summary>
public interface IFairGames
{
    IEnumerable<FairGame> Games { get; }
}

/// <summary>One round of a game with a score, and what a child can do in it.</summary>
/// <param name="Notes">As this child plays them.</param>
public sealed record FairRound(Child Child, FairGame Game, FairScore Score, Manner Manner, IReadOnlyList<FairNote> Notes)
{
    public const float PressTime = 0.05f;

    /// <summary>For games with one place to tap: who errs taps midway between the notes.</summary>
    public FairRound OrBetween() => Manner != Manner.Wrong ? this : this with
    {
        Notes = [.. Notes.Zip(Notes.Skip(1), (note, next) => note with { At = (note.At + next.At) / 2 })],
    };

    /// <summary>Seconds of the music that the child hears.</summary>
    public static double? Music => SceneObject.FindComponents<AudioSource>()
        .FirstOrDefault(source => source.IsPlaying && source.Clip?.Name.Contains(FairSession.Song) == true)?.Time;

    /// <summary>Of what is on the screen all the time, such as a pad.</summary>
    public Vector2 PlaceOf(string path)
    {
        if (!places.TryGetValue(path, out Vector2 place)) places[path] = place = Child.PlaceOf(Child.Find(path));
        return place;
    }

    readonly Dictionary<string, Vector2> places = [];

    /// <summary>Strikes each note at its time, with as many fingers as it takes. Nothing when the child is silent.</summary>
    /// <param name="clock">Seconds of the score; null while it does not run.</param>
    /// <param name="places">Where the fingers go for a note: one place for each.</param>
    /// <param name="hold">Seconds that the finger stays; a short touch without it.</param>
    public void Strike(Func<double?> clock, Func<FairNote, IEnumerable<Vector2>> places, Func<FairNote, double> hold = null)
    {
        Child.WaitUntil(() => clock() != null, "music", 40);
        if (Manner == Manner.Silent) return;
        List<(double Until, int Finger, Vector2 Place)> down = [];
        int finger = 0, still = 0;
        double before = 0;
        for (int next = 0; next < Notes.Count || down.Count > 0;)
        {
            // Touches are judged before the clock goes on in the next frame.
            double now = clock() ?? double.MaxValue;
            // At the end the clock of some games stands.
            still = now == before ? still + 1 : 0;
            before = now;
            if (still > 60) now = double.MaxValue;
            foreach (var touch in down.FindAll(touch => touch.Until <= now)) Lift(touch);
            for (; next < Notes.Count && Notes[next].At - 0.5 / 60 <= now; next++)
                foreach (Vector2 place in places(Notes[next]))
                {
                    Touches.Feed(finger, place, TouchPhase.Began);
                    down.Add((now + (hold?.Invoke(Notes[next]) ?? PressTime), finger, place));
                    finger = (finger + 1) % 8;
                }
            Child.Wait(1 / 60f);
        }

        void Lift((double Until, int Finger, Vector2 Place) touch)
        {
            Touches.Feed(touch.Finger, touch.Place, TouchPhase.Ended);
            down.Remove(touch);
        }
    }
}
