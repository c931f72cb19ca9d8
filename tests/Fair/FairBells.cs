using CSGames;
using Games;
using StageEngine;

namespace Fair;

/// <summary>Games that are played on the eight desk bells, those of the screen or real ones.</summary>
sealed class FairBells : IFairGames
{
    const string Screen = "the screen", Desk = "the desk", Panel = "PianoResultRankPanel/View/Buttons/Next";
    const string WithSharps = "another key";
    static readonly string[] names = ["Do", "Re", "Mi", "Fa", "Sol", "La", "Ti", "Do_H"];

    public IEnumerable<FairGame> Games =>
    [
        new(70, TapOld, Write: name => FairScore.Shift(name, 2)),
        new(91, Leave(round => Tap(round, lowest: 60)), Card: "小钟叮当") { On = Screen },
        new(91, Leave(Ring), Card: "小钟叮当") { On = Desk },
        new(96, Leave(Blow)),
        new(102, round => FairKeys.Answer(round, null, note => Press(round, note)), Card: "小鳄鱼的钟",
            Without: [WithSharps]) { Waits = true, IsLong = true },
        new(114, round => Answer(round, pitch => $"Item_Clocks/{BellOf(pitch, 60)}"), Card: "听音敲按钟"),
        new(114, round => Answer(round, pitch => $"Keys/{(IsWhite(pitch) ? "whiteKey" : "blackKey")}_{pitch}"), Card: "听音弹琴"),
    ];

    static bool IsWhite(int pitch) => "c d ef g a b"[pitch % 12] != ' ';

    /// <summary>Bells have the names of the white keys, 1 to 8. 0 for a note that none of them has: a child passes over it.</summary>
    static int BellOf(int pitch, int lowest) =>
        !IsWhite(pitch) ? 0 : pitch == lowest + 12 ? 8 : "cdefgab".IndexOf("c d ef g a b"[pitch % 12]) + 1;

    static void Press(FairRound round, FairNote note)
    {
        string[] bells = ["do", "re", "mi", "fa", "sol", "la", "ti", "hdo"];
        int aside = round.Manner == Manner.Wrong ? 2 : 0;
        FairKeys.Hold(round.Child,
            [.. note.Pitches.Select(pitch => Child.PlaceOf(round.Child.Find("Bells/" + bells[(BellOf(pitch, 60) - 1 + aside) % 8])))]);
    }

    static void TapOld(FairRound round)
    {
        // The medal of the first time would lie over the result.
        Preferences.Set("isFirstEnterRhythmPressClock", 0);
        Tap(round, lowest: 84);
    }

    static void Tap(FairRound round, int lowest) => round.Strike(() => FairTaps.StaffTime, note =>
    {
        int[] right = [.. note.Pitches.Select(pitch => BellOf(pitch, lowest)).Where(bell => bell > 0)];
        // Far from the right one, and none of the chord's.
        int WrongFor(int bell) => Enumerable.Range(bell + 3, 8).Select(i => i % 8 + 1).Except(right).First();
        return right.Select(bell => round.Manner == Manner.Wrong ? WrongFor(bell) : bell)
            .Select(bell => Child.PlaceOf(round.Child.Find("clocks/Clock_" + names[bell - 1])));
    });

    static void Ring(FairRound round) => MadeSound.Bell.Follow(round, () => FairTaps.StaffTime, note =>
        note.Pitches.Where(IsWhite).Select(pitch => 84 + pitch % 12 + (pitch == 72 ? 12 : 0) + (round.Manner == Manner.Wrong ? 1 : 0)));

    static void Blow(FairRound round) => MadeSound.Voice.Follow(round, () => FairTaps.StaffTime, note =>
        note.Pitches.Select(pitch => pitch + 12 + (round.Manner == Manner.Wrong ? 1 : 0)));

    static Action<FairRound> Leave(Action<FairRound> play) => round =>
    {
        play(round);
        round.Child.WaitUntil(() => round.Child.Sees(Panel), "result", (float)round.Score.Seconds + 40);
        round.Child.Hush();
        round.Child.Wait(1);
        round.Child.Tap(Panel);
    };

    /// <summary>Measure by measure, until a measure has failed twice or all are through.</summary>
    static void Answer(FairRound round, Func<int, string> placeOf)
    {
        Child child = round.Child;
        if (round.Manner is Manner.Silent or Manner.Wrong)
        {
            child.WaitUntil(() => Classroom.HasPosted("getStar=0"), "failed measure", 60);
            child.GoOn();
            child.WaitUntil(() => Classroom.HasPosted("getStar=1"), "measure that failed again", 60);
            return;
        }
        // One bell or key of a chord is enough, and after the last one no other can be struck.
        foreach (int pitch in round.Notes.Select(note => Array.Find(note.Pitches, pitch => IsWhite(pitch) || round.Game.Card == "听音弹琴")))
        {
            if (pitch == 0) continue;
            if (child.Sees("LessonCompleteNewPanel2")) child.GoOn();
            child.WaitUntil(() => PlayBellSpiritZAZE.Instance.IsCanCheck, "turn", 30);
            child.Wait(0.8f);
            child.Tap(IsWhite(pitch) && placeOf(pitch).StartsWith("Keys") ? $"{placeOf(pitch)}_{NameOf(pitch)}" : placeOf(pitch));
            child.Wait(0.3f);
        }
    }

    static string NameOf(int pitch) => new[] { "do", "re", "mi", "fa", "sol", "la", "ti" }[BellOf(pitch % 12 + 60, 60) - 1];
}
