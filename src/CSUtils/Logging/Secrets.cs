using System.Text.RegularExpressions;

namespace CSUtils;

/// <summary>Takes passwords, keys, tokens, codes and phone numbers out of what is logged, dumped or shown.</summary>
public static partial class Secrets
{
    public const string Mask = "***";
    const string Names = "[a-z_]*token|code|phone|telphone|account|password|ak|verification_code|accessCode";
    // An answer's "code" is no secret.
    const string NamesInJson = "[a-z_]*(?:token|password|secret|_key)[a-z_]*|phone|telphone|account|verification_code|accessCode";
    const string SecretWords = "password|token|secret|access_?key|access_?code|[_.]key(?![a-z])|[_.]ak(?![a-z])";

    [GeneratedRegex("(?<=[?&](?:" + Names + ")=)[^&\\s]+", RegexOptions.IgnoreCase)]
    private static partial Regex InAddress();

    // Also where the text stands as a value in another, with a backslash before each quote.
    [GeneratedRegex(
        """(?<="(?:""" + NamesInJson + """)\\?"\s*:\s*)(?:\\"[^"\\]*\\"|"(?:[^"\\]|\\.)*"|\[[^\]]*\]|\d+)""",
        RegexOptions.IgnoreCase)]
    private static partial Regex InJson();

    [GeneratedRegex("(?<=://[^/\\s:@]*:)[^/\\s@]+(?=@)")]
    private static partial Regex BeforeHost();

    [GeneratedRegex(SecretWords, RegexOptions.IgnoreCase)]
    private static partial Regex SecretKey();

    /// <summary>Whether the setting or argument of this name is one that nobody else may read.</summary>
    public static bool IsSecret(string key) => key != null && SecretKey().IsMatch(key);

    /// <summary>The value of a setting as it may be logged.</summary>
    public static string Shown(string key, string value) => IsSecret(key) && !string.IsNullOrEmpty(value) ? Mask : Hide(value);

    /// <summary>A text of "key=value" lines with the secret values masked, also in lines that are commented out.</summary>
    public static string HideSettings(string text) => text == null ? null : string.Join('\n', text.Split('\n').Select(HideSetting));

    /// <summary>Puts the secrets of the original back where the edited text still shows their masked lines.</summary>
    public static string RestoreSettings(string edited, string original)
    {
        string[] lines = original.Split('\n');
        return string.Join('\n', edited.Split('\n').Select(line => lines.LastOrDefault(known => HideSetting(known) == line, line)));
    }

    static string HideSetting(string line)
    {
        int comment = line.Length - line.TrimStart('/', ' ').Length;
        if (!FieldGet_Dictionary.Split(line[comment..], out string key, out _) || !IsSecret(key)) return line;
        return line[..(line.IndexOf(key, StringComparison.OrdinalIgnoreCase) + key.Length)] + "=" + Mask;
    }

    /// <summary>The phone number that is signed in. It stands in paths, too, as storage expects it.</summary>
    public static Func<string> OwnNumber { get; set; }
    const int ShortestNumber = 5;

    /// <summary>An address or a JSON text.</summary>
    public static string Hide(string text)
    {
        if (string.IsNullOrEmpty(text)) return text;
        // Every log line comes through here, and hardly any has one of these signs.
        if (text.Contains('@')) text = BeforeHost().Replace(text, Mask);
        if (text.Contains('=')) text = InAddress().Replace(text, Mask);
        if (text.Contains('"')) text = InJson().Replace(text, $"\"{Mask}\"");
        if (OwnNumber?.Invoke() is { Length: >= ShortestNumber } number) text = text.Replace(number, Mask, StringComparison.Ordinal);
        return text;
    }

    public static string Hide(IEnumerable<KeyValuePair<string, string>> headers) =>
        string.Join(" ", headers.Where(header => !IsSecret(header.Key)).Select(header => header.Key + ": " + header.Value));
}
