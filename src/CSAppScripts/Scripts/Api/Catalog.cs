namespace CSAppScripts.ScriptApi;

/// <summary>What there is to learn and to play.</summary>
public static class Catalog
{
    /// <summary>A list of games, each with type, name, subject and picture.</summary>
    public static List<Dictionary<object, object>> games() => [.. GameCatalog.All.Where(g => g.IsInMenu).Select(g =>
        new Dictionary<object, object> { ["type"] = g.Type, ["name"] = g.Name, ["subject"] = g.Subject, ["picture"] = g.Picture })];

    public static bool playGame(int type, string name) => GameCatalog.Open(type, name);

    /// <summary>A list of lessons in their order, each with id, name, picture and progress from 0 to 1.</summary>
    public static List<Dictionary<object, object>> lessons() => [.. LessonCatalog.All.Select(l =>
        new Dictionary<object, object>
        {
            ["id"] = l.Id,
            ["name"] = l.Name,
            ["picture"] = l.Picture,
            ["progress"] = Math.Max(LessonCatalog.ProgressOf(l.Id), LessonCatalog.HasBegun(l.Id) ? 0.01f : 0),
        })];

    /// <param name="isResumed">Where the user left it.</param>
    public static void playLesson(string id, bool isResumed = false) => LessonCatalog.Open(id, isResumed);
}
