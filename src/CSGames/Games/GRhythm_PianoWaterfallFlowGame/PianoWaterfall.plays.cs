/*
 * Plays game 116 through with a scripted child and compares the posted result with an expected
 * one, where completed=0 is a pass and completed=1 a fail. Each play ends in Play, which waits for
 * the stream to reach each note, presses or sounds its key, and checks the points once the last
 * block is over. The helpers around it pause, swap the material, put another game in between or
 * change hand and instrument. The margin is narrow: nine hits of fourteen give 0.643 and eight
 * give 0.571, on either side of the pass mark of 0.6.
 */
using System.Text.RegularExpressions;
using com.quorble.Audio;
using CSAppScripts;
using CSGames;
using CSNotation;
using StageEngine;
using Xunit;

namespace Games;

sealed class PianoWaterfall : IGamePlays
{
    /// <summary>
    /// Stream time begins with four beats of count-in, so beat b is due at (4 + b) * 0.75 seconds:
    /// beat 0 at 3 s, beat 12 at 12 s.
    /// </summary>
    const float BeatTime = 0.75f, CountIn = 4;
    /// <summary>
    /// Keep the notes in order of beat: Play walks them once, and [..9] means the first nine, which
    /// end at beat 10. With the three of the left hand these eleven make up the fourteen blocks.
    /// </summary>
    static readonly (float Beat, int Pitch)[] rightHand =
        [(0, 67), (1, 64), (2, 64), (4, 65), (5, 62), (6, 62), (8, 60), (9, 64), (10, 67), (11, 67), (12, 60)];
    static readonly (float Beat, int Pitch)[] leftHand = [(0, 48), (4, 55), (8, 52)];

    /// <summary>
    /// This decides plays with eight hits: were a pause to take out one missed block, 8/13 or 0.615
    /// would pass where 8/14 fails, and completed=1 would no longer hold.
    /// </summary>
    const string Met = "A block that a pause meets counts neither way.";

    public string PauseButtons => "PauseButton";

    /// <summary>
    /// In the third play the score reads 80 only when the ninth note is due, so that key alone is
    /// held over a pause. It earns no points and drops out of the count, and 8/13 passes.
    /// </summary>
    public IEnumerable<GamePlay> Plays =>
    [
        new(116, "hits nine blocks of fourteen", child => Play(child, rightHand[..9], Press, "90"), "completed=0"),
        new(116, "hits eight blocks of fourteen", child => Play(child, rightHand[..8], Press, "80"), "completed=1", Undisturbed: Met),
        new(116, "holds the ninth key over a pause, so that it counts neither way", child =>
            Play(child, rightHand[..9],
                (_, pitch) => (child.Read("Score/Value") == "80" ? (Action<Child, int>)HoldOverPause : Press)(child, pitch), "80"),
            "completed=0"),
        new(116, "touches no key", PauseAndWatch, "completed=1"),
        new(116, "skips a piece with an accompaniment", SkipPiece, "completed=0"),
        new(116, "gets another piece during the count", child =>
        {
            StartAnew(child, 116);
            Assert.False(Stream.isRun);
            LittleGameBase.BranchPlay(116);
            Play(child, rightHand[..9], Press, "90");
        }, "completed=0"),
        new(116, "plays the left hand on a real piano", child => PlayLeftHand(child, 0, "30"), "completed=0"),
        new(116, "plays wrong notes on a real piano", child => PlayLeftHand(child, 6, "0"), "completed=1"),
        new(116, "plays the left hand after the lesson has shown a song to sing", child =>
        {
            ShowAnother(child, 14);
            PlayLeftHand(child, 0, "30");
        }, "completed=0"),
        new(116, "hits eight blocks after the lesson has shown a song to sing", child =>
        {
            ShowAnother(child, 14);
            Play(child, rightHand[..8], Press, "80");
        }, "completed=1", Undisturbed: Met),
    ];

    /// <summary>
    /// Looked up at each use, so that after a SetData it is the component the scene then holds.
    /// </summary>
    static BlockStream Stream => SceneObject.FindComponent<GRhythm_PianoWaterfallFlowGameScript>();

    static void Press(Child child, int pitch) => child.Tap(Stream.Piano.KeyOf(pitch).Name, 0.5f, 0.15f);

    /// <summary>
    /// The key goes down before the pause and comes up during it, so the pause meets its block half
    /// played. The host's play starts a new count, after which the stream runs on.
    /// </summary>
    static void HoldOverPause(Child child, int pitch)
    {
        SceneObject key = Stream.Piano.KeyOf(pitch);
        GRhythm_PianoWaterfallPianoGameMgr.Instance.KeyPressDown(key);
        LittleGameBase.BranchPause(116);
        GRhythm_PianoWaterfallPianoGameMgr.Instance.KeyUp(key);
        LittleGameBase.BranchPlay(116);
    }

    static void PauseAndWatch(Child child)
    {
        // The start music is over and the count has begun.
        child.WaitUntil(() => child.Sees("centerBg"), "count");
        LittleGameBase.BranchPause(116);
        // Gives a count that the pause did not stop the time to run out, which would show in
        // isRun.
        child.Wait(6);
        Assert.False(Stream.isRun);
        LittleGameBase.BranchPlay(116);
        // With no notes Play only waits for the end. The result is 0/14, the fail that AskAgain
        // expects as status 1.
        Play(child, [], Press, "0");
        AskAgain(child);
    }

    /// <summary>A host that hides the game hears no more of it, and the next piece waits for its start.</summary>
    static void SkipPiece(Child child)
    {
        LittleGameBase game = LittleGameBase.GetCurrGame(116);
        string material = game.jsonDataStr;
        // The start music becomes the accompaniment, and without a start music PlayBehindCurtain
        // goes on at once. The window moves from key 16 to key 30. The braces in ${1}30 are
        // needed, since $130 would ask for group 130.
        string high = Regex.Replace(material.Replace("startmusic", "bgMusic"), @"(keyboardStartIndex\W+)16", "${1}30");
        LittleGameBase.SetData(116, high, game.Object.Transform.Parent.Object, game.littleGameMode);
        LittleGameBase.BranchPlay(116);
        // The accompaniment must be heard running first, or the null after HideAll would prove
        // nothing.
        child.WaitUntil(() => AudioProcess.TrackTime(0) > 0.5f, "accompaniment", 20);
        LittleGameBase.HideAll(false);
        child.Wait(0.1f);
        Assert.Null(AudioProcess.TrackTime(0));
        // Without a window of its own it has the usual one.
        LittleGameBase.SetData(116, material.Replace("keyboardStartIndex", "none"),
            game.Object.Transform.Parent.Object, game.littleGameMode);
        // The material has lost its start index, so hasWindow is false and the usual start key and
        // key count apply. Key 60, needed at beat 8, must then lie on the screen.
        Assert.InRange(Child.PlaceOf(Stream.Piano.KeyOf(60)).x, 0, Platform.ScreenWidth);
        LittleGameBase.BranchPlay(116);
        Play(child, rightHand[..9], Press, "90");
    }

    /// <summary>The other game takes the ear and the scorer, and stays alive behind this one. A finger lies on a key meanwhile.</summary>
    static void ShowAnother(Child child, int gameType)
    {
        LittleGameBase game = LittleGameBase.GetCurrGame(116);
        SceneObject host = game.Object.Transform.Parent.Object;
        Image held = Stream.Piano.KeyOf(60).Get<Image>();
        // Taken before the finger arrives. The key is entered but not let go, so only setting the
        // material again can bring this sprite back.
        Sprite atRest = held.Sprite;
        GRhythm_PianoWaterfallPianoGameMgr.Instance.KeyPressEnter(held.Object);
        // Put back before the piece is set again, so that the piece loads under the lesson it had
        // before.
        string lesson = LessonData.Instance.lessonId;
        LittleGameAssetsTools.LoadAssetBundle(gameType);
        LittleGameBase.SetData(gameType, GameHarness.SampleOf(gameType), host, game.littleGameMode);
        child.Wait(0.5f);
        LessonData.Instance.lessonId = lesson;
        LittleGameBase.SetData(116, game.jsonDataStr, host, game.littleGameMode);
        Assert.Equal(atRest, held.Sprite);
        LittleGameBase.BranchPlay(116);
    }

    /// <summary>The count that ran is not that of the next material, which waits for its host.</summary>
    public static void StartAnew(Child child, int gameType)
    {
        child.WaitUntil(() => child.Sees("centerBg"), "count");
        LittleGameBase game = LittleGameBase.GetCurrGame(gameType);
        // The same material is set while the count runs, and _InitData has to stop that count. The
        // wait below is there for a leftover count to run out, after which the caller can check
        // isRun.
        LittleGameBase.SetData(gameType, game.jsonDataStr, game.Object.Transform.Parent.Object, game.littleGameMode);
        child.Wait(5);
    }

    /// <summary>After the end, the host's play brings the same result once more.</summary>
    static void AskAgain(Child child)
    {
        // The end music may come before SendResult, so the first result is awaited. Without this
        // the play below could bring the first one and not a repeat.
        child.AwaitPost("completed=1");
        // Neither a pass (0) nor a fail (1), so the check also fails if the callback does not run
        // within BranchPlay.
        int status = -1;
        LittleGameBase.GetCurrGame(116).onResultCallbackNormal = result => status = result.status;
        LittleGameBase.BranchPlay(116);
        Assert.Equal(1, status);
    }

    /// <summary>
    /// The offset is in semitones. With 0 all three blocks are hit, 3/3 for 30 points. With 6 the
    /// notes 48, 55 and 52 sound as 54, 61 and 58, which match no block even by octave, and 0/3
    /// fails.
    /// </summary>
    static void PlayLeftHand(Child child, int off, string points)
    {
        child.WaitUntil(() => Stream.isRun, "first block");
        child.Tap("PauseButton");
        child.Wait(0.6f);
        child.Tap("Hands/LeftHand");
        child.Tap("SelectPiano");
        child.Wait(0.3f);
        Assert.Equal("有钢琴", child.Read("Bar/Choice"));
        child.Pose("choices");
        // Starts the piece again with the choices just made, so only the left hand's three blocks
        // count.
        child.Tap("RestartButton");
        Play(child, leftHand, (_, pitch) => child.Sound(pitch + off), points);
    }

    static void Play(Child child, (float Beat, int Pitch)[] notes, Action<Child, int> play, string points)
    {
        child.Pose("curtain");
        foreach ((float beat, int pitch) in notes)
        {
            // Goes by the stream's time and not the clock, so a pause or a new count does not
            // shift the notes.
            child.WaitUntil(() => Stream.curPlayTime >= (CountIn + beat) * BeatTime, "block at the line", 30);
            play(child, pitch);
        }
        // Beat 13 is one beat after the last block reaches the line, at 12.75 s, so the score read
        // below is the final one.
        child.WaitUntil(() => Stream.curPlayTime >= (CountIn + 13) * BeatTime, "last block", 30);
        child.Hush();
        Assert.Equal(points, child.Read("Score/Value"));
        child.Find("Falls");
        child.Wait(1.2f);
        child.Pose("curtain falls");
    }
}
