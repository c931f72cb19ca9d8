namespace CSGames;

/// <summary>A cell of a list of practices, for templates.</summary>
public sealed class PracticeCellItem : Component
{
    public Text titleText;
}
