using System.Globalization;
using System.Text.Json.Nodes;
using CSAdapter;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <param name="Type">The game type of its first material; 0 for a screen that is no single game.</param>
/// <param name="IsInMenu">False for a variant that only the tests and the command line open.</param>
public sealed record GameEntry(int Type, string Name, string Subject, string Picture, string File, bool IsInMenu);

/// <summary>The games and practices that came with the program, each with a sample that says what to play and how it is opened.</summary>
public static class GameCatalog
{
    static GameEntry[] all;
    static GameCatalog() => FrameLoop.Beginning += () => all = null;

    static string Folder => Platform.PackagedFolder + "/samples";

    public static IReadOnlyList<GameEntry> All => all ??= Directory.Exists(Folder) ? ReadAll() : [];

    static GameEntry[] ReadAll() =>
    [
        .. Directory.EnumerateFiles(Folder, "*.json")
            .OrderBy(file => Path.ChangeExtension(file, null), StringComparer.Ordinal)
            .Select(Read)
            .Where(entry => entry != null),
    ];

    static JsonNode MaterialOf(JsonNode sample) => sample.At("data").At("materials").At(0);

    static GameEntry Read(string file)
    {
        JsonNode sample = JsonReading.Parse(File.ReadAllText(file)), material = MaterialOf(sample), menu = sample.At("menu");
        if (material == null && sample.At("open") == null)
        {
            Platform.Log(LogKind.Warning, $"{file} holds no material and names no screen, so it can't be offered.");
            return null;
        }
        string name = menu.Text("name", material.Text("name"));
        // A session plays several games, or none.
        bool isSession = menu.Flag("session");
        return new(isSession ? 0 : material.Int("game_type"), name, menu.Text("subject", "更多"),
            menu.Text("picture"), file, !menu.Flag("hidden"));
    }

    /// <summary>Null when there is no such sample.</summary>
    /// <param name="name">For a type with several samples; else its first one in the menu.</param>
    public static GameEntry Find(int gameType, string name = null) => All
        .Where(entry => entry.Type == gameType && (name == null || entry.Name == name))
        .MaxBy(entry => entry.IsInMenu);

    /// <summary>False when there is no such sample.</summary>
    /// <param name="with">Parameters that hold over the sample's own.</param>
    public static bool Open(int gameType, string name = null, IReadOnlyDictionary<string, object> with = null)
    {
        GameEntry entry = Find(gameType, name);
        if (entry == null) return false;
        OpenSample(File.ReadAllText(entry.File), with);
        return true;
    }

    /// <param name="sample">As it stands in its file.</param>
    public static void OpenSample(string sample, IReadOnlyDictionary<string, object> with = null)
    {
        Dictionary<string, object> parameters = ParametersOf(sample);
        foreach ((string key, object value) in with ?? new Dictionary<string, object>()) parameters[key] = value;
        IntegralDataHandle._GetSceneSign(null);
        // A lesson that was left early, or did not open, has left its own.
        ApplicationData.Instance.SetLessonType(MaterialType.e00_None);
        CSceneManager.Open("LoadResourceScene", parameters);
    }

    /// <summary>A material is homework unless the sample's "open" says otherwise.</summary>
    static Dictionary<string, object> ParametersOf(string text)
    {
        text = text.Replace("${base}", CommParameterAdapter.LocalService);
        JsonObject sample = JsonReading.Parse(text).AsObject();
        JsonObject open = sample.At("open") as JsonObject ?? [];
        if (sample.Remove("open")) text = sample.AsText();
        JsonNode material = MaterialOf(sample);
        Dictionary<string, object> parameters = material == null ? [] : new()
        {
            ["redirect"] = "HomeWorkScene",
            ["materialIndex"] = "0",
            ["gameType"] = material.Int("game_type").ToString(CultureInfo.InvariantCulture),
            // As if every game stood in a lesson of its own: files are kept by lesson and name.
            ["lessonId"] = material.Text("id"),
            ["materialId"] = material.Text("id"),
            ["type"] = "game",
            ["jsonData"] = text,
            ["isHorization"] = "1",
        };
        foreach ((string key, JsonNode value) in open)
        {
            if (value == null) parameters.Remove(key);
            else parameters[key] = value.AsText() switch
            {
                "${sample}" => text,
                "${data}" => sample.At("data").AsText(),
                "${material}" => material.AsText(),
                string given => given,
            };
        }
        return parameters;
    }
}
