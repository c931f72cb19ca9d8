using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class CursorFishGame : IGamePlays
{
    const string Panel = "LessonCompleteNewPanel2/View/";
    /// <summary>The pieces as the child knows them: frets from the first string on, and after a colon the quarters when not one.</summary>
    const string Stars = "xx0x xx0x x3xx x3xx 0xxx 0xxx x3xx:2 x1xx x1xx x0xx x0xx xx2x xx2x xx0x:2 ";
    const string Middle = "x3xx x3xx x1xx x1xx x0xx x0xx xx2x:2 ";
    const string Boat = "xxxx3x xx0xxx x1xxxx 0xxxxx xxxx0x xx2xxx x1xxxx 0xxxxx ";
    public const string LittleFish = "3000 3000 3000:2 0002 0002 0002:2 0102 0102 0102:2 2120 2120 2120:2 "
        + "3000 3000 3000:2 0002 0002 0002:2 0102:2 2120:2 3000:4";

    public IEnumerable<GamePlay> Plays =>
    [
        Graded("plucks the tune on a ukulele", child => PlayAlong(child, Stars + Middle + Middle + Stars, 96), "A+", 3, "小鱼吃音符"),
        Graded("picks the chords on a guitar", PlayBoat, "A+", 3, "小鱼弹吉他"),
        Graded("strums in an institution", child => PlayAlong(child, LittleFish), "A+", 3,
            "小鱼分段练") with { Edition = Appersion.InstitutionEdition },
        Graded("strums one wrong chord all through", child => PlayAlong(child, string.Join(' ', Enumerable.Repeat("1111", 32))),
            "C", 1, "小鱼分段练"),
        Graded("stays silent", StaySilent, "C", 1, "小鱼弹吉他"),
        new(65, "watches the fish play below the teacher", Watch, null, "小鱼来示范", Leaves: true),
        new(65, "pauses the guitar's demonstration", PauseAndWatch, null, "小鱼示范吉他", Leaves: true),
    ];

    public static FishStrip Strip => SceneObject.FindComponent<FishStrip>();

    /// <summary>After the count-in measure.</summary>
    public static void PlayAlong(Child child, string piece, int tempo = 100)
    {
        float quarters = 4;
        foreach ((int i, string[] stroke) in piece.Trim().Split(' ').Select(item => item.Split(':')).Index())
        {
            child.WaitUntil(() => Strip.isRun && Strip.curPlayTime >= quarters * 60 / tempo - 0.02f, "next beat");
            child.Strum(string.Join(' ', stroke[0].ToCharArray()));
            quarters += stroke.Length > 1 ? int.Parse(stroke[1]) : 1;
            if (i == 7) child.Pose("playing");
        }
    }

    static void PlayBoat(Child child)
    {
        PlayAlong(child, Boat + "xxx0xx xx2xxx x3xxxx 1xxxxx xxxxx3 xx0xxx x0xxxx 3xxxxx " + Boat + "xxxxx3 x0xxxx 3xxxxx:2 01023x:4");
        child.WaitUntil(() => !Strip.isRun, "end");
        Assert.Equal(29, Strip.rightBeatNum);
    }

    static void StaySilent(Child child)
    {
        child.WaitUntil(() => Strip.collisionIndex > 8, "second measure");
        child.Pose("missed");
        Assert.Equal("note_error", Strip.BeatNode(Strip.collisionIndex - 3).Transform.Child(0).Get<Image>().Sprite.Name);
        child.WaitUntil(() => !Strip.isRun, "end", 30);
    }

    static GamePlay Graded(string story, Action<Child> play, string grade, int stars, string card) => new(47, story, child =>
    {
        play(child);
        child.Find(Panel + "Continue");
        child.Wait(1.5f);
        child.Pose("result");
        Assert.Equal($"{grade} {stars} 1",
            $"{Classroom.Posted("score_level")} {Classroom.Posted("getStar")} {Classroom.Posted("is_pass")}");
        child.Tap(Panel + "Continue");
    }, null, card, Leaves: true);

    static void Watch(Child child)
    {
        child.WaitUntil(() => Strip.rightBeatNum >= 6, "sixth beat", 20);
        child.Pose("playing");
        child.WaitUntil(() => Strip.rightBeatNum >= 21, "last chord", 20);
    }

    static void PauseAndWatch(Child child)
    {
        child.WaitUntil(() => Strip.rightBeatNum >= 2, "second beat", 20);
        LittleGameBase.BranchPause(65);
        Keys.Feed("Space", true);
        child.Wait(2);
        Keys.Feed("Space", false);
        child.Pose("pointed at");
        Assert.NotEqual(-1, ((CourseFishDemoGameLayer)Strip).selectedBeatIndex);
        Assert.Equal(2, Strip.rightBeatNum);
        LittleGameBase.BranchPlay(65);
        child.WaitUntil(() => Strip.rightBeatNum == 29, "last chord", 30);
    }
}
