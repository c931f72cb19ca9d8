using System.Runtime.InteropServices;

namespace StgUtils;

/// <summary>The language of the user's system, spelled as the web service knows it.</summary>
public static class SystemLanguage
{
    const string Own = "ChineseSimplified";

    static readonly Dictionary<string, string> names = new()
    {
        ["ar"] = "Arabic",
        ["de"] = "German",
        ["en"] = "English",
        ["es"] = "Spanish",
        ["fr"] = "French",
        ["id"] = "Indonesian",
        ["it"] = "Italian",
        ["ja"] = "Japanese",
        ["ko"] = "Korean",
        ["nl"] = "Dutch",
        ["pl"] = "Polish",
        ["pt"] = "Portuguese",
        ["ru"] = "Russian",
        ["sv"] = "Swedish",
        ["th"] = "Thai",
        ["tr"] = "Turkish",
        ["uk"] = "Ukrainian",
        ["vi"] = "Vietnamese",
    };

    public static string Name { get; } = Of(Locale());

    /// <summary>For a locale such as "zh_TW.UTF-8" or "en-GB". A system that names none counts as speaking the app's language.</summary>
    public static string Of(string locale) => locale.Split('_', '-', '.') switch
    {
        ["" or "C" or "POSIX", ..] => Own,
        ["zh", "TW" or "HK" or "MO" or "Hant", ..] => "ChineseTraditional",
        ["zh", ..] => Own,
        string[] parts => names.GetValueOrDefault(parts[0], "Unknown"),
    };

    // The runtime's own cultures are switched off.
    static string Locale()
    {
        if (!OperatingSystem.IsWindows())
            return new[] { "LC_ALL", "LC_MESSAGES", "LANG" }
                .Select(Environment.GetEnvironmentVariable)
                .FirstOrDefault(v => v is { Length: > 0 }, "");

        var name = new char[85];
        return new string(name, 0, Math.Max(0, GetUserDefaultLocaleName(name, name.Length) - 1));
    }

    [DllImport("kernel32.dll", CharSet = CharSet.Unicode)]
    static extern int GetUserDefaultLocaleName([Out] char[] name, int length);
}
