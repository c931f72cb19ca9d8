namespace CSGames;

/// <summary>
/// Behaviour that a material adds to any game. A part may hold back the start or the result; it then calls the game again itself.
/// </summary>
public abstract class LittleGamePartBase
{
    public abstract void OnInit(LittleGameBase game, JsonNode node);
    /// <summary>True stops the start.</summary>
    public virtual bool OnPlay() => false;
    /// <summary>True stops the result.</summary>
    public virtual bool OnGameEnd(GameResultInfo result) => false;
    public virtual void OnBack() { }
    public virtual void OnPause() { }
    public abstract void OnDestroy();
}
