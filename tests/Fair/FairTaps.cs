using System.Text.Json.Nodes;
using com.quorble.MusicalNotation;
using CSGames;
using Games;
using MusicEngine.Audio;
using StageEngine;

namespace Fair;

/// <summary>Games that are played by taps in time with music.</summary>
sealed class FairTaps : IFairGames
{
    const int MiddleC = 60;

    public IEnumerable<FairGame> Games =>
    [
        new(15, OnStaff("Touch/Skin"), Lowest: "completed=2", HasWrong: false) { Rough = ("getStar=1", "getStar=2") },
        new(18, OnPads("Drum/Area", 5, pitch => Math.Clamp(Line(pitch) / 2, 0, 4))) { Rough = ("getStar=1", "getStar=2") },
        new(21, OnPads("Buttons/Button", 3, pitch => Line(pitch) switch { 0 => 0, 2 => 1, _ => 2 })) { Rough = ("getStar=1", "getStar=2") },
        new(33, Animals, HasWrong: false) { Rough = ("getStar=1", "getStar=2") },
        new(42, Lanterns, "percentage=100", "percentage=0", Write: Drums) { Rough = ("percentage=0", "percentage=71") },
        new(43, Dance, "percentage=1", "percentage=0") { Rough = ("percentage=0", "percentage=0.71") },
        new(45, SingLa, "completed=0", "completed=1", HasWrong: false),
        new(58, OnStaff("mnPractice/mnLayer"), HasWrong: false) { Rough = ("getStar=1", "getStar=3") },
        new(59, EatCandy, HasWrong: false) { Rough = ("getStar=3", "getStar=2") },
        new(62, OnStaff("mnPractice/mnLayer"), HasWrong: false) { Rough = ("getStar=1", "getStar=3") },
        new(64, OnStaff("MusicalInstruments/drum"), HasWrong: false) { Change = WithoutLeadIn, Rough = ("getStar=1", "getStar=2") },
        new(68, Volcano, "completed=0 missCount=0", "completed=1", HasWrong: false) { Rough = ("completed=1 missCount=17", "completed=0 missCount=7") },
        new(81, LetGoInTime) { IsForTwoHands = true, Rough = ("getStar=1", "getStar=3") },
        new(94, OnStaff("mnPractice/mnLayer"), HasWrong: false) { Rough = ("getStar=1", "getStar=3") },
        new(95, OnStaff("mnPractice/mnLayer"), HasWrong: false) { Rough = ("getStar=1", "getStar=3") },
        new(97, OnStaff("mnPractice/mnLayer"), HasWrong: false) { Rough = ("getStar=1", "getStar=3") },
        new(101, round => Clap(round, () => StaffTime), HasWrong: false) { Change = WithoutLeadIn },
        new(136, OnStaff("MusicalInstruments/drum"), HasWrong: false) { Rough = ("getStar=1", "getStar=2") },
        new(136, round => Clap(round, () => StaffTime, back: 0.15), HasWrong: false) { On = "shaker" },
    ];

    /// <summary>The band's material may put a measure in front of the score.</summary>
    static void WithoutLeadIn(JsonNode material) => material["headMeasureNum"] = 0;

    /// <summary>Seconds of the staff whose notes pass a mark. Null while it stands.</summary>
    internal static double? StaffTime =>
        SceneObject.FindComponent<MusicalNotationGameLayer>() is { IsRun: 1 } staff ? staff.CurPlayTime : null;

    /// <summary>Seconds of a game that moves its notes itself. Null before it begins.</summary>
    static double? GameTime => SceneObject.FindComponent<TimedGame>() is { timer: > 0 } game ? game.timer : null;

    static Action<FairRound> OnStaff(string pad) => round => round.Strike(() => StaffTime, _ => [round.PlaceOf(pad)]);

    /// <summary>Where a white key's note stands: 0 on the lowest line, 1 above it.</summary>
    static int Line(int pitch) => pitch / 12 * 7 + whiteKeys[pitch % 12] - 37;
    static readonly int[] whiteKeys = [0, 0, 1, 1, 2, 3, 3, 4, 4, 5, 5, 6];

    /// <summary>A pad for each line or so; who errs strikes another.</summary>
    static Action<FairRound> OnPads(string name, int count, Func<int, int> padOf, Func<FairNote, double> hold = null) => round =>
    {
        IEnumerable<int> PadsFor(FairNote note)
        {
            IEnumerable<int> right = note.Pitches.Select(padOf).Distinct();
            return round.Manner == Manner.Wrong ? Enumerable.Range(0, count).Except(right).Take(1) : right;
        }
        round.Strike(() => GameTime, note => PadsFor(note).Select(pad => round.PlaceOf(name + pad)), hold);
    };

    /// <summary>A key catches when it is let go: a while after the beat, or at once by who only taps about.</summary>
    static void LetGoInTime(FairRound round)
    {
        bool isRough = round.Manner is Manner.Between or Manner.AtRandom;
        OnPads("Buttons/Key", 2, pitch => pitch < MiddleC ? 0 : 1, note => isRough ? 0 : Math.Clamp(note.Length / 2, 0.1, 0.3))(round);
    }

    /// <summary>The mouth stays open for as long as the note lasts.</summary>
    static void EatCandy(FairRound round) =>
        round.Strike(() => GameTime, _ => [round.PlaceOf("TouchImg")], note => note.Length * 0.9);

    static void Lanterns(FairRound round)
    {
        string[] drums = round.Manner == Manner.Wrong ? ["Slap", "Bass", "Tone"] : ["Bass", "Tone", "Slap"];
        round.Strike(() => GameTime,
            note => note.Pitches.Select(pitch => round.PlaceOf($"Parts/{drums[Array.IndexOf(drumPitches, pitch)]}Part")));
    }

    static readonly int[] drumPitches = [41, 43, 38];
    static FairScore Drums(string name) => FairScore.Write(name, pitch => FairScore.Letter(drumPitches[pitch % 3]));

    static void Dance(FairRound round)
    {
        string[] steps = ["Clap", "Snap", "ShootmLegs", "Stomp"];
        int aside = round.Manner == Manner.Wrong ? 1 : 0;
        int StepOf(FairNote note) => Line(note.Pitches[0]) switch { 0 => 0, 2 => 1, 4 => 2, _ => 3 };
        round.Strike(() => GameTime, note => [round.PlaceOf("Buttons/" + steps[(StepOf(note) + aside) % 4])]);
    }

    /// <summary>Each note has an animal of its own.</summary>
    static void Animals(FairRound round)
    {
        Transform path = round.Child.Find("Content/NodeContent").Transform;
        SceneObject[] animals = [.. path.Object.GetChilds().Select(node => node.Transform.Child(1).Object).Where(animal => animal.Active)];
        List<double> times = [.. round.Score.Notes.Select(note => note.At)];
        round.Strike(() => GameTime,
            note => [Child.PlaceOf(animals[times.IndexOf(times.MinBy(time => Math.Abs(time - note.At)))].Transform.Child(1).Object)]);
    }

    static void Volcano(FairRound round)
    {
        // The notes wait for the eruption; one that comes at once stands in the ring.
        double start = round.Score.Notes[0].At > 0.5 ? 0.5 : 0;
        round.Strike(() => GameTime > start ? GameTime : null, _ => [round.PlaceOf("TouchArea")]);
        round.Child.WaitUntil(() => round.Child.Sees("ResultPanel"), "end of the round", 60);
        round.Child.Tap("ResultPanel/Panel/ContinueBtn");
    }

    /// <summary>Hands before the microphone, or a shaker.</summary>
    /// <param name="back">Seconds after which it swings back.</param>
    internal static void Clap(FairRound round, Func<double?> clock, double back = double.MaxValue)
    {
        var noise = new Random(1);
        Hear(round, clock, (_, since) => (noise.NextDouble() - 0.5) * Math.Exp(-40 * (since < back ? since : since - back)));
    }

    /// <summary>Each note to its end, with a breath before the next.</summary>
    static void SingLa(FairRound round) =>
        Hear(round, () => StaffTime,
            (note, since) => since < note.Length - 0.08 ? 0.3 * Math.Sin(2 * Math.PI * 330 * since) * Math.Min(1, since * 100) : 0);

    static void Hear(FairRound round, Func<double?> clock, Func<FairNote, double, double> sound)
    {
        round.Child.WaitUntil(() => clock() != null, "music", 40);
        if (round.Manner == Manner.Silent) return;
        var device = (ManualAudioDevice)AudioSystem.Device;
        double start = device.Seconds - clock().Value;
        int next = 0;
        device.Microphone = time =>
        {
            double at = time - start;
            while (next + 1 < round.Notes.Count && at >= round.Notes[next + 1].At) next++;
            double since = at - round.Notes[next].At;
            return since < 0 ? 0 : (float)sound(round.Notes[next], since);
        };
    }
}
