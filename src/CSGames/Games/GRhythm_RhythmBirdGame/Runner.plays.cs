using com.quorble.MusicalNotation;

namespace Games;

sealed class Runner : IGamePlays
{
    const int Beats = 36, CountIn = 4;

    public IEnumerable<GamePlay> Plays =>
    [
        new(11, "picks up every banana", child => Run(child, _ => true), "completed=0 score=32 getStar=3"),
        new(11, "picks up one banana in four", child => Run(child, beat => beat % 4 == 0), "completed=2 score=8 getStar=2"),
        new(92, "picks up every gem", child => Run(child, _ => true), "completed=0"),
        new(92, "runs past the gems", child => Run(child, beat => beat % 4 == 0), "completed=3"),
    ];

    static void Run(Child child, Func<int, bool> wanted)
    {
        var strip = child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();
        child.WaitUntil(() => strip.IsRun == 1, "music");
        float beatTime = 60f / strip.Tempo;
        for (int beat = CountIn; beat < Beats; beat++)
        {
            child.WaitUntil(() => strip.IsRun == 0 || strip.CurPlayTime >= beat * beatTime, "beat");
            if (wanted(beat)) child.Tap("mnPractice/mnLayer", 0.6f, 0.2f);
            else if (beat % 6 == 0) child.Pose("beat " + beat);
        }
    }
}
