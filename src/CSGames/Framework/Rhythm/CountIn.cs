namespace CSGames;

/// <summary>3, 2, 1 before a game begins and before it goes on after a pause.</summary>
public sealed class CountIn(LittleGameBase game, Action begin)
{
    CountDownPanel panel;

    public bool IsSounding => panel != null && panel.IsSounding;

    public void Start()
    {
        if (panel == null) panel = CountDownPanel.Create(game.Object, new(3, 1, begin));
        panel.Reset();
        panel.Play(0);
    }

    public void Stop() { if (panel != null) panel.Stop(); }
}
