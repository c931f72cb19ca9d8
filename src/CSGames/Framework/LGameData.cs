namespace CSGames;

/// <summary>Who a game is and what its material asks of the host.</summary>
public sealed class LGameData
{
    public string game_id { get; set; } = "";
    public int game_Type { get; set; }
    public int material_id { get; set; }
    public string material_name { get; set; } = "";
    public int lesson_id { get; set; }
    public int course_type { get; set; }
    /// <summary>It runs by itself, not in a lesson or homework.</summary>
    public bool inMiniGame { get; set; }
    /// <summary>A recorded video of the game is handed in.</summary>
    public bool isJob;
    public bool _isEnterStageShow, _isNeedAloneVideo, _israplayKit;

    public bool isEnterStageShow => _isEnterStageShow;
    public bool isNeedAloneVideo => _isNeedAloneVideo;
    public bool israplayKit => _israplayKit;
}

/// <summary>Behaviour that a material adds to any game. A part may hold back the start or the result; it then calls the game again itself.</summary>
public abstract class LittleGamePartBase
{
    public abstract void OnInit(LittleGameBase game, JsonNode node);
    /// <summary>True stops the start.</summary>
    public virtual bool OnPlay() => false;
    /// <summary>True stops the result.</summary>
    public virtual bool OnGameEnd(GameResultInfo result) => false;
    public virtual void OnBack() { }
    public virtual void OnPause() { }
    public abstract void OnDestroy();
}

public static class LittleGamePartFactory
{
    /// <summary>Each kind of part looks at the material and answers a part or null.</summary>
    static readonly List<Func<JsonNode, LittleGameBase, LittleGamePartBase>> kinds = [];

    public static LittleGamePartBase[] Create(LittleGameBase game, JsonNode node, ref Dictionary<string, LittleGamePartBase> parts)
    {
        parts = [];
        foreach (var kind in kinds) _CheckIsAdd(kind(node, game), game, node, parts);
        return [.. parts.Values];
    }

    public static void _CheckIsAdd(LittleGamePartBase part, LittleGameBase game, JsonNode node, Dictionary<string, LittleGamePartBase> parts)
    {
        if (part == null) return;
        parts[part.GetType().FullName] = part;
        part.OnInit(game, node);
    }
}

/// <summary>The result that games with questions send along.</summary>
public sealed class ResultDataClass
{
    public int total_time, game_type;
    public float max_rate;
    public int[] resultArr;
    public float percentage;

    public string ToJson() => new JsonObject
    {
        ["total_time"] = total_time, ["game_type"] = game_type, ["max_rate"] = max_rate,
        ["resultArr"] = new JsonArray([.. (resultArr ?? []).Select(result => (JsonNode)result)]), ["percentage"] = percentage,
    }.ToJsonString();
}
