namespace CSGames;

public sealed class Combin_InstrumentClassify : GameHarness
{
    public Combin_InstrumentClassify() => (gameId, offersCreate) = (20, true);

    protected override void End()
    {
        base.End();
        if (LittleGameBase.GetCurrGame(gameId) is { } game) Destroy(game.Object);
    }
}
