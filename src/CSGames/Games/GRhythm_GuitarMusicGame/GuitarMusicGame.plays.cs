/*
 * Scripts a child playing game 139 in several ways and pairs each script with the result text it
 * must produce. The scripts strum a piece written as text in step with the score's clock, or stay
 * silent, and then wait for the result view. StrumAlong reads that notation, so any piece passed
 * to it must keep the format of SeaWind.
 */
using System.Text.RegularExpressions;
using CSGames;
using CSNotation;
using StageEngine;
using Xunit;

namespace Games;

sealed class GuitarMusicGame : IGamePlays
{
    /// <summary>
    /// Strokes are separated by spaces, with one character per string and an optional length in
    /// quarters after the colon, 1 if absent. The lengths add up to 32 quarters, or 19.2 seconds at
    /// 0.6 each.
    /// </summary>
    public const string SeaWind = "01023x 01023x 01023x:2 01220x 01220x 01220x:2 1320xx 1320xx 1320xx:2 300023 300023 300023:2 "
        + "01023x 01023x 01023x:2 01220x 01220x 01220x:2 300023 300023 300023:2 01023x:4";

    /// <summary>
    /// 12134x is 01023x with each fret raised by one, which is why that play expects a single star.
    /// </summary>
    public IEnumerable<GamePlay> Plays =>
    [
        new(139, "strums with the fish", child => PlayFish(child, SeaWind), "getStar=3", "吉他舞台秀"),
        new(139, "strums a semitone too high", child => PlayFish(child, string.Join(' ', Enumerable.Repeat("12134x", 30))),
            "getStar=1", "吉他舞台秀"),
        new(139, "strums with a capo", PlayWithCapo, "getStar=3", "吉他舞台秀"),
        new(139, "strums along the tablature", PlayStave, "getStar=3", "看谱舞台秀"),
        new(139, "stays silent on the stage", StaySilent, "getStar=1", "看谱舞台秀"),
        new(139, "records the show and keeps it unsent", Record, "getStar=3", "录下吉他秀", Leaves: true),
    ];

    /// <param name="time">Seconds of the score.</param>
    public static void StrumAlong(Child child, string piece, Func<float> time)
    {
        float quarters = 0;
        foreach ((int i, string[] stroke) in piece.Split(' ').Select(item => item.Split(':')).Index())
        {
            // Waits on the score's own time, so delays do not add up. A stroke after 4 quarters is
            // due at 2.4 seconds and is released from 2.38.
            child.WaitUntil(() => time() >= quarters * 0.6f - 0.02f, "next beat", 20);
            child.Strum(string.Join(' ', stroke[0].ToCharArray()));
            quarters += stroke.Length > 1 ? int.Parse(stroke[1]) : 1;
            if (i == 7) child.Pose("playing");
        }
    }

    public static void AwaitResult(Child child) => child.WaitUntil(() => child.Sees("View/Continue"), "result", 40);

    /// <summary>A microphone that hears the music is not missing.</summary>
    static void StaySilent(Child child)
    {
        AwaitResult(child);
        Assert.Equal(!Classroom.HearsItself, child.Read("LessonCompleteNewPanel2/View/Content").Contains("麦克风"));
    }

    static void PlayFish(Child child, string piece)
    {
        CursorFishGame.PlayAlong(child, piece);
        AwaitResult(child);
    }

    static void PlayWithCapo(Child child)
    {
        const string Track = "\"program\": 25,";
        // If the track text is not found, nothing is replaced and the check of the capo label
        // below fails.
        string score = File.ReadAllText(Platform.PackagedFolder + "/bgt/guitarStrum.bgt").Replace(Track, Track + "\"capo\": 2,");
        LittleGameBase game = LittleGameBase.GetCurrGame(139);
        // The lookbehind keeps the key and its quote, so only the value of bgt is exchanged.
        string material = Regex.Replace(game.jsonDataStr, @"(?<=""bgt"":\s*"")[^""]*", OtherScore.Fetched(score));
        LittleGameBase.SetData(139, material, game.Object.Transform.Parent.Object, game.littleGameMode);
        game.BranchPlay();
        Assert.Equal("变调夹：2", child.Read("Capo/Text"));
        // Raises frets but not the lengths after a colon: 01023x:2 becomes 23245x:2. Frets must
        // stay below 8, since a two-digit fret would be split across two strings.
        PlayFish(child, Regex.Replace(SeaWind, @"(?<!:)\d", fret => (int.Parse(fret.Value) + 2).ToString()));
    }

    static void PlayStave(Child child)
    {
        var stave = SceneObject.FindComponent<CCStaveLayer>();
        // Four quarters of 0.6 seconds; subtracting them puts the first stroke at zero.
        const float CountIn = 2.4f;
        StrumAlong(child, SeaWind, () => stave.curPlayTime - CountIn);
        AwaitResult(child);
    }

    static void Record(Child child)
    {
        child.Tap("RecordTipPanel/View/Right");
        CursorFishGame.PlayAlong(child, SeaWind);
        // The preview must be submitted before the result view is awaited.
        child.WaitUntil(() => child.Sees("btns/Btn_SubmitB"), "preview", 600);
        child.Tap("btns/Btn_SubmitB");
        AwaitResult(child);
        child.Wait(1.5f);
        child.Tap("View/Continue");
    }
}
