namespace CSUtils;

public static class CDouble
{
    /// <summary>Whether the first is closer to zero than the second.</summary>
    public static bool Equal(double ff, float c0) => Math.Abs(ff) < c0;
}
