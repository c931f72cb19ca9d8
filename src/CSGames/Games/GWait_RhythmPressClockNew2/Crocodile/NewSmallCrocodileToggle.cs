namespace CSGames;

/// <summary>Answers only while its game is played, and tells it that the child has changed over.</summary>
public sealed class NewSmallCrocodileToggle : PianoSwitch<NewSmallCrocodileToggle>
{
    [TemplateField] NewSmallCrocodileGame _melodyMemory;

    protected override bool TakesTaps => _melodyMemory.isPlay;

    // A pause of another game is none of its business.
    protected override void OnEnabled() { }

    public override void Flip()
    {
        _melodyMemory.isCilckPiano = TakesTaps;
        base.Flip();
    }
}
