/*
 * Converts between typed arrays and JSON. Whole arrays pass through a wrapper object, because the
 * text holds them under a member, while the Convert methods read parsed nodes element by element.
 * Those built on Convert pass null through, and those that call ConvertPresent directly throw on
 * it.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>Arrays of records as JSON under one member, and JSON arrays as arrays.</summary>
public static class JSONUtil
{
    /// <summary>
    /// The wrappers hold their arrays in fields, which System.Text.Json skips by default; without
    /// IncludeFields nothing would be written or read.
    /// </summary>
    static readonly JsonSerializerOptions Plain = new() { IncludeFields = true };
    static readonly JsonSerializerOptions Pretty = new() { IncludeFields = true, WriteIndented = true, NewLine = "\n" };

    public sealed class Wrapper<T> { public T[] items; }
    public sealed class Res<T> { public T[] resources; }

    public static string LoadJsonFromFile(string fileName, bool absPath = false)
    {
        string path = absPath ? fileName : Platform.PackagedFolder + "/" + fileName;
        return File.Exists(path) ? File.ReadAllText(path) : null;
    }

    /// <summary>
    /// Expects an object with the member items, not a bare array; without that member the result is
    /// null.
    /// </summary>
    public static T[] FromJson<T>(string json) => JsonSerializer.Deserialize<Wrapper<T>>(json, Plain).items;
    public static string ToJson<T>(T[] array, bool prettyPrint = false) =>
        JsonSerializer.Serialize(new Wrapper<T> { items = array }, prettyPrint ? Pretty : Plain);
    public static string ToResJson<T>(T[] array) => JsonSerializer.Serialize(new Res<T> { resources = array }, Plain);

    static T[] Convert<T>(JsonNode node, Func<JsonNode, T> read) => node == null ? null : ConvertPresent(node, read);

    static T[] ConvertPresent<T>(JsonNode jsonArray, Func<JsonNode, T> read)
    {
        ArgumentNullException.ThrowIfNull(jsonArray);
        return [.. jsonArray.Items().Select(read)];
    }

    public static int[] ConvertIntArr(JsonNode jsonArray) => Convert(jsonArray, n => n.AsInt());
    public static string[] ConvertStringArr(JsonNode jsonArray) => Convert(jsonArray, n => n.AsText());
    /// <summary>
    /// In C#'s default unchecked context the cast keeps the low eight bits, so 300 becomes 44.
    /// </summary>
    public static byte[] ConvertByteArr(JsonNode jsonArray) => Convert(jsonArray, n => (byte)n.AsInt());

    // These want an array.
    public static sbyte[] ConvertSByteArr(JsonNode jsonArray) => ConvertPresent(jsonArray, n => (sbyte)n.AsInt());
    public static float[] ConvertFloatArr(JsonNode jsonArray) => ConvertPresent(jsonArray, n => (float)n.AsNumber());
    public static double[] ConvertDoubleArr(JsonNode jsonArray) => ConvertPresent(jsonArray, n => n.AsNumber());
    /// <summary>
    /// The outer array must be present, but a null row stays null, since ConvertIntArr reads each
    /// row.
    /// </summary>
    public static int[][] ConvertIntArrArr(JsonNode jsonArray) => ConvertPresent(jsonArray, ConvertIntArr);
    public static string[][] ConvertStringArrArr(JsonNode jsonArray) => ConvertPresent(jsonArray, ConvertStringArr);
}
