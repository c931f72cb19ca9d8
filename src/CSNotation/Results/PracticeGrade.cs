using com.quorble.BGT;
using CSAppScripts;
using CSUtils;

namespace CSNotation;

/// <summary>How a run of a score went. Nothing judged is no points and the lowest grade.</summary>
/// <param name="Index">0 for "A+" down to 8 for "F".</param>
/// <param name="Right">The share of early, late and timely beats together.</param>
public readonly record struct PracticeGrade(int Score, int Index, float Early, float Late, float Perfect, float Right)
{
    static int Lowest => GameScoreClass.GameResultLevelStr.Length - 1;

    public string Level => TextOf(Index);
    /// <summary>"E" and "F" fail.</summary>
    public bool Fails => Index >= Lowest - 1;
    /// <summary>In a practice that a teacher has set for the class more than four right beats of five pass.</summary>
    public bool PassesInClass => Right > 0.8f;
    /// <summary>Three for an A, two for a B.</summary>
    public int Stars => Level[0] switch { 'A' => 3, 'B' => 2, _ => 1 };

    public static string TextOf(int index) => GameScoreClass.GameResultLevelStr[Math.Clamp(index, 0, Lowest)];

    public static PracticeGrade Of(in GameScore score)
    {
        if (score.statusExclusiveCountArr is not [int early, int late, int perfect, ..] || score.involveCount <= 0)
            return new(0, Lowest, 0, 0, 0, 0);
        float beats = score.involveCount, right = Math.Min(1, (early + late + perfect) / beats);
        int index = Lowest;
        GameScoreClass.CalGameLevel(right, perfect / beats, ref index);
        return new((int)score.curTotalScore, index, early / beats, late / beats, perfect / beats, right);
    }

    /// <summary>For the log files, with the counts that the grade was made from.</summary>
    public void Log(string tag, in GameScore score) => CLog.E(tag,
        $"onStaveGameOver statusExclusiveCountArr.length={score.statusExclusiveCountArr?.Length ?? 0}, score={Score}, levelIndex={Index},level={Level}, "
        + $"perfect={Perfect},later={Late},early={Early},totalCount={score.involveCount}");

    /// <summary>As a result without a rank and without a rule, whose panel offers only what its practice adds.</summary>
    public void WriteTo(ResultData result)
    {
        (result.getHelpButtonCallback, result.resultBtnCopy) = (null, "");
        result.microphoneTip = Right == 0 ? VoiceMeter.Help : null;
        (result.rankInt, result.resultTypeInt) = (-1, 1);
        (result.leve, result.levelStr, result.scoreInt) = (Index, Level, Score);
        (result.earlyRateFloat, result.laterRateFloat, result.perfectRateFloat) = (Early, Late, Perfect);
        result.errorRateFloat = 1 - Right;
    }
}
