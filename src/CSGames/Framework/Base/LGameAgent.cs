namespace CSGames;

/// <summary>A game as its hosts know it.</summary>
public sealed class LGameAgent
{
    public string gamePath;
    public int gameId;
    public LittleGameBase gameObj;
}
