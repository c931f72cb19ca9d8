/*
 * Plays the shooting games as a child would and compares the reported result with the expected
 * text. Each entry of Plays names a game, a script of shots and the outcome, some with a material
 * or mode of their own. The scripts go through Shoot, which waits for the cannon before each tap,
 * so they need no timing of their own. Longer scripts also look at the scene between shots.
 */
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class ShotDown : IGamePlays
{
    public string PauseButtons => "PlayButton";

    /// <summary>
    /// The digits are the bullets tapped, in order. In the second entry the third and sixth shots
    /// differ from the first entry's right ones (1 for 5, 1 for 6), which leaves 12 hits. The two
    /// missed come again: 1 misses the 5 once more, 6 hits, and the score is 13.
    /// </summary>
    public IEnumerable<GamePlay> Plays =>
    [
        new(99, "gives each monster its candy", child => Shoot(child, "11556654433221"), "completed=0 score=14 getStar=3 pass_cut=0"),
        new(99, "misses two and catches one of them later", child => Shoot(child, "11156154433221" + "16"),
            "completed=0 score=13 getStar=3"),
        new(99, "tries the trial game", Trial, "completed=0 score=4 getStar=3", "小钟体验课"),
        new(99, "shoots through two scores", child => Shoot(child, "5178531" + "1353"), "completed=0 score=4", "高高低低"),
        new(99, "fails a mini-game and gets no second round", child => Shoot(child, "5222222"),
            "completed=1 score=1 pass_cut=1 integral=0", "高高低低",
            Mode: LittleGameMode.MiniGame),
        new(73, "rings the right bells", child => Shoot(child, "33455432"), "completed=0 score=8 getStar=3"),
        new(73, "rings mostly wrong bells", child => Shoot(child, "11111132" + "111114"), "completed=1 score=3 getStar=2 pass_cut=1"),
        new(73, "cannot fail a challenge and gets no second round", Challenge, "completed=0 score=2 pass_cut=1"),
        new(99, "gets another try where the host is no mini-game", Course, "completed=0 score=4 integral=3",
            "高高低低", Mode: LittleGameMode.MiniGame),
        new(73, "reads the bass clef", Bass, "completed=0 score=8 getStar=3", "低音小怪兽"),
        new(1, "throws the right snowballs", child => Shoot(child, "3212333222355"), "completed=0 score=13 getStar=3 pass_cut=0"),
        new(1, "misses two", child => Shoot(child, "3217733222355"), "completed=0 score=11 getStar=3"),
        new(1, "lets one pass by the bar", Pass, "completed=0 score=12 getStar=3"),
        new(1, "tries the first of two scores again", Retry, "completed=0 score=3 pass_cut=0 integral=0", "两场雪球"),
        new(1, "plays the failed one of three scores again", ThreeScores, "completed=0 score=4 getStar=3", "三场雪球"),
        new(1, "lets the time run out", child => child.Wait(24), "completed=1 score=0", "两场雪球"),
    ];

    static BGTouch Cannon => SceneObject.FindComponent<BGTouch>();

    /// <param name="bullets">Their numbers, one digit for each shot.</param>
    internal static void Shoot(Child child, string bullets) => Shoot(child, bullets.Select(digit => digit - '0'));

    /// <summary>
    /// Takes numbers that one digit cannot hold. It returns right after the last tap, so a script
    /// that looks at the next monster must wait for it first.
    /// </summary>
    internal static void Shoot(Child child, IEnumerable<int> bullets)
    {
        foreach (int bullet in bullets)
        {
            child.WaitUntil(() => Cannon.IsWaiting, "monster");
            child.Tap("BulletGrid/Bullet" + bullet);
        }
    }

    internal static IEnumerable<string> Row(Child child) =>
        child.Find("BulletGrid").getChildren().Select(bullet => bullet.Name["Bullet".Length..]);

    /// <summary>
    /// The first two shots are lost with the restart, as the count of 0/4 shows. Then five shots
    /// meet four monsters: one is missed and caught in the second round, hence the score of 4.
    /// </summary>
    static void Trial(Child child)
    {
        child.WaitUntil(() => Cannon.isPlaying, "start without a count-down", 1);
        Assert.Equal(["1", "3", "5"], Row(child));
        Shoot(child, "13");
        child.Tap("PlayButton");
        child.Wait(0.5f);
        child.Tap("OverPanel/Btn/NextBtn");
        Assert.Equal("0/4", child.Read("BirdBG/AllNum"));
        Shoot(child, "1153" + "3");
    }

    /// <summary>
    /// Only the last two of eight shots hit. The flag must hold until the game has ended, because
    /// the layer reads it there to skip the second round and report no failure. It is static, so it
    /// is cleared even when a check fails.
    /// </summary>
    static void Challenge(Child child)
    {
        LoadNextGameData.isChallenge = true;
        try
        {
            Shoot(child, "11111132");
            child.WaitUntil(() => !Cannon.isPlaying, "end");
        }
        finally { LoadNextGameData.isChallenge = false; }
    }

    /// <summary>
    /// One hit in seven fails the first score, so it is played again with the right shots before
    /// the second score's 1353. The 4 reported counts the second score only.
    /// </summary>
    static void Course(Child child)
    {
        LittleGameBase.SetIsMiniGame(99, false);
        Shoot(child, "5222222" + "5178531" + "1353");
    }

    static void Bass(Child child)
    {
        Assert.Same(BGSpriteSet.Instance.lowF4, child.Find("stringContentNode/celfNode").getSprite());
        Shoot(child, "123");
        Assert.Same(BGSpriteSet.Instance.asc, child.Find("beatContentNode/ccNode-3/1").getSprite());
        Shoot(child, "45");
        foreach (string farOut in (string[])["ccNode-5", "ccNode-6"])
            Assert.Equal(2, child.Find("beatContentNode/" + farOut).getChildren().Count(piece => piece.Name == "stringNode"));
        Shoot(child, "311");
    }

    static void Pass(Child child)
    {
        child.WaitUntil(() => Cannon.IsWaiting, "first monster");
        Assert.Equal("00:01", child.Read("TimeText"));
        Shoot(child, "321");
        // The fourth monster must be waiting before the bar is touched. It passes unshot, so 3 and
        // 9 shots make 12 of 13.
        child.WaitUntil(() => Cannon.IsWaiting, "fourth monster");
        child.Tap("Field/Scrollbar Horizontal");
        Shoot(child, "333222355");
    }

    /// <summary>
    /// The four shots of 7 fail one score, so sixteen shots are needed for three scores of four.
    /// Between them the new clef is first seen ahead in its measure, and one shot later at the
    /// staff's fixed place.
    /// </summary>
    static void ThreeScores(Child child)
    {
        Shoot(child, "1353" + "77");
        Assert.Same(BGSpriteSet.Instance.lowF4, child.Find("measureContentNode/ccNode-1/celfNode").getSprite());
        child.Pose("clef ahead");
        Shoot(child, "7");
        Assert.Same(BGSpriteSet.Instance.lowF4, child.Find("stringContentNode/celfNode").getSprite());
        Shoot(child, "7" + "1353" + "5341");
    }

    static void Retry(Child child)
    {
        Shoot(child, "7777");
        // A second, the rest, and the count-down.
        child.Wait(11);
        // The retry has not begun by itself yet; Shoot waits for its first monster.
        Assert.False(Cannon.isPlaying);
        Shoot(child, "1353" + "1357");
    }
}
