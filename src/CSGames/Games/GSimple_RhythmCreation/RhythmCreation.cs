namespace CSGames;

/// <summary>A game of making rhythms. Its pause may leave the controls open, as choosing the speed does.</summary>
public abstract class RhythmCreation : LittleGameBase
{
    public abstract void BranchPause(bool isInteractable);

    protected override void _BranchPause() => BranchPause(false);
}
