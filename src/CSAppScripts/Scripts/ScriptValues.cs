using System.Globalization;
using System.Reflection;
using System.Text.Json.Nodes;
using StageEngine;

namespace CSAppScripts;

/// <summary>Turns what a script passes into what a method of the program takes.</summary>
static class ScriptValues
{
    public static object To(object value, ParameterInfo parameter)
    {
        Type type = parameter.ParameterType;
        if (value == null) return parameter.HasDefaultValue ? parameter.DefaultValue : type.IsValueType ? Activator.CreateInstance(type) : null;
        if (type.IsInstanceOfType(value)) return value;
        try { return Convert(value, type); }
        catch (Exception e) when (e is InvalidCastException or FormatException or OverflowException)
        {
            throw new ScriptException($"'{parameter.Name}' must be {Describe(type)}, not {value}.");
        }
    }

    static string Describe(Type type) => type.Name switch
    {
        "String" => "a text",
        "Boolean" => "true or false",
        nameof(SceneObject) => "a node",
        nameof(LuaFunction) => "a function",
        nameof(LuaTable) => "a table",
        _ => "a number",
    };

    static object Convert(object value, Type type)
    {
        if (type == typeof(string) && value is IConvertible) return System.Convert.ToString(value, CultureInfo.InvariantCulture);
        if (type == typeof(Dictionary<string, string>) && value is LuaTable fields) return fields.Pairs().ToDictionary(p => Text(p.Key), p => Text(p.Value));
        if (type == typeof(Dictionary<string, object>) && value is LuaTable values) return values.Pairs().ToDictionary(p => Text(p.Key), p => p.Value);
        if (type == typeof(JsonNode)) return ToJson(value);
        // Scripts know nodes only.
        if (type.IsAssignableTo(typeof(Component)) && value is SceneObject node) return node.Get(type) ?? throw new InvalidCastException();
        if (type.IsEnum) return Enum.ToObject(type, System.Convert.ToInt64(value, CultureInfo.InvariantCulture));
        return System.Convert.ChangeType(value, type, CultureInfo.InvariantCulture);
    }

    static string Text(object value) => value is bool flag ? (flag ? "true" : "false") : System.Convert.ToString(value, CultureInfo.InvariantCulture);

    static JsonNode ToJson(object value)
    {
        if (value is not LuaTable table) return JsonValue.Create(value);
        var pairs = table.Pairs();
        bool isList = pairs.Count > 0 && pairs.All(p => p.Key is long);
        if (isList) return new JsonArray([.. pairs.OrderBy(p => (long)p.Key).Select(p => ToJson(p.Value))]);
        return new JsonObject(pairs.Select(p => KeyValuePair.Create(Text(p.Key), ToJson(p.Value))));
    }
}
