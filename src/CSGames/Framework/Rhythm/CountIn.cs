namespace CSGames;

/// <summary>3, 2, 1 before a game begins and before it goes on after a pause.</summary>
/// <param name="x">With y, where it stands when the middle must stay free.</param>
public sealed class CountIn(LittleGameBase game, Action begin, float x = 0, float y = 0)
{
    CountDownPanel panel;

    public bool IsSounding => panel != null && panel.IsSounding;

    public void Start()
    {
        if (panel == null)
        {
            panel = CountDownPanel.Create(game.Object, new(3, 1, begin));
            panel.SetCenterCountDownPosition(x, y);
        }
        panel.Reset();
        panel.Play(0);
    }

    public void Stop() { if (panel != null) panel.Stop(); }
}
