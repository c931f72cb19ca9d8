namespace CSUtils;

public static class CFloat
{
    /// <summary>Whether the first is closer to zero than the second.</summary>
    public static bool Equal(float ff, float c0) => Math.Abs(ff) < c0;
}
