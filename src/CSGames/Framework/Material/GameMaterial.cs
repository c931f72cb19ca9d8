namespace CSGames;

/// <summary>
/// What a game is given to play. The content, a list "game_data", stands at the top of the material, or in its "game_group" with the
/// settings beside it. A question of a question bank may name only its type in the one and have its content in the other.
/// </summary>
public sealed class GameMaterial
{
    /// <summary>All of it: its numbers and name, "property", the guide.</summary>
    public JsonNode Settings { get; }
    /// <summary>The node that holds "game_data"; what a game gets in its _InitData.</summary>
    public JsonNode Content { get; }
    /// <summary>The content stands apart from the settings.</summary>
    public bool IsGrouped => !ReferenceEquals(Content, Settings);
    public JsonNode Entry => EntryOf(Content);

    public GameMaterial(JsonNode whole)
    {
        Settings = whole;
        Content = whole is JsonObject && IsInGroup(whole) ? whole.At("game_group") : whole;
        // A mini-game's may be the bare list of its games.
        if (Content is JsonArray list) Content = new JsonObject { ["game_data"] = list.DeepClone() };
        // Nobody could answer a question that is empty. When all are, the game has its say first.
        if (HasGames(Content)) ((JsonArray)Content.At("game_data")).RemoveAll(IsEmptyGame);
    }

    public static GameMaterial Read(string text) => new(JsonReading.Parse(text));

    /// <summary>Most games have all they need in the first entry of their first game.</summary>
    public static JsonNode EntryOf(JsonNode content) => content.At("game_data").At(0).At("material_data").At(0);

    /// <summary>Of a question in a question bank: its first game names it.</summary>
    public static int TypeOf(JsonNode question) =>
        GamesOf(question).Concat(GamesOf(question.At("game_group"))).FirstOrDefault().Int("game_type");

    /// <summary>When neither holds anything, "game_data" counts if it is there at all.</summary>
    static bool IsInGroup(JsonNode whole) =>
        !HasGames(whole) && (HasGames(whole.At("game_group")) || whole.Text("game_data") is "" or "null");

    static bool HasGames(JsonNode content) => !GamesOf(content).All(IsEmptyGame);
    static IEnumerable<JsonNode> GamesOf(JsonNode content) => (content as JsonArray ?? content.At("game_data")).Items();

    /// <summary>There is nothing to play.</summary>
    public bool IsEmpty => !HasGames(Content);

    static bool IsEmptyGame(JsonNode game) => IsBlank(game.At("material_data"));

    /// <summary>An entry that only has its number is nothing to play either.</summary>
    static bool IsBlank(JsonNode node) => node switch
    {
        JsonArray entries => entries.All(IsBlank),
        JsonObject fields => fields.All(field => field.Key == "id" || IsBlank(field.Value)),
        _ => node.AsText() == "",
    };
}
