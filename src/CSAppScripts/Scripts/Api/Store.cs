using StageEngine;

namespace CSAppScripts.ScriptApi;

/// <summary>Small values that outlive the program.</summary>
public static class Store
{
    const string Prefix = "script_";
    public static string get(string key, string fallback = "") => Preferences.GetText(Prefix + key, fallback);

    public static void set(string key, string value)
    {
        Preferences.Set(Prefix + key, value);
        Preferences.Save();
    }
}
