namespace CSGames;

/// <summary>What a run earns: 45 for pitch, 45 for rhythm and 10 for completeness. With no beat counted it earns nothing.</summary>
/// <param name="Heard">Right pitches, as the child reads them: of the microphone's those that it could time.</param>
/// <param name="InTime">Those that the microphone heard on time; none of the keys on the screen.</param>
public readonly record struct PlayAlongScore(int Right, int Counted, int Heard, int InTime)
{
    const float PitchPoints = 45, RhythmPoints = 45, CompletenessPoints = 10, LeastShown = 20;

    float ShareOf(int beats) => Counted <= 0 ? 0 : MathF.Min(1, (float)beats / Counted);

    public float Pitch => ShareOf(Right) * PitchPoints;
    public float Rhythm => ShareOf(InTime) * RhythmPoints;
    public float Completeness => ShareOf(Right) * CompletenessPoints;
    public float Total => Pitch + Completeness + Rhythm;
    /// <summary>A child who tried never sees less than 20.</summary>
    public float totalScore => Counted <= 0 ? 0 : MathF.Max(Total, LeastShown);
    /// <summary>Percent of the beats that were right.</summary>
    public int correctNum => (int)MathF.Round(Completeness * 10);

    // Out of five
    public int rhythmStar => Stars(Rhythm, 15, 30, 38);
    public int pitchStar => Stars(Pitch, 15, 30, 38);
    public int completionStar => Completeness <= 5 ? 3 : 5;
    public int totalStar => Stars(Total, 45, 70, 85);

    static int Stars(float points, int two, int three, int four) => points <= two ? 2 : points <= three ? 3 : points <= four ? 4 : 5;

    /// <summary>Out of three, for the host.</summary>
    public static int ResultStars(float percent) => percent <= 10 ? 1 : percent <= 60 ? 2 : 3;
}
