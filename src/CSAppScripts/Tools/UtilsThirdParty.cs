using System.Text.Json.Nodes;
using CSUtils;

namespace CSAppScripts;

/// <summary>JSON nodes as texts, for callers that can't deal with a failure.</summary>
public static class UtilsThirdParty
{
    /// <summary>An empty text when there is no such member.</summary>
    public static JsonNode GetValue(JsonNode node, string key) => (key == null ? null : node.At(key)) ?? JsonValue.Create("");

    /// <summary>The plain value.</summary>
    public static string ToStr(JsonValue node) => node.AsText(null);

    /// <summary>As JSON, so a text comes in quotes.</summary>
    public static string ToStr(JsonNode node) => node?.ToJsonString(Readable) ?? "";

    public static string ToStr(JsonArray node) => ToStr((JsonNode)node);

    /// <summary>An object has no plain value.</summary>
    public static string ToStr(JsonObject node) => node == null ? null : "";

    static readonly System.Text.Json.JsonSerializerOptions Readable = new(System.Text.Json.JsonSerializerOptions.Default)
    {
        Encoder = System.Text.Encodings.Web.JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };
}
