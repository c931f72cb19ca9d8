namespace CSGames;

/// <summary>The workbench of <see cref="PassingBirds"/>: both modes with the demo score, one at a time.</summary>
public sealed class BirdModesScene : Component
{
    const string Material = """{ "game_data": [{ "material_data": [{ "bgt": "" }] }] }""";

    [TemplateField] BirdGameLayer[] games = [];

    protected override void OnCreated() => ScreenResolution.setOrientation(false);
    protected override void OnFirstFrame() => OnMode(0);

    public void OnMode(int index)
    {
        for (int i = 0; i < games.Length; i++) games[i].Object.Active = i == index;
        games[index].setGameData(Material);
        games[index].Play();
    }

    public void OnRequest() => games.First(game => game.Object.Active).Request();
}
