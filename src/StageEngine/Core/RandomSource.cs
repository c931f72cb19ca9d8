namespace StageEngine;

/// <summary>Chance for everything that needs no seed of its own.</summary>
public static class RandomSource
{
    static Random random = new();

    /// <summary>Both ends included.</summary>
    public static float Range(float from, float to) => from + (to - from) * (random.Next((1 << 24) + 1) / (float)(1 << 24));
    /// <summary>The upper end excluded.</summary>
    public static int Range(int from, int to) => to > from ? random.Next(from, to) : from;
    /// <summary>From here on the same numbers come again for the same seed.</summary>
    public static void Seed(int seed) => random = new(seed);

    internal static void Clear() => random = new();
}
