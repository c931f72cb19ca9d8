namespace CSGames;

public sealed class Combin_DiffLeftRightHand : GameHarness
{
    public Combin_DiffLeftRightHand() => gameId = 79;
}
