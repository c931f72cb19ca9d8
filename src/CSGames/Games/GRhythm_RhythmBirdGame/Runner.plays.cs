/*
 * Plays the games 11 and 92 with scripted taps and names the result each script must lead to. Run
 * is the common step: it waits for the music, taps at the given pulses and waits for the end of
 * the score, so several Run calls in a row follow the stages of one game. Taps are timed by the
 * strip's own clock, so pulse length and pulse numbers must fit the score being played.
 */
using com.quorble.MusicalNotation;
using CSAppScripts;
using CSGames;
using Xunit;

namespace Games;

sealed class RunningAlong : IGamePlays
{
    /// <summary>
    /// Seconds per pulse: tempo 104 gives about 0.577, tempo 100 gives 0.6, and three eighths fill
    /// one second.
    /// </summary>
    const float FarmBeat = 60f / 104, Beat = 0.6f, Eighth = 1 / 3f;

    /// <summary>
    /// The farm score has 36 pulses, of which the first four are counted in, so 32 can be picked
    /// up. Every fourth from 4 to 32 makes 8.
    /// </summary>
    public IEnumerable<GamePlay> Plays =>
    [
        new(11, "picks up every banana", child => Run(child, FarmBeat, Pulses(1, 36)), "completed=0 score=32 getStar=3 pass_cut=0"),
        new(11, "picks up one banana in four", child => Run(child, FarmBeat, Pulses(4, 36, 4)), "completed=2 score=8 getStar=2"),
        new(11, "fails the first of two scores once", Retry, "completed=0 score=4 pass_cut=2 integral=0", "两段小路"),
        new(11, "runs the failed one of three again", Three, "completed=0 score=4 pass_cut=3", "三段小路"),
        new(11, "cannot fail a mini-game", MiniGame, "completed=0 score=1 pass_cut=0", "两段小路", Mode: LittleGameMode.MiniGame),
        new(11, "is heard at school", Heard, "completed=2 score=1 integral=0", Edition: Appersion.InstitutionEdition),
        new(11, "claps for a host that sends each pulse", Claps, "completed=2 score=2", Edition: Appersion.InstitutionEdition),
        new(92, "taps along with the count and picks up every gem", child => Run(child, Beat, Pulses(0, 36)), "completed=0 integral=3"),
        new(92, "taps between the gems", Between, "completed=3"),
    ];

    /// <summary>
    /// The end is left out: 6 to 18 in steps of 3 gives 6, 9, 12 and 15. The division drops a
    /// remainder, so the span should be a multiple of the step.
    /// </summary>
    static IEnumerable<float> Pulses(int from, int to, int step = 1) =>
        Enumerable.Range(0, (to - from) / step).Select(i => (float)(from + i * step));
    static MusicalNotationGameLayer Strip(Child child) => child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();

    static void Run(Child child, float pulseTime, IEnumerable<float> pulses, Action tap = null)
    {
        MusicalNotationGameLayer strip = Strip(child);
        child.WaitUntil(() => strip.IsRun == 1, "music");
        foreach (float pulse in pulses)
        {
            child.WaitUntil(() => strip.CurPlayTime >= pulse * pulseTime, "beat");
            if (tap == null) child.Tap("mnPractice/mnLayer", 0.6f, 0.2f);
            else tap();
        }
        // Without this wait a following Run would find the old score still running and tap into
        // it.
        child.WaitUntil(() => strip.IsRun == 0, "end of the score");
    }

    /// <summary>The tap just after the fifth pulse is too late and loses it, not the sixth.</summary>
    static void Between(Child child)
    {
        Run(child, Beat, [4.38f, 5, 6.6f, 7, 34]);
        // Two of the five taps pick something up.
        Assert.Equal("2/32", child.Read("ResuceText"));
    }

    static void Retry(Child child)
    {
        // Each tap is too early and loses its pulse.
        Run(child, Beat, [3.5f, 4, 4.5f, 5, 5.5f, 6]);
        // A course rests between stages, and the rest must outlast this wait.
        child.Wait(10.5f);
        Assert.Equal(0, Strip(child).IsRun);
        // The failed score comes again before the six-eight one, whose pictures lie on pulses 6,
        // 9, 12 and 15.
        Run(child, Beat, Pulses(4, 8));
        Run(child, Eighth, Pulses(6, 18, 3));
    }

    static void Three(Child child)
    {
        Run(child, Beat, Pulses(4, 8));
        // No tap at all fails the second score, which therefore returns after the third.
        Run(child, Beat, []);
        Run(child, Eighth, Pulses(6, 18, 3));
        Run(child, Beat, Pulses(4, 8));
    }

    static void MiniGame(Child child)
    {
        // Nothing is picked up, yet the next score must follow. Its single tap on pulse 9 makes
        // the score 1.
        Run(child, Beat, []);
        child.WaitUntil(() => Strip(child).IsRun == 1, "second score without a rest", 5);
        Run(child, Eighth, [9]);
    }

    static void Claps(Child child)
    {
        RhythmBirdGameLayer game = RhythmBirdGameLayer.instance;
        game.initAudioWarp();
        game.startAudioProcess();
        game.setBackAudioEnable(false);
        int sent = 0;
        Run(child, FarmBeat, [4.9f, 6.9f, 8.9f], () =>
        {
            // Read before sent grows: the first two notes may be recognised, the third may not,
            // which leaves a score of 2.
            game.setRecognizeEnable(sent < 2);
            // Entry 0 belongs to pulse 4, so entries 1, 3 and 5 are pulses 5, 7 and 9, each sent a
            // tenth of a pulse early.
            game._dispatchGameBeatRender(game.CustomMeasureData()[1 + 2 * sent++]);
            child.Wait(0.05f);
            child.SoundNote(440);
        });
        child.Hush();
    }

    static void Heard(Child child)
    {
        RhythmBirdGameLayer game = RhythmBirdGameLayer.instance;
        game.initAudioWarp();
        game.startAudioProcess();
        Assert.Equal(Enumerable.Range(1, 32), game.CustomMeasureData().Select(ball => ball.ballRenderIndex));
        // The second call comes when pulse 5 is already picked up, so the score stays 1.
        Run(child, FarmBeat, [5, 5.1f], () => game.audioCallBack(1, 2, 0, 0, 0, 0));
    }
}
