using System.Reflection;
using System.Text.RegularExpressions;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// Scripts get no free paths. A class that opens files takes web addresses from them, reads the app's own two folders and writes only
/// into the scripts' folder, where a relative path also begins. Which parameters are paths is told by their names.
/// </summary>
static partial class ScriptPaths
{
    static string OwnFolder => Platform.DataFolder + "/scripts";

    [GeneratedRegex("path|file|dir|folder|url", RegexOptions.IgnoreCase)]
    private static partial Regex SoundsLikePath();

    [GeneratedRegex("save|target|dest", RegexOptions.IgnoreCase)]
    private static partial Regex SoundsWritten();

    public static void Check(ScriptClass owner, MethodBase method, object[] arguments)
    {
        if (!owner.OpensFiles) return;
        foreach (ParameterInfo parameter in method.GetParameters())
        {
            if (arguments[parameter.Position] is not string { Length: > 0 } text) continue;
            // Subtitles are given as their text or as their file.
            if (!SoundsLikePath().IsMatch(parameter.Name) && !text.EndsWith(".srt", StringComparison.Ordinal)) continue;
            bool isName = owner.NoFiles.Contains($"{method.Name}.{parameter.Name}");
            arguments[parameter.Position] =
                Checked(text, isName, SoundsWritten().IsMatch(method.Name + parameter.Name) && !IsSource(parameter))
                ?? throw new ScriptException($"'{text}' is out of the scripts' reach.");
        }
    }

    /// <summary>What a saving or downloading method reads from.</summary>
    static bool IsSource(ParameterInfo parameter) => parameter.Name is "startPath" or "url";

    static string Checked(string text, bool isName, bool isWritten)
    {
        bool isWeb = Uri.TryCreate(text, UriKind.Absolute, out Uri uri) && uri.Scheme is "http" or "https";
        // Taken for a relative path, an address with dots in it would climb out of the working folder.
        if (text.Contains("..")) return null;
        if (!isWeb && text.Contains(WebCall.SecretEnding, StringComparison.OrdinalIgnoreCase)) return null;
        if (isWeb) return isWritten ? null : text;
        if (isName) return uri != null || Path.IsPathRooted(text) ? null : text;

        string path = SafePath.Full(Path.Combine(OwnFolder, CString.SetWWWPath(text)));
        bool IsIn(string folder) => folder != null && SafePath.IsInside(folder, path);
        return IsIn(OwnFolder) || (!isWritten && (IsIn(Platform.DataFolder) || IsIn(Platform.PackagedFolder))) ? path : null;
    }
}
