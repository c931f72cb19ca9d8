/*
 * Rounds down, so -0.5 gives -1, and blends two values with the factor held within 0 and 1.
 */
namespace CSUtils;

public static class CMathf
{
    public static int FloorToInt(float f) => (int)MathF.Floor(f);
    public static float Clamp01(float value) => value < 0 ? 0 : value > 1 ? 1 : value;
    public static float Lerp(float a, float b, float t) => a + (b - a) * Clamp01(t);
}
