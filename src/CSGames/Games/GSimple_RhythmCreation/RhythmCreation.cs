namespace CSGames;

/// <summary>A game of making rhythms. Its pause may leave the controls open, as choosing the speed does.</summary>
public abstract class RhythmCreation : LittleGameBase
{
    /// <summary>What a pause by the host leaves of the controls.</summary>
    public bool isInteractable;

    public virtual void BranchPause(bool isInteractable) => this.isInteractable = isInteractable;

    protected override void _InitData(JsonNode node) { }
    protected override void _BranchPause() => BranchPause(isInteractable);
}
