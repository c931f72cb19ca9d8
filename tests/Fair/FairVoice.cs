using System.Text.Json.Nodes;
using CSGames;
using Games;
using StageEngine;

namespace Fair;

/// <summary>Games that are sung, in time with a score or when they ask for the next note.</summary>
sealed class FairVoice : IFairGames
{
    public IEnumerable<FairGame> Games =>
    [
        new(2, FreeGroups, Write: FairScore.Rhythm, Without: forTwo) { Waits = true, Change = InAHurry },
        new(9, FreeGroups, Lowest: "getStar=0", Write: FairScore.Rhythm,
            Without: forTwo) { Waits = true, Change = InAHurry, IsLong = true },
        new(14, round => Sing(round, () => MNModeSingLayer.mnLayer is { IsRun: 1 } staff ? staff.curPlayTime : null), Card: "看谱唱歌"),
        new(93, round => Sing(round, () => FairTaps.StaffTime), Card: "来视唱啦"),
        new(113, SingBack, Lowest: "getStar=2", Card: "泡泡里的歌") { AwaitsVoice = true },
        new(119, FreeBirds, Card: "唱飞小鸟"),
    ];

    /// <summary>A bird sings one note, the lowest.</summary>
    static readonly string[] forTwo = ["a bass held under a melody"];

    /// <summary>Not the next note of the scale: where the song goes on with that, it would be sung early, not wrong.</summary>
    static int Off(FairRound round) => round.Manner == Manner.Wrong ? 6 : 0;

    static void Sing(FairRound round, Func<double?> clock) =>
        MadeSound.Voice.Follow(round, clock, note => note.Pitches.Select(pitch => pitch + Off(round)));

    static bool IsAsked => SceneObject.FindComponent<SingGame>() is { Wanted: not null };

    /// <summary>The notes of a group follow each other, each for a third of a second.</summary>
    static void SingBack(FairRound round)
    {
        MadeSound voice = MadeSound.Voice;
        foreach (FairNote note in round.Notes)
        {
            round.Child.WaitUntil(() => IsAsked, "turn", 60);
            voice.Sound([note.Pitches[0] + Off(round)], 0.35);
            round.Child.Wait(0.6f);
        }
    }

    /// <summary>Seconds for a group of birds, so that those whom nobody sings free need not wait long.</summary>
    static void InAHurry(JsonNode entry) => entry.Parent.Parent["countdown"] = 20;

    /// <summary>Each group has a result of its own.</summary>
    static void FreeGroups(FairRound round)
    {
        const string Next = "LessonCompleteNewPanel2/View/Next";
        Child child = round.Child;
        var birds = SceneObject.FindComponent<TouchBird>();
        foreach (FairNote note in round.Notes)
        {
            child.WaitUntil(() => birds.IsListening || child.Sees(Next), "bird that waits", 30);
            if (!birds.IsListening) child.GoOn();
            child.WaitUntil(() => birds.IsListening, "bird that waits");
            if (round.Manner != Manner.Silent) child.Sing(Bells.HertzOf(note.Pitches[0] + Off(round)));
            child.WaitUntil(() => !birds.IsListening, "flight", 40);
            child.Hush();
            if (round.Manner is Manner.Silent or Manner.Wrong) return;
        }
    }

    /// <summary>Each bird has a result of its own.</summary>
    static void FreeBirds(FairRound round)
    {
        Child child = round.Child;
        foreach ((int index, FairNote note) in round.Notes.Index())
        {
            if (index > 0) child.GoOn();
            child.WaitUntil(() => IsAsked, "bird that waits", 60);
            if (round.Manner != Manner.Silent) child.Sing(Bells.HertzOf(note.Pitches[0] + Off(round)));
            child.WaitUntil(() => !IsAsked, "flight", 40);
            child.Hush();
            if (round.Manner is Manner.Silent or Manner.Wrong) return;
        }
    }
}
