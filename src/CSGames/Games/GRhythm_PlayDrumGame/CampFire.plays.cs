/*
 * Plays the drum game 15 with a scripted child and compares what it posts with an expected result.
 * Strike drums one round on chosen beats, while ReachFirstNote stops at an exact distance from the
 * line for strokes that must be early or on time. Plays with several rhythms call Strike once for
 * each round, repeats included, so the order of the calls must follow the order in which the game
 * brings the rounds.
 */
using System.Text.Json.Nodes;
using com.quorble.MusicalNotation;
using CSAppScripts;
using CSGames;
using Xunit;

namespace Games;

sealed class CampFire : IGamePlays
{
    const string Drum = "Touch/Skin";

    public IEnumerable<GamePlay> Plays =>
    [
        new(15, "drums along", child => Strike(child, _ => true), "completed=0 getStar=3"),
        new(15, "drums too early, then on the note", TooEarly, "completed=2 score=1 getStar=1"),
        new(15, "drums now and then", NowAndThen, "completed=2"),
        new(15, "needs a second try for the first of two rhythms", TwoRhythms, "completed=0 pass_cut=2", "小鼓两段"),
        new(15, "chooses between the rounds of a mini-game", MiniGame, "completed=0 pass_cut=0", "小鼓两段", Mode: LittleGameMode.MiniGame,
            Undisturbed: "The points of a stroke are read as they fly up."),
        new(15, "drums a tie, and the failed one of three rhythms again", ThreeRhythms, "completed=0 pass_cut=3", "小鼓三段"),
        new(15, "is heard at school", Heard, "completed=2 score=1 integral=1", Edition: Appersion.InstitutionEdition),
    ];

    static MusicalNotationGameLayer Strip(Child child) => child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();
    /// <summary>
    /// The function is given the beat's index on the strip and not a count of strokes, so beat % 4
    /// == 0 asks for the beats 0, 4, 8 and so on.
    /// </summary>
    static void Strike(Child child, Func<int, bool> wanted) => StripTaps.InTime(child, wanted, on: Drum);
    static JsonNode Record => JsonNode.Parse(Classroom.Posted("result_data"));

    static void ReachFirstNote(Child child, float distance)
    {
        MusicalNotationGameLayer strip = Strip(child);
        // Rests are skipped, so this is the first beat that can be struck. The offset is negative
        // before the line and grows towards it: -70 means 70 layout units still to go.
        int first = Array.FindIndex(strip.getTrackRender(0).beatRenderArr, beat => beat.isEmpty != 1);
        child.WaitUntil(() => strip.IsRun == 1 && strip.getBeatOffset(0, first) >= distance, "first note", 30);
    }

    /// <summary>The early stroke loses the note, so the one in time finds nothing. The next note is hit.</summary>
    static void TooEarly(Child child)
    {
        // At 70 units the note is beyond HitWay (30) but within EarlyWay (100), so the stroke
        // spoils it. At 20 units a stroke would hit, had the note not been lost already.
        ReachFirstNote(child, -70);
        child.Tap(Drum);
        ReachFirstNote(child, -20);
        child.Tap(Drum);
        Assert.Equal("0", child.Read("ScorePanel"));
        Strike(child, beat => beat == 5);
    }

    static void NowAndThen(Child child)
    {
        Strike(child, beat => beat % 4 == 0);
        Assert.NotEqual("0", child.Read("ScorePanel"));
    }

    static void TwoRhythms(Child child)
    {
        Strike(child, beat => beat % 4 == 0);
        child.Wait(9);
        // Nine seconds after the failed round the strip still stands, because a course rests
        // before the next round's count.
        Assert.Equal(0, Strip(child).IsRun);
        Strike(child, _ => true);
        Strike(child, _ => true);
    }

    static void MiniGame(Child child)
    {
        ReachFirstNote(child, -5);
        child.Tap(Drum);
        child.Wait(0.1f);
        Assert.Equal("+10", child.Read("CheckContentNode/score"));
        Assert.True(child.Sees("CheckContentNode/star"));
        // Catches the total while it counts up from 0 to 10. This depends on the short wait above,
        // and the full 10 is checked once the count is over.
        Assert.InRange(int.Parse(child.Read("ResuceText")), 1, 9);
        child.Pose("hit");
        child.Wait(0.4f);
        Assert.Equal("10", child.Read("ResuceText"));

        // The other notes go by unstruck, which leaves one hit of seven for this round.
        child.WaitUntil(() => child.Sees("OverGamePanel"), "panel");
        child.Pose("panel");
        child.Tap("DialogBgHasImg/RestartBtn");
        // A restart plays at once, without a count, so the strip must run straight after the tap.
        Assert.Equal(1, Strip(child).IsRun);
        Strike(child, _ => true);
        child.Tap("DialogBgHasImg/NextBtn");
        child.WaitUntil(() => Strip(child).IsRun == 1, "second round without a rest", 5);
        Strike(child, _ => false);
        child.Reports("completed_status=0 game_id=1502 percentage=0");
        Assert.Equal("[1,1]", Record["resultArr"].ToJsonString());
        // There are three rates for two rounds, since each end of a round notes one: 1/7 for the
        // first try, 1 after the restart, 0 for the undrummed second round. The marks above go by
        // round, and without a pass mark both are 1.
        Assert.Equal([1 / 7f, 1, 0], Record["material_datasArr"].AsArray().Select(entry => (float)entry["correct_rate"]));
    }

    static void ThreeRhythms(Child child)
    {
        Strike(child, _ => true);
        Strike(child, _ => true);
        // The pass mark asks for every note, also for the last, which is very short. Beat 6 only holds the one before it.
        Strike(child, beat => beat != 13);
        // Leaving out the tied beat still gives a full rate, because Hit credits all beats of a
        // stroke at once.
        Strike(child, beat => beat != 6);
        child.Reports("percentage=1");
        Assert.Equal("[0,0,0]", Record["resultArr"].ToJsonString());
    }

    static void Heard(Child child)
    {
        PlayDrumGameLayer game = PlayDrumGameLayer.instance;
        game.initAudioWarp();
        game.startAudioProcess();
        ReachFirstNote(child, 0);
        game.audioCallBack(1, 1, 0, 0, 0, 0);
        // A second answer for the same note must not count again: once heard holds the note's
        // index, changeBeatNode returns early. Hence score=1.
        game.audioCallBack(2, 1, 0, 0, 0, 0);
        child.Wait(0.2f);
        child.Pose("heard");
        child.WaitUntil(() => Strip(child).IsRun == 0, "end", 60);
    }
}
