/*
 * Plays the fruit games 58, 94 and 95 with scripted taps and checks their stars. Most entries
 * leave the tapping to StripTaps.InTime and only choose which beats are caught. AtOnce and Paused
 * drive game 58 by hand, to cover leaving, new material, a score without lead-in, the intro and a
 * pause.
 */
using System.Text.Json.Nodes;
using com.quorble.Audio;
using com.quorble.MusicalNotation;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class FruitKitchen : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(58, "catches all fruit", child => StripTaps.InTime(child, _ => true), "completed=0 getStar=3"),
        new(58, "lets all fruit pass", child => StripTaps.InTime(child, _ => false), "completed=0 getStar=1"),
        new(94, "catches cherries and pears", child => StripTaps.InTime(child, _ => true, 0.04f), "completed=0 getStar=3"),
        new(94, "catches every third fruit", child => StripTaps.InTime(child, beat => beat % 3 == 0), "completed=0 getStar=2"),
        new(95, "fills the basket", child => StripTaps.InTime(child, _ => true), "completed=0 getStar=3"),
        new(95, "catches every second fruit", child => StripTaps.InTime(child, beat => beat % 2 == 0), "completed=0 getStar=2"),
        new(58, "finds fruit at the very beginning", AtOnce, "completed=0 getStar=1"),
        new(58, "hears the intro, and loses a fruit to a pause", Paused, "completed=0 getStar=1", "葡萄和樱桃"),
    ];

    static void AtOnce(Child child)
    {
        GRhythm_RhythmFruitGame game = SceneObject.FindComponent<GRhythm_RhythmFruitGame>();
        // The order matters: the music must be running before it can be cut off, and BringDogs
        // sets the material whose score is replaced below.
        LeaveInTheMiddle(child);
        BringDogs(game);
        string url = (string)JsonNode.Parse(game.jsonDataStr)["game_group"]["game_data"][0]["material_data"][0]["bgt"];
        string path = TimedGame.ConvertLessionUrl(url), own = File.ReadAllText(path);
        // Replaces the local copy of the score with one that has notes from its first beat.
        // OnAgain has to read it before the next line but one puts the old content back.
        File.WriteAllText(path, @"@Stave{} @M{\time 4/4 \tempo 104 \key C}, `8 8 4 2 `,c c c c;");
        game.OnAgain();
        File.WriteAllText(path, own);
        // There is no wait before this check: the fruit must be there as soon as the score is
        // laid.
        Assert.True(child.Sees("FruitGameBeatNote"));
        child.WaitUntil(() => child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>().IsRun == 0, "end");
    }

    /// <summary>A lesson that is moved on hides its practice, and the music goes with it.</summary>
    static void LeaveInTheMiddle(Child child)
    {
        child.WaitUntil(() => AudioProcess.TrackTime(0) > 0.2f, "music", 20);
        LittleGameBase.HideAll(false);
        // A short moment for the track to close; a null time then means that it is gone.
        child.Wait(0.1f);
        Assert.Null(AudioProcess.TrackTime(0));
    }

    /// <summary>They are larger than the sleepers of the material before.</summary>
    static void BringDogs(LittleGameBase game)
    {
        // A plain text replacement: it finds the key only when written without spaces, and the
        // trailing comma needs another field after it.
        string material = game.jsonDataStr.Replace("\"material_data\":[{", "\"material_data\":[{\"emptyIsDog\":1,");
        LittleGameBase.SetData(58, material, game.Object.Transform.Parent.Object, game.littleGameMode);
        // The smallest height is compared, so a single sleeper left over at a smaller size would
        // fail the check.
        Assert.Equal(188, game.Object.GetAllInChildren<Image>().Where(image => image.Object.Name == "FruitGameMonster")
            .Min(dog => dog.Rect.SizeDelta.y));
    }

    static void Paused(Child child)
    {
        var strip = child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();
        GRhythm_RhythmFruitGame game = SceneObject.FindComponent<GRhythm_RhythmFruitGame>();
        // The intro is heard first, so the strip must not run yet.
        Assert.Equal(0, strip.IsRun);
        child.WaitUntil(() => strip.GetCurBeatIndex(0) == 4, "first fruit");
        child.Pose("sixteenths");
        // Pause and resume follow each other directly, and the strip must run again at once. The
        // tap after them earns nothing, so the score still reads 0.
        game.BranchPause();
        game.BranchPlay();
        Assert.Equal(1, strip.IsRun);
        child.Tap("mnPractice/mnLayer", 0.6f, 0.2f);
        Assert.Equal("0", child.Read("ScorePanel/Text"));
        child.WaitUntil(() => strip.GetCurBeatIndex(0) == 13, "third bar");
        child.Pose("dots");
        // Taps work again by the third bar: this one brings the score from 0 to 10.
        child.Tap("mnPractice/mnLayer", 0.6f, 0.2f);
        Assert.Equal("10", child.Read("ScorePanel/Text"));
        child.WaitUntil(() => strip.IsRun == 0, "end");
    }
}
