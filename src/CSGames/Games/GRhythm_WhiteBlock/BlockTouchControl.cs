namespace CSGames;

/// <summary>Passes on what a finger presses on the board.</summary>
public sealed class BlockTouchControl : Component, IPointerDown, IPointerUp
{
    WhiteBlockGameManager Game => Object.GetInParents<WhiteBlockGameManager>();

    public void OnPointerDown(PointerEvent e) => Game.Press(e.Under);
    public void OnPointerUp(PointerEvent e) => Game.Release();
}
