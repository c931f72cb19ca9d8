namespace CSGames;

/// <summary>A place on the stage. A tap sends whoever stands there back to the list.</summary>
public class MusicSynthesisStageBtn : Component, IPointerClick
{
    [NotCopied] public MusicSynthesisController game;

    public void OnPointerClick(PointerEvent e) => OnClick();

    public void OnClick()
    {
        if (!game._isPause) GoBackPos();
    }

    public void GoBackPos()
    {
        if (Object.GetInChildren<MusicSynthesisAnimDrag>() is { } performer) game.GoBackPos(performer.Object);
    }
}
