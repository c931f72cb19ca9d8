/*
 * Plays string games by plucking into the child's microphone. The score writers turn pitches into
 * string and fret for the instrument's tuning. InTime makes a player that follows a game's clock,
 * while AnswerCrabs goes by what is seen on the stage; both strike through Pluck, which also makes
 * the mistakes of a wrong round.
 */
using CSGames;
using CSNotation;
using Games;
using StageEngine;
using Tests.Music;

namespace Fair;

/// <summary>A ukulele or a guitar in the microphone.</summary>
sealed class FairStrings : IFairGames
{
    public IEnumerable<FairGame> Games =>
    [
        new(47, InTime(Instrument.Ukulele, FishTime), Card: "小鱼吃音符", Write: Ukulele),
        new(48, AnswerCrabs, Lowest: "getStar=0", Card: "保卫家园", Write: Ukulele),
        new(117, InTime(Instrument.Guitar, _ => StrumTime), "completed=0", "completed=1", Write: Guitar),
        new(139, InTime(Instrument.Guitar, TablatureTime), Card: "看谱舞台秀", Write: Guitar) { IsExact = true },
    ];

    /// <summary>Each letter has a string of its own where a chord may hold it beside others.</summary>
    static FairScore Ukulele(string name) => FairScore.Write(
        name,
        pitch => pitch >= 69 ? $"1:{pitch - 69}" : pitch >= 67 ? $"4:{pitch - 67}" : pitch >= 64 ? $"2:{pitch - 64}" : $"3:{pitch - 60}",
        "@Stave{\\title \"歌\" \\name \"ukulele\" \\program 24 \\tune 69,64,60,67}\n");

    /// <summary>
    /// String and fret, counted from open strings at 64, 59 and 55: 60, 64 and 67 become 3:5, 2:5
    /// and 1:3, so that a chord of them fits on three strings.
    /// </summary>
    static FairScore Guitar(string name) => FairScore.Write(
        name,
        pitch => pitch >= 67 ? $"1:{pitch - 64}" : pitch >= 64 ? $"2:{pitch - 59}" : $"3:{pitch - 55}",
        "@Stave{\\title \"歌\" \\name \"guitar\" \\program 25 \\tune 64,59,55,50,45,40}\n");

    /// <summary>
    /// The strip's time includes the count-in, the notes' times do not: with a count-in of 2
    /// seconds, 3.5 on the strip is 1.5 in the score.
    /// </summary>
    static double? FishTime(FairRound round) =>
        SceneObject.FindComponent<FishStrip>() is { isRun: true } strip ? strip.curPlayTime - round.Score.CountIn : null;

    static double? TablatureTime(FairRound round) =>
        SceneObject.FindComponent<CCStaveLayer>() is { isRun: 1 } strip ? strip.curPlayTime - round.Score.CountIn : null;

    static double? StrumTime => SceneObject.FindComponent<GRhythm_GuitarVerbGame>() is { PlayTime: > 0 } game ? game.PlayTime : null;

    static Action<FairRound> InTime(Instrument instrument, Func<FairRound, double?> clock) => round =>
    {
        // Comes before the check for silence, so a silent round too fails if the music does not
        // start.
        round.Child.WaitUntil(() => clock(round) != null, "music", 40);
        if (round.Manner == Manner.Silent) return;
        foreach (FairNote note in round.Notes)
        {
            // A note may sound a sixtieth of a second ahead. If the clock turns null because the
            // music has stopped, the wait ends at once instead of running out.
            round.Child.WaitUntil(() => clock(round) is not { } now || now >= note.At - 1 / 60.0, "next note", 20);
            Pluck(round, instrument, note);
        }
    };

    /// <summary>
    /// One stroke for each crab, in the rhythm of the song, but not before the crab has come and the last one was shot at.
    /// </summary>
    internal static void AnswerCrabs(FairRound round)
    {
        Child child = round.Child;
        child.Find("masters_0");
        double began = Time.Now;
        for (int i = 0; i < round.Notes.Count && round.Manner != Manner.Silent; i++)
        {
            FairNote note = round.Notes[i];
            string crabs = $"masters_{i}", shot = $"bullets_{i}";
            // The rhythm is counted from the first crab: notes at 2 and 3.5 put the second stroke
            // at least 1.5 seconds after it.
            bool HasCome() => child.Sees(crabs) && Time.Now - began >= note.At - round.Notes[0].At;
            child.WaitUntil(() => HasCome() || child.Sees("View/Next"), crabs, 30);
            Pluck(round, Instrument.Ukulele, note);
            // A wrong stroke is given a fixed pause, with no bullet awaited.
            if (round.Manner == Manner.Wrong) child.Wait(0.5f);
            else child.WaitUntil(() => child.Sees(shot), shot, 1);
            if (child.Sees("View/Next")) return;
        }
    }

    /// <summary>
    /// Wrong playing is a semitone too high on every pitch, 61 for 60.
    /// </summary>
    static void Pluck(FairRound round, Instrument instrument, FairNote note) =>
        round.Child.Pluck(instrument, [.. note.Pitches.Select(pitch => pitch + (round.Manner == Manner.Wrong ? 1 : 0))]);
}
