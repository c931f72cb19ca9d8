namespace CSGames;

/// <summary>Goes on from the finished pictures.</summary>
public sealed class NineGameNextCustom : Component
{
    protected override void OnFirstFrame() => Get<Button>().Clicked.Add(() => NineGameController.instance.NextCus());
}
