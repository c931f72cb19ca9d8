namespace CSGames;

public sealed class Combin_AnalogInstrument : GameHarness
{
    public Combin_AnalogInstrument() => (gameId, offersCreate) = (69, true);
}
