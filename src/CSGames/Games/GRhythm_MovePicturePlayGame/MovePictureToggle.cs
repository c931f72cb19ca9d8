namespace CSGames;

/// <summary>Answers while its game is played, which then begins again on the other instrument.</summary>
public sealed class MovePictureToggle : PianoSwitch<MovePictureToggle>
{
    [TemplateField] MovePicturePlayGameLayer game;

    protected override bool TakesTaps => game.CanChangePiano;

    // A pause of another game is none of its business.
    protected override void OnEnabled() { }

    public override void Flip()
    {
        base.Flip();
        game.SelectPianoCallBack();
    }
}
