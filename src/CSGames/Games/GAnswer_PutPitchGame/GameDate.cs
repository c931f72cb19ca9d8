namespace CSGames;

/// <summary>The sounds of a question, from the first pillar to the last.</summary>
public class GameDate
{
    public string[] audicName { get; }
    public string[] url { get; }

    public GameDate(JsonNode notes)
    {
        url = [.. notes.Items().Select(note => note.Text("data"))];
        audicName = [.. url.Select(WebStore.FileNameOf)];
    }
}

public sealed class NewGameDate(JsonNode notes) : GameDate(notes);
