namespace CSGames;

public sealed class Combin_InstrumentClassify : GameHarness
{
    public Combin_InstrumentClassify() => (gameId, offersCreate) = (20, true);
}
