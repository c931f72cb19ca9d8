namespace CSGames;

public sealed class Combin_HandCatchMonsterController : GameHarness
{
    public Combin_HandCatchMonsterController() => gameId = 81;

    protected override void Listen() => LittleGameBase.registerGameResultCallback_2021(gameId, result => Log(result.jsonData));
}
