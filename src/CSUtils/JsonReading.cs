/*
 * Reads JSON trees without exceptions for the caller. Parse makes the tree, At steps to a member
 * or element, and the As methods convert one node. All the extension methods accept a null node,
 * so steps can be chained and a gap anywhere ends in the fallback. The short forms at the end join
 * one At with one conversion.
 */
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace CSUtils;

/// <summary>
/// Forgiving reads of what the service and the game material send: numbers arrive as texts and texts as numbers,
/// members are missing or null. Nothing here throws; a missing value is the fallback.
/// </summary>
public static class JsonReading
{
    public static readonly JsonDocumentOptions Lenient = new() { AllowTrailingCommas = true, CommentHandling = JsonCommentHandling.Skip };

    /// <summary>Null for text that is no JSON.</summary>
    public static JsonNode Parse(string text)
    {
        if (string.IsNullOrWhiteSpace(text)) return null;
        // The JSON text "null" gives null as well, so the result does not tell it from malformed
        // text.
        try { return JsonNode.Parse(text, documentOptions: Lenient); }
        catch (Exception e) when (e is JsonException or ArgumentException) { return null; }
    }

    public static JsonNode At(this JsonNode node, string key)
    {
        // An object with a doubled member throws at its first look-up.
        try { return node is JsonObject o && o.TryGetPropertyValue(key, out JsonNode value) ? value : null; }
        catch (ArgumentException) { return null; }
    }

    public static JsonNode At(this JsonNode node, int index) => node is JsonArray a && index >= 0 && index < a.Count ? a[index] : null;

    /// <summary>
    /// A member that is present but null counts as absent.
    /// </summary>
    public static bool Has(this JsonNode node, string key) => node.At(key) != null;

    /// <summary>The elements of an array; nothing for any other node.</summary>
    public static IEnumerable<JsonNode> Items(this JsonNode node) => node as JsonArray ?? Enumerable.Empty<JsonNode>();

    /// <summary>
    /// Strings come back without quotes, other nodes as JSON: 5 gives "5", an array gives "[1,2]".
    /// </summary>
    public static string AsText(this JsonNode node, string fallback = "") => node switch
    {
        null => fallback,
        JsonValue v when v.TryGetValue(out string s) => s,
        _ => node.ToJsonString(),
    };

    public static double AsNumber(this JsonNode node, double fallback = 0)
    {
        if (node is not JsonValue v) return fallback;
        if (v.TryGetValue(out bool flag)) return flag ? 1 : 0;
        // The culture is fixed, so "1.5" is read alike everywhere and "1,5" gives the fallback.
        // The finite check turns away "NaN" and overflows such as "1e999".
        return double.TryParse(v.ToString(), NumberStyles.Float, CultureInfo.InvariantCulture, out double number)
            && double.IsFinite(number)
            ? number
            : fallback;
    }

    public static long AsLong(this JsonNode node, long fallback = 0)
    {
        // Whole numbers are tried first because a double is exact only up to 2^53:
        // 9007199254740993 would lose its last digit.
        if (node is JsonValue v
            && long.TryParse(v.ToString(), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out long whole))
            return whole;
        // NaN marks failure, since AsNumber gives no other NaN. A fraction is cut towards zero, so
        // "2.9" gives 2, and true gives 1.
        double number = node.AsNumber(double.NaN);
        return double.IsNaN(number) ? fallback : (long)Math.Clamp(number, long.MinValue, long.MaxValue);
    }

    /// <summary>
    /// Limits instead of wrapping: 3000000000 gives 2147483647.
    /// </summary>
    public static int AsInt(this JsonNode node, int fallback = 0) => (int)Math.Clamp(node.AsLong(fallback), int.MinValue, int.MaxValue);

    /// <summary>
    /// The fallback serves only nodes that are no single value. Other texts count as numbers, so
    /// "2" is true, while "0" and "yes" are false.
    /// </summary>
    public static bool AsFlag(this JsonNode node, bool fallback = false)
    {
        if (node is not JsonValue v) return fallback;
        if (v.TryGetValue(out bool flag)) return flag;
        string text = v.ToString();
        return text.Equals("true", StringComparison.OrdinalIgnoreCase)
            || (!text.Equals("false", StringComparison.OrdinalIgnoreCase) && v.AsNumber() != 0);
    }

    public static string Text(this JsonNode node, string key, string fallback = "") => node.At(key).AsText(fallback);
    public static double Number(this JsonNode node, string key, double fallback = 0) => node.At(key).AsNumber(fallback);
    public static int Int(this JsonNode node, string key, int fallback = 0) => node.At(key).AsInt(fallback);
    public static long Long(this JsonNode node, string key, long fallback = 0) => node.At(key).AsLong(fallback);
    public static bool Flag(this JsonNode node, string key, bool fallback = false) => node.At(key).AsFlag(fallback);
}
