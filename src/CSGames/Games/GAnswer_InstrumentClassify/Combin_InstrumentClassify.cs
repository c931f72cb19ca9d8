namespace CSGames;

public sealed class Combin_InstrumentClassify : GameHarness
{
    public Combin_InstrumentClassify() => (gameId, offersCreate) = (20, true);

    protected override void End()
    {
        base.End();
        LittleGameBase game = LittleGameBase.GetCurrGame(gameId);
        if (game != null) Destroy(game.Object);
    }
}
