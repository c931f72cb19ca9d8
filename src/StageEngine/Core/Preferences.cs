using System.Text.Json;
using System.Text.Json.Nodes;
using CSUtils;

namespace StageEngine;

/// <summary>Small values that outlive the program; kept apart from the player data store.</summary>
public static class Preferences
{
    static JsonObject values;
    static string folder;
    static bool changed;
    /// <summary>The file was not there or did not let itself be read; it may come back, with its disk.</summary>
    static bool isAway;

    static string FileName => Path.Combine(folder, "preferences.json");

    static JsonObject Values
    {
        get
        {
            if (values != null && folder == Platform.DataFolder) return values;
            folder = Platform.DataFolder;
            changed = false;
            return values = Read();
        }
    }

    static JsonObject Read()
    {
        isAway = true;
        if (folder == null || !File.Exists(FileName)) return [];
        try
        {
            string text = File.ReadAllText(FileName);
            isAway = false;
            return JsonNode.Parse(text, null, new() { AllowDuplicateProperties = false }).AsObject();
        }
        catch (Exception e)
            when (e is JsonException or IOException or UnauthorizedAccessException
                or InvalidOperationException or NullReferenceException)
        {
            Platform.Log(LogKind.Error,
                $"The preferences in {FileName} can't be read and start afresh; the old file stays beside them. {e.Message}");
            if (!isAway) try { File.Copy(FileName, FileName + ".unreadable", true); } catch (IOException) { }
            return [];
        }
    }

    public static int GetInt(string key, int fallback = 0) => Values[key] is JsonValue v && v.TryGetValue(out int i) ? i : fallback;
    public static float GetFloat(string key, float fallback = 0) => Values[key] is JsonValue v && v.TryGetValue(out float f) ? f : fallback;
    public static string GetText(string key, string fallback = "") =>
        Values[key] is JsonValue v && v.TryGetValue(out string s) ? s : fallback;
    public static void Set(string key, int value) => Put(key, value);
    public static void Set(string key, float value) => Put(key, value);
    public static void Set(string key, string value) => Put(key, value ?? "");

    static void Put(string key, JsonNode value)
    {
        Values[key] = value;
        changed = true;
    }

    public static bool Has(string key) => Values.ContainsKey(key);
    public static void Delete(string key) => changed |= Values.Remove(key);
    public static void DeleteAll()
    {
        Values.Clear();
        (changed, isAway) = (true, false);
    }

    /// <summary>Also happens when the program is sent to the background and when it ends.</summary>
    public static void Save()
    {
        if (!changed || folder == null) return;
        try
        {
            if (isAway) foreach ((string key, JsonNode value) in Read()) values.TryAdd(key, value?.DeepClone());
            // At the start another program may hold it for a moment. What stays unreadable is put aside later.
            if (isAway && Time.RealNow < 10 && File.Exists(FileName)) return;
            Directory.CreateDirectory(folder);
            string fresh = FileName + ".new";
            using (FileStream stream = File.Create(fresh))
            {
                stream.Write(JsonSerializer.SerializeToUtf8Bytes(values, new JsonSerializerOptions { WriteIndented = true }));
                // Some file systems would keep the new name without its content when the power fails.
                stream.Flush(flushToDisk: true);
            }
            if (isAway && File.Exists(FileName)) HeldFile.Move(FileName, FileName + ".unreadable");
            HeldFile.Move(fresh, FileName);
            changed = isAway = false;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Platform.Log(LogKind.Error, $"The preferences could not be saved to {FileName}: {e.Message}");
        }
    }

    internal static void Clear()
    {
        values = null;
        changed = false;
    }
}
