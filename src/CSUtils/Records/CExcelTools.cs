namespace CSUtils;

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

    public static double S_Get4PointToCurveValue(int grade, float[] z4Point, double ratio) =>
        Math.Pow(grade - 1, z4Point[3]) * ratio + z4Point[0];
}
