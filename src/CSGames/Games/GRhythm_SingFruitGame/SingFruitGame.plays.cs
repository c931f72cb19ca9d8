/*
 * Scripts the singing game's plays, each with the result that it must end in. A play sings through
 * Sing, which waits for the staff to start and then sounds the given notes along it; SingToEnd
 * adds the wait for the closing panel. LittleStar.Staff is the shared view of the running staff,
 * from which the scripts read run state, time and speed.
 */
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Games;

sealed class SingFruitGame : IGamePlays
{
    /// <summary>
    /// The second number of a pair is a pitch in semitones, to which Sing adds its shift: 60 with
    /// higher 12 is sung as 72.
    /// </summary>
    static readonly (float, int)[] answers = [(8, 60), (9, 64), (10, 67), (16, 69), (16.5f, 67), (17, 64), (18, 60)];
    static readonly (float, int)[] starAnswers = [(8, 69), (9, 69), (10, 67), (16, 62), (17, 62), (18, 60)];

    public IEnumerable<GamePlay> Plays =>
    [
        new(93, "sings the little star", child => SingToEnd(child), "getStar=3 score=140", "来视唱啦"),
        new(93, "sings an octave lower, as men do", child => SingToEnd(child, higher: -12), "getStar=3 score=140", "来视唱啦"),
        new(93, "is silent, is asked again and sings too high", SingTwiceBadly, "getStar=1 score=0", "来视唱啦"),
        new(93, "picks the fruit", child => SingToEnd(child, answers), "getStar=3", "唱歌摘果子"),
        new(93, "looks for the words below the fruit among digits", ReadDigits, "getStar=1", "看数字摘果子"),
        new(93, "takes turns with the character", child => SingToEnd(child, answers), "getStar=3", "我唱你也唱"),
        new(93, "answers the video on a melodica", child => SingToEnd(child, starAnswers, higher: 12), "getStar=3", "跟着视频吹"),
        new(93, "answers the video as it is written", child => SingToEnd(child, starAnswers), "getStar=3", "跟着视频吹"),
        new(93, "sings slowly, then at full speed", SingBothParts, "getStar=3", "先慢后快唱"),
        new(93, "performs, shares the film and finds it among the works", Perform, "getStar=3", "小小歌唱家"),
    ];

    /// <summary>
    /// The time must also be below 2, so that a run already well under way is not taken for a fresh
    /// start.
    /// </summary>
    static void AwaitStart(Child child) =>
        child.WaitUntil(() => LittleStar.Staff.IsRun == 1 && LittleStar.Staff.CurPlayTime < 2, "start", 40);

    public static void Sing(Child child, (float, int)[] notes = null, int higher = 0)
    {
        AwaitStart(child);
        LittleStar.AlongTheStaff(child, pitch =>
        {
            // The hush after each tone parts equal neighbours, such as the two 69s that open
            // starAnswers.
            child.Sing(Bells.HertzOf(pitch + higher));
            child.Wait(0.28f);
            child.Hush();
        }, notes);
    }

    static void SingToEnd(Child child, (float, int)[] notes = null, int higher = 0)
    {
        Sing(child, notes, higher);
        child.AwaitPanel();
    }

    static void ReadDigits(Child child)
    {
        child.Tap("ScoreTypeSwitchButton");
        // Measuring waits until a fruit exists and has come left of x = 3.
        child.WaitUntil(() => child.Look("SingFruitBeat") is { } next && next.Transform.Position.x < 3, "fruit", 20);
        child.Pose("fruit");
        float fruit = child.Find("SingFruitBeat").Transform.Position.x;
        // Half the preferred width, taken to world space, gives the middle of each word; one word
        // within 0.12 of the fruit is enough.
        float[] words = [.. SceneObject.FindComponents<TextMesh>().Where(text => text.Value is "跟" or "我" or "唱")
            .Select(text => text.Transform.ToWorldPoint(new Vector3(text.PreferredWidth / 2, 0, 0)).x)];
        Assert.Contains(words, x => MathF.Abs(x - fruit) < 0.12f);
        child.AwaitPanel();
    }

    static void SingTwiceBadly(Child child)
    {
        child.Tap("ScoreTypeSwitchButton");
        AwaitStart(child);
        child.Tap("TeacherSingButton");
        child.Wait(4);
        child.Pose("numbered");
        child.Tap("TeacherSingButton");
        child.WaitUntil(() => LittleStar.Staff.IsRun == 0, "end of the first run", 20);
        child.WaitUntil(() => StgComm.AudioManager.Instance.isPlaying, "prompt");
        // The staff must stand still through a pause that falls into the spoken prompt.
        child.Pause(CSGames.LittleGameBase.GetCurrGame(93), 6, () => Assert.Equal(0, LittleStar.Staff.IsRun));
        // The first, silent run must not have posted a result; only the second one ends the game.
        Assert.False(Classroom.HasPosted("getStar=1"));
        SingToEnd(child, higher: 3);
    }

    static void SingBothParts(Child child)
    {
        Sing(child);
        // Sing returns after the last note of the slow part, so this still reads that part's
        // speed; the next Sing waits for the new start.
        Assert.Equal(0.75f, LittleStar.Staff.speedValue);
        SingToEnd(child);
        Assert.Equal(1, LittleStar.Staff.speedValue);
    }

    static void Perform(Child child)
    {
        child.Tap("StartRecordBtn");
        child.Wait(0.5f);
        child.Tap("RecordTipPanel/View/Right");
        Sing(child);
        child.WaitUntil(() => child.Sees("Btn_Share"), "preview", 600);
        PlayPreviewVideo film = child.Find("PlayPreviewVideo").GetInParents<PlayPreviewVideo>();
        child.WaitUntil(() => film.IsPlaying() && !child.Sees("control/pause"), "film without its buttons");
        child.Tap("Btn_Share");
        // Its sound would lie over the voice that speaks of the upload.
        Assert.False(film.IsPlaying());
        child.WaitUntil(() => child.Sees("ShareWXPanel"), "share panel", 3000);
        Assert.True(!film.IsPlaying() && child.Sees("control/play"));
        child.Wait(0.5f);
        child.Tap("ShareWXPanel/View/Right");
        child.Wait(0.5f);
        child.Tap("ProductBtn");
        child.Find("Cover/PlayObj");
        child.Tap("MyProductionScrollView/Back");
        child.Tap("Btn_SubmitB");
    }
}
