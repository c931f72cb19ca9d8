/// <summary>The free text of a beat, read as items "key:value" between semicolons.</summary>
public static class BeatText
{
    public static IEnumerable<(string Key, string Value)> Items(string text) =>
        (text ?? "").Split(';').Select(item => item.Split(':')).Where(parts => parts.Length > 1).Select(parts => (parts[0], parts[1]));

    /// <summary>The first item of that key; empty without one.</summary>
    public static string ValueOf(string text, string key) => Items(text).FirstOrDefault(item => item.Key == key).Value ?? "";
}
