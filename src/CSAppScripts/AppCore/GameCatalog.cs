using System.Globalization;
using System.Text.Json.Nodes;
using CSAdapter;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

public sealed record GameEntry(int Type, string Name, string Subject, string Picture, string File);

/// <summary>The games that came with the program, each with a material to play.</summary>
public static class GameCatalog
{
    static GameEntry[] all;
    static GameCatalog() => FrameLoop.Beginning += () => all = null;

    static string Folder => Platform.PackagedFolder + "/samples";

    public static IReadOnlyList<GameEntry> All => all ??= Directory.Exists(Folder)
        ?
        [
            .. Directory.EnumerateFiles(Folder, "*.json")
                .OrderBy(file => Path.ChangeExtension(file, null), StringComparer.Ordinal)
                .Select(Read)
                .Where(g => g != null)
        ]
        : [];

    static JsonNode MaterialOf(JsonNode sample) => sample.At("data").At("materials").At(0);

    static GameEntry Read(string file)
    {
        JsonNode sample = JsonReading.Parse(File.ReadAllText(file)), material = MaterialOf(sample), menu = sample.At("menu");
        if (material != null)
            return new(
                material.Int("game_type"), menu.Text("name", material.Text("name")), menu.Text("subject", "更多"),
                menu.Text("picture"), file);
        Platform.Log(LogKind.Warning, $"{file} holds no material, so its game can't be offered.");
        return null;
    }

    /// <summary>False when there is no such game.</summary>
    /// <param name="name">For a type with several materials; else its first one is played.</param>
    public static bool Open(int gameType, string name = null)
    {
        GameEntry game = All.FirstOrDefault(g => g.Type == gameType && (name == null || g.Name == name));
        if (game == null) return false;
        string text = File.ReadAllText(game.File).Replace("${base}", CommParameterAdapter.LocalService), id = MaterialOf(JsonReading.Parse(text)).Text("id");
        // As if every game stood in a lesson of its own: files are kept by lesson and name.
        CSceneManager.Open("LoadResourceScene", new Dictionary<string, object>
        {
            ["redirect"] = "HomeWorkScene",
            ["materialIndex"] = "0",
            ["gameType"] = gameType.ToString(CultureInfo.InvariantCulture),
            ["lessonId"] = id,
            ["materialId"] = id,
            ["type"] = "game",
            ["jsonData"] = text,
            ["isHorization"] = "1",
        });
        return true;
    }
}
