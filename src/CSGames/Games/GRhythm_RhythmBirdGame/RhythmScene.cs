namespace CSGames;

/// <summary>The developers' scene of the rhythm game.</summary>
public sealed class RhythmScene : Component
{
    protected override void OnFirstFrame() => ScreenResolution.SetAppropriateResolution(false);
}
