namespace CSUtils;

/// <summary>A range with a random value inside it.</summary>
public abstract class CLimit<T>(T min, T max)
{
    public T min { get; set; } = min;
    public T max { get; set; } = max;

    public T this[int index]
    {
        get => index switch { 0 => min, 1 => max, _ => throw new IndexOutOfRangeException("Invalid CLimit index!") };
        set
        {
            if (index == 0) min = value;
            else if (index == 1) max = value;
            else throw new IndexOutOfRangeException("Invalid CLimit index!");
        }
    }

    public abstract T Range();
    public override string ToString() => $"{min}_{max}";
}

/// <summary>A minimum above the maximum becomes the maximum.</summary>
public sealed class LimitF : CLimit<float>
{
    public static readonly LimitF zero = new();
    public LimitF() : base(0, 0) { }
    public LimitF(float min, float max) : base(Math.Min(min, max), max) { }
    public override float Range() => (max - min) / 1000000 * Random.Shared.Next(1000000) + min;
}

/// <summary>A minimum above the maximum becomes the maximum, which itself is never drawn.</summary>
public sealed class LimitInt : CLimit<int>
{
    public static readonly LimitInt zero = new();
    public LimitInt() : base(0, 0) { }
    public LimitInt(int min, int max) : base(Math.Min(min, max), max) { }
    public override int Range() => Random.Shared.Next(min, max);
}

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

public static class CExcelTools
{
    const string tag = "CExcelTools";
    const double broken = -100000;

    /// <param name="ratio">Of <see cref="_GetC4Ratio"/>, for who asks for many levels of one curve.</param>
    public static double GetC4Value(C4Curve c4, int grade, double ratio = -1) =>
        c4.endLevel == -1 ? c4.startPos : (ratio == -1 ? _GetC4Ratio(c4) : ratio) * Math.Pow(grade - 1, c4.pow) + c4.startPos;

    public static int GetC4ValueInt(C4Curve c4, int grade, double ratio = -1) => (int)GetC4Value(c4, grade, ratio);
    public static double _GetC4Ratio(C4Curve c4) => (c4.endPos - c4.startPos) / Math.Pow(c4.endLevel - 1, c4.pow);

    // The same curve as an array: start, end, last level, power.

    public static double S_4PointToCurve(int grade, float[] z4Point) => z4Point.Length switch
    {
        1 => z4Point[0],
        < 4 => S_Get4PointToCurveRatio(z4Point),
        _ => S_Get4PointToCurveValue(grade, z4Point, S_Get4PointToCurveRatio(z4Point)),
    };

    public static double S_Get4PointToCurveRatio(float[] z4Point)
    {
        if (z4Point.Length >= 4) return (z4Point[1] - z4Point[0]) / Math.Pow(z4Point[2] - 1, z4Point[3]);
        CLog.E(tag, $"数据错误_____z4Point长度小于4_______{z4Point.Length}");
        return broken;
    }

    public static double S_Get4PointToCurveValue(int grade, float[] z4Point, double ratio) => Math.Pow(grade - 1, z4Point[3]) * ratio + z4Point[0];
}
