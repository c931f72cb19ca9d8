namespace CSGames;

public sealed class Test_DragAnim : GameHarness
{
    public Test_DragAnim() => gameId = 75;

    protected override void Listen() => LittleGameBase.registerGameResultCallback(gameId, (_, _, _, _, _, _, _, live, _, _) => Log(live));
}
