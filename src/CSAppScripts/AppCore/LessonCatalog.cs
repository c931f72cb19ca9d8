using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

public sealed record LessonEntry(string Id, string Name, string Picture, int Order);

/// <summary>The lessons that came with the program. The service hands them out.</summary>
public static class LessonCatalog
{
    static LessonEntry[] all;
    static LessonCatalog() => FrameLoop.Beginning += () => all = null;

    static string Folder => Platform.PackagedFolder + "/lessons";

    public static IReadOnlyList<LessonEntry> All => all ??= Directory.Exists(Folder)
        ? [.. Directory.EnumerateFiles(Folder, "*.json").Select(Read).Where(l => l != null).OrderBy(l => l.Order).ThenBy(l => l.Id, StringComparer.Ordinal)]
        : [];

    /// <summary>Lessons without an entry for the menu are parts of others.</summary>
    static LessonEntry Read(string file)
    {
        JsonNode menu = JsonReading.Parse(File.ReadAllText(file)).At("menu");
        return menu == null ? null : new(Path.GetFileNameWithoutExtension(file), menu.Text("name"), menu.Text("picture"), menu.Int("order"));
    }

    /// <summary>The share of its practices that the user has passed on this device.</summary>
    public static float ProgressOf(string id)
    {
        string passed = Preferences.GetText($"LessonPracticeStatus-{UserHelper.Instance.UID}-{id}-0");
        return passed.Split('-') is [string all, string last]
            && int.TryParse(all, out int count)
            && int.TryParse(last, out int ordinal)
            && count > 0
            ? Math.Clamp(ordinal / (float)count, 0, 1)
            : 0;
    }

    public static void Open(string id)
    {
        // Lessons with a material type end with the panel that quizzes and games show too.
        ApplicationData.Instance.SetLessonType(1);
        CSceneManager.Open("LoadResourceScene", new Dictionary<string, object>
        {
            ["redirect"] = "BITPlayer",
            ["mode"] = "play",
            ["combine"] = "0",
            ["courseId"] = "1",
            ["lessonId"] = id,
            ["isHorization"] = "1"
        });
    }
}
