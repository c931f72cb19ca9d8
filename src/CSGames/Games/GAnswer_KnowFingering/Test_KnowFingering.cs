namespace CSGames;

public sealed class Test_KnowFingering : GameHarness
{
    public Test_KnowFingering() => gameId = 78;
}
