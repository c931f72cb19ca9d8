using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.common;

namespace CSAppScripts;

/// <summary>The points of a run. There is one scorer for all; its reports go to whoever took it last.</summary>
/// <param name="changed">Told after each judged beat.</param>
public sealed class StripScore(Action<GameScore> changed)
{
    /// <summary>Points for an early, a late and a timely beat.</summary>
    public float[] Points = [20, 40, 60];
    /// <summary>Rows of (1, hits in a row, the three points from then on).</summary>
    public float[][] Rules = [[1, 5, 30, 40, 70], [1, 10, 35, 45, 70]];
    public GameScore Current;

    /// <summary>Starts the scorer anew.</summary>
    public void Init()
    {
        SharedEngine.Scorer.Claim(this);
        // A living scorer would keep the points and rules of its last user.
        if (GameScoreClass.Exists) GameScoreClass.free();
        GameScoreClass.init(Points);
        GameScoreClass.addRule(Rules, 0);
        GameScoreClass.OnGameScoreUpdate = Take;
        Current = default;
    }

    /// <summary>
    /// Takes the reports back, and leaves the running score as it is, unless somebody has made a scorer with other points since.
    /// </summary>
    public void Resume()
    {
        if (!GameScoreClass.Exists || !Points.SequenceEqual(GameScoreClass.StatusArr)) Init();
        SharedEngine.Scorer.Claim(this);
        GameScoreClass.OnGameScoreUpdate = Take;
    }

    /// <summary>Counts a judged beat. One whose time nobody measured, 2 or 3, was in time.</summary>
    public void Add(int status) => GameScoreClass.update(status switch
    {
        BeatVerdict.Early => Points[0],
        BeatVerdict.Late => Points[1],
        BeatVerdict.Heard or 3 or BeatVerdict.OnTime => Points[2],
        _ => 0,
    });

    /// <summary>A point more on the display, as beats get that nobody had to play.</summary>
    public void AddUnjudged()
    {
        Current.curTotalScore++;
        changed(Current);
    }

    /// <summary>No points and no counts; tells nobody.</summary>
    public void Reset()
    {
        Current = default;
        GameScoreClass.resetData();
    }

    public void Release() => SharedEngine.Scorer.Release(this);

    void Take(GameScore score)
    {
        Current = score;
        changed(score);
    }
}
