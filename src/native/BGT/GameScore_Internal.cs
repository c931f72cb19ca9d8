/*
 * Keeps scorers behind plain addresses: gameScore_init allocates an unmanaged GameScore_Ptr, and a
 * dictionary ties its address to the managed HitScorer that does the counting. Each call that
 * changes a scorer ends in Show, which writes a fresh snapshot into that block for
 * GameScoreClass.convertGameScore to read. Array addresses in the block therefore last only until
 * the next such call. A handle works from gameScore_init until gameScore_free.
 */
using System.Runtime.InteropServices;
using com.quorble.common;
using MusicEngine.Scoring;

namespace com.quorble.BGT;

/// <summary>The entry points of the scorer. Its handle is the address of its state.</summary>
static unsafe class GameScore_Internal
{
    [StructLayout(LayoutKind.Sequential)]
    public struct GameScore_Ptr
    {
        public float* statusRuleArr;
        public int statusRuleArrLength;
        public float* continueRuleArr;
        public int continueRuleArrLength;
        /// <summary>
        /// In C# the star belongs to the type, so both fields are pointers. The first has
        /// statusRuleArrLength entries, the second continueRuleArrLength.
        /// </summary>
        public int* statusCountArr, continueCountArr;
        public int involveCount;
        public int* statusExclusiveCountArr;
        public float curStatus;
        public int statusIndex;
        public float curScore, curTotalScore;
        public int priority;
    }

    static readonly Dictionary<IntPtr, HitScorer> scorers = [];

    public static IntPtr gameScore_init(float* values, int length)
    {
        // The block comes uncleared, so it is zeroed next; otherwise the first Show would free
        // whatever addresses happened to be in it.
        IntPtr state = Marshal.AllocHGlobal(sizeof(GameScore_Ptr));
        *(GameScore_Ptr*)state = default;
        scorers[state] = new HitScorer(PtrConvert.convertFloatArr((IntPtr)values, length) ?? []);
        Show(state);
        return state;
    }

    /// <summary>The lengths of the rows are not told: a mark, the length of the run and the points of three statuses.</summary>
    const int RowLength = 5;

    /// <summary>
    /// Each row must hold at least RowLength floats, since that many are read whatever its true
    /// size.
    /// </summary>
    public static void gameScore_addRule(IntPtr gameScore, float** rows, int length, int priority)
    {
        if (!scorers.TryGetValue(gameScore, out var scorer)) return;
        var rules = new float[length][];
        for (int i = 0; i < length; i++) rules[i] = PtrConvert.convertFloatArr((IntPtr)rows[i], RowLength) ?? [];
        scorer.AddRule(rules, priority);
        Show(gameScore);
    }

    public static float gameScore_update(IntPtr gameScore, float value)
    {
        if (!scorers.TryGetValue(gameScore, out var scorer)) return 0;
        float total = scorer.Update(value);
        // Must come before the return, because GameScoreClass.update reads the block straight
        // afterwards.
        Show(gameScore);
        return total;
    }

    public static void gameScore_resetData(IntPtr gameScore)
    {
        if (!scorers.TryGetValue(gameScore, out var scorer)) return;
        scorer.Reset();
        Show(gameScore);
    }

    public static void gameScore_free(IntPtr gameScore)
    {
        // Removing first makes a second call with the same handle return here, before anything is
        // freed twice.
        if (!scorers.Remove(gameScore)) return;
        FreeRuns((GameScore_Ptr*)gameScore);
        Marshal.FreeHGlobal(gameScore);
    }

    /// <summary>
    /// FreeHGlobal accepts null addresses. The fields keep their old addresses, so the caller must
    /// overwrite or free the block next.
    /// </summary>
    static void FreeRuns(GameScore_Ptr* state)
    {
        Marshal.FreeHGlobal((IntPtr)state->statusRuleArr);
        Marshal.FreeHGlobal((IntPtr)state->continueRuleArr);
        Marshal.FreeHGlobal((IntPtr)state->statusCountArr);
        Marshal.FreeHGlobal((IntPtr)state->continueCountArr);
        // Filled from the same counts as statusCountArr, but by a second conversion, so it is
        // freed by itself.
        Marshal.FreeHGlobal((IntPtr)state->statusExclusiveCountArr);
    }

    static void Show(IntPtr handle)
    {
        var state = (GameScore_Ptr*)handle;
        var scorer = scorers[handle];
        float[] runs = scorer.RunLengths;
        FreeRuns(state);
        *state = new()
        {
            statusRuleArr = (float*)PtrConvert.unConvertArr(scorer.Statuses),
            statusRuleArrLength = scorer.Statuses.Length,
            continueRuleArr = (float*)PtrConvert.unConvertArr(runs),
            continueRuleArrLength = runs.Length,
            statusCountArr = (int*)PtrConvert.unConvertArr(scorer.Counts),
            continueCountArr = (int*)PtrConvert.unConvertArr(scorer.RunCounts),
            statusExclusiveCountArr = (int*)PtrConvert.unConvertArr(scorer.Counts),
            involveCount = scorer.Updates,
            curStatus = scorer.Status,
            statusIndex = scorer.StatusIndex,
            curScore = scorer.Share,
            curTotalScore = scorer.Total,
            priority = scorer.Priority,
        };
    }
}
