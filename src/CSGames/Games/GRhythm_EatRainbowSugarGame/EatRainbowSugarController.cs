namespace CSGames;

public enum RainbowSugarGameStatus { Prepare, Playing, Pause, End }

public enum RainbowSugarGameOverStatus { None, NotPassed, Passed }

/// <summary>Whether the candy at the mouth can still be taken.</summary>
public enum RainbowSugarGameJudegeArea { None, InArea, OutArea }

public sealed class EatRainbowSugarController : Singleton<EatRainbowSugarController>
{
    public RainbowSugarGameStatus gameStatus;
}
