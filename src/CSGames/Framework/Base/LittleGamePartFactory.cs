namespace CSGames;

public static class LittleGamePartFactory
{
    /// <summary>Each kind of part looks at the material and answers a part or null.</summary>
    static readonly List<Func<JsonNode, LittleGameBase, LittleGamePartBase>> kinds = [Part_VideoRecording.CheckIsCreate];

    public static LittleGamePartBase[] Create(LittleGameBase game, JsonNode node, ref Dictionary<string, LittleGamePartBase> parts)
    {
        parts = [];
        foreach (var kind in kinds) _CheckIsAdd(kind(node, game), game, node, parts);
        return [.. parts.Values];
    }

    public static void _CheckIsAdd(LittleGamePartBase part, LittleGameBase game,
        JsonNode node, Dictionary<string, LittleGamePartBase> parts)
    {
        if (part == null) return;
        parts[part.GetType().FullName] = part;
        part.OnInit(game, node);
    }
}
