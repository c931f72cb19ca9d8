namespace CSUtils;

/// <summary>A value that grows with the level, from the start at level 1 to the end at the last level.</summary>
public sealed class C4Curve(float startPos, float endPos = -1, int endLevel = -1, float pow = -1)
{
    public static readonly C4Curve zero = new(0);

    public float startPos = startPos, endPos = endPos;
    /// <summary>-1 for the same value at every level.</summary>
    public int endLevel = endLevel;
    public float pow = pow;

    public static C4Curve GetObj(float[] fArr)
    {
        if (fArr is [float start, float end, float level, float pow, ..]) return new(start, end, (int)level, pow);
        CLog.E("C4Curve", "z4曲线.....数据读取错误...");
        return null;
    }
}
