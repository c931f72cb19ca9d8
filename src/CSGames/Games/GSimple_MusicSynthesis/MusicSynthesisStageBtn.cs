namespace CSGames;

/// <summary>A place on the stage. A tap sends whoever stands there back to the list.</summary>
public class MusicSynthesisStageBtn : Component, IPointerClick
{
    [NotCopied] public MusicSynthesisController game;

    public void OnPointerClick(PointerEvent e)
    {
        if (!game._isPause && Object.GetInChildren<MusicSynthesisAnimDrag>() is { } performer) game.GoBackPos(performer.Object);
    }
}
