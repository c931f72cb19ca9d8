namespace CSGames;

public enum TiTaGameStatus { Prepare, Playing, Pause, End }

/// <summary>A child who has failed three times is let through: not arrived, but passed.</summary>
public enum TiTaGameOverStatus { None, RePlay, Passed_Arrive, Passed_NotArrive }

/// <param name="correctRate">Of all notes, in whole percent.</param>
public sealed record TiTaGameOverData(int score, int correctNum, int wrongNum, int emptyNum, float correctRate);

public sealed class TiTaGameController : Singleton<TiTaGameController>
{
    public TiTaGameStatus gameStatus;
}
