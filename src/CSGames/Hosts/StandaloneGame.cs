namespace CSGames;

/// <summary>Shows a game on its canvas with no host and no material; see <see cref="IPlaysAlone"/>.</summary>
public sealed class StandaloneGame : Component
{
    public int gameId;

    protected override void OnFirstFrame()
    {
        ScreenResolution.setOrientation(false);
        LittleGameBase.CreateGame(gameId, Object);
        LittleGameBase game = LittleGameBase.GetCurrGame(gameId);
        ((IPlaysAlone)game).isAlone = true;
        game.Rect.AnchorMin = Vector2.zero;
        game.Rect.AnchorMax = Vector2.one;
        game.Rect.OffsetMin = game.Rect.OffsetMax = Vector2.zero;
        game.Object.Active = true;
    }
}
