namespace CSAppScripts;

// How strong the beats of a bar are and what sounds between them.
public sealed partial class Metronome
{
    /// <summary>What sounds on the parts of a beat: 2 its own click, 1 the weak one, 0 nothing.</summary>
    static readonly int[][] syncopationArr = [[2], [2, 1], [2, 1, 1], [2, 1, 1, 1], [0, 1], [2, 0]];

    /// <summary>
    /// The beats stand in groups of three, in two halves, or in pairs with three at the end; each group begins with an accent.
    /// </summary>
    public static int[] getTempoRule(int numerator)
    {
        int group = numerator % 3 == 0 || numerator % 6 == 5 ? 3 : numerator % 2 == 0 && numerator > 2 ? numerator / 2 : 2;
        int[] rule = new int[numerator];
        for (int i = 0; i < numerator; i++)
            rule[i] = (int)(i == 0 ? TempoMode.Strong : i % group == 0 && i < numerator - 1 ? TempoMode.SecondStrong : TempoMode.Weak);
        return rule;
    }

    /// <param name="size">Steps of a beat.</param>
    public static int[] getSyncopationRule(int[] ruleArr, int mode, out int size)
    {
        size = 1;
        if (mode < 0 || mode >= syncopationArr.Length) return ruleArr;
        int[] pattern = syncopationArr[mode];
        size = pattern.Length;
        return [.. ruleArr.SelectMany(beat => pattern.Select(step => calcRule(beat, step)))];
    }

    public static int calcRule(int beat, int step) => beat <= 0 || step == 0 ? Math.Min(beat, 0) : step >= 2 ? beat : 1;
}
