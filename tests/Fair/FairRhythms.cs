/*
 * Lists rhythm games with the results expected of the best and the lowest play, and plays them by
 * tapping when a clock reaches the notes of the score. Most players give Strike a clock and a
 * place to touch; the clocks are null while their game is not running. Where a game asks for
 * pulses, turns or a short rhythm, its Write makes a score whose notes are just those strokes. The
 * Change functions cut the game's JSON down to one item or question before it is played.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using Games;
using StageEngine;
using Xunit;

namespace Fair;

/// <summary>Games along the metre, and those with a rhythm to remember or to look at.</summary>
sealed class FairRhythms : IFairGames
{
    /// <summary>
    /// A high number is not always good: in 92 and 61 the best result is completed=0 and the lowest
    /// is 3 or 2.
    /// </summary>
    public IEnumerable<FairGame> Games =>
    [
        new(11, AlongTheStaff, Write: name => FairScore.OnPulses(name)) { Rough = ("getStar=1", "getStar=1") },
        new(85, PressLit, Write: name => FairScore.Write(name, BlackKeyFor))
        {
            Waits = true,
            IsLong = true,
            Change = entry => KeepFirst(entry["itemList"]),
        },
        new(92, AlongTheStaff, "completed=0", "completed=3", Write: name => FairScore.OnPulses(name, after: 4))
        {
            IsLong = true,
            Rough = ("completed=3", "completed=3"),
        },
        new(17, Drum, "score=100", "score=0") { Change = AskForNotes, Rough = ("score=0", "score=59") },
        new(27, PeckBack, Lowest: null, Write: FairScore.Rhythm, HasWrong: false)
        {
            Change = entry => KeepFirst(entry["bgtList"]),
            IsExact = true,
        },
        new(30, TapTiles, "completed_status=1", "completed_status=0", HasWrong: false) { Waits = true },
        // Taking part earns the same for everybody; how far the line came, which depends on the song, is the score.
        new(36, round => round.Strike(() => DanceTime, _ => [round.PlaceOf("Touch")]), "score=100",
            "pass_cut=1", Write: FairScore.OnTurns, HasWrong: false),
        new(60, SpinAndTap, Lowest: "getStar=0", Write: FairScore.Rhythm) { IsLong = true, Rough = ("getStar=0", "getStar=0") },
        new(61, SpinAndTap, "completed=0", "completed=2", Write: FairScore.Rhythm) { IsLong = true, Rough = ("completed=2", "completed=0") },
    ];

    /// <summary>The notes of a chord come to the same group of keys.</summary>
    static string BlackKeyFor(int pitch) => (pitch % 12) switch { 0 => "f#", 4 => "g#", 7 or 9 => "a#", 2 => "c#", _ => "d#" };

    /// <summary>The child answers a moment after the keys have lit up; who errs plays white ones.</summary>
    static void PressLit(FairRound round)
    {
        const float Reaction = 0.08f;
        KeyboardManager keys = round.Child.Find("Keyboard").Get<KeyboardManager>();
        // BlackKeyFor leaves only black keys in the score, so one semitone lower is always a white
        // one: f sharp 66 becomes f 65.
        int aside = round.Manner == Manner.Wrong ? 1 : 0;
        (round with { Notes = [.. round.Notes.Select(note => note with { At = note.At + Reaction })] })
            .Strike(() => EngineTime, note => [Child.PlaceOf(keys.GetKeyForPitch(note.Pitches[0] - aside).Object)]);
    }

    /// <summary>
    /// Shortens the list in place; an empty list or a single item stays as it is.
    /// </summary>
    static void KeepFirst(JsonNode list)
    {
        while (list.AsArray().Count > 1) list.AsArray().RemoveAt(1);
    }

    static void AlongTheStaff(FairRound round) =>
        round.OrBetween().Strike(() => FairTaps.StaffTime, _ => [round.PlaceOf("mnPractice/mnLayer")]);

    static double? EngineTime =>
        SceneObject.FindComponent<MusicPracticeManager>() is { runStatus: true } engine ? engine.curPlayTime : null;
    static double? DanceTime => DanceLineGame.DanceLineGameController.Instance is { isPlaying: true } dance ? dance.gameTime : null;

    /// <summary>One question, with a place in its picture for any note.</summary>
    static void AskForNotes(JsonNode entry)
    {
        // The entry has to lie within the first item of that list, since the others are removed.
        KeepFirst(entry.Parent.Parent.Parent);
        (entry["play_mode"], entry["start_beat_index"], entry["end_beat_index"]) = ("beat", 0, 200);
        // One area for each index from 0 to 199, to go with the end index of 200 set above.
        entry["target_area"] = new JsonArray([.. Enumerable.Range(0,
            200).Select(_ => new JsonObject { ["width"] = 0.1, ["height"] = 0.1 })]);
    }

    static void Drum(FairRound round)
    {
        round.OrBetween().Strike(() => EngineTime, _ => [round.PlaceOf("TouchArea")]);
        round.Child.WaitUntil(() => round.Child.Sees("DialogPanel/View/Right"), "result", 60);
        round.Child.Wait(0.5f);
        round.Child.Tap("DialogPanel/View/Right");
    }

    /// <summary>The first tap begins the child's own count.</summary>
    static void PeckBack(FairRound round)
    {
        round.Child.Find("ClickImage");
        // Sets the clock so that it shows the first note's time half a second from now, whatever
        // rest comes before it. With a first note at 2.5 it starts at 2.0.
        double start = Time.Now + 0.5f, first = round.Notes[0].At;
        round.Strike(() => first + Time.Now - start, _ => [round.PlaceOf("ClickImage")]);
    }

    static void SpinAndTap(FairRound round)
    {
        Child child = round.Child;
        child.Wait(0.5f);
        child.Tap("SlotMachine/PlayButton");
        child.Wait(1);
        child.Tap("SlotMachine/PlayButton");
        child.WaitUntil(() => EngineTime != null, "demonstration");
        // The demonstration runs on the same clock as the child's turn. Without waiting for it to
        // become null again, the taps would fall into the demonstration.
        child.WaitUntil(() => EngineTime == null, "end of the demonstration", 40);
        round.OrBetween().Strike(() => EngineTime, _ => [round.PlaceOf("SlotMachine/TouchImg")]);
    }

    /// <summary>A tile for each stroke, or a pair of them side by side, and none is left over.</summary>
    static void TapTiles(FairRound round)
    {
        Child child = round.Child;
        var game = child.Find("WhiteBlockBeatParent").GetInParents<WhiteBlockGameManager>();
        // Runs for a silent child only, and twice, with fall 1 and 2. Waiting until the button has
        // gone keeps the next turn from tapping it while it still shows from this one.
        for (int fall = 1; round.Manner == Manner.Silent && fall < 3; fall++)
        {
            child.Find("ButtonParent/PlayBtn");
            child.Wait(0.5f);
            child.Tap("ButtonParent/PlayBtn");
            child.WaitUntil(() => !child.Sees("ButtonParent/PlayBtn"), "count-down");
        }
        if (round.Manner == Manner.Silent) return;
        child.WaitUntil(() => game.isRun, "start");
        foreach (FairNote _ in round.Notes)
        {
            // The tile has to come below four fifths of the screen's height before it is tapped.
            child.WaitUntil(() => game.NextTile is { } next && Child.PlaceOf(next).y < Platform.ScreenHeight * 0.8f, "tile");
            // The row is noted before the first tap, so a pair side by side gets two taps for one
            // stroke. The loop ends when the next tile is in another row or there is none.
            for (int row = game.RowOf(game.NextTile); game.NextTile is { } tile && game.RowOf(tile) == row;) child.Tap(tile);
        }
        // Each stroke has cleared one row, so a tile still here means that the game laid more rows
        // than the score has strokes.
        Assert.Null(game.NextTile);
    }
}
