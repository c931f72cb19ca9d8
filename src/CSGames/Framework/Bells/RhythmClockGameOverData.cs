namespace CSGames;

/// <summary>Points scored and points possible in one round of a bell game.</summary>
public sealed record RhythmClockGameOverData(float score = 0, float totalScore = 0)
{
    /// <summary>In percent; 0 when no beat has come.</summary>
    public float correctRate => totalScore > 0 ? score * 100 / totalScore : 0;
}
