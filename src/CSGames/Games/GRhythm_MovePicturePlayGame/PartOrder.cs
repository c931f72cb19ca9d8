namespace CSGames;

/// <summary>Which part of a picture-card practice follows which, by the rules of its material.</summary>
public static class PartOrder
{
    public const int Film = 1, Demonstration = 2, Slow = 4, Spoken = 5;
    /// <summary>In place of a position: the game is over and has its stars; the list is through and the host is left.</summary>
    public const int GameOver = -1, Through = -2;

    public static int After(JsonArray parts, int position, int score)
    {
        JsonNode[] rules = [.. parts[position].At("next").Items()];
        JsonNode following = parts.At(position + 1);
        int mode = parts[position].Int("mode");
        bool goesByRules = rules.Length > 0 && mode != Demonstration && following.Int("mode") != Spoken;
        if (!goesByRules && following == null) return Through;

        // A score that meets no rule takes the first, so that nobody is left standing.
        JsonNode met = rules.LastOrDefault(rule => score >= rule.Int("precent"));
        JsonNode chosen = (score > 0 || !goesByRules && mode == Slow ? met : null) ?? rules.FirstOrDefault();
        int next = goesByRules || mode == Slow || mode == Spoken && chosen != null ? chosen.Int("index") : following.Int("index", position + 1);
        return next >= 0 && next < parts.Count ? next : GameOver;
    }
}
