/*
 * Fills registered records from JSON by matching member names to fields, with small helpers for
 * reading and copying nodes. CopyToWeProto walks an object's members and hands each matching one
 * to Fill, which converts by the field's kind. Held records go through RecordOf, which makes them
 * from the registry and calls CopyToWeProto again, so their types must be registered beforehand.
 */
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using CSUtils;

namespace CSimpleJSON;

/// <summary>Copies JSON, and fills records from it.</summary>
public static class JSON
{
    const string tag = "JSON";

    public static JsonNode Parse(string aJSON) => JsonReading.Parse(aJSON);
    public static JsonNode Clone(JsonNode node) => node?.DeepClone();
    public static bool IsNull(JsonNode node) => node == null;
    public static bool IsNoNull(JsonNode node) => node != null;
    public static bool HasKay(JsonNode node, string key) => node is JsonObject members && members.ContainsKey(key);

    /// <summary>A node has one parent, so the target gets a copy.</summary>
    public static void FieldCopyTo(JsonNode source, string sourceKey, JsonNode target, string targetKey = null)
    {
        // A member that is present with a JSON null is copied as null; a missing one leaves the
        // target as it was.
        if (HasKay(source, sourceKey)) target[string.IsNullOrEmpty(targetKey) ? sourceKey : targetKey] = Clone(source[sourceKey]);
    }

    /// <summary>Members without a field are passed over. A number that its field can't hold is thrown back.</summary>
    public static bool CopyToWeProto(JsonNode jsonNode, WeProto weProto)
    {
        if (jsonNode == null || weProto == null)
        {
            CLog.E(tag, "数据为null...无法赋值....");
            return false;
        }
        if (jsonNode is not JsonObject members)
        {
            CLog.E(tag, $"数据类型不是对象列表...无法赋值...{jsonNode.GetType().FullName}.");
            return false;
        }
        // Stops at the first member that fails; the fields set before it keep their new values.
        foreach (var (key, node) in members)
            if (weProto.GetWeField(key) is { } field && !Fill(field, node)) return false;
        return true;
    }

    static bool Fill(WeField field, JsonNode node)
    {
        AField about = field.aField;
        switch (about.eFieldType)
        {
            // The order of the enum's numbers matters here: 0 to 17 are the single values, string
            // and enum included. A kind without a case below, such as e026_list, leaves the field
            // untouched and still counts as success.
            case < EBaseType.e018_arr:
                field.value = _SimpleTypeParse(node, about.eFieldType);
                break;
            case EBaseType.e018_arr:
                field.value = GetJSONArr(node as JsonArray, field);
                break;
            case EBaseType.e019_arrArr:
                field.value = GetJSONArrArr(node as JsonArray, field);
                break;
            case EBaseType.e021_WeProto:
                // A held record may also come as a string of JSON, which is parsed first. A string
                // that yields no node ends the filling, while a JSON null passes on and empties
                // the field.
                if (node?.GetValueKind() == JsonValueKind.String && (node = Parse(node.AsText())) == null)
                {
                    CLog.E(tag, "josn数据错误");
                    return false;
                }
                field.value = RecordOf(node, about.fieldType);
                break;
        }
        return true;
    }

    /// <summary>
    /// Looks for the full name as a tag, then for the tag that the type was registered under; an
    /// unregistered type gives null. A record whose filling stopped midway is still returned with
    /// what it got.
    /// </summary>
    static WeProto RecordOf(JsonNode node, Type type)
    {
        if (node == null) return null;
        WeProto record = WeProto.GetWeProtoObj(type.FullName, true) ?? WeProto.GetNewObj(type);
        CopyToWeProto(node, record);
        return record;
    }

    /// <summary>Halves are rounded to the even neighbour.</summary>
    public static object _SimpleTypeParse(JsonNode value, EBaseType eFieldType) => value == null ? null : eFieldType switch
    {
        EBaseType.e001_bool => FieldGet_Dictionary.ToBool(value.AsText()),
        // Large ids have more digits than a double keeps.
        EBaseType.e010_long when long.TryParse(value.AsText(), out long exact) => exact,
        >= EBaseType.e002_sbyte and <= EBaseType.e011_ulong =>
            Convert.ChangeType(value.AsNumber(), CBaseType.GetTypeList(eFieldType), CultureInfo.InvariantCulture),
        EBaseType.e017_Enum => Convert.ToInt32(value.AsNumber()),
        EBaseType.e012_string => value.AsText(),
        _ => null,
    };

    public static Array GetJSONArr(JsonArray jsonArr, WeField field)
    {
        if (jsonArr == null) return null;
        (Type type, EBaseType code) = (field.aField.fieldSubType, field.aField.eFieldSubType);
        Array items = Array.CreateInstance(type, jsonArr.Count);
        for (int i = 0; i < items.Length; i++)
        {
            object item = code == EBaseType.e021_WeProto ? RecordOf(jsonArr[i], type) : _SimpleTypeParse(jsonArr[i], code);
            // Enum items arrive as int and are turned into the enum type first. A null leaves a
            // number at 0, since SetValue then stores the default of a value type.
            items.SetValue(type.IsEnum && item != null ? Enum.ToObject(type, item) : item, i);
        }
        return items;
    }

    public static Array GetJSONArrArr(JsonArray jsonArr, WeField field)
    {
        if (jsonArr == null) return null;
        // fieldSubType is the innermost type: for int the outer array holds int[] rows. A row that
        // isn't a JSON array becomes null.
        Array rows = Array.CreateInstance(field.aField.fieldSubType.MakeArrayType(), jsonArr.Count);
        for (int i = 0; i < rows.Length; i++) rows.SetValue(GetJSONArr(jsonArr[i] as JsonArray, field), i);
        return rows;
    }
}
