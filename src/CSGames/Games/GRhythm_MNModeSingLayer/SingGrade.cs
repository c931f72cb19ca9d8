namespace CSGames;

/// <summary>What a sung run is worth, from the shares of right syllables, pitches and onsets.</summary>
public readonly record struct SingGrade(float Syllables, float Pitch, float Rhythm)
{
    public const float PassAbove = 39;
    public static readonly string[] Levels = ["C", "B", "B+", "A", "A+"];

    public float Score => 35 * Pitch + 35 * Rhythm + 20 * Syllables + 10 * Pitch;
    public int Level => Score switch { <= 19 => 0, <= PassAbove => 1, <= 59 => 2, <= 90 => 3, _ => 4 };
    public int Stars => Score switch { > 60 => 3, > 19 => 2, _ => 1 };
}
