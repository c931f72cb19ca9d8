using CSAppScripts;
using CSUtils;

namespace CSNotation;

/// <summary>What a lesson asks of a practice before it goes on, and how far the child has come with it.</summary>
public sealed class HeldPractice
{
    /// <summary>Above 0 the lesson goes on only after a pass.</summary>
    public int lockMode { get; private set; }
    /// <summary>How many results must reach which grade, and how many have.</summary>
    public int passTimes { get; private set; }
    public int passLevel { get; private set; }
    public int passedTimes { get; private set; }
    public bool practicePassed { get; set; }
    public bool HasRule { get; private set; }

    public bool MayGoOn => lockMode == 0 || practicePassed;

    /// <summary>Begins a practice; nothing is left of the one before.</summary>
    /// <param name="rule">Lock, number of results and grade. Null, shorter or with 0 results: any will do.</param>
    /// <param name="history">Results of earlier visits.</param>
    public void Take(int[] rule, int history = 0)
    {
        HasRule = rule is [_, > 0, _, ..];
        (lockMode, passTimes, passLevel) = rule is { Length: > 2 } ? (rule[0], rule[1], rule[2]) : (0, 0, 0);
        (passedTimes, practicePassed) = (Math.Max(history, 0), false);
    }

    /// <summary>Counts a result towards the rule, and tells the panel how far that is.</summary>
    public void Count(in PracticeGrade grade)
    {
        practicePassed = !HasRule;
        if (!HasRule) return;
        if (grade.Index <= passLevel) passedTimes++;
        practicePassed = passedTimes >= passTimes;
        Tell(passTimes, passedTimes);
    }

    /// <summary>One play with the grade passes, and so do enough plays without it.</summary>
    public void CountPlay(in PracticeGrade grade)
    {
        bool hasGrade = grade.Index <= passLevel;
        practicePassed |= ++passedTimes >= passTimes || hasGrade;
        Tell(1, hasGrade ? 1 : 0);
    }

    void Tell(int wanted, int reached)
    {
        ResultData result = ResultData.Instance;
        (result.resultTypeInt, result.passed, result.isHeld) = (0, practicePassed, !MayGoOn);
        result.tipstr = $"通关条件需{wanted}次达到{PracticeGrade.TextOf(passLevel)}级，已完成{reached}/{wanted}次";
        if (practicePassed) CLog.i(nameof(HeldPractice), "过关了！！！");
    }
}
