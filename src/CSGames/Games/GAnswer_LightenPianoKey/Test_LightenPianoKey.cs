namespace CSGames;

public sealed class Test_LightenPianoKey : GameHarness
{
    public Test_LightenPianoKey() => gameId = 76;
}
