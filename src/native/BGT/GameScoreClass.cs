using com.quorble.common;

namespace com.quorble.BGT;

/// <summary>The state of the scorer after an update.</summary>
public struct GameScore
{
    public float[] statusRuleArr;
    public int statusRuleArrLength;
    public float[] continueRuleArr;
    public int continueRuleArrLength;
    public int[] statusCountArr, continueCountArr;
    public int involveCount;
    /// <summary>How often each status value came; with the usual values early, late and on time.</summary>
    public int[] statusExclusiveCountArr;
    public float curStatus;
    public int statusIndex;
    public float curScore, curTotalScore;
    public int priority;
}

public delegate void GameScoreUpdateEvent(GameScore gameScore);

/// <summary>Adds up the points of a game and gives it a grade. One scorer at a time.</summary>
public static unsafe class GameScoreClass
{
    public static readonly string[] GameResultLevelStr = ["A+", "A", "B+", "B", "C+", "C", "D", "E", "F"];

    /// <summary>Share of right hits from and to, the level, and the share of perfect hits from which on it is the last level.</summary>
    public static readonly float[][] UsualLevelRules =
        [[0.9f, 1, 1, 0.6f, 0], [0.8f, 0.9f, 3, 0.6f, 2], [0.7f, 0.8f, 5, 0.6f, 4], [0.6f, 0.7f, 6], [0.4f, 0.6f, 7], [0, 0.4f, 8]];

    /// <summary>A game may put its own in force, and puts the usual ones back when it goes.</summary>
    public static float[][] LevelRuleArr { get; set; } = UsualLevelRules;

    public static GameScoreUpdateEvent OnGameScoreUpdate { get; set; }
    static IntPtr gameScorePtr;

    public static bool Exists => gameScorePtr != 0;
    /// <summary>The points that the scorer was made with.</summary>
    public static float[] StatusArr { get; private set; } = [];

    /// <summary>Points for each status. While a scorer lives it is only reset and keeps its values.</summary>
    public static void init(float[] statusArr)
    {
        if (gameScorePtr != 0) { resetData(); return; }
        StatusArr = [.. statusArr];
        fixed (float* values = statusArr) gameScorePtr = GameScore_Internal.gameScore_init(values, statusArr.Length);
    }

    /// <summary>Rows of (1, hits in a row, points for each status from then on).</summary>
    public static void addRule(float[][] ruleArr, int priority)
    {
        IntPtr rows = PtrConvert.unConvertArrArr(ruleArr);
        GameScore_Internal.gameScore_addRule(gameScorePtr, (float**)rows, ruleArr.Length, priority);
        PtrConvert.FreeRows(rows, ruleArr.Length);
    }

    /// <summary>Takes one judged value and returns the score so far.</summary>
    public static float update(float status)
    {
        float score = GameScore_Internal.gameScore_update(gameScorePtr, status);
        OnGameScoreUpdate?.Invoke(convertGameScore(gameScorePtr));
        return score;
    }

    public static void resetData() => GameScore_Internal.gameScore_resetData(gameScorePtr);

    public static void free()
    {
        GameScore_Internal.gameScore_free(gameScorePtr);
        gameScorePtr = 0;
    }

    internal static GameScore convertGameScore(IntPtr ptr)
    {
        if (ptr == 0) return default;
        var n = (GameScore_Internal.GameScore_Ptr*)ptr;
        return new()
        {
            statusRuleArr = PtrConvert.convertFloatArr((IntPtr)n->statusRuleArr, n->statusRuleArrLength),
            statusRuleArrLength = n->statusRuleArrLength,
            continueRuleArr = PtrConvert.convertFloatArr((IntPtr)n->continueRuleArr, n->continueRuleArrLength),
            continueRuleArrLength = n->continueRuleArrLength,
            statusCountArr = PtrConvert.convertIntArr((IntPtr)n->statusCountArr, n->statusRuleArrLength),
            continueCountArr = PtrConvert.convertIntArr((IntPtr)n->continueCountArr, n->continueRuleArrLength),
            statusExclusiveCountArr = PtrConvert.convertIntArr((IntPtr)n->statusExclusiveCountArr, n->statusRuleArrLength),
            involveCount = n->involveCount,
            curStatus = n->curStatus,
            statusIndex = n->statusIndex,
            curScore = n->curScore,
            curTotalScore = n->curTotalScore,
            priority = n->priority,
        };
    }

    /// <summary>The grade for the shares of right and of perfect hits; outside 0 to 1 the level stays as it was given.</summary>
    public static string CalGameLevel(float right, float perfect, ref int levelIndex)
    {
        // Nothing judged, 0 of 0, is as little as none of many.
        if (float.IsNaN(right)) right = 0;
        foreach (float[] rule in LevelRuleArr)
        {
            if (right < rule[0] || right > rule[1]) continue;
            levelIndex = (int)(rule.Length >= 4 && perfect >= rule[3] ? rule[4] : rule[2]);
            break;
        }
        return GameResultLevelStr[levelIndex];
    }
}
