using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <param name="Redirect">The player that shows it.</param>
/// <param name="Type">Its material type, which decides the panel at its end.</param>
public sealed record LessonEntry(
    string Id, string Name = "", string Picture = "", int Order = 0, string Redirect = "BITPlayer", bool IsCombined = false, int Type = 1);

/// <summary>The lessons that came with the program. The service hands them out.</summary>
public static class LessonCatalog
{
    static LessonEntry[] all;
    static LessonCatalog() => FrameLoop.Beginning += () => all = null;

    static string Folder => Platform.PackagedFolder + "/lessons";

    public static IReadOnlyList<LessonEntry> All => all ??= Directory.Exists(Folder)
        ? [.. Directory.EnumerateFiles(Folder, "*.json").Select(Read).Where(l => l != null)
            .OrderBy(l => l.Order).ThenBy(l => l.Id, StringComparer.Ordinal)]
        : [];

    /// <summary>Also a part of others.</summary>
    public static bool Has(string id) => SafePath.TryIn(Folder, id + ".json", out SafePath file) && File.Exists(file);

    /// <summary>Lessons without an entry for the menu are parts of others.</summary>
    static LessonEntry Read(string file)
    {
        JsonNode menu = JsonReading.Parse(File.ReadAllText(file)).At("menu");
        if (menu == null) return null;
        return new(
            Path.GetFileNameWithoutExtension(file), menu.Text("name"), menu.Text("picture"), menu.Int("order"),
            menu.Text("redirect", "BITPlayer"), menu.Flag("combine"), menu.Int("type", 1));
    }

    static LessonEntry Find(string id) => All.FirstOrDefault(lesson => lesson.Id == id) ?? new(id);

    /// <summary>A lesson of blocks is known by its id alone.</summary>
    public static string ProgressKey(string id) => $"LessonPracticeStatus-{UserHelper.Instance.UID}-{id}";
    public static string ProgressKey(string id, int type) => $"{ProgressKey(id)}-{type}";
    public static string PlaceKey(string id) => $"lastPlayedTimeKey-{UserHelper.Instance.UID}-{id}";
    static string LearnedKey(string id) => $"LessonLearned-{UserHelper.Instance.UID}-{id}";

    /// <summary>Its end was reached with all passed that must be; other practices may have been left out.</summary>
    public static void MarkLearned(string id) => Preferences.Set(LearnedKey(id), 1);
    public static bool IsLearned(string id) => Preferences.Has(LearnedKey(id));

    /// <summary>It was left at a place where the next visit goes on, perhaps before its first practice.</summary>
    public static bool HasBegun(string id) => Preferences.GetInt(PlaceKey(id)) > 0;

    /// <summary>The share of its practices that the user has passed on this device.</summary>
    public static float ProgressOf(string id)
    {
        if (IsLearned(id)) return 1;
        LessonEntry lesson = Find(id);
        string passed = Preferences.GetText(lesson.Redirect == "BITMediaBlockPlayer" ? ProgressKey(id) : ProgressKey(id, lesson.Type));
        return passed.Split('-') is [string all, string last]
            && int.TryParse(all, out int count)
            && int.TryParse(last, out int ordinal)
            && count > 0
            ? Math.Clamp(ordinal / (float)(count + (lesson.IsCombined ? 1 : 0)), 0, 1)
            : 0;
    }

    /// <summary>For developers: until the program ends the user teaches a class of an institution.</summary>
    public static void BecomeTeacher()
    {
        (ApplicationData.Instance.appType, ApplicationData.Instance.isShowEvaluation) = (Appersion.InstitutionEdition, true);
        (UserHelper.Instance.myUserData.identity, LessonData.Instance.org_classId) = (1, "1");
    }

    public static void Open(string id, bool isResumed = false) => Open(Find(id), isResumed);

    /// <summary>A user who is a teacher gets the teacher's list.</summary>
    /// <param name="isResumed">It begins where the last visit ended.</param>
    public static void Open(LessonEntry lesson, bool isResumed = false)
    {
        ApplicationData.Instance.SetLessonType(lesson.Type);
        CSceneManager.Open("LoadResourceScene", new Dictionary<string, object>
        {
            ["redirect"] = lesson.Redirect,
            ["mode"] = "play",
            ["combine"] = lesson.IsCombined ? "1" : "0",
            ["teacherMode"] = UserHelper.Instance is { isLogin: true, myUserData.identity: not 0 } ? "1" : "0",
            ["courseId"] = "1",
            ["lessonId"] = lesson.Id,
            ["resume"] = isResumed ? "1" : "0",
            ["isHorization"] = "1"
        });
    }
}
