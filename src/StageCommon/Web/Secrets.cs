/*
 * Masks values in addresses and JSON by two generated patterns, and lists headers without those
 * whose name contains token.
 */
using System.Text.RegularExpressions;

namespace StgComm;

/// <summary>Takes tokens, codes and phone numbers out of what is logged or dumped.</summary>
public static partial class Secrets
{
    /// <summary>
    /// Matched as a whole parameter name, from ? or &amp; up to the equals sign: ?code=12&amp;x=1
    /// becomes ?code=***&amp;x=1, while barcode=12 stays.
    /// </summary>
    const string Names = "token|code|phone|telphone|password|ak|record_token|qiniu_token|verification_code";

    [GeneratedRegex("(?<=[?&](?:" + Names + ")=)[^&\\s]+", RegexOptions.IgnoreCase)]
    private static partial Regex InAddress();

    /// <summary>
    /// Takes a quoted text with its escapes, or a bracketed list. The quotes go too, so Hide puts
    /// them back.
    /// </summary>
    [GeneratedRegex("(?<=\"[a-z_]*token[a-z_]*\"\\s*:\\s*)(?:\"(?:[^\"\\\\]|\\\\.)*\"|\\[[^\\]]*\\])", RegexOptions.IgnoreCase)]
    private static partial Regex InJson();

    public static string Hide(string text) => string.IsNullOrEmpty(text) ? text : InJson().Replace(InAddress().Replace(text, "***"), "\"***\"");

    public static string Hide(IEnumerable<KeyValuePair<string, string>> headers) =>
        string.Join(" ", headers.Where(h => !h.Key.Contains("token", StringComparison.OrdinalIgnoreCase)).Select(h => h.Key + ": " + h.Value));
}
