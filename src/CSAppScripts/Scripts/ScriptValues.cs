/*
 * Converts script values to the types that the program's methods and members take, and rates how
 * well they fit. To is the way in: it settles null and values that already fit, and leaves the
 * rest to Convert, which picks by target type first and then by value. Tables go on to FromTable
 * or ToJson, and list items come back through To, so nested tables work. Distance rates without
 * converting: a table passes by its target type alone, and a bad item shows up only in To.
 */
using System.Collections;
using System.Globalization;
using System.Text.Json.Nodes;
using StageEngine;

namespace CSAppScripts;

/// <summary>Turns what a script passes into what a method of the program takes.</summary>
static class ScriptValues
{
    /// <summary>
    /// Far above the other scores, which end at 30. The number 3 scores 0 for long, 1 for int, 2
    /// for float, 3 for byte and 30 for string.
    /// </summary>
    public const int Unfit = 1000;

    /// <param name="name">Of the parameter or member, for the error.</param>
    public static object To(object value, Type type, string name)
    {
        // nil becomes 0 for int and false for bool, but stays null for int? and classes.
        if (value == null) return type.IsValueType ? Activator.CreateInstance(type) : null;
        if (type.IsInstanceOfType(value)) return value;
        // A ScriptException from a nested item is not caught here, so {1, "x"} for an int array
        // reports that a number was expected, not x.
        try { return Convert(value, Nullable.GetUnderlyingType(type) ?? type, name); }
        catch (Exception e) when (e is InvalidCastException or FormatException or OverflowException)
        {
            throw new ScriptException($"'{name}' must be {Describe(type)}, not {value}.");
        }
    }

    /// <summary>How far a value is from a type, to choose among overloads: 0 is the type itself.</summary>
    public static int Distance(object value, Type type) => value switch
    {
        null => type.IsValueType ? 20 : 1,
        _ when type.IsInstanceOfType(value) => type == value.GetType() ? 0 : type == typeof(object) ? 9 : 1,
        long when type == typeof(int) => 1,
        long or double when type == typeof(float) || type == typeof(double) => 2,
        long when type.IsEnum || (type.IsPrimitive && type != typeof(bool)) => 3,
        IConvertible when type == typeof(string) || type.IsPrimitive => 30,
        IConvertible or LuaTable when type == typeof(JsonNode) => 4,
        LuaFunction when type.IsSubclassOf(typeof(Delegate)) => 1,
        LuaTable when type.IsAssignableTo(typeof(IDictionary)) || ItemType(type) != null => 5,
        ScriptClass when type == typeof(Type) => 0,
        SceneObject node when type.IsAssignableTo(typeof(Component)) && node.Get(type) != null => 5,
        _ => Unfit,
    };

    /// <summary>
    /// bool is primitive as well, so it has to be named before the last case calls it a number.
    /// </summary>
    static string Describe(Type type) => type.Name switch
    {
        "String" => "a text",
        "Boolean" => "true or false",
        nameof(SceneObject) => "a node",
        nameof(LuaTable) => "a table",
        _ when type == typeof(LuaFunction) || type.IsSubclassOf(typeof(Delegate)) => "a function",
        _ => type.IsPrimitive || type.IsEnum ? "a number" : "a " + type.Name,
    };

    static object Convert(object value, Type type, string name)
    {
        if (type == typeof(JsonNode)) return ToJson(value);
        // ChangeType can't produce enums. The number isn't checked against the defined members; a
        // member's name as text fails with a FormatException.
        if (type.IsEnum) return Enum.ToObject(type, System.Convert.ToInt64(value, CultureInfo.InvariantCulture));
        return value switch
        {
            LuaTable table => FromTable(table, type, name),
            LuaFunction function when type.IsSubclassOf(typeof(MulticastDelegate)) => function.Engine.Callbacks.For(function, type),
            ScriptClass listed when type == typeof(Type) => listed.Type,
            // A node stands for each of its components.
            SceneObject node when type.IsAssignableTo(typeof(Component)) => node.Get(type) ?? throw new InvalidCastException(),
            _ => System.Convert.ChangeType(value, type, CultureInfo.InvariantCulture),
        };
    }

    static object FromTable(LuaTable table, Type type, string name)
    {
        var pairs = table.Pairs();
        if (type == typeof(Dictionary<string, string>)) return pairs.ToDictionary(p => Text(p.Key), p => Text(p.Value));
        if (type == typeof(Dictionary<string, object>)) return pairs.ToDictionary(p => Text(p.Key), p => p.Value);

        Type item = ItemType(type) ?? throw new InvalidCastException();
        // Lua promises no order when walking a table, hence the sort. Other keys are dropped and
        // gaps close: keys 1, 3 and "n" give two items.
        Array items = ToArray([.. pairs.Where(p => p.Key is long).OrderBy(p => (long)p.Key).Select(p => p.Value)], item, name);
        // An array also serves for interfaces such as IEnumerable<T>; a List<T> is built from it
        // through its constructor.
        return type.IsInstanceOfType(items) ? items : Activator.CreateInstance(type, [items]);
    }

    /// <summary>Of an array, a list, or what a list can stand for; null for other types.</summary>
    static Type ItemType(Type type)
    {
        if (type.IsArray) return type.GetElementType();
        // IList<float> gives float. HashSet<int> gives null, because a List<int> can't stand in
        // for it.
        return type.GenericTypeArguments is [Type item] && type.IsAssignableFrom(typeof(List<>).MakeGenericType(item)) ? item : null;
    }

    public static Array ToArray(object[] values, Type item, string name)
    {
        Array items = Array.CreateInstance(item, values.Length);
        for (int i = 0; i < values.Length; i++) items.SetValue(To(values[i], item, name), i);
        return items;
    }

    /// <summary>
    /// Convert would write "True"; scripts write true. The invariant culture keeps 1.5 from
    /// becoming 1,5 on some devices.
    /// </summary>
    static string Text(object value) =>
        value is bool flag ? (flag ? "true" : "false") : System.Convert.ToString(value, CultureInfo.InvariantCulture);

    static JsonNode ToJson(object value)
    {
        // Written as JSON, a closed box would show all that is in it.
        if (value is not LuaTable table) return value is IConvertible ? JsonValue.Create(value) : throw new InvalidCastException();
        var pairs = table.Pairs();
        // An empty table can't show which kind it is and becomes {}. One text key among numbers
        // makes an object, with 1 turned into "1".
        bool isList = pairs.Count > 0 && pairs.All(p => p.Key is long);
        if (isList) return new JsonArray([.. pairs.OrderBy(p => (long)p.Key).Select(p => ToJson(p.Value))]);
        return new JsonObject(pairs.Select(p => KeyValuePair.Create(Text(p.Key), ToJson(p.Value))));
    }
}
