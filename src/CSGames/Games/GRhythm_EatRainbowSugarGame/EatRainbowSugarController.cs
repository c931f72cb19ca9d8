namespace CSGames;

public enum RainbowSugarGameStatus { Prepare, Playing, Pause, End }

public enum RainbowSugarGameOverStatus { None, NotPassed, Passed }

/// <summary>Of a candy: nobody has pressed yet, the press came in time, or the candy fell.</summary>
public enum RainbowSugarGamePressStatus { None, Success, Failed }

/// <param name="percentage">Points of all that could be had.</param>
/// <param name="time_consumed">Seconds.</param>
public readonly record struct RainbowSugarGameOverData(float percentage, float time_consumed);

public sealed class EatRainbowSugarController : Singleton<EatRainbowSugarController>
{
    public RainbowSugarGameStatus gameStatus;
}
