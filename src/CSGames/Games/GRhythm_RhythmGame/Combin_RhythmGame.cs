/*
 * Configures the harness with the same number that RhythmGame.Create uses.
 */
namespace CSGames;

public sealed class Combin_RhythmGame : GameHarness
{
    public Combin_RhythmGame() => (gameId, mode, offersCreate) = (68, LittleGameMode.Homework, true);
}
