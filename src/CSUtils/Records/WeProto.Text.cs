using System.Collections;
using System.Globalization;
using System.Text;

namespace CSUtils;

// The text form: a head, then each record as "type▅number▅index〓value▅...", every one closed by ▌. Blanks don't count.
public abstract partial class WeProto
{
    const char part = CString.cSplit01, recordEnd = CString.cSplit04, equals = CString.cSplit06, note = CString.cSplit21, noteText = CString.cSplit12,
        comment = CString.cSplit11, itemEnd = CString.cSplit08, rowEnd = CString.cSplit05;

    /// <summary>Files written by hand may use commas, + and @ in arrays.</summary>
    static readonly Lazy<(char[] Items, char[] Rows)> separators = new(() =>
        CSConfig.GetBool("WeProto_isSupportOblStrSplit", true) ? ([itemEnd, ',', '，'], [rowEnd, '+', '@']) : ([itemEnd], [rowEnd]));

    /// <param name="isAddExplain">With the names of types and fields, for readers.</param>
    public static string SerializableString(object obj, bool isAddExplain = false, Type[] ignoreTypeArr = null, bool isResetId = false)
    {
        try
        {
            List<WeProto> records = RecursionGenAllWeObj(obj, ignoreTypeArr, out bool isArray, isResetId);
            var text = new StringBuilder(isArray ? "18" : "21");
            if (isArray)
            {
                text.Append($" {part}{records.Count} ");
                foreach (WeProto record in records) text.Append($" {part}{record.m__serializeId} ");
            }
            text.Append("\r\n").Append(recordEnd);
            foreach (WeProto record in records)
            {
                record.WriteStr(text, isAddExplain);
                text.Append("\r\n").Append(recordEnd);
            }
            return text.ToString();
        }
        catch (Exception e)
        {
            CLog.Ex(tag, "超级错误", e);
            return "null";
        }
    }

    void WriteStr(StringBuilder text, bool isAddExplain)
    {
        text.Append(m__typeId.a >= 0 ? m__typeId.strId : m__typeTag).Append(part).Append(m__serializeId);
        if (isAddExplain) text.Append($"  {note}__{m__typeTag}____.{GetType().FullName}\r\n");
        foreach (AField field in GetAFieldArr())
        {
            text.Append(isAddExplain ? $"   {part}{field.o_index}{note}{field.fieldName} {equals} " : $"{part}{field.o_index}{equals}");
            WriteStr(text, field.member.GetValue(this));
            if (isAddExplain)
                text.Append(
                    $"\t{note}----------------{field.chineseName}{(field.chineseExplain == "" ? "" : noteText + field.chineseExplain.Replace("\n", @"\\"))}\r\n");
        }
    }

    static void WriteStr(StringBuilder text, object value)
    {
        switch (value)
        {
            case null: break;
            case bool flag: text.Append(flag ? '1' : '0'); break;
            case string s: text.Append(s); break;
            case float f: text.Append(f.ToString("G7", CultureInfo.InvariantCulture)); break;
            case Enum e: text.Append(e.ToString("D")); break;
            case WeProto record: text.Append(record.m__serializeId); break;
            case byte[] or IDictionary: break;
            case IList items:
                char end = CBaseType.ItemType(items.GetType()).IsArray ? rowEnd : itemEnd;
                foreach (object item in items)
                {
                    WriteStr(text, item);
                    text.Append(end);
                }
                break;
            default:
                if (value.GetType().IsPrimitive) text.Append(CultureInfo.InvariantCulture, $"{value}");
                else CBaseType.CodecOf(value.GetType()).WriteStrObj(text, value);
                break;
        }
    }

    public static object DeSerializationString(string weProtoStr, out bool isArray)
    {
        isArray = false;
        string[] pieces = (weProtoStr ?? "").Replace("\r", "").Replace("\n", "").Replace(" ", "").Split(recordEnd, StringSplitOptions.RemoveEmptyEntries);
        if (pieces.Length < 2) return null;

        string[] head = pieces[0].Split(part);
        isArray = int.Parse(_ClearBomHead(head[0]), CultureInfo.InvariantCulture) == (int)EBaseType.e018_arr;
        Dictionary<int, WeProto> records = [];
        List<(WeProto Record, string[] Parts)> found = [];
        foreach (string piece in pieces.Skip(1))
        {
            string[] parts = piece.Split(part);
            if (parts.Length < 2) continue;
            if ((GetWeProtoObj(parts[0], true) ?? GetWeProtoObj(CInt4.Get(parts[0]), true)) is not { } record) continue;
            record.m__serializeId = int.Parse(WithoutNotes(parts[1]), CultureInfo.InvariantCulture);
            records[record.m__serializeId] = record;
            found.Add((record, parts));
        }
        foreach (var (record, parts) in found) record.ReadStr(parts, 2, records);
        foreach (var (record, _) in found) record.DeSerializationData();
        if (!isArray) return found.Count == 0 ? null : found[0].Record;
        return head.Skip(2)
            .Take(int.Parse(head[1], CultureInfo.InvariantCulture))
            .Select(id => records.GetValueOrDefault(int.Parse(id, CultureInfo.InvariantCulture)))
            .ToArray();
    }

    /// <summary>The record of this type that the text holds; of an array the first one.</summary>
    public static T DeSerializationString<T>(string weProtoStr) where T : WeProto
    {
        object root = DeSerializationString(weProtoStr, out bool isArray);
        if (!isArray) return root as T;
        T first = ((WeProto[])root).FirstOrDefault(record => record?.GetType() == typeof(T)) as T;
        if (first == null) CLog.E(tag, "是数组无法完成反序列化..............");
        return first;
    }

    public static T[] DeSerializationStrings<T>(string weProtoStr) where T : WeProto
    {
        object root = DeSerializationString(weProtoStr, out bool isArray);
        if (isArray) return CArray.ListToNewArr<T>(root);
        if (root != null) CLog.E(tag, "不是数组无法完成反序列化..............");
        return null;
    }

    /// <summary>Fills the record from lines written by hand: "30=a,b".</summary>
    public void LoadTxtData(string[] dataLineArr)
    {
        if (dataLineArr != null) ReadStr(dataLineArr, 0, null);
    }

    public static string _ClearBomHead(string text)
    {
        int first = text.AsSpan().IndexOfAnyInRange('\0', '~');
        return first < 0 ? text : text[first..];
    }

    static string WithoutNotes(string text) => text.Split(comment)[0].Split(note)[0].Trim();

    void ReadStr(string[] parts, int startIndex, Dictionary<int, WeProto> records)
    {
        Clear();
        foreach (string line in parts.Skip(startIndex))
        {
            if (line.Split(['=', equals], StringSplitOptions.RemoveEmptyEntries) is not [string index, string value, ..]) continue;
            if (GetWeFieldDic().TryGetValue(int.Parse(WithoutNotes(index), CultureInfo.InvariantCulture), out WeField field))
                field.value = ReadStr(WithoutNotes(value), field.aField.fieldType, records);
        }
    }

    static object ReadStr(string text, Type type, Dictionary<int, WeProto> records)
    {
        switch (CBaseType.GetEType(type))
        {
            case EBaseType.e001_bool: return text == "1";
            case EBaseType.e012_string: return text;
            case EBaseType.e017_Enum: return Enum.ToObject(type, int.Parse(text, CultureInfo.InvariantCulture));
            case EBaseType.e021_WeProto: return text == "" ? null : records?.GetValueOrDefault(int.Parse(text, CultureInfo.InvariantCulture));
            case EBaseType.e022_weCustomType: return text == "" ? null : CBaseType.CodecOf(type).ReadStrObj(text);
            case EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e026_list when CBaseType.ItemType(type) is { } element:
                string[] items = text.Split(element.IsArray ? separators.Value.Rows : separators.Value.Items);
                // Written files end each item with a separator, people put them between.
                if (items[^1] == "") items = items[..^1];
                return Array.ConvertAll(items, item => ReadStr(item.Trim(), element, records));
            case >= EBaseType.e002_sbyte and <= EBaseType.e011_ulong: return Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
            default:
                CLog.E(tag, "错误.....;//未知..不支持的类型...." + type.FullName);
                return null;
        }
    }

    public override string ToString()
    {
        var text = new StringBuilder($"[[({m__typeId}){m__typeTag}=>");
        foreach (AField field in GetAFieldArr())
        {
            text.Append(field.fieldName).Append('=');
            if (field.eFieldType is EBaseType.e018_arr or EBaseType.e019_arrArr or EBaseType.e026_list) text.Append("未编写");
            else text.Append(CultureInfo.InvariantCulture, $"{(field.eFieldType == EBaseType.e021_WeProto ? "..." : field.member.GetValue(this))}");
            text.Append(", ");
        }
        return text.Append($"...byLen={__currBytes?.Length ?? -1}]]").ToString();
    }
}
