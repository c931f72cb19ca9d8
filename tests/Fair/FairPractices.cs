/*
 * Lists the practice screens, each with the button that starts it, the place of its grade and a
 * way to play it. The players follow a clock read from the running screen, which is null while
 * nothing runs, and compare it with the seconds of the score. The drum kit alone needs shared
 * state: its screen entry makes the MIDI device that StrikeKit later plays on.
 */
using CSNotation;
using MultiScore;
using StageEngine;
using Tests.Devices;

namespace Fair;

/// <summary>Practices that are screens of their own and show a grade.</summary>
sealed class FairPractices : IFairGames
{
    const string Best = "A+", Lowest = "F", RankPanel = "NewResultRankPanel/View/Grade";
    const int Bass = 36, Snare = 38, HiHat = 42;

    /// <summary>
    /// Set by the function in the drum kit's screen entry, which has to run before StrikeKit
    /// presses a pad.
    /// </summary>
    MadeMidi kit;

    public IEnumerable<FairGame> Games =>
    [
        Practice("staff", new("MusicalNotationScene", "PlayButton", RankPanel),
            round => FairKeys.Sound(round, () => StaffTime - round.Score.CountIn)) with { IsForTwoHands = true },
        Practice("piano", new("MultiScoreScene", "playButton", "scoreText") { Settings = "&game_mode=4&MusicMode=0" },
            round => FairKeys.Sound(round, () => SheetTime)) with { IsForTwoHands = true },
        Practice("falling blocks", new("WaterfallFlowScene", "PauseButton", "ResultRankPanel/View/Grade"),
            PressBlocks) with { IsForTwoHands = true },
        Practice("djembe", new("DrumDjembePracticeScene", "Bottom/Ctrl", RankPanel), ClapDjembe) with { HasWrong = false },
        Practice("drum kit", new("JazzDrumScene", "playButton", "scoreText", () => kit = new MadeMidi()), StrikeKit) with
        {
            Best = "S",
            Lowest = "D",
            Write = Kit,
        },
    ];

    static FairGame Practice(string name, FairScreen screen, Action<FairRound> play) =>
        new(0, play, Best, Lowest, name) { Screen = screen };

    static double? StaffTime => MusicalNotationLayer.mnLayer is { IsRun: 1 } staff ? staff.curPlayTime : null;
    static double? SheetTime => SceneObject.FindComponent<MultiScoreLayer>() is { IsRun: 1 } sheet ? sheet.CurPlayTime : null;
    static double? DjembeTime => DrumDjembeLayer.ddLayer is { isRun: 1 } strip ? strip.curPlayTime : null;

    /// <summary>
    /// The strip has an empty measure in front, so at 4/4 and tempo 60 a play time of 5 is second 1
    /// of the score. A null clock stays null through the subtraction.
    /// </summary>
    static void ClapDjembe(FairRound round) => FairTaps.Clap(round, () => DjembeTime - round.Score.CountIn);
    static void PressBlocks(FairRound round) => FairKeys.PressBlocks(round, WaterfallFlowMoved.instance);

    /// <summary>
    /// Turns any melody into three drums by the remainder of the pitch: 60 becomes the bass, 61 the
    /// snare and 62 the hi-hat.
    /// </summary>
    static FairScore Kit(string name) => FairScore.Write(
        name, pitch => FairScore.Letter((pitch % 3) switch { 0 => Bass, 1 => Snare, _ => HiHat }), "@Stave{\\program 118} ");

    void StrikeKit(FairRound round)
    {
        // It is practised slowly, until somebody asks for the song's own tempo.
        SceneObject.FindComponent<JazzDrumScene>().OnSpeedSliderChanged((float)round.Score.Tempo);
        double? KitTime() => SheetTime - round.Score.CountIn;
        round.Child.WaitUntil(() => KitTime() != null, "music", 40);
        if (round.Manner == Manner.Silent) return;
        foreach (FairNote note in round.Notes)
        {
            // Half a sixtieth of a second early counts as on time. A clock gone null ends the wait
            // too, so a practice that stops does not hold up the child.
            round.Child.WaitUntil(() => KitTime() is not { } now || now >= note.At - 0.5 / 60, "note");
            // Five higher gives 41, 43 or 47, none of which is a drum of the score.
            foreach (int pad in note.Pitches) kit.Press(round.Manner == Manner.Wrong ? pad + 5 : pad);
        }
    }
}
