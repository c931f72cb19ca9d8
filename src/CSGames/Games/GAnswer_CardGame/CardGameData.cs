namespace CSGames;

/// <summary>The material: one entry for each level, and in it one for each card.</summary>
public sealed class CardGameData
{
    /// <summary>A level is passed when more than this share of its cards was judged right, in percent.</summary>
    public int Rate;
    /// <summary>Not 0: with clock, counter and score.</summary>
    public int Is_Work;
    public readonly List<int> Count = [];
    /// <summary>"true" when the answer that a card proposes is right.</summary>
    public readonly List<List<string>> Status = [];
    /// <summary>Words, or the address of a picture or sound.</summary>
    public readonly List<List<string>> TopicUrl = [], AnswerUrl = [], RespondUrl = [];

    public static CardGameData GetData(JsonNode node)
    {
        var data = new CardGameData { Rate = node.Int("rate"), Is_Work = node.Int("is_homework") };
        foreach (JsonNode level in node.At("game_data").Items()) data.Add(level);
        return data;
    }

    public static CardGameData GetGameData(JsonNode node)
    {
        var data = new CardGameData();
        foreach (JsonNode level in node.At("data").At("data").Items()) data.Add(level.At("game_data").At(0));
        return data;
    }

    void Add(JsonNode level)
    {
        // A level may promise more cards than it brings.
        JsonNode[] cards = [.. level.At("material_data").Items().Take(level.Int("count"))];
        if (cards.Length == 0) return;
        Count.Add(cards.Length);
        List<string> Each(string key) => [.. cards.Select(card => card.Text(key))];
        Status.Add(Each("status"));
        TopicUrl.Add(Each("topic"));
        AnswerUrl.Add(Each("answer"));
        RespondUrl.Add(Each("respondence"));
    }
}
